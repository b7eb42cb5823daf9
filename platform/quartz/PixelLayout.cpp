#include "platform/quartz/PixelLayout.h"

namespace Quartz {

namespace {

constexpr int kLargestSide = 1000000;

}

int PixelLayout::GetBitsPerPixel() const {
    if (colorSpace == EColorSpace::DeviceGray)
        return bitsPerComponent == 8 && bitmapInfo == kAlphaNone ? 8 : 0;
    if (bitsPerComponent == 5)
        return bitmapInfo == (kAlphaNoneSkipFirst | kByteOrder16Little) ? 16 : 0;
    if (bitsPerComponent != 8)
        return 0;
    if (bitmapInfo == (kAlphaPremultipliedFirst | kByteOrder32Little))
        return 32;
    return bitmapInfo == kAlphaNone ? 24 : 0;
}

bool PixelLayout::Holds(int width, int height) const {
    const int bits = GetBitsPerPixel();
    return bits != 0 && width >= 1 && height >= 1 && width <= kLargestSide && height <= kLargestSide &&
           bytesPerRow >= static_cast<std::size_t>(width) * static_cast<std::size_t>(bits) / 8 && bytesPerRow % 4 == 0;
}

PixelLayout GetARGBLayout(int width) {
    PixelLayout layout;
    layout.bytesPerRow = width > 0 ? static_cast<std::size_t>(width) * 4 : 0;
    return layout;
}

}
