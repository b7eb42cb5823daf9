#include "platform/appkit/Cursor.h"

#include <array>

#include "platform/appkit/Application.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

namespace {

constexpr std::size_t kShapeCount = static_cast<std::size_t>(ECursorShape::OpenHand) + 1;

// They outlive whatever still holds one at the program's end.
__attribute__((init_priority(103))) std::array<Ref<Cursor>, kShapeCount> cursors;
ECursorShape currentShape = ECursorShape::Arrow;

template <ECursorShape Shape>
Object* GetShared(Object*, Selector) {
    return Cursor::Get(Shape);
}

// clang-format off
const NativeClass<Cursor> cursorClass("NSObject", {Method<&Cursor::Set>("set")},
    {
        Method("arrowCursor", &GetShared<ECursorShape::Arrow>),
        Method("pointingHandCursor", &GetShared<ECursorShape::PointingHand>),
        Method("crosshairCursor", &GetShared<ECursorShape::Crosshair>),
        Method("resizeUpCursor", &GetShared<ECursorShape::ResizeUp>),
        Method("resizeLeftRightCursor", &GetShared<ECursorShape::ResizeLeftRight>),
        Method("resizeUpDownCursor", &GetShared<ECursorShape::ResizeUpDown>),
        Method("operationNotAllowedCursor", &GetShared<ECursorShape::NotAllowed>),
        Method("IBeamCursor", &GetShared<ECursorShape::IBeam>),
        Method("openHandCursor", &GetShared<ECursorShape::OpenHand>),
        Method("currentCursor", +[](Object*, Selector) -> Object* { return Cursor::GetCurrent(); }),
    });
// clang-format on

}

Cursor* Cursor::Get(ECursorShape shape) {
    Ref<Cursor>& cursor = cursors[static_cast<std::size_t>(shape)];
    if (!cursor) {
        cursor = Make<Cursor>();
        cursor->m_shape = shape;
    }
    return cursor;
}

Cursor* Cursor::GetCurrent() {
    return Get(currentShape);
}

void Cursor::Set() {
    if (m_shape == currentShape)
        return;
    currentShape = m_shape;
    Application::Get().GetBackend().SetCursor(m_shape);
}

}
