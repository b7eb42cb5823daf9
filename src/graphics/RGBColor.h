#pragma once

#include <cstdint>

namespace Nexel::Graphics {

struct CRGBColor {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    constexpr CRGBColor() = default;
    constexpr CRGBColor(std::uint8_t red, std::uint8_t green, std::uint8_t blue) : red(red), green(green), blue(blue) {}

    constexpr bool operator==(const CRGBColor&) const = default;

    /// The brightness from 0 to 255 that grey bitmaps store and masks go by.
    constexpr std::uint8_t GetLuminance() const { return static_cast<std::uint8_t>((red + 2 * green + blue) / 4); }
};

}
