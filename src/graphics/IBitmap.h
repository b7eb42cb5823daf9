#pragma once

#include "core/Geometry.h"
#include "graphics/Forward.h"
#include "graphics/RGBColor.h"
#include "platform/quartz/Object.h"

namespace Nexel::Graphics {

/// Single pixels of a bitmap, which must outlive it. Points are not checked: they must lie inside.
class IRGBPixelAccess {
public:
    virtual ~IRGBPixelAccess() = default;

    /// Grey pixels give three equal values, 16-bit ones 0 to 31.
    virtual CRGBColor GetPixel(const Core::C2DPoint& point) const = 0;
    /// The pixel becomes opaque.
    virtual void SetPixel(const Core::C2DPoint& point, const CRGBColor& color) = 0;
};

/// Pixels in memory, top row first, to draw into and to draw with.
///
/// | bits | pixel | bytes in a row |
/// |---|---|---|
/// | 8 | grey, 0 is black | width, rounded up to a multiple of 4 |
/// | 16 | 0rrrrrgggggbbbbb | 2 x (width, rounded up to an even number) |
/// | 24 | bytes blue, green, red | 3 x width, rounded up to a multiple of 4 |
/// | 32 | aarrggbb, colours premultiplied by alpha | 4 x width |
///
/// A bitmap without pixels has the size (0, 0), and what it is asked for is none.
class IBitmap {
public:
    virtual ~IBitmap() = default;

    virtual Quartz::Context* GetNativeBitmap() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual const void* GetBits() const = 0;
    virtual void* GetBits() = 0;
    /// A surface that draws into the bitmap; the caller deletes it, before the bitmap.
    virtual IDrawSurface* CreateDrawSurface() const = 0;
    /// Black, and transparent where the pixels have alpha.
    virtual void Clear() = 0;
    /// An image on the same pixels, which it keeps alive: what is drawn later shows in it. The caller deletes it.
    virtual ISharedImage* CreateImage() const = 0;
    /// The caller deletes it.
    virtual IRGBPixelAccess* CreatePixelAccess() const = 0;
    /// Gives the bitmap the pixels of another context, made by `CreateFlippedBitmapContext`, or none.
    virtual void Attach(Quartz::Ref<Quartz::Context> context) = 0;
};

class ISharedBitmap : public virtual IBitmap {
public:
    /// Another bitmap on the same pixels; the caller deletes it.
    virtual ISharedBitmap* Share() const = 0;
    /// How many bitmaps and images use the pixels.
    virtual int GetShareCount() const = 0;
};

}
