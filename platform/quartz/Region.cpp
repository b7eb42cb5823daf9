#include "platform/quartz/Region.h"

#include <cairo.h>

namespace Quartz {

namespace {

IntRectangle FromCairo(const cairo_rectangle_int_t& rectangle) {
    return {rectangle.x, rectangle.y, rectangle.width, rectangle.height};
}

cairo_rectangle_int_t ToCairo(const IntRectangle& rectangle) {
    return {rectangle.x, rectangle.y, rectangle.width > 0 ? rectangle.width : 0, rectangle.height > 0 ? rectangle.height : 0};
}

}

Region::~Region() {
    cairo_region_destroy(m_region);
}

Ref<Region> Region::Create(const IntRectangle& rectangle) {
    const cairo_rectangle_int_t area = ToCairo(rectangle);
    return Ref<Region>::Adopt(new Region(cairo_region_create_rectangle(&area)));
}

Ref<Region> Region::Copy() const {
    return Ref<Region>::Adopt(new Region(cairo_region_copy(m_region)));
}

bool Region::IsEmpty() const {
    return cairo_region_is_empty(m_region);
}

IntRectangle Region::GetBounds() const {
    cairo_rectangle_int_t bounds;
    cairo_region_get_extents(m_region, &bounds);
    return FromCairo(bounds);
}

std::vector<IntRectangle> Region::GetRectangles() const {
    std::vector<IntRectangle> rectangles(static_cast<std::size_t>(cairo_region_num_rectangles(m_region)));
    for (std::size_t i = 0; i < rectangles.size(); ++i) {
        cairo_rectangle_int_t rectangle;
        cairo_region_get_rectangle(m_region, static_cast<int>(i), &rectangle);
        rectangles[i] = FromCairo(rectangle);
    }
    return rectangles;
}

void Region::Intersect(const IntRectangle& rectangle) {
    const cairo_rectangle_int_t area = ToCairo(rectangle);
    cairo_region_intersect_rectangle(m_region, &area);
}

void Region::Intersect(const Region& region) {
    cairo_region_intersect(m_region, region.m_region);
}

void Region::Union(const IntRectangle& rectangle) {
    const cairo_rectangle_int_t area = ToCairo(rectangle);
    cairo_region_union_rectangle(m_region, &area);
}

void Region::Union(const Region& region) {
    cairo_region_union(m_region, region.m_region);
}

void Region::Subtract(const IntRectangle& rectangle) {
    const cairo_rectangle_int_t area = ToCairo(rectangle);
    cairo_region_subtract_rectangle(m_region, &area);
}

void Region::Offset(int dx, int dy) {
    cairo_region_translate(m_region, dx, dy);
}

}
