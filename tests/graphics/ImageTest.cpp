#include <gtest/gtest.h>

#include "graphics/GraphicResourcesManager.h"
#include "graphics/ImageCatalog.h"
#include "graphics/ImageGraphics.h"
#include "graphics/ImageMask.h"
#include "graphics/MultiBitmapLinearDrawer.h"
#include "graphics/MultiFilmStripDrawer.h"
#include "graphics/PushableImageWidgetGraphics.h"
#include "graphics/Simple2DRegion.h"
#include "tests/graphics/ImageFiles.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

/// Every pixel tells where it comes from.
std::uint32_t GetNumber(int x, int y) {
    return 0xFF000000u + static_cast<std::uint32_t>(y * 256 + x);
}

std::unique_ptr<ISharedImage> MakePlain(int width, int height, std::uint32_t color) {
    return MakeImage(width, height, [=](int, int) { return color; });
}

constexpr std::uint32_t kFill = 0xFFFF0000;
constexpr std::uint32_t kBackground = 0xFF0000FF;

int CountRedraws(I2DGraphics& object, const std::function<void()>& change) {
    struct SCounter {
        void Count(const C2DRectangle&) { ++count; }
        int count = 0;
    } counter;
    Core::TArgCommand<SCounter, const C2DRectangle&> command(&counter, &SCounter::Count);
    object.GetRedrawEvent().AddListener(command);
    change();
    object.GetRedrawEvent().RemoveListener(&command);
    return counter.count;
}

}

TEST(ImageMask, BrightnessBecomesAlpha) {
    const auto image = MakeImage(3, 1, [](int x, int) { return x == 2 ? 0x80404040u : 0xFFC86432u; });
    const auto mask = MakeImage(2, 1, [](int x, int) { return x ? 0xFF000000u : 0xFFFF80FFu; }); // 191, 0, and nothing
    const std::unique_ptr<ISharedImage> combined(CombineImageWithMask(*image, *mask));
    SPicture shown(3, 1);
    shown.surface->DrawImage(*combined, {0, 0}, {0, 0}, {3, 1});
    EXPECT_EQ(shown.GetPixels(), (std::vector<std::uint32_t>{0xBF954A25, 0, 0}));
    EXPECT_EQ(CombineImageWithMask(CImage(), *mask), nullptr);

    const std::unique_ptr<ISharedBitmap> alpha(CreateMaskFromAlpha(*image));
    EXPECT_EQ(alpha->GetBitsPerPixel(), 8);
    EXPECT_EQ(GetPixelColor(*alpha, {0, 0}), CRGBColor(255, 255, 255));
    EXPECT_EQ(GetPixelColor(*alpha, {2, 0}), CRGBColor(128, 128, 128));
    EXPECT_EQ(GetPixelColor(*alpha, {3, 0}), CRGBColor());
    EXPECT_EQ(GetPixelAlpha(shown.bitmap, {0, 0}), 191 / 255.0f);
    EXPECT_EQ(GetPixelAlpha(shown.bitmap, {0, -1}), 1.0f);
    EXPECT_EQ(GetPixelAlpha(*alpha, {0, 0}), 1.0f);
}

TEST(ImageCatalog, IsHitWhereTheMaskIsBright) {
    CDIBBitmap mask({2, 1}, 1);
    static_cast<std::uint8_t*>(mask.GetBits())[0] = 50;
    static_cast<std::uint8_t*>(mask.GetBits())[1] = 51;
    CDynamicImageCatalog catalog(2);
    const auto image = MakePlain(10, 10, 0);
    catalog.SetImage(0, *image, &mask);
    catalog.SetAlphaImage(1, *image, nullptr, 100);
    EXPECT_FALSE(catalog.HitTest(0, {0, 0}));
    EXPECT_TRUE(catalog.HitTest(0, {1, 0}));
    EXPECT_FALSE(catalog.HitTest(0, {2, 0}));
    EXPECT_TRUE(catalog.HitTest(1, {9, 9}));
    EXPECT_FALSE(catalog.HitTest(1, {10, 9}));
    EXPECT_TRUE(catalog.HitTest(1, {10, 9}, 0.2f, {1, 0}));
    EXPECT_TRUE(catalog.IsSameImage(0, 1));
    EXPECT_FALSE(catalog.IsTransparent(0));
    EXPECT_TRUE(catalog.IsTransparent(1));

    catalog.SetCount(1);
    catalog.SetCount(3);
    SPicture picture(4, 4);
    for (const int index : {-1, 1, 2, 3}) {
        catalog.Draw(index, *picture.surface, {0, 0});
        EXPECT_FALSE(catalog.HitTest(index, {0, 0}));
        EXPECT_TRUE(catalog.IsTransparent(index));
        EXPECT_EQ(catalog.GetImageSize(index), C2DSize());
        EXPECT_FALSE(catalog.IsSameImage(0, index));
    }
    catalog.SetImage(3, *image, nullptr);
    EXPECT_EQ(image->GetRefCount(), 2);
}

TEST(ImageCatalog, DrawsPartsAndBlends) {
    CImageCatalog catalog(3);
    catalog.SetImage(0, *MakeImage(10, 10, GetNumber), nullptr);
    catalog.SetImage(1, *MakePlain(10, 10, 0xFFFFFFFF), nullptr);
    SPicture picture(20, 20);
    catalog.DrawPart(0, *picture.surface, {-5, 3, 9, 100}, {1, 2});
    EXPECT_EQ(picture(1, 2), GetNumber(0, 3));
    EXPECT_EQ(picture.CountInk(), 4 * 7);
    catalog.DrawPart(0, *picture.surface, {10, 0, 5, 5}, {0, 0});
    EXPECT_EQ(picture.CountInk(), 4 * 7);

    SPicture blended(2, 1);
    catalog.DrawBlended(1.25f, *blended.surface, {0, 0});
    EXPECT_EQ(blended(0, 0), 0xBFBFBFBFu);
    catalog.DrawBlended(3.0f, *blended.surface, {0, 0});
    catalog.DrawBlended(-0.5f, *blended.surface, {0, 0});
    EXPECT_EQ(blended(0, 0), 0xBFBFBFBFu);
}

TEST(ImageGraphics, RepeatsFromItsOrigin) {
    CImageGraphics graphics;
    EXPECT_TRUE(graphics.IsTransparent());
    graphics.SetImage(*MakeImage(10, 10, GetNumber), nullptr);
    graphics.SetSize({40, 40});
    graphics.SetDrawMode(EDrawMode::Repeat);
    SPicture picture(40, 40);
    const CSimple2DRegion region(C2DRectangle(15, 0, 10, 12));
    graphics.Draw(*picture.surface, &region);
    EXPECT_EQ(picture.CountInk(), 120);
    for (const C2DPoint point : {C2DPoint(15, 0), C2DPoint(19, 9), C2DPoint(20, 0), C2DPoint(24, 11)})
        EXPECT_EQ(picture(point.x, point.y), GetNumber(point.x % 10, point.y % 10));
    EXPECT_TRUE(graphics.HitTest({25, 3}));
}

TEST(ImageGraphics, StretchesOnceForEachSizeAndImage) {
    CImageGraphics graphics;
    graphics.SetImage(*MakePlain(2, 2, kFill), nullptr);
    graphics.FitSizeToImage();
    EXPECT_EQ(graphics.GetSize(), C2DSize(2, 2));
    EXPECT_EQ(CountRedraws(graphics, [&] { graphics.SetDrawMode(EDrawMode::Stretch); }), 1);
    EXPECT_EQ(CountRedraws(graphics, [&] { graphics.SetDrawMode(EDrawMode::Stretch); }), 0);
    for (const C2DSize size : {C2DSize(5, 7), C2DSize(9, 3), C2DSize(0, 3), C2DSize(4, 4)}) {
        graphics.SetSize(size);
        SPicture picture(10, 10);
        graphics.Draw(*picture.surface, nullptr);
        EXPECT_EQ(picture.Count([](std::uint32_t pixel) { return pixel == kFill; }), size.width * size.height);
    }
    graphics.SetImage(*MakePlain(2, 2, kBackground), nullptr);
    SPicture picture(10, 10);
    graphics.Draw(*picture.surface, nullptr);
    EXPECT_EQ(picture(3, 3), kBackground);
    EXPECT_TRUE(graphics.HitTest({100, 100}));
}

TEST(FilmStrip, ShowsOneFrame) {
    for (const bool vertical : {true, false}) {
        CMultiFilmStripDrawer drawer;
        drawer.GetCatalog().SetCount(3);
        const auto strip = vertical ? MakeImage(8, 80, GetNumber) : MakeImage(80, 8, GetNumber);
        drawer.GetCatalog().SetImage(0, *strip, nullptr);
        drawer.GetCatalog().SetImage(1, *strip, nullptr);
        drawer.SetVertical(vertical);
        drawer.SetFrameCount(10);
        drawer.FitSizeToImages();
        EXPECT_EQ(drawer.GetSize(), C2DSize(8, 8));
        drawer.SetFrame(3);
        SPicture picture(8, 8);
        const CSimple2DRegion region(C2DRectangle(2, 1, 2, 2));
        drawer.Draw(*picture.surface, &region);
        EXPECT_EQ(picture.CountInk(), 4);
        EXPECT_EQ(picture(2, 1), vertical ? GetNumber(2, 25) : GetNumber(26, 1));

        EXPECT_EQ(CountRedraws(drawer, [&] { drawer.SetImageIndex(1); }), 0); // the same picture
        EXPECT_EQ(CountRedraws(drawer, [&] { drawer.SetImageIndex(2); }), 1);

        drawer.SetFrameCount(0); // as skins may say
        drawer.FitSizeToImages();
        EXPECT_EQ(drawer.GetFrameCount(), 1);
    }
}

TEST(LinearDrawer, FillsUpToItsPosition) {
    using DataModel::GUIWidgets::CMultiBitmapLinearDrawer;
    const struct {
        float position;
        bool reversed;
        // Runs from the start of the axis, beginning with the background.
        std::vector<int> changes;
    } cases[] = {
        {0.5f, false, {0, 50}}, {0.0f, false, {}}, {1.0f, false, {0}}, {0.3f, false, {0, 34}},
        {0.5f, true, {50}},     {0.0f, true, {0}}, {1.0f, true, {}},
    };
    for (const bool horizontal : {true, false}) {
        for (const auto& known : cases) {
            SCOPED_TRACE(testing::Message() << known.position << (known.reversed ? " reversed" : "") << (horizontal ? " lying" : ""));
            CMultiBitmapLinearDrawer drawer;
            const C2DSize size = horizontal ? C2DSize(100, 2) : C2DSize(2, 100);
            drawer.GetFillCatalog().SetCount(1);
            drawer.GetBackgroundCatalog().SetCount(1);
            drawer.GetFillCatalog().SetImage(0, *MakePlain(size.width, size.height, kFill), nullptr);
            drawer.GetBackgroundCatalog().SetImage(0, *MakePlain(size.width, size.height, kBackground), nullptr);
            drawer.SetHorizontal(horizontal);
            drawer.SetMarginBefore(10);
            drawer.SetMarginAfter(10);
            drawer.SetPosition(known.position);
            drawer.SetReversed(known.reversed);
            drawer.FitSizeToImages();
            EXPECT_EQ(drawer.GetSize(), size);
            SPicture picture(size.width, size.height);
            drawer.Draw(*picture.surface, nullptr);
            std::vector<int> changes;
            std::uint32_t last = kBackground;
            for (int i = 0; i < 100; ++i) {
                const std::uint32_t pixel = horizontal ? picture(i, 1) : picture(1, 99 - i);
                if (pixel != last)
                    changes.push_back(i);
                last = pixel;
            }
            EXPECT_EQ(changes, known.changes);
        }
    }
}

TEST(PushableImage, FollowsTheState) {
    using namespace DataModel::GUIWidgets;
    CPushableWidgetState state(PushableWidget::Normal);
    CPushableImageWidgetGraphics graphics(state);
    graphics.SetImage(PushableWidget::Normal, *MakePlain(4, 4, kBackground), nullptr);
    graphics.SetAlphaImage(PushableWidget::Hover, *MakePlain(4, 3, kFill), nullptr, 255);
    graphics.FitSizeToImages();
    EXPECT_EQ(graphics.GetSize(), C2DSize(4, 4));
    EXPECT_FALSE(graphics.IsTransparent());
    EXPECT_EQ(CountRedraws(graphics, [&] { state.SetValue(PushableWidget::Hover); }), 1);
    EXPECT_EQ(CountRedraws(graphics, [&] { state.SetValue(PushableWidget::Hover); }), 0);
    SPicture picture(4, 4);
    graphics.Draw(*picture.surface, nullptr);
    EXPECT_EQ(picture(3, 2), kFill);
    EXPECT_FALSE(graphics.HitTest({0, 3}));
}

class GraphicResources : public testing::Test {
protected:
    using Image = std::unique_ptr<ISharedImage>;
    using Bitmap = std::unique_ptr<ISharedBitmap>;

    CImageFiles m_files;
    CGraphicResourcesManager m_resources;
    std::string m_opaque = m_files.WritePNG("opaque.png", {1, 1, PNG_COLOR_TYPE_GRAY, 8, {60}});
    std::string m_clear = m_files.WritePNG("clear.png", {1, 1, PNG_COLOR_TYPE_GRAY_ALPHA, 8, {60, 90}});
};

TEST_F(GraphicResources, EveryFileIsReadOnce) {
    bool hasAlpha = true;
    const Image first(m_resources.GetImage(m_opaque.c_str(), &hasAlpha));
    EXPECT_FALSE(hasAlpha);
    m_files.Write("opaque.png", "gone");
    Image second(m_resources.GetImage(m_opaque.c_str()));
    EXPECT_EQ(second->GetRefCount(), 3);
    m_resources.Purge(false);
    EXPECT_TRUE(Image(m_resources.GetImage(m_opaque.c_str())));
    m_resources.Purge(true);
    EXPECT_EQ(first->GetRefCount(), 2);
    EXPECT_FALSE(Image(m_resources.GetImage(m_opaque.c_str())));

    // A missing file is remembered until everything goes.
    m_files.WritePNG("opaque.png", {1, 1, PNG_COLOR_TYPE_GRAY, 8, {60}});
    m_resources.Purge(false);
    EXPECT_FALSE(Image(m_resources.GetImage(m_opaque.c_str())));
    m_resources.Purge(true);
    EXPECT_TRUE(Image(m_resources.GetImage(m_opaque.c_str())));
    m_resources.Purge(false);
    m_files.Write("opaque.png", "gone");
    EXPECT_FALSE(Image(m_resources.GetImage(m_opaque.c_str())));
    EXPECT_FALSE(Image(m_resources.GetImage(nullptr)));
}

TEST_F(GraphicResources, CombinesImagesWithMasks) {
    bool hasAlpha = false;
    const Image combined(m_resources.GetImage(m_opaque.c_str(), m_clear.c_str(), &hasAlpha));
    EXPECT_TRUE(hasAlpha);
    const Image again(m_resources.GetImage(m_opaque.c_str(), m_clear.c_str()));
    EXPECT_EQ(again->GetNativeImage(), combined->GetNativeImage());

    bool maskMissing = false;
    const Image plain(m_resources.GetImage(m_opaque.c_str()));
    const Image unmasked(m_resources.GetMaskedImage(m_opaque.c_str(), "/nowhere.png", &maskMissing, &hasAlpha));
    EXPECT_EQ(unmasked->GetNativeImage(), plain->GetNativeImage());
    EXPECT_TRUE(maskMissing);
    EXPECT_FALSE(hasAlpha);
    EXPECT_EQ(Image(m_resources.GetImage(m_opaque.c_str(), ""))->GetNativeImage(), plain->GetNativeImage());
    EXPECT_FALSE(Image(m_resources.GetImage("/nowhere.png", m_clear.c_str(), &hasAlpha)));
    EXPECT_TRUE(Image(CGraphicResourcesManager::LoadImage(m_opaque.c_str(), m_clear.c_str(), &hasAlpha)));
    EXPECT_TRUE(hasAlpha);
}

/// 160 frames of 256 pixels are nothing special for a knob, and more than the drawing library takes at once.
TEST(FilmStrip, MayBeVeryLong) {
    constexpr int kFrames = 160, kSide = 256;
    CImageFiles files;
    for (const bool vertical : {true, false}) {
        SCOPED_TRACE(vertical);
        const C2DSize size = vertical ? C2DSize(1, kFrames * kSide) : C2DSize(kFrames * kSide, 1);
        std::vector<unsigned char> frameNumbers(kFrames * kSide);
        for (std::size_t i = 0; i < frameNumbers.size(); ++i)
            frameNumbers[i] = static_cast<unsigned char>(i / kSide);
        const std::string path = files.WritePNG(vertical ? "tall.png" : "wide.png",
                                                {size.width, size.height, PNG_COLOR_TYPE_GRAY, 8, frameNumbers});

        CGraphicResourcesManager resources;
        const std::unique_ptr<ISharedImage> masked(resources.GetImage(path.c_str(), path.c_str()));
        ASSERT_TRUE(masked);
        CMultiFilmStripDrawer drawer;
        drawer.GetCatalog().SetCount(1);
        drawer.GetCatalog().SetImage(0, *masked, std::unique_ptr<ISharedBitmap>(resources.GetMaskBitmap(path.c_str())).get());
        drawer.SetVertical(vertical);
        drawer.SetFrameCount(kFrames);
        drawer.FitSizeToImages();
        for (const int frame : {1, 79, 80, 125, 159}) {
            drawer.SetFrame(frame);
            SPicture picture(1, 1);
            drawer.Draw(*picture.surface, nullptr);
            EXPECT_EQ(picture(0, 0),
                      static_cast<std::uint32_t>(frame) << 24 | static_cast<std::uint32_t>(frame * frame / 255) * 0x010101);
            EXPECT_EQ(drawer.HitTest({0, 0}), frame > 50);
        }

        // Nor is a skin's count of frames a reason to lose the place.
        drawer.SetFrameCount(kFrames * 1000000);
        drawer.SetFrame(159 * 1000000);
        EXPECT_TRUE(drawer.HitTest({0, 0}));
    }
}

TEST_F(GraphicResources, MakesHitMasks) {
    const Bitmap mask(m_resources.GetMaskBitmap(m_opaque.c_str()));
    EXPECT_EQ(GetPixelColor(*mask, {0, 0}), CRGBColor(60, 60, 60));
    EXPECT_EQ(Bitmap(m_resources.GetMaskBitmap(m_opaque.c_str()))->GetBits(), mask->GetBits());
    const Bitmap alpha(m_resources.GetAlphaMaskBitmap(m_clear.c_str()));
    EXPECT_EQ(GetPixelColor(*alpha, {0, 0}), CRGBColor(90, 90, 90));
    EXPECT_FALSE(Bitmap(m_resources.GetAlphaMaskBitmap(m_opaque.c_str())));
    EXPECT_FALSE(Bitmap(m_resources.GetMaskBitmap("/nowhere.png")));
    m_resources.Purge(false);
    EXPECT_EQ(Bitmap(m_resources.GetMaskBitmap(m_opaque.c_str()))->GetBits(), mask->GetBits());
}

}
