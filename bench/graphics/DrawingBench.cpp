#include <benchmark/benchmark.h>

#include <vector>

#include "datamodel/CaptureText.h"
#include "graphics/ImageGraphics.h"
#include "graphics/MultiFilmStripDrawer.h"
#include "graphics/TextDrawer.h"
#include "platform/quartz/TextLine.h"
#include "tests/graphics/Pictures.h"

// What an editor does whenever something moves: parts of a window of 1000 x 600 pixels are painted again.

namespace Nexel::Graphics {

namespace {

struct SWindow {
    SWindow() : picture(1000, 600) {}

    void Paint(I2DGraphics& object, const Core::C2DPoint& position) {
        IDrawSurface& surface = *picture.surface;
        surface.SaveState();
        surface.Translate(Core::C2DVector(position));
        surface.ClipToRectangle({{0, 0}, object.GetSize()});
        object.Draw(surface, nullptr);
        surface.RestoreState();
    }

    SPicture picture;
};

std::unique_ptr<ISharedImage> MakeShade(int width, int height) {
    return MakeImage(width, height, [](int x, int y) {
        const auto alpha = static_cast<std::uint32_t>((x * 7 + y) % 256);
        return alpha << 24 | alpha / 2 << 8;
    });
}

/// 40 knobs over a background: each is 64 x 64 pixels.
void BM_FortyKnobs(benchmark::State& state) {
    SWindow window;
    CImageGraphics background;
    background.SetImage(*MakeImage(1000, 600, [](int x, int y) { return 0xFF000000u | static_cast<std::uint32_t>(x ^ y); }), nullptr);
    background.SetSize({1000, 600});
    std::vector<std::unique_ptr<CMultiFilmStripDrawer>> knobs;
    const auto strip = MakeShade(64, 64 * 100);
    for (int i = 0; i < 40; ++i) {
        auto knob = std::make_unique<CMultiFilmStripDrawer>();
        knob->GetCatalog().SetCount(1);
        knob->GetCatalog().SetAlphaImage(0, *strip, nullptr, 255);
        knob->SetFrameCount(100);
        knob->FitSizeToImages();
        knobs.push_back(std::move(knob));
    }
    int frame = 0;
    for (auto _ : state) {
        frame = (frame + 1) % 100;
        for (int i = 0; i < 40; ++i) {
            const Core::C2DPoint position(i % 10 * 90, i / 10 * 90);
            IDrawSurface& surface = *window.picture.surface;
            surface.SaveState();
            surface.ClipToRectangle({position, Core::C2DSize(64, 64)});
            window.Paint(background, {0, 0});
            surface.RestoreState();
            knobs[static_cast<std::size_t>(i)]->SetFrame(frame);
            window.Paint(*knobs[static_cast<std::size_t>(i)], position);
        }
    }
}
BENCHMARK(BM_FortyKnobs)->Unit(benchmark::kMicrosecond);

/// A label that stays the same, and one that shows another number each time.
void BM_Label(benchmark::State& state) {
    SWindow window;
    DataModel::CCaptureText text("-12.50 dB");
    CTextDrawer label(text);
    label.SetTransparent(true);
    const long before = Quartz::TextLine::GetLayoutCount();
    int number = 0;
    for (auto _ : state) {
        if (state.range(0))
            text.SetValue((std::to_string(++number) + " dB").c_str());
        window.Paint(label, {10, 10});
    }
    state.counters["layouts"] = benchmark::Counter(static_cast<double>(Quartz::TextLine::GetLayoutCount() - before),
                                                   benchmark::Counter::kAvgIterations);
}
BENCHMARK(BM_Label)->ArgName("changes")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

/// A background that repeats a small picture.
void BM_RepeatedBackground(benchmark::State& state) {
    SWindow window;
    CImageGraphics background;
    const int side = static_cast<int>(state.range(0));
    background.SetImage(*MakeImage(side, side, [](int, int) { return 0xFF303030u; }), nullptr);
    background.SetDrawMode(EDrawMode::Repeat);
    background.SetSize({1000, 600});
    for (auto _ : state)
        window.Paint(background, {0, 0});
}
BENCHMARK(BM_RepeatedBackground)->ArgName("side")->Arg(1)->Arg(8)->Arg(64)->Unit(benchmark::kMicrosecond);

/// A smooth curve of 1000 points.
void BM_Curve(benchmark::State& state) {
    SWindow window;
    std::vector<Core::C2DFloatPoint> points;
    for (int i = 0; i < 1000; ++i)
        points.emplace_back(static_cast<float>(i), 300 + 200 * static_cast<float>(i % 100) / 100);
    window.picture.surface->SetPenColor({255, 255, 255});
    for (auto _ : state)
        window.picture.surface->DrawPolyline(points.data(), static_cast<int>(points.size()));
}
BENCHMARK(BM_Curve)->Unit(benchmark::kMicrosecond);

}

}
