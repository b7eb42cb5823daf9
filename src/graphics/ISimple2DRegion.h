#pragma once

#include "core/Geometry.h"

namespace Nexel::Graphics {

/// The part of a picture that must be painted again.
class ISimple2DRegion {
public:
    virtual ~ISimple2DRegion() = default;

    virtual Core::C2DRectangle GetBounds() const = 0;
    virtual bool IsEmpty() const = 0;
    /// The caller deletes it.
    virtual ISimple2DRegion* Clone() const = 0;
    virtual void Intersect(const Core::C2DRectangle& rectangle) = 0;
    virtual void Offset(const Core::C2DVector& offset) = 0;
    /// The bounds of what lies inside the rectangle.
    virtual Core::C2DRectangle GetBoundsWithin(const Core::C2DRectangle& rectangle) const = 0;
    virtual void Union(const Core::C2DRectangle& rectangle) = 0;
};

}
