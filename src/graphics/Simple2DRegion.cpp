#include "graphics/Simple2DRegion.h"

namespace Nexel::Graphics {

namespace {

Quartz::IntRectangle ToShape(const Core::C2DRectangle& rectangle) {
    return {rectangle.position.x, rectangle.position.y, rectangle.size.width, rectangle.size.height};
}

Core::C2DRectangle GetShapeBounds(const Quartz::Region& shape) {
    const Quartz::IntRectangle bounds = shape.GetBounds();
    return {bounds.x, bounds.y, bounds.width, bounds.height};
}

}

CSimple2DRegion::CSimple2DRegion(const Core::C2DRectangle& rectangle) : m_shape(Quartz::Region::Create(ToShape(rectangle))) {}

Core::C2DRectangle CSimple2DRegion::GetBounds() const {
    return m_shape ? GetShapeBounds(*m_shape) : Core::C2DRectangle();
}

bool CSimple2DRegion::IsEmpty() const {
    return !m_shape || m_shape->IsEmpty();
}

ISimple2DRegion* CSimple2DRegion::Clone() const {
    return new CSimple2DRegion(m_shape ? m_shape->Copy() : Quartz::Region::Create());
}

void CSimple2DRegion::Intersect(const Core::C2DRectangle& rectangle) {
    if (m_shape)
        m_shape->Intersect(ToShape(rectangle));
}

void CSimple2DRegion::Offset(const Core::C2DVector& offset) {
    if (m_shape)
        m_shape->Offset(offset.dx, offset.dy);
}

Core::C2DRectangle CSimple2DRegion::GetBoundsWithin(const Core::C2DRectangle& rectangle) const {
    if (!m_shape)
        return {};
    const Quartz::Ref<Quartz::Region> part = m_shape->Copy();
    part->Intersect(ToShape(rectangle));
    return GetShapeBounds(*part);
}

void CSimple2DRegion::Union(const Core::C2DRectangle& rectangle) {
    if (m_shape)
        m_shape->Union(ToShape(rectangle));
}

}
