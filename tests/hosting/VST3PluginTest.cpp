#include <dlfcn.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "audio/AudioInitParams.h"
#include "audio/IOConfigurationMatching.h"
#include "hosting/vst3/VST3PluginAdapter.h"
#include "hosting/vst3/VST3PluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "tests/core/Streams.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/hosting/Streams.h"
#include "tests/hosting/TestModule.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Audio::VST3Host {
namespace {

using Core::C2DSize;
using Serialization::CMemDataObject;
using Channels = CTestStreams::Channels;

const FUID kSplit(0x00112233, 0x44556677, 0x8899aabb, 0xccddeeff), kSplitController(1, 0, 0, 0), kSingle(2, 0, 0, 0);
/// The first of the parameters can't be automated.
constexpr int kGain = 1;

class VST3PluginTest : public testing::Test {
protected:
    ~VST3PluginTest() override {
        EXPECT_EQ(module.Call("CountObjects"), 0) << "all references are given back";
        EXPECT_EQ(module.Call("CountEntries"), 0) << "every entry has its exit";
    }

    std::unique_ptr<CVST3PluginAdapter> Load(const FUID& id) {
        auto plugin = CVST3PluginAdapter::Create(module.GetPath(), id);
        module.TakeCalls();
        return plugin;
    }
    static void Initialize(CVST3PluginAdapter& plugin, int configuration = 0) {
        DSP::CAudioInitParams params;
        params.ioConfigurationIndex = configuration;
        plugin.GetAudioProcessor().Initialize(48000, params);
    }
    static Channels Play(CVST3PluginAdapter& plugin, const Channels& input, int outputs = 2) {
        CTestStreams in(input), out(outputs, static_cast<int>(input[0].size()), 9.0f);
        plugin.GetAudioProcessor().Process({&in, &out, static_cast<int>(input[0].size())});
        return out.GetSamples();
    }
    static DataModel::ICaptureParam& GetGain(CVST3PluginAdapter& plugin) {
        return plugin.GetAudioProcessor().GetParameters().Get(kGain);
    }

    CTestModule module{"Rack.vst3"};
};

TEST_F(VST3PluginTest, ListsTheEffectsOfAModule) {
    const auto classes = CVST3PluginAdapter::GetPluginClasses(module.GetPath());
    ASSERT_EQ(classes.size(), 2u);
    EXPECT_EQ(classes[1].classID, kSingle);
    EXPECT_STREQ(classes[1].name.GetString(), "Single");
    const std::string other = std::string(TEST_PLUGINS) + "/Tools.vst";
    EXPECT_TRUE(CVST3PluginAdapter::GetPluginClasses(other.c_str()).empty()) << "a module of another kind is left alone";
    EXPECT_FALSE(CVST3PluginAdapter::Create(module.GetPath(), kSplitController)) << "it doesn't play";
    EXPECT_FALSE(CVST3PluginAdapter::Create(module.GetPath(), {}));
}

TEST_F(VST3PluginTest, GoesThroughItsLifeInOrder) {
    for (const FUID& id : {kSplit, kSingle}) {
        module.TakeCalls();
        auto plugin = CVST3PluginAdapter::Create(module.GetPath(), id);
        ASSERT_TRUE(plugin);
        EXPECT_EQ(module.TakeCalls(), "initialize:1 ") << "once, also when both halves are one object";
        EXPECT_STREQ(plugin->GetProductInfo().GetName(), id == kSplit ? "Split" : "Single");
        EXPECT_STREQ(plugin->GetProductInfo().GetVersion(), "1.2");
        EXPECT_EQ(plugin->GetAudioProcessor().GetTailSize(), -1);
        Initialize(*plugin);
        EXPECT_EQ(module.TakeCalls(), "active:0 setup:1024 bus:1 notes:1 bus:1 notes:1 active:1 processing:1 ");
        plugin.reset();
        EXPECT_EQ(module.TakeCalls(), "processing:0 active:0 terminate:0 ");
    }
}

TEST_F(VST3PluginTest, LeavesAModuleAfterItsLastPlugin) {
    auto first = Load(kSplit);
    const auto second = Load(kSplit);
    CVST3PluginAdapter::GetPluginClasses(module.GetPath());
    first.reset();
    EXPECT_EQ(module.Call("CountEntries"), 3);
}

TEST_F(VST3PluginTest, UnloadsOnlyModulesThatHaveEnded) {
    const struct {
        std::string name;
        bool loads, stays;
    } cases[] = {{"Sound", true, false},      {"FactoryFails", false, false}, {"InitializeFails", false, false},
                 {"EntryFails", false, true}, {"TerminateFails", true, true}, {"ExitFails", true, true}};
    const auto getPath = [](const std::string& name) { return testing::TempDir() + name + std::to_string(getpid()) + ".vst3"; };
    for (const auto& [name, loads, stays] : cases) {
        const std::string path = getPath(name);
        std::filesystem::copy_file(TEST_PLUGINS "/Rack.vst3/Contents/MacOS/Rack", path);
        EXPECT_EQ(CVST3PluginAdapter::Create(path.c_str(), kSplit) != nullptr, loads) << name;
        EXPECT_EQ(dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD) != nullptr, stays) << name;
        std::filesystem::remove(path);
    }

    const std::string text = getPath("Text");
    std::ofstream(text) << "no plug-in";
    EXPECT_FALSE(CVST3PluginAdapter::Create(text.c_str(), kSplit));
    std::filesystem::remove(text);
}

TEST_F(VST3PluginTest, GoesWhileItTellsOfEdits) {
    const CModuleFolder folder;
    const std::string path = folder.Add("EditsElsewhere.vst3", "Rack.vst3/Contents/MacOS/Rack");
    for (int round = 0; round < 100; ++round)
        EXPECT_TRUE(CVST3PluginAdapter::Create(path.c_str(), kSingle));
}

TEST_F(VST3PluginTest, RunsTimersWithoutAnEditorAsLongAsTheirOwnersLive) {
    AppKit::Driver driver;
    auto first = Load(kSplit), second = Load(kSplit);
    const auto countTimers = [&] {
        module.Call("TakeTicks");
        driver.Wait(0.1);
        return module.Call("TakeTicks");
    };
    driver.Wait(0.05);
    EXPECT_EQ(countTimers(), 3) << "the module's, and one for each plug-in";
    first.reset();
    EXPECT_EQ(countTimers(), 2);
    std::thread([&] { second.reset(); }).join();
    EXPECT_EQ(countTimers(), 0);
}

TEST_F(VST3PluginTest, FindsOutWhatThePluginCanDo) {
    const auto plugin = Load(kSplit);
    const DSP::IProcessInfo& process = plugin->GetAudioProcessor().GetProcessInfo();
    ASSERT_EQ(process.GetIOConfigurations().GetCount(), 2) << "stereo, as it starts, and mono";
    EXPECT_EQ(process.GetInputs().GetCount(), 2);
    EXPECT_EQ(process.GetIOConfigurations().Get(1).GetInputs().GetCount(), 1);
    EXPECT_STREQ(process.GetIOConfigurations().Get(0).GetOutputBuses().Get(0).GetName(), "Out");
    Initialize(*plugin, 1);
    EXPECT_EQ(Play(*plugin, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {1, 2}})) << "mono is heard on both sides";
}

TEST_F(VST3PluginTest, FeedsASideChainWhenThatIsChosen) {
    const auto plugin = Load(kSingle);
    const Channels input{{1}, {2}, {10}};
    Initialize(*plugin);
    EXPECT_EQ(Play(*plugin, input), (Channels{{1}, {2}}));
    Initialize(*plugin, DSP::FindBestIOConfiguration(plugin->GetAudioProcessor().GetProcessInfo(), 3, 2, 2, 1));
    EXPECT_EQ(Play(*plugin, input), (Channels{{11}, {12}}));
}

TEST_F(VST3PluginTest, SendsChangesWithTheNextBlock) {
    const auto plugin = Load(kSplit);
    Initialize(*plugin);
    DataModel::ICaptureParam& gain = GetGain(*plugin);
    CEventCounter changed(gain.GetValueChangedEvent());
    const DataModel::Objects::IConstParamInfo& info = gain.GetInfo();
    EXPECT_STREQ(info.GetName(), "Gain \u00e9");
    EXPECT_EQ(info.GetMin(), -24);
    EXPECT_EQ(info.GetPositionMapper().ValueToPosition(12), 0.75);
    EXPECT_STREQ(GetValueText(info.GetValueToText(), 12).GetString(), "12 loud");
    double typed = 0;
    EXPECT_TRUE(info.GetValueToText().TextToValue("max", typed));
    EXPECT_EQ(typed, 24);
    EXPECT_FALSE(info.GetValueToText().TextToValue("?", typed));

    module.TakeCalls();
    gain.SetValue(24);
    gain.SetValue(24);
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(gain.GetValue(), 24);
    EXPECT_EQ(Play(*plugin, {{1, 2}, {3, 4}}), (Channels{{2, 4}, {6, 8}}));
    Play(*plugin, {std::vector<float>(1500)});
    EXPECT_EQ(module.TakeCalls(), "process:2 param:20 process:1024 process:476 ");
    plugin->GetAudioProcessor().SetParameterValue(kGain, 0);
    EXPECT_EQ(changed.Take(), 0);
    EXPECT_EQ(Play(*plugin, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {3, 4}}));
}

TEST_F(VST3PluginTest, BypassesThePlugin) {
    const auto split = Load(kSplit), single = Load(kSingle);
    for (const auto& plugin : {split.get(), single.get()}) {
        Initialize(*plugin);
        plugin->GetAudioProcessor().SetBypass(true);
        EXPECT_TRUE(plugin->GetAudioProcessor().IsBypassed());
        GetGain(*plugin).SetValue(24);
    }
    module.TakeCalls();
    EXPECT_EQ(Play(*split, {{1, 2, 3}, {4, 5, 6}}), (Channels{{0, 0, 1}, {0, 0, 4}})) << "late by the latency";
    EXPECT_EQ(module.TakeCalls(), "process:0 param:20 ") << "it still hears of changes";
    Play(*split, {{1}});
    split->GetAudioProcessor().SetBypass(false);
    Play(*split, {{1}});
    EXPECT_EQ(module.TakeCalls(), "process:1 param:20 ") << "once more with samples, since some listen only then";
    EXPECT_EQ(Play(*single, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {3, 4}}));
    EXPECT_EQ(module.TakeCalls(), "process:2 param:30 param:20 ");
}

TEST_F(VST3PluginTest, PassesNotesOnAndBack) {
    const auto plugin = Load(kSplit);
    Initialize(*plugin);
    using Messages = std::vector<std::vector<int>>;
    MIDI::CBufferMIDITarget input(8), output(8);
    for (const auto& message : Messages{{0x90, 60, 127}, {0xb0, 1, 2}, {0x8f, 60, 33}, {0xa3, 61, 64}, {0x92, 62, 0}}) {
        MIDI::CMIDIEvent event;
        std::copy(message.begin(), message.end(), event.GetData());
        event.SetTime(1100);
        input.SendEvent(event);
    }
    CTestStreams out(2, 1500);
    plugin->GetAudioProcessor().Process({nullptr, &out, 1500, nullptr, &input.GetEvents(), &output});
    Messages returned;
    for (int i = 0; i < output.GetEvents().GetCount(); ++i) {
        const MIDI::IConstMIDIEvent& event = output.GetEvents().Get(i);
        returned.emplace_back(event.GetData(), event.GetData() + 3);
        EXPECT_EQ(event.GetTime(), 1100);
    }
    EXPECT_EQ(returned, (Messages{{0x90, 60, 127}, {0x8f, 60, 33}, {0xa3, 61, 64}, {0x82, 62, 0}}))
        << "controllers have no place there, and a note without velocity ends";

    plugin->GetAudioProcessor().SetBypass(true);
    GetGain(*plugin).SetValue(24);
    module.TakeCalls();
    Play(*plugin, {{1}});
    EXPECT_EQ(module.TakeCalls(), "process:0 param:20 ") << "the notes don't come again";
}

TEST_F(VST3PluginTest, SavesItsState) {
    for (const FUID& id : {kSplit, kSingle}) {
        const auto plugin = Load(id), restored = Load(id);
        Initialize(*plugin);
        Initialize(*restored);
        // No block comes before it is saved.
        GetGain(*plugin).SetValue(12);
        CMemDataObject state;
        module.TakeCalls();
        EXPECT_TRUE(plugin->Serialize(state));
        EXPECT_EQ(module.TakeCalls(), "process:0 param:20 ") << "no sound is made up for one that listens without";
        EXPECT_EQ(state.HasValue("controllerChunk"), id == kSingle);
        GetGain(*restored).SetValue(-24);
        EXPECT_TRUE(restored->DeSerialize(state));
        EXPECT_EQ(GetGain(*restored).GetValue(), 12);
        EXPECT_EQ(Play(*restored, {{1}}, 1), (Channels{{1.5}}));
        // Back to what it was before the state came.
        GetGain(*restored).SetValue(0);
        EXPECT_EQ(Play(*restored, {{1}}, 1), (Channels{{1}}));
        state.RemoveValue("chunk");
        EXPECT_FALSE(restored->DeSerialize(state));
    }
}

TEST_F(VST3PluginTest, IsEditedBypassedAndSavedWhileItPlays) {
    const auto plugin = Load(kSplit), restored = Load(kSplit);
    Initialize(*plugin);
    const std::jthread audio([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            Play(*plugin, {{1, 2}});
            std::this_thread::yield();
        }
    });
    for (int i = 0; i < 200; ++i) {
        plugin->GetAudioProcessor().SetBypass(i % 3 == 0);
        GetGain(*plugin).SetValue(i % 2 ? 12 : -12);
        CMemDataObject state;
        ASSERT_TRUE(plugin->Serialize(state) && restored->DeSerialize(state));
        ASSERT_EQ(GetGain(*restored).GetValue(), i % 2 ? 12 : -12);
    }
}

TEST_F(VST3PluginTest, OffersItsPrograms) {
    const auto split = Load(kSplit), single = Load(kSingle);
    EXPECT_EQ(single->GetPresets().GetCount(), 0);
    ASSERT_EQ(split->GetPresets().GetCount(), 3);
    EXPECT_STREQ(split->GetPresets().Get(2).GetName(), "Loud");
    Initialize(*split);
    EXPECT_TRUE(split->GetPresets().Get(2).Apply());
    EXPECT_EQ(Play(*split, {{1}}, 1), (Channels{{2}}));

    GetGain(*split).SetValue(12);
    Play(*split, {{1}});
    split->GetPresets().Get(2).Apply();
    EXPECT_EQ(Play(*split, {{1}}, 1), (Channels{{2}})) << "the same one again takes the edit back";
}

TEST_F(VST3PluginTest, ShowsItsEditor) {
    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 400, 300});
    auto* view = Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel);
    const auto plugin = Load(kSingle);
    EXPECT_FALSE(Load(kSplit)->GetEditor());
    Plugin::IPluginEditor* editor = plugin->GetEditor();
    ASSERT_TRUE(editor);
    CEventCounter changed(GetGain(*plugin).GetValueChangedEvent()), grabbed(GetGain(*plugin).GetBeginCaptureEvent());
    module.TakeCalls();
    const int closed = module.Call("CountObjects");
    EXPECT_TRUE(editor->Open(view));
    EXPECT_EQ(module.Call("CountObjects") - closed, 2) << "the view, which goes again, and its messenger";
    EXPECT_EQ(editor->GetSize(), C2DSize(300, 150));
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(grabbed.Take(), 1);
    EXPECT_EQ(GetGain(*plugin).GetValue(), 12);
    driver.Wait(0.05);
    EXPECT_EQ(module.TakeCalls(), "attached:0 ");
    driver.Wait(0.5);
    EXPECT_EQ(module.TakeCalls(), "timer:0 read:7 ");
    editor->Close();
    editor->Close();
    EXPECT_EQ(module.TakeCalls(), "removed:0 released:0 ");

    EXPECT_TRUE(editor->Open(view));
    EXPECT_EQ(editor->GetSize(), C2DSize(300, 150));
    editor->Close();
    driver.Wait(0.5);
    EXPECT_EQ(module.TakeCalls(), "attached:0 removed:0 released:0 ") << "what it has left registered is not called";
}

TEST_F(VST3PluginTest, IsTheValueOfAProperty) {
    CVST3PluginPropertyValue value;
    ASSERT_TRUE(value.LoadPlugin(module.GetPath(), kSplit));
    CMemDataObject document;
    EXPECT_TRUE(value.Serialize(document));
    const std::string id = "00112233445566778899AABBCCDDEEFF";
    EXPECT_EQ(Serialization::ReadText(document, "pluginID"), id);
    EXPECT_TRUE(document.HasValue(("plugin" + id).c_str()));
    CVST3PluginPropertyValue restored;
    EXPECT_TRUE(restored.DeSerialize(document));
    EXPECT_TRUE(restored.IsSamePlugin(value));
    EXPECT_TRUE(restored.GetPluginItem());

    document.WriteString("pluginID", "zz112233445566778899AABBCCDDEEFF");
    CVST3PluginPropertyValue broken;
    broken.DeSerialize(document);
    EXPECT_FALSE(broken.GetPluginItem());
    document.RemoveValue("pluginID");
    EXPECT_FALSE(broken.DeSerialize(document));
}

}
}
