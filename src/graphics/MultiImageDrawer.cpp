#include "graphics/MultiImageDrawer.h"

namespace Nexel::Graphics {

void CMultiImageDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    const Core::C2DRectangle area = GetDrawnArea(region);
    m_catalog.DrawPart(m_index, surface, area, area.position);
}

}
