#include "gui/osx/NativeEvents.h"

#include <string>

#include "gui/osx/NativeGeometry.h"
#include "platform/appkit/Backend.h"
#include "platform/appkit/View.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI {

using Foundation::Send;

namespace {

/// The text of a key event when it is a single UTF-16 unit, else none.
int GetSingleUnit(NativeObject* event, Foundation::Selector message) {
    NativeObject* text = Send<NativeObject*>(event, message);
    return Send<int>(text, "length"_sel) == 1 ? Send<int>(text, "characterAtIndex:"_sel, 0) : -1;
}

}

namespace OSXGUIUtils {

bool IsModifierDown(EModifierKey key, NativeObject* event) {
    const unsigned flags = Send<unsigned>(event, "modifierFlags"_sel);
    switch (key) {
    case EModifierKey::Alt: return flags & AppKit::kOptionKey;
    case EModifierKey::Shift: return flags & AppKit::kShiftKey;
    case EModifierKey::Control: return flags & AppKit::kControlKey;
    }
    return false;
}

EKey TranslateKeyCode(NativeObject* event) {
    const int type = Send<int>(event, "type"_sel);
    if (type == AppKit::kFlagsChanged)
        return IsModifierDown(EModifierKey::Alt, event)     ? EKey::Alt
               : IsModifierDown(EModifierKey::Shift, event) ? EKey::Shift
                                                            : EKey::Other;
    if (type != AppKit::kKeyDown && type != AppKit::kKeyUp)
        return EKey::Other;

    const int unit = GetSingleUnit(event, "charactersIgnoringModifiers"_sel);
    switch (unit) {
    case -1: return EKey::Other;
    case AppKit::kTab: return EKey::Tab;
    case AppKit::kReturn: return EKey::Return;
    case AppKit::kEscape: return EKey::Escape;
    case ' ': return EKey::Space;
    case AppKit::kBackspace:
    case AppKit::kDeleteForward:
        return Send<unsigned>(event, "modifierFlags"_sel) & AppKit::kFunctionKey ? EKey::Delete : EKey::Backspace;
    case AppKit::kUpArrow: return EKey::Up;
    case AppKit::kDownArrow: return EKey::Down;
    case AppKit::kLeftArrow: return EKey::Left;
    case AppKit::kRightArrow: return EKey::Right;
    case AppKit::kPageUp: return EKey::PageUp;
    case AppKit::kPageDown: return EKey::PageDown;
    case AppKit::kMenuKey: return EKey::Alt;
    }
    const bool isOtherFunctionKey = (unit >= 0xf736 && unit <= 0xf73b) || (unit >= 0xf73f && unit <= 0xf747);
    return isOtherFunctionKey ? EKey::Other : EKey::Character;
}

}

namespace Private {

Core::C2DPoint COSXMouseEvent::GetPosition() const {
    AppKit::View* view = Foundation::Cast<AppKit::View>(m_event.GetObject());
    if (!view || !m_event.GetNSEvent())
        return {};
    const Foundation::Point inWindow = Send<Foundation::Point>(m_event.GetNSEvent(), "locationInWindow"_sel);
    return OSXGUIUtils::CReference::OfView(view).FromNative(
        Send<Foundation::Point>(view, "convertPoint:fromView:"_sel, inWindow, nullptr));
}

bool COSXMouseEvent::IsButtonDown(EMouseButton button) const {
    if (!m_event.GetNSEvent())
        return false;
    switch (button) {
    case EMouseButton::Left: return m_leftDown;
    case EMouseButton::Right: return m_rightDown;
    case EMouseButton::Other: return m_otherDown;
    }
    return false;
}

bool COSXMouseEvent::IsAnyButtonDown() const {
    return IsButtonDown(EMouseButton::Left) || IsButtonDown(EMouseButton::Right) || IsButtonDown(EMouseButton::Other);
}

int COSXMouseWheelEvent::GetDelta() const {
    return static_cast<int>(Send<float>(m_event.GetNSEvent(), "deltaY"_sel));
}

int COSXKeyEvent::GetCharacter() const {
    const int unit = GetSingleUnit(m_event.GetNSEvent(), "characters"_sel);
    return unit < 0 ? -1 : static_cast<signed char>(unit & 0xff);
}

}

}
