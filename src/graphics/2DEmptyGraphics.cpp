#include "graphics/2DEmptyGraphics.h"

namespace Nexel::Graphics {

bool C2DEmptyGraphics::HitTest(const Core::C2DPoint& point) const {
    return m_mouseSensitive && Core::C2DRectangle({0, 0}, GetSize()).Contains(point);
}

}
