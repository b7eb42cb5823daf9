#include <gtest/gtest.h>

#include <filesystem>

#include "core/MessageLoopThread.h"
#include "datamodel/CaptureCustomProperty.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "gui/CustomWidget.h"
#include "hosting/LoadAudioPluginAction.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/PopUpButton.h"
#include "platform/foundation/Values.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "SkinEngine/model/ModelState.h"
#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "tests/core/LambdaCommand.h"
#include "tests/hosting/TestModule.h"
#include "tests/platform/appkit/Controls.h"
#include "tests/platform/appkit/Windows.h"
#include "tests/SkinEngine/model/ModelFixture.h"

namespace Nexel::Audio::PluginHost {
namespace {

using namespace DataModel;
using Objects::CCaptureCustomProperty;
using Objects::CCaptureParam;

constexpr int kNoPosition = 9999999;
constexpr std::int32_t kGainID = 5, kSynthID = 9;

/// A skin with a loader that uses everything, in a window that nobody sees.
class LoaderTest : public AppEngine::CModelTest {
protected:
    LoaderTest() {
        widget.CreateNativeView(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel));
        auto* exposed = new Runtime::CDynamicObject;
        exposed->AddObject(new Core::TOwnership<GUI::IWidget>(&widget, false), "{38101C8C-BF9A-4DC9-A467-2ED34D14D7CB}");
        model.GetObjects().AddObject("nexelUI.widget", exposed, true);
        for (const char* name : {"dsp.input_property2", "map", "routes"})
            model.AddCustomProperty(name, new CCaptureCustomProperty, nullptr, true);
        AddParam("dsp.sample_rate", 48000);
        AddParam("dsp.max_block_size", 512);
        for (const char* name : {"dsp.connected_inputs_count", "dsp.connected_outputs_count"})
            AddParam(name, 2);
        for (const char* name : {"dsp.input_busses_count", "dsp.output_busses_count", "alive"})
            AddParam(name, 1);
        AddParam("x", kNoPosition);
        AddParam("y", kNoPosition);
        for (const char* name : {"error", "bypass", "show", "loaded", "undo", "on0", "on1"})
            AddParam(name, 0);
        AddGain("control0");
        AddGain("control1");

        factory.AddActionFactory("load_plugin_action", new CLoadAudioPluginActionFactory({&changes, &stateChanged, nullptr, nullptr}),
                                 true);
        factory.ParseText(
            "<MODEL><STRING id='name'/><STRING id='custom'/><STRING id='message'/>"
            "<STRING id='name0' default='free'/><STRING id='name1' default='free'/>"
            "<ACTION type='load_plugin_action' id='load' plugin_property_id='dsp.input_property2' plugin_name_string_id='name'"
            " plugin_custom_name_string_id='custom' plugin_error_param_id='error' plugin_bypass_param_id='bypass'"
            " plugin_show_editor_param_id='show' plugin_editor_h_position_param_id='x' plugin_editor_v_position_param_id='y'"
            " plugin_loaded_param_id='loaded' track_plugin_undo_param_id='undo' message_string_id='message'"
            " param_mapping_property_id='map' midi_routing_property_id='routes' display_prefix='Rack / '"
            " mapping_parameters_ids='control0;control1' mapping_parameters_names_strings_ids='name0;name1'"
            " mapping_enabled_param_ids='on0;on1' midi_input_ports='A;B' midi_output_ports='Out'/></MODEL>",
            false);
        EXPECT_EQ(log.GetCount(Core::IMessageLog::Error), 0);
    }
    ~LoaderTest() override { model.Clear(); }

    void AddParam(const char* name, double value) {
        auto* param = new CCaptureParam;
        param->GetWritableInfo() = Objects::CParamInfo(2, 0, 1e9, value, name, "", "");
        param->SetValue(value);
        model.AddEditableParam(name, param, nullptr, true);
    }
    void Set(const char* name, double value) { Get<ICaptureParam>(name).SetValue(value); }
    void Run() { Get<Objects::IConstAction>("load").Execute(); }
    void Choose(const char* item) {
        driver.ChooseFromMenu(item);
        Run();
    }
    std::string TakeShown() {
        std::string shown;
        for (const std::string& line : driver.GetShown())
            shown += line + "\n";
        driver.GetShown().clear();
        return shown;
    }
    /// Opens the file and chooses one of the plug-ins in it.
    void Load(const char* choice, const char* action = "load") {
        driver.ChooseFromMenu("Load VST...");
        driver.ChooseFile(module.GetPath());
        driver.Then([this, choice] {
            driver.ChooseFromMenu(choice);
            driver.Type(AppKit::kDownArrow);
            driver.Type(AppKit::kReturn);
        });
        Get<Objects::IConstAction>(action).Execute();
    }
    void SetPlugin(std::int32_t id, const char* path = nullptr) {
        VSTHost::CVSTPluginPropertyValue value;
        value.AudioInit({48000, 512, 2, 2, 1, 1});
        ASSERT_TRUE(value.LoadPlugin(path ? path : module.GetPath(), id));
        GetProperty().SetValue(value);
    }
    ICaptureCustomProperty& GetProperty() { return Get<ICaptureCustomProperty>("dsp.input_property2"); }
    ICaptureParam& GetPluginParam(int index) {
        return Runtime::QueryObject<Plugin::IAudioPlugin>(const_cast<Objects::IDynamicPropertyValue&>(GetProperty().GetValue()))
            ->GetAudioProcessor()
            .GetParameters()
            .Get(index);
    }
    std::string GetRoutes() {
        const auto* table = Runtime::QueryObject<CMIDIRoutingTable>(Get<ICaptureCustomProperty>("routes").GetValue());
        std::string text;
        for (const auto& connection : table ? table->GetConnections() : std::vector<CMIDIRoutingTable::MIDIConnection>())
            text += std::to_string(connection.sourceIndex) + ">" + std::to_string(connection.destinationIndex) + ":" +
                    std::to_string(connection.channel) + " ";
        return text;
    }
    /// Opens "Audio I/O...", whose name is no path through the menu.
    void OpenWiring(std::function<void(AppKit::Window*)> use) {
        driver.Then([this] {
            for (int i = 0; i < 3; ++i)
                driver.Type(AppKit::kUpArrow);
            driver.Type(AppKit::kReturn);
        });
        driver.Then([use] { use(AppKit::Application::Get().GetModalWindow()); });
        Run();
    }
    /// None while it is closed.
    AppKit::Window* GetEditorWindow() {
        const auto* windows = Foundation::Cast<Foundation::Array>(AppKit::Application::Get().GetWindows());
        for (int i = 0; i < windows->GetCount(); ++i)
            if (auto* found = Foundation::Cast<AppKit::Window>(windows->Get(i));
                found && found->IsVisible() && Foundation::GetText(found->GetTitle()).starts_with("Rack / "))
                return found;
        return nullptr;
    }
    std::string GetEditorTitle() { return GetEditorWindow() ? Foundation::GetText(GetEditorWindow()->GetTitle()) : "(closed)"; }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    CTestModule module{"Tools.vst"};
    GUI::CIsolationWidget widget;
    Core::CCapture changes;
    int stateChanges = 0;
    Tests::CLambdaCommand stateChanged{[this] { ++stateChanges; }};
    AppEngine::CSkinParser parser{log};
    AppEngine::CSkinModelFactory factory{log, parser, model};
};

TEST_F(LoaderTest, LoadsAPluginFromAFile) {
    EXPECT_EQ(GetText("name"), "No Plug-in");
    Load("Gain");
    EXPECT_EQ(GetText("name"), "Test Gain");
    EXPECT_EQ(GetNumber("loaded"), 1);
    EXPECT_EQ(GetNumber("error"), 0);
    EXPECT_EQ(TakeShown(),
              "Load VST...|Load VST3...|Load AU...|Paste|Paste with Map|-|Track Undo\nOpen VST Plug-In (64-bit)\nGain|Synth\n");

    // The same one again changes nothing, and another one is a new start.
    GetPluginParam(0).SetValue(0.125);
    Get<ICaptureString>("custom").SetValue("Mine");
    EXPECT_EQ(GetText("name"), "Mine");
    Load("Gain");
    EXPECT_EQ(GetPluginParam(0).GetValue(), 0.125);
    Load("Synth");
    EXPECT_EQ(GetText("name"), "Tools");
    EXPECT_EQ(GetEditorTitle(), "Rack / Tools");
}

TEST_F(LoaderTest, RefusesWhatIsNoPlugin) {
    const struct {
        const char* name;
        const char* source;
        /// Its code has run, and nothing could end what that has begun.
        bool stays;
    } cases[] = {
        {"Text", "../CMakeCache.txt", false},
        {"NoEntry", "Units.component/Contents/MacOS/Units", false},
        {"WrongMagic", kToolsLibrary, true},
        {"Refusing", kToolsLibrary, true},
    };
    const CModuleFolder folder;
    SetPlugin(kGainID);
    const ICaptureParam* running = &GetPluginParam(0);
    for (const auto& each : cases) {
        const std::string name = each.name, path = folder.Add(name + ".so", each.source);
        driver.ChooseFromMenu("Load VST...");
        driver.ChooseFile(path);
        driver.AnswerAlert("OK");
        Run();
        EXPECT_NE(TakeShown().find("Could not load \"" + name + "\"\n\nPlease check that this is a compatible 64-bit VST plug-in."),
                  std::string::npos)
            << name;
        EXPECT_EQ(&GetPluginParam(0), running) << name;
        EXPECT_EQ(IsInMemory(path), each.stays) << name;
    }
}

TEST_F(LoaderTest, ShowsTheEditorOfWhateverIsLoaded) {
    Set("show", 1);
    SetPlugin(kSynthID);
    EXPECT_EQ(GetEditorTitle(), "Rack / Tools");
    const Foundation::Object* shown = GetEditorWindow();
    Get<ICaptureString>("custom").SetValue("Mine");
    EXPECT_EQ(GetEditorTitle(), "Rack / Mine / Tools");
    EXPECT_EQ(GetNumber("x"), kNoPosition);

    // The user's moves are kept, and the skin's are followed.
    driver.Drag(GetEditorWindow(), 60, 5, 70, 25);
    const double x = GetNumber("x"), y = GetNumber("y");
    EXPECT_LT(x, 2000);
    Set("x", x + 50);
    EXPECT_EQ(Foundation::Send<Foundation::Rect>(GetEditorWindow(), "frame"_sel).origin.x, x + 50);
    EXPECT_EQ(GetNumber("y"), y);

    GetProperty().SetValue(GetProperty().GetValue());
    EXPECT_EQ(GetEditorWindow(), shown) << "another value of the same plug-in";
    SetPlugin(kSynthID);
    EXPECT_EQ(GetNumber("show"), 1);
    EXPECT_TRUE(GetEditorWindow());
    EXPECT_EQ(GetNumber("x"), x + 50);
    driver.Click(GetEditorWindow(), 14, 11);
    EXPECT_EQ(GetNumber("show"), 0);
    Set("show", 1);
    EXPECT_TRUE(GetEditorWindow());
    Choose("No Plug-in");
    EXPECT_FALSE(GetEditorWindow());
    EXPECT_EQ(GetNumber("show"), 0);
    EXPECT_EQ(GetNumber("x"), kNoPosition);
    EXPECT_EQ(GetText("name"), "No Plug-in");
    EXPECT_EQ(GetNumber("loaded"), 0);
}

TEST_F(LoaderTest, OpensTheEditorOfARestoredPluginAndNotOfTheOneBefore) {
    for (const char* name : {"dsp.input_property2", "show"})
        model.AddStateObject(name, nullptr, true);
    SetPlugin(kSynthID);
    Set("show", 1);
    AppEngine::CModelState shown;
    model.SaveState(shown);
    SetPlugin(kSynthID);
    Set("show", 0);
    module.TakeCalls();

    model.LoadState(shown, false);
    thread.RunPosted();
    EXPECT_TRUE(GetEditorWindow());
    EXPECT_EQ(module.TakeCalls(), "on:0 close:0 edit:1 ") << "some don't survive being closed as soon as they are open";
}

TEST_F(LoaderTest, ShowsAPluginAtOnceThatAnotherThreadsModelHolds) {
    CCaptureCustomProperty held;
    System::CMessageLoopThread otherThread;
    model.AddCustomProperty("held", new TObjectMTProxy<ICaptureCustomProperty>(held, &thread, otherThread), nullptr, true);
    factory.ParseText(
        "<MODEL><ACTION type='load_plugin_action' id='load_held' plugin_property_id='held' display_prefix='Rack / '/></MODEL>", false);
    Load("Synth", "load_held");
    EXPECT_EQ(TakeShown().find("Error"), std::string::npos);
    EXPECT_EQ(GetEditorTitle(), "Rack / Tools");
    model.Clear();
}

TEST_F(LoaderTest, TellsOfAMissingPluginAndFindsItAgain) {
    VSTHost::CVSTPluginPropertyValue value;
    value.LoadPlugin("/gone/Tools.vst", kGainID);
    GetProperty().SetValue(value);
    EXPECT_EQ(GetText("name"), "Plug-In Missing!");
    EXPECT_EQ(GetNumber("error"), 1);
    EXPECT_EQ(GetNumber("loaded"), 0);

    driver.ChooseFromMenu("More Info");
    driver.AnswerAlert("OK");
    Run();
    const std::string shown = TakeShown();
    EXPECT_EQ(shown.substr(0, shown.find('\n')),
              "More Info|Relocate...|Bypass|-|Load VST...|Load VST3...|Load AU...|Paste|Paste with Map|No Plug-in|-|Track Undo");
    EXPECT_NE(shown.find("/gone/Tools.vst"), std::string::npos);

    driver.ChooseFromMenu("Relocate...");
    driver.ChooseFile(module.GetPath());
    Run();
    EXPECT_EQ(GetText("name"), "Test Gain");
    EXPECT_EQ(GetNumber("error"), 0);
}

TEST_F(LoaderTest, GivesControlsToTheParametersOfThePlugin) {
    SetPlugin(kGainID);
    Choose("Params Map/Gain");
    EXPECT_EQ(GetText("message"), "Gain mapped to Gain");
    EXPECT_EQ(GetText("name0"), "Gain");
    EXPECT_EQ(GetText("name1"), "free");
    EXPECT_EQ(GetNumber("on0"), 1);
    EXPECT_EQ(GetNumber("control0"), 0) << "both in the middle";
    GetPluginParam(0).SetValue(0.75);
    EXPECT_EQ(GetNumber("control0"), 0) << "that comes on the model's thread";
    thread.RunPosted();
    EXPECT_EQ(GetNumber("control0"), 12);

    Choose("Params Map/Learn Mode (Off)");
    GetPluginParam(1).SetValue(1.0);
    thread.RunPosted();
    GetPluginParam(0).SetValue(0.5);
    thread.RunPosted();
    EXPECT_EQ(GetText("name1"), "Other");
    EXPECT_EQ(GetNumber("control1"), 24);
    EXPECT_EQ(GetNumber("control0"), 0);

    // All controls are taken. The table is of a skin that had one more.
    Choose("Params Map/Gain (Gain)");
    EXPECT_EQ(GetText("name0"), "free");
    EXPECT_EQ(GetNumber("on0"), 0);
    CParamsMappingTable table(3);
    table.GetEntries()[0] = table.GetEntries()[1] = {7, 0};
    Get<ICaptureCustomProperty>("map").SetValue(table);
    driver.ChooseFromMenu("Params Map/Other");
    driver.AnswerAlert("OK");
    TakeShown();
    Run();
    EXPECT_NE(TakeShown().find("Parameter Mapping Failed"), std::string::npos);
    Choose("Params Map/Map All Params");
    EXPECT_EQ(GetText("message"), "Not enough controls for all parameters.");
}

/// Plug-ins don't always tell that their user has let go, when their editor closes.
TEST_F(LoaderTest, EndsWhatAPluginHasBegunInItsEditor) {
    const std::function<void()> ends[] = {[&] { driver.Click(GetEditorWindow(), 14, 11); }, [&] { Set("show", 0); },
                                          [&] { GetProperty().SetValue(Objects::CEmptyDynamicPropertyValue()); }};
    for (const auto& end : ends) {
        SetPlugin(kSynthID);
        Set("show", 1);
        Choose("Params Map/Map All Params");
        GetPluginParam(0).BeginCapture();
        thread.RunPosted();
        EXPECT_TRUE(Get<ICaptureParam>("control0").IsCaptured());
        end();
        thread.RunPosted();
        EXPECT_FALSE(Get<ICaptureParam>("control0").IsCaptured()) << &end - ends;
    }
}

TEST_F(LoaderTest, ConnectsMIDI) {
    SetPlugin(kGainID);
    Choose("MIDI Input/B/Channel 3");
    EXPECT_EQ(GetRoutes(), "1>2:3 ");
    Choose("MIDI Input/All Inputs");
    EXPECT_EQ(GetRoutes(), "0>2:0 1>2:0 ");
    Choose("MIDI Output/Out");
    EXPECT_EQ(GetRoutes(), "0>2:0 1>2:0 2>0:0 ");
    Choose("MIDI Input/A/None");
    Choose("MIDI Output/Out");
    EXPECT_EQ(GetRoutes(), "1>2:0 ");
}

TEST_F(LoaderTest, CopiesAndPastesThePlugin) {
    SetPlugin(kGainID);
    GetPluginParam(0).SetValue(0.125);
    Get<ICaptureString>("custom").SetValue("Mine");
    Choose("Params Map/Other");
    Choose("Cut");
    EXPECT_EQ(GetText("name"), "No Plug-in");
    EXPECT_EQ(GetText("name0"), "free");
    Choose("Paste");
    EXPECT_EQ(GetText("name"), "Mine");
    EXPECT_EQ(GetPluginParam(0).GetValue(), 0.125);
    EXPECT_EQ(GetText("name0"), "free");
    Choose("Paste with Map");
    EXPECT_EQ(GetText("name0"), "Other");
}

TEST_F(LoaderTest, ChangesTheWiring) {
    SetPlugin(kGainID);
    GetPluginParam(0).SetValue(0.125);
    const auto getMap = [&]() -> const DSP::CProcessorIOMap& {
        return Runtime::QueryObject<IAudioPluginPropertyValue>(GetProperty().GetValue())->GetIOMap();
    };
    OpenWiring([&](AppKit::Window* dialog) {
        EXPECT_EQ(Foundation::GetText(dialog->GetTitle()), "Test Gain Audio I/O");
        driver.Type(AppKit::kEscape);
    });
    EXPECT_FALSE(getMap().IsSet());

    OpenWiring([&](AppKit::Window* dialog) {
        const auto lists = Tests::Find<AppKit::PopUpButton>(dialog);
        ASSERT_EQ(lists.size(), 6u) << "two numbers, and two pins on each side";
        driver.ChooseFromMenu("1 Input");
        driver.Click(lists[0]);
        driver.ChooseFromMenu("Channel 2");
        driver.Click(lists[2]);
        driver.Type(AppKit::kReturn);
    });
    EXPECT_EQ(getMap().GetInputsCount(), 1);
    EXPECT_EQ(getMap().GetInputMap(0), 1);
    EXPECT_EQ(getMap().GetOutputsCount(), -1);
    EXPECT_EQ(GetPluginParam(0).GetValue(), 0.125);
}

TEST_F(LoaderTest, KeepsThePluginWhenItCanNotBeMadeAgainForOtherWiring) {
    const CModuleFolder folder;
    const std::string path = folder.Add("Tools.vst", "Tools.vst");
    SetPlugin(kGainID, path.c_str());
    const ICaptureParam* running = &GetPluginParam(0);
    std::filesystem::remove_all(path);
    OpenWiring([&](AppKit::Window* dialog) {
        driver.ChooseFromMenu("1 Input");
        driver.Click(Tests::Find<AppKit::PopUpButton>(dialog)[0]);
        driver.AnswerAlert("OK");
        driver.Type(AppKit::kReturn);
    });
    ASSERT_EQ(GetText("name"), "Test Gain");
    EXPECT_EQ(&GetPluginParam(0), running);
    EXPECT_NE(TakeShown().find("Could not load the following plug-in:\n" + path), std::string::npos);
}

TEST_F(LoaderTest, TellsOfEditsInThePlugin) {
    SetPlugin(kGainID);
    Set("undo", 1);
    stateChanges = 0;
    ICaptureParam& param = GetPluginParam(0);
    param.BeginCapture();
    param.SetValue(0.1);
    param.SetValue(0.2);
    thread.RunPosted();
    EXPECT_EQ(stateChanges, 1);
    param.SetValue(0.3);
    param.EndCapture();
    thread.RunPosted();
    EXPECT_EQ(stateChanges, 2);

    Set("undo", 0);
    for (const double value : {0.4, 0.5}) {
        param.SetValue(value);
        thread.RunPosted();
    }
    EXPECT_EQ(stateChanges, 4);
    Choose("Presets/Loud");
    EXPECT_EQ(param.GetValue(), 1);
    EXPECT_EQ(stateChanges, 5);
    Choose("Bypass");
    EXPECT_EQ(GetNumber("bypass"), 1);
    EXPECT_EQ(stateChanges, 6) << "it is saved with the plug-in";
}

TEST_F(LoaderTest, RenamesThePlugin) {
    SetPlugin(kGainID);
    driver.ChooseFromMenu("Rename...");
    driver.Then([this] {
        driver.Type("Lead");
        driver.Type(AppKit::kReturn);
    });
    Run();
    EXPECT_EQ(GetText("name"), "Lead");
}

TEST_F(LoaderTest, LeavesAPluginAloneThatCameWhileTheMenuWasOpen) {
    SetPlugin(kGainID);
    driver.Then([this] { SetPlugin(kSynthID); });
    Choose("Presets/Loud");
    EXPECT_EQ(GetPluginParam(0).GetValue(), 0.5);
}

/// The host closes the editor while the loader waits for the user, who then goes on.
class LoaderWaitTest : public LoaderTest, public testing::WithParamInterface<const char*> {};

TEST_P(LoaderWaitTest, MayFindTheSkinGone) {
    const std::string item = GetParam();
    SetPlugin(kGainID);
    if (item != "Bypass")
        driver.ChooseFromMenu(item);
    driver.Then([this] { model.Clear(); });
    if (item == "Bypass")
        driver.ChooseFromMenu(item);
    else if (item == "Load VST...")
        driver.ChooseFile(module.GetPath());
    else
        driver.Then([this] {
            driver.Type("x");
            driver.Type(AppKit::kReturn);
        });
    module.TakeCalls();
    Run();
    EXPECT_EQ(module.TakeCalls(), "on:0 close:0 ") << "the plug-in goes, and none comes";
}

INSTANTIATE_TEST_SUITE_P(, LoaderWaitTest, testing::Values("Bypass", "Load VST...", "Rename..."));

/// What a hosted plug-in still has to say when the skin is gone.
TEST_F(LoaderTest, CanGoAtAnyTime) {
    SetPlugin(kGainID);
    const Core::RefCountItemPtr<Plugin::IAudioPlugin*> plugin(
        Runtime::QueryObject<IAudioPluginPropertyValue>(GetProperty().GetValue())->GetPluginItem());
    Choose("Params Map/Gain");
    Choose("Params Map/Learn Mode (Off)");
    ICaptureParam& param = plugin.GetItem()->Get()->GetAudioProcessor().GetParameters().Get(1);
    param.SetValue(0.75);
    model.Clear();
    param.SetValue(0.25);
    thread.RunPosted();
}

}
}
