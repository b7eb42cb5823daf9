#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "audio/AudioInitParams.h"
#include "hosting/au/AUPluginAdapter.h"
#include "hosting/au/AUPluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/Streams.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/host/TemporaryFolder.h"
#include "tests/hosting/Streams.h"
#include "tests/hosting/TestModule.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::Audio::AUHost {
namespace {

using AudioUnits::FourCharCode;
using Core::C2DSize;
using Serialization::CMemDataObject;
using Channels = CTestStreams::Channels;

constexpr AUPluginID kGainID{FourCharCode("aufx"), FourCharCode("gain"), FourCharCode("Test")};
constexpr AUPluginID kKeysID{FourCharCode("aumu"), FourCharCode("keys"), FourCharCode("Test")};

class AUPluginTest : public testing::Test {
protected:
    AUPluginTest() { SetAUPluginsFolder(TEST_PLUGINS); }
    ~AUPluginTest() override { SetAUPluginsFolder(nullptr); }

    std::unique_ptr<CAUPluginAdapter> Load() {
        auto plugin = CAUPluginAdapter::Create(kGainID);
        module.TakeCalls();
        return plugin;
    }
    static void Initialize(CAUPluginAdapter& plugin, int configuration = 0) {
        DSP::CAudioInitParams params;
        params.ioConfigurationIndex = configuration;
        plugin.GetAudioProcessor().Initialize(48000, params);
    }
    static Channels Play(CAUPluginAdapter& plugin, const Channels& input, int outputs = 2) {
        CTestStreams in(input), out(outputs, static_cast<int>(input[0].size()), 9.0f);
        plugin.GetAudioProcessor().Process({&in, &out, static_cast<int>(input[0].size())});
        return out.GetSamples();
    }
    static DataModel::ICaptureParam& GetGain(CAUPluginAdapter& plugin) { return plugin.GetAudioProcessor().GetParameters().Get(0); }

    AppKit::Driver driver;
    CTestModule module{"Units.component"};
};

TEST_F(AUPluginTest, FindsInstalledUnits) {
    const auto components = GetPluginComponents(module.GetPath());
    ASSERT_EQ(components.size(), 2u) << "an output is no plug-in";
    EXPECT_STREQ(components[0].name.GetString(), "Gain");
    EXPECT_STREQ(components[1].name.GetString(), "Units") << "the file's name stands in";
    EXPECT_EQ(components[1].id, kKeysID);

    const auto any = CAUPluginAdapter::Create({FourCharCode("aufx"), 0, 0});
    ASSERT_TRUE(any);
    EXPECT_STREQ(any->GetProductInfo().GetName(), "Gain");
    EXPECT_STREQ(any->GetProductInfo().GetManufacturer(), "Makers");
    EXPECT_EQ(any->GetProductInfo().GetProductCode(), DSP::EffectProduct);
    EXPECT_FALSE(CAUPluginAdapter::Create({}));
    EXPECT_FALSE(CAUPluginAdapter::Create(kKeysID)) << "it doesn't open";
    SetAUPluginsFolder(nullptr);
    EXPECT_TRUE(GetPluginComponents(module.GetPath()).empty());
    EXPECT_FALSE(CAUPluginAdapter::Create(kGainID));
}

TEST_F(AUPluginTest, ListsAUnitWithoutANameUnderItsBundles) {
    const TemporaryFolder folder;
    const std::string bundle = folder / "Units.component";
    std::filesystem::copy(module.GetPath(), bundle, std::filesystem::copy_options::recursive);
    std::ofstream(bundle + "/Contents/Info.plist") << R"(<?xml version="1.0" encoding="UTF-8"?><!DOCTYPE plist>
        <plist version="1.0"><dict>
            <key>CFBundleExecutable</key><string>Units</string>
            <key>CFBundleName</key><string>Keys &amp; Knobs</string>
        </dict></plist>)";
    SetAUPluginsFolder(folder.Get().c_str());
    const auto components = GetPluginComponents(bundle.c_str());
    ASSERT_EQ(components.size(), 2u);
    EXPECT_STREQ(components[0].name.GetString(), "Gain");
    EXPECT_STREQ(components[1].name.GetString(), "Keys & Knobs");
}

TEST_F(AUPluginTest, Plays) {
    auto plugin = Load();
    const DSP::IProcessInfo& process = plugin->GetAudioProcessor().GetProcessInfo();
    ASSERT_EQ(process.GetIOConfigurations().GetCount(), 2) << "without and with its side chain";
    EXPECT_EQ(process.GetIOConfigurations().Get(1).GetInputs().GetCount(), 3);
    EXPECT_EQ(Play(*plugin, {{1, 2}}), (Channels{{0, 0}, {0, 0}})) << "not set up yet";
    Initialize(*plugin);
    EXPECT_EQ(module.TakeCalls(), "rate:48000 frames:1024 on:1 ");
    EXPECT_EQ(plugin->GetAudioProcessor().GetLatency(), 480);
    EXPECT_EQ(plugin->GetAudioProcessor().GetTailSize(), -1);
    GetGain(*plugin).SetValue(2);
    EXPECT_EQ(Play(*plugin, {{1, 2}}, 3), (Channels{{2, 4}, {2, 4}, {0, 0}})) << "one input is for both sides";
    module.TakeCalls();
    Play(*plugin, {std::vector<float>(1500)});
    EXPECT_EQ(module.TakeCalls(), "render:1024 render:476 ");
    plugin->GetAudioProcessor().SetBypass(true);
    EXPECT_EQ(Play(*plugin, {{1, 2}, {3, 4}}), (Channels{{1, 2}, {3, 4}}));
    module.TakeCalls();
    plugin.reset();
    EXPECT_EQ(module.TakeCalls(), "on:0 close:0 ");
}

TEST_F(AUPluginTest, OffersTheChannelsThatAUnitCanDo) {
    using Infos = std::vector<AudioUnits::ChannelInfo>;
    Infos& infos = *module.Call<Infos*>("GetChannelInfos");
    // Each with one input bus and with two.
    const std::pair<Infos, int> cases[] = {{{{-1, -1}}, 2 * 8},   {{{-1, -1}, {2, 2}, {1, 2}}, 2 * 9},
                                           {{{-2, -2}}, 2 * 9},   {{{-1, 2}}, 0},
                                           {{{32767, 32767}}, 0}, {{{-32768, -32768}}, 4096}};
    for (const auto& [claimed, count] : cases) {
        infos = claimed;
        EXPECT_EQ(Load()->GetAudioProcessor().GetProcessInfo().GetIOConfigurations().GetCount(), count) << claimed.back().inputs;
    }

    infos = {{3, 3}};
    const auto plugin = Load();
    infos.clear();
    Initialize(*plugin);
    EXPECT_EQ(Play(*plugin, {{1, 2}}), (Channels{{0, 0}, {0, 0}})) << "it has refused what it offered";
}

TEST_F(AUPluginTest, PassesMIDIOnAndBack) {
    const auto plugin = Load();
    Initialize(*plugin);
    MIDI::CBufferMIDITarget input(2), output(2);
    MIDI::CMIDIEvent event;
    event.GetData()[0] = 0xc3;
    event.SetLength(2);
    event.SetTime(1200);
    input.SendEvent(event);
    CTestStreams out(2, 1500);
    plugin->GetAudioProcessor().Process({nullptr, &out, 1500, nullptr, &input.GetEvents(), &output});
    ASSERT_EQ(output.GetEvents().GetCount(), 1) << "the long message before it fits no event";
    EXPECT_EQ(output.GetEvents().Get(0).GetData()[0], 0xc3);
    EXPECT_EQ(output.GetEvents().Get(0).GetLength(), 2);
    EXPECT_EQ(output.GetEvents().Get(0).GetTime(), 1200);
}

TEST_F(AUPluginTest, TellsOfParameters) {
    const auto plugin = Load();
    DataModel::ICaptureParam& gain = GetGain(*plugin);
    const auto& mode = plugin->GetAudioProcessor().GetParameters().Get(1).GetInfo();
    EXPECT_STREQ(gain.GetInfo().GetUnit(), "dB");
    EXPECT_NEAR(gain.GetInfo().GetPositionMapper().ValueToPosition(10), 0.75, 1e-6);
    EXPECT_STREQ(GetValueText(gain.GetInfo().GetValueToText(), 10).GetString(), "10.00");
    EXPECT_EQ(mode.GetValueType(), 1);
    // Three of its own strings, from the minimum on, and one that the unit makes.
    const std::pair<double, const char*> texts[] = {{1, "Off"}, {2, "12 dB"}, {3, "Hard"}, {4, "Wall"}, {0, "0"}};
    for (const auto& [value, text] : texts) {
        EXPECT_STREQ(GetValueText(mode.GetValueToText(), value).GetString(), text);
        double read = -1;
        EXPECT_TRUE(mode.GetValueToText().TextToValue(text, read));
        EXPECT_EQ(read, value);
    }
}

TEST_F(AUPluginTest, TellsOfEditsOnTheMainThread) {
    std::unique_ptr<CAUPluginAdapter> plugin;
    std::thread([&] { plugin = Load(); }).join();
    DataModel::ICaptureParam& gain = GetGain(*plugin);
    std::string events;
    const auto note = [&events, main = std::this_thread::get_id()](char event) {
        return [&events, main, event] { events += std::this_thread::get_id() == main ? event : '?'; };
    };
    Tests::CLambdaCommand begun(note('(')), changed(note('v')), ended(note(')'));
    gain.GetBeginCaptureEvent().AddListener(begun);
    gain.GetValueChangedEvent().AddListener(changed);
    gain.GetEndCaptureEvent().AddListener(ended);
    const auto hear = [&](auto edit) {
        std::thread(edit).join();
        EXPECT_EQ(events, "");
        driver.Wait(0.2);
        return std::exchange(events, "");
    };

    EXPECT_EQ(hear([&] {
                  gain.BeginCapture();
                  for (const double value : {2, 3, 4})
                      gain.SetValue(value);
                  gain.EndCapture();
              }),
              "(v)");
    EXPECT_EQ(hear([&] { gain.SetValue(4); }), "") << "it has that value";
    EXPECT_EQ(hear([&] { gain.BeginCapture(); }), "(");
    EXPECT_EQ(hear([&] { gain.SetValue(5), gain.EndCapture(); }), "v)");
    EXPECT_EQ(hear([&] { gain.SetValue(6), plugin.reset(); }), "");
}

TEST_F(AUPluginTest, IsTheValueOfAProperty) {
    CAUPluginPropertyValue value;
    ASSERT_TRUE(value.LoadPlugin(kGainID, "Gain"));
    Plugin::IAudioPlugin& plugin = *value.GetPluginItem()->Get();
    ASSERT_EQ(plugin.GetPresets().GetCount(), 3);
    EXPECT_STREQ(plugin.GetPresets().Get(1).GetName(), "Preset 1") << "by its number, wherever it is listed";
    EXPECT_STREQ(plugin.GetPresets().Get(2).GetName(), "");
    EXPECT_TRUE(plugin.GetPresets().Get(1).Apply());
    CMemDataObject document;
    EXPECT_TRUE(value.Serialize(document));
    const std::string key = "plugin" + std::to_string(kGainID.type) + "_" + std::to_string(kGainID.manufacturer) + "_" +
                            std::to_string(kGainID.subType);
    EXPECT_TRUE(document.HasValue(key.c_str()));
    EXPECT_EQ(key.substr(0, 16), "plugin1635083896");

    CAUPluginPropertyValue restored;
    EXPECT_TRUE(restored.DeSerialize(document));
    ASSERT_TRUE(restored.GetPluginItem());
    EXPECT_EQ(restored.GetPluginItem()->Get()->GetAudioProcessor().GetParameters().Get(0).GetValue(), 3);

    // The state waits until the unit is installed.
    SetAUPluginsFolder(nullptr);
    CAUPluginPropertyValue missing;
    EXPECT_TRUE(missing.DeSerialize(document));
    EXPECT_FALSE(missing.GetPluginItem());
    EXPECT_STREQ(missing.GetPluginName().GetString(), "Gain");
    CMemDataObject again;
    missing.Serialize(again);
    SetAUPluginsFolder(TEST_PLUGINS);
    CAUPluginPropertyValue found;
    EXPECT_TRUE(found.DeSerialize(again));
    EXPECT_EQ(found.GetPluginItem()->Get()->GetAudioProcessor().GetParameters().Get(0).GetValue(), 3);
    document.RemoveValue("pluginID.type");
    EXPECT_FALSE(CAUPluginPropertyValue().DeSerialize(document));
}

TEST_F(AUPluginTest, ShowsItsEditor) {
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 400, 300});
    auto* view = Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel);
    const auto plugin = Load();
    Plugin::IPluginEditor* editor = plugin->GetEditor();
    ASSERT_TRUE(editor);
    CEventCounter changed(GetGain(*plugin).GetValueChangedEvent()), grabbed(GetGain(*plugin).GetBeginCaptureEvent());
    EXPECT_TRUE(editor->Open(view));
    EXPECT_EQ(editor->GetSize(), C2DSize(200, 100));
    editor->Idle();
    EXPECT_EQ(editor->GetSize(), C2DSize(300, 150));
    driver.Wait(0.2);
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(grabbed.Take(), 1);
    editor->Close();
    EXPECT_EQ(module.TakeCalls(), "view:1 view:0 ");
    EXPECT_EQ(editor->GetSize(), C2DSize());
}

}
}
