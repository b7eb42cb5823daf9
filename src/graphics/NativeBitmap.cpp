#include "graphics/NativeBitmap.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <new>

#include "platform/quartz/ImageFile.h"
#include "platform/quartz/Layer.h"

namespace Nexel::Graphics {

namespace {

std::size_t RoundUp(int width, std::size_t step) {
    return (static_cast<std::size_t>(width) + step - 1) / step * step;
}

}

Quartz::PixelLayout GetBitmapFormat(int bitsPerPixel, const Core::C2DSize& size) {
    if (size.width < 0)
        return {};
    switch (bitsPerPixel) {
    case 1:
    case 8: return {Quartz::EColorSpace::DeviceGray, 8, Quartz::kAlphaNone, RoundUp(size.width, 4)};
    case 16:
        return {Quartz::EColorSpace::DeviceRGB, 5, Quartz::kAlphaNoneSkipFirst | Quartz::kByteOrder16Little,
                2 * RoundUp(size.width, 2)};
    case 24:
    case 32: return Quartz::GetARGBLayout(size.width);
    default: return {};
    }
}

Quartz::Ref<Quartz::Context> CreateBitmapContext(const Core::C2DSize& size, int bitsPerPixel) {
    const Quartz::PixelLayout layout = GetBitmapFormat(bitsPerPixel, size);
    if (!layout.Holds(size.width, size.height))
        return nullptr;
    const std::uint64_t length = std::uint64_t{layout.bytesPerRow} * static_cast<std::uint64_t>(size.height);
    if (length > static_cast<std::uint64_t>(std::numeric_limits<std::int32_t>::max()))
        return nullptr;
    std::unique_ptr<std::uint8_t[]> pixels(new (std::nothrow) std::uint8_t[length]());
    Quartz::Ref<Quartz::Context> context = Quartz::Context::CreateBitmap(pixels.get(), size.width, size.height, layout);
    if (context)
        pixels.release();
    return context;
}

Quartz::Ref<Quartz::Context> CreateFlippedBitmapContext(const Core::C2DSize& size, int bitsPerPixel) {
    return Flip(CreateBitmapContext(size, bitsPerPixel));
}

Quartz::Ref<Quartz::Context> Flip(Quartz::Ref<Quartz::Context> context) {
    if (context) {
        context->SetTextMatrix({1, 0, 0, -1, 0, 0});
        context->Translate(0, context->GetHeight());
        context->Scale(1, -1);
    }
    return context;
}

void* GetBitmapContextData(const Quartz::Context* context) {
    return context && context->GetType() == Quartz::EContextType::Bitmap ? context->GetPixels() : nullptr;
}

Quartz::Context* AsBitmapContext(Quartz::Context* context) {
    return GetBitmapContextData(context) ? context : nullptr;
}

Core::C2DSize GetBitmapContextSize(const Quartz::Context* context) {
    return context ? Core::C2DSize(context->GetWidth(), context->GetHeight()) : Core::C2DSize();
}

int GetBitmapContextBitsPerPixel(const Quartz::Context* context) {
    return context ? context->GetBitsPerPixel() : 0;
}

Quartz::Ref<Quartz::Image> CreateImageFromBitmapContext(const Quartz::Context* context, Quartz::Image::ReleasePixels release,
                                                        void* info) {
    void* pixels = GetBitmapContextData(context);
    if (!pixels)
        return nullptr;
    return Quartz::Image::Create(context->GetWidth(), context->GetHeight(), context->GetLayout(), pixels, release, info);
}

Quartz::Ref<Quartz::Image> BitmapContextToImage(Quartz::Ref<Quartz::Context> context) {
    return CreateImageFromBitmapContext(context.Get(), DeletePixelBuffer);
}

void DeletePixelBuffer(void*, void* pixels) {
    delete[] static_cast<std::uint8_t*>(pixels);
}

Core::C2DSize GetImageSize(const Quartz::Image* image) {
    return image ? Core::C2DSize(image->GetWidth(), image->GetHeight()) : Core::C2DSize();
}

int GetImageBitsPerPixel(const Quartz::Image* image) {
    return image ? image->GetBitsPerPixel() : 0;
}

Core::C2DSize GetLayerSize(const Quartz::Layer* layer) {
    return layer ? GetBitmapContextSize(&layer->GetContext()) : Core::C2DSize();
}

Quartz::Ref<Quartz::Image> LoadNativeImageFile(const char* path, bool* hasAlpha) {
    if (hasAlpha)
        *hasAlpha = false;
    Quartz::Ref<Quartz::Image> image = Quartz::ReadImageFile(path);
    if (image && image->GetBitsPerPixel() == 24) {
        // Drawn once into the usual format, so that no drawing has to convert it again.
        const Core::C2DSize size = GetImageSize(image.Get());
        Quartz::Ref<Quartz::Context> context = CreateBitmapContext(size, 24);
        if (!context)
            return image;
        context->DrawImage(*image, {0, 0, static_cast<double>(size.width), static_cast<double>(size.height)});
        return BitmapContextToImage(std::move(context));
    }
    if (image && hasAlpha)
        *hasAlpha = image->GetBitsPerPixel() == 32;
    return image;
}

}
