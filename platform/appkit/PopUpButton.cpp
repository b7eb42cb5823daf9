#include "platform/appkit/PopUpButton.h"

#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

// clang-format off
const NativeClass<PopUpButton> buttonClass("NSControl", {
    Method<&PopUpButton::GetMenu>("menu"),
    Method<&PopUpButton::GetCount>("numberOfItems"),
    Method<&PopUpButton::RemoveItem>("removeItemAtIndex:"),
    Method<&PopUpButton::RemoveAllItems>("removeAllItems"),
    Method<&PopUpButton::Select>("selectItemAtIndex:"),
    Method<&PopUpButton::GetSelected>("indexOfSelectedItem"),
    Method<&PopUpButton::SetValue>("setObjectValue:"),
    Method<&PopUpButton::Open>("open"),
    Method<&Control::IsEnabled>("acceptsFirstResponder"),
    Method("takesKeyboardOnPress", +[](Object*, Selector) { return false; }),
    Method<&PopUpButton::Draw>("drawRect:"),
    Method<&PopUpButton::MouseDown>("mouseDown:"),
    Method<&PopUpButton::KeyDown>("keyDown:"),
    Method("synchronizeTitleAndSelectedItem", +[](Object*, Selector) {}),
    Method("setPullsDown:", +[](Object*, Selector, bool) {}),
    Method("setAutoenablesItems:", +[](Object*, Selector, bool) {}),
});

const NativeClass<PopUpButtonCell> cellClass("NSCell", {
    Method("initTextCell:pullsDown:", +[](Object* self, Selector, Object*, bool) { return self; }),
    Method("setAltersStateOfSelectedItem:", +[](Object*, Selector, bool) {}),
    Method("setAutoenablesItems:", +[](Object*, Selector, bool) {}),
    Method<&PopUpButtonCell::SetMenu>("setMenu:"),
    Method<&PopUpButtonCell::Select>("selectItemAtIndex:"),
    Method<&PopUpButtonCell::PerformClickAt>("performClickWithFrame:inView:"),
});
// clang-format on

/// Opens the menu with an item over a part of a view.
Ref<MenuItem> OpenOver(Menu& menu, View& view, const Rect& frame, int item) {
    const Window* const window = view.GetOwner();
    if (!window)
        return nullptr;
    const Rect place = view.ConvertRectTo(frame, nullptr);
    return RunMenu(menu, window->ConvertBaseToScreen({place.origin.x, place.GetTop()}), item, place.size.width);
}

}

PopUpButton::PopUpButton() : m_menu(Make<Menu>()) {
    m_menu->SetPopUpButton(this);
}

PopUpButton::~PopUpButton() {
    m_menu->SetPopUpButton(nullptr);
}

Object* PopUpButton::GetMenu() const {
    return m_menu;
}

void PopUpButton::RemoveAllItems() {
    while (GetCount() > 0)
        m_menu->RemoveItem(GetCount() - 1);
}

void PopUpButton::OnMenuChanged() {
    if (!m_selected ? GetCount() == 1 : m_menu->IndexOf(m_selected) < 0)
        m_selected = Cast<MenuItem>(m_menu->GetItem(0));
    SetNeedsDisplay(true);
}

void PopUpButton::Select(int index) {
    if (index >= GetCount())
        return;
    m_selected = Cast<MenuItem>(m_menu->GetItem(index));
    SetNeedsDisplay(true);
}

int PopUpButton::GetSelected() const {
    return m_menu->IndexOf(m_selected);
}

void PopUpButton::SetValue(Object* number) {
    if (const Number* const value = Cast<Number>(number))
        Select(value->GetValue());
}

void PopUpButton::Open() {
    if (!IsEnabled())
        return;
    const Ref<PopUpButton> keep(this);
    for (const Ref<MenuItem>& item : m_menu->GetItems())
        item->SetState(item == m_selected);
    if (const Ref<MenuItem> chosen = OpenOver(*m_menu, *this, GetBounds(), std::max(GetSelected(), 0))) {
        Select(m_menu->IndexOf(chosen));
        chosen->Choose();
    }
}

void PopUpButton::MouseDown(Object*) {
    Open();
}

void PopUpButton::KeyDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    const int key = event ? event->GetKey() : 0;
    if (IsEnabled() && (key == ' ' || key == kDownArrow || key == kUpArrow))
        Open();
    else
        View::KeyDown(object);
}

void PopUpButton::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    const Rect bounds = GetBounds();
    const bool isFocused = GetOwner() && GetOwner()->GetFirstResponder() == this;
    Drawing::DrawBox(context, bounds, Drawing::kFaceColor, isFocused ? Drawing::kAccentColor : Drawing::kBorderColor, 4);
    const Quartz::Color& color = IsEnabled() ? Drawing::kTextColor : Drawing::kDisabledColor;
    const Rect text(8, 0, std::max(bounds.size.width - 28, 0.0f), bounds.size.height);
    Drawing::DrawText(context, m_selected ? m_selected->GetTitleText() : "", GetFont(), color, text);
    Drawing::DrawArrow(context, bounds.size.width - 11, bounds.size.height / 2, Drawing::EDirection::Down, color);
}

void PopUpButtonCell::SetMenu(Object* menu) {
    m_menu = Cast<Menu>(menu);
}

void PopUpButtonCell::PerformClickAt(Rect frame, Object* object) {
    const Ref<PopUpButtonCell> keep(this);
    const Ref<View> view(Cast<View>(object));
    if (!m_menu || !view)
        return;
    if (const Ref<MenuItem> chosen = OpenOver(*m_menu, *view, frame, m_selected))
        chosen->Choose();
}

}
