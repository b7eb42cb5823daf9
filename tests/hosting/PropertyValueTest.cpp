#include <gtest/gtest.h>

#include <filesystem>

#include "audio/IFilterProductInfo.h"
#include "audio/IProcessInfo.h"
#include "core/DynamicObject.h"
#include "core/ObjectFactory.h"
#include "core/TypeSerializer.h"
#include "datamodel/CaptureString.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "tests/core/Streams.h"
#include "tests/hosting/TestModule.h"

namespace Nexel::Audio {
namespace {

using namespace Serialization;
using DataModel::Objects::IDynamicPropertyValue;
using PluginHost::IAudioPluginPropertyValue;
using VSTHost::CVSTPluginPropertyValue;

constexpr std::int32_t kGainID = 5, kSynthID = 9;

Plugin::IAudioPlugin* GetPlugin(IDynamicPropertyValue& value) {
    return Runtime::QueryObject<Plugin::IAudioPlugin>(value);
}

DataModel::ICaptureParam& GetGain(IDynamicPropertyValue& value) {
    return GetPlugin(value)->GetAudioProcessor().GetParameters().Get(0);
}

/// The test plug-ins' folder as the user's preference.
class CPreferences : public Runtime::INamedObjectsFactory {
public:
    void* Create(const char* name, const char* interfaceId) override {
        if (Core::CCharString(name) != "vst_plugins_path_x86" ||
            Core::CCharString(interfaceId) != Runtime::TypeIdOf<DataModel::ICaptureString>())
            return nullptr;
        auto* text = new DataModel::Objects::CCaptureString;
        text->SetValue(folder);
        return static_cast<DataModel::ICaptureString*>(text);
    }

    const char* folder = TEST_PLUGINS;
};

class PropertyValueTest : public testing::Test {
protected:
    static constexpr DSP::AudioProcessingContext kAudio{48000, 512, 2, 2, 1, 1};

    void Connect(CVSTPluginPropertyValue& value) {
        value.ConnectPreferences(preferences);
        value.AudioInit(kAudio);
    }
    void Load(CVSTPluginPropertyValue& value, std::int32_t id) {
        Connect(value);
        ASSERT_TRUE(value.LoadPlugin(module.GetPath(), id));
    }

    CTestModule module{"Tools.vst"};
    CPreferences preferences;
};

TEST_F(PropertyValueTest, SetsThePluginUpWhenSomethingChanges) {
    CVSTPluginPropertyValue value;
    EXPECT_FALSE(GetPlugin(value));
    Load(value, kGainID);
    EXPECT_NE(module.TakeCalls().find("rate:48000 size:512 on:1"), std::string::npos);
    value.AudioInit(kAudio);
    EXPECT_EQ(module.TakeCalls(), "");
    DSP::AudioProcessingContext changed = kAudio;
    changed.outputBuses = 2;
    value.AudioInit(changed);
    EXPECT_EQ(module.TakeCalls(), "on:0 rate:48000 size:512 on:1 ");

    DSP::CProcessorIOMap map;
    EXPECT_FALSE(Runtime::QueryObject<DSP::CProcessorIOMap>(static_cast<IDynamicPropertyValue&>(value)));
    map.SetInputsCount(1);
    value.SetIOMap(map);
    value.SetIOMap(map);
    EXPECT_EQ(module.TakeCalls(), "on:0 rate:48000 size:512 on:1 ");
    EXPECT_TRUE(Runtime::QueryObject<DSP::CProcessorIOMap>(static_cast<IDynamicPropertyValue&>(value)));
    EXPECT_EQ(GetPlugin(value)->GetAudioProcessor().GetCurrentIOConfiguration().GetInputs().GetCount(), 1);
}

TEST_F(PropertyValueTest, SharesThePluginWithItsCopies) {
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    std::unique_ptr<IDynamicPropertyValue> copy(value.Clone());
    EXPECT_EQ(GetPlugin(*copy), GetPlugin(value));
    EXPECT_FALSE(copy->IsEqual(value)) << "it may have changed the state";
    ASSERT_TRUE(value.LoadPlugin(module.GetPath(), kSynthID));
    EXPECT_STREQ(GetPlugin(*copy)->GetProductInfo().GetName(), "Test Gain");
    module.TakeCalls();
    copy.reset();
    EXPECT_EQ(module.TakeCalls(), "on:0 close:0 ");
}

TEST_F(PropertyValueTest, IsSavedWithItsPlugin) {
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    GetGain(value).SetValue(0.125);
    CMemDataObject document;
    EXPECT_TRUE(value.Serialize(document));
    EXPECT_EQ(ReadText(document, "type"), "vst");
    EXPECT_EQ(ReadText(document, "path"), "Tools") << "within the user's folder";
    EXPECT_EQ(ReadText(document, "pluginName"), "Test Gain");
    EXPECT_TRUE(document.HasValue("plugin5"));

    const auto created = Runtime::CreateObjectAs<IAudioPluginPropertyValue>(CVSTPluginPropertyValue::kTypeId);
    ASSERT_TRUE(created);
    auto& restored = *Runtime::QueryObject<CVSTPluginPropertyValue>(*created);
    Connect(restored);
    EXPECT_TRUE(restored.DeSerialize(document));
    ASSERT_TRUE(GetPlugin(restored));
    EXPECT_EQ(GetGain(restored).GetValue(), 0.125);

    // The same plug-in only gets its state.
    const Plugin::IAudioPlugin* running = GetPlugin(restored);
    GetGain(restored).SetValue(1.0);
    EXPECT_TRUE(restored.DeSerialize(document));
    EXPECT_EQ(GetPlugin(restored), running);
    EXPECT_EQ(GetGain(restored).GetValue(), 0.125);

    CIncrementalDocument nothing;
    EXPECT_TRUE(restored.DeSerialize(nothing));
    EXPECT_EQ(GetPlugin(restored), running);
}

TEST_F(PropertyValueTest, KeepsTheStateOfAMissingPlugin) {
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    GetGain(value).SetValue(0.125);
    CMemDataObject document;
    value.Serialize(document);
    document.WriteString("path", "/gone/Away/Tools");

    CVSTPluginPropertyValue missing;
    Connect(missing);
    EXPECT_TRUE(missing.DeSerialize(document));
    EXPECT_FALSE(GetPlugin(missing));
    EXPECT_FALSE(missing.GetPluginItem());
    EXPECT_STREQ(missing.GetPluginName().GetString(), "Test Gain");
    EXPECT_STREQ(missing.GetPath(), "/gone/Away/Tools.vst");
    CVSTPluginPropertyValue copy(missing);
    CMemDataObject again;
    copy.Serialize(again);
    EXPECT_EQ(ToXml(again).size(), ToXml(document).size());

    // It is found again in another place, and only there.
    EXPECT_FALSE(copy.ReloadPlugin("/gone/Tools.vst"));
    EXPECT_TRUE(copy.ReloadPlugin(module.GetPath()));
    EXPECT_EQ(GetGain(copy).GetValue(), 0.125);

    // What waited for one plug-in is nothing for another.
    EXPECT_TRUE(missing.LoadPlugin(module.GetPath(), kSynthID));
    EXPECT_EQ(GetGain(missing).GetValue(), 0.5);
}

TEST_F(PropertyValueTest, SurvivesAPluginThatCanNotBeLoadedAgain) {
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    GetGain(value).SetValue(0.125);
    EXPECT_FALSE(value.LoadPlugin("/gone/Tools.vst", kGainID));
    EXPECT_TRUE(value.LoadPlugin(module.GetPath(), kGainID));
    EXPECT_EQ(GetGain(value).GetValue(), 0.125);
}

TEST_F(PropertyValueTest, KeepsTheStateWhenTheFileHoldsAnotherPlugin) {
    const std::string state = R"(<plugin21 version="2" bypassed="0" uniqueID="21" p0="0.125" programNumber="0" programName="Mine"/>)";
    const std::string document = R"(<r type="vst" path="Tools" pluginID="21" savedState="1" pluginName="Old">)" + state + "</r>";
    CVSTPluginPropertyValue value;
    Connect(value);
    EXPECT_TRUE(FromXml(document.c_str(), value));
    EXPECT_FALSE(GetPlugin(value));
    EXPECT_STREQ(value.GetPluginName().GetString(), "Old");
    EXPECT_NE(ToXml(value).find(R"(p0="0.125")"), std::string::npos);
}

/// Whoever reads a property throws a value away that reports a failure.
TEST_F(PropertyValueTest, TakesWhatThereIsOfAState) {
    const struct {
        const char* why;
        const char* path;
        const char* state;
    } cases[] = {
        {"saved before it had its second parameter", "Tools", R"(<plugin5 version="2" bypassed="0" uniqueID="5" p0="0.125"/>)"},
        {"under the old key", "Tools", R"(<plugin bypassed="0" uniqueID="5" p0="0.125" p1="0"/>)"},
        {"of the first version, and missing", "Gone", R"(<plugin5 bypassed="0" uniqueID="5" p0="0.125" p1="0"/>)"},
    };
    for (const auto& each : cases) {
        const std::string document = std::string(R"(<r pluginID="5" savedState="1" path=")") + each.path + "\">" + each.state + "</r>";
        CVSTPluginPropertyValue value;
        Connect(value);
        EXPECT_TRUE(FromXml(document.c_str(), value)) << each.why;
        EXPECT_NE(ToXml(value).find(R"(p0="0.125")"), std::string::npos) << each.why;
    }
}

TEST_F(PropertyValueTest, KeepsTheStateWhenUndoGoesBackToAnotherFile) {
    const std::string copy = testing::TempDir() + "Tools-" + std::to_string(getpid()) + ".vst";
    std::filesystem::create_symlink(TEST_PLUGINS "/Tools.vst/Contents/MacOS/Tools", copy);
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    GetGain(value).SetValue(0.125);
    CIncrementalHistoryManager history(&value);
    history.SetRestoreFlattenedStates(true);
    history.AddState();
    EXPECT_TRUE(value.ReloadPlugin(copy.c_str()));
    GetGain(value).SetValue(0.125);
    history.AddState();
    history.Undo();
    EXPECT_STREQ(value.GetPath(), module.GetPath());
    EXPECT_EQ(GetGain(value).GetValue(), 0.125);
    std::filesystem::remove(copy);
}

TEST_F(PropertyValueTest, FindsAModuleThatIsAPlainLibrary) {
    const CModuleFolder folder;
    preferences.folder = folder.GetPath();
    const std::string path = folder.Add("Tools-1.2.so", kToolsLibrary);
    CVSTPluginPropertyValue value, restored;
    Connect(value);
    ASSERT_TRUE(value.LoadPlugin(path.c_str(), kGainID));
    GetGain(value).SetValue(0.125);
    CMemDataObject document;
    value.Serialize(document);
    EXPECT_EQ(ReadText(document, "path"), "Tools-1.2");

    // A bundle of the same name holds something else.
    folder.Add("Tools-1.2.vst", "Units.component");
    Connect(restored);
    EXPECT_TRUE(restored.DeSerialize(document));
    const Plugin::IAudioPlugin* running = GetPlugin(restored);
    ASSERT_TRUE(running);
    EXPECT_EQ(restored.GetPath(), path);
    EXPECT_EQ(GetGain(restored).GetValue(), 0.125);

    // One that runs doesn't need its file for a preset or an undo step.
    std::filesystem::remove(path);
    EXPECT_TRUE(restored.DeSerialize(document));
    EXPECT_EQ(GetPlugin(restored), running);
}

TEST_F(PropertyValueTest, IsSavedWithItsWholePathWhenTheUserHasNoFolder) {
    preferences.folder = "";
    CVSTPluginPropertyValue value;
    Load(value, kGainID);
    CMemDataObject document;
    value.Serialize(document);
    EXPECT_EQ(ReadText(document, "path"), TEST_PLUGINS "/Tools");
}

TEST_F(PropertyValueTest, TellsOfDamagedDocuments) {
    CVSTPluginPropertyValue value;
    CMemDataObject document;
    value.Serialize(document);
    EXPECT_TRUE(value.DeSerialize(document));
    EXPECT_FALSE(value.GetPluginItem());
    for (const char* key : {"path", "savedState"}) {
        CMemDataObject damaged = document;
        damaged.RemoveValue(key);
        EXPECT_FALSE(CVSTPluginPropertyValue().DeSerialize(damaged)) << key;
    }
}

}
}
