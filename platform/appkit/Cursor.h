#pragma once

#include "platform/appkit/Backend.h"
#include "platform/foundation/Object.h"

namespace AppKit {

/// A shape of the pointer; NSCursor.
///
/// The class answers shared ones, which the caller doesn't own: `arrowCursor`, `pointingHandCursor`, `crosshairCursor`,
/// `resizeUpCursor`, `resizeLeftRightCursor`, `resizeUpDownCursor`, `operationNotAllowedCursor`, `IBeamCursor`, `openHandCursor`, and
/// `currentCursor`. `set` makes one the current one; the arrow returns when the pointer moves on to where nobody sets another.
class Cursor final : public Object {
public:
    static constexpr const char* kClassName = "NSCursor";

    static Cursor* Get(ECursorShape shape);
    static Cursor* GetCurrent();
    void Set();
    ECursorShape GetShape() const { return m_shape; }

private:
    ECursorShape m_shape = ECursorShape::Arrow;
};

}
