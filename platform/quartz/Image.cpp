#include "platform/quartz/Image.h"

#include <cairo.h>

#include "platform/quartz/PixelConversion.h"

namespace Quartz {

Image::Image(int width, int height, const PixelLayout& layout, void* pixels)
    : m_width(width), m_height(height), m_layout(layout), m_pixels(pixels) {}

Image::~Image() {
    if (m_release)
        m_release(m_info, m_pixels);
}

Ref<Image> Image::Create(int width, int height, const PixelLayout& layout, void* pixels, ReleasePixels release, void* info) {
    if (!pixels || !layout.Holds(width, height))
        return nullptr;
    Ref<Image> image = Ref<Image>::Adopt(new Image(width, height, layout, pixels));
    image->m_release = release;
    image->m_info = info;
    return image;
}

Ref<Image> Image::CreateSubImage(int x, int y, int width, int height) const {
    if (x < 0 || y < 0 || width < 1 || height < 1 || width > m_width - x || height > m_height - y)
        return nullptr;
    char* first = static_cast<char*>(m_pixels) + static_cast<std::size_t>(y) * m_layout.bytesPerRow +
                  static_cast<std::size_t>(x) * static_cast<std::size_t>(GetBitsPerPixel()) / 8;
    Ref<Image> part = Ref<Image>::Adopt(new Image(width, height, m_layout, first));
    part->m_whole = this;
    return part;
}

cairo_surface_t* Image::CreateSurface() const {
    if (GetBitsPerPixel() == 32)
        return cairo_image_surface_create_for_data(static_cast<unsigned char*>(m_pixels), CAIRO_FORMAT_ARGB32, m_width, m_height,
                                                   static_cast<int>(m_layout.bytesPerRow));
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, m_width, m_height);
    if (unsigned char* pixels = cairo_image_surface_get_data(surface)) {
        ConvertToARGB(m_pixels, m_layout, 0, 0, m_width, m_height, reinterpret_cast<std::uint32_t*>(pixels),
                      static_cast<std::size_t>(cairo_image_surface_get_stride(surface)) / 4);
        cairo_surface_mark_dirty(surface);
    }
    return surface;
}

}
