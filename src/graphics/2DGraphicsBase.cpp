#include "graphics/2DGraphicsBase.h"

#include <algorithm>

#include "graphics/ISimple2DRegion.h"

namespace Nexel::Graphics {

Core::C2DSize LimitSize(const Core::C2DSize& size, const Core::C2DSize& minimum, const Core::C2DSize& maximum) {
    const auto limit = [](int length, int least, int most) {
        if (most >= 0)
            length = std::min(length, most);
        return least >= 0 ? std::max(length, least) : length;
    };
    return {limit(size.width, minimum.width, maximum.width), limit(size.height, minimum.height, maximum.height)};
}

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
