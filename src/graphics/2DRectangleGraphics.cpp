#include "graphics/2DRectangleGraphics.h"

#include "graphics/IDrawSurface.h"

namespace Nexel::Graphics {

void C2DRectangleGraphics::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    const Core::C2DSize size = GetSize();
    if (size == Core::C2DSize())
        return;
    surface.SetTransparentBackground(true);
    surface.SetPenColor(m_color);
    surface.SetPenStyle(m_penStyle);
    surface.DrawRectangle({{0, 0}, size});
}

}
