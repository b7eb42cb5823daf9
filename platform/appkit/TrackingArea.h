#pragma once

#include "platform/appkit/Forward.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/Object.h"

namespace AppKit {

/// Bits of a tracking area's options.
enum ETrackingOptions {
    kTrackEnteredAndExited = 1,
    kTrackMoved = 2,
    kTrackInActiveApplication = 0x40,
    kTrackVisibleRect = 0x200, ///< the part of the view that is visible, whatever rectangle was given
    kTrackDuringDrag = 0x400,
};

/// Tells its owner where the pointer is, by `mouseEntered:`, `mouseExited:` and `mouseMoved:`; NSTrackingArea, made with
/// `initWithRect:options:owner:userInfo:` (Rect, int, object, object) and given to a view with `addTrackingArea:`. The owner is not
/// retained.
///
/// Every area under the pointer is told, also in views that others cover. While a button is down, only entering and leaving count.
class TrackingArea final : public Object {
public:
    static constexpr const char* kClassName = "NSTrackingArea";

    Object* Init(Rect rect, int options, Object* owner, Object* userInfo);

private:
    friend class View;
    friend class Window;

    Rect m_rect;
    int m_options = 0;
    Object* m_owner = nullptr;
    View* m_view = nullptr;
    bool m_inside = false;
};

}
