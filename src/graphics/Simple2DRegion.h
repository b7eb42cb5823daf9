#pragma once

#include "graphics/ISimple2DRegion.h"
#include "platform/quartz/Region.h"

namespace Nexel::Graphics {

class CSimple2DRegion : public virtual ISimple2DRegion {
public:
    explicit CSimple2DRegion(const Core::C2DRectangle& rectangle);
    /// Without a shape it is empty and stays so.
    explicit CSimple2DRegion(Quartz::Ref<Quartz::Region> shape) : m_shape(std::move(shape)) {}
    CSimple2DRegion(const CSimple2DRegion&) = delete;
    CSimple2DRegion& operator=(const CSimple2DRegion&) = delete;

    Core::C2DRectangle GetBounds() const override;
    bool IsEmpty() const override;
    ISimple2DRegion* Clone() const override;
    void Intersect(const Core::C2DRectangle& rectangle) override;
    void Offset(const Core::C2DVector& offset) override;
    Core::C2DRectangle GetBoundsWithin(const Core::C2DRectangle& rectangle) const override;
    void Union(const Core::C2DRectangle& rectangle) override;

private:
    Quartz::Ref<Quartz::Region> m_shape;
};

}
