#pragma once

#include "platform/appkit/Control.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/Message.h"
#include "platform/foundation/NativeClass.h"
#include "tests/platform/quartz/FixedFonts.h"

/// What most tests of this folder begin with.
namespace AppKit::Testing {

/// On the screen, with the keyboard. `content`: without the title bar.
inline Ref<> OpenWindow(Rect content, int style = kTitled | kClosable) {
    Object* const made = Send<Object*>(Class::Find("NSWindow"), "alloc"_sel);
    Send<Object*>(made, "initWithContentRect:styleMask:backing:defer:"_sel, content, style, 2, true);
    Send(made, "setReleasedWhenClosed:"_sel, false);
    Send(made, "makeKeyAndOrderFront:"_sel, nullptr);
    return Ref<>::Adopt(made);
}

/// A new view in another one, which keeps it.
inline Object* AddView(const char* className, Object* parent, Rect frame) {
    Object* const view = Send<Object*>(Class::Find(className), "alloc"_sel);
    Send<Object*>(view, "initWithFrame:"_sel, frame);
    Send(parent, "addSubview:"_sel, view);
    Release(view);
    return view;
}

}
