#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "graphics/BitmapSurface.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

namespace {

using Core::C2DFloatPoint;
using Core::C2DPoint;

constexpr CRGBColor kRed{255, 0, 0};
constexpr std::uint32_t kRedPixel = 0xFFFF0000;

/// The alpha of every pixel of a row.
std::vector<int> GetRowAlpha(const SPicture& picture, int y) {
    std::vector<int> row;
    for (int x = 0; x < picture.bitmap.GetSize().width; ++x)
        row.push_back(static_cast<int>(picture(x, y) >> 24));
    return row;
}

}

TEST(PixelSurface, WholeLinesAreExact) {
    SPicture picture(10, 10);
    picture.surface->SetPenColor(kRed);
    picture.surface->DrawLine(C2DPoint(9, 3), C2DPoint(0, 0));
    EXPECT_EQ(picture.CountInk(), 10);
    const int rows[] = {0, 0, 1, 1, 1, 2, 2, 2, 3, 3};
    for (int x = 0; x < 10; ++x)
        EXPECT_EQ(picture(x, rows[x]), kRedPixel) << x;
}

TEST(PixelSurface, RectanglesLieInsideTheirArea) {
    const struct {
        Core::C2DRectangle rectangle;
        int pixels;
    } cases[] = {{{0, 0, 10, 10}, 36}, {{2, 2, 1, 1}, 1}, {{0, 0, 0, 5}, 0}, {{3, 3, 2, 4}, 8}};
    for (const auto& known : cases) {
        SPicture picture(12, 12);
        picture.surface->SetPenColor(kRed);
        picture.surface->DrawRectangle(known.rectangle);
        EXPECT_EQ(picture.Count([](std::uint32_t pixel) { return pixel == kRedPixel; }), known.pixels);
    }
}

TEST(PixelSurface, OriginClipAndColourFollowTheState) {
    SPicture picture(10, 10);
    IDrawSurface& surface = *picture.surface;
    surface.SetPenColor(kRed);
    surface.SaveState();
    surface.Translate({3, 4});
    EXPECT_EQ(surface.GetTranslation(), Core::C2DVector(3, 4));
    surface.ClipToRectangle({0, 0, 2, 2});
    EXPECT_EQ(surface.GetClipRectangle(), Core::C2DRectangle(0, 0, 2, 2));
    surface.SetPenColor({0, 0, 255});
    const C2DPoint points[] = {{0, 0}, {2, 0}, {-1, 0}, {2147483647, 0}};
    surface.DrawPoints(points, 4);
    EXPECT_EQ(picture(3, 4), 0xFF0000FFu);
    EXPECT_EQ(picture.CountInk(), 1);
    surface.RestoreState();
    surface.DrawPoint(C2DPoint(0, 0));
    EXPECT_EQ(picture(0, 0), kRedPixel);
}

TEST(PixelSurface, OriginOutsideTheBitmapIsAsExact) {
    // As when only a part of a widget is painted into a bitmap of that part's size.
    SPicture picture(10, 10);
    picture.surface->Translate({-20, -30});
    EXPECT_EQ(picture.surface->GetTranslation(), Core::C2DVector(-20, -30));
    picture.surface->SetPenColor(kRed);
    picture.surface->DrawPoint(C2DPoint(25, 36));
    EXPECT_EQ(picture(5, 6), kRedPixel);
}

TEST(PixelSurface, FarEndsDontBendALine) {
    constexpr int kFar = std::numeric_limits<int>::max();
    SPicture picture(10, 10);
    picture.surface->SetPenColor(kRed);
    picture.surface->DrawLine(C2DPoint(-kFar - 1, -kFar - 1), C2DPoint(kFar, kFar));
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(picture(i, i), kRedPixel) << i;
    EXPECT_EQ(picture.CountInk(), 10);
    picture.surface->DrawLine(C2DPoint(kFar, 20), C2DPoint(-kFar, 10));
    EXPECT_EQ(picture.CountInk(), 10);
}

TEST(PixelSurface, SmoothLineOnARowIsSolidBetweenItsEnds) {
    SPicture picture(12, 12);
    picture.surface->SetPenColor(kRed);
    picture.surface->DrawLine(C2DFloatPoint(8, 5), C2DFloatPoint(2, 5));
    EXPECT_EQ(GetRowAlpha(picture, 5), (std::vector<int>{0, 0, 127, 255, 255, 255, 255, 255, 127, 0, 0, 0}));
    EXPECT_EQ(picture.CountInk(), 7);
}

TEST(PixelSurface, SmoothLineSharesItsColourBetweenTwoPixels) {
    for (const bool steep : {false, true}) {
        SPicture picture(12, 12);
        picture.surface->SetPenColor(kRed);
        const C2DFloatPoint from(1, 2), to(9, 6);
        picture.surface->DrawLine(steep ? C2DFloatPoint(from.y, from.x) : from, steep ? C2DFloatPoint(to.y, to.x) : to);
        const auto alpha = [&](int x, int y) { return static_cast<int>((steep ? picture(y, x) : picture(x, y)) >> 24); };
        for (int x = 2; x < 9; ++x) {
            const float y = 2.0f + static_cast<float>(x - 1) / 2;
            const int row = static_cast<int>(y);
            EXPECT_EQ(alpha(x, row), y == static_cast<float>(row) ? 255 : 128) << x;
            EXPECT_EQ(alpha(x, row + 1), y == static_cast<float>(row) ? 0 : 127) << x;
        }
    }
}

TEST(PixelSurface, SmoothPointCoversFourPixels) {
    SPicture picture(20, 20);
    picture.surface->SetPenColor({255, 255, 255});
    picture.surface->DrawPoint(C2DFloatPoint(10.5f, 10.5f));
    EXPECT_EQ(picture.CountInk(), 4);
    for (const C2DPoint point : {C2DPoint(10, 10), C2DPoint(11, 10), C2DPoint(10, 11), C2DPoint(11, 11)})
        EXPECT_EQ(picture(point.x, point.y), 0x3F3E3E3Eu);

    SPicture corner(20, 20);
    corner.surface->SetPenColor({255, 255, 255});
    corner.surface->DrawPoint(C2DFloatPoint(0.5f, 0.5f));
    EXPECT_EQ(corner.CountInk(), 1);
    EXPECT_EQ(corner(1, 1), 0x3F3E3E3Eu);
}

TEST(PixelSurface, AnyNumberIsACoordinate) {
    const float odd[] = {0.0f, -0.4f, 9.6f, 1e10f, -3e38f, INFINITY, -INFINITY, NAN, 4.5f};
    SPicture picture(10, 10);
    picture.surface->ClipToRectangle({1, 1, 8, 8});
    picture.surface->SetPenColor({255, 255, 255});
    for (const float a : odd) {
        for (const float b : odd) {
            picture.surface->DrawPoint(C2DFloatPoint(a, b));
            for (const float c : odd)
                for (const float d : odd)
                    picture.surface->DrawLine(C2DFloatPoint(a, b), C2DFloatPoint(c, d));
        }
    }
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(picture(i, 0) | picture(0, i) | picture(i, 9) | picture(9, i), 0u) << i;
}

TEST(PixelSurface, EveryFormatHasItsPen) {
    const struct {
        int bitsPerPixel;
        CRGBColor pen;
        std::vector<std::uint8_t> pixel;
        std::vector<std::uint8_t> blended;
    } cases[] = {
        {8, {200, 100, 50}, {112}, {112 * 63 / 256}},
        {16, {255, 255, 255}, {0xFF, 0x7F}, {0xE7, 0x1C}},
        {24, {200, 100, 50}, {50, 100, 200}, {50 * 63 / 256, 100 * 63 / 256, 200 * 63 / 256}},
        {32, {200, 100, 50}, {50, 100, 200, 255}, {50 * 63 / 256, 100 * 63 / 256, 200 * 63 / 256, 63}},
    };
    for (const auto& known : cases) {
        SCOPED_TRACE(known.bitsPerPixel);
        std::vector<std::uint8_t> pixels(64);
        Quartz::PixelLayout layout{Quartz::EColorSpace::DeviceRGB, 8, 0, 16};
        if (known.bitsPerPixel == 8)
            layout.colorSpace = Quartz::EColorSpace::DeviceGray;
        else if (known.bitsPerPixel == 16)
            layout = {Quartz::EColorSpace::DeviceRGB, 5, 4102, 16};
        else if (known.bitsPerPixel == 32)
            layout = Quartz::GetARGBLayout(4);
        const Quartz::Ref<Quartz::Context> context = Quartz::Context::CreateBitmap(pixels.data(), 4, 4, layout);
        context->Translate(0, 4);
        context->Scale(1, -1);
        const std::unique_ptr<IDrawSurface> surface(CreateBitmapSurface(context));
        surface->SetPenColor(known.pen);
        surface->DrawPoint(C2DPoint(3, 0));
        surface->DrawPoint(C2DFloatPoint(1.5f, 1.5f));
        const std::size_t size = known.pixel.size();
        EXPECT_EQ(
            std::vector<std::uint8_t>(pixels.begin() + 3 * static_cast<long>(size), pixels.begin() + 4 * static_cast<long>(size)),
            known.pixel);
        const auto first = pixels.begin() + 16 + static_cast<long>(size);
        EXPECT_EQ(std::vector<std::uint8_t>(first, first + static_cast<long>(size)), known.blended);
    }
}

}
