#include "graphics/2DGraphicsBase.h"

#include "graphics/ISimple2DRegion.h"

namespace Nexel::Graphics {

void C2DGraphicsBase::SetSize(const Core::C2DSize& size) {
    if (size == m_size)
        return;
    m_size = size;
    m_sizeEvent.Notify();
}

void C2DGraphicsBase::NotifyRedraw() const {
    NotifyRedraw({{0, 0}, GetSize()});
}

Core::C2DRectangle C2DGraphicsBase::GetDrawnArea(const ISimple2DRegion* region) const {
    return region ? region->GetBounds() : Core::C2DRectangle({0, 0}, GetSize());
}

}
