#include "graphics/MultiFilmStripDrawer.h"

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
    return m_vertical ? Core::C2DVector(0, strip.height * m_frame / m_frameCount)
                      : Core::C2DVector(strip.width * m_frame / m_frameCount, 0);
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
