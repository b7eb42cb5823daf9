#pragma once

#include "platform/appkit/Forward.h"
#include "platform/foundation/Object.h"

namespace AppKit {

/// Gets events, or passes them on; NSResponder, the superclass of views and windows.
///
/// `mouseDown:`, `mouseDragged:`, `mouseUp:`, the same with `right` and `other`, `scrollWheel:`, `keyDown:`, `keyUp:` and
/// `flagsChanged:` go to the `nextResponder` unless a class does something with them: a view's superview, at last the window.
/// `commitEditing` asks for what was typed so far to count, before the keyboard does something else.
/// `takesKeyboardOnPress` answers whether a press makes it the first responder, provided that it accepts that: true, but false for
/// buttons, which only Tab reaches.
/// `acceptsFirstResponder` answers false, `becomeFirstResponder` and `resignFirstResponder` true.
class Responder : public Object {
public:
    static constexpr const char* kClassName = "NSResponder";
};

}
