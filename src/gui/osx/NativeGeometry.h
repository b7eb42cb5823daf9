#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"
#include "platform/foundation/Geometry.h"

namespace Nexel::GUI::OSXGUIUtils {

/// What the platform's coordinates count in. They start at the lower left corner, where ours start at the upper left one, except in
/// flipped views. Points stand for pixels: row r of H is y = H - 1 - r. Positions lose their fractions, sizes are rounded.
class CReference {
public:
    /// A view's inside; none counts as flipped.
    static CReference OfView(NativeObject* view);
    static CReference OfWindow(NativeObject* window);
    /// The main screen, the one with the menu bar.
    static CReference OfScreen();
    static CReference OfHeight(float height) { return CReference(height); }

    Core::C2DPoint FromNative(const Foundation::Point& point) const;
    Foundation::Point ToNative(const Core::C2DPoint& point) const;
    Core::C2DRectangle FromNative(const Foundation::Rect& rectangle) const;
    Foundation::Rect ToNative(const Core::C2DRectangle& rectangle) const;

private:
    CReference() = default;
    explicit CReference(float height);

    bool m_flipped = true;
    /// The y of the uppermost pixel.
    float m_top = 0.0f;
};

Core::C2DSize SizeFromNative(const Foundation::Size& size);

Foundation::Rect GetMainScreenFrame();
Core::C2DRectangle GetMainScreenRect();

}
