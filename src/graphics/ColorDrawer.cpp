#include "graphics/ColorDrawer.h"

#include "graphics/IDrawSurface.h"

namespace Nexel::Graphics {

void CColorDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion* region) {
    surface.SetFillColor(m_color);
    surface.FillRectangle(GetDrawnArea(region));
}

}
