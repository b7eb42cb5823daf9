
#include "core/FunctionCommand.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/PluginFormat.h"
#include "hosting/au/AUComponents.h"
#include "platform/appkit/Driver.h"
#include "plugin/IPluginEditor.h"
#include "tests/core/CommaLocale.h"
#include "tests/editor/HostingFixture.h"
#include "tests/hosting/TestModule.h"

namespace Nexel::Audio::Plugin {
namespace {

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

struct SOffScreen {
    AppKit::Driver driver;
};

class HostedPlugins : public testing::TestWithParam<SChoice>, protected SOffScreen, protected CHostingEditor {
protected:
    HostedPlugins() {
        AUHost::SetAUPluginsFolder(TEST_PLUGINS);
        driver.Wait(0.5);
    }
    ~HostedPlugins() override { AUHost::SetAUPluginsFolder(nullptr); }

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
    static DataModel::ICaptureParam& GetGain(Tests::CInstanceHost& holder) {
        return GetHostedPlugin(holder)->GetAudioProcessor().GetParameters().Get(GetParam().gainIndex);
    }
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
    {
        // Once an editor has brought it, say. These save numbers as text.
        const CCommaLocale locale;
        const auto restored = CreateInstance();
        ASSERT_TRUE(restored->Load(session));
        ASSERT_TRUE(GetHostedPlugin(*restored));
        EXPECT_EQ(GetGain(*restored).GetValue(), choice.edited);
    }

    Serialization::IHistoryManager& history = GetHistory();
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

TEST_P(HostedPlugins, KeepTheSkinsBypassInStepWithUndo) {
    Load();
    const auto isBypassed = [&] { return GetHostedPlugin(host)->GetAudioProcessor().IsBypassed(); };
    driver.ChooseFromMenu("Bypass");
    ClickLoader();
    ASSERT_TRUE(isBypassed());
    GetHistory().Undo();
    driver.Wait(0.5);
    EXPECT_FALSE(isBypassed());
    driver.Click(static_cast<Foundation::Object*>(editor.GetNativeView()), 100, 95);
    EXPECT_TRUE(isBypassed()) << "the switch was off";
    GetHistory().Undo();
    driver.Wait(0.5);
    ASSERT_TRUE(GetHostedPlugin(host)) << "the switch makes a step, too";
    EXPECT_FALSE(isBypassed());
}

TEST_P(HostedPlugins, LoseTheLastEditThroughUndoAndNothingThatCameBeforeIt) {
    const SChoice& choice = GetParam();
    Load();
    driver.ChooseFromMenu("Hide Editor");
    ClickLoader();
    const std::string program = host.Save();
    DataModel::ICaptureParam& automated = host.params.Get(2);
    const auto undoAndRedo = [&](double before, double after) {
        const double position = automated.GetValue();
        const auto expect = [&](double value) {
            driver.Wait(0.5);
            ASSERT_TRUE(GetHostedPlugin(host));
            EXPECT_EQ(GetGain(host).GetValue(), value);
            EXPECT_EQ(automated.GetValue(), position);
        };
        expect(after);
        GetHistory().Undo();
        expect(before);
        GetHistory().Redo();
        expect(after);
    };

    // The edit of a plug-in that a program change has brought.
    GetHistory().Undo();
    driver.Wait(0.5);
    host.instance.GetWorkerLoop().Invoke(new Core::CFunctionCommand([&] { EXPECT_TRUE(host.Load(program)); }), true);
    driver.Wait(0.5);
    automated.SetValue(1.5);
    GetGain(host).BeginCapture();
    GetGain(host).SetValue(choice.edited);
    GetGain(host).EndCapture();
    undoAndRedo(choice.shown, choice.edited);

    // And one in its editor, which tells of it when the new value is there.
    if (choice.editorSize.width == 150)
        return;
    automated.SetValue(0.5);
    driver.ChooseFromMenu("Show Editor");
    ClickLoader();
    driver.ChooseFromMenu("Hide Editor");
    ClickLoader();
    undoAndRedo(choice.edited, choice.shown);
}

TEST_P(HostedPlugins, TakeTheControlsThatFollowThemThroughUndo) {
    const SChoice& choice = GetParam();
    Load();
    // Some edit themselves there.
    driver.ChooseFromMenu("Hide Editor");
    ClickLoader();
    driver.ChooseFromMenu(std::string("Params Map/") + GetGain(host).GetInfo().GetName());
    ClickLoader();
    const auto edit = [&](double value) {
        GetGain(host).BeginCapture();
        GetGain(host).SetValue(value);
        GetGain(host).EndCapture();
    };
    DataModel::ICaptureParam& control = host.params.Get(1);
    const auto getState = [&] { return std::pair(GetGain(host).GetValue(), control.GetValue()); };
    std::vector<std::pair<double, double>> states{getState()};
    for (const double value : {choice.edited, choice.shown, choice.edited}) {
        edit(value);
        driver.Wait(0.5);
        states.push_back(getState());
        EXPECT_NE(states.back().second, states[states.size() - 2].second);
    }
    for (std::size_t state = states.size() - 1; state-- > 0;) {
        GetHistory().Undo();
        driver.Wait(0.5);
        EXPECT_EQ(getState(), states[state]) << state;
    }
    for (std::size_t state = 1; state < states.size(); ++state) {
        GetHistory().Redo();
        driver.Wait(0.5);
        EXPECT_EQ(getState(), states[state]) << state;
    }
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

/// Some have their editor's thread answer their own calls when the next one is made.
TEST(PluginThatNeedsTheMainThread, IsRestoredWhileItsEditorIsOpen) {
    const SOffScreen screen;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({20, 20, 300, 200});
    const CModuleFolder folder;
    const std::string path = folder.Add("NeedsMainThread.so", kToolsLibrary);
    const SBundleEnd end;
    Tests::CInstanceHost host(new CHostingProcessor);
    const auto value = VSTHost::GetPluginFormat().createValue();
    ASSERT_TRUE(VSTHost::GetPluginFormat().listPlugins(path.c_str()).at(1).load(*value));
    host.instance.GetConnections().GetInputCustomProperties()->Get(0).SetValue(*value);
    EXPECT_TRUE(GetHostedPlugin(host)->GetEditor()->Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
    const std::string session = host.Save();
    host.instance.GetWorkerLoop().Invoke(new Core::CFunctionCommand([&] { EXPECT_TRUE(host.Load(session)); }), true);
    EXPECT_TRUE(GetHostedPlugin(host));
}

/// A program change restores plug-ins on the instance's worker thread. Many begin and end only on the main one, and others only take
/// calls through that.
TEST(PluginThatNeedsTheMainThread, IsRestoredWhateverThatWaitsFor) {
    using CHost = Tests::CInstanceHost;
    const struct {
        const char* name;
        std::function<void(CHost&)> wait;
    } waits[] = {{"the loop", [](CHost&) { AppKit::Application::Get().RunPass(AppKit::kDefaultMode, 0.001); }},
                 {"the state", [](CHost& host) { host.Save(); }},
                 {"a command", [](CHost& host) { host.instance.GetWorkerLoop().Invoke(new Core::CFunctionCommand([] {}), true); }},
                 {"the thread's end", [](CHost& host) { host.instance.GetWorkerLoop().Stop(); }}};
    const CModuleFolder folder;
    const std::string path = folder.Add("NeedsMainThread.vst3", "Rack.vst3/Contents/MacOS/Rack");
    for (const auto& [name, wait] : waits) {
        SCOPED_TRACE(name);
        {
            const SBundleEnd end;
            CHost host(new CHostingProcessor);
            const auto value = VST3Host::GetPluginFormat().createValue();
            ASSERT_TRUE(VST3Host::GetPluginFormat().listPlugins(path.c_str()).at(0).load(*value));
            host.instance.GetConnections().GetInputCustomProperties()->Get(0).SetValue(*value);
            const IAudioPlugin* before = GetHostedPlugin(host);
            const auto getGain = [&] { return GetHostedPlugin(host)->GetAudioProcessor().GetParameters().Get(1).GetValue(); };
            GetHostedPlugin(host)->GetAudioProcessor().GetParameters().Get(1).SetValue(12);

            const std::string session = host.Save();
            System::CEvent started{false};
            std::atomic<bool> restored{false};
            host.instance.GetWorkerLoop().InvokeAsync(new Core::CFunctionCommand([&] {
                                                          started.Set();
                                                          EXPECT_TRUE(host.Load(session));
                                                          restored = true;
                                                      }),
                                                      true);
            started.Wait(-1);
            while (!restored)
                wait(host);
            ASSERT_TRUE(GetHostedPlugin(host));
            EXPECT_NE(GetHostedPlugin(host), before);
            EXPECT_EQ(getGain(), 12);
        }
        EXPECT_FALSE(IsInMemory(path)) << "all of them have ended there, too";
    }
}

}
}
