#pragma once

#include <cstddef>
#include <cstdint>

namespace Quartz {

enum class EColorSpace { DeviceGray, DeviceRGB };

/// Parts of `PixelLayout::bitmapInfo`.
enum EBitmapInfo : std::uint32_t {
    kAlphaNone = 0,
    kAlphaPremultipliedFirst = 2,
    kAlphaNoneSkipFirst = 6,
    kByteOrder16Little = 1 << 12,
    kByteOrder32Little = 2 << 12,
};

/// How pixels lie in memory, top row first. Known are:
///
/// | pixel | colour space | bits per component | bitmap info |
/// |---|---|---|---|
/// | 8 bits grey | grey | 8 | 0 |
/// | 16 bits 0rrrrrgggggbbbbb | RGB | 5 | kAlphaNoneSkipFirst, kByteOrder16Little |
/// | 24 bits: bytes blue, green, red | RGB | 8 | 0 |
/// | 32 bits aarrggbb, colours premultiplied | RGB | 8 | kAlphaPremultipliedFirst, kByteOrder32Little |
struct PixelLayout {
    EColorSpace colorSpace = EColorSpace::DeviceRGB;
    int bitsPerComponent = 8;
    std::uint32_t bitmapInfo = kAlphaPremultipliedFirst | kByteOrder32Little;
    std::size_t bytesPerRow = 0;

    /// 0 when the layout is none of the known ones.
    int GetBitsPerPixel() const;
    /// Whether pictures of this size can be worked with: a known layout, both sides from 1 to a million, rows long enough.
    bool Holds(int width, int height) const;
};

/// The 32-bit layout with rows that follow each other without a gap.
PixelLayout GetARGBLayout(int width);

}
