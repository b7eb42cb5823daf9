#pragma once

namespace Quartz {

struct Point {
    double x = 0;
    double y = 0;
    constexpr bool operator==(const Point&) const = default;
};

struct Size {
    double width = 0;
    double height = 0;
    constexpr bool operator==(const Size&) const = default;
};

struct Rectangle {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    constexpr bool operator==(const Rectangle&) const = default;
};

/// (x, y) becomes (a x + c y + tx, b x + d y + ty).
struct Transform {
    double a = 1;
    double b = 0;
    double c = 0;
    double d = 1;
    double tx = 0;
    double ty = 0;
    constexpr bool operator==(const Transform&) const = default;
};

/// Components from 0 to 1, not premultiplied.
struct Color {
    double red = 0;
    double green = 0;
    double blue = 0;
    double alpha = 1;
    constexpr bool operator==(const Color&) const = default;
};

}
