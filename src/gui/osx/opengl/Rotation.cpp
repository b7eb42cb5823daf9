#include "gui/osx/opengl/Rotation.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Nexel::GUI::OpenGL {

SRotation SRotation::FromAngles(const SVector& angles) {
    const float sa = std::sin(angles.x), ca = std::cos(angles.x);
    const float sb = std::sin(angles.y), cb = std::cos(angles.y);
    const float sc = std::sin(angles.z), cc = std::cos(angles.z);
    const SRotation a{{{1, 0, 0}, {0, ca, sa}, {0, -sa, ca}}};
    const SRotation b{{{cb, 0, -sb}, {0, 1, 0}, {sb, 0, cb}}};
    const SRotation c{{{cc, sc, 0}, {-sc, cc, 0}, {0, 0, 1}}};
    return a * b * c;
}

SRotation SRotation::About(const SVector& axis, float angle) {
    const float s = std::sin(angle), c = std::cos(angle), t = 1.0f - c;
    const auto [x, y, z] = axis;
    return {{{t * x * x + c, t * x * y - s * z, t * x * z + s * y},
             {t * x * y + s * z, t * y * y + c, t * y * z - s * x},
             {t * x * z - s * y, t * y * z + s * x, t * z * z + c}}};
}

SVector SRotation::GetAngles() const {
    const float sine = std::clamp(-m[0][2], -1.0f, 1.0f);
    // With y at a right angle, x and z turn about the same axis, and one of them does.
    if (std::abs(sine) == 1.0f)
        return {std::atan2(-m[2][1], m[1][1]), sine * std::numbers::pi_v<float> / 2.0f, 0.0f};
    return {std::atan2(m[1][2], m[2][2]), std::asin(sine), std::atan2(m[0][1], m[0][0])};
}

SRotation SRotation::operator*(const SRotation& right) const {
    SRotation product;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            product.m[row][column] = m[row][0] * right.m[0][column] + m[row][1] * right.m[1][column] + m[row][2] * right.m[2][column];
    return product;
}

}
