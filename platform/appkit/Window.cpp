#include "platform/appkit/Window.h"

#include <algorithm>
#include <cmath>

#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/View.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"
#include "platform/quartz/Region.h"

namespace AppKit {

namespace {

constexpr float kTitleButtonSize = 12;
/// More pieces than this are drawn as one.
constexpr std::size_t kManyRectangles = 32;

// clang-format off
const NativeClass<Window> windowClass("NSResponder",
    {
        Method<&Window::Init>("initWithContentRect:styleMask:backing:defer:"),
        Method<&Window::InitWithHostWindow>("initWithWindowRef:"),
        Method<&Window::GetHostWindow>("windowRef"),
        Method<&Window::GetFrame>("frame"),
        Method<&Window::SetFrame>("setFrame:display:"),
        Method<&Window::SetFrameOrigin>("setFrameOrigin:"),
        Method<&Window::SetFrameTopLeft>("setFrameTopLeftPoint:"),
        Method<&Window::SetContentSize>("setContentSize:"),
        Method<&Window::Center>("center"),
        Method("contentRectForFrameRect:",
               +[](Object* self, Selector, Rect frame) { return Window::GetContentRect(frame, static_cast<Window*>(self)->GetStyle()); }),
        Method("frameRectForContentRect:",
               +[](Object* self, Selector, Rect content) { return Window::GetFrameRect(content, static_cast<Window*>(self)->GetStyle()); }),
        Method<&Window::GetContentView>("contentView"),
        Method<&Window::SetContentView>("setContentView:"),
        Method<&Window::OrderFront>("orderFront:"),
        Method<&Window::OrderOut>("orderOut:"),
        Method<&Window::MakeKeyAndOrderFront>("makeKeyAndOrderFront:"),
        Method<&Window::OrderRelativeTo>("orderWindow:relativeTo:"),
        Method<&Window::IsVisible>("isVisible"),
        Method<&Window::MakeKey>("makeKeyWindow"),
        Method<&Window::IsKey>("isKeyWindow"),
        Method("becomeKeyWindow", +[](Object*, Selector) {}),
        Method("resignKeyWindow", +[](Object*, Selector) {}),
        Method("canBecomeKeyWindow", +[](Object* self, Selector) { return (static_cast<Window*>(self)->GetStyle() & kTitled) != 0; }),
        Method("acceptsFirstResponder", +[](Object*, Selector) { return true; }),
        Method<&Window::MakeFirstResponder>("makeFirstResponder:"),
        Method<&Window::GetFirstResponder>("firstResponder"),
        Method<&Window::Close>("close"),
        Method<&Window::PerformClose>("performClose:"),
        Method<&Window::SetReleasedWhenClosed>("setReleasedWhenClosed:"),
        Method<&Window::GetParent>("parentWindow"),
        Method<&Window::GetChildWindows>("childWindows"),
        Method<&Window::AddChild>("addChildWindow:ordered:"),
        Method<&Window::RemoveChild>("removeChildWindow:"),
        Method<&Window::GetLevel>("level"),
        Method<&Window::SetLevel>("setLevel:"),
        Method<&Window::GetAlpha>("alphaValue"),
        Method<&Window::SetAlpha>("setAlphaValue:"),
        Method<&Window::GetTitle>("title"),
        Method<&Window::SetTitle>("setTitle:"),
        Method<&Window::GetNumber>("windowNumber"),
        Method<&Window::GetStyle>("styleMask"),
        Method<&Window::ConvertBaseToScreen>("convertBaseToScreen:"),
        Method<&Window::ConvertScreenToBase>("convertScreenToBase:"),
        Method<&Window::SendEvent>("sendEvent:"),
        Method<&Window::KeyDown>("keyDown:"),
        Method<&Window::SetDefaultButtonCell>("setDefaultButtonCell:"),
        Method<&Window::GetDefaultButtonCell>("defaultButtonCell"),
        Method<&Window::GetStandardButton>("standardWindowButton:"),
        Method("setHasShadow:", +[](Object*, Selector, bool) {}),
        Method("setExcludedFromWindowsMenu:", +[](Object*, Selector, bool) {}),
        Method<&Window::SetSelectsKeyView>("setAutorecalculatesKeyViewLoop:"),
        Method("recalculateKeyViewLoop", +[](Object*, Selector) {}),
    },
    {
        Method("contentRectForFrameRect:styleMask:",
               +[](Object*, Selector, Rect frame, int style) { return Window::GetContentRect(frame, style); }),
        Method("frameRectForContentRect:styleMask:",
               +[](Object*, Selector, Rect content, int style) { return Window::GetFrameRect(content, style); }),
    });

const NativeClass<Panel> panelClass("NSWindow", {
    Method("initWithContentRect:styleMask:backing:defer:",
           +[](Object* self, Selector, Rect content, int style, int backing, bool defer) {
               Panel* const panel = static_cast<Panel*>(self);
               panel->SetReleasedWhenClosed(false);
               return panel->Init(content, style, backing, defer);
           }),
});
// clang-format on

float GetTitleHeight(int style) {
    return style & kTitled ? Window::kTitleHeight : 0;
}

}

int GetWindowLevel(int key) {
    constexpr int screenSaverKey = 13;
    return key == screenSaverKey ? kScreenSaverLevel : kNormalLevel;
}

Window::Window() : m_dirty(Quartz::Region::Create()) {
    Application::Get().AddWindow(*this);
}

Window::~Window() {
    if (m_hostWindow)
        m_hostWindow->m_window = nullptr;
    Application::Get().RemoveWindow(*this);
    m_firstResponder = nullptr;
    for (const Ref<Window>& child : m_children)
        child->m_parent = nullptr;
    for (const Ref<View>& button : m_buttons)
        if (button)
            button->m_window = nullptr;
    if (m_contentView)
        m_contentView->MoveToWindow(nullptr);
}

Object* Window::Init(Rect contentRect, int style, int, bool) {
    Object* const self = Send<Object*>(this, "init"_sel);
    if (self != this)
        return self;
    m_style = style;
    m_frame = GetFrameRect(contentRect, style);
    if (style & kTitled)
        for (int i = 0; i < 3; ++i) {
            m_buttons[i] = Make<View>();
            m_buttons[i]->m_window = this;
        }
    const Ref<View> content = Make<View>();
    Send<Object*>(content.Get(), "initWithFrame:"_sel, Rect());
    SetContentView(content);
    SetContentFrame();
    return this;
}

Rect Window::GetContentRect(Rect frame, int style) {
    return {frame.origin, {frame.size.width, std::max(frame.size.height - GetTitleHeight(style), 0.0f)}};
}

Rect Window::GetFrameRect(Rect content, int style) {
    return {content.origin, {content.size.width, content.size.height + GetTitleHeight(style)}};
}

Quartz::IntRectangle Window::GetScreenFrame() const {
    const int width = std::max(static_cast<int>(std::lround(m_frame.size.width)), 1);
    const int height = std::max(static_cast<int>(std::lround(m_frame.size.height)), 1);
    const int bottom = static_cast<int>(std::lround(m_frame.origin.y));
    return {static_cast<int>(std::lround(m_frame.origin.x)), Application::Get().GetScreen().height - bottom - height, width, height};
}

Object* Window::InitWithHostWindow(Object* object) {
    const Ref<HostWindow> hostWindow(Cast<HostWindow>(object));
    const Quartz::IntRectangle frame = hostWindow ? hostWindow->GetFrame() : Quartz::IntRectangle();
    Object* const self = Init(
        Rect(static_cast<float>(frame.x), static_cast<float>(Application::Get().GetScreen().height - frame.y - frame.height),
             static_cast<float>(frame.width), static_cast<float>(frame.height)),
        kBorderless, 2, true);
    if (self != this || !hostWindow)
        return self;
    m_hostWindow = hostWindow;
    hostWindow->m_window = this;
    if (hostWindow->GetNumber()) {
        m_isForeign = true;
        m_backendWindow = Application::Get().GetBackend().AdoptWindow(hostWindow->GetNumber());
        m_visible = true;
        FollowBackendWindow();
    } else if (hostWindow->IsVisible()) {
        OrderFront(nullptr);
    }
    return this;
}

Object* Window::GetHostWindow() {
    if (!m_hostWindow) {
        m_hostWindow = Make<HostWindow>();
        m_hostWindow->m_window = this;
    }
    return m_hostWindow;
}

void Window::FollowBackendWindow() {
    if (!m_backendWindow)
        return;
    const Quartz::IntRectangle frame = m_backendWindow->GetFrame();
    const float bottom = static_cast<float>(Application::Get().GetScreen().height - frame.y - frame.height);
    // Its size is followed only where it is another's: ours is not always a whole number.
    const Size size = m_isForeign ? Size{static_cast<float>(frame.width), static_cast<float>(frame.height)} : m_frame.size;
    SetFrame(Rect({static_cast<float>(frame.x), bottom}, size), false);
}

void Window::SetContentFrame() {
    for (int i = 0; i < 3; ++i)
        if (m_buttons[i])
            m_buttons[i]->m_frame = Rect(8 + 20 * static_cast<float>(i), m_frame.size.height - (kTitleHeight + kTitleButtonSize) / 2,
                                         kTitleButtonSize, kTitleButtonSize);
    if (m_contentView)
        Send(m_contentView.Get(), "setFrame:"_sel, Rect({}, GetContentRect(m_frame, m_style).size));
}

void Window::SetFrame(Rect frame, bool display) {
    const Rect previous = m_frame;
    if (frame != previous) {
        const Ref<Window> keep(this);
        m_frame = frame;
        const bool resized = frame.size != previous.size;
        if (m_backendWindow)
            m_backendWindow->Place(GetScreenFrame());
        if (resized)
            SetContentFrame();
        // Their place is kept as seen from the top left corner, which also stays when a window grows.
        const Point moved{frame.origin.x - previous.origin.x, frame.GetTop() - previous.GetTop()};
        if (moved != Point()) {
            const std::vector<Ref<Window>> children = m_children;
            for (const Ref<Window>& child : children)
                Send(child.Get(), "setFrameOrigin:"_sel, Point{child->m_frame.origin.x + moved.x, child->m_frame.origin.y + moved.y});
        }
        if (resized)
            PostNotification(kWindowDidResize, this);
        if (frame.origin != previous.origin)
            PostNotification(kWindowDidMove, this);
    }
    if (display)
        Display();
}

void Window::SetContentSize(Size size) {
    const Rect content = GetContentRect(m_frame, m_style);
    const float top = content.GetTop();
    SetFrame(GetFrameRect(Rect(content.origin.x, top - size.height, size.width, size.height), m_style), false);
}

void Window::Center() {
    const Quartz::IntRectangle screen = Application::Get().GetScreen();
    SetFrameOrigin({std::floor((screen.width - m_frame.size.width) / 2), std::floor((screen.height - m_frame.size.height) / 2)});
}

Object* Window::GetContentView() const {
    return m_contentView;
}

void Window::SetContentView(Object* added) {
    const Ref<Window> keep(this);
    const Ref<View> view(Cast<View>(added));
    if (view == m_contentView)
        return;
    if (view)
        view->RemoveFromSuperview();
    if (const Ref<View> previous = std::exchange(m_contentView, nullptr))
        previous->MoveToWindow(nullptr);
    m_contentView = view;
    if (view) {
        view->MoveToWindow(this);
        SetContentFrame();
    }
    Invalidate({{}, m_frame.size});
}

void Window::ShowOnScreen(bool visible) {
    if (visible == m_visible)
        return;
    m_visible = visible;
    if (visible && !m_backendWindow) {
        m_backendWindow = Application::Get().GetBackend().CreateWindow({GetScreenFrame(), m_transient});
        if (m_backendWindow) {
            if (m_parent)
                m_backendWindow->SetOwner(m_parent->GetBackendWindow());
            m_backendWindow->SetTitle(m_title);
            m_backendWindow->SetAlpha(m_alpha);
        }
    }
    if (visible) {
        // The picture is there from the first moment on.
        Display();
        Application::Get().PutInOrder(*this);
    }
    if (m_backendWindow)
        m_backendWindow->Show(visible);
    if (!visible)
        Application::Get().TakeOutOfOrder(*this);

    for (const Ref<Window>& child : std::vector<Ref<Window>>(m_children))
        if (visible ? child->m_hiddenWithParent : child->m_visible) {
            child->ShowOnScreen(visible);
            child->m_hiddenWithParent = !visible;
        }
}

void Window::OrderFront(Object*) {
    const Ref<Window> keep(this);
    m_hiddenWithParent = false;
    if (m_visible)
        Application::Get().PutInOrder(*this);
    else
        ShowOnScreen(true);
}

void Window::OrderOut(Object*) {
    const Ref<Window> keep(this);
    m_hiddenWithParent = false;
    ShowOnScreen(false);
}

void Window::MakeKeyAndOrderFront(Object* sender) {
    const Ref<Window> keep(this);
    Send(this, "orderFront:"_sel, sender);
    Send(this, "makeKeyWindow"_sel);
}

void Window::OrderRelativeTo(int order, int windowNumber) {
    if (order == 0) {
        OrderOut(nullptr);
        return;
    }
    const Ref<Window> keep(this);
    ShowOnScreen(true);
    for (Window* each : Application::Get().GetOrder())
        if (each != this && each->m_number == windowNumber) {
            Application::Get().PutInOrder(*this, each, order);
            break;
        }
}

void Window::MakeKey() {
    if (!IsKey() && Send<bool>(this, "canBecomeKeyWindow"_sel))
        Application::Get().SetKeyWindow(this);
}

bool Window::IsKey() const {
    return Application::Get().GetKey() == this;
}

Object* Window::GetFirstResponder() const {
    return m_firstResponder ? static_cast<Object*>(m_firstResponder) : const_cast<Window*>(this);
}

bool Window::MakeFirstResponder(Object* wanted) {
    const Ref<Window> keep(this);
    Ref<Responder> responder(Cast<Responder>(wanted));
    if (responder == this)
        responder = nullptr;
    if (responder == m_firstResponder)
        return true;
    if (responder && !Send<bool>(responder.Get(), "acceptsFirstResponder"_sel))
        return false;
    if (const Ref<Responder> previous = m_firstResponder) {
        if (!Send<bool>(previous.Get(), "resignFirstResponder"_sel))
            return false;
        // Giving up the keyboard may have moved it on already.
        if (m_firstResponder != previous)
            return m_firstResponder == responder;
        m_firstResponder = nullptr;
    }
    if (!responder)
        return true;
    m_firstResponder = responder;
    if (Send<bool>(responder.Get(), "becomeFirstResponder"_sel))
        return true;
    if (m_firstResponder == responder)
        m_firstResponder = nullptr;
    return false;
}

void Window::ForgetView(View& view) {
    const Ref<Window> keep(this);
    for (Ref<View>& pressed : m_pressed)
        if (pressed && pressed->IsWithin(&view))
            pressed = nullptr;
    View* const focused = Cast<View>(m_firstResponder);
    if (focused && focused->IsWithin(&view) && !MakeFirstResponder(nullptr))
        m_firstResponder = nullptr;
}

void Window::Close() {
    if (m_closing)
        return;
    const Ref<Window> keep(this);
    m_closing = true;
    PostNotification(kWindowWillClose, this);
    if (m_parent)
        m_parent->RemoveChild(this);
    OrderOut(nullptr);
    Application::Get().EndSheet(this, kModalAborted);
    m_closing = false;
    if (m_releasedWhenClosed)
        Release(this);
}

void Window::PerformClose(Object*) {
    if (!(m_style & kClosable))
        return;
    const Ref<Window> keep(this);
    if (RespondsTo(this, "windowShouldClose:"_sel) && !Send<bool>(this, "windowShouldClose:"_sel, this))
        return;
    Send(this, "close"_sel);
}

Object* Window::GetChildWindows() const {
    return Autorelease(Array::Create(std::vector<Ref<>>(m_children.begin(), m_children.end())).Detach());
}

bool Window::IsAncestorOf(const Window* window) const {
    for (; window; window = window->m_parent)
        if (window == this)
            return true;
    return false;
}

void Window::AddChild(Object* added, int order) {
    const Ref<Window> child(Cast<Window>(added));
    if (!child || child->IsAncestorOf(this))
        return;
    if (child->m_parent)
        child->m_parent->RemoveChild(child);
    child->m_parent = this;
    if (child->m_backendWindow)
        child->m_backendWindow->SetOwner(m_backendWindow.get());
    m_children.insert(order == kBelow ? m_children.begin() : m_children.end(), child);
    if (m_visible)
        Application::Get().PutInOrder(*this);
}

void Window::RemoveChild(Object* removed) {
    const Ref<Window> child(Cast<Window>(removed));
    if (!child || child->m_parent != this)
        return;
    child->m_parent = nullptr;
    child->m_hiddenWithParent = false;
    if (child->m_backendWindow)
        child->m_backendWindow->SetOwner(nullptr);
    std::erase(m_children, child);
}

int Window::GetShownLevel() const {
    return m_parent ? std::max(m_level, m_parent->GetShownLevel()) : m_level;
}

void Window::SetLevel(int level) {
    if (level == m_level)
        return;
    m_level = level;
    if (m_visible)
        Application::Get().PutInOrder(*this);
}

void Window::SetAlpha(float alpha) {
    m_alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (m_backendWindow)
        m_backendWindow->SetAlpha(m_alpha);
}

Object* Window::GetTitle() const {
    return MakeString(m_title);
}

void Window::SetTitle(Object* title) {
    m_title = GetText(title);
    if (m_backendWindow)
        m_backendWindow->SetTitle(m_title);
    if (m_style & kTitled)
        Invalidate(Rect(0, m_frame.size.height - kTitleHeight, m_frame.size.width, kTitleHeight));
}

void Window::SetDefaultButtonCell(Object* cell) {
    m_defaultButtonCell = cell;
}

Object* Window::GetDefaultButtonCell() const {
    return m_defaultButtonCell;
}

Object* Window::GetStandardButton(int kind) const {
    return kind >= 0 && kind < 3 ? m_buttons[kind].Get() : nullptr;
}

// Events.

View* Window::GetHit(Point point) {
    return m_contentView ? Cast<View>(Send<Object*>(m_contentView.Get(), "hitTest:"_sel, point)) : nullptr;
}

void Window::SendEvent(Object* object) {
    const Ref<Event> event(Cast<Event>(object));
    if (!event)
        return;
    if (m_isForeign) {
        if (m_backendWindow && (event->GetType() == kKeyDown || event->GetType() == kKeyUp))
            m_backendWindow->SendKey(event->GetInput());
        return;
    }
    const Ref<Window> keep(this);
    const auto sendToPressed = [&](Selector selector) {
        Ref<View>& pressed = m_pressed[std::clamp(event->GetButton(), 0, 2)];
        Send(pressed ? pressed.Get() : nullptr, selector, event);
    };
    const auto sendToPressedLast = [&](Selector selector) {
        const Ref<View> pressed = std::exchange(m_pressed[std::clamp(event->GetButton(), 0, 2)], nullptr);
        Send(pressed.Get(), selector, event);
    };
    const auto sendToFirstResponder = [&](Selector selector) {
        const Ref<> responder(GetFirstResponder());
        Send(responder.Get(), selector, event);
    };
    switch (event->GetType()) {
    case kLeftMouseDown:
    case kRightMouseDown:
    case kOtherMouseDown: PressButton(*event); break;
    case kLeftMouseDragged:
        if (m_titlePress == ETitlePress::Move) {
            const Point place = ConvertBaseToScreen(event->GetLocation());
            SetFrameOrigin({place.x - m_titleStart.x, place.y - m_titleStart.y});
        }
        sendToPressed("mouseDragged:"_sel);
        break;
    case kRightMouseDragged: sendToPressed("rightMouseDragged:"_sel); break;
    case kOtherMouseDragged: sendToPressed("otherMouseDragged:"_sel); break;
    case kLeftMouseUp:
        if (std::exchange(m_titlePress, ETitlePress::None) == ETitlePress::Close &&
            ContainsPixel(m_buttons[0]->GetFrame(), event->GetLocation()))
            Send(this, "performClose:"_sel, m_buttons[0]);
        sendToPressedLast("mouseUp:"_sel);
        break;
    case kRightMouseUp: sendToPressedLast("rightMouseUp:"_sel); break;
    case kOtherMouseUp: sendToPressedLast("otherMouseUp:"_sel); break;
    case kScrollWheel: Send(Ref<View>(GetHit(event->GetLocation())).Get(), "scrollWheel:"_sel, event); break;
    case kKeyDown: sendToFirstResponder("keyDown:"_sel); break;
    case kKeyUp: sendToFirstResponder("keyUp:"_sel); break;
    case kFlagsChanged: sendToFirstResponder("flagsChanged:"_sel); break;
    }
}

void Window::PressButton(Event& event) {
    const bool isLeft = event.GetType() == kLeftMouseDown;
    const Ref<View> hit(GetHit(event.GetLocation()));
    bool activated = false;
    if (isLeft && !IsKey() && Send<bool>(this, "canBecomeKeyWindow"_sel)) {
        Send(this, "makeKeyAndOrderFront:"_sel, nullptr);
        activated = true;
    }
    if (isLeft && !hit)
        PressTitleBar(event.GetLocation());
    if (!hit || hit->m_window != this || (activated && !Send<bool>(hit.Get(), "acceptsFirstMouse:"_sel, &event)))
        return;
    if (isLeft && hit.Get() != m_firstResponder && Send<bool>(hit.Get(), "acceptsFirstResponder"_sel)) {
        // A button acts on what was typed so far.
        if (Send<bool>(hit.Get(), "takesKeyboardOnPress"_sel))
            Send<bool>(this, "makeFirstResponder:"_sel, hit);
        else
            Send(Ref<>(GetFirstResponder()).Get(), "commitEditing"_sel);
    }
    m_pressed[std::clamp(event.GetButton(), 0, 2)] = hit;
    Send(hit.Get(),
         isLeft                               ? "mouseDown:"_sel
         : event.GetType() == kRightMouseDown ? "rightMouseDown:"_sel
                                              : "otherMouseDown:"_sel,
         &event);
}

void Window::PressTitleBar(Point point) {
    if (!(m_style & kTitled) || point.y < m_frame.size.height - kTitleHeight)
        return;
    const bool onClose = (m_style & kClosable) && !m_buttons[0]->IsHidden() && ContainsPixel(m_buttons[0]->GetFrame(), point);
    m_titlePress = onClose ? ETitlePress::Close : ETitlePress::Move;
    m_titleStart = point;
}

void Window::KeyDown(Object* event) {
    const Event* const key = Cast<Event>(event);
    if (key && key->GetKey() == kTab)
        SelectNextKeyView(nullptr, key->GetModifiers() & kShiftKey);
}

bool Window::SelectNextKeyView(View* from, bool backwards) {
    struct Place {
        Ref<View> view;
        Rect rect;
    };
    const Ref<Window> keep(this);
    std::vector<Place> places;
    if (!m_contentView || m_contentView->IsHidden())
        return false;
    for (const Ref<View>& view : m_contentView->GetTree(true))
        if (Send<bool>(view.Get(), "canBecomeKeyView"_sel) && Send<bool>(view.Get(), "acceptsFirstResponder"_sel))
            places.push_back({view, view->ConvertRectTo(view->GetBounds(), nullptr)});

    // Row by row from the top: what begins above the middle of a row's first view belongs to that row.
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.rect.GetTop() > b.rect.GetTop(); });
    for (auto row = places.begin(); row != places.end();) {
        const float middle = row->rect.origin.y + row->rect.size.height / 2;
        const auto next = std::find_if(row + 1, places.end(), [&](const Place& place) { return place.rect.GetTop() <= middle; });
        std::stable_sort(row, next, [](const Place& a, const Place& b) { return a.rect.origin.x < b.rect.origin.x; });
        row = next;
    }

    const int count = static_cast<int>(places.size());
    const auto found = std::find_if(places.begin(), places.end(), [&](const Place& place) { return place.view == from; });
    int index = found != places.end() ? static_cast<int>(found - places.begin()) : backwards ? count : -1;
    for (int i = 0; i < count; ++i) {
        index = (index + (backwards ? -1 : 1) + count) % count;
        if (places[index].view == from)
            break;
        if (Send<bool>(this, "makeFirstResponder:"_sel, places[index].view))
            return true;
    }
    return false;
}

void Window::Track(const Event& event, bool inside, bool moved) {
    std::vector<Ref<TrackingArea>> areas;
    if (m_contentView)
        for (const Ref<View>& view : m_contentView->GetTree(false))
            areas.insert(areas.end(), view->m_trackingAreas.begin(), view->m_trackingAreas.end());
    if (areas.empty())
        return;

    const Ref<Window> keep(this);
    const auto contains = [&](const TrackingArea& area) {
        const Rect rect = area.m_options & kTrackVisibleRect ? area.m_view->GetBounds() : area.m_rect;
        return inside && ContainsPixel(area.m_view->GetVisibleInWindow(rect), event.GetLocation());
    };
    const auto tell = [&](TrackingArea& area, int type, Selector selector) {
        if (RespondsTo(area.m_owner, selector))
            Send(area.m_owner, selector, event.Copy(type, this, event.GetLocation()));
    };
    for (const Ref<TrackingArea>& area : areas)
        if (area->m_view && area->m_inside && !contains(*area)) {
            area->m_inside = false;
            if (area->m_options & kTrackEnteredAndExited)
                tell(*area, kMouseExited, "mouseExited:"_sel);
        }
    for (const Ref<TrackingArea>& area : areas) {
        if (!area->m_view || !contains(*area))
            continue;
        if (!std::exchange(area->m_inside, true) && (area->m_options & kTrackEnteredAndExited))
            tell(*area, kMouseEntered, "mouseEntered:"_sel);
        if (area->m_view && moved && (area->m_options & kTrackMoved))
            tell(*area, kMouseMoved, "mouseMoved:"_sel);
    }
}

bool Window::HasToolTips() const {
    const auto hasTips = [](const auto& self, const View& view) -> bool {
        return !view.m_toolTips.empty() ||
               std::any_of(view.m_subviews.begin(), view.m_subviews.end(), [&](const Ref<View>& child) { return self(self, *child); });
    };
    return m_contentView && hasTips(hasTips, *m_contentView);
}

std::string Window::FindToolTip(Point point) {
    const Ref<Window> keep(this);
    std::string text;
    const auto find = [&](const auto& self, View& view) -> bool {
        const std::vector<Ref<View>> children = view.m_subviews;
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (self(self, **child))
                return true;
        for (const View::ToolTip& tip : std::vector<View::ToolTip>(view.m_toolTips)) {
            if (!ContainsPixel(view.GetVisibleInWindow(tip.rect), point))
                continue;
            text = GetText(Send<Object*>(tip.owner, "view:stringForToolTip:point:userData:"_sel, &view, tip.tag,
                                         view.ConvertPointFrom(point, nullptr), tip.userData));
            if (!text.empty())
                return true;
        }
        return false;
    };
    if (m_contentView)
        find(find, *Ref<View>(m_contentView));
    return text;
}

// Drawing.

void Window::Invalidate(const Rect& rect) {
    if (rect.IsEmpty())
        return;
    const int height = GetScreenFrame().height;
    const int left = static_cast<int>(std::floor(rect.origin.x));
    const int top = height - static_cast<int>(std::ceil(rect.GetTop()));
    m_dirty->Union(Quartz::IntRectangle{left, top, static_cast<int>(std::ceil(rect.GetRight())) - left,
                                        height - static_cast<int>(std::floor(rect.origin.y)) - top});
}

void Window::Display(const Rect* within) {
    if (!m_visible || m_drawing || m_isForeign)
        return;
    const Quartz::IntRectangle frame = GetScreenFrame();
    if (!m_picture || m_picture->GetWidth() != frame.width || m_picture->GetHeight() != frame.height) {
        m_picture = Quartz::Context::CreateWindow(frame.width, frame.height);
        m_dirty = Quartz::Region::Create({0, 0, frame.width, frame.height});
        if (!m_picture)
            return;
    }
    const Quartz::IntRectangle whole{0, 0, m_picture->GetWidth(), m_picture->GetHeight()};
    const Quartz::Ref<Quartz::Region> area = m_dirty->Copy();
    area->Intersect(whole);
    if (within) {
        const int left = static_cast<int>(std::floor(within->origin.x));
        const int bottom = static_cast<int>(std::floor(within->origin.y));
        const int top = static_cast<int>(std::ceil(within->GetTop()));
        area->Intersect(
            Quartz::IntRectangle{left, whole.height - top, static_cast<int>(std::ceil(within->GetRight())) - left, top - bottom});
    }
    if (area->IsEmpty())
        return;
    if (area->GetRectangles().size() > kManyRectangles)
        area->Union(area->GetBounds());
    const std::vector<Quartz::IntRectangle> pieces = area->GetRectangles();
    for (const Quartz::IntRectangle& piece : pieces)
        m_dirty->Subtract(piece);

    const Ref<Window> keep(this);
    const AutoreleasePool pool;
    std::vector<Rect> dirty;
    std::vector<Quartz::Rectangle> clip;
    for (const Quartz::IntRectangle& piece : pieces) {
        const int bottom = whole.height - piece.y - piece.height;
        dirty.push_back(Rect(static_cast<float>(piece.x), static_cast<float>(bottom), static_cast<float>(piece.width),
                             static_cast<float>(piece.height)));
        clip.push_back({double(piece.x), double(bottom), double(piece.width), double(piece.height)});
    }

    // A handler may give the window another size, and so another picture, while it draws into this one.
    const Quartz::Ref<Quartz::Context> context = m_picture;
    m_drawing = true;
    context->SaveState();
    context->ClipToRectangles(clip);
    Drawing::Fill(*context, {{}, m_frame.size}, Drawing::kWindowColor);
    if (m_style & kTitled)
        DrawTitleBar(*context);
    if (m_contentView)
        DrawView(*Ref<View>(m_contentView), dirty);
    context->RestoreState();
    m_drawing = false;
    if (m_backendWindow && context == m_picture)
        m_backendWindow->Present(*context, *area);
}

void Window::DrawTitleBar(Quartz::Context& context) {
    const Rect bar(0, m_frame.size.height - kTitleHeight, m_frame.size.width, kTitleHeight);
    if (context.GetClipBounds().y + context.GetClipBounds().height <= bar.origin.y)
        return;
    Drawing::Fill(context, bar, {0.83, 0.83, 0.83, 1});
    Drawing::Fill(context, Rect(0, bar.origin.y, bar.size.width, 1), Drawing::kBorderColor);
    if ((m_style & kClosable) && !m_buttons[0]->IsHidden()) {
        const Rect button = m_buttons[0]->GetFrame();
        Drawing::DrawBox(context, button, {0.93, 0.42, 0.37, 1}, {0.75, 0.3, 0.27, 1}, button.size.width / 2);
    }
    const float margin = 30;
    Drawing::DrawText(context, m_title, Drawing::GetSystemFont(), Drawing::kTextColor,
                      Rect(margin, bar.origin.y, std::max(bar.size.width - 2 * margin, 0.0f), bar.size.height),
                      Drawing::EAlign::Center);
}

void Window::DrawView(View& view, const std::vector<Rect>& dirty) {
    // What was drawn before it may have taken it away.
    if (view.m_window != this || view.m_hidden || view.m_alpha <= 0)
        return;
    std::vector<Rect> own;
    Rect all;
    for (const Rect& rect : dirty)
        if (const Rect inside = Intersect(rect, view.m_frame); !inside.IsEmpty()) {
            own.push_back(view.FromSuperview(inside));
            all = Unite(all, own.back());
        }
    if (own.empty())
        return;

    const Quartz::Ref<Quartz::Context> context = m_picture;
    const Rect bounds = view.GetBounds();
    context->SaveState();
    context->Translate(view.m_frame.origin.x, view.m_frame.origin.y);
    if (view.IsFlipped() != (view.m_superview && view.m_superview->IsFlipped())) {
        context->Translate(0, bounds.size.height);
        context->Scale(1, -1);
    }
    context->Translate(-bounds.origin.x, -bounds.origin.y);
    context->ClipToRectangle({bounds.origin.x, bounds.origin.y, bounds.size.width, bounds.size.height});
    const bool isLayer = view.m_alpha < 1;
    if (isLayer) {
        context->SetAlpha(view.m_alpha);
        context->BeginTransparencyLayer();
    }

    view.m_rectsBeingDrawn = &own;
    Send(&view, "lockFocus"_sel);
    context->SaveState();
    Send(&view, "drawRect:"_sel, all);
    context->RestoreState();
    Send(&view, "unlockFocus"_sel);
    view.m_rectsBeingDrawn = nullptr;
    for (const Ref<View>& child : std::vector<Ref<View>>(view.m_subviews))
        DrawView(*child, own);

    if (isLayer)
        context->EndTransparencyLayer();
    context->RestoreState();
}

void Window::PresentAll() {
    if (m_backendWindow && m_picture)
        m_backendWindow->Present(*m_picture, *Quartz::Region::Create({0, 0, m_picture->GetWidth(), m_picture->GetHeight()}));
}

}
