#pragma once

#include <cstdint>
#include <cstring>

#include "graphics/RGBColor.h"

namespace Nexel::Graphics {

// Reading and writing single pixels of a row, one type for each format that IBitmap describes. `Pen` is a colour as the pixel
// holds it. `Blend` moves every channel by weight / 256 of the way to the pen; weights go from 0 to 255.

constexpr int BlendChannel(int old, int pen, int weight) {
    return old + ((weight * (pen - old)) >> 8);
}

struct CDIB8MonoIterator {
    static constexpr int kBitsPerPixel = 8;
    using Pen = std::uint8_t;

    static Pen ToPen(const CRGBColor& color) { return color.GetLuminance(); }
    static CRGBColor GetColor(const std::uint8_t* row, int x) { return {row[x], row[x], row[x]}; }
    static void Write(std::uint8_t* row, int x, Pen pen) { row[x] = pen; }
    static void Blend(std::uint8_t* row, int x, Pen pen, int weight) {
        row[x] = static_cast<std::uint8_t>(BlendChannel(row[x], pen, weight));
    }
};

struct CDIB16BGRIterator {
    static constexpr int kBitsPerPixel = 16;
    using Pen = std::uint16_t;

    static Pen ToPen(const CRGBColor& color) { return static_cast<Pen>(color.red / 8 << 10 | color.green / 8 << 5 | color.blue / 8); }
    static CRGBColor GetColor(const std::uint8_t* row, int x) {
        const Pen pixel = Read(row, x);
        return {GetChannel(pixel, 10), GetChannel(pixel, 5), GetChannel(pixel, 0)};
    }
    static void Write(std::uint8_t* row, int x, Pen pen) { std::memcpy(row + 2 * x, &pen, sizeof pen); }
    static void Blend(std::uint8_t* row, int x, Pen pen, int weight) {
        const Pen old = Read(row, x);
        int pixel = 0;
        for (const int shift : {10, 5, 0})
            pixel |= BlendChannel(GetChannel(old, shift), GetChannel(pen, shift), weight) << shift;
        Write(row, x, static_cast<Pen>(pixel));
    }

private:
    static Pen Read(const std::uint8_t* row, int x) {
        Pen pixel;
        std::memcpy(&pixel, row + 2 * x, sizeof pixel);
        return pixel;
    }
    static std::uint8_t GetChannel(Pen pixel, int shift) { return static_cast<std::uint8_t>(pixel >> shift & 31); }
};

struct CDIB24BGRIterator {
    static constexpr int kBitsPerPixel = 24;
    using Pen = CRGBColor;

    static Pen ToPen(const CRGBColor& color) { return color; }
    static CRGBColor GetColor(const std::uint8_t* row, int x) { return {row[3 * x + 2], row[3 * x + 1], row[3 * x]}; }
    static void Write(std::uint8_t* row, int x, Pen pen) {
        row[3 * x] = pen.blue;
        row[3 * x + 1] = pen.green;
        row[3 * x + 2] = pen.red;
    }
    static void Blend(std::uint8_t* row, int x, Pen pen, int weight) {
        const CRGBColor old = GetColor(row, x);
        Write(row, x,
              {static_cast<std::uint8_t>(BlendChannel(old.red, pen.red, weight)),
               static_cast<std::uint8_t>(BlendChannel(old.green, pen.green, weight)),
               static_cast<std::uint8_t>(BlendChannel(old.blue, pen.blue, weight))});
    }
};

struct CDIB32BGRIterator {
    static constexpr int kBitsPerPixel = 32;
    using Pen = CRGBColor;

    static Pen ToPen(const CRGBColor& color) { return color; }
    static CRGBColor GetColor(const std::uint8_t* row, int x) { return {row[4 * x + 2], row[4 * x + 1], row[4 * x]}; }
    static void Write(std::uint8_t* row, int x, Pen pen) { Write(row, x, pen, 255); }
    static void Blend(std::uint8_t* row, int x, Pen pen, int weight) {
        const CRGBColor old = GetColor(row, x);
        Write(row, x,
              {static_cast<std::uint8_t>(BlendChannel(old.red, pen.red, weight)),
               static_cast<std::uint8_t>(BlendChannel(old.green, pen.green, weight)),
               static_cast<std::uint8_t>(BlendChannel(old.blue, pen.blue, weight))},
              weight + ((255 - weight) * row[4 * x + 3] >> 8));
    }

private:
    static void Write(std::uint8_t* row, int x, Pen pen, int alpha) {
        const std::uint32_t pixel = static_cast<std::uint32_t>(alpha) << 24 | static_cast<std::uint32_t>(pen.red) << 16 |
                                    static_cast<std::uint32_t>(pen.green) << 8 | pen.blue;
        std::memcpy(row + 4 * x, &pixel, sizeof pixel);
    }
};

/// Calls `use(iterator)` with the one for this format; `otherwise` for any other.
template <class Use, class Result>
Result WithIterator(int bitsPerPixel, Use use, Result otherwise) {
    switch (bitsPerPixel) {
    case 8: return use(CDIB8MonoIterator());
    case 16: return use(CDIB16BGRIterator());
    case 24: return use(CDIB24BGRIterator());
    case 32: return use(CDIB32BGRIterator());
    default: return otherwise;
    }
}

}
