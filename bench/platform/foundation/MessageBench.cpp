#include <benchmark/benchmark.h>

#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

using namespace Foundation;

static void SendMessage(benchmark::State& state) {
    const Ref<Number> number = Number::Create(1);
    int sum = 0;
    for (auto _ : state) {
        sum += Send<int>(number.Get(), "intValue"_sel);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(SendMessage);

/// As an overriding method calls the one that it overrides.
static void SendFromClass(benchmark::State& state) {
    const Ref<Number> number = Number::Create(1);
    Class* const from = Class::Find("NSNumber");
    for (auto _ : state)
        benchmark::DoNotOptimize(SendFrom<int>(from, number.Get(), "intValue"_sel));
}
BENCHMARK(SendFromClass);

static void ReadVariable(benchmark::State& state) {
    Class* const made = Class::Allocate("BenchVariable", nullptr);
    if (made) {
        made->AddVariable("m_GUIWidgetBaseMember", sizeof(void*), 3, "^v");
        made->AddVariable("m_GUIWidgetMember", sizeof(void*), 3, "^v");
        made->Register();
    }
    const Ref<> object = Ref<>::Adopt(Create("BenchVariable"));
    for (auto _ : state)
        benchmark::DoNotOptimize(GetVariable(object, "m_GUIWidgetMember"));
}
BENCHMARK(ReadVariable);

static void CreateAndRelease(benchmark::State& state) {
    for (auto _ : state)
        Release(Create("NSObject"));
}
BENCHMARK(CreateAndRelease);
