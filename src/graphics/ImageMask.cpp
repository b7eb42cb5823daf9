#include "graphics/ImageMask.h"

#include <algorithm>
#include <memory>

#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "graphics/IDrawSurface.h"
#include "graphics/IImage.h"
#include "graphics/NativeBitmap.h"

namespace Nexel::Graphics {

namespace {

struct SPixel {
    std::uint8_t blue;
    std::uint8_t green;
    std::uint8_t red;
    std::uint8_t alpha;
};

/// Rows of 32-bit bitmaps follow each other without a gap.
const SPixel* GetPixels(const IBitmap& bitmap) {
    return static_cast<const SPixel*>(bitmap.GetBits());
}

bool IsInside(const IBitmap& bitmap, const Core::C2DPoint& point) {
    return Core::C2DRectangle({0, 0}, bitmap.GetSize()).Contains(point);
}

}

void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const Core::C2DPoint& position) {
    DrawImageIntoBitmap(image, bitmap, position, 255);
}

void DrawImageIntoBitmap(const IImage& image, IBitmap& bitmap, const Core::C2DPoint& position, std::uint8_t alpha) {
    const Quartz::Ref<Quartz::Image> whole = CreateImageFromBitmapContext(bitmap.GetNativeBitmap());
    const Core::C2DSize size = GetImageSize(whole.Get());
    // In pieces, since a film strip may be longer than one context reaches.
    constexpr int kReach = Quartz::Context::kReach;
    for (int y = 0; y < size.height; y += kReach) {
        for (int x = 0; x < size.width; x += kReach) {
            const auto piece = whole->CreateSubImage(x, y, std::min(size.width - x, kReach), std::min(size.height - y, kReach));
            CDrawSurface surface(Flip(Quartz::Context::CreateBitmap(const_cast<void*>(piece->GetPixels()), piece->GetWidth(),
                                                                    piece->GetHeight(), piece->GetLayout())));
            surface.DrawImageAlpha(image, {0, 0}, {position.x - x, position.y - y}, image.GetSize(), alpha);
        }
    }
}

ISharedImage* CombineImageWithMask(const IImage& image, const IImage& mask) {
    CDIBBitmap colors(image.GetSize(), 32);
    CDIBBitmap brightness(image.GetSize(), 32);
    if (!colors.GetBits() || !brightness.GetBits())
        return nullptr;
    DrawImageIntoBitmap(image, colors, {0, 0});
    DrawImageIntoBitmap(mask, brightness, {0, 0});
    return std::unique_ptr<IBitmap>(ApplyMaskToBitmap(colors, brightness))->CreateImage();
}

IBitmap* ApplyMaskToBitmap(const IBitmap& image, const IBitmap& mask) {
    const Core::C2DSize size = image.GetSize();
    auto result = std::make_unique<CDIBBitmap>(size, 32);
    auto* to = static_cast<SPixel*>(result->GetBits());
    const SPixel* colors = GetPixels(image);
    const SPixel* brightness = GetPixels(mask);
    if (!to || !colors || !brightness || !(mask.GetSize() == size))
        return result.release();
    for (std::size_t i = 0; i < static_cast<std::size_t>(size.width) * static_cast<std::size_t>(size.height); ++i) {
        const int alpha = CRGBColor(brightness[i].red, brightness[i].green, brightness[i].blue).GetLuminance();
        const auto weaken = [alpha](int channel) { return static_cast<std::uint8_t>(channel * alpha / 255); };
        to[i] = {weaken(colors[i].blue), weaken(colors[i].green), weaken(colors[i].red), static_cast<std::uint8_t>(alpha)};
    }
    return result.release();
}

ISharedBitmap* CreateMaskFromAlpha(const IImage& image) {
    const Core::C2DSize size = image.GetSize();
    CDIBBitmap picture(size, 32);
    auto mask = std::make_unique<CDIBBitmap>(size, 1);
    if (!picture.GetBits() || !mask->GetBits())
        return mask.release();
    DrawImageIntoBitmap(image, picture, {0, 0});
    const SPixel* from = GetPixels(picture);
    auto* row = static_cast<std::uint8_t*>(mask->GetBits());
    for (int y = 0; y < size.height; ++y, from += size.width, row += mask->GetNativeBitmap()->GetBytesPerRow())
        for (int x = 0; x < size.width; ++x)
            row[x] = from[x].alpha;
    return mask.release();
}

CRGBColor GetPixelColor(const IBitmap& bitmap, const Core::C2DPoint& point) {
    if (!IsInside(bitmap, point))
        return {};
    const std::unique_ptr<IRGBPixelAccess> pixels(bitmap.CreatePixelAccess());
    return pixels ? pixels->GetPixel(point) : CRGBColor();
}

float GetPixelAlpha(const IBitmap& bitmap, const Core::C2DPoint& point) {
    if (!IsInside(bitmap, point) || bitmap.GetBitsPerPixel() != 32 || !bitmap.GetBits())
        return 1.0f;
    const std::size_t index = static_cast<std::size_t>(point.y) * static_cast<std::size_t>(bitmap.GetSize().width) +
                              static_cast<std::size_t>(point.x);
    return static_cast<float>(GetPixels(bitmap)[index].alpha) / 255.0f;
}

}
