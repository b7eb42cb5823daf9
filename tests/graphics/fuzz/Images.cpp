#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>
#include <zlib.h>

#include <cstdint>
#include <string>
#include <vector>

#include "graphics/ImageFile.h"
#include "graphics/NativeBitmap.h"

// Reads any bytes as an image file, by the own reader and by the platform's. Built by hand:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc -I. tests/graphics/fuzz/Images.cpp
//         src/graphics/{ImageFile,NativeBitmap}.cpp src/core/*.cpp platform/quartz/*.cpp -ltinyxml2 -lxerces-c -ldl
//         $(pkg-config --cflags --libs pangocairo pangoft2 fontconfig gdk-pixbuf-2.0 libpng zlib) -o fuzz
//     ./fuzz -max_len=8000 -rss_limit_mb=4000 CORPUS
//
// Start from small files of every kind, and keep what it finds as a case of the tests.

using namespace Nexel::Graphics;

namespace {

/// Whoever forges a PNG file gets its check sums right; chance never does.
void MendCheckSums(std::vector<std::uint8_t>& file) {
    if (file.size() < 8 || file[1] != 'P')
        return;
    for (std::size_t chunk = 8; chunk + 12 <= file.size();) {
        std::size_t length = 0;
        for (int i = 0; i < 4; ++i)
            length = length << 8 | file[chunk + i];
        if (length > file.size() - chunk - 12)
            return;
        const uLong sum = crc32(0, &file[chunk + 4], static_cast<uInt>(length + 4));
        for (int i = 0; i < 4; ++i)
            file[chunk + 8 + length + i] = static_cast<std::uint8_t>(sum >> (24 - 8 * i));
        chunk += length + 12;
    }
}

}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    std::vector<std::uint8_t> bytes(data, data + size);
    MendCheckSums(bytes);
    static const int file = memfd_create("image", 0);
    static const std::string path = "/proc/self/fd/" + std::to_string(file);
    if (ftruncate(file, 0) != 0 || pwrite(file, bytes.data(), size, 0) != static_cast<ssize_t>(size))
        return 0;
    bool hasAlpha = false;
    if (const Quartz::Ref<Quartz::Image> image = BitmapContextToImage(ReadPNGFile(path.c_str(), &hasAlpha)))
        Quartz::Context::CreateWindow(8, 8)->DrawImage(*image, {0, 0, 8, 8});
    if (const Quartz::Ref<Quartz::Image> image = LoadNativeImageFile(path.c_str(), &hasAlpha))
        Quartz::Context::CreateWindow(8, 8)->DrawImage(*image, {0, 0, 8, 8});
    return 0;
}
