#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "core/DynamicObject.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/IHistoryManager.h"
#include "editor/AudioPluginSkinGUI.h"
#include "hosting/au/AUComponents.h"
#include "hosting/IAudioPluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "tests/editor/DialogFixture.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

namespace Nexel::Audio::Plugin {
namespace {

using namespace DataModel::Objects;

/// Its first property can hold a plug-in.
class CHostingProcessor : public Tests::CTestProcessor {
public:
    CHostingProcessor() {
        CoreUtilities::TDynamicCollection<CCustomPropertyInfo, IConstCustomPropertyInfo> infos(1);
        SetInputCustomPropertiesInfo(infos);
    }
};

/// Null when the instance holds none.
IAudioPlugin* GetHostedPlugin(Tests::CInstanceHost& host) {
    const std::unique_ptr<const IDynamicPropertyValue> value(
        host.instance.GetConnections().GetInputCustomProperties()->Get(0).GetValue());
    const auto* hosted = Runtime::QueryObject<PluginHost::IAudioPluginPropertyValue>(*value);
    return hosted && hosted->GetPluginItem() ? hosted->GetPluginItem()->Get() : nullptr;
}

struct SChoice {
    const char* command;
    const char* file;
    /// In the list of the file's plug-ins.
    const char* item;
    const char* name;
    int gainIndex;
    /// Two values of the gain: the one that the plug-in has when its editor has been open, and another one.
    double shown, edited;
    Foundation::Size editorSize;
};

void PrintTo(const SChoice& choice, std::ostream* stream) {
    *stream << choice.command << choice.item;
}

/// An instance whose open skin has a button for the loader.
class HostedPlugins : public testing::TestWithParam<SChoice> {
protected:
    HostedPlugins() {
        AUHost::SetAUPluginsFolder(TEST_PLUGINS);
        std::ofstream(folder + "/main.xml")
            << "<SKIN><MODEL><ACTION type='load_plugin_action' id='load' plugin_property_id='dsp.input_property0' display_prefix='Slot: '"
               " generic_editor_skin_path='"
            << folder
            << "/generic.xml'/></MODEL><LAYER_STACK width='200' height='100'>"
               "<INVISIBLE_ACTION_BUTTON action_id='load' width='200' height='100'/></LAYER_STACK></SKIN>";
        std::ofstream(folder + "/generic.xml")
            << "<SKIN><LAYER_STACK width='150' height='80'><TEXT value='$PLUGIN_NAME$'/></LAYER_STACK></SKIN>";
        editor.SetConnections(&host.instance.GetConnections());
        editor.SetSkinFile((folder + "/main.xml").c_str());
        EXPECT_TRUE(editor.Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
        editor.Show(true);
        driver.Wait(0.5);
    }
    ~HostedPlugins() override {
        AUHost::SetAUPluginsFolder(nullptr);
        std::filesystem::remove_all(folder);
    }

    /// With the user's preferences, which say where the VST plug-ins are.
    std::unique_ptr<Tests::CInstanceHost> CreateInstance() const {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/global.xml") << "<MODEL><STRING id='vst_plugins_path' default='" TEST_PLUGINS
                                                 "' exposed='true'/></MODEL>";
        auto created = std::make_unique<Tests::CInstanceHost>(new CHostingProcessor, nullptr, nullptr, nullptr,
                                                              CPluginSettingsRecord(), "", folder + "/global.xml");
        created->AudioInit();
        return created;
    }
    void ClickLoader() {
        driver.Click(static_cast<Foundation::Object*>(editor.GetNativeView()));
        driver.Wait(0.5);
    }
    /// `then`: what the user does when the plug-in has been chosen.
    void Load(const std::function<void()>& then = [] {}) {
        const SChoice& choice = GetParam();
        driver.ChooseFromMenu(choice.command);
        driver.ChooseFile(std::string(TEST_PLUGINS "/") + choice.file);
        driver.Then([&] {
            driver.ChooseFromMenu(choice.item);
            then();
            driver.Type(AppKit::kDownArrow);
            driver.Type(AppKit::kReturn);
        });
        ClickLoader();
    }
    /// The editor's window; none while it is closed.
    static AppKit::Window* FindWindow(const std::string& title) {
        const auto* windows = Foundation::Cast<Foundation::Array>(AppKit::Application::Get().GetWindows());
        for (int i = 0; i < windows->GetCount(); ++i)
            if (auto* shown = Foundation::Cast<AppKit::Window>(windows->Get(i));
                shown->IsVisible() && Foundation::GetText(shown->GetTitle()) == title)
                return shown;
        return nullptr;
    }
    static DataModel::ICaptureParam& GetGain(Tests::CInstanceHost& holder) {
        return GetHostedPlugin(holder)->GetAudioProcessor().GetParameters().Get(GetParam().gainIndex);
    }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    std::string folder = testing::TempDir() + "hosted-" + std::to_string(getpid());
    std::unique_ptr<Tests::CInstanceHost> instance = CreateInstance();
    Tests::CInstanceHost& host = *instance;
    CAudioPluginSkinGUI editor;
};

TEST_P(HostedPlugins, AreLoadedEditedSavedAndRestored) {
    const SChoice& choice = GetParam();
    Load();
    ASSERT_TRUE(GetHostedPlugin(host));
    const std::string title = std::string("Slot: ") + choice.name;
    const AppKit::Window* shown = FindWindow(title);
    ASSERT_TRUE(shown);
    EXPECT_EQ(Foundation::Cast<AppKit::View>(shown->GetContentView())->GetFrame().size, choice.editorSize);
    driver.ChooseFromMenu("Hide Editor");
    ClickLoader();
    EXPECT_FALSE(FindWindow(title));
    EXPECT_EQ(GetGain(host).GetValue(), choice.shown);

    GetGain(host).BeginCapture();
    GetGain(host).SetValue(choice.edited);
    GetGain(host).EndCapture();
    driver.Wait(0.5);
    const std::string session = host.Save();
    EXPECT_EQ(session.find(TEST_PLUGINS "/Tools"), std::string::npos) << "it is named within the user's folder";
    const auto restored = CreateInstance();
    ASSERT_TRUE(restored->Load(session));
    ASSERT_TRUE(GetHostedPlugin(*restored));
    EXPECT_EQ(GetGain(*restored).GetValue(), choice.edited);

    Serialization::IHistoryManager& history = *host.instance.GetConnections().GetHistoryManager();
    history.Undo();
    driver.Wait(0.5);
    ASSERT_TRUE(GetHostedPlugin(host)) << "loading was a step of its own";
    EXPECT_EQ(GetGain(host).GetValue(), choice.shown);
    while (history.CanUndo()) {
        history.Undo();
        driver.Wait(0.5);
    }
    EXPECT_FALSE(GetHostedPlugin(host));
    while (history.CanRedo()) {
        history.Redo();
        driver.Wait(0.5);
    }
    ASSERT_TRUE(GetHostedPlugin(host));
    EXPECT_EQ(GetGain(host).GetValue(), choice.edited);
}

TEST_P(HostedPlugins, CanGoWhileTheirGenericEditorAsks) {
    const SChoice& choice = GetParam();
    if (choice.editorSize.width != 150)
        return;
    const std::string empty = host.Save();
    const auto removeAndAnswer = [&] {
        driver.Then([&] {
            EXPECT_TRUE(host.Load(empty));
            driver.Wait(0.5);
        });
        driver.AnswerAlert("Yes");
    };
    const auto askOn = [&](const std::string& object) {
        std::ofstream(folder + "/generic.xml")
            << "<SKIN width='150' height='80'><MODEL>"
               "<ACTION type='DisplayMessageBox' id='ask' button0='Yes' result_param_id='dsp.input0'/>"
               "<ACTION_TRIGGER action_id='ask' event_id='" +
                   object + ".value_changed'/></MODEL></SKIN>";
    };

    askOn("dsp.input" + std::to_string(choice.gainIndex));
    Load();
    removeAndAnswer();
    GetGain(host).SetValue(choice.edited);
    driver.Wait(0.5);
    EXPECT_FALSE(GetHostedPlugin(host));

    askOn("window.loaded");
    Load(removeAndAnswer);
    EXPECT_FALSE(GetHostedPlugin(host));
}

// The first of each of the two VST formats has no editor, and gets the skin's generic one.
INSTANTIATE_TEST_SUITE_P(, HostedPlugins,
                         testing::Values(SChoice{"Load VST...", "Tools.vst", "Gain", "Test Gain", 0, 0.5, 0.125, {150, 80}},
                                         SChoice{"Load VST...", "Tools.vst", "Synth", "Tools", 0, 0.75, 0.125, {300, 150}},
                                         SChoice{"Load VST3...", "Rack.vst3", "Split", "Split", 1, 0, -12, {150, 80}},
                                         SChoice{"Load VST3...", "Rack.vst3", "Single", "Single", 1, 12, -12, {300, 150}},
                                         SChoice{"Load AU...", "Units.component", "Gain", "Gain", 0, 4, 0.5, {300, 150}}));

}
}
