#include "platform/appkit/Responder.h"

#include "platform/foundation/NativeClass.h"

namespace AppKit {

namespace {

void PassOn(Object* self, Selector selector, Object* event) {
    Send(Send<Object*>(self, "nextResponder"_sel), selector, event);
}

std::vector<MethodEntry> MakeMethods() {
    // clang-format off
    std::vector<MethodEntry> methods{
        Method("nextResponder", +[](Object*, Selector) -> Object* { return nullptr; }),
        Method("takesKeyboardOnPress", +[](Object*, Selector) { return true; }),
        Method("commitEditing", +[](Object*, Selector) {}),
        Method("acceptsFirstResponder", +[](Object*, Selector) { return false; }),
        Method("becomeFirstResponder", +[](Object*, Selector) { return true; }),
        Method("resignFirstResponder", +[](Object*, Selector) { return true; }),
    };
    // clang-format on
    for (const char* event :
         {"mouseDown:", "mouseDragged:", "mouseUp:", "rightMouseDown:", "rightMouseDragged:", "rightMouseUp:", "otherMouseDown:",
          "otherMouseDragged:", "otherMouseUp:", "mouseCancelled:", "scrollWheel:", "keyDown:", "keyUp:", "flagsChanged:"})
        methods.push_back(Method(event, &PassOn));
    return methods;
}

const NativeClass<Responder> responderClass("NSObject", MakeMethods());

}

}
