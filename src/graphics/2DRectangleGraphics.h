#pragma once

#include "graphics/2DGraphicsBase.h"
#include "graphics/RGBColor.h"

namespace Nexel::Graphics {

/// The outline of its area; the mouse goes through it.
class C2DRectangleGraphics : public C2DGraphicsBase {
public:
    void SetColor(const CRGBColor& color) { Change(m_color, color); }
    /// See `IDrawSurface::SetPenStyle`.
    void SetPenStyle(int style) { Change(m_penStyle, style); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint&) const override { return false; }
    bool IsTransparent() const override { return true; }

private:
    CRGBColor m_color{255, 255, 255};
    int m_penStyle = 0;
};

}
