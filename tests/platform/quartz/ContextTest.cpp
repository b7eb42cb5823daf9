#include "platform/quartz/Context.h"

#include <gtest/gtest.h>

#include <atomic>
#include <cmath>
#include <cstring>
#include <string>
#include <thread>
#include <vector>

#include "platform/quartz/Image.h"
#include "platform/quartz/Layer.h"
#include "platform/quartz/TextLine.h"
#include "tests/platform/quartz/FixedFonts.h"

namespace Quartz {

namespace {

constexpr Color kRed{1, 0, 0};
constexpr Color kWhite{1, 1, 1};

/// A small picture that counts from its top left corner.
struct Picture {
    explicit Picture(int width, int height) : context(Context::CreateWindow(width, height)) {
        context->SetTextMatrix({1, 0, 0, -1, 0, 0});
        context->Translate(0, height);
        context->Scale(1, -1);
    }
    std::uint32_t operator()(int x, int y) const {
        return static_cast<const std::uint32_t*>(context->GetPixels())[y * context->GetWidth() + x];
    }
    int CountInk() const {
        int count = 0;
        for (int i = 0; i < context->GetWidth() * context->GetHeight(); ++i)
            count += (*this)(i % context->GetWidth(), i / context->GetWidth()) != 0;
        return count;
    }

    Ref<Context> context;
};

std::vector<std::uint32_t> GetPixels(const Picture& picture) {
    const auto* pixels = static_cast<const std::uint32_t*>(picture.context->GetPixels());
    return {pixels, pixels + picture.context->GetWidth() * picture.context->GetHeight()};
}

}

TEST(Context, WritesEveryLayoutAndKeepsWhatOthersWroteThere) {
    const struct {
        PixelLayout layout;
        int bits;
        std::vector<std::uint8_t> color; // (200, 100, 48)
        std::vector<std::uint8_t> foreign;
        std::uint32_t shown;
    } cases[] = {
        {{EColorSpace::DeviceGray, 8, 0, 4}, 8, {(200 + 200 + 48) / 4}, {77}, 0xFF707070},
        {{EColorSpace::DeviceRGB, 5, 4102, 8}, 16, {0x86, 0x65}, {0x39, 0x30}, 0xFFCE6331},
        {{EColorSpace::DeviceRGB, 8, 0, 12}, 24, {48, 100, 200}, {1, 2, 3}, 0xFFC86430},
        {{EColorSpace::DeviceRGB, 8, 8194, 12}, 32, {48, 100, 200, 255}, {1, 2, 3, 4}, 0xFFC86430},
    };
    for (const auto& known : cases) {
        SCOPED_TRACE(known.bits);
        std::vector<std::uint8_t> pixels(known.layout.bytesPerRow * 2);
        const Ref<Context> context = Context::CreateBitmap(pixels.data(), 3, 2, known.layout);
        ASSERT_TRUE(context);
        EXPECT_EQ(context->GetBitsPerPixel(), known.bits);
        const std::size_t size = known.color.size();
        std::copy(known.foreign.begin(), known.foreign.end(), pixels.begin());
        context->SetFillColor({200 / 255.0, 100 / 255.0, 48 / 255.0});
        context->FillRectangle({1, 0, 1, 1}); // the lower row, since y grows upwards

        std::vector<std::uint8_t> expected(pixels.size());
        std::copy(known.foreign.begin(), known.foreign.end(), expected.begin());
        std::copy(known.color.begin(), known.color.end(), expected.begin() + static_cast<long>(known.layout.bytesPerRow + size));
        EXPECT_EQ(pixels, expected);

        // And as an image: the same colours come out again.
        Picture copy(3, 2);
        copy.context->DrawImage(*Image::Create(3, 2, known.layout, pixels.data()), {0, 0, 3, 2});
        EXPECT_EQ(copy(1, 0), known.shown);
    }
}

TEST(Context, RefusesSizesAndLayoutsThatItCannotHold) {
    std::uint32_t pixels[4] = {};
    EXPECT_FALSE(Context::CreateBitmap(pixels, 0, 1, GetARGBLayout(1)));
    EXPECT_FALSE(Context::CreateBitmap(pixels, 2, -1, GetARGBLayout(2)));
    EXPECT_FALSE(Context::CreateBitmap(pixels, 3, 1, GetARGBLayout(2)));
    EXPECT_FALSE(Context::CreateBitmap(pixels, 1, 1, {EColorSpace::DeviceRGB, 16, 0, 8}));
    EXPECT_FALSE(Context::CreateBitmap(nullptr, 1, 1, GetARGBLayout(1)));
    EXPECT_FALSE(Context::CreateWindow(40000, 2));
}

TEST(Context, StateIsKeptAndClipsCutFurther) {
    Picture picture(8, 8);
    Context& context = *picture.context;
    context.SetFillColor(kRed);
    context.SaveState();
    context.Translate(2, 1);
    context.ClipToRectangle({0, 0, 4, 4});
    context.ClipToRectangle({2, 2, 9, 9});
    EXPECT_EQ(context.GetClipBounds(), (Rectangle{2, 2, 2, 2}));
    context.SetAlpha(0.5);
    context.SetFillColor(kWhite);
    context.FillRectangle({-100, -100, 1e12, 1e12});
    context.RestoreState();
    EXPECT_EQ(picture.CountInk(), 4);
    EXPECT_EQ(picture(4, 3), 0x80808080u);

    context.FillRectangle({0, 0, 1, 1});
    EXPECT_EQ(picture(0, 0), 0xFFFF0000u);
    context.RestoreState(); // without a SaveState
    context.Scale(0, 1);    // nothing can be seen from here on
    context.FillRectangle({0, 0, 8, 8});
    EXPECT_EQ(picture.CountInk(), 5);
}

TEST(Context, TransformationCountsFromTheBottomLeft) {
    Picture picture(4, 10);
    EXPECT_EQ(picture.context->GetTransform(), (Transform{1, 0, 0, -1, 0, 10}));
    picture.context->Translate(1, 2);
    EXPECT_EQ(picture.context->GetTransform(), (Transform{1, 0, 0, -1, 1, 8}));
    picture.context->SetFillColor(kRed);
    picture.context->FillRectangle({0, 0, 1, 1});
    EXPECT_EQ(picture(1, 2), 0xFFFF0000u);
}

TEST(Context, LinesFromFarAwayStayWhereTheyAre) {
    const auto draw = [](Point from, Point to) {
        Picture picture(40, 40);
        picture.context->SetStrokeColor(kWhite);
        picture.context->StrokeSegment(from, to);
        return GetPixels(picture);
    };
    EXPECT_EQ(draw({-3e9, 20.5}, {3e9, 20.5}), draw({-10, 20.5}, {50, 20.5}));
    EXPECT_EQ(draw({-1e9, -1e9}, {1e9, 1e9}), draw({-100, -100}, {100, 100}));
    EXPECT_EQ(draw({-1e9, 60}, {1e9, 60}), GetPixels(Picture(40, 40)));
    EXPECT_EQ(draw({NAN, 0}, {10, 10}), GetPixels(Picture(40, 40)));
}

TEST(Context, ImagesStandUprightInOriginalCoordinatesOnly) {
    std::uint32_t pixels[2] = {0xFF0000FF, 0xFF00FF00}; // blue above green
    const Ref<Image> image = Image::Create(1, 2, GetARGBLayout(1), pixels);

    Picture turned(1, 2);
    turned.context->DrawImage(*image, {0, 0, 1, 2});
    EXPECT_EQ(turned(0, 0), pixels[1]);

    const Ref<Context> original = Context::CreateWindow(1, 2);
    original->DrawImage(*image, {0, 0, 1, 2});
    EXPECT_EQ(std::memcmp(original->GetPixels(), pixels, sizeof pixels), 0);
}

TEST(Context, GoesOnAfterImagesThatCannotBeSeen) {
    std::vector<std::uint32_t> pixels(40000 * 3, 0xFF00FF00);
    const Ref<Image> image = Image::Create(3, 40000, GetARGBLayout(3), pixels.data());
    for (const Rectangle& place : {Rectangle{1e8, 0, 1e6, 32767}, {10, -2e9, 64, 1e6}, {0, 3, 32767, 1}}) {
        Picture picture(20, 20);
        picture.context->DrawImage(*image, place);
        picture.context->SetFillColor(kRed);
        picture.context->FillRectangle({0, 0, 20, 20});
        EXPECT_EQ(picture(0, 0), 0xFFFF0000u) << place.x << ", " << place.y;
    }
}

TEST(Context, ScalingKeepsBordersSolid) {
    std::vector<std::uint32_t> pixels(9, 0xFFFFFFFF);
    const Ref<Image> image = Image::Create(3, 3, GetARGBLayout(3), pixels.data());
    Picture picture(50, 20);
    picture.context->DrawImage(*image, {0, 0, 50, 20});
    EXPECT_EQ(GetPixels(picture), std::vector<std::uint32_t>(1000, 0xFFFFFFFF));
}

TEST(Context, TransparencyLayerIsPutDownAsOnePicture) {
    Picture picture(4, 1);
    Context& context = *picture.context;
    context.SetAlpha(0.5);
    context.BeginTransparencyLayer();
    context.SetFillColor(kRed);
    context.FillRectangle({0, 0, 3, 1});
    context.SaveState(); // left open
    context.SetFillColor(kWhite);
    context.FillRectangle({1, 0, 3, 1});
    context.EndTransparencyLayer();
    EXPECT_EQ(GetPixels(picture), (std::vector<std::uint32_t>{0x80800000, 0x80808080, 0x80808080, 0x80808080}));
    context.EndTransparencyLayer();
}

TEST(Image, KeepsItsPixelsUntilTheLastPartIsGone) {
    int released = 0;
    std::uint32_t pixels[6] = {1, 2, 3, 4, 5, 6};
    Ref<Image> image = Image::Create(
        3, 2, GetARGBLayout(3), pixels, [](void* info, void*) { ++*static_cast<int*>(info); }, &released);
    EXPECT_FALSE(image->CreateSubImage(1, 0, 3, 1));
    EXPECT_FALSE(image->CreateSubImage(-1, 0, 1, 1));
    EXPECT_FALSE(image->CreateSubImage(2147483647, 0, 2, 1));
    Ref<Image> part = image->CreateSubImage(1, 1, 2, 1);
    image = nullptr;
    EXPECT_EQ(released, 0);

    pixels[4] = 0xFF112233; // shows, since the pixels are shared
    const Ref<Context> context = Context::CreateWindow(2, 1);
    context->DrawImage(*part, {0, 0, 2, 1});
    EXPECT_EQ(static_cast<const std::uint32_t*>(context->GetPixels())[0], 0xFF112233u);
    part = nullptr;
    EXPECT_EQ(released, 1);
}

TEST(Text, IsMeasuredAndDrawnTheSameEverywhere) {
    const Ref<Font> font = Font::Create("DejaVu Sans", 12);
    const Ref<TextLine> line = TextLine::Create("Threshold", *font, kWhite);
    EXPECT_NEAR(line->GetWidth(), 59.14, 0.02);
    EXPECT_NEAR(line->GetAscent(), 11.14, 0.02);
    EXPECT_NEAR(line->GetDescent(), 2.83, 0.02);

    // A fraction of a pixel doesn't change the picture, and letters far to the right aren't lost.
    const auto draw = [&](double x, double y) {
        Picture picture(64, 16);
        picture.context->DrawText(*line, {x, y});
        return GetPixels(picture);
    };
    EXPECT_EQ(draw(2, 12), draw(2.4, 11.6));
    EXPECT_NE(draw(2, 12), draw(3, 12));
    const Ref<TextLine> longLine = TextLine::Create(std::string(200, 'i').c_str(), *font, kWhite);
    Picture end(20, 16);
    end.context->DrawText(*longLine, {19 - longLine->GetWidth(), 12});
    EXPECT_GT(end.CountInk(), 50);
}

TEST(Text, LineIsLaidOutOnce) {
    const Ref<Font> font = Font::Create("DejaVu Sans", 11);
    const long before = TextLine::GetLayoutCount();
    TextLine::Create("Only once", *font);
    TextLine::Create("Only once", *Font::Create("DejaVu Sans", 11), kRed, true);
    EXPECT_EQ(TextLine::GetLayoutCount(), before + 1);
    TextLine::Create("Only once", *font->CopyWithTraits(11, kFontBold));
    EXPECT_EQ(TextLine::GetLayoutCount(), before + 2);
}

TEST(Text, OddSizesSpoilNothing) {
    const Ref<Font> font = Font::Create("DejaVu Sans", 12);
    for (const double size : {0.0, 0.001, 1e5, 1e9}) {
        SCOPED_TRACE(size);
        Picture odd(20, 20);
        if (const Ref<TextLine> line = TextLine::Create("Odd", *Font::Create("", size), kWhite))
            odd.context->DrawText(*line, {1, 15});
        const std::string text = "After " + std::to_string(size);
        const Ref<TextLine> line = TextLine::Create(text.c_str(), *font, kWhite);
        EXPECT_GT(line->GetWidth(), 40);
        Picture picture(60, 16);
        picture.context->DrawText(*line, {2, 12});
        EXPECT_GT(picture.CountInk(), 100);
    }
}

TEST(Text, IsWorkedOutOnAnyThread) {
    // Labels are measured beside the thread that paints.
    std::vector<std::thread> threads;
    std::atomic<int> wrong = 0;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&wrong, i] {
            const Ref<Font> font = Font::Create(i % 2 ? "DejaVu Sans" : "DejaVu Serif", 12);
            for (int j = 0; j < 200; ++j) {
                Picture picture(60, 16);
                picture.context->DrawText(*TextLine::Create(std::to_string(j % 50 + 1000).c_str(), *font, kWhite), {2, 12});
                wrong += picture.CountInk() < 50;
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(wrong, 0);
}

TEST(Text, RefusesWhatIsNoText) {
    const Ref<Font> font = Font::Create("No such font", 12);
    EXPECT_EQ(font->GetFamilyName(), "DejaVu Sans");
    EXPECT_FALSE(TextLine::Create("half a letter \xC3", *font));
    EXPECT_FALSE(TextLine::Create(nullptr, *font));
    EXPECT_FALSE(Font::Create("\xFF", 12));
    EXPECT_FALSE(Font::Create("DejaVu Sans", -1));
    EXPECT_TRUE(Font::Create("DejaVu Sans", 0));
    EXPECT_EQ(TextLine::Create("a\nb", *font)->GetWidth(), TextLine::Create("a b", *font)->GetWidth());
}

}
