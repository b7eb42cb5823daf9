#include <cmath>

#include <gtest/gtest.h>

#include "UserHome.h"
#include "core/DynamicCollection.h"
#include "core/FilePath.h"
#include "datamodel/ParamInfo.h"
#include "math/ValueType.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/PackageInfo.h"
#include "plugin/PluginFolders.h"
#include "tests/datamodel/EventCounter.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using DataModel::Objects::CParamInfo;
using DataModel::Objects::IConstParamInfo;
using Tests::CUserHome;
using Tests::Take;

namespace {

using CInfos = CoreUtilities::TDynamicCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>;
using CSettings = CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting>;

CInfos MakeInfos(int count) {
    CInfos infos(count);
    for (int i = 0; i < count; ++i)
        infos.GetItem(i) = CParamInfo(DataModel::Objects::kReal, -i, i + 1, 0, "Param", "", "");
    return infos;
}

/// "channel:number"
std::string Binding(const IMIDICCSetting& setting) {
    return std::to_string(setting.GetChannel()) + ":" + std::to_string(setting.GetNumber());
}

struct CPaths : CAudioPluginFilePathsBase {
    explicit CPaths(const std::string& settingsFile) {
        m_globalSettingsFile = settingsFile.c_str();
        m_defaultSkinFile = "/skins/default.xml";
    }
};

class DefaultSettingsTest : public testing::Test {
protected:
    void Open(CAudioPluginDefaultSettings& settings) {
        settings.SetParameterInfos(MakeInfos(2), MakeInfos(1));
        settings.Load();
    }

    CUserHome home;
    CPaths paths{home / "global.pref"};
    CAudioPluginDefaultSettings settings{paths};
};

}

TEST_F(DefaultSettingsTest, TheFactoryDealsOutControllers) {
    struct SCase {
        int count;
        int index;
        const char* input;
        const char* output;
    };
    const SCase cases[] = {{128, 0, "0:0", "1:1"},       {128, 127, "0:127", "2:0"}, {129, 0, "1:0", "1:1"},
                           {129, 126, "1:126", "1:127"}, {129, 128, "2:0", "2:1"},   {2050, 2049, "1:1", "1:2"}};
    for (const SCase& c : cases) {
        settings.SetParameterInfos(MakeInfos(c.count), MakeInfos(c.count));
        CSettings inputs(c.count), outputs(c.count);
        settings.GetInputCCSettings(inputs);
        settings.GetOutputCCSettings(outputs);
        EXPECT_EQ(Binding(inputs.Get(c.index)), c.input) << c.count << " " << c.index;
        EXPECT_EQ(Binding(outputs.Get(c.index)), c.output) << c.count << " " << c.index;
        EXPECT_EQ(inputs.Get(c.index).GetMin(), -c.index);
        EXPECT_EQ(outputs.Get(c.index).GetMax(), c.index + 1);
        EXPECT_TRUE(inputs.Get(c.index).IsAutomationEnabled());
        EXPECT_FALSE(inputs.Get(c.index).IsMIDIEnabled() || outputs.Get(c.index).IsAutomationEnabled());
    }
}

TEST_F(DefaultSettingsTest, ComeBackFromTheirFile) {
    Open(settings);
    CSettings inputs(2);
    settings.GetInputCCSettings(inputs);
    inputs.Get(1).SetMIDIEnabled(true);
    inputs.Get(1).SetNumber(74);
    settings.SetInputCCSettings(inputs);
    settings.SetOutputRefreshRate(25.5);
    settings.SetProgramChangeChannel(3);
    const std::string skin = Take(GetPluginDataPath()) + "/Skins/mine.xml";
    settings.SetSkinFile(skin.c_str());
    settings.Save();

    const std::string document = home.Read("global.pref");
    EXPECT_NE(document.find("<GlobalSettings version=\"4\" skinFile=\"Skins/mine.xml\" outputRefreshRate=\"25.5\" "
                            "programChangeChannel=\"3\">"),
              std::string::npos)
        << document;
    EXPECT_NE(document.find("<inputCCSettings itemCount=\"2\">"), std::string::npos) << document;

    CAudioPluginDefaultSettings loaded(paths);
    Open(loaded);
    CSettings read(2);
    loaded.GetInputCCSettings(read);
    EXPECT_EQ(Binding(read.Get(1)), "0:74");
    EXPECT_TRUE(read.Get(1).IsMIDIEnabled());
    EXPECT_EQ(Take(loaded.GetSkinFile()), skin);
    EXPECT_EQ(loaded.GetOutputRefreshRate(), 25.5);
    EXPECT_EQ(loaded.GetProgramChangeChannel(), 3);
}

TEST_F(DefaultSettingsTest, AreNotSavedInAHomeWithoutRoomForThem) {
    home.Write("Library", "in the way of the preferences folder");
    const CAudioPluginDllFilePaths installed(nullptr);
    CAudioPluginDefaultSettings homeless(installed);
    Open(homeless);
    EXPECT_FALSE(homeless.Save());
}

TEST_F(DefaultSettingsTest, ReadOldDamagedAndForeignDocuments) {
    struct SCase {
        const char* document;
        double rate;
        int channel;
        const char* skin;
    };
    const SCase cases[] = {
        {"", 40.0, -1, "/skins/default.xml"},
        {"<Global", 40.0, -1, "/skins/default.xml"},
        {"<Any version='2' skinFile='/a.xml' outputRefreshRate='10' programChangeChannel='5'/>", 40.0, -1, "/a.xml"},
        {"<Any version='3' outputRefreshRate='10' programChangeChannel='5'/>", 10.0, -1, "/skins/default.xml"},
        {"<Any version='4' outputRefreshRate='10' programChangeChannel='5'/>", 10.0, 5, "/skins/default.xml"},
        {"<Any version='4' outputRefreshRate='nan' programChangeChannel='x'/>", 40.0, -1, "/skins/default.xml"},
    };
    for (const SCase& c : cases) {
        home.Write("global.pref", c.document);
        CAudioPluginDefaultSettings loaded(paths);
        loaded.SetDefaultOutputRefreshRate(40.0);
        Open(loaded);
        EXPECT_EQ(loaded.GetOutputRefreshRate(), c.rate) << c.document;
        EXPECT_EQ(loaded.GetProgramChangeChannel(), c.channel) << c.document;
        EXPECT_EQ(Take(loaded.GetSkinFile()), c.skin) << c.document;
    }
}

TEST_F(DefaultSettingsTest, KeepTheFactorysSettingsForWhatADocumentLacks) {
    home.Write("global.pref", "<GlobalSettings version='4'><inputCCSettings itemCount='9'>"
                              "<item0 version='2' channel='2' number='7' enabled='1' curve='Linear' min='0' max='1' type='CC'/>"
                              "</inputCCSettings></GlobalSettings>");
    Open(settings);
    CSettings inputs(2);
    settings.GetInputCCSettings(inputs);
    EXPECT_EQ(Binding(inputs.Get(0)), "2:7");
    EXPECT_TRUE(inputs.Get(0).IsMIDIEnabled());
    // Such documents are older than the switch for automation.
    EXPECT_TRUE(inputs.Get(0).IsAutomationEnabled());
    EXPECT_EQ(Binding(inputs.Get(1)), "0:1");
}

TEST_F(DefaultSettingsTest, TellOfChanges) {
    Open(settings);
    CEventCounter inputs(settings.GetInputCCSettingsChangeEvent());
    CEventCounter outputs(settings.GetOutputCCSettingsChangeEvent());
    CEventCounter rate(settings.GetOutputRefreshRateChangeEvent());
    settings.SetInputCCSettings(CSettings(1));
    settings.SetOutputRefreshRate(10.0);
    settings.SetOutputRefreshRate(10.0);
    settings.SetOutputRefreshRate(std::nan(""));
    settings.SetSkinFile("/other.xml");
    settings.SetProgramChangeChannel(1);
    EXPECT_EQ(inputs.Take(), 1);
    EXPECT_EQ(outputs.Take(), 0);
    EXPECT_EQ(rate.Take(), 1);
    EXPECT_EQ(settings.GetOutputRefreshRate(), 10.0);
}

TEST(PluginConfig, IsSharedByAllHoldersOfAPluginAndVariant) {
    const CUserHome home;
    const CPackageInfo stereo("Maker", "Family", "Stereo"), other("Other", "Other", "Stereo");
    auto first = std::make_unique<CAudioPluginConfigHolder>("Toy", &stereo);
    const CAudioPluginConfigHolder plain("Toy", nullptr);
    EXPECT_NE(&first->GetStaticSettings(), &plain.GetStaticSettings());

    auto second = std::make_unique<CAudioPluginConfigHolder>("Toy", &other);
    IStaticSettings& shared = second->GetStaticSettings();
    EXPECT_EQ(&shared, &first->GetStaticSettings());
    EXPECT_NE(std::string(shared.GetDataPath().GetUserDataFolder()).find("/Maker/"), std::string::npos);

    // Only the first instance loads the settings.
    shared.Initialize(MakeInfos(1), MakeInfos(0));
    shared.GetDefaultSettings().SetOutputRefreshRate(12.0);
    first.reset();
    shared.Initialize(MakeInfos(3), MakeInfos(0));
    EXPECT_EQ(shared.GetDefaultSettings().GetOutputRefreshRate(), 12.0);
    second.reset();
    const CAudioPluginConfigHolder fresh("Toy", &stereo);
    EXPECT_EQ(fresh.GetStaticSettings().GetDefaultSettings().GetOutputRefreshRate(), 50.0);
}
