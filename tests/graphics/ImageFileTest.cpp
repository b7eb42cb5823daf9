#include "graphics/ImageFile.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "tests/graphics/ImageFiles.h"

namespace Nexel::Graphics {

namespace {

std::vector<std::uint32_t> GetPixels(const Quartz::Image& image) {
    const auto* first = static_cast<const std::uint32_t*>(image.GetPixels());
    return {first, first + image.GetWidth() * image.GetHeight()};
}

/// The checksum of a PNG chunk.
std::uint32_t GetChecksum(const std::string& bytes) {
    std::uint32_t sum = 0xFFFFFFFF;
    for (const char byte : bytes) {
        sum ^= static_cast<unsigned char>(byte);
        for (int i = 0; i < 8; ++i)
            sum = sum & 1 ? sum >> 1 ^ 0xEDB88320u : sum >> 1;
    }
    return ~sum;
}

}

TEST(ImageFile, ReadsEveryKindOfPNG) {
    using Pixels = std::vector<std::uint32_t>;
    // clang-format off
    const struct {
        const char* what;
        CImageFiles::SPNG file;
        bool hasAlpha;
        Pixels pixels;
    } cases[] = {
        {"colours", {2, 1, PNG_COLOR_TYPE_RGB, 8, {1, 2, 3, 255, 254, 253}}, false, {0xFF010203, 0xFFFFFEFD}},
        {"colours with alpha", {2, 1, PNG_COLOR_TYPE_RGBA, 8, {255, 0, 255, 128, 10, 20, 30, 255}}, true, {0x80800080, 0xFF0A141E}},
        {"alpha without transparency", {2, 1, PNG_COLOR_TYPE_RGBA, 8, {1, 2, 3, 255, 4, 5, 6, 255}}, false, {0xFF010203, 0xFF040506}},
        {"almost opaque", {1, 1, PNG_COLOR_TYPE_RGBA, 8, {255, 255, 255, 254}}, true, {0xFEFEFEFE}},
        {"one bit", {3, 2, PNG_COLOR_TYPE_GRAY, 1, {0xA0, 0x40}}, false, {0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF, 0xFF000000, 0xFFFFFFFF, 0xFF000000}},
        {"grey with alpha", {1, 1, PNG_COLOR_TYPE_GRAY_ALPHA, 8, {100, 51}}, true, {0x33141414}},
        {"16 bits", {1, 1, PNG_COLOR_TYPE_RGB, 16, {0x12, 0xFF, 0x34, 0x00, 0x56, 0x80}}, false, {0xFF123456}},
        {"palette", {4, 1, PNG_COLOR_TYPE_PALETTE, 2, {0x1B}, {{9, 8, 7}, {1, 2, 3}, {0, 0, 0}, {255, 0, 0}}}, false,
         {0xFF090807, 0xFF010203, 0xFF000000, 0xFFFF0000}},
        {"palette with transparency", {2, 1, PNG_COLOR_TYPE_PALETTE, 8, {0, 1}, {{255, 255, 255}, {1, 2, 3}}, {0}}, true, {0, 0xFF010203}},
        {"interlaced", {3, 3, PNG_COLOR_TYPE_GRAY, 8, {0, 1, 2, 3, 4, 5, 6, 7, 8}, {}, {}, true}, false,
         {0xFF000000, 0xFF010101, 0xFF020202, 0xFF030303, 0xFF040404, 0xFF050505, 0xFF060606, 0xFF070707, 0xFF080808}},
    };
    // clang-format on
    CImageFiles files;
    for (const auto& known : cases) {
        SCOPED_TRACE(known.what);
        bool hasAlpha = !known.hasAlpha;
        const Quartz::Ref<Quartz::Image> image = LoadImageFile(files.WritePNG("image.PNG", known.file).c_str(), &hasAlpha);
        ASSERT_TRUE(image);
        EXPECT_EQ(hasAlpha, known.hasAlpha);
        EXPECT_EQ(image->GetWidth(), known.file.width);
        EXPECT_EQ(GetPixels(*image), known.pixels);
    }
}

TEST(ImageFile, OtherExtensionsGoToThePlatform) {
    CImageFiles files;
    const std::string opaque = CImageFiles::Read(files.WritePNG("a.png", {1, 1, PNG_COLOR_TYPE_RGB, 8, {1, 2, 3}}));
    const std::string alpha = CImageFiles::Read(files.WritePNG("b.png", {1, 1, PNG_COLOR_TYPE_RGBA, 8, {1, 2, 3, 255}}));
    bool hasAlpha = true;
    const Quartz::Ref<Quartz::Image> first = LoadImageFile(files.Write("opaque", opaque).c_str(), &hasAlpha);
    EXPECT_FALSE(hasAlpha);
    EXPECT_EQ(first->GetBitsPerPixel(), 32);
    EXPECT_EQ(GetPixels(*first)[0], 0xFF010203u);
    EXPECT_TRUE(LoadImageFile(files.Write("alpha.gif", alpha).c_str(), &hasAlpha));
    EXPECT_TRUE(hasAlpha);
}

TEST(ImageFile, ClaimOfAHugeTextTakesNoMemory) {
    const auto getMostKilobytes = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    CImageFiles files;
    constexpr std::size_t kHeaderEnd = 33;
    const std::string forged =
        CImageFiles::Read(files.WritePNG("good.png", {1, 1, PNG_COLOR_TYPE_GRAY, 8, {0}})).insert(kHeaderEnd, "\x41\x01\x01\x01zTXt");
    const long before = getMostKilobytes();
    for (const char* name : {"forged.png", "forged.other"})
        EXPECT_FALSE(LoadImageFile(files.Write(name, forged).c_str(), nullptr));
    EXPECT_LT(getMostKilobytes() - before, 200000);
}

TEST(ImageFile, WhatIsNoPictureGivesNone) {
    CImageFiles files;
    const std::string good =
        CImageFiles::Read(files.WritePNG("good.png", {64, 64, PNG_COLOR_TYPE_GRAY, 8, std::vector<unsigned char>(64 * 64, 77)}));
    bool hasAlpha = true;
    EXPECT_FALSE(LoadImageFile(nullptr, &hasAlpha));
    EXPECT_FALSE(LoadImageFile("", &hasAlpha));
    EXPECT_FALSE(LoadImageFile("/nowhere/image.png", &hasAlpha));
    EXPECT_FALSE(hasAlpha);
    EXPECT_FALSE(LoadImageFile("/tmp", nullptr));
    EXPECT_FALSE(LoadImageFile(files.Write("empty.png", "").c_str(), nullptr));
    EXPECT_FALSE(LoadImageFile(files.Write("text.png", "not a picture at all").c_str(), nullptr));
    for (std::size_t length = 8; length < good.size() - 12; length += 7)
        EXPECT_FALSE(LoadImageFile(files.Write("cut.png", good.substr(0, length)).c_str(), nullptr)) << length;

    // Sizes that would need 16 GB, or overflow a count of 32 bits.
    for (const auto& [width, height] : {std::pair(65536, 65536), std::pair(0x7FFFFFFF, 2), std::pair(20000, 20000)}) {
        std::string huge = good;
        for (int i = 0; i < 4; ++i) {
            huge[16 + static_cast<std::size_t>(i)] = static_cast<char>(width >> (24 - 8 * i));
            huge[20 + static_cast<std::size_t>(i)] = static_cast<char>(height >> (24 - 8 * i));
        }
        const std::uint32_t sum = GetChecksum(huge.substr(12, 17));
        for (int i = 0; i < 4; ++i)
            huge[29 + static_cast<std::size_t>(i)] = static_cast<char>(sum >> (24 - 8 * i));
        EXPECT_FALSE(LoadImageFile(files.Write("huge.png", huge).c_str(), nullptr));
    }
}

}
