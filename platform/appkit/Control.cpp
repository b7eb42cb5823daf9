#include "platform/appkit/Control.h"

#include "platform/appkit/Application.h"
#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

bool RedrawWithFocus(Object* self, Selector) {
    static_cast<View*>(self)->SetNeedsDisplay(true);
    return true;
}

// clang-format off
const NativeClass<Control> controlClass("NSView", {
    Method("becomeFirstResponder", &RedrawWithFocus),
    Method("resignFirstResponder", &RedrawWithFocus),
    Method<&Control::SetTarget>("setTarget:"),
    Method<&Control::SetAction>("setAction:"),
    Method<&Control::SetEnabled>("setEnabled:"),
    Method<&Control::IsEnabled>("isEnabled"),
    Method<&Control::SetFont>("setFont:"),
    Method<&Control::GetFontHandle>("font"),
    Method<&Control::GetCell>("cell"),
    // It is a click that activates the window, too.
    Method("acceptsFirstMouse:", +[](Object*, Selector, Object*) { return true; }),
});

const NativeClass<Cell> cellClass("NSObject", {
    Method<&Cell::GetControlView>("controlView"),
    Method<&Cell::PerformClick>("performClick:"),
    Method("setScrollable:", +[](Object*, Selector, bool) {}),
});

const NativeClass<Button> buttonClass("NSControl", {
    Method<&Button::SetType>("setButtonType:"),
    Method("setBezelStyle:", +[](Object*, Selector, int) {}),
    Method("setAllowsMixedState:", +[](Object*, Selector, bool) {}),
    Method<&Button::SetTitle>("setTitle:"),
    Method<&Button::GetTitle>("title"),
    Method<&Button::GetState>("state"),
    Method<&Button::SetState>("setState:"),
    Method<&Button::PerformClick>("performClick:"),
    Method<&Control::IsEnabled>("acceptsFirstResponder"),
    Method("takesKeyboardOnPress", +[](Object*, Selector) { return false; }),
    Method<&Button::Draw>("drawRect:"),
    Method<&Button::MouseDown>("mouseDown:"),
    Method<&Button::MouseDragged>("mouseDragged:"),
    Method<&Button::MouseUp>("mouseUp:"),
    Method<&Button::MouseCancelled>("mouseCancelled:"),
    Method<&Button::KeyDown>("keyDown:"),
});
// clang-format on

}

Control::Control() = default;

Control::~Control() {
    if (m_cell)
        m_cell->m_control = nullptr;
}

bool Control::SendAction() {
    return m_action && Send<bool>(&Application::Get(), "sendAction:to:from:"_sel, m_action, m_target, this);
}

void Control::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    SetNeedsDisplay(true);
}

void Control::SetFont(void* font) {
    m_font = static_cast<Quartz::Font*>(font);
    SetNeedsDisplay(true);
}

const Quartz::Font& Control::GetFont() const {
    return m_font ? *m_font : Drawing::GetSystemFont();
}

Object* Control::GetCell() {
    if (!m_cell) {
        m_cell = Make<Cell>();
        m_cell->m_control = this;
    }
    return m_cell;
}

void Cell::PerformClick(Object* sender) {
    const Ref<> control(m_control);
    if (RespondsTo(control, "performClick:"_sel))
        Send(control.Get(), "performClick:"_sel, sender);
}

void Button::SetType(int type) {
    m_type = type;
    SetNeedsDisplay(true);
}

void Button::SetTitle(Object* title) {
    m_title = GetText(title);
    SetNeedsDisplay(true);
}

Object* Button::GetTitle() const {
    return MakeString(m_title);
}

void Button::SetState(int state) {
    m_state = state != 0;
    SetNeedsDisplay(true);
}

void Button::PerformClick(Object*) {
    if (!IsEnabled())
        return;
    const Ref<Button> keep(this);
    if (m_type != kMomentaryButton)
        SetState(!m_state);
    SendAction();
}

void Button::SetPressed(bool pressed) {
    if (pressed == m_pressed)
        return;
    m_pressed = pressed;
    SetNeedsDisplay(true);
}

void Button::MouseDown(Object*) {
    SetPressed(IsEnabled());
}

void Button::MouseDragged(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (event && IsEnabled())
        SetPressed(ContainsPixel(GetVisibleInWindow(), event->GetLocation()));
}

void Button::MouseUp(Object*) {
    if (!m_pressed)
        return;
    SetPressed(false);
    Send(this, "performClick:"_sel, this);
}

void Button::KeyDown(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (event && event->GetKey() == ' ' && IsEnabled())
        Send(this, "performClick:"_sel, this);
    else
        View::KeyDown(object);
}

void Button::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    const Rect bounds = GetBounds();
    const Quartz::Color& textColor = IsEnabled() ? Drawing::kTextColor : Drawing::kDisabledColor;
    if (m_type == kSwitchButton) {
        const float size = 14;
        const Rect box(2, static_cast<float>(static_cast<int>((bounds.size.height - size) / 2)), size, size);
        Drawing::DrawBox(context, box, m_pressed ? Drawing::kPressedColor : Drawing::kFaceColor, Drawing::kBorderColor, 2);
        if (m_state) {
            context.SetStrokeColor(IsEnabled() ? Drawing::kAccentColor : Drawing::kDisabledColor);
            context.SetLineWidth(2);
            context.MoveTo(box.origin.x + 3, box.origin.y + 7);
            context.LineTo(box.origin.x + 6, box.origin.y + 4);
            context.LineTo(box.origin.x + 11, box.origin.y + 11);
            context.StrokePath();
        }
        const float left = box.GetRight() + 5;
        Drawing::DrawText(context, m_title, GetFont(), textColor, Rect(left, 0, bounds.size.width - left, bounds.size.height));
        return;
    }
    const Cell* const defaultCell = GetOwner() ? Cast<Cell>(GetOwner()->GetDefaultButtonCell()) : nullptr;
    const bool isDefault = defaultCell && defaultCell->GetControlView() == this;
    const bool isFocused = GetOwner() && GetOwner()->GetFirstResponder() == this;
    Drawing::DrawBox(context, bounds, m_pressed || m_state ? Drawing::kPressedColor : Drawing::kFaceColor,
                     isDefault || isFocused ? Drawing::kAccentColor : Drawing::kBorderColor, 4);
    Drawing::DrawText(context, m_title, GetFont(), textColor, bounds, Drawing::EAlign::Center);
}

}
