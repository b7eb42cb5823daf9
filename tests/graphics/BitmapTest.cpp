#include "graphics/Bitmap.h"

#include <gtest/gtest.h>

#include "graphics/BitmapSurface.h"
#include "graphics/NativeBitmap.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

TEST(Bitmap, LayoutFollowsTheDepth) {
    const struct {
        int asked;
        int reported;
        std::size_t bytesPerRow;
        CRGBColor readBack; // after setting (200, 100, 50)
    } cases[] = {{1, 8, 4, {112, 112, 112}},
                 {8, 8, 4, {112, 112, 112}},
                 {16, 16, 8, {25, 12, 6}},
                 {24, 32, 12, {200, 100, 50}},
                 {32, 32, 12, {200, 100, 50}}};
    for (const auto& known : cases) {
        SCOPED_TRACE(known.asked);
        CDIBBitmap bitmap({3, 2}, known.asked);
        EXPECT_EQ(bitmap.GetBitsPerPixel(), known.reported);
        EXPECT_EQ(bitmap.GetSize(), Core::C2DSize(3, 2));
        EXPECT_EQ(bitmap.GetNativeBitmap()->GetBytesPerRow(), known.bytesPerRow);
        const std::unique_ptr<IRGBPixelAccess> pixels(bitmap.CreatePixelAccess());
        EXPECT_EQ(pixels->GetPixel({2, 1}), CRGBColor());
        pixels->SetPixel({2, 1}, {200, 100, 50});
        EXPECT_EQ(pixels->GetPixel({2, 1}), known.readBack);
        EXPECT_EQ(pixels->GetPixel({1, 1}), CRGBColor());

        // The platform draws into the same pixels, the first row being the top one.
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        surface->SetFillColor({200, 100, 50});
        surface->FillRectangle({0, 0, 1, 1});
        EXPECT_EQ(pixels->GetPixel({0, 0}), known.readBack);
        EXPECT_EQ(pixels->GetPixel({2, 1}), known.readBack);
        bitmap.Clear();
        EXPECT_EQ(pixels->GetPixel({0, 0}), CRGBColor());
    }
}

TEST(Bitmap, WithoutPixelsEverythingIsNone) {
    for (const Core::C2DSize size :
         {Core::C2DSize(0, 5), Core::C2DSize(5, -1), Core::C2DSize(32000, 32000), Core::C2DSize(2147483647, 2)}) {
        CDIBBitmap bitmap(size, 32);
        EXPECT_EQ(bitmap.GetSize(), Core::C2DSize());
        EXPECT_EQ(bitmap.GetBits(), nullptr);
        EXPECT_EQ(bitmap.CreateDrawSurface(), nullptr);
        EXPECT_EQ(bitmap.CreatePixelAccess(), nullptr);
        bitmap.Clear();
        EXPECT_EQ(std::unique_ptr<ISharedImage>(bitmap.CreateImage())->GetSize(), Core::C2DSize());
        EXPECT_EQ(bitmap.GetShareCount(), 1);
    }
    EXPECT_FALSE(CreateBitmapContext({4, 4}, 12));
}

TEST(Bitmap, LastUserOfThePixelsFreesThem) {
    auto bitmap = std::make_unique<CDIBBitmap>(Core::C2DSize(2, 2), 32);
    const std::unique_ptr<ISharedBitmap> share(bitmap->Share());
    const std::unique_ptr<ISharedImage> image(bitmap->CreateImage());
    EXPECT_EQ(share->GetShareCount(), 3);
    static_cast<std::uint32_t*>(bitmap->GetBits())[0] = 0xFF112233;
    bitmap.reset();
    EXPECT_EQ(share->GetShareCount(), 2);
    EXPECT_EQ(static_cast<const std::uint32_t*>(share->GetBits())[0], 0xFF112233u);

    SPicture shown(2, 2);
    static_cast<std::uint32_t*>(share->GetBits())[0] = 0xFF445566;
    shown.surface->DrawImage(*image, {0, 0}, {0, 0}, {2, 2});
    EXPECT_EQ(shown(0, 0), 0xFF445566u);
}

TEST(Bitmap, ResizingGivesNewPixelsOfTheSameKind) {
    CDIBBitmap bitmap({4, 4}, 8);
    std::unique_ptr<ISharedBitmap> share(bitmap.Share());
    ResizeBitmap(bitmap, {6, 5});
    EXPECT_EQ(bitmap.GetSize(), Core::C2DSize(6, 5));
    EXPECT_EQ(bitmap.GetBitsPerPixel(), 8);
    EXPECT_EQ(share->GetSize(), Core::C2DSize(4, 4));
    ResizeBitmap(bitmap, {6, 5});
    EXPECT_EQ(bitmap.GetBits(), nullptr);
    ResizeBitmap(bitmap, {3, 3});
    EXPECT_EQ(bitmap.GetBitsPerPixel(), 8);
}

TEST(Bitmap, AdapterGivesTheContextBack) {
    std::vector<std::uint32_t> pixels(4);
    const Quartz::Ref<Quartz::Context> context = Quartz::Context::CreateBitmap(pixels.data(), 2, 2, Quartz::GetARGBLayout(2));
    {
        CBitmapAdapter adapter(context);
        EXPECT_EQ(adapter.GetBits(), pixels.data());
        EXPECT_EQ(adapter.Detach(), context);
        EXPECT_EQ(adapter.GetBits(), nullptr);
    }
    {
        CBitmapAdapter adapter(context);
        adapter.Disown();
    }
    EXPECT_EQ(context->GetReferenceCount(), 1);
}

TEST(Image, HandlesShareOnePicture) {
    std::unique_ptr<ISharedImage> image = MakeImage(3, 2, [](int, int) { return 0xFFFFFFFF; });
    std::unique_ptr<ISharedImage> share(image->Share());
    EXPECT_EQ(image->GetRefCount(), 2);
    EXPECT_EQ(share->GetNativeImage(), image->GetNativeImage());
    image.reset();
    EXPECT_EQ(share->GetRefCount(), 1);
    EXPECT_EQ(share->GetSize(), Core::C2DSize(3, 2));

    const CImage empty;
    EXPECT_EQ(empty.GetSize(), Core::C2DSize());
    EXPECT_EQ(empty.GetBitsPerPixel(), 0);
}

TEST(Surface, IsMadeForWhatTheContextIs) {
    const Quartz::Ref<Quartz::Context> window = Quartz::Context::CreateWindow(4, 4);
    std::unique_ptr<IAdaptedDrawSurface> surface(CreateDrawSurface(window));
    EXPECT_EQ(surface->GetBitmap(), nullptr);
    EXPECT_EQ(surface->DetachContext(), window);
    surface->FillRectangle({0, 0, 4, 4});
    surface->SaveState();
    surface->RestoreState();
    surface.reset();
    EXPECT_EQ(window->GetReferenceCount(), 1);
    EXPECT_EQ(CreateDrawSurface(nullptr), nullptr);
    EXPECT_EQ(CreateBitmapSurface(window), nullptr);

    CDIBBitmap bitmap({4, 4}, 32);
    surface.reset(CreateDrawSurface(bitmap.GetNativeBitmap()));
    EXPECT_EQ(surface->GetBitmap()->GetBits(), bitmap.GetBits());
    surface->DetachContext();
    surface->DrawPoint(Core::C2DPoint(1, 1));
    surface.reset();
    EXPECT_EQ(static_cast<const std::uint32_t*>(bitmap.GetBits())[5], 0u);
}

}
