#include <benchmark/benchmark.h>

#include "audio/MIDICCMessage.h"
#include "audio/MIDIEvent.h"
#include "datamodel/CurveInfo.h"
#include "math/Constant.h"
#include "plugin/MIDIControl.h"
#include "plugin/MIDIController.h"
#include "plugin/MTInputs.h"
#include "tests/plugin/ToyInstance.h"

using namespace Nexel;
using namespace Nexel::Tests;

namespace {

/// A controller message that moves one of two parameters, on the audio thread.
void HandleMIDIController(benchmark::State& state) {
    const CUserHome home;
    CToyInstance instance(home);
    CPresetsManager presets(instance);
    CMIDIController controller(3, 1);
    IMIDICCSetting& setting = controller.GetInputSettings().Get(1);
    setting.SetMIDIEnabled(true);
    setting.SetNumber(20);
    setting.SetMax(10);
    CMIDIControl control(instance, controller, presets);
    CMIDICCMessage message;
    Audio::MIDI::CMIDIEvent event;
    event.GetData()[0] = 0xB0;
    event.GetData()[1] = 20;
    for (auto _ : state) {
        event.GetData()[2] ^= 1;
        benchmark::DoNotOptimize(control.HandleMIDIEvent(event, message));
    }
}
BENCHMARK(HandleMIDIController);

/// What the editor pays for a new curve, and the audio thread for taking it.
void SetAndTakeCurve(benchmark::State& state) {
    using namespace DataModel::Objects;
    System::CCriticalSection lock;
    CMTInputCurves inputs(CoreUtilities::TDynamicCollection<CCurveInfo, IConstCurveInfo, Containers::IConstVector<IConstCurveInfo>>(1),
                          &lock);
    auto& input = inputs.GetItem(0);
    const Math::CConstantFunction curve(1.0);
    for (auto _ : state) {
        input.SetValue(curve);
        Core::CAutoLock hold(lock);
        input.AcquireValueItem()->Release();
        input.ClearChanged();
    }
}
BENCHMARK(SetAndTakeCurve);

/// Every saving and every MIDI program change looks for the user's presets.
void RescanPresets(benchmark::State& state) {
    const CUserHome home;
    for (int i = 0; i < state.range(0); ++i)
        home.Write("user/Folder " + std::to_string(i % 10) + "/" + std::to_string(i) + ".preset", "");
    CToyInstance instance(home);
    CPresetsManager presets(instance);
    for (auto _ : state)
        presets.RescanPresets();
}
BENCHMARK(RescanPresets)->Arg(20)->Arg(500)->Unit(benchmark::kMicrosecond);

}
