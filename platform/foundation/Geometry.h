#pragma once

namespace Foundation {

// Positions of views, windows and events, in single precision. Unless a view says that it is flipped, y grows upwards and a
// rectangle's origin is its lower left corner.

struct Point {
    static constexpr const char* kEncoding = "{_NSPoint=ff}";
    float x = 0;
    float y = 0;
    constexpr bool operator==(const Point&) const = default;
};

struct Size {
    static constexpr const char* kEncoding = "{_NSSize=ff}";
    float width = 0;
    float height = 0;
    constexpr bool operator==(const Size&) const = default;
};

struct Rect {
    static constexpr const char* kEncoding = "{_NSRect={_NSPoint=ff}{_NSSize=ff}}";
    Point origin;
    Size size;
    constexpr Rect() = default;
    constexpr Rect(Point origin, Size size) : origin(origin), size(size) {}
    constexpr Rect(float x, float y, float width, float height) : origin{x, y}, size{width, height} {}
    constexpr float GetRight() const { return origin.x + size.width; }
    constexpr float GetTop() const { return origin.y + size.height; }
    constexpr bool IsEmpty() const { return !(size.width > 0 && size.height > 0); }
    constexpr bool operator==(const Rect&) const = default;
};

/// Empty when the two don't overlap.
Rect Intersect(const Rect& a, const Rect& b);
/// The smallest rectangle around both; an empty one counts for nothing.
Rect Unite(const Rect& a, const Rect& b);

}
