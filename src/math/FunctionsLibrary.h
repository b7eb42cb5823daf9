#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

/// The elementary functions that formulas, response curves and level conversions are made of.
///
/// They are stateless and check no domain: infinities and NaN pass through to the caller. Comparisons and
/// logical functions give exactly 1 or 0 and take every argument other than 0 as true. `TFunction` and
/// `TBinaryFunction` (math/Function.h) offer the unary and binary ones as objects that documents can hold.
///
/// Stored curves have to come back the same everywhere, so the order of the operations is part of each function.
namespace Nexel::Math::FunctionsLibrary {

namespace Detail {

/// Truncates towards zero. Values beyond the range give its end, NaN gives 0.
inline std::int32_t ToInt32(double x) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (x >= Limits::max())
        return Limits::max();
    if (x <= Limits::min())
        return Limits::min();
    return x == x ? static_cast<std::int32_t>(x) : 0;
}

}

inline double Identity(double x) {
    return x;
}
inline double Negate(double x) {
    return -x;
}
inline double Not(double x) {
    return x == 0.0 ? 1.0 : 0.0;
}
inline double Square(double x) {
    return x * x;
}
/// 0 for every negative x.
inline double SquareRoot(double x) {
    return std::sqrt(x < 0.0 ? 0.0 : x);
}
inline double Exp(double x) {
    return std::exp(x);
}
inline double Log(double x) {
    return std::log(x);
}

/// Pairs of curves through (0, 0) and (1, 1), each the inverse of the other: (b^x - 1) / (b - 1) and
/// ln((b - 1)x + 1) / ln b, for the bases 2, 11, 101 and 1001. The larger the base, the more bent the curve.
inline double NormExp(double x) {
    return std::exp(x * 0.6931471805599453) - 1.0;
}
inline double NormLog(double x) {
    return std::log(x + 1.0) * 1.4426950408889634;
}
inline double NormExp1(double x) {
    return (std::exp(x * 2.3978952727983707) - 1.0) * 0.1;
}
inline double NormLog1(double x) {
    return std::log(x * 10.0 + 1.0) * 0.4170323914242463;
}
inline double NormExp2(double x) {
    return (std::exp(x * 4.61512051684126) - 1.0) * 0.01;
}
inline double NormLog2(double x) {
    return std::log(x * 100.0 + 1.0) * 0.21667906533553166;
}
inline double NormExp3(double x) {
    return (std::exp(x * 6.90875477931522) - 1.0) * 0.001;
}
inline double NormLog3(double x) {
    return std::log(x * 1000.0 + 1.0) * 0.1447438839476537;
}

/// Amplitude to decibels. There is no floor: 0 gives minus infinity.
inline double TodB(double x) {
    return 20.0 * std::log10(x);
}
/// Decibels to amplitude.
inline double FromdB(double x) {
    return std::pow(10.0, x * 0.05);
}

inline double Sin(double x) {
    return std::sin(x);
}
inline double Cos(double x) {
    return std::cos(x);
}
inline double Tan(double x) {
    return std::tan(x);
}
inline double Sinh(double x) {
    return std::sinh(x);
}
inline double Cosh(double x) {
    return std::cosh(x);
}
inline double Tanh(double x) {
    return std::tanh(x);
}
inline double Floor(double x) {
    return std::floor(x);
}
inline double Ceil(double x) {
    return std::ceil(x);
}
/// To the nearest integer within 32 bits, halves away from zero.
inline double Round(double x) {
    return Detail::ToInt32(x > 0.0 ? x + 0.5 : x - 0.5);
}
inline double Abs(double x) {
    return std::fabs(x);
}

inline double Average(double x, double y) {
    return (x + y) * 0.5;
}
inline double Max(double x, double y) {
    return y > x ? y : x;
}
inline double Min(double x, double y) {
    return y < x ? y : x;
}
inline double Sum(double x, double y) {
    return x + y;
}
inline double Difference(double x, double y) {
    return x - y;
}
inline double Product(double x, double y) {
    return x * y;
}
inline double Power(double x, double y) {
    return std::pow(x, y);
}
inline double Division(double x, double y) {
    return x / y;
}
/// Length of the vector (x, y); the remainder of a division is `Modulo`.
inline double Module(double x, double y) {
    return std::sqrt(x * x + y * y);
}
inline double Distance(double x, double y) {
    return std::fabs(x - y);
}
inline double Equality(double x, double y) {
    return x == y ? 1.0 : 0.0;
}
inline double NotEqual(double x, double y) {
    return x != y ? 1.0 : 0.0;
}
inline double LowerThan(double x, double y) {
    return x < y ? 1.0 : 0.0;
}
inline double GreaterThan(double x, double y) {
    return x > y ? 1.0 : 0.0;
}
inline double LowerThanEqual(double x, double y) {
    return x <= y ? 1.0 : 0.0;
}
inline double GreaterThanEqual(double x, double y) {
    return x >= y ? 1.0 : 0.0;
}
inline double And(double x, double y) {
    return x != 0.0 && y != 0.0 ? 1.0 : 0.0;
}
inline double Or(double x, double y) {
    return x != 0.0 || y != 0.0 ? 1.0 : 0.0;
}
/// Remainder of the truncated arguments, with the sign of x; 0 when the truncated y is 0.
inline double Modulo(double x, double y) {
    // 64 bits, because the least 32-bit integer divided by -1 leaves the range and would trap.
    const std::int64_t divisor = Detail::ToInt32(y);
    return divisor == 0 ? 0.0 : static_cast<double>(Detail::ToInt32(x) % divisor);
}
inline double X(double x, double) {
    return x;
}
inline double Y(double, double y) {
    return y;
}

/// From [min, max] to [0, 1], without clamping. Equal bounds give x - min.
inline double Normalize(double x, double min, double max) {
    return max != min ? (x - min) / (max - min) : x - min;
}
/// From [0, 1] to [min, max], without clamping.
inline double Denormalize(double x, double min, double max) {
    return (max - min) * x + min;
}

}
