#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "datamodel/CaptureObjectTimerProxy.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "datamodel/CurveInfo.h"
#include "math/IFunction.h"
#include "tests/core/ManualTime.h"
#include "tests/datamodel/SharedObject.h"

namespace {

using namespace Nexel;
using namespace Nexel::DataModel;
using namespace Nexel::DataModel::Objects;

/// A drawn curve, as large as a response display needs it.
class CDrawnCurve : public Math::IFunction {
public:
    double GetValue(double x) const override { return points[static_cast<int>(x)]; }
    const char* GetTypeId() const override { return "{2C0E9E0C-54A5-4E2C-9B52-6E8C3D9C44B1}"; }
    CDrawnCurve* Clone() const override { return new CDrawnCurve(*this); }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }

    double points[4096] = {};
};

using CSharedCurve = Tests::TSharedObject<const Math::IFunction&, IConstCurveInfo, CCurveInfo>;
using CCurveTimerProxy = TConstCaptureObjectTimerProxy<const Math::IFunction&, IConstCurveInfo>;

/// What telling of a change costs the thread that made it, behind so many timer proxies.
void ChangeBehindTimerProxies(benchmark::State& state) {
    Tests::CManualTimerProvider timers;
    CSharedCurve curve{CDrawnCurve()};
    std::vector<std::unique_ptr<CCurveTimerProxy>> proxies(state.range(0));
    for (auto& proxy : proxies) {
        proxy = std::make_unique<CCurveTimerProxy>(curve, timers);
        benchmark::DoNotOptimize(&proxy->GetValue());
    }
    curve.TakeCopies();
    const Core::IEventProvider& changed = curve.GetValueChangedEvent();
    for (auto _ : state)
        changed.Notify();
    state.counters["copies"] = curve.TakeCopies();
}
BENCHMARK(ChangeBehindTimerProxies)->Arg(0)->Arg(1)->Arg(2);

/// The same change when the proxy's thread comes by and reads it.
void ChangeAndReadThroughTimerProxy(benchmark::State& state) {
    Tests::CManualTimerProvider timers;
    CSharedCurve curve{CDrawnCurve()};
    CCurveTimerProxy proxy(curve, timers);
    const Core::IEventProvider& changed = curve.GetValueChangedEvent();
    for (auto _ : state) {
        changed.Notify();
        proxy.OnTimer();
        benchmark::DoNotOptimize(&proxy.GetValue());
    }
}
BENCHMARK(ChangeAndReadThroughTimerProxy);

/// What a change costs the thread of a parameter that another thread follows, while that thread does not come by.
void ChangeBehindMTProxy(benchmark::State& state) {
    Tests::CManualInvoker updates, model;
    CCaptureParam param;
    param.GetWritableInfo().SetMax(1);
    TConstCaptureValueMTProxy<IConstCaptureParam> proxy(param, &updates, model);
    double value = 0;
    for (auto _ : state)
        param.SetValue(value = 1 - value);
    state.counters["posts"] = updates.GetPostedCount();
}
BENCHMARK(ChangeBehindMTProxy);

}
