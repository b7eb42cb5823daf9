#include "gui/osx/NativeCursor.h"

#include "gui/osx/NativeGeometry.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Color.h"
#include "platform/appkit/Cursor.h"
#include "platform/foundation/NativeClass.h"

namespace Nexel::GUI {

using Foundation::Cast;
using Foundation::Class;
using Foundation::Send;

CCursor* CCursor::CreateSystemCursor(ESystemCursor kind) {
    return new CCursor(OSX::GetSystemCursor(kind));
}

namespace OSX {

NativeObject* GetCurrentCursor() {
    return Send<NativeObject*>(Class::Find("NSCursor"), "currentCursor"_sel);
}

void SetCursor(NativeObject* handle) {
    AppKit::Cursor* cursor = Cast<AppKit::Cursor>(handle);
    if (cursor && cursor != GetCurrentCursor())
        Send(cursor, "set"_sel);
}

Core::C2DPoint GetCursorPosition() {
    return OSXGUIUtils::CReference::OfScreen().FromNative(Send<Foundation::Point>(Class::Find("NSEvent"), "mouseLocation"_sel));
}

NativeObject* GetSystemCursor(ESystemCursor kind) {
    const auto getMessage = [kind] {
        switch (kind) {
        case ESystemCursor::Hand: return "pointingHandCursor"_sel;
        case ESystemCursor::Cross: return "crosshairCursor"_sel;
        case ESystemCursor::Up: return "resizeUpCursor"_sel;
        case ESystemCursor::Size:
        case ESystemCursor::SizeHorizontal: return "resizeLeftRightCursor"_sel;
        case ESystemCursor::SizeVertical: return "resizeUpDownCursor"_sel;
        case ESystemCursor::No: return "operationNotAllowedCursor"_sel;
        case ESystemCursor::Text: return "IBeamCursor"_sel;
        case ESystemCursor::OpenHand: return "openHandCursor"_sel;
        default: return "arrowCursor"_sel;
        }
    };
    return Foundation::Retain(Send<NativeObject*>(Class::Find("NSCursor"), getMessage()));
}

Graphics::CRGBColor GetSystemColor(ESystemColor kind) {
    const CAutoreleasePool pool;
    Class* colors = Class::Find("NSColor");
    switch (kind) {
    case ESystemColor::Text: return ColorFromNative(Send<NativeObject*>(colors, "textColor"_sel));
    case ESystemColor::TextBackground:
    case ESystemColor::WindowBackground: return ColorFromNative(Send<NativeObject*>(colors, "textBackgroundColor"_sel));
    }
    return {};
}

Graphics::CRGBColor ColorFromNative(NativeObject* handle) {
    AppKit::Color* color = Cast<AppKit::Color>(handle);
    const auto get = [color](Foundation::Selector component) {
        return static_cast<std::uint8_t>(Send<float>(color, component) * 255.0f);
    };
    return {get("redComponent"_sel), get("greenComponent"_sel), get("blueComponent"_sel)};
}

NativeObject* ColorToNative(const Graphics::CRGBColor& color) {
    const auto make = [](std::uint8_t component) { return static_cast<float>(component) / 255.0f; };
    return Foundation::Retain(Send<NativeObject*>(Class::Find("NSColor"), "colorWithCalibratedRed:green:blue:alpha:"_sel,
                                                  make(color.red), make(color.green), make(color.blue), 1.0f));
}

}

}
