#include <gtest/gtest.h>

#include <thread>

#include "audio/AudioInitParams.h"
#include "audio/ITransportInfo.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "hosting/vst/VSTPluginAdapter.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "tests/core/Streams.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/hosting/Streams.h"
#include "tests/hosting/TestModule.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Audio::VSTHost {
namespace {

using Core::C2DSize;
using Core::CCharString;
using Serialization::CMemDataObject;
using Channels = CTestStreams::Channels;

constexpr std::int32_t kGainID = 5, kSynthID = 9, kMadID = 13;

class VSTPluginTest : public testing::Test {
protected:
    std::unique_ptr<CVSTPluginAdapter> Load(std::int32_t id) {
        auto plugin = CVSTPluginAdapter::Create(module.GetPath(), id);
        module.TakeCalls();
        return plugin;
    }
    static void Initialize(CVSTPluginAdapter& plugin, int maxBlockSize = 0) {
        DSP::CAudioInitParams params;
        params.maxBlockSize = maxBlockSize;
        plugin.GetAudioProcessor().Initialize(48000, params);
    }
    static Channels Play(CVSTPluginAdapter& plugin, const Channels& input, int outputs = 2) {
        CTestStreams in(input), out(outputs, static_cast<int>(input[0].size()), 9.0f);
        plugin.GetAudioProcessor().Process({&in, &out, static_cast<int>(input[0].size())});
        return out.GetSamples();
    }

    CTestModule module{"Tools.vst"};
};

TEST_F(VSTPluginTest, ListsWhatIsInAShell) {
    const auto entries = CVSTPluginAdapter::EnumeratePlugins(module.GetPath());
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[1].uniqueID, kSynthID);
    EXPECT_STREQ(entries[1].name.GetString(), "Synth");
    EXPECT_EQ(module.TakeCalls(), "close:0 ");
    EXPECT_TRUE(CVSTPluginAdapter::EnumeratePlugins("/nowhere.vst").empty());
    EXPECT_FALSE(CVSTPluginAdapter::Create(module.GetPath(), 77));
}

TEST_F(VSTPluginTest, RefusesAPluginThatClaimsNonsenseOnceItIsOpen) {
    EXPECT_FALSE(CVSTPluginAdapter::Create(module.GetPath(), kMadID));
    EXPECT_EQ(module.TakeCalls(), "open:44100 close:0 ");
}

TEST_F(VSTPluginTest, DescribesThePlugin) {
    const auto gain = Load(kGainID), synth = Load(kSynthID);
    EXPECT_STREQ(gain->GetProductInfo().GetName(), "Test Gain");
    EXPECT_STREQ(gain->GetProductInfo().GetManufacturer(), "Makers");
    EXPECT_EQ(gain->GetProductInfo().GetComment(), std::string(600, 'x'));
    EXPECT_EQ(gain->GetProductInfo().GetProductCode(), DSP::EffectProduct);
    EXPECT_STREQ(synth->GetProductInfo().GetName(), "Tools") << "the file's name stands in";
    EXPECT_EQ(synth->GetProductInfo().GetProductCode(), DSP::InstrumentProduct);
    EXPECT_STREQ(gain->GetAudioProcessor().GetProcessInfo().GetInputs().Get(1).GetName(), "Right");
    EXPECT_EQ(gain->GetAudioProcessor().GetTailSize(), 0);
    EXPECT_EQ(synth->GetAudioProcessor().GetTailSize(), -1);
}

TEST_F(VSTPluginTest, GoesThroughItsLifeInOrder) {
    auto gain = CVSTPluginAdapter::Create(module.GetPath(), kGainID);
    EXPECT_EQ(module.TakeCalls(), "open:44100 ") << "what it hears before the host knows it";
    Initialize(*gain);
    module.TakeCalls();
    gain.reset();
    EXPECT_EQ(module.TakeCalls(), "on:0 close:0 ");
}

struct CTransport : DSP::ITransportInfo {
    double GetTempo() const override { return tempo; }
    int GetTimeSignatureNumerator() const override { return 3; }
    int GetTimeSignatureDenominator() const override { return 4; }
    bool IsPlaying() const override { return playing; }
    bool IsLooping() const override { return true; }
    bool IsRecording() const override { return false; }
    std::int64_t GetSamplePosition() const override { return 1000; }
    double GetPositionInSeconds() const override { return 0; }
    double GetPositionInQuarterNotes() const override { return 7.5; }
    double GetBarStartPosition() const override { return 6; }
    double GetLoopStart() const override { return 3; }
    double GetLoopEnd() const override { return 9; }
    int GetFrameRate() const override { return 4; }
    double GetFrameOffset() const override { return 2.5; }

    double tempo = 120;
    bool playing = false;
};

TEST_F(VSTPluginTest, TellsTheTime) {
    const auto gain = Load(kGainID);
    Initialize(*gain);
    const VstTimeInfo& time = dynamic_cast<CVSTAudioProcessor&>(gain->GetAudioProcessor()).GetTimeInfo();
    CTransport transport;
    const auto getFlags = [&](const DSP::ITransportInfo* info) {
        CTestStreams out(2, 16);
        gain->GetAudioProcessor().Process({nullptr, &out, 16, nullptr, nullptr, nullptr, info});
        return time.flags;
    };
    EXPECT_EQ(getFlags(nullptr), kVstNanosValid | kVstPpqPosValid | kVstBarsValid);
    EXPECT_EQ(time.tempo, 100);
    EXPECT_EQ(time.timeSigDenominator, 4);

    const std::int32_t known = kVstNanosValid | kVstPpqPosValid | kVstBarsValid | kVstTempoValid | kVstTimeSigValid | kVstSmpteValid |
                               kVstCyclePosValid | kVstTransportCycleActive;
    EXPECT_EQ(getFlags(&transport), known);
    transport.playing = true;
    EXPECT_EQ(getFlags(&transport), known | kVstTransportPlaying | kVstTransportChanged);
    EXPECT_EQ(getFlags(&transport), known | kVstTransportPlaying);
    EXPECT_EQ(time.samplePos, 1000);
    EXPECT_EQ(time.ppqPos, 7.5);
    EXPECT_EQ(time.barStartPos, 6);
    EXPECT_EQ(time.cycleEndPos, 9);
    EXPECT_EQ(time.smpteFrameRate, 4);
    EXPECT_EQ(time.smpteOffset, 200);
}

TEST_F(VSTPluginTest, PlaysInBlocksThatThePluginExpects) {
    const auto gain = Load(kGainID);
    Initialize(*gain);
    EXPECT_EQ(module.TakeCalls(), "rate:48000 size:1024 on:1 ");
    EXPECT_EQ(Play(*gain, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {3, 4}}));
    gain->GetAudioProcessor().GetParameters().Get(0).SetValue(1.0);
    EXPECT_EQ(Play(*gain, {{1, 2}}, 3), (Channels{{2, 4}, {2, 4}, {0, 0}})) << "one input is for both sides";
    module.TakeCalls();
    Play(*gain, {std::vector<float>(2500)});
    EXPECT_EQ(module.TakeCalls(), "process:1024 process:1024 process:452 ");
    Initialize(*gain, 2000);
    module.TakeCalls();
    Play(*gain, {std::vector<float>(2500)});
    EXPECT_EQ(module.TakeCalls(), "process:2000 process:500 ") << "no block is longer than announced";
    Initialize(*gain, 2000000000);
    EXPECT_EQ(module.TakeCalls(), "on:0 rate:48000 size:65536 on:1 ") << "a skin may name any size";
}

TEST_F(VSTPluginTest, KeepsTheLatencyOfABypassedPlugin) {
    const auto gain = Load(kGainID), synth = Load(kSynthID);
    for (const auto& plugin : {gain.get(), synth.get()}) {
        Initialize(*plugin);
        plugin->GetAudioProcessor().GetParameters().Get(0).SetValue(1.0);
        plugin->GetAudioProcessor().SetBypass(true);
    }
    module.TakeCalls();
    EXPECT_EQ(Play(*gain, {{1, 2, 3, 4, 5}, {0, 0, 0, 0, 0}}), (Channels{{0, 0, 0, 1, 2}, {0, 0, 0, 0, 0}}));
    EXPECT_EQ(module.TakeCalls(), "");
    EXPECT_EQ(Play(*synth, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {3, 4}})) << "it does that itself";
}

TEST_F(VSTPluginTest, KeepsMIDIInItsPlace) {
    const auto gain = Load(kGainID);
    Initialize(*gain);
    module.TakeCalls();
    MIDI::CBufferMIDITarget input(8), output(8);
    for (const double time : {10.0, 1500.5, 3000.0}) {
        MIDI::CMIDIEvent event;
        event.GetData()[0] = 0x90;
        event.SetTime(time);
        input.SendEvent(event);
    }
    CTestStreams out(2, 2000);
    gain->GetAudioProcessor().Process({nullptr, &out, 2000, nullptr, &input.GetEvents(), &output});
    EXPECT_EQ(module.TakeCalls(), "events:1 process:1024 events:2 process:976 ");
    ASSERT_EQ(output.GetEvents().GetCount(), 3);
    EXPECT_EQ(output.GetEvents().Get(0).GetTime(), 10);
    EXPECT_EQ(output.GetEvents().Get(1).GetTime(), 1500);
    EXPECT_EQ(output.GetEvents().Get(2).GetTime(), 1999) << "late events are not lost";
    EXPECT_EQ(output.GetEvents().Get(0).GetData()[0], 0x90);
}

TEST_F(VSTPluginTest, TellsOfParameters) {
    const auto gain = Load(kGainID);
    DataModel::ICaptureParam& param = gain->GetAudioProcessor().GetParameters().Get(0);
    CEventCounter changed(param.GetValueChangedEvent());
    const DataModel::Objects::IConstParamInfo& info = param.GetInfo();
    EXPECT_STREQ(info.GetName(), "Gain");
    EXPECT_STREQ(info.GetUnit(), "x");
    param.SetValue(0.5);
    EXPECT_EQ(changed.Take(), 0);
    param.SetValue(0.25);
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(param.GetValue(), 0.25);
    EXPECT_STREQ(GetValueText(info.GetValueToText(), 0.25).GetString(), "0.5 times");
    EXPECT_STREQ(GetValueText(info.GetValueToText(), 0.3).GetString(), "0.30") << "the plug-in only knows its present value";
}

TEST_F(VSTPluginTest, SavesItsState) {
    for (const std::int32_t id : {kGainID, kSynthID}) {
        const auto plugin = Load(id);
        plugin->GetPresets().Get(1).Apply();
        plugin->GetAudioProcessor().GetParameters().Get(0).SetValue(0.125);
        plugin->GetAudioProcessor().SetBypass(true);
        CMemDataObject state;
        EXPECT_TRUE(plugin->Serialize(state));
        EXPECT_EQ(state.HasValue("chunk"), id == kSynthID);
        EXPECT_EQ(state.HasValue("p1"), id == kGainID);
        EXPECT_EQ(Serialization::ReadText(state, "programName"), "Loud");

        const auto restored = Load(id);
        EXPECT_TRUE(restored->DeSerialize(state));
        EXPECT_TRUE(restored->GetAudioProcessor().IsBypassed());
        EXPECT_EQ(restored->GetAudioProcessor().GetParameters().Get(0).GetValue(), 0.125);

        const auto other = Load(kGainID + kSynthID - id);
        EXPECT_FALSE(other->DeSerialize(state));
        EXPECT_FALSE(other->GetAudioProcessor().IsBypassed());
        EXPECT_EQ(other->GetAudioProcessor().GetParameters().Get(0).GetValue(), 0.5);
    }
}

TEST_F(VSTPluginTest, UndoesAChangeOfProgramAndNothingElse) {
    const auto gain = Load(kGainID);
    auto& params = gain->GetAudioProcessor().GetParameters();
    Serialization::CIncrementalHistoryManager history(gain.get());
    history.SetRestoreFlattenedStates(true);
    params.Get(1).SetValue(0.75);
    history.AddState();
    gain->GetPresets().Get(1).Apply();
    params.Get(1).SetValue(0.75);
    history.AddState();
    history.Undo();
    EXPECT_EQ(params.Get(0).GetValue(), 0.5);
    EXPECT_EQ(params.Get(1).GetValue(), 0.75) << "it is the same in both steps";
}

TEST_F(VSTPluginTest, KeepsAChunkThatUndoLeavesOut) {
    const auto synth = Load(kSynthID);
    DataModel::ICaptureParam& param = synth->GetAudioProcessor().GetParameters().Get(0);
    CMemDataObject session;
    synth->Serialize(session);
    session.RemoveValue("version");
    EXPECT_TRUE(synth->DeSerialize(session));
    Serialization::CIncrementalHistoryManager history(synth.get());
    history.SetRestoreFlattenedStates(true);
    history.AddState();
    synth->GetPresets().Get(1).Apply();
    param.SetValue(0.5);
    history.AddState();
    param.SetValue(0.125);
    history.AddState();
    module.TakeCalls();
    history.Undo();
    EXPECT_EQ(module.TakeCalls(), "chunk:0 ") << "the session was of the first version, the undo step isn't";
    history.Undo();
    EXPECT_EQ(module.TakeCalls(), "program:0 chunk:0 ");
    EXPECT_EQ(param.GetValue(), 0.5);
}

TEST_F(VSTPluginTest, ReadsStatesOfOneProgram) {
    const auto synth = Load(kSynthID);
    CMemDataObject state;
    state.WriteInt("version", 1);
    state.WriteBool("bypassed", false);
    state.WriteInt("uniqueID", kSynthID);
    state.WriteData("chunk", "0.75", 4);
    state.WriteInt("programNumber", 1);
    EXPECT_TRUE(synth->DeSerialize(state));
    EXPECT_EQ(module.TakeCalls(), "chunk:1 ");
    state.WriteInt("version", 2);
    state.WriteInt("programNumber", 99);
    EXPECT_TRUE(synth->DeSerialize(state));
    EXPECT_EQ(module.TakeCalls(), "chunk:0 ") << "a program that isn't there isn't asked for";
    EXPECT_EQ(synth->GetAudioProcessor().GetParameters().Get(0).GetValue(), 0.75);
}

/// Does nothing but have a size.
class CIdleEditor : public PluginHost::CHostedEditor {
    bool OpenPluginView(GUI::NativeObject*) override { return true; }
    void ClosePluginView() override {}
};

TEST(HostedEditorTest, TakesSizesOnItsOwnThreadAndOnlyPossibleOnes) {
    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 400, 300});
    CIdleEditor editor;
    editor.Resize(50, 50);
    ASSERT_TRUE(editor.Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
    std::thread([&] { editor.Resize(640, 480); }).join();
    EXPECT_EQ(editor.GetSize(), C2DSize());
    editor.Idle();
    EXPECT_EQ(editor.GetSize(), C2DSize(640, 480));
    editor.Resize(-1, 100);
    editor.Resize(100, (1ll << 32) + 100);
    EXPECT_EQ(editor.GetSize(), C2DSize(640, 480));
}

TEST_F(VSTPluginTest, ShowsItsEditor) {
    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 400, 300});
    auto* view = Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel);
    const auto gain = Load(kGainID), synth = Load(kSynthID);
    EXPECT_FALSE(gain->GetEditor());
    Plugin::IPluginEditor* editor = synth->GetEditor();
    ASSERT_TRUE(editor);
    CEventCounter resized(editor->GetSizeChangeEvent());
    DataModel::ICaptureParam& param = synth->GetAudioProcessor().GetParameters().Get(0);
    CEventCounter changed(param.GetValueChangedEvent()), grabbed(param.GetBeginCaptureEvent());

    EXPECT_TRUE(editor->Open(view));
    EXPECT_EQ(module.TakeCalls(), "edit:1 ");
    EXPECT_EQ(editor->GetSize(), C2DSize(200, 100));
    EXPECT_EQ(resized.Take(), 1);
    editor->Idle();
    EXPECT_EQ(editor->GetSize(), C2DSize(300, 150));
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(grabbed.Take(), 1);
    EXPECT_FALSE(param.IsCaptured());
    editor->Close();
    editor->Close();
    EXPECT_EQ(module.TakeCalls(), "editclose:0 ");
    EXPECT_EQ(editor->GetSize(), C2DSize());
}

}
}
