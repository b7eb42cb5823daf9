#pragma once

namespace Nexel::GUI::OpenGL {

struct SVector {
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;
};

/// A turn in space, as a matrix: `m[row][column]`.
struct SRotation {
    float m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    /// About x, then y, then z, in radians.
    static SRotation FromAngles(const SVector& angles);
    /// About an axis of length 1.
    static SRotation About(const SVector& axis, float angle);
    /// The angles that give this rotation again, those about x and z between -180 and 180 degrees, that about y between -90 and 90.
    SVector GetAngles() const;

    SRotation operator*(const SRotation& right) const;
};

}
