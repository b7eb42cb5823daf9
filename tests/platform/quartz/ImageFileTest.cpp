#include "platform/quartz/ImageFile.h"

#include <gdk-pixbuf/gdk-pixbuf.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <iterator>

namespace Quartz {

namespace {

class ImageFile : public testing::Test {
protected:
    ImageFile() {
        char path[] = "/tmp/image-file-XXXXXX";
        close(mkstemp(path));
        m_path = path;
    }
    ~ImageFile() override { std::remove(m_path.c_str()); }

    /// 2 x 2: red, green, blue, white.
    void Write(const char* kind, bool alpha) {
        const unsigned char pixels[] = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 128, 255, 255, 255, 255};
        GdkPixbuf* all = gdk_pixbuf_new(GDK_COLORSPACE_RGB, alpha, 8, 2, 2);
        for (int i = 0; i < 4; ++i)
            std::memcpy(gdk_pixbuf_get_pixels(all) + i / 2 * gdk_pixbuf_get_rowstride(all) + i % 2 * (alpha ? 4 : 3), pixels + i * 4,
                        alpha ? 4 : 3);
        ASSERT_TRUE(gdk_pixbuf_save(all, m_path.c_str(), kind, nullptr, nullptr));
        g_object_unref(all);
    }
    std::string GetContent() const {
        std::ifstream file(m_path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void SetContent(const std::string& content) { std::ofstream(m_path, std::ios::binary) << content; }

    std::string m_path;
};

}

TEST_F(ImageFile, ReadsEveryKind) {
    for (const char* kind : {"png", "bmp", "tiff", "jpeg"}) {
        SCOPED_TRACE(kind);
        Write(kind, false);
        const Ref<Image> image = ReadImageFile(m_path.c_str());
        ASSERT_TRUE(image);
        EXPECT_EQ(image->GetWidth(), 2);
        if (std::strcmp(kind, "tiff") == 0)
            continue; // its reader always gives an alpha channel
        EXPECT_EQ(image->GetBitsPerPixel(), 24);
        if (std::strcmp(kind, "jpeg") == 0)
            continue; // four colours side by side run into each other
        const auto* pixels = static_cast<const unsigned char*>(image->GetPixels());
        EXPECT_EQ(std::memcmp(pixels, "\x00\x00\xFF\x00\xFF\x00", 6), 0);
    }
}

TEST_F(ImageFile, TransparentPixelsArePremultiplied) {
    Write("png", true);
    const Ref<Image> image = ReadImageFile(m_path.c_str());
    ASSERT_TRUE(image);
    EXPECT_EQ(image->GetBitsPerPixel(), 32);
    EXPECT_EQ(static_cast<const std::uint32_t*>(image->GetPixels())[2], 0x80000080u);

    const std::string copy = m_path + ".copy";
    EXPECT_TRUE(WritePNGFile(*image, copy.c_str()));
    const Ref<Image> again = ReadImageFile(copy.c_str());
    std::remove(copy.c_str());
    ASSERT_TRUE(again);
    EXPECT_EQ(std::memcmp(again->GetPixels(), image->GetPixels(), 16), 0);
    EXPECT_FALSE(WritePNGFile(*image, "/nowhere/picture.png"));
}

/// One pixel each, written by ImageMagick: blue, or a grey of 200, with an alpha of 129.
TEST_F(ImageFile, EveryKindOfTiffIsPremultipliedOnce) {
    const std::pair<std::string, std::uint32_t> files[] = {
        {"rgb-straight", 0x81000081},   {"rgb-premultiplied", 0x81000081}, {"rgb-unspecified", 0x81000081},
        {"rgb-big-endian", 0x81000081}, {"gray-straight", 0x81656565},     {"gray-premultiplied", 0x81656565},
    };
    for (const auto& [name, pixel] : files) {
        const Ref<Image> image = ReadImageFile((SOURCE_FOLDER "/tests/platform/quartz/images/" + name + ".tif").c_str());
        ASSERT_TRUE(image) << name;
        EXPECT_EQ(*static_cast<const std::uint32_t*>(image->GetPixels()), pixel) << name;
    }
}

TEST_F(ImageFile, DamagedAndHugeFilesGiveNone) {
    EXPECT_FALSE(ReadImageFile(nullptr));
    EXPECT_FALSE(ReadImageFile("/nowhere"));
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));
    SetContent("#! something else");
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));

    Write("png", false);
    SetContent(GetContent().substr(0, 40));
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));

    Write("bmp", false);
    std::string huge = GetContent();
    huge[20] = huge[24] = 0x7F; // 8 million pixels a side
    SetContent(huge);
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));

    // Pixels that begin 2 GB behind the header.
    Write("bmp", false);
    std::string far = GetContent();
    far[13] = 0x7F;
    SetContent(far);
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));

    // 8 bits for each pixel, and a billion colours.
    Write("bmp", false);
    std::string colorful = GetContent();
    colorful[28] = 8;
    colorful[49] = 0x3F;
    SetContent(colorful);
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));

    // A picture of one pixel, whose only frame then claims four billion.
    using namespace std::string_literals;
    std::string gif = "GIF89a\1\0\1\0\x80\0\0"
                      "\0\0\0\xFF\xFF\xFF"
                      "!\xF9\4\1\0\0\0\0"
                      ",\0\0\0\0\1\0\1\0\0"
                      "\2\2\x44\1\0;"s;
    SetContent(gif);
    EXPECT_TRUE(ReadImageFile(m_path.c_str()));
    SetContent(gif.replace(gif.find(',') + 5, 4, 4, '\xFF'));
    EXPECT_FALSE(ReadImageFile(m_path.c_str()));
}

}
