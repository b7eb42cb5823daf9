#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <string>

#include "graphics/ImageFile.h"
#include "graphics/NativeBitmap.h"

// Reads any bytes as an image file, by the own reader and by the platform's. Built by hand:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc -I. tests/graphics/fuzz/Images.cpp
//         src/graphics/{ImageFile,NativeBitmap}.cpp src/core/{CharString,FilePath,FileContent,DirectoryWalker}.cpp
//         src/core/String*.cpp platform/quartz/*.cpp -ldl
//         $(pkg-config --cflags --libs pangocairo pangoft2 fontconfig gdk-pixbuf-2.0 libpng) -o fuzz
//     ./fuzz -max_len=8000 -rss_limit_mb=4000 CORPUS
//
// Start from small files of every kind, and keep what it finds as a case of the tests.

using namespace Nexel::Graphics;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const int file = memfd_create("image", 0);
    static const std::string path = "/proc/self/fd/" + std::to_string(file);
    if (ftruncate(file, 0) != 0 || pwrite(file, data, size, 0) != static_cast<ssize_t>(size))
        return 0;
    bool hasAlpha = false;
    if (const Quartz::Ref<Quartz::Image> image = BitmapContextToImage(ReadPNGFile(path.c_str(), &hasAlpha)))
        Quartz::Context::CreateWindow(8, 8)->DrawImage(*image, {0, 0, 8, 8});
    if (const Quartz::Ref<Quartz::Image> image = LoadNativeImageFile(path.c_str(), &hasAlpha))
        Quartz::Context::CreateWindow(8, 8)->DrawImage(*image, {0, 0, 8, 8});
    return 0;
}
