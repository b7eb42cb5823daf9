#include <gtest/gtest.h>

#include "SkinEngine/model/SkinModel.h"
#include "core/MemMessageLog.h"
#include "core/NamedAttributes.h"
#include "math/AffineFunction.h"
#include "plugin/ExposePluginObjects.h"
#include "plugin/IMIDIController.h"
#include "tests/core/ManualTime.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::DataModel;
using namespace Nexel::Tests;

namespace {

struct CCount : Core::ICommand {
    void Execute() override { ++count; }
    int Take() { return std::exchange(count, 0); }
    int count = 0;
};

class ExposedPlugin : public testing::Test {
protected:
    void Expose(std::initializer_list<const char*> names) {
        for (const char* name : names)
            used.Expose(name);
        ExposePluginObjects(host.instance.GetConnections(), model, &used, &onChange, &onModification, &onMIDIInput, &onMIDIOutput,
                            false);
    }
    template <class I>
    I* Get(const char* name) {
        return AppEngine::GetDynamicObject<I>(model.GetObjects(), name);
    }

    CInstanceHost host{new CTestProcessor};
    CManualTimerProvider timers;
    CManualInvoker thread;
    CoreUtilities::CMemMessageLog log;
    CCount onChange, onModification, onMIDIInput, onMIDIOutput;
    AppEngine::CSkinModelExposure used;
    AppEngine::CSkinModel model{timers, thread, &log};
};

TEST_F(ExposedPlugin, FollowsTheInstanceAndDrivesIt) {
    Expose({"*"});
    EXPECT_EQ(log.GetCount(), 0);
    host.AudioInit(48000, 256);
    timers.Advance(50);
    EXPECT_EQ(Get<IConstCaptureParam>("dsp.sample_rate")->GetValue(), 48000);
    EXPECT_EQ(Get<IConstCaptureParam>("dsp.max_block_size")->GetValue(), 256);
    EXPECT_EQ(Get<IConstCaptureParam>("dsp.connected_inputs_count")->GetValue(), 2);
    EXPECT_EQ(Get<IConstCaptureParam>("dsp.connected_inputs_count")->GetInfo().GetMax(), 2);

    auto* gain = Get<ICaptureParam>("dsp.input1");
    gain->SetValue(0.5);
    EXPECT_EQ(host.params.Get(1).GetValue(), 0.5);
    EXPECT_EQ(onChange.Take() + onModification.Take(), 2);
    host.params.Get(1).SetValue(0.25);
    EXPECT_EQ(gain->GetValue(), 0.5);
    timers.Advance(50);
    EXPECT_EQ(gain->GetValue(), 0.25);
    EXPECT_EQ(onChange.Take() + onModification.Take(), 2);
    EXPECT_EQ(onMIDIInput.Take() + onMIDIOutput.Take(), 0);

    auto* paused = Get<ICaptureParam>("dsp.input1.paused");
    paused->SetValue(1);
    host.params.Get(1).SetValue(0.75);
    timers.Advance(50);
    EXPECT_EQ(gain->GetValue(), 0.25);
    paused->SetValue(0);
    timers.Advance(50);
    EXPECT_EQ(gain->GetValue(), 0.75);

    Get<ICaptureCurve>("dsp.input_curve0")->SetValue(Math::CAffineFunction(3, 0));
    Get<ICaptureString>("dsp.input_string0")->SetValue("new");
    host.Process();
    host.Process();
    timers.Advance(50);
    EXPECT_GT(Get<IConstCaptureCurve>("dsp.output_curve0")->GetValue().GetValue(0), 0);
    EXPECT_GT(Get<IConstCaptureParam>("dsp.private_output0")->GetValue(), 0);
    EXPECT_EQ(Get<ICaptureParam>("dsp.private_output0"), nullptr);
    model.Clear();
    EXPECT_TRUE(timers.GetPeriods().empty());
}

TEST_F(ExposedPlugin, EditsMIDIBindings) {
    Expose({"midi.input1.*", "midi.last_message.cc"});
    IMIDIController& midi = *host.instance.GetConnections().GetMIDIController();
    auto* number = Get<ICaptureParam>("midi.input1.cc");
    EXPECT_EQ(number->GetInfo().GetDefaultValue(), 65);
    EXPECT_EQ(std::string(number->GetInfo().GetName()), std::string(host.instance.GetInputParamsInfo().Get(1).GetName()) + " CC");
    number->SetValue(20);
    Get<ICaptureParam>("midi.input1.enabled")->SetValue(1);
    EXPECT_EQ(midi.GetInputSettings().Get(1).GetNumber(), 20);
    EXPECT_TRUE(midi.GetInputSettings().Get(1).IsMIDIEnabled());
    EXPECT_EQ(onMIDIInput.Take(), 2);
    EXPECT_EQ(onChange.Take(), 2);

    // Somebody else changes it, and a link of the skin answers.
    midi.GetInputSettings().Get(1).SetNumber(21);
    timers.Advance(50);
    EXPECT_EQ(number->GetValue(), 21);
    EXPECT_GT(onChange.Take(), 0);
    number->SetValue(21);
    EXPECT_EQ(onMIDIInput.Take(), 0);

    midi.GetLastCCMessage().SetNumber(7);
    timers.Advance(50);
    EXPECT_EQ(Get<IConstCaptureParam>("midi.last_message.cc")->GetValue(), 7);
    EXPECT_EQ(Get<IConstCaptureParam>("midi.input0.cc"), nullptr);
    EXPECT_EQ(Get<IConstCaptureParam>("dsp.input1"), nullptr);
}

TEST_F(ExposedPlugin, RegistersWhatIsUsed) {
    Expose({"dsp.input2"});
    EXPECT_TRUE(Get<ICaptureParam>("dsp.input2"));
    EXPECT_FALSE(model.GetObjects().GetObject("dsp.input2.paused"));
    EXPECT_TRUE(Get<Core::IRefreshTime>("midi.last_message"));
    EXPECT_EQ(timers.GetPeriods().size(), 2u);
}

TEST_F(ExposedPlugin, TellsFilesAboutItself) {
    Containers::CNamedAttributes variables;
    DefinePluginConstants(host.instance.GetConnections(), variables);
    EXPECT_STREQ(variables.GetAttribute("PLUGIN_AUDIO_INPUTS_COUNT"), "2");
    EXPECT_STREQ(variables.GetAttribute("PLUGIN_INPUT_PARAMS_COUNT"), "6");
    EXPECT_STREQ(variables.GetAttribute("PLUGIN_OUTPUT_SURFACES_COUNT"), "0");
    EXPECT_EQ(variables.GetCount(), 17);

    Containers::CNamedAttributes none;
    DefinePluginConstants(CGUIConnections(), none);
    EXPECT_EQ(none.GetAttribute("PLUGIN_AUDIO_INPUTS_COUNT"), nullptr);
    EXPECT_EQ(none.GetCount(), 10);
    ExposePluginObjects(CGUIConnections(), model, nullptr, nullptr, nullptr, nullptr, nullptr, false);
    EXPECT_EQ(model.GetObjects().GetObject("midi.last_message"), nullptr);
}

}
