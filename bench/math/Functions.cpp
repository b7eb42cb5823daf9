#include <benchmark/benchmark.h>

#include <cmath>
#include <memory>
#include <string>

#include "math/Formula.h"
#include "math/LUTFunction.h"
#include "math/SweptValues.h"

namespace {

using namespace Nexel::Math;

/// Ten operators, as a formula and as the compiler's own code. The formula may take twenty times as long.
constexpr const char* kFormula = "(x + 1) * (x - 2) / (x * x + 3) + 4 * x - x / 5";

double Native(double x) {
    return (x + 1) * (x - 2) / (x * x + 3) + 4 * x - x / 5;
}

void NativeExpression(benchmark::State& state) {
    double (*function)(double) = &Native;
    benchmark::DoNotOptimize(function);
    double x = 0.5;
    for (auto _ : state) {
        benchmark::DoNotOptimize(x);
        benchmark::DoNotOptimize(function(x));
    }
}
BENCHMARK(NativeExpression);

void CompiledFormula(benchmark::State& state) {
    const std::unique_ptr<IFunction> function(CreateFunctionFromFormula(kFormula, "x"));
    double x = 0.5;
    for (auto _ : state) {
        benchmark::DoNotOptimize(x);
        benchmark::DoNotOptimize(function->GetValue(x));
    }
}
BENCHMARK(CompiledFormula);

void CompileAFormula(benchmark::State& state) {
    for (auto _ : state)
        delete CreateFunctionFromFormula(kFormula, "x");
}
BENCHMARK(CompileAFormula);

template <class TTable>
void LookUp(benchmark::State& state) {
    const TTable table(
        static_cast<int>(state.range(0)), [](typename TTable::Value x) { return x * x; }, 0, 1);
    double x = 0.0;
    for (auto _ : state) {
        x = x < 0.9 ? x + 0.01 : 0.0;
        benchmark::DoNotOptimize(table.GetValue(x));
    }
}
BENCHMARK(LookUp<CFloatNearestTable>)->Arg(16)->Arg(65536);
BENCHMARK(LookUp<CFloatLinearTable>)->Arg(16)->Arg(65536);
BENCHMARK(LookUp<CFloatSplineTable>)->Arg(16)->Arg(65536);
BENCHMARK(LookUp<CDoubleSplineTable>)->Arg(16)->Arg(65536);

/// Draws a history of so many regular points.
void DrawHistory(benchmark::State& state) {
    CSweptValues values;
    const int count = static_cast<int>(state.range(0));
    values.SetPointsCount(count);
    for (int i = 0; i < count; ++i)
        values.AddPoint(i * 0.02, i);
    double x = 0.0;
    for (auto _ : state) {
        x = x > (2 - count) * 0.02 ? x - 0.013 : 0.0;
        benchmark::DoNotOptimize(values.GetValue(x));
    }
}
BENCHMARK(DrawHistory)->Arg(64)->Arg(4096);

}
