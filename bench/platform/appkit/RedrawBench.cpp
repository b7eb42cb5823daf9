#include <benchmark/benchmark.h>

#include "platform/appkit/Application.h"
#include "platform/appkit/OffscreenBackend.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"

using namespace AppKit;

/// A square of some side in a window of 1000 x 700 that is covered with 20 x 14 views.
static void RedrawSquare(benchmark::State& state) {
    Application::Get().SetBackend(std::make_unique<OffscreenBackend>());
    AutoreleasePool pool;
    const Ref<Window> window = Make<Window>();
    window->Init(Rect(0, 0, 1000, 700), kBorderless, 2, true);
    window->SetReleasedWhenClosed(false);
    Class* tile = Class::Allocate("BenchTile", Class::Find("NSView"));
    if (tile) {
        tile->AddMethod(
            "drawRect:"_sel, +[](Object*, Selector, Rect rect) {
                GetDrawingContext()->SetFillColor({0.2, 0.4, 0.6, 1});
                GetDrawingContext()->FillRectangle({rect.origin.x, rect.origin.y, rect.size.width, rect.size.height});
            });
        tile->Register();
    }
    for (int i = 0; i < 280; ++i) {
        const Ref<View> view = Ref<View>::Adopt(static_cast<View*>(Class::Find("BenchTile")->CreateInstance()));
        view->InitWithFrame(Rect(static_cast<float>(i % 20 * 50), static_cast<float>(i / 20 * 50), 50, 50));
        Send(window->GetContentView(), "addSubview:"_sel, view);
    }
    window->OrderFront(nullptr);
    Application::Get().RunDue();
    const float side = static_cast<float>(state.range(0));
    for (auto _ : state) {
        Send(window->GetContentView(), "setNeedsDisplayInRect:"_sel, Rect(100, 100, side, side));
        Application::Get().RunPass(kDefaultMode);
    }
    window->OrderOut(nullptr);
}
BENCHMARK(RedrawSquare)->Arg(1)->Arg(20)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);
