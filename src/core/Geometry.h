#pragma once

namespace Nexel::Core {

// Positions, offsets, sizes and rectangles in whole pixels; y grows downwards. Plain values.

struct C2DVector;

struct C2DPoint {
    int x = 0;
    int y = 0;

    constexpr C2DPoint() = default;
    constexpr C2DPoint(int x, int y) : x(x), y(y) {}

    constexpr int GetX() const { return x; }
    constexpr int GetY() const { return y; }
    constexpr void SetX(int value) { x = value; }
    constexpr void SetY(int value) { y = value; }

    constexpr bool operator==(const C2DPoint&) const = default;
    constexpr C2DPoint& operator+=(const C2DVector& offset);
};

struct C2DVector {
    int dx = 0;
    int dy = 0;

    constexpr C2DVector() = default;
    constexpr C2DVector(int dx, int dy) : dx(dx), dy(dy) {}
    constexpr C2DVector(const C2DPoint& from, const C2DPoint& to) : dx(to.x - from.x), dy(to.y - from.y) {}
    /// From the origin to the point: moving by a child's position leads out of its coordinates, by the negated one into them.
    constexpr explicit C2DVector(const C2DPoint& point) : dx(point.x), dy(point.y) {}

    constexpr int GetDX() const { return dx; }
    constexpr int GetDY() const { return dy; }
    constexpr void SetDX(int value) { dx = value; }
    constexpr void SetDY(int value) { dy = value; }

    constexpr bool operator==(const C2DVector&) const = default;
    constexpr C2DVector& Negate() {
        dx = -dx;
        dy = -dy;
        return *this;
    }
};

constexpr C2DPoint& C2DPoint::operator+=(const C2DVector& offset) {
    x += offset.dx;
    y += offset.dy;
    return *this;
}

/// A width or height of 0 means empty.
struct C2DSize {
    int width = 0;
    int height = 0;

    constexpr C2DSize() = default;
    constexpr C2DSize(int width, int height) : width(width), height(height) {}

    constexpr int GetWidth() const { return width; }
    constexpr int GetHeight() const { return height; }
    constexpr void SetWidth(int value) { width = value; }
    constexpr void SetHeight(int value) { height = value; }

    constexpr bool operator==(const C2DSize&) const = default;
};

/// Left and top belong to the rectangle, right and bottom don't.
struct C2DRectangle {
    C2DPoint position;
    C2DSize size;

    constexpr C2DRectangle() = default;
    constexpr C2DRectangle(const C2DPoint& position, const C2DSize& size) : position(position), size(size) {}
    /// Both corners lie inside: equal corners give one pixel.
    constexpr C2DRectangle(const C2DPoint& first, const C2DPoint& second)
        : position(first), size(second.x - first.x + 1, second.y - first.y + 1) {}
    constexpr C2DRectangle(int x, int y, int width, int height) : position(x, y), size(width, height) {}

    constexpr int GetRight() const { return position.x + size.width; }
    constexpr int GetBottom() const { return position.y + size.height; }
    constexpr bool IsEmpty() const { return size.width <= 0 || size.height <= 0; }

    constexpr bool operator==(const C2DRectangle&) const = default;
    constexpr C2DRectangle& operator+=(const C2DVector& offset) {
        position += offset;
        return *this;
    }

    /// Turns negative extents, as from dragging to the left or up, into positive ones.
    void Normalize();
    constexpr bool Contains(const C2DPoint& point) const {
        return point.x >= position.x && point.y >= position.y && point.x < GetRight() && point.y < GetBottom();
    }
    /// Empty, but still with a position, when the two don't overlap.
    C2DRectangle Intersection(const C2DRectangle& other) const;
    /// The smallest rectangle around both; an empty one stretches it as well.
    C2DRectangle& operator|=(const C2DRectangle& other);
    /// Cuts off what the other covers, as far as a rectangle remains: only a strip along a whole side goes.
    void Exclude(const C2DRectangle& other);
};

/// One point of a polygon or curve.
struct C2DFloatPoint {
    float x = 0.0f;
    float y = 0.0f;

    constexpr C2DFloatPoint() = default;
    constexpr C2DFloatPoint(float x, float y) : x(x), y(y) {}

    constexpr bool operator==(const C2DFloatPoint&) const = default;
};

struct C2DSegment {
    C2DPoint from;
    C2DPoint to;

    constexpr C2DSegment() = default;
    constexpr C2DSegment(const C2DPoint& from, const C2DPoint& to) : from(from), to(to) {}

    constexpr C2DSegment& operator+=(const C2DVector& offset) {
        from += offset;
        to += offset;
        return *this;
    }
};

struct C2DCircle {
    C2DPoint center;
    int radius = 0;

    constexpr C2DCircle() = default;
    constexpr C2DCircle(const C2DPoint& center, int radius) : center(center), radius(radius) {}

    constexpr C2DCircle& operator+=(const C2DVector& offset) {
        center += offset;
        return *this;
    }
    constexpr C2DRectangle GetBoundingRectangle() const { return {center.x - radius, center.y - radius, 2 * radius, 2 * radius}; }
};

}
