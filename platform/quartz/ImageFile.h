#pragma once

#include "platform/quartz/Image.h"

namespace Quartz {

/// Reads the first picture of a JPEG, PNG, GIF, BMP or TIFF file, whatever its name. It has 32 bits per pixel when the file has
/// transparency, else 24. None when the file can't be read, is damaged, or claims more pixels than it can hold or than 64 million.
Ref<Image> ReadImageFile(const char* path);

/// Tells whether the file was written.
bool WritePNGFile(const Image& image, const char* path);

}
