#include "graphics/HSVGradient.h"

#include <algorithm>

namespace Nexel::Graphics {

namespace {

/// Nothing is written when the hue lies outside of the colour circle.
template <class Write>
void Convert(const CHSVGradient::SHSV& hsv, Write write) {
    const auto [h, s, v] = hsv;
    if (s == 0.0)
        return write(v, v, v);
    const double p = (1.0 - s) * v;
    const double d = v - p;
    if (!(h >= 0.0 && h < 6.0))
        return;
    switch (static_cast<int>(h)) {
    case 0: write(v, p + d * h, p); break;
    case 1: write(p + d * (2.0 - h), v, p); break;
    case 2: write(p, v, p + d * (h - 2.0)); break;
    case 3: write(p, p + d * (4.0 - h), v); break;
    case 4: write(p + d * (h - 4.0), p, v); break;
    case 5: write(v, p, p + d * (6.0 - h)); break;
    }
}

CHSVGradient::SHSV Interpolate(const CHSVGradient::SHSV& start, const CHSVGradient::SHSV& end, double x) {
    return {start.hue + (end.hue - start.hue) * x, start.saturation + (end.saturation - start.saturation) * x,
            start.value + (end.value - start.value) * x};
}

std::uint8_t ToByte(double component) {
    return static_cast<std::uint8_t>(static_cast<long long>(component));
}

}

void CHSVGradient::GetColor(double x, CRGBColor& color) const {
    HSVToRGB(Interpolate(m_start, m_end, x), color);
}

void CHSVGradient::GetColor(double x, SUnitColor& color) const {
    SHSV hsv = Interpolate(m_start, m_end, x);
    hsv.value *= 0.00392156862745098;
    HSVToRGB(hsv, color);
}

CHSVGradient::SHSV CHSVGradient::RGBToHSV(const CRGBColor& color) {
    const auto [r, g, b] = color;
    const int max = std::max({r, g, b});
    const int delta = max - std::min({r, g, b});
    if (max == 0)
        return {};
    double hue = 0.0;
    if (delta != 0) {
        if (r == max)
            hue = static_cast<double>(g - b) / delta;
        else if (g == max)
            hue = static_cast<double>(b - r) / delta + 2.0;
        else
            hue = static_cast<double>(r - g) / delta + 4.0;
        if (hue < 0.0)
            hue += 6.0;
    }
    return {hue, static_cast<double>(delta) / max, static_cast<double>(max)};
}

void CHSVGradient::HSVToRGB(const SHSV& hsv, CRGBColor& color) {
    Convert(hsv, [&](double r, double g, double b) { color = {ToByte(r), ToByte(g), ToByte(b)}; });
}

void CHSVGradient::HSVToRGB(const SHSV& hsv, SUnitColor& color) {
    Convert(hsv, [&](double r, double g, double b) { color = {r, g, b}; });
}

}
