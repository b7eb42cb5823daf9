#pragma once

#include "platform/quartz/Object.h"
#include "platform/quartz/PixelLayout.h"

typedef struct _cairo_surface cairo_surface_t;

namespace Quartz {

/// A picture that contexts draw. It uses pixels that somebody else may go on changing: what is drawn is what they hold then.
class Image final : public Object {
public:
    /// Called when the pixels are no longer needed.
    using ReleasePixels = void (*)(void* info, void* pixels);

    /// Uses the caller's pixels, and calls `release` (may be none) when it is destroyed.
    /// None, and nothing is released, when the size or layout can't be worked with.
    static Ref<Image> Create(int width, int height, const PixelLayout& layout, void* pixels, ReleasePixels release = nullptr,
                             void* info = nullptr);

    /// A part of this picture, on the same pixels. None when it doesn't lie inside.
    Ref<Image> CreateSubImage(int x, int y, int width, int height) const;

    int GetWidth() const { return m_width; }
    int GetHeight() const { return m_height; }
    int GetBitsPerPixel() const { return m_layout.GetBitsPerPixel(); }
    const PixelLayout& GetLayout() const { return m_layout; }
    const void* GetPixels() const { return m_pixels; }

    /// For this layer: the picture as cairo draws it; the caller destroys the surface.
    cairo_surface_t* CreateSurface() const;

private:
    Image(int width, int height, const PixelLayout& layout, void* pixels);
    ~Image() override;

    int m_width;
    int m_height;
    PixelLayout m_layout;
    void* m_pixels;
    ReleasePixels m_release = nullptr;
    void* m_info = nullptr;
    Ref<const Image> m_whole;
};

}
