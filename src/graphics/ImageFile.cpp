#include "graphics/ImageFile.h"

#include <png.h>
#include <sys/stat.h>

#include <csetjmp>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/FilePath.h"
#include "graphics/NativeBitmap.h"

namespace Nexel::Graphics {

namespace {

/// More than any skin needs, and little enough that a forged header does no harm.
constexpr std::uint64_t kMostPixels = std::uint64_t{64} << 20;

/// The library reports errors by jumping back into the function that called it. So each step is a function of its own, in which
/// nothing needs to be destroyed; what does belongs to the caller.
class CPNGReader {
public:
    explicit CPNGReader(std::FILE* file)
        : m_file(file),
          m_png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr)),
          m_info(m_png ? png_create_info_struct(m_png) : nullptr) {}
    ~CPNGReader() { png_destroy_read_struct(&m_png, &m_info, nullptr); }
    CPNGReader(const CPNGReader&) = delete;
    CPNGReader& operator=(const CPNGReader&) = delete;

    /// Prepares for pixels of four bytes: alpha, red, green, blue.
    bool ReadHeader() {
        if (!m_info || setjmp(png_jmpbuf(m_png)))
            return false;
        png_init_io(m_png, m_file);
        // Only pixels, palette and transparency. For texts and profiles the library takes as much memory as the file claims.
        png_set_keep_unknown_chunks(m_png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_read_info(m_png, m_info);
        m_length = GetHeight() * GetBytesPerRow();

        const int colorType = png_get_color_type(m_png, m_info);
        const int bitDepth = png_get_bit_depth(m_png, m_info);
        const bool hasTransparency = png_get_valid(m_png, m_info, PNG_INFO_tRNS) != 0;
        if (colorType == PNG_COLOR_TYPE_PALETTE)
            png_set_palette_to_rgb(m_png);
        if (hasTransparency)
            png_set_tRNS_to_alpha(m_png);
        if (bitDepth == 16)
            png_set_strip_16(m_png);
        if (bitDepth < 8)
            png_set_packing(m_png);
        if (!(colorType & PNG_COLOR_MASK_COLOR))
            png_set_gray_to_rgb(m_png);
        if ((colorType & PNG_COLOR_MASK_ALPHA) || hasTransparency)
            png_set_swap_alpha(m_png);
        else
            png_set_filler(m_png, 0xFF, PNG_FILLER_BEFORE);
        png_set_interlace_handling(m_png);
        png_read_update_info(m_png, m_info);
        return true;
    }

    std::uint64_t GetWidth() const { return png_get_image_width(m_png, m_info); }
    std::uint64_t GetHeight() const { return png_get_image_height(m_png, m_info); }
    std::size_t GetBytesPerRow() const { return png_get_rowbytes(m_png, m_info); }
    /// How many bytes the file's pixels have before they are compressed.
    std::uint64_t GetLength() const { return m_length; }

    bool ReadRows(png_bytepp rows) {
        if (setjmp(png_jmpbuf(m_png)))
            return false;
        png_read_image(m_png, rows);
        return true;
    }

private:
    std::FILE* m_file;
    png_structp m_png;
    png_infop m_info;
    std::uint64_t m_length = 0;
};

/// Whether a file can hold that many bytes in the compression that PNG files have.
bool CanHold(std::FILE* file, std::uint64_t length) {
    constexpr std::uint64_t kBestCompression = 1032;
    struct stat info;
    return fstat(fileno(file), &info) == 0 && length / kBestCompression <= static_cast<std::uint64_t>(info.st_size);
}

/// Turns the bytes alpha, red, green, blue into a premultiplied pixel, for a whole row. True when all pixels are opaque.
bool ConvertRow(png_bytep row, int width) {
    bool opaque = true;
    for (png_bytep p = row; p != row + 4 * static_cast<std::size_t>(width); p += 4) {
        const std::uint32_t alpha = p[0];
        opaque = opaque && alpha == 255;
        const std::uint32_t pixel = alpha << 24 | p[1] * alpha / 255 << 16 | p[2] * alpha / 255 << 8 | p[3] * alpha / 255;
        std::memcpy(p, &pixel, sizeof pixel);
    }
    return opaque;
}

}

Quartz::Ref<Quartz::Context> ReadPNGFile(const char* path, bool* hasAlpha) {
    if (hasAlpha)
        *hasAlpha = false;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(path ? std::fopen(path, "rb") : nullptr, std::fclose);
    if (!file)
        return nullptr;
    CPNGReader reader(file.get());
    if (!reader.ReadHeader() || reader.GetWidth() * reader.GetHeight() > kMostPixels || !CanHold(file.get(), reader.GetLength()))
        return nullptr;
    const Core::C2DSize size(static_cast<int>(reader.GetWidth()), static_cast<int>(reader.GetHeight()));
    Quartz::Ref<Quartz::Context> context = CreateBitmapContext(size, 32);
    if (!context || reader.GetBytesPerRow() != context->GetBytesPerRow())
        return nullptr;

    std::vector<png_bytep> rows(static_cast<std::size_t>(size.height));
    for (std::size_t y = 0; y < rows.size(); ++y)
        rows[y] = static_cast<png_bytep>(context->GetPixels()) + y * context->GetBytesPerRow();
    if (!reader.ReadRows(rows.data())) {
        DeletePixelBuffer(nullptr, context->GetPixels());
        return nullptr;
    }
    bool opaque = true;
    for (png_bytep row : rows)
        opaque = ConvertRow(row, size.width) && opaque;
    if (hasAlpha)
        *hasAlpha = !opaque;
    return context;
}

Quartz::Ref<Quartz::Image> LoadImageFile(const char* path, bool* hasAlpha) {
    if (!path || !*path)
        return nullptr;
    Core::CCharString extension(System::CFilePath(path).GetExtension(), true);
    extension.ToLower();
    if (extension == ".png")
        return BitmapContextToImage(ReadPNGFile(path, hasAlpha));
    return LoadNativeImageFile(path, hasAlpha);
}

}
