#pragma once

#include "graphics/2DGraphicsBase.h"
#include "graphics/RGBColor.h"

namespace Nexel::Graphics {

/// Fills its area with one colour: a background.
class CColorDrawer : public C2DGraphicsBase {
public:
    /// `hit`: the answer to every hit test.
    CColorDrawer(const CRGBColor& color, bool hit) : m_color(color), m_hit(hit) {}

    void SetColor(const CRGBColor& color) { Change(m_color, color); }

    void Draw(IDrawSurface& surface, const ISimple2DRegion* region) override;
    bool HitTest(const Core::C2DPoint&) const override { return m_hit; }
    bool IsTransparent() const override { return false; }

private:
    CRGBColor m_color;
    bool m_hit;
};

}
