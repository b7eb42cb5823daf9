#pragma once

#include "math/IFunction.h"

// A response curve bends the relation between the position of a control and the value that it drives, both from 0 to 1.
// Curves are chosen by a code: 6 is linear, 0 the fastest at the beginning, 12 the slowest. Settings are stored with
// the curve's name, users see its label.

namespace Nexel::Math {

inline constexpr int kCurveTypeCount = 13;
inline constexpr int kLinearCurve = 6;

extern const char* const CurveTypeNames[kCurveTypeCount];
extern const char* const CurveTypeLabels[kCurveTypeCount];

/// Gives the function from position to value and its inverse; the linear ones for an unknown code. Both are shared
/// objects, which the caller must not delete.
void GetCurveFunctions(int code, const IFunction*& function, const IFunction*& inverse);

}
