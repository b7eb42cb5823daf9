#include <benchmark/benchmark.h>

#include "core/ICommand.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/MTCaptureParam.h"
#include "datamodel/ParamValueToText.h"

namespace {

using namespace Nexel::DataModel::Objects;

class CCounter : public Nexel::Core::ICommand {
public:
    void Execute() override { ++count; }
    int count = 0;
};

/// One write to a parameter that one listener watches.
template <class TParam>
void SetWatchedParam(benchmark::State& state) {
    TParam param;
    param.GetWritableInfo().SetMax(1.0);
    CCounter counter;
    param.GetValueChangedEvent().AddListener(counter);
    double value = 0.0;
    for (auto _ : state)
        param.SetValue(value = 1.0 - value);
    benchmark::DoNotOptimize(counter.count);
    param.GetValueChangedEvent().RemoveListener(&counter);
}
BENCHMARK(SetWatchedParam<CCaptureParam>);
BENCHMARK(SetWatchedParam<CMTCaptureParam>);

void ShowFrequency(benchmark::State& state) {
    CParamValueToTextWithOffThreshold converter(5.01, "%.2f", "--", true, "{value}");
    converter.SetSignificantDigits(3);
    converter.SetDropTrailingZeros(true);
    double frequency = 20.0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(GetValueText(converter, frequency));
        frequency += 0.5;
    }
}
BENCHMARK(ShowFrequency);

}
