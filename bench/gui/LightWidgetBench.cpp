#include <benchmark/benchmark.h>

#include "gui/layout/GroupLayoutCell.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "platform/appkit/Driver.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

// An editor with 400 controls on four pages of 100, of which the last one covers the others.

namespace Nexel::GUI {
namespace {

struct SEditor {
    SEditor() {
        for (int page = 0; page < 4; ++page) {
            auto* background = new CPad(log, "", {0, 0, 1000, 600});
            root.AddChild(background, true);
            for (int i = 0; i < 100; ++i) {
                last = new CPad(log, "", {i % 20 * 50, i / 20 * 120, 40, 100});
                background->AddChild(last, true);
            }
        }
        adapter.Create(*GetOrCreateWidgetOfView(Foundation::Send<NativeObject*>(window.Get(), "contentView"_sel)));
        driver.RunUntilIdle();
    }

    AppKit::Driver driver{1920, 1080};
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 1000, 600});
    SInputLog log;
    CPad root{log, "", {0, 0, 1000, 600}};
    CPad* last = nullptr;
    CLightWidgetAdapter adapter{&root, false};
};

void BM_InvalidateOneControl(benchmark::State& state) {
    SEditor editor;
    for (auto _ : state)
        editor.last->Invalidate();
}
BENCHMARK(BM_InvalidateOneControl);

void BM_FindWidgetUnderPointer(benchmark::State& state) {
    SEditor editor;
    for (auto _ : state)
        benchmark::DoNotOptimize(editor.adapter.HitTestPoint({20, 20}));
}
BENCHMARK(BM_FindWidgetUnderPointer);

void BM_RepaintOneControl(benchmark::State& state) {
    SEditor editor;
    for (auto _ : state) {
        editor.last->Invalidate();
        Foundation::Send(editor.adapter.GetNativeHandle(), "displayIfNeeded"_sel);
    }
}
BENCHMARK(BM_RepaintOneControl)->Unit(benchmark::kMicrosecond);

/// 20 rows of 20 cells, one of which changes its size.
void BM_LayOutAfterOneChange(benchmark::State& state) {
    using Layout::CGroupLayoutCell;
    CGroupLayoutCell root(0, 0, 0, 0, 2, CGroupLayoutCell::Vertical);
    CGroupLayoutCell* cell = nullptr;
    for (int row = 0; row < 20; ++row) {
        auto* line = new CGroupLayoutCell(0, 0, 0, 0, 2, CGroupLayoutCell::Horizontal);
        root.AddCell(line, {}, true);
        for (int i = 0; i < 20; ++i) {
            cell = new CGroupLayoutCell(10, 10, 0, 0, 0, CGroupLayoutCell::Horizontal);
            cell->SetAutoSize(false);
            line->AddCell(cell, {}, true);
        }
    }
    root.SetLayoutActive(true);
    int width = 10;
    for (auto _ : state)
        cell->SetExplicitSize({width ^= 1, 10});
}
BENCHMARK(BM_LayOutAfterOneChange)->Unit(benchmark::kMicrosecond);

}
}
