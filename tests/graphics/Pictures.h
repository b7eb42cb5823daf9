#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "graphics/Bitmap.h"
#include "graphics/IDrawSurface.h"
#include "graphics/Image.h"
#include "tests/platform/quartz/FixedFonts.h"

namespace Nexel::Graphics {

/// A 32-bit bitmap with a surface on it and a short way to its pixels.
struct SPicture {
    explicit SPicture(int width, int height, int bitsPerPixel = 32)
        : bitmap({width, height}, bitsPerPixel), surface(bitmap.CreateDrawSurface()) {}

    std::uint32_t operator()(int x, int y) const {
        return static_cast<const std::uint32_t*>(bitmap.GetBits())[y * bitmap.GetSize().width + x];
    }
    std::vector<std::uint32_t> GetPixels() const {
        const auto* first = static_cast<const std::uint32_t*>(bitmap.GetBits());
        return {first, first + bitmap.GetSize().width * bitmap.GetSize().height};
    }
    int Count(const std::function<bool(std::uint32_t)>& matches) const {
        int count = 0;
        for (const std::uint32_t pixel : GetPixels())
            count += matches(pixel);
        return count;
    }
    int CountInk() const {
        return Count([](std::uint32_t pixel) { return pixel != 0; });
    }

    CDIBBitmap bitmap;
    std::unique_ptr<IDrawSurface> surface;
};

/// An image whose pixels are made by `color(x, y)`.
inline std::unique_ptr<ISharedImage> MakeImage(int width, int height, const std::function<std::uint32_t(int, int)>& color) {
    CDIBBitmap bitmap({width, height}, 32);
    auto* pixels = static_cast<std::uint32_t*>(bitmap.GetBits());
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            *pixels++ = color(x, y);
    return std::unique_ptr<ISharedImage>(bitmap.CreateImage());
}

}
