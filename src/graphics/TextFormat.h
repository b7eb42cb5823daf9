#pragma once

#include <cstdint>

namespace Nexel::Graphics {

/// How a text lies in its rectangle.
struct CTextFormat {
    static constexpr std::uint8_t kSingleLine = 1;
    static constexpr std::uint8_t kWordBreak = 2;

    std::uint8_t flags = kSingleLine;
    /// 0 top, 2 bottom, else centre.
    int verticalAlignment = 1;
    /// 0 left, 2 right, else centre.
    int horizontalAlignment = 1;

    constexpr bool IsSingleLine() const { return (flags & kSingleLine) != 0; }
    /// Whether lines end where they would get too wide, too, and not only at line breaks.
    constexpr bool Wraps() const { return !IsSingleLine() && (flags & kWordBreak) != 0; }
};

}
