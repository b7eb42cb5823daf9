#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "datamodel/CaptureText.h"
#include "graphics/2DRectangleGraphics.h"
#include "graphics/ColorDrawer.h"
#include "graphics/FontManager.h"
#include "graphics/HSVGradient.h"
#include "graphics/ImageFile.h"
#include "graphics/ImageGraphics.h"
#include "graphics/ImageMask.h"
#include "graphics/MultiBitmapLinearDrawer.h"
#include "graphics/MultiFilmStripDrawer.h"
#include "graphics/Simple2DRegion.h"
#include "graphics/TextDrawer.h"
#include "platform/quartz/ImageFile.h"
#include "tests/graphics/Pictures.h"

namespace Nexel::Graphics {

namespace {

using Core::C2DFloatPoint;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

std::uint32_t Premultiply(double alpha, double gray) {
    const auto channel = [&](double value) { return static_cast<std::uint32_t>(std::clamp(value, 0.0, 1.0) * 255 + 0.5); };
    return channel(alpha) << 24 | channel(alpha * gray) * 0x010101u;
}

/// A knob turned further in every frame.
std::unique_ptr<ISharedImage> MakeKnob(int size, int frames) {
    return MakeImage(size, size * frames, [=](int x, int y) {
        const double turn = (0.75 + 1.5 * (y / size) / (frames - 1)) * M_PI;
        const double dx = x + 0.5 - size / 2.0;
        const double dy = y % size + 0.5 - size / 2.0;
        const double radius = std::hypot(dx, dy);
        const double along = dx * std::cos(turn) + dy * std::sin(turn);
        const double across = std::fabs(dx * std::sin(turn) - dy * std::cos(turn));
        const double edge = std::clamp(size / 2.0 - 1 - radius, 0.0, 1.0);
        const double mark = along > size / 5.0 && radius < size / 2.0 - 4 ? std::clamp(2 - across, 0.0, 1.0) : 0;
        return Premultiply(edge, std::max(mark, 0.42 - 0.25 * dy / size - 0.1 * radius / size));
    });
}

void DrawAt(IDrawSurface& surface, I2DGraphics& object, const C2DPoint& position) {
    surface.SaveState();
    surface.Translate(Core::C2DVector(position));
    surface.ClipToRectangle({{0, 0}, object.GetSize()});
    object.Draw(surface, nullptr);
    surface.RestoreState();
}

void DrawLabel(IDrawSurface& surface, const char* text, const C2DRectangle& area, int alignment,
               const CRGBColor& color = {220, 224, 230}, int height = 14, int weight = 400, int fitMode = 0, float escapement = 0) {
    const DataModel::CCaptureText source(text);
    CTextDrawer label(source);
    CSharedFont font(GetFontManager(), GetDefaultFontDescription());
    font.SetHeight(height);
    font.SetWeight(weight);
    font.SetEscapement(escapement);
    label.SetFont(font);
    label.SetAutoSize(false);
    label.SetSize(area.size);
    label.SetTransparent(true);
    label.SetTextColor(color);
    label.SetTextFormat({CTextFormat::kSingleLine, 1, alignment});
    label.SetTextFitMode(fitMode);
    DrawAt(surface, label, area.position);
}

void DrawScene(IDrawSurface& surface) {
    CColorDrawer background({38, 41, 46}, false);
    background.SetSize({480, 300});
    DrawAt(surface, background, {0, 0});

    // A tiled strip and a stretched one.
    CImageGraphics header;
    header.SetImage(*MakeImage(8, 8, [](int x, int y) { return Premultiply(1, (x + y) % 8 < 2 ? 0.27 : 0.22); }), nullptr);
    header.SetDrawMode(EDrawMode::Repeat);
    header.SetSize({480, 34});
    DrawAt(surface, header, {0, 0});
    CImageGraphics shadow;
    shadow.SetAlphaImage(*MakeImage(1, 8, [](int, int y) { return Premultiply(0.6 - 0.08 * y, 0); }), nullptr, 255);
    shadow.SetDrawMode(EDrawMode::Stretch);
    shadow.SetSize({480, 10});
    DrawAt(surface, shadow, {0, 34});
    DrawLabel(surface, "Dynamics", {14, 0, 160, 34}, 0, {255, 255, 255}, 22, 700);
    DrawLabel(surface, "Preset: Vocals \u2013 sanft & klar", {240, 0, 226, 34}, 2, {170, 178, 190});

    CMultiFilmStripDrawer knob;
    knob.GetCatalog().SetCount(1);
    knob.GetCatalog().SetAlphaImage(0, *MakeKnob(56, 31), nullptr, 255);
    knob.SetFrameCount(31);
    knob.FitSizeToImages();
    const struct {
        const char* name;
        const char* value;
        int frame;
    } knobs[] = {{"Threshold", "-24.0 dB", 12}, {"Ratio", "4.0 : 1", 20}, {"Attack", "12 ms", 7}, {"Release", "140 ms", 30}};
    int x = 16;
    for (const auto& control : knobs) {
        DrawLabel(surface, control.name, {x - 6, 50, 68, 16}, 1);
        knob.SetFrame(control.frame);
        DrawAt(surface, knob, {x, 68});
        DrawLabel(surface, control.value, {x - 6, 126, 68, 16}, 1, {120, 200, 255}, 13);
        x += 72;
    }

    // Meters: filled up to their position, one of them lying.
    const auto makeTrack = [](int width, int height, const CRGBColor& low, const CRGBColor& high) {
        return MakeImage(width, height, [=](int px, int py) {
            const double position = width > height ? px / (width - 1.0) : 1 - py / (height - 1.0);
            CHSVGradient gradient;
            gradient.SetStartColor(low);
            gradient.SetEndColor(high);
            CRGBColor color;
            gradient.GetColor(position, color);
            const bool gap = (width > height ? px : py) % 4 == 3;
            return gap ? 0xFF1C1E22u : 0xFF000000u | color.red << 16 | color.green << 8 | color.blue;
        });
    };
    for (int i = 0; i < 3; ++i) {
        const bool horizontal = i == 2;
        const C2DSize size = horizontal ? C2DSize(300, 10) : C2DSize(14, 200);
        DataModel::GUIWidgets::CMultiBitmapLinearDrawer meter;
        meter.GetFillCatalog().SetCount(1);
        meter.GetBackgroundCatalog().SetCount(1);
        meter.GetFillCatalog().SetImage(0, *makeTrack(size.width, size.height, {60, 200, 90}, {230, 60, 40}), nullptr);
        meter.GetBackgroundCatalog().SetImage(0, *makeTrack(size.width, size.height, {52, 56, 62}, {52, 56, 62}), nullptr);
        meter.SetHorizontal(horizontal);
        meter.SetPosition(i == 0 ? 0.82f : 0.66f);
        meter.FitSizeToImages();
        DrawAt(surface, meter, horizontal ? C2DPoint(16, 285) : C2DPoint(420 + 24 * i, 60));
    }

    // The response curve, smooth on a bitmap of its own.
    SPicture graph(140, 120);
    graph.surface->SetFillColor({24, 26, 30});
    graph.surface->FillRectangle({0, 0, 140, 120});
    graph.surface->SetPenColor({52, 56, 62});
    for (int i = 20; i < 140; i += 20) {
        graph.surface->DrawLine(C2DPoint(i, 0), C2DPoint(i, 119));
        graph.surface->DrawLine(C2DPoint(0, i), C2DPoint(139, i));
    }
    std::vector<C2DFloatPoint> curve;
    for (int i = 0; i <= 70; ++i) {
        const float position = static_cast<float>(i) / 70;
        const float over = std::max(0.0f, position - 0.5f);
        curve.emplace_back(139 * position, 119 - 119 * (position - over * 0.75f));
    }
    graph.surface->SetPenColor({120, 200, 255});
    graph.surface->DrawPolyline(curve.data(), static_cast<int>(curve.size()));
    surface.DrawBitmap(graph.bitmap, {0, 0}, {16, 152}, {140, 120});
    C2DRectangleGraphics frame;
    frame.SetColor({90, 96, 104});
    frame.SetSize({142, 122});
    DrawAt(surface, frame, {15, 151});

    // Texts that don't fit, and rotated ones.
    const C2DRectangle narrow(170, 152, 110, 18);
    for (int mode = 0; mode < 4; ++mode) {
        C2DRectangle area = narrow;
        area.position.y += 22 * mode;
        surface.SetFillColor({52, 56, 62});
        surface.FillRectangle(area);
        DrawLabel(surface, "Überhöhte Präsenz hinten", area, 0, {255, 210, 120}, 15, 400, mode);
    }
    DrawLabel(surface, "Gain reduction", {396, 60, 18, 200}, 1, {170, 178, 190}, 13, 400, 0, 90);
    DrawLabel(surface, "45\u00B0", {292, 150, 50, 50}, 1, {170, 178, 190}, 18, 400, 0, 45);

    // Half transparent, masked, and cut to a part.
    const auto disc = MakeImage(
        40, 40, [](int px, int py) { return Premultiply(1, std::clamp(20 - std::hypot(px - 19.5, py - 19.5), 0.0, 1.0)); });
    const auto stripes = MakeImage(40, 40, [](int px, int) { return px % 10 < 5 ? 0xFFE0783Cu : 0xFF3C78E0u; });
    const std::unique_ptr<ISharedImage> masked(CombineImageWithMask(*stripes, *disc));
    surface.DrawImage(*masked, {0, 0}, {170, 241}, {40, 40});
    surface.DrawImageAlpha(*masked, {0, 0}, {216, 241}, {40, 40}, 100);
    surface.DrawImage(*masked, {20, 0}, {262, 241}, {20, 20});
    surface.StretchImage(*masked, C2DRectangle(0, 0, 40, 40), C2DRectangle(306, 210, 84, 64));
}

}

TEST(Scene, LooksAsItAlwaysDid) {
    SPicture scene(480, 300);
    DrawScene(*scene.surface);
    const std::unique_ptr<ISharedImage> shown(scene.bitmap.CreateImage());

    const std::string expectedPath = std::string(SOURCE_FOLDER) + "/tests/graphics/Scene.png";
    if (std::getenv("WRITE_PICTURES"))
        Quartz::WritePNGFile(*shown->GetNativeImage(), expectedPath.c_str());
    const Quartz::Ref<Quartz::Image> expected = LoadImageFile(expectedPath.c_str(), nullptr);
    ASSERT_TRUE(expected);
    ASSERT_EQ(expected->GetWidth(), 480);
    ASSERT_EQ(expected->GetHeight(), 300);

    // Other versions of the libraries round a little differently.
    const auto* a = static_cast<const std::uint8_t*>(expected->GetPixels());
    const auto* b = static_cast<const std::uint8_t*>(scene.bitmap.GetBits());
    int different = 0;
    for (int i = 0; i < 480 * 300 * 4; ++i)
        different += std::abs(a[i] - b[i]) > 16;
    if (different > 100) {
        const std::string path = testing::TempDir() + "Scene.png";
        Quartz::WritePNGFile(*shown->GetNativeImage(), path.c_str());
        FAIL() << different << " bytes differ; the picture is now " << path
               << ". When it is right, run the test once with WRITE_PICTURES=1.";
    }
}

}
