#include "graphics/MultiFilmStripDrawer.h"

#include <algorithm>
#include <cstdint>

namespace Nexel::Graphics {

void CMultiFilmStripDrawer::SetImageIndex(int index) {
    if (m_catalog.IsSameImage(m_index, index))
        m_index = index;
    else
        Change(m_index, index);
}

void CMultiFilmStripDrawer::FitSizeToImages() {
    Core::C2DSize size = m_catalog.GetMaxImageSize();
    (m_vertical ? size.height : size.width) /= m_frameCount;
    SetSize(size);
}

Core::C2DVector CMultiFilmStripDrawer::GetFrameOffset() const {
    const Core::C2DSize strip = m_catalog.GetImageSize(m_index);
    const auto getOffset = [this](std::int64_t length) {
        return static_cast<int>(std::clamp(length * m_frame / m_frameCount, -length, length));
    };
    return m_vertical ? Core::C2DVector(0, getOffset(strip.height)) : Core::C2DVector(getOffset(strip.width), 0);
}

void CMultiFilmStripDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawnArea(region);
    Core::C2DRectangle source = area;
    source += GetFrameOffset();
    m_catalog.DrawPart(m_index, surface, source, area.position);
}

bool CMultiFilmStripDrawer::HitTest(const Core::C2DPoint& point) const {
    Core::C2DPoint source = point;
    source += GetFrameOffset();
    return m_catalog.HitTest(m_index, source);
}

}
