#pragma once

#include <png.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

namespace Nexel::Graphics {

/// A folder for the files of one test, which goes with it.
class CImageFiles {
public:
    CImageFiles() {
        char path[] = "/tmp/images-XXXXXX";
        m_folder = mkdtemp(path);
    }
    ~CImageFiles() {
        for (const std::string& file : m_files)
            std::remove(file.c_str());
        rmdir(m_folder.c_str());
    }

    std::string Write(const std::string& name, const std::string& content) {
        const std::string path = m_folder + "/" + name;
        std::ofstream(path, std::ios::binary) << content;
        m_files.push_back(path);
        return path;
    }

    struct SPNG {
        int width;
        int height;
        int colorType;
        int bitDepth;
        /// Rows one after the other, as the format packs them.
        std::vector<unsigned char> pixels;
        std::vector<png_color> palette = {};
        std::vector<unsigned char> paletteAlpha = {};
        bool interlaced = false;
    };

    std::string WritePNG(const std::string& name, const SPNG& image) {
        const std::string path = Write(name, "");
        std::FILE* file = std::fopen(path.c_str(), "wb");
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        png_init_io(png, file);
        png_set_IHDR(png, info, static_cast<png_uint_32>(image.width), static_cast<png_uint_32>(image.height), image.bitDepth,
                     image.colorType, image.interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                     PNG_FILTER_TYPE_DEFAULT);
        if (!image.palette.empty())
            png_set_PLTE(png, info, image.palette.data(), static_cast<int>(image.palette.size()));
        if (!image.paletteAlpha.empty())
            png_set_tRNS(png, info, image.paletteAlpha.data(), static_cast<int>(image.paletteAlpha.size()), nullptr);
        std::vector<png_bytep> rows;
        const std::size_t length = image.pixels.size() / static_cast<std::size_t>(image.height);
        for (std::size_t y = 0; y < static_cast<std::size_t>(image.height); ++y)
            rows.push_back(const_cast<png_bytep>(image.pixels.data()) + y * length);
        png_set_rows(png, info, rows.data());
        png_write_png(png, info, PNG_TRANSFORM_IDENTITY, nullptr);
        png_destroy_write_struct(&png, &info);
        std::fclose(file);
        return path;
    }

    static std::string Read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    std::string m_folder;
    std::vector<std::string> m_files;
};

}
