#include "platform/appkit/Menu.h"

#include <algorithm>
#include <cmath>

#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/PopUpButton.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

constexpr float kItemHeight = 20;
constexpr float kSeparatorHeight = 9;
constexpr float kBorder = 4;
constexpr float kLeftMargin = 22;
constexpr float kRightMargin = 22;
/// At each end of a menu behind which there are more items: shows an arrow, and scrolls while the pointer is there.
constexpr float kArrowHeight = kItemHeight;
constexpr double kScrollInterval = 0.04;
constexpr float kLinesPerNotch = 3;

// clang-format off
const NativeClass<MenuItem> itemClass("NSObject", {
    Method<&MenuItem::Init>("initWithTitle:action:keyEquivalent:"),
    Method<&MenuItem::SetTarget>("setTarget:"),
    Method<&MenuItem::SetState>("setState:"),
    Method<&MenuItem::GetState>("state"),
    Method<&MenuItem::SetEnabled>("setEnabled:"),
    Method<&MenuItem::IsEnabled>("isEnabled"),
    Method<&MenuItem::SetTitle>("setTitle:"),
    Method<&MenuItem::GetTitle>("title"),
    Method<&MenuItem::GetSubmenu>("submenu"),
    Method<&MenuItem::GetMenu>("menu"),
}, {Method("separatorItem", +[](Object*, Selector) { return MenuItem::MakeSeparator(); })});

const NativeClass<Menu> menuClass("NSObject", {
    Method<&Menu::Init>("initWithTitle:"),
    Method<&Menu::SetTitle>("setTitle:"),
    Method<&Menu::GetTitle>("title"),
    Method<&Menu::AddNewItem>("addItemWithTitle:action:keyEquivalent:"),
    Method<&Menu::AddItem>("addItem:"),
    Method<&Menu::InsertItem>("insertItem:atIndex:"),
    Method<&Menu::RemoveItem>("removeItemAtIndex:"),
    Method<&Menu::GetItem>("itemAtIndex:"),
    Method<&Menu::GetCount>("numberOfItems"),
    Method<&Menu::IndexOf>("indexOfItem:"),
    Method<&Menu::SetSubmenu>("setSubmenu:forItem:"),
    Method("setAutoenablesItems:", +[](Object*, Selector, bool) {}),
});
// clang-format on

float GetHeight(const MenuItem& item) {
    return item.IsSeparator() ? kSeparatorHeight : kItemHeight;
}

/// One open menu. Its coordinates run downwards.
class MenuView final : public View {
public:
    static constexpr const char* kClassName = "MenuView";

    void Draw(Rect dirty);
    Size GetWantedSize() const;
    float GetItemTop(int index) const;
    int GetIndexAt(float y) const;
    void Highlight(int index);

    /// -1 on the upper arrow, 1 on the lower one, else 0.
    int GetArrowAt(float y) const;
    /// As far as the items go; positive towards the last one.
    void ScrollBy(float distance);
    void ScrollTo(int index);

    Ref<Menu> menu;
    int highlighted = -1;

private:
    /// How much of the list lies above the view, and how much may.
    float m_scroll = 0;
    float GetLongestScroll() const {
        return std::max(GetItemTop(menu->GetCount()) + m_scroll + kBorder - GetBounds().size.height, 0.0f);
    }
};

// clang-format off
const NativeClass<MenuView> menuViewClass("NSView", {
    Method<&MenuView::Draw>("drawRect:"),
    Method("isFlipped", +[](Object*, Selector) { return true; }),
    Method("isOpaque", +[](Object*, Selector) { return true; }),
});
// clang-format on

/// An open menu with its open submenus, from the first to the innermost.
class MenuRun final : public Application::ITracker {
public:
    ~MenuRun() {
        RunLoop::GetCurrent().RemoveTimer(*m_scrollTimer);
        Close(0);
    }

    /// `otherSide`: where its right edge goes when there is no room to the right of `topLeft`.
    void Open(Menu& menu, Point topLeft, int item, float width, float otherSide);
    void Close(std::size_t from);
    void OnInput(const RawInput& input) override;
    void OnKey(Event& event) override;
    void Cancel() override {
        isDone = true;
        Close(0);
    }

    bool isDone = false;
    Ref<MenuItem> chosen;
    struct Level {
        Ref<Window> window;
        Ref<MenuView> view;
    };
    std::vector<Level> levels;
    MenuRun* outer = nullptr;

private:
    void Highlight(std::size_t level, int index, bool openSubmenu);
    void Choose(MenuItem& item);
    void Step(int direction);
    /// The innermost menu under the pointer, counted from 1, and how far from its upper edge; 0 for none.
    std::size_t FindLevel(float& y) const;
    void ScrollAtArrow();

    Ref<Timer> m_scrollTimer = Timer::Create(
        GetTime(), kScrollInterval, [](Timer&, void* run) { static_cast<MenuRun*>(run)->ScrollAtArrow(); }, this);
    /// Whether the pointer has gone somewhere since the menu was opened, so that letting go means something.
    bool m_wasMoved = false;
    const Point m_start = Application::Get().GetMouseLocation();
    /// A drag that was under way ends without a choice.
    bool m_ignoresRelease = Application::Get().IsDragging();
};

MenuRun* currentRun = nullptr;

}

MenuItem::~MenuItem() = default;

Object* MenuItem::Init(Object* title, Selector action, Object* keyEquivalent) {
    m_title = GetText(title);
    m_key = GetText(keyEquivalent);
    m_action = action;
    return this;
}

Object* MenuItem::MakeSeparator() {
    const Ref<MenuItem> item = Make<MenuItem>();
    item->m_isSeparator = true;
    return Autorelease(Retain(item.Get()));
}

void MenuItem::SetTitle(Object* title) {
    m_title = GetText(title);
}
Object* MenuItem::GetTitle() const {
    return MakeString(m_title);
}
Object* MenuItem::GetSubmenu() const {
    return m_submenu;
}
Object* MenuItem::GetMenu() const {
    return m_menu;
}

void MenuItem::Choose() {
    if (m_action)
        Application::Get().SendAction(m_action, m_target, this);
}

Menu::~Menu() {
    for (const Ref<MenuItem>& item : m_items)
        item->m_menu = nullptr;
}

Object* Menu::Init(Object* title) {
    SetTitle(title);
    return this;
}

void Menu::SetTitle(Object* title) {
    m_title = GetText(title);
}
Object* Menu::GetTitle() const {
    return MakeString(m_title);
}

Object* Menu::AddNewItem(Object* title, Selector action, Object* keyEquivalent) {
    const Ref<MenuItem> item = Make<MenuItem>();
    item->Init(title, action, keyEquivalent);
    AddItem(item);
    return item;
}

void Menu::InsertItem(Object* object, int index) {
    MenuItem* const item = Cast<MenuItem>(object);
    if (!item || item->m_menu || index < 0 || index > GetCount())
        return;
    item->m_menu = this;
    m_items.insert(m_items.begin() + index, item);
    if (m_button)
        m_button->OnMenuChanged();
}

void Menu::RemoveItem(int index) {
    if (index < 0 || index >= GetCount())
        return;
    m_items[index]->m_menu = nullptr;
    m_items.erase(m_items.begin() + index);
    if (m_button)
        m_button->OnMenuChanged();
}

Object* Menu::GetItem(int index) const {
    return index >= 0 && index < GetCount() ? m_items[index].Get() : nullptr;
}

int Menu::IndexOf(Object* item) const {
    const auto found = std::find(m_items.begin(), m_items.end(), item);
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}

void Menu::SetSubmenu(Object* submenu, Object* item) {
    if (IndexOf(item) >= 0)
        static_cast<MenuItem*>(item)->m_submenu = Cast<Menu>(submenu);
}

// The open menu.

namespace {

Size MenuView::GetWantedSize() const {
    Size size{60, 2 * kBorder};
    for (const Ref<MenuItem>& item : menu->GetItems()) {
        float width = kLeftMargin + kRightMargin + Drawing::GetTextWidth(item->GetTitleText(), Drawing::GetSystemFont());
        if (!item->GetKeyText().empty())
            width += 16 + Drawing::GetTextWidth(item->GetKeyText(), Drawing::GetSystemFont());
        size.width = std::max(size.width, static_cast<float>(static_cast<int>(width + 1)));
        size.height += GetHeight(*item);
    }
    return size;
}

float MenuView::GetItemTop(int index) const {
    float top = kBorder - m_scroll;
    for (int i = 0; i < index && i < menu->GetCount(); ++i)
        top += GetHeight(*menu->GetItems()[i]);
    return top;
}

int MenuView::GetArrowAt(float y) const {
    if (y < kArrowHeight && m_scroll > 0)
        return -1;
    return y >= GetBounds().size.height - kArrowHeight && m_scroll < GetLongestScroll() ? 1 : 0;
}

void MenuView::ScrollBy(float distance) {
    m_scroll = std::clamp(m_scroll + std::round(distance), 0.0f, GetLongestScroll());
    SetNeedsDisplay(true);
}

void MenuView::ScrollTo(int index) {
    const float above = kArrowHeight - GetItemTop(index);
    const float below = GetItemTop(index + 1) - (GetBounds().size.height - kArrowHeight);
    if (above > 0 || below > 0)
        ScrollBy(above > 0 ? -above : below);
}

int MenuView::GetIndexAt(float y) const {
    if (GetArrowAt(y))
        return -1;
    float top = kBorder - m_scroll;
    for (int i = 0; i < menu->GetCount(); ++i) {
        const float bottom = top + GetHeight(*menu->GetItems()[i]);
        if (y >= top && y < bottom)
            return i;
        top = bottom;
    }
    return -1;
}

void MenuView::Highlight(int index) {
    if (index == highlighted)
        return;
    highlighted = index;
    SetNeedsDisplay(true);
}

void MenuView::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    const Rect bounds = GetBounds();
    Drawing::DrawBox(context, bounds, Drawing::kFaceColor, Drawing::kBorderColor);
    // Letters stand upright only where y grows upwards.
    context.Translate(0, bounds.size.height);
    context.Scale(1, -1);
    float top = bounds.size.height - kBorder + m_scroll;
    for (int i = 0; i < menu->GetCount() && top > 0; ++i) {
        const MenuItem& item = *menu->GetItems()[i];
        const float height = GetHeight(item);
        top -= height;
        if (top >= bounds.size.height)
            continue;
        if (item.IsSeparator()) {
            Drawing::Fill(context, Rect(1, top + 4, bounds.size.width - 2, 1), {0.8, 0.8, 0.8, 1});
            continue;
        }
        const bool isLit = i == highlighted && item.IsEnabled();
        const Quartz::Color color = isLit              ? Quartz::Color{1, 1, 1, 1}
                                    : item.IsEnabled() ? Drawing::kTextColor
                                                       : Drawing::kDisabledColor;
        if (isLit)
            Drawing::Fill(context, Rect(1, top, bounds.size.width - 2, height), Drawing::kAccentColor);
        const Rect text(kLeftMargin, top, bounds.size.width - kLeftMargin - kRightMargin, height);
        Drawing::DrawText(context, item.GetTitleText(), Drawing::GetSystemFont(), color, text);
        Drawing::DrawText(context, item.GetKeyText(), Drawing::GetSystemFont(), color, text, Drawing::EAlign::Right);
        if (item.GetState()) {
            context.SetStrokeColor(color);
            context.SetLineWidth(2);
            context.MoveTo(7, top + 10);
            context.LineTo(10, top + 6);
            context.LineTo(15, top + 14);
            context.StrokePath();
        }
        if (item.GetSubmenuOrNull())
            Drawing::DrawArrow(context, bounds.size.width - 10, top + height / 2, Drawing::EDirection::Right, color);
    }
    for (const float y : {0.0f, bounds.size.height - kArrowHeight}) {
        if (const int arrow = GetArrowAt(bounds.size.height - 1 - y)) {
            Drawing::Fill(context, Rect(0, y, bounds.size.width, kArrowHeight), Drawing::kBorderColor);
            Drawing::Fill(context, Rect(1, arrow < 0 ? y : y + 1, bounds.size.width - 2, kArrowHeight - 1), Drawing::kFaceColor);
            Drawing::DrawArrow(context, std::floor(bounds.size.width / 2), y + kArrowHeight / 2,
                               arrow < 0 ? Drawing::EDirection::Up : Drawing::EDirection::Down, Drawing::kTextColor);
        }
    }
}

void MenuRun::Open(Menu& menu, Point topLeft, int item, float width, float otherSide) {
    const Ref<MenuView> view = Make<MenuView>();
    view->menu = &menu;
    Size size = view->GetWantedSize();
    const Quartz::IntRectangle screen = Application::Get().GetScreen();
    size.width = std::min(std::max(size.width, width), static_cast<float>(screen.width));
    size.height = std::min(size.height, static_cast<float>(screen.height));
    const float x = std::clamp(topLeft.x + size.width > screen.width ? otherSide - size.width : topLeft.x, 0.0f,
                               screen.width - size.width);
    const float wantedTop = topLeft.y + view->GetItemTop(item);
    const float y = std::clamp(wantedTop - size.height, 0.0f, screen.height - size.height);

    const Ref<Window> window = Make<Window>();
    window->Init(Rect({x, y}, size), kBorderless, 2, true);
    window->SetReleasedWhenClosed(false);
    window->SetContentView(view);
    window->SetLevel(kPopUpMenuLevel);
    window->SetTransient(true);
    view->ScrollBy(wantedTop - (y + size.height));
    levels.push_back({window, view});
    window->OrderFront(nullptr);
    if (levels.size() == 1 && window->GetBackendWindow())
        window->GetBackendWindow()->TakeAllInput();
}

void MenuRun::Close(std::size_t from) {
    while (levels.size() > from) {
        const Level last = levels.back();
        levels.pop_back();
        last.window->OrderOut(nullptr);
    }
}

void MenuRun::Highlight(std::size_t level, int index, bool openSubmenu) {
    const Ref<MenuView> view = levels[level].view;
    const bool isSame = view->highlighted == index;
    const MenuItem* const item = Cast<MenuItem>(view->menu->GetItem(index));
    if (!isSame)
        Close(level + 1);
    view->Highlight(index);
    if (!openSubmenu || !item || !item->IsEnabled() || !item->GetSubmenuOrNull() || levels.size() > level + 1)
        return;
    const Rect frame = levels[level].window->GetFrame();
    Open(*item->GetSubmenuOrNull(), {frame.GetRight() - 2, frame.GetTop() - view->GetItemTop(index)}, 0, 0, frame.origin.x + 2);
}

void MenuRun::Choose(MenuItem& item) {
    if (!item.IsEnabled() || item.GetSubmenuOrNull())
        return;
    chosen = &item;
    isDone = true;
}

std::size_t MenuRun::FindLevel(float& y) const {
    const Point place = Application::Get().GetMouseLocation();
    std::size_t level = levels.size();
    while (level > 0 && !ContainsPixel(levels[level - 1].window->GetFrame(), place))
        --level;
    if (level > 0)
        y = levels[level - 1].window->GetFrame().GetTop() - 1 - place.y;
    return level;
}

void MenuRun::ScrollAtArrow() {
    float y = 0;
    const std::size_t level = FindLevel(y);
    if (const int arrow = level > 0 ? levels[level - 1].view->GetArrowAt(y) : 0)
        levels[level - 1].view->ScrollBy(static_cast<float>(arrow) * kItemHeight);
    else
        RunLoop::GetCurrent().RemoveTimer(*m_scrollTimer);
}

void MenuRun::OnInput(const RawInput& input) {
    const Point place = Application::Get().GetMouseLocation();
    constexpr float still = 3;
    if (input.type == EInput::ButtonPressed || std::abs(place.x - m_start.x) > still || std::abs(place.y - m_start.y) > still)
        m_wasMoved = true;
    if (input.type == EInput::ButtonReleased && std::exchange(m_ignoresRelease, false))
        return;
    // The system reports a move for each window that appears under the pointer, which would open one submenu after the other.
    if (input.type == EInput::PointerMoved && place == m_start && !m_wasMoved)
        return;

    float y = 0;
    const std::size_t level = FindLevel(y);
    if (level == 0) {
        // The press that opened the menu may be let go beside it; the next one closes it.
        if (input.type == EInput::ButtonPressed || (input.type == EInput::ButtonReleased && m_wasMoved))
            isDone = true;
        else if (input.type == EInput::PointerMoved && !levels.empty())
            levels.back().view->Highlight(-1);
        return;
    }
    const Ref<MenuView> view = levels[level - 1].view;
    if (input.type == EInput::Wheel) {
        Close(level);
        view->ScrollBy(-input.wheel * kLinesPerNotch * kItemHeight);
    } else if (view->GetArrowAt(y)) {
        RunLoop::GetCurrent().AddTimer(*m_scrollTimer, kAllModes);
    }
    const int index = view->GetIndexAt(y);
    switch (input.type) {
    case EInput::Wheel: Highlight(level - 1, index, false); break;
    case EInput::PointerMoved:
    case EInput::ButtonPressed: Highlight(level - 1, index, true); break;
    case EInput::ButtonReleased:
        if (MenuItem* const item = Cast<MenuItem>(view->menu->GetItem(index)); item && m_wasMoved)
            Choose(*item);
        break;
    default: break;
    }
}

/// To the next item that can be chosen.
void MenuRun::Step(int direction) {
    MenuView& view = *levels.back().view;
    const int count = view.menu->GetCount();
    int index = view.highlighted < 0 && direction < 0 ? count : view.highlighted;
    for (int i = 0; i < count; ++i) {
        index = (index + direction + count) % count;
        if (view.menu->GetItems()[index]->IsEnabled()) {
            Highlight(levels.size() - 1, index, false);
            view.ScrollTo(index);
            break;
        }
    }
}

void MenuRun::OnKey(Event& event) {
    if (event.GetType() != kKeyDown || levels.empty())
        return;
    const std::size_t last = levels.size() - 1;
    const Ref<MenuView> view = levels[last].view;
    MenuItem* const item = Cast<MenuItem>(view->menu->GetItem(view->highlighted));
    switch (event.GetKey()) {
    case kEscape: isDone = true; break;
    case kDownArrow: Step(1); break;
    case kUpArrow: Step(-1); break;
    case kLeftArrow:
        if (last > 0)
            Close(last);
        break;
    case kRightArrow:
    case kReturn:
    case ' ':
        if (item && item->GetSubmenuOrNull()) {
            Highlight(last, view->highlighted, true);
            if (levels.size() > last + 1)
                Step(1);
        } else if (item && event.GetKey() != kRightArrow) {
            Choose(*item);
        }
        break;
    default: break;
    }
}

}

Ref<MenuItem> RunMenu(Menu& menu, Point topLeft, int item, float width) {
    const Ref<Menu> keep(&menu);
    if (menu.GetCount() == 0 || !Application::Get().IsAttended())
        return nullptr;
    MenuRun run;
    run.outer = std::exchange(currentRun, &run);
    Application::ITracker* const previous = Application::Get().SetTracker(&run);
    run.Open(menu, topLeft, item, width, static_cast<float>(Application::Get().GetScreen().width));
    Application::Get().RunUntil(kEventTrackingMode, [&] { return run.isDone || menu.GetCount() == 0; });
    Application::Get().SetTracker(previous);
    currentRun = run.outer;
    // An item that has left its menu since may have lost its target.
    return run.chosen && run.chosen->GetMenu() ? run.chosen : nullptr;
}

std::vector<Menu*> GetOpenMenus() {
    std::vector<Menu*> menus;
    if (currentRun)
        for (const MenuRun::Level& level : currentRun->levels)
            menus.push_back(level.view->menu);
    return menus;
}

bool FindMenuItem(const MenuItem& item, Window** window, int* x, int* y) {
    if (currentRun)
        for (const MenuRun::Level& level : currentRun->levels)
            if (const int index = level.view->menu->IndexOf(const_cast<MenuItem*>(&item)); index >= 0) {
                level.view->ScrollTo(index);
                *window = level.window;
                *x = static_cast<int>(level.window->GetFrame().size.width / 2);
                *y = static_cast<int>(level.view->GetItemTop(index) + GetHeight(item) / 2);
                return true;
            }
    return false;
}

}
