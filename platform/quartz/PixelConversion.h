#pragma once

#include "platform/quartz/PixelLayout.h"

namespace Quartz {

/// Copies a rectangle of pixels to 32-bit ones (colours premultiplied). `to` is the rectangle's first pixel there, `toWordsPerRow`
/// leads to the one below.
void ConvertToARGB(const void* pixels, const PixelLayout& layout, int x, int y, int width, int height, std::uint32_t* to,
                   std::size_t toWordsPerRow);

/// The way back. What `ConvertToARGB` made of a pixel gives the same pixel again.
void ConvertFromARGB(const std::uint32_t* from, std::size_t fromWordsPerRow, void* pixels, const PixelLayout& layout, int x, int y,
                     int width, int height);

}
