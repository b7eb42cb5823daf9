#pragma once

#include "core/Geometry.h"
#include "core/IEventProvider.h"
#include "graphics/Forward.h"

namespace Nexel::Graphics {

class IConst2DSize {
public:
    virtual ~IConst2DSize() = default;

    virtual Core::C2DSize GetSize() const = 0;
    /// Raised after every change of the size.
    virtual Core::IEventProvider& GetSizeEvent() const = 0;
};

class I2DSize : public virtual IConst2DSize {
public:
    virtual void SetSize(const Core::C2DSize& size) = 0;
};

class I2DDrawer {
public:
    virtual ~I2DDrawer() = default;

    /// Draws the object with its top left corner at the surface's origin. `region` is the part that must be painted, to which the
    /// caller has clipped the surface; none means all of it.
    virtual void Draw(IDrawSurface& surface, const ISimple2DRegion* region) = 0;
    /// Whether a point, counted from the top left corner, belongs to the object for the mouse.
    virtual bool HitTest(const Core::C2DPoint& point) const = 0;
};

/// Something to look at: what widgets show is made of these. For the thread that paints.
class I2DGraphics : public virtual I2DDrawer, public virtual I2DSize {
public:
    /// Raised with the part of the object that must be painted again.
    virtual Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() const = 0;
    /// Whether something behind the object may show through, which must then be painted first.
    virtual bool IsTransparent() const = 0;
};

}
