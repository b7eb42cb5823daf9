#pragma once

#include "platform/quartz/Context.h"
#include "platform/quartz/Image.h"

namespace Nexel::Graphics {

// Files come from anybody: one that is damaged, or too large to be a picture of a skin, gives none. `hasAlpha` may be none.

/// Chooses the reader by the extension: PNG files are read here, all others by the platform.
Quartz::Ref<Quartz::Image> LoadImageFile(const char* path, bool* hasAlpha);

/// A 32-bit context with the file's pixels, colours premultiplied by alpha. `hasAlpha` tells whether any pixel is not opaque.
/// The pixels are freed by whoever takes the context over (see NativeBitmap.h).
Quartz::Ref<Quartz::Context> ReadPNGFile(const char* path, bool* hasAlpha);

}
