#pragma once

#include "graphics/2DGraphicsBase.h"

namespace Nexel::Graphics {

/// Nothing to see; with `mouseSensitive` an area that takes the mouse.
class C2DEmptyGraphics : public C2DGraphicsBase {
public:
    explicit C2DEmptyGraphics(bool mouseSensitive) : m_mouseSensitive(mouseSensitive) {}

    void Draw(IDrawSurface&, const ISimple2DRegion*) override {}
    bool HitTest(const Core::C2DPoint& point) const override;
    bool IsTransparent() const override { return true; }

private:
    bool m_mouseSensitive;
};

}
