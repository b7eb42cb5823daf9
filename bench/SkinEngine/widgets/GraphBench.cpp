#include <benchmark/benchmark.h>

#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurface.h"
#include "graphics/Bitmap.h"
#include "graphics/IDrawSurface.h"
#include "math/FunctionsLibrary.h"
#include "SkinEngine/widgets/ColorMapGraphics.h"
#include "SkinEngine/widgets/CurveGraphics.h"
#include "SkinEngine/widgets/GridGraphics.h"
#include "SkinEngine/widgets/RulerGraphics.h"

// What an editor draws again with every change of a curve: 450 x 250 pixels each.

namespace Nexel::DataModel::GUIWidgets {
namespace {

const Objects::CParamInfo axis(2, 0, 1, 0, "", "", "");

struct SCurve : Objects::CCaptureCurve {
    SCurve() {
        GetWritableInfo().SetXInfo(axis);
        GetWritableInfo().SetYInfo(axis);
    }
};

struct SSurface : Objects::CCaptureSurface {
    SSurface() {
        GetWritableInfo().SetXInfo(axis);
        GetWritableInfo().SetYInfo(axis);
        GetWritableInfo().SetZInfo(axis);
    }
};

void Draw(benchmark::State& state, GUI::ILightWidget& widget) {
    const Core::C2DSize size(450, 250);
    Graphics::CDIBBitmap bitmap(size, 32);
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
    widget.SetSize(size);
    for (auto _ : state)
        widget.GetGraphics().Draw(*surface, nullptr);
}

template <class TWidget, class TSource>
void DrawWidget(benchmark::State& state) {
    TSource source;
    TWidget widget(source);
    Draw(state, widget);
}
BENCHMARK(DrawWidget<CGUICurveViewer, SCurve>)->Name("Curve")->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawWidget<CGUICurveGridViewer, SCurve>)->Name("Grid")->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawWidget<CGUIXCurveRuler, SCurve>)->Name("Ruler")->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawWidget<CGUISurfaceColorMap, SSurface>)->Name("Surface")->Unit(benchmark::kMicrosecond);

void CurveOverTime(benchmark::State& state) {
    SCurve curve;
    Controls::CCurveViewer viewer(curve);
    CGUICurveOverTimeColorMapDrawer drawer(viewer);
    drawer.SetSize({450, 250});
    Graphics::CDIBBitmap bitmap({450, 250}, 32);
    const std::unique_ptr<Graphics::IDrawSurface> surface(bitmap.CreateDrawSurface());
    for (auto _ : state) {
        drawer.Tick();
        drawer.Draw(*surface, nullptr);
    }
}
BENCHMARK(CurveOverTime)->Unit(benchmark::kMicrosecond);

}
}
