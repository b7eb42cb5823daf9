#include "platform/quartz/PixelConversion.h"

#include <cstring>

namespace Quartz {

namespace {

constexpr std::uint32_t kOpaque = 0xFF000000u;

struct Gray8 {
    static constexpr int kBytes = 1;
    static std::uint32_t Read(const std::uint8_t* pixel) { return kOpaque | *pixel * 0x010101u; }
    static void Write(std::uint8_t* pixel, std::uint32_t color) {
        *pixel = static_cast<std::uint8_t>(((color >> 16 & 255) + 2 * (color >> 8 & 255) + (color & 255)) / 4);
    }
};

struct RGB16 {
    static constexpr int kBytes = 2;
    static std::uint32_t Widen(std::uint32_t five) { return five << 3 | five >> 2; }
    static std::uint32_t Read(const std::uint8_t* pixel) {
        const std::uint32_t word = pixel[0] | static_cast<std::uint32_t>(pixel[1]) << 8;
        return kOpaque | Widen(word >> 10 & 31) << 16 | Widen(word >> 5 & 31) << 8 | Widen(word & 31);
    }
    static void Write(std::uint8_t* pixel, std::uint32_t color) {
        const std::uint32_t word = (color >> 19 & 31) << 10 | (color >> 11 & 31) << 5 | (color >> 3 & 31);
        pixel[0] = static_cast<std::uint8_t>(word);
        pixel[1] = static_cast<std::uint8_t>(word >> 8);
    }
};

struct RGB24 {
    static constexpr int kBytes = 3;
    static std::uint32_t Read(const std::uint8_t* pixel) {
        return kOpaque | static_cast<std::uint32_t>(pixel[2]) << 16 | static_cast<std::uint32_t>(pixel[1]) << 8 | pixel[0];
    }
    static void Write(std::uint8_t* pixel, std::uint32_t color) {
        pixel[0] = static_cast<std::uint8_t>(color);
        pixel[1] = static_cast<std::uint8_t>(color >> 8);
        pixel[2] = static_cast<std::uint8_t>(color >> 16);
    }
};

struct ARGB32 {
    static constexpr int kBytes = 4;
    static std::uint32_t Read(const std::uint8_t* pixel) {
        std::uint32_t color;
        std::memcpy(&color, pixel, sizeof color);
        return color;
    }
    static void Write(std::uint8_t* pixel, std::uint32_t color) { std::memcpy(pixel, &color, sizeof color); }
};

/// Calls `row(format, pixels of the row from x on, y)` for each row.
template <class Byte, class Row>
void ForRows(Byte* pixels, const PixelLayout& layout, int x, int y, int height, Row row) {
    const auto run = [&](auto format) {
        for (int i = 0; i < height; ++i)
            row(format, pixels + static_cast<std::size_t>(y + i) * layout.bytesPerRow + static_cast<std::size_t>(x) * format.kBytes,
                i);
    };
    switch (layout.GetBitsPerPixel()) {
    case 8: return run(Gray8());
    case 16: return run(RGB16());
    case 24: return run(RGB24());
    case 32: return run(ARGB32());
    }
}

}

void ConvertToARGB(const void* pixels, const PixelLayout& layout, int x, int y, int width, int height, std::uint32_t* to,
                   std::size_t toWordsPerRow) {
    ForRows(static_cast<const std::uint8_t*>(pixels), layout, x, y, height, [&](auto format, const std::uint8_t* from, int row) {
        std::uint32_t* line = to + static_cast<std::size_t>(row) * toWordsPerRow;
        for (int i = 0; i < width; ++i, from += format.kBytes)
            line[i] = format.Read(from);
    });
}

void ConvertFromARGB(const std::uint32_t* from, std::size_t fromWordsPerRow, void* pixels, const PixelLayout& layout, int x, int y,
                     int width, int height) {
    ForRows(static_cast<std::uint8_t*>(pixels), layout, x, y, height, [&](auto format, std::uint8_t* to, int row) {
        const std::uint32_t* line = from + static_cast<std::size_t>(row) * fromWordsPerRow;
        for (int i = 0; i < width; ++i, to += format.kBytes)
            format.Write(to, line[i]);
    });
}

}
