#include "graphics/DrawSurface.h"

#include <gtest/gtest.h>

#include "graphics/FontManager.h"
#include "graphics/TextFormat.h"
#include "platform/quartz/Layer.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

/// A surface on the screen, whose coordinates start at the top left corner of a window.
struct SScreen {
    SScreen(int width, int height) : context(Quartz::Context::CreateWindow(width, height)), surface(context) {
        context->SetTextMatrix({1, 0, 0, -1, 0, 0});
        context->Translate(0, height);
        context->Scale(1, -1);
    }
    std::uint32_t operator()(int x, int y) const {
        return static_cast<const std::uint32_t*>(context->GetPixels())[y * context->GetWidth() + x];
    }
    /// The smallest rectangle around everything drawn.
    C2DRectangle GetInk() const {
        C2DRectangle ink;
        for (int y = 0; y < context->GetHeight(); ++y)
            for (int x = 0; x < context->GetWidth(); ++x)
                if ((*this)(x, y) != 0)
                    ink = ink.IsEmpty() ? C2DRectangle(x, y, 1, 1) : (ink |= C2DRectangle(x, y, 1, 1));
        return ink;
    }

    Quartz::Ref<Quartz::Context> context;
    CDrawSurface surface;
};

CFont MakeFont(int height, float escapement = 0) {
    CFontDescription description;
    description.SetName("DejaVu Sans");
    description.SetHeight(height);
    description.SetEscapement(escapement);
    return CFont(description);
}

std::uint32_t GetNumber(int x, int y) {
    return 0xFF000000u + static_cast<std::uint32_t>(y * 256 + x + 1);
}

}

TEST(DrawSurface, FillsWholePixelsAndDrawsLinesThroughCentres) {
    SScreen screen(10, 10);
    screen.surface.SetFillColor({10, 20, 30});
    screen.surface.FillRectangle({2, 3, 4, 1});
    EXPECT_EQ(screen.GetInk(), C2DRectangle(2, 3, 4, 1));
    EXPECT_EQ(screen(2, 3), 0xFF0A141Eu);

    screen.surface.SetPenColor({255, 255, 255});
    screen.surface.DrawRectangle({0, 5, 5, 5});
    EXPECT_EQ(screen(2, 5), 0xFFFFFFFFu);
    EXPECT_EQ(screen(4, 7), 0xFFFFFFFFu);
    EXPECT_EQ(screen(2, 7), 0u);
    EXPECT_EQ(screen(5, 7), 0u);
}

TEST(DrawSurface, PicturesKeepTheirPlaceAndDirection) {
    const auto image = MakeImage(8, 6, GetNumber);
    SScreen screen(10, 10);
    screen.surface.DrawImage(*image, {2, 1}, {5, 4}, {3, 2});
    EXPECT_EQ(screen.GetInk(), C2DRectangle(5, 4, 3, 2));
    EXPECT_EQ(screen(5, 4), GetNumber(2, 1));
    EXPECT_EQ(screen(7, 5), GetNumber(4, 2));

    // What lies outside of the image is empty and moves nothing.
    SScreen outside(10, 10);
    outside.surface.DrawImage(*image, {-2, -1}, {1, 1}, {4, 3});
    EXPECT_EQ(outside.GetInk(), C2DRectangle(3, 2, 2, 2));
    EXPECT_EQ(outside(3, 2), GetNumber(0, 0));
    outside.surface.DrawImage(*image, {8, 0}, {0, 0}, {4, 4});
    outside.surface.DrawImage(CImage(), {0, 0}, {0, 0}, {4, 4});
    EXPECT_EQ(outside(0, 0), 0u);

    SScreen twice(20, 20);
    twice.surface.StretchImage(*MakeImage(2, 1, [](int x, int) { return x ? 0xFFFFFFFF : 0xFF000000; }), C2DRectangle(0, 0, 2, 1),
                               C2DRectangle(4, 4, 12, 8));
    EXPECT_EQ(twice.GetInk(), C2DRectangle(4, 4, 12, 8));
    EXPECT_EQ(twice(4, 11), 0xFF000000u);
    EXPECT_EQ(twice(15, 4), 0xFFFFFFFFu);
}

TEST(DrawSurface, AlphaEndsWithItsPicture) {
    const auto white = MakeImage(2, 2, [](int, int) { return 0xFFFFFFFF; });
    SPicture bitmap(2, 2);
    bitmap.surface->SetFillColor({255, 255, 255});
    bitmap.surface->FillRectangle({0, 0, 2, 2});
    const Quartz::Ref<Quartz::Layer> layer = Quartz::Layer::Create(2, 2);
    layer->GetContext().SetFillColor({1, 1, 1});
    layer->GetContext().FillRectangle({0, 0, 2, 2});

    SScreen screen(10, 2);
    screen.surface.DrawImageAlpha(*white, {0, 0}, {0, 0}, {2, 2}, 128);
    screen.surface.DrawBitmapAlpha(bitmap.bitmap, {0, 0}, {2, 0}, {2, 2}, 128);
    screen.surface.DrawLayerAlpha(*layer, {4, 0}, 128);
    screen.surface.DrawBitmap(bitmap.bitmap, {0, 0}, {6, 0}, {2, 2});
    screen.surface.DrawLayer(*layer, {8, 0});
    for (int x = 0; x < 10; ++x)
        EXPECT_EQ(screen(x, 1), x < 6 ? 0x80808080u : 0xFFFFFFFFu) << x;
}

TEST(DrawSurface, TextKeepsToItsRectangle) {
    const struct {
        float escapement;
        int vertical;
        int horizontal;
        // Which borders of the rectangle the ink touches, give or take the room around letters.
        bool left, top, right, bottom;
    } cases[] = {
        {0, 0, 0, true, true, false, false},   {0, 2, 2, false, false, true, true},   {0, 1, 1, false, false, false, false},
        {90, 0, 0, true, false, false, true},  {90, 2, 2, false, true, true, false},  {180, 0, 0, false, false, true, true},
        {270, 0, 0, false, true, true, false}, {-90, 2, 2, true, false, false, true},
    };
    const C2DRectangle area(20, 10, 100, 80);
    for (const auto& known : cases) {
        SCOPED_TRACE(testing::Message() << known.escapement << " degrees, " << known.vertical << known.horizontal);
        SScreen screen(140, 110);
        screen.surface.SetFont(MakeFont(16, known.escapement));
        screen.surface.DrawText("Ratio", area, {CTextFormat::kSingleLine, known.vertical, known.horizontal});
        const C2DRectangle ink = screen.GetInk();
        EXPECT_GT(ink.size.width, 5);
        EXPECT_EQ(ink.position.x - area.position.x <= 4, known.left);
        EXPECT_EQ(ink.position.y - area.position.y <= 4, known.top);
        EXPECT_EQ(area.GetRight() - ink.GetRight() <= 4, known.right);
        EXPECT_EQ(area.GetBottom() - ink.GetBottom() <= 4, known.bottom);
        EXPECT_EQ(area.Intersection(ink), ink);
    }
}

TEST(DrawSurface, TextIsMeasuredAsItIsDrawn) {
    SScreen screen(100, 40);
    EXPECT_EQ(screen.surface.GetTextSize("Ratio"), C2DSize()); // no font yet
    screen.surface.DrawText("Ratio", C2DPoint(0, 0));
    EXPECT_TRUE(screen.GetInk().IsEmpty());

    screen.surface.SetFont(MakeFont(16));
    const C2DSize size = screen.surface.GetTextSize("Ratio");
    EXPECT_EQ(size, C2DSize(31, 14));
    EXPECT_EQ(screen.surface.GetTextSize("Ratio\nRatio", {0, 1, 1}, 0), C2DSize(31, 28));
    EXPECT_EQ(screen.surface.GetTextSize(nullptr), C2DSize());
    EXPECT_EQ(screen.surface.GetTextSize("\xC3"), C2DSize());

    // Without transparency the box is filled first.
    screen.surface.SetTransparentBackground(false);
    screen.surface.SetFillColor({0, 0, 255});
    screen.surface.DrawText("Ratio", C2DPoint(7, 5));
    EXPECT_EQ(screen.GetInk(), C2DRectangle({7, 5}, size));
    screen.surface.DrawText("Ratio", C2DRectangle(50, 0, 50, 40), {});
    EXPECT_EQ(screen(99, 39), 0xFF0000FFu);

    screen.surface.SetFont(MakeFont(16, 90));
    EXPECT_EQ(screen.surface.GetTextSize("Ratio"), C2DSize(size.height, size.width));
    EXPECT_EQ(screen.surface.GetUnrotatedTextSize("Ratio"), size);
}

TEST(DrawSurface, TextHasThePenColourOfItsState) {
    SScreen screen(60, 20);
    CFont font = MakeFont(20);
    font.SetQuality(3);
    screen.surface.SetFont(font);
    screen.surface.SetPenColor({255, 0, 0});
    screen.surface.SaveState();
    screen.surface.SetPenColor({0, 255, 0});
    screen.surface.RestoreState();
    screen.surface.RestoreState();
    screen.surface.DrawText("Hill", C2DPoint(0, 0));
    // This quality has no pixels of other colours.
    for (int i = 0; i < 1200; ++i)
        EXPECT_TRUE(screen(i % 60, i / 60) == 0 || screen(i % 60, i / 60) == 0xFFFF0000u);
    EXPECT_FALSE(screen.GetInk().IsEmpty());
}

}
