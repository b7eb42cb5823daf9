#pragma once

#include <vector>

#include "platform/quartz/Object.h"

typedef struct _cairo_region cairo_region_t;

namespace Quartz {

struct IntRectangle {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    constexpr bool operator==(const IntRectangle&) const = default;
};

/// A set of whole pixels, kept as rectangles that don't overlap.
class Region final : public Object {
public:
    static Ref<Region> Create(const IntRectangle& rectangle = {});
    Ref<Region> Copy() const;

    bool IsEmpty() const;
    IntRectangle GetBounds() const;
    std::vector<IntRectangle> GetRectangles() const;

    void Intersect(const IntRectangle& rectangle);
    void Intersect(const Region& region);
    void Union(const IntRectangle& rectangle);
    void Union(const Region& region);
    void Subtract(const IntRectangle& rectangle);
    void Offset(int dx, int dy);

private:
    explicit Region(cairo_region_t* region) : m_region(region) {}
    ~Region() override;

    cairo_region_t* m_region;
};

}
