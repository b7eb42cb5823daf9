#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/quartz/Geometry.h"

typedef struct cairo_path cairo_path_t;

namespace Quartz {

class Font;

/// The outlines of a line of text that starts at (0, 0), y growing downwards, and its measures. Never changes.
/// Outlines without hinting look the same whatever the user's font settings are.
struct LineLayout {
    LineLayout() = default;
    ~LineLayout();
    LineLayout(const LineLayout&) = delete;
    LineLayout& operator=(const LineLayout&) = delete;

    cairo_path_t* outlines = nullptr;
    Rectangle ink;
    double width = 0;
    double ascent = 0;
    double descent = 0;

    /// The letters as they cover pixels, when the line starts on a whole one. Empty for lines that are too large to keep.
    struct Mask {
        std::vector<std::uint8_t> coverage;
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
        int bytesPerRow = 0;
    };
    /// Made when it is first needed; for any thread.
    const Mask& GetMask() const;

    /// The upper edge of the underline, below the baseline, and how thick it is.
    double underlineTop = 0;
    double underlineThickness = 0;

private:
    void DrawMask() const;

    mutable std::once_flag m_maskOnce;
    mutable Mask m_mask;
};

/// From the lines laid out lately, or laid out now. None when the text is no valid UTF-8.
std::shared_ptr<const LineLayout> GetLineLayout(const char* text, const Font& font);

}
