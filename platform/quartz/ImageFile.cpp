#include "platform/quartz/ImageFile.h"

#include <cairo.h>
#include <gdk-pixbuf/gdk-pixbuf.h>

#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>
#include <string_view>

#include "platform/quartz/KeepLoaded.h"

namespace Quartz {

namespace {

constexpr std::int64_t kMostPixels = std::int64_t{64} << 20;

// No compression that these files use gets more pixels into a byte. A file that claims more is damaged, or wants to fill the memory.
constexpr std::int64_t kMostPixelsPerByte = 8 * 1032;

/// The library's name for the kind of file that starts like this; none for kinds that skins don't use.
const char* GetKind(std::string_view start) {
    static constexpr struct {
        std::string_view start;
        const char* kind;
    } kKinds[] = {
        {"\xFF\xD8\xFF", "jpeg"},
        {"\x89PNG\r\n\x1A\n", "png"},
        {"GIF8", "gif"},
        {"BM", "bmp"},
        {std::string_view("II*\0", 4), "tiff"},
        {std::string_view("MM\0*", 4), "tiff"},
    };
    for (const auto& known : kKinds)
        if (start.substr(0, known.start.size()) == known.start)
            return known.kind;
    return nullptr;
}

/// The decoder for BMP files takes as much memory as the file claims to have before its pixels, so that must be there.
bool IsHeaderInside(std::string_view start, long fileLength) {
    const auto isInside = [&](std::size_t position) {
        std::uint32_t claimed;
        if (start.size() < position + sizeof claimed)
            return false;
        std::memcpy(&claimed, start.data() + position, sizeof claimed);
        return claimed <= static_cast<std::uint64_t>(fileLength);
    };
    constexpr std::size_t kPixelOffset = 10;
    constexpr std::size_t kHeaderLength = 14;
    constexpr std::size_t kDepth = 28;
    constexpr std::size_t kColorCount = 46;
    // The oldest kind of header has neither of these two.
    constexpr char kShortHeader = 12;
    const bool countsColors = start.size() > kDepth && start[kHeaderLength] != kShortHeader && start[kDepth] <= 8;
    return isInside(kPixelOffset) && isInside(kHeaderLength) && (!countsColors || isInside(kColorCount));
}

/// The decoder for GIF files tells the size of the picture, but takes memory for the first frame, which has a size of its own.
/// 0 when there is no frame. Leaves the file where it was.
std::int64_t CountFramePixels(std::FILE* file) {
    const long place = std::ftell(file);
    const auto skip = [file](long count) { std::fseek(file, count, SEEK_CUR); };
    const auto readWord = [file] {
        const int low = std::fgetc(file);
        return std::int64_t{std::fgetc(file)} * 256 + low;
    };
    constexpr long kFlags = 10;
    std::fseek(file, kFlags, SEEK_SET);
    const int flags = std::fgetc(file);
    skip(2 + (flags & 0x80 ? 6 << (flags & 7) : 0));
    int block;
    while ((block = std::fgetc(file)) == '!') {
        skip(1);
        for (int length; (length = std::fgetc(file)) > 0;)
            skip(length);
    }
    skip(4);
    const std::int64_t width = readWord();
    const std::int64_t pixels = width * readWord();
    const bool found = block == ',' && !std::feof(file);
    std::fseek(file, place, SEEK_SET);
    return found ? pixels : 0;
}

/// The decoder for TIFF files doesn't tell whether its colours are multiplied by their alpha. They are when the file has them so, and
/// when it has straight ones in colour; greys, and what the file says nothing about, come as they are.
bool ComesPremultiplied(std::FILE* file) {
    std::rewind(file);
    const bool bigEndian = std::fgetc(file) == 'M';
    const auto read = [&](long place, int bytes) {
        std::fseek(file, place, SEEK_SET);
        long number = 0;
        for (int i = 0; i < bytes; ++i)
            number |= long{std::fgetc(file) & 0xFF} << 8 * (bigEndian ? bytes - 1 - i : i);
        return number;
    };
    const long directory = read(4, 4);
    // The first value of a tag that holds words; 0 without the tag.
    const auto readTag = [&](long tag) {
        for (long entry = directory + 2, left = read(directory, 2); left > 0; entry += 12, --left)
            if (read(entry, 2) == tag)
                return read(read(entry + 4, 4) > 2 ? read(entry + 8, 4) : entry + 8, 2);
        return 0L;
    };
    constexpr long kPhotometric = 262, kRGB = 2;
    constexpr long kExtraSamples = 338, kAssociated = 1, kUnassociated = 2;
    const long alpha = readTag(kExtraSamples);
    return alpha == kAssociated || (alpha == kUnassociated && readTag(kPhotometric) == kRGB);
}

struct Limit {
    std::int64_t mostPixels;
    bool exceeded = false;
};

void OnSizeKnown(GdkPixbufLoader* loader, int width, int height, gpointer data) {
    auto& limit = *static_cast<Limit*>(data);
    if (width >= 1 && height >= 1 && std::int64_t{width} * height <= limit.mostPixels)
        return;
    limit.exceeded = true;
    // Makes the decoder give up before it takes any memory.
    gdk_pixbuf_loader_set_size(loader, 0, 0);
}

void DeletePixels(void*, void* pixels) {
    delete[] static_cast<std::uint8_t*>(pixels);
}

Ref<Image> CopyPixels(const GdkPixbuf* picture, bool premultiplied) {
    const int width = gdk_pixbuf_get_width(picture);
    const int height = gdk_pixbuf_get_height(picture);
    const int channels = gdk_pixbuf_get_n_channels(picture);
    const bool hasAlpha = gdk_pixbuf_get_has_alpha(picture);
    const auto fromRow = static_cast<std::size_t>(gdk_pixbuf_get_rowstride(picture));
    const std::uint8_t* from = gdk_pixbuf_read_pixels(picture);

    PixelLayout layout = GetARGBLayout(width);
    if (!hasAlpha) {
        layout.bitmapInfo = kAlphaNone;
        layout.bytesPerRow = (static_cast<std::size_t>(width) * 3 + 3) / 4 * 4;
    }
    if (!layout.Holds(width, height) || channels != (hasAlpha ? 4 : 3))
        return nullptr;
    std::unique_ptr<std::uint8_t[]> pixels(new (std::nothrow) std::uint8_t[layout.bytesPerRow * static_cast<std::size_t>(height)]());
    if (!pixels)
        return nullptr;
    for (int y = 0; y < height; ++y) {
        const std::uint8_t* source = from + static_cast<std::size_t>(y) * fromRow;
        std::uint8_t* to = pixels.get() + static_cast<std::size_t>(y) * layout.bytesPerRow;
        for (int x = 0; x < width; ++x, source += channels, to += channels) {
            const unsigned alpha = hasAlpha ? source[3] : 255;
            for (int i = 0; i < 3; ++i)
                to[i] = static_cast<std::uint8_t>(premultiplied ? std::min<unsigned>(source[2 - i], alpha)
                                                                : source[2 - i] * alpha / 255);
            if (hasAlpha)
                to[3] = source[3];
        }
    }
    Ref<Image> image = Image::Create(width, height, layout, pixels.get(), DeletePixels);
    if (image)
        pixels.release();
    return image;
}

}

Ref<Image> ReadImageFile(const char* path) {
    if (!path || !*path)
        return nullptr;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path, "rb"), std::fclose);
    if (!file)
        return nullptr;
    std::fseek(file.get(), 0, SEEK_END);
    const long fileLength = std::ftell(file.get());
    std::rewind(file.get());
    char block[16384];
    std::size_t length = std::fread(block, 1, sizeof block, file.get());
    const char* kind = GetKind({block, length});
    if (!kind || (kind == std::string_view("bmp") && !IsHeaderInside({block, length}, fileLength)))
        return nullptr;

    Limit limit{std::min(kMostPixels, kMostPixelsPerByte * fileLength)};
    if (kind == std::string_view("gif"))
        if (const std::int64_t pixels = CountFramePixels(file.get()); pixels < 1 || pixels > limit.mostPixels)
            return nullptr;

    static const bool kept = (KeepLoaded(&gdk_pixbuf_loader_new), true);
    static_cast<void>(kept);
    GdkPixbufLoader* loader = gdk_pixbuf_loader_new_with_type(kind, nullptr);
    if (!loader)
        return nullptr;
    g_signal_connect(loader, "size-prepared", G_CALLBACK(OnSizeKnown), &limit);
    bool good = true;
    for (; good && length > 0; length = std::fread(block, 1, sizeof block, file.get()))
        good = gdk_pixbuf_loader_write(loader, reinterpret_cast<const guchar*>(block), length, nullptr) && !limit.exceeded;
    good = gdk_pixbuf_loader_close(loader, nullptr) && good && !limit.exceeded;

    Ref<Image> image;
    if (good)
        if (const GdkPixbuf* picture = gdk_pixbuf_loader_get_pixbuf(loader))
            image = CopyPixels(picture, kind == std::string_view("tiff") && ComesPremultiplied(file.get()));
    g_object_unref(loader);
    return image;
}

bool WritePNGFile(const Image& image, const char* path) {
    cairo_surface_t* surface = image.CreateSurface();
    const bool written = cairo_surface_write_to_png(surface, path) == CAIRO_STATUS_SUCCESS;
    cairo_surface_destroy(surface);
    return written;
}

}
