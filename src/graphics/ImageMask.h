#pragma once

#include <cstdint>

#include "core/Geometry.h"
#include "graphics/Forward.h"
#include "graphics/RGBColor.h"

namespace Nexel::Graphics {

// A mask is a picture whose brightness, (red + 2 x green + blue) / 4, tells how solid another picture is there.
// The caller deletes what is created here.

void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const Core::C2DPoint& position);
void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const Core::C2DPoint& position, std::uint8_t alpha);

/// The image with the mask's brightness as alpha. Where the mask is smaller than the image, the image is transparent.
ISharedImage* CombineImageWithMask(const IImage& image, const IImage& mask);
/// The same for two 32-bit bitmaps of one size.
IBitmap* ApplyMaskToBitmap(const IBitmap& image, const IBitmap& mask);
/// A grey bitmap of the image's alpha.
ISharedBitmap* CreateMaskFromAlpha(const IImage& image);

/// Black outside of the bitmap.
CRGBColor GetPixelColor(const IBitmap& bitmap, const Core::C2DPoint& point);
/// 0 to 1; 1 outside of the bitmap and where pixels have no alpha.
float GetPixelAlpha(const IBitmap& bitmap, const Core::C2DPoint& point);

}
