#include "gui/osx/NativeGeometry.h"

#include <algorithm>

#include "platform/appkit/Window.h"
#include "platform/appkit/View.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::OSXGUIUtils {

using Foundation::Cast;
using Foundation::Point;
using Foundation::Rect;
using Foundation::Send;

namespace {

float GetLastPixel(float height) {
    return std::max(height - 1.0f, 0.0f);
}

}

CReference::CReference(float height) : m_flipped(false), m_top(GetLastPixel(height)) {}

CReference CReference::OfView(NativeObject* handle) {
    AppKit::View* view = Cast<AppKit::View>(handle);
    if (!view || Send<bool>(view, "isFlipped"_sel))
        return CReference();
    return CReference(Send<Rect>(view, "frame"_sel).size.height);
}

CReference CReference::OfWindow(NativeObject* window) {
    return CReference(Send<Rect>(Cast<AppKit::Window>(window), "frame"_sel).size.height);
}

CReference CReference::OfScreen() {
    return CReference(GetMainScreenFrame().size.height);
}

Core::C2DPoint CReference::FromNative(const Point& point) const {
    return {static_cast<int>(point.x), static_cast<int>(m_flipped ? point.y : m_top - point.y)};
}

Point CReference::ToNative(const Core::C2DPoint& point) const {
    const float y = static_cast<float>(point.y);
    return {static_cast<float>(point.x), m_flipped ? y : m_top - y};
}

Core::C2DRectangle CReference::FromNative(const Rect& rectangle) const {
    const Point corner{rectangle.origin.x, rectangle.origin.y + (m_flipped ? 0.0f : GetLastPixel(rectangle.size.height))};
    return {FromNative(corner), SizeFromNative(rectangle.size)};
}

Rect CReference::ToNative(const Core::C2DRectangle& rectangle) const {
    const float height = static_cast<float>(rectangle.size.height);
    Point origin = ToNative(rectangle.position);
    if (!m_flipped)
        origin.y -= GetLastPixel(height);
    return {origin, {static_cast<float>(rectangle.size.width), height}};
}

Core::C2DSize SizeFromNative(const Foundation::Size& size) {
    return {static_cast<int>(size.width + 0.5f), static_cast<int>(size.height + 0.5f)};
}

Rect GetMainScreenFrame() {
    NativeObject* screens = Send<NativeObject*>(Foundation::Class::Find("NSScreen"), "screens"_sel);
    return Send<Rect>(Send<NativeObject*>(screens, "objectAtIndex:"_sel, 0), "frame"_sel);
}

Core::C2DRectangle GetMainScreenRect() {
    const Rect frame = GetMainScreenFrame();
    return {{static_cast<int>(frame.origin.x), static_cast<int>(frame.origin.y)}, SizeFromNative(frame.size)};
}

}
