#pragma once

#include "core/Geometry.h"
#include "platform/quartz/Context.h"
#include "platform/quartz/Image.h"

namespace Nexel::Graphics {

// Bitmap contexts and images of the platform. A context never frees its pixels: they are an array of bytes that goes with the
// bitmap or image that has taken the context over.

/// The pixel layout for 1 or 8, 16, 24 or 32 bits per pixel (see IBitmap); 24 is the same as 32. Rows of 0 bytes for anything else.
Quartz::PixelLayout GetBitmapFormat(int bitsPerPixel, const Core::C2DSize& size);

/// A context on new pixels, all zero. None for a side below 1, an unknown depth or more than memory can hold.
Quartz::Ref<Quartz::Context> CreateBitmapContext(const Core::C2DSize& size, int bitsPerPixel);
/// The same with coordinates that start at the top left corner, as everything here expects.
Quartz::Ref<Quartz::Context> CreateFlippedBitmapContext(const Core::C2DSize& size, int bitsPerPixel);
/// Gives a new context such coordinates, and answers it.
Quartz::Ref<Quartz::Context> Flip(Quartz::Ref<Quartz::Context> context);

/// None when the context is none or draws on the screen.
void* GetBitmapContextData(const Quartz::Context* context);
/// The context itself when it has pixels, else none.
Quartz::Context* AsBitmapContext(Quartz::Context* context);
Core::C2DSize GetBitmapContextSize(const Quartz::Context* context);
int GetBitmapContextBitsPerPixel(const Quartz::Context* context);

/// An image on the context's pixels. `release` is called with them when the image goes; without it the caller keeps them alive.
Quartz::Ref<Quartz::Image> CreateImageFromBitmapContext(const Quartz::Context* context, Quartz::Image::ReleasePixels release = nullptr,
                                                        void* info = nullptr);
/// Takes the pixels over.
Quartz::Ref<Quartz::Image> BitmapContextToImage(Quartz::Ref<Quartz::Context> context);
/// Frees the pixels of a bitmap context; fits as the release function of an image.
void DeletePixelBuffer(void* info, void* pixels);

Core::C2DSize GetImageSize(const Quartz::Image* image);
int GetImageBitsPerPixel(const Quartz::Image* image);
Core::C2DSize GetLayerSize(const Quartz::Layer* layer);

/// Reads a file of any kind that the platform knows. `hasAlpha` may be none.
Quartz::Ref<Quartz::Image> LoadNativeImageFile(const char* path, bool* hasAlpha);

}
