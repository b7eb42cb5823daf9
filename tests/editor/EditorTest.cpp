// The editor in its host: opening and closing, gestures, and its part of the saved state.

#include <gmock/gmock.h>

#include "platform/appkit/PopUpButton.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using testing::HasSubstr;
using Editor = EditorTest;

TEST_F(Editor, FollowsItsSkinFromWindowToWindow) {
    Create();
    EXPECT_FALSE(editor->Open(nullptr));
    ASSERT_TRUE(Open());
    EXPECT_EQ(editor->GetSize(), Core::C2DSize(kDefaultWidth, 100));
    TurnZoom();
    const double zoom = GetNumber("zoom");
    EXPECT_NE(zoom, 1);

    CEventCounter resized(editor->GetSizeChangeEvent());
    GetSkin()->SetSize({210, 100});
    GetSkin()->SetSize({220, 110});
    Settle();
    EXPECT_EQ(resized.Take(), 1);
    EXPECT_EQ(GUI::GetWidgetOfView(GetView())->GetSize(), Core::C2DSize(220, 110));

    const Foundation::Ref<> other = AppKit::Testing::OpenWindow({500, 100, 300, 200});
    ASSERT_TRUE(editor->Open(Foundation::Cast<AppKit::Window>(other)->GetContentView()));
    EXPECT_EQ(GetSkin()->GetOwningWindow(), other.Get());
    EXPECT_EQ(GetWidth(), 220) << "the skin is not loaded again";

    editor->Close();
    EXPECT_EQ(editor->GetNativeView(), nullptr);
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    EXPECT_EQ(GetSkin()->GetPosition(), Core::C2DPoint());
    EXPECT_EQ(GetNumber("zoom"), zoom);
}

TEST_F(Editor, GivesASkinWhatItAsksFor) {
    home.Write("Skins/default.xml", "<SKIN width='$PLUGIN_INPUT_PARAMS_COUNT$' height='$PLUGIN_AUDIO_INPUTS_COUNT$'>"
                                    "<INVISIBLE_ACTION_BUTTON action_id='Show_dsp.input2_ControlSetup'/></SKIN>");
    Create();
    editor->SetSkinConstant("PLUGIN_AUDIO_INPUTS_COUNT", "77");
    ASSERT_TRUE(Open());
    EXPECT_EQ(editor->GetSize(), Core::C2DSize(instance->params.GetCount(), 77));
    EXPECT_TRUE(FindObject<DataModel::Objects::IConstAction>("Show_dsp.input2_ControlSetup"));
    for (const char* unused : {"Show_dsp.input1_ControlSetup", "Undo", "OpenMenu"})
        EXPECT_FALSE(FindObject<DataModel::Objects::IConstAction>(unused)) << unused;
}

TEST_F(Editor, WorksWithoutAnyServiceOfTheInstance) {
    home.Write("bare.xml", "<SKIN width='50' height='40'/>");
    int idle = 0;
    Tests::CLambdaCommand onIdle([&] { ++idle; });
    CAudioPluginSkinGUI bare;
    editor = &bare;
    const CGUIConnections connections({.pluginSettings = {}, .idleCommand = &onIdle});
    bare.SetConnections(&connections);
    driver.Wait(0.35);
    EXPECT_EQ(idle, 3) << "also while it is closed";

    bare.SetSkinFile((home / "bare.xml").c_str());
    ASSERT_TRUE(bare.Open(content));
    bare.Show(true);
    for (const char* item : {"Preset Settings...", "Global Settings...", "Preset Skin/Save As Global Skin", "About"}) {
        driver.ChooseFromMenu(item);
        if (item == std::string("About"))
            driver.AnswerAlert("OK");
        driver.Wait(0.6);
        driver.Click(GetView(), 5, 5, 1);
    }
    EXPECT_THAT(TakeShown(), HasSubstr("About This Plug-in"));

    bare.SetConnections(nullptr);
    idle = 0;
    driver.Wait(0.35);
    EXPECT_EQ(idle, 0);
}

TEST_F(Editor, EachGestureIsOneStepToUndo) {
    ASSERT_TRUE(Open());
    EXPECT_FALSE(IsEnabled("Undo"));
    EXPECT_FALSE(IsModified());
    TurnGain();
    const double first = GetGain();
    EXPECT_NE(first, 0);
    EXPECT_TRUE(IsModified());
    TurnGain();
    driver.Wait(0.6);
    driver.Click(GetView(), 10, 10);

    Run("Undo");
    EXPECT_EQ(GetGain(), first) << "a click that changes nothing is no step";
    Run("Undo");
    EXPECT_EQ(GetGain(), 0);
    EXPECT_FALSE(IsEnabled("Undo"));
    EXPECT_FALSE(IsModified());
    Run("Redo");
    EXPECT_EQ(GetGain(), first);
    EXPECT_TRUE(IsModified());

    driver.ChooseFromMenu("MIDI Learn");
    Run("Show_dsp.input0_ControlSetup");
    EXPECT_TRUE(GetBinding().IsMIDIEnabled());
    Run("Undo");
    EXPECT_FALSE(GetBinding().IsMIDIEnabled());
    EXPECT_EQ(GetGain(), first);
}

TEST_F(Editor, UndoKeepsAControllerThatWasLearnedBeforeTheLastGesture) {
    const auto choose = [&](const char* item) {
        driver.ChooseFromMenu(item);
        Run("Show_dsp.input0_ControlSetup");
    };
    const auto clickLearn = [&] {
        driver.Wait(0.6);
        driver.Click(FindButton(GetDialog(), "Learn"));
    };
    const auto inMenu = [&] { choose("MIDI Learn"); };
    const auto inWindow = [&] {
        choose("Settings...");
        clickLearn();
    };
    const auto closeWindow = [&] { driver.Type(AppKit::kEscape); };
    const auto reopen = [&] {
        editor->Close();
        Open();
    };
    const struct {
        std::function<void()> begin, end;
    } ways[] = {
        {inMenu, inMenu},        {inMenu, [] {}},
        {inMenu, reopen},        {inMenu, [&] { ChooseFromMainMenu("Preset Skin/Wide"); }},
        {inWindow, closeWindow}, {inWindow, [&] { clickLearn(), closeWindow(); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(&way - ways);
        Create();
        ASSERT_TRUE(Open());
        way.begin();
        CMIDICCMessage message;
        message.SetChannel(3);
        message.SetNumber(20);
        instance->internals.GetMIDIController().GetLastCCMessage().CopyFrom(message, true);
        Settle();
        way.end();
        TurnGain();
        ASSERT_NE(GetGain(), 0);
        Run("Undo");
        EXPECT_EQ(GetGain(), 0);
        EXPECT_EQ(std::pair(GetBinding().GetChannel(), GetBinding().GetNumber()), std::pair(3, 20));
    }
}

TEST_F(Editor, LeavesNoGestureOpen) {
    const std::function<void()> interruptions[] = {
        [&] { editor->Close(); },
        [&] { RestoreOnAnotherThread(WithSkin(home / "Skins/wide.xml")); },
    };
    for (const auto& interrupt : interruptions) {
        SCOPED_TRACE(&interrupt - interruptions);
        Create();
        ASSERT_TRUE(Open());
        driver.Wait(0.6);
        driver.MoveTo(GetView(), 10, 10);
        driver.Press();
        driver.MoveTo(GetView(), 30, 10);
        Settle();
        EXPECT_TRUE(instance->params.Get(1).IsCaptured());
        interrupt();
        Settle();
        EXPECT_FALSE(instance->params.Get(1).IsCaptured()) << "the host would go on writing automation";
        driver.Release();
    }
}

TEST_F(Editor, AnEditCountsWhenItsControlGoes) {
    const auto drag = [&] {
        driver.MoveTo(GetView(), 110, 70);
        driver.Press();
        driver.MoveTo(GetView(), 150, 70);
    };
    const auto type = [&] {
        driver.DoubleClick(GetView(), 150, 70);
        driver.Type("3");
    };
    const struct {
        std::string widget;
        std::function<void()> begin;
    } edits[] = {
        {"XYZ_PARAM_SCRATCH_PAD x_param_id='$item_id$.gain'", drag},
        {"XY_PARAM_PAD x_param_id='$item_id$.gain'", drag},
        {"PARAM_TEXT_EDIT_BOX param_id='$item_id$.gain'", type},
        {"PARAM_TEXT_EDIT_BOX param_id='dsp.input1'", type},
    };
    for (const auto& edit : edits) {
        SCOPED_TRACE(edit.widget);
        WriteSkin("Skins/default.xml", kDefaultWidth,
                  "<PERSISTENT_OBJECTS object_ids='row.count'/><PARAM_LINK from='dsp.input3' to='row.count' formula='x/11000'/>",
                  "<COLLECTION id='row' count='2'><MODEL><PARAM id='$item_id$.gain' type='real' min='-10' max='10'/>"
                  "<PARAM_LINK from='$item_id$.gain' to='dsp.input1' trigger_condition='modify'/></MODEL><" +
                      edit.widget +
                      " width='80' height='20' h_position='100' v_position='60'/></COLLECTION>"
                      "<PARAM_TEXT_EDIT_BOX param_id='dsp.input1' width='80' height='20' h_position='0' v_position='60'/>");
        Create();
        ASSERT_TRUE(Open());
        driver.Wait(0.6);
        edit.begin();
        Settle();
        EXPECT_TRUE(instance->params.Get(1).IsCaptured());
        // The host's automation takes it away.
        instance->params.Get(3).SetValue(11000);
        Settle();
        EXPECT_EQ(GetNumber("row.count"), 1);
        EXPECT_FALSE(instance->params.Get(1).IsCaptured());
        driver.Release();
        const double edited = GetGain();
        EXPECT_NE(edited, 0);

        TurnGain();
        EXPECT_NE(GetGain(), edited);
        Run("Undo");
        EXPECT_EQ(GetGain(), edited);
        EXPECT_EQ(GetNumber("row.count"), 1);
        Run("Undo");
        EXPECT_EQ(GetGain(), 0);
        EXPECT_EQ(GetNumber("row.count"), 2);
        EXPECT_FALSE(IsEnabled("Undo"));
    }
}

TEST_F(Editor, WhatIsBeingTypedDoesNotGetIntoARestoredState) {
    WriteSkin("Skins/default.xml", kDefaultWidth, "<PERSISTENT_OBJECTS object_ids='row.count'/>",
              "<COLLECTION id='row' count='1'><PARAM_TEXT_EDIT_BOX param_id='dsp.input1' width='80' height='20' h_position='100' "
              "v_position='60'/></COLLECTION>");
    for (const bool onAnotherThread : {false, true}) {
        Create();
        ASSERT_TRUE(Open());
        TurnGain();
        FindObject<DataModel::ICaptureParam>("row.count")->SetValue(0);
        Settle();
        const std::string state = Save();
        const double gain = GetGain();
        FindObject<DataModel::ICaptureParam>("row.count")->SetValue(1);
        Settle();
        driver.DoubleClick(GetView(), 150, 70);
        driver.Type("3");
        EXPECT_TRUE(instance->params.Get(1).IsCaptured());
        onAnotherThread ? RestoreOnAnotherThread(state) : Restore(state);
        Settle();
        EXPECT_FALSE(instance->params.Get(1).IsCaptured());
        EXPECT_EQ(GetGain(), gain);
    }
}

/// Its state comes when it has been laid out already.
TEST_F(Editor, OpensAgainAsItWasLeft) {
    const auto getPicture = [&] {
        const Core::C2DSize size = editor->GetSize();
        std::vector<unsigned> pixels{static_cast<unsigned>(size.width)};
        for (int y = 0; y < size.height; ++y)
            for (int x = 0; x < size.width; ++x)
                pixels.push_back(driver.GetPixel(GetView(), x, y));
        return pixels;
    };
    for (const char* mode : {"true", "false"}) {
        home.Write("Skins/default.xml", std::string("<SKIN background_color='#ffffff' light_mode='") + mode + R"('>
            <MODEL>
                <PARAM id="open" type="boolean" default="1" persistent="true"/><PARAM_LINK from="open" to="panel.display"/>
                <PARAM id="number" max="99999" persistent="true"/><STRING id="text"/><PARAM_TO_STRING_LINK from="number" to="text"/>
                <EXPOSED_OBJECTS object_ids="list.count"/>
            </MODEL>
            <ROW><TEXT string_id="text"/><TEXT value="top"/></ROW>
            <COLUMN id="panel"><TEXT value="one"/><TEXT value="two"/><TEXT value="three"/></COLUMN>
            <COLLECTION id="list" count="2" persistent="true"><TEXT value="$item_id$"/></COLLECTION>
            <TEXT_EDIT_BOX string_id="text"/></SKIN>)");
        std::string state = "<Preset version='4'/>";
        const std::vector<std::pair<const char*, double>> steps[] = {
            {{"open", 0}}, {{"number", 12345}, {"list.count", 5}}, {{"open", 1}}, {{"list.count", 0}}};
        for (const auto& step : steps) {
            Create();
            Restore(state);
            ASSERT_TRUE(Open());
            const std::vector<unsigned> before = getPicture();
            for (const auto& [name, value] : step)
                FindObject<DataModel::ICaptureParam>(name)->SetValue(value);
            Settle();
            const std::vector<unsigned> left = getPicture();
            EXPECT_FALSE(left == before);

            const std::string previous = std::exchange(state, Save());
            Restore(previous);
            Settle();
            EXPECT_TRUE(getPicture() == before) << "light_mode " << mode << ", restored while open";

            Create();
            Restore(state);
            ASSERT_TRUE(Open());
            EXPECT_TRUE(getPicture() == left) << "light_mode " << mode << ", " << step.back().first << " " << step.back().second;
        }
    }
}

TEST_F(Editor, SavesItsSkinSoThatAnotherMachineFindsIt) {
    WriteSkin("User/Skins/mine/a.xml", 230);
    WriteSkin("elsewhere.xml", 240);
    ASSERT_TRUE(Open());
    EXPECT_THAT(Save(), HasSubstr("<GUI version=\"1\" useDefault=\"1\" changedSincePresetLoaded=\"0\">"));

    const struct {
        std::string path, saved;
        int width;
    } skins[] = {{home / "Skins/wide.xml", "%FACTORY_SKINS_PATH%/wide.xml", kWideWidth},
                 {home / "User/Skins/mine/a.xml", "%USER_SKINS_PATH%/mine/a.xml", 230},
                 {home / "elsewhere.xml", home / "elsewhere.xml", 240}};
    for (const auto& skin : skins) {
        Restore(WithSkin(skin.path));
        Settle();
        TurnZoom();
        const double zoom = GetNumber("zoom");
        const std::string state = Save();
        EXPECT_THAT(state, HasSubstr("useDefault=\"0\" skinFile=\"" + skin.saved + "\""));

        // A session whose editor is never opened keeps all of it.
        Create();
        Restore(state);
        EXPECT_EQ(Save(), state);
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetWidth(), skin.width);
        EXPECT_EQ(GetNumber("zoom"), zoom);
    }
}

TEST_F(Editor, TakesStatesFromOtherThreads) {
    ASSERT_TRUE(Open());
    const std::string plain = Save();
    Restore(WithSkin(home / "Skins/wide.xml"));
    Settle();
    TurnZoom();
    const double zoom = GetNumber("zoom");
    const std::string wide = Save();
    std::thread([&] { EXPECT_EQ(Save(), wide); }).join();

    // What happens before the editor's thread gets to the state.
    const std::function<void()> meanwhile[] = {
        [] {},
        [&] { EXPECT_EQ(Save(), wide); },
        [&] {
            editor->Close();
            Open();
        },
    };
    for (const auto& happen : meanwhile) {
        SCOPED_TRACE(&happen - meanwhile);
        RestoreOnAnotherThread(plain);
        Settle();
        EXPECT_EQ(GetWidth(), kDefaultWidth);
        EXPECT_EQ(GetNumber("zoom"), 1);
        RestoreOnAnotherThread(wide);
        happen();
        Settle();
        EXPECT_EQ(GetWidth(), kWideWidth);
        EXPECT_EQ(GetNumber("zoom"), zoom);
        EXPECT_EQ(Save(), wide);
    }

    RestoreOnAnotherThread(wide);
    Restore(plain);
    Settle();
    EXPECT_EQ(Save(), plain) << "the later one counts";
}

TEST_F(Editor, StaysUsableWhileStatesComeAndGo) {
    ASSERT_TRUE(Open());
    const std::string plain = Save(), wide = WithSkin(home / "Skins/wide.xml");
    std::atomic<bool> done{false};
    std::thread host([&] {
        while (!done) {
            Restore(plain);
            Save();
            Restore(wide);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    });
    for (int i = 0; i < 20; ++i) {
        editor->Close();
        editor->Open(content);
        AppKit::Application::Get().RunPass(AppKit::Application::Get().GetMode());
    }
    done = true;
    host.join();
    Settle();
    EXPECT_EQ(GetWidth(), kWideWidth);
    EXPECT_TRUE(GetSkin()->GetSkinUI().GetSkinModel().IsEnabled());
}

TEST_F(Editor, SkinWakesUpAfterAnUpdateThatClosingCutShort) {
    ASSERT_TRUE(Open());
    std::thread([&] { editor->BeginModelUpdate(); }).join();
    Settle();
    EXPECT_FALSE(GetSkin()->GetSkinUI().GetSkinModel().IsEnabled());
    editor->Close();
    editor->EndModelUpdate();
    ASSERT_TRUE(Open());
    Restore(Save());
    EXPECT_TRUE(GetSkin()->GetSkinUI().GetSkinModel().IsEnabled());
}

TEST_F(Editor, ValuesOfAnotherSkinAreNoErrorOfTheNextOne) {
    WriteSkin("Skins/default.xml", kDefaultWidth, "<PARAM id='page' min='0' max='3' persistent='true'/>");
    ASSERT_TRUE(Open());
    const std::string withPage = Save();
    WriteSkin("Skins/default.xml", kDefaultWidth);
    editor->Close();
    ASSERT_TRUE(Open());
    Restore(withPage);
    ChooseFromMainMenu("Preset Skin/Wide");
    EXPECT_EQ(GetWidth(), kWideWidth);
}

TEST_F(Editor, SkinSetsTheOpacityOfTheWindow) {
    WriteSkin("Skins/default.xml", kDefaultWidth, "<PERSISTENT_OBJECTS object_ids='window.opacity'/>");
    ASSERT_TRUE(Open());
    const auto getAlpha = [&] { return Foundation::Send<float>(window.Get(), "alphaValue"_sel); };
    CEventCounter changed(editor->GetOpacityChangeEvent());
    FindObject<DataModel::ICaptureParam>("window.opacity")->SetValue(0);
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(editor->GetOpacity(), 0);
    EXPECT_FLOAT_EQ(getAlpha(), 35.5f / 255);
    Restore(WithSkin(home / "Skins/wide.xml"));
    Settle();
    EXPECT_EQ(editor->GetOpacity(), 1);
    EXPECT_GE(getAlpha(), 1);
}

TEST_F(Editor, FallsBackFromSkinToSkin) {
    const std::string choose = "Error: Could not load skin. Please choose a valid skin file or cancel.\n";
    home.Write("broken.xml", "<SKIN><PARAM_TEXT param_id='none'/></SKIN>");
    const auto giveUp = [&](int messages) {
        driver.AnswerAlert("OK");
        driver.AnswerAlert("OK");
        driver.ChooseFile("");
        for (int i = 0; i < messages; ++i)
            driver.AnswerAlert("OK");
    };
    Create();
    IAudioPluginDefaultSettings& defaults = instance->config.GetDefaultSettings();
    defaults.SetSkinFile((home / "Skins/wide.xml").c_str());
    Restore(WithSkin(home / "broken.xml"));
    giveUp(1);
    ASSERT_TRUE(Open());
    const std::string shown = TakeShown();
    EXPECT_THAT(shown, HasSubstr("none: Unknown identifier"));
    EXPECT_THAT(shown, testing::EndsWith(choose + "Choose skin for current preset\nInformation: Loading global skin.\n"));
    EXPECT_EQ(GetWidth(), kWideWidth);

    std::filesystem::remove(home / "Skins/wide.xml");
    editor->Close();
    giveUp(0);
    ASSERT_TRUE(Open());
    EXPECT_THAT(TakeShown(), testing::EndsWith(choose + "Choose global skin\n"));
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    EXPECT_THAT(home.Read("global.pref"), HasSubstr("Skins/default.xml"));

    std::filesystem::remove(home / "Skins/default.xml");
    giveUp(5);
    Restore(WithSkin(home / "gone.xml"));
    Settle();
    const std::string last = TakeShown();
    EXPECT_THAT(last, HasSubstr("Error: Could not load global skin. Loading factory default skin instead.\n"));
    EXPECT_THAT(last, testing::EndsWith("Error: Could not load factory default skin. Please reinstall the software.\n"));
    EXPECT_EQ(GetWidth(), 0);

    WriteSkin("good.xml", 222);
    Restore(WithSkin(home / "good.xml"));
    Settle();
    EXPECT_EQ(GetWidth(), 222);
}

TEST_F(Editor, SessionKeepsASkinThatCannotBeLoaded) {
    Create();
    Restore(WithSkin(home / "Skins/wide.xml"));
    ASSERT_TRUE(Open());
    TurnZoom();
    const double zoom = GetNumber("zoom");
    std::string session = Save();
    std::filesystem::rename(home / "Skins/wide.xml", home / "away");
    Create();
    Restore(session);
    GiveUpSkin();
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    EXPECT_EQ(Save(), session) << "after a mere look";

    const double gain = GetGain();
    TurnGain();
    TurnZoom();
    TurnGain();
    Run("Undo");
    Run("Undo");
    EXPECT_EQ(GetGain(), gain);
    Run("Redo");
    EXPECT_NE(GetGain(), gain);
    editor->Close();
    ASSERT_TRUE(Open()) << "without a question";
    session = Save();

    std::filesystem::rename(home / "away", home / "Skins/wide.xml");
    for (const bool isAnotherProcess : {false, true}) {
        if (isAnotherProcess) {
            Create();
            Restore(session);
        }
        editor->Close();
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetWidth(), kWideWidth);
        EXPECT_EQ(GetNumber("zoom"), zoom);
        EXPECT_NE(GetGain(), gain);
    }
}

TEST_F(Editor, SkinThatWasMissingDoesNotSetUpWhatHasBeenEdited) {
    Create();
    Restore(WithSkin(home / "late.xml"));
    GiveUpSkin();
    ASSERT_TRUE(Open());
    TurnGain();
    const double gain = GetGain();
    const std::string session = Save();
    WriteSkin("late.xml", 222, "<PARAM id='x' max='10' default='7'/><PARAM_LINK from='x' to='dsp.input1'/>");
    Create();
    Restore(session);
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetWidth(), 222);
    EXPECT_EQ(GetGain(), gain);
}

TEST_F(Editor, HostCanSaveWhileTheUserIsAskedForASkin) {
    ASSERT_TRUE(Open());
    driver.Then([&] { std::thread([&] { EXPECT_THAT(Save(), HasSubstr("missing.xml")); }).join(); });
    driver.AnswerAlert("OK");
    driver.AnswerAlert("OK");
    driver.ChooseFile(home / "Skins/wide.xml");
    Restore(WithSkin(home / "missing.xml"));
    Settle();
    EXPECT_EQ(GetWidth(), kWideWidth);
}

TEST_F(Editor, CanBeClosedAndOpenedAgainWhileItsSkinAsks) {
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<ACTION type='DisplayMessageBox' id='ask' button0='Yes'/>"
              "<ACTION_TRIGGER event_id='window.loaded.value_changed' action_id='ask'/>");
    Create();
    driver.Then([&] {
        editor->Close();
        EXPECT_EQ(editor->GetNativeView(), nullptr);
        Restore(WithSkin(home / "Skins/wide.xml"));
        EXPECT_TRUE(Open());
        EXPECT_EQ(GetWidth(), kDefaultWidth) << "the one that asks is still there";
    });
    driver.AnswerAlert("Yes");
    ASSERT_TRUE(Open());
    EXPECT_EQ(GUI::GetWidgetOfView(GetView())->GetSize().width, kWideWidth);
    EXPECT_EQ(GetSkin()->GetPosition(), Core::C2DPoint());
    TurnGain();
    EXPECT_NE(GetGain(), 0);
}

TEST_F(Editor, TakesTheUsersSkinWhenTheOldOneHasItsAnswer) {
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<ACTION type='DisplayMessageBox' id='ask' button0='Yes'/>"
              "<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='OpenMenu'/>"
              "<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='ask'/>");
    ASSERT_TRUE(Open());
    driver.ChooseFromMenu("Preset Skin/Wide");
    driver.Then([&] { EXPECT_EQ(GetWidth(), kDefaultWidth); });
    driver.AnswerAlert("Yes");
    instance->params.Get(1).SetValue(5);
    Settle();
    EXPECT_EQ(GetWidth(), kWideWidth);
}

TEST_F(Editor, OutlastsAQuestionInTheMiddleOfUndo) {
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<ACTION type='DisplayMessageBox' id='ask' button0='Yes'/>"
              "<ACTION_TRIGGER event_id='zoom.value_changed' action_id='ask' condition_formula='zoom = 1'/>");
    ASSERT_TRUE(Open());
    TurnZoom();
    driver.Then([&] { instance.reset(); });
    driver.AnswerAlert("Yes");
    Run("Undo");
    EXPECT_FALSE(instance);
}

/// Whatever waits for the user, the host may meanwhile close the editor, bring another skin, or remove the plug-in.
class EditorInterrupted : public EditorTest, public testing::WithParamInterface<const char*> {
protected:
    void Interrupt() {
        driver.Then([this] {
            const std::string what = GetParam();
            if (what == "Close") {
                editor->Close();
            } else if (what == "Delete") {
                instance.reset();
            } else {
                RestoreOnAnotherThread(WithSkin(home / "Skins/wide.xml"));
                Settle();
            }
        });
    }
    bool Is(const char* what) const { return GetParam() == std::string(what); }
    void ExpectUsable() {
        EXPECT_EQ(AppKit::Application::Get().GetModalWindow(), nullptr);
        if (Is("Restore")) {
            EXPECT_EQ(GetWidth(), kWideWidth);
        }
        Create();
        ASSERT_TRUE(Open());
    }
    void SetUp() override { ASSERT_TRUE(Open()); }

    const std::string kQuestion = "<PARAM id='answer' min='0' max='1' default='0'/><ACTION type='DisplayMessageBox' id='ask' "
                                  "title='Question' message='Sure?' button0='No' button1='Yes' result_param_id='answer'/>";
};

TEST_P(EditorInterrupted, InAMenu) {
    for (const auto& [action, item] : {std::pair("OpenMenu", "Presets/MIDI Program Change/Channel 3"),
                                       {"OpenMenu", "Preset Skin/Wide"},
                                       {"OpenPresetsMenu", "Copy"},
                                       {"Show_dsp.input0_ControlSetup", "Settings..."}}) {
        SCOPED_TRACE(item);
        Interrupt();
        driver.ChooseFromMenu(item);
        Run(action);
        ExpectUsable();
    }
}

TEST_P(EditorInterrupted, InAFileDialog) {
    Interrupt();
    driver.ChooseFile("new");
    Run("SavePreset");
    EXPECT_TRUE(std::filesystem::exists(home / "User/Presets/new.preset"));
    ExpectUsable();

    WritePreset("a.preset", 3);
    Interrupt();
    driver.ChooseFile(Is("Restore") ? "" : home / "a.preset");
    Run("LoadPreset");
    ExpectUsable();

    ChooseFromMainMenu("Preset Skin/Load...", [&] {
        Interrupt();
        driver.ChooseFile(home / "Skins/default.xml");
    });
    if (Is("Close")) {
        EXPECT_THAT(Save(), HasSubstr("useDefault=\"1\""));
    }
    ExpectUsable();
}

TEST_P(EditorInterrupted, InAWindow) {
    home.Write("about.xml", "<SKIN width='80' height='60'/>");
    for (const char* item : {"Preset Settings...", "Global Settings...", "About"}) {
        SCOPED_TRACE(item);
        ChooseFromMainMenu(item, [&] {
            Interrupt();
            if (Is("Restore"))
                driver.Then([&] { driver.Type(AppKit::kEscape); });
        });
        ExpectUsable();
    }

    ChooseFromMainMenu("Global Settings...", [&] {
        driver.Then([&] { driver.Click(FindButton(GetDialog(), "Browse...")); });
        Interrupt();
        driver.ChooseFile("");
        if (Is("Restore"))
            driver.Then([&] { driver.Type(AppKit::kEscape); });
    });
    ExpectUsable();
}

TEST_P(EditorInterrupted, InAListOfTheControlSetup) {
    driver.ChooseFromMenu("Settings...");
    Run("Show_dsp.input0_ControlSetup");
    driver.Then([&] { driver.Type(AppKit::kDownArrow); });
    Interrupt();
    driver.Then([&] {
        driver.Type(AppKit::kReturn);
        driver.Type(AppKit::kEscape);
    });
    driver.Click(Find<AppKit::PopUpButton>(GetDialog()).at(0));
    ExpectUsable();
}

TEST_P(EditorInterrupted, InAQuestionOfTheSkin) {
    home.Write("asking.xml",
               "<SKIN><MODEL><PARAM id='answer' min='0' max='1'/>"
               "<ACTION type='DisplayMessageBox' id='ask' button0='Yes' button0_action_id='NextPreset' result_param_id='answer'/>"
               "</MODEL><INVISIBLE_ACTION_BUTTON action_id='ask' width='50' height='50'/></SKIN>");
    Restore(WithSkin(home / "asking.xml"));
    Settle();
    Interrupt();
    driver.AnswerAlert("Yes");
    driver.Click(GetView(), 10, 10);
    EXPECT_EQ(driver.GetShown().size(), 1u);
    ExpectUsable();
}

TEST_P(EditorInterrupted, InAQuestionThatNoClickHasAsked) {
    const auto setGain = [&] { instance->params.Get(1).SetValue(5); };
    const struct {
        const char* model;
        std::function<void()> begin;
    } ways[] = {
        {"<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='ask'/>", setGain},
        {"<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='ask' async='true'/>", setGain},
        {"<ACTION_TRIGGER event_id='window.loaded.value_changed' action_id='ask'/>", nullptr},
        {"<TIMER id='timer' refresh_time_ms='500' enabled='true'/>"
         "<ACTION_TRIGGER event_id='timer.elapsed' action_id='ask' condition_formula='1 - answer'/>",
         [&] { driver.Wait(0.6); }},
        {"<PARAM id='step' min='0' max='1' exposed='true'/><ACTION_TRIGGER event_id='step.value_changed' action_id='ask'/>"
         "<ACTION_TRIGGER event_id='dsp.input1.value_changed' script='step = 1; dsp.input2 = 100;' requires='dsp.input2'/>",
         setGain},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.model);
        WriteSkin("asking.xml", 222, kQuestion + way.model);
        editor->Close();
        Restore(WithSkin(home / "asking.xml"));
        if (way.begin) {
            ASSERT_TRUE(Open());
        }
        Interrupt();
        driver.AnswerAlert("Yes");
        way.begin ? way.begin() : void(Open());
        Settle();
        EXPECT_EQ(TakeShown(), "Question: Sure?\n");
        ExpectUsable();
    }
}

TEST_P(EditorInterrupted, InAQuestionOfASkinThatIsClosing) {
    home.Write("asking.xml", "<SKIN><MODEL>" + kQuestion +
                                 "<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='ask'/>"
                                 "</MODEL><PARAM_TEXT_EDIT_BOX param_id='dsp.input1' width='80' height='20'/></SKIN>");
    Restore(WithSkin(home / "asking.xml"));
    Settle();
    driver.DoubleClick(Find<AppKit::TextField>(GetView()).at(0), 5, 5);
    driver.Type("3");
    Interrupt();
    driver.AnswerAlert("Yes");
    editor->Close();
    Settle();
    EXPECT_EQ(TakeShown(), "Question: Sure?\n");
    if (Is("Restore"))
        Open();
    ExpectUsable();
}

TEST_P(EditorInterrupted, InAQuestionOfTheAboutWindow) {
    for (const char* event : {"timer.elapsed", "window.loaded.value_changed"}) {
        SCOPED_TRACE(event);
        home.Write("about.xml", "<SKIN width='80' height='60'><MODEL>" + kQuestion +
                                    "<TIMER id='timer' refresh_time_ms='50' enabled='true'/><ACTION_TRIGGER action_id='ask' "
                                    "condition_formula='1 - answer' event_id='" +
                                    event + "'/></MODEL></SKIN>");
        driver.Then([&] { Settle(); });
        Interrupt();
        driver.AnswerAlert("Yes");
        if (Is("Restore"))
            driver.Then([&] { driver.Type(AppKit::kEscape); });
        Run("DisplayAbout");
        EXPECT_EQ(TakeShown(), "Question: Sure?\n");
        ExpectUsable();
    }
}

TEST_P(EditorInterrupted, InTheReportOfABrokenSkin) {
    // The first is found before the skin has a view, the second when it has one.
    for (const char* skin : {"<SKIN>", "<SKIN><PARAM_TEXT param_id='none'/></SKIN>"}) {
        SCOPED_TRACE(skin);
        home.Write("broken.xml", skin);
        editor->Close();
        Restore(WithSkin(home / "broken.xml"));
        Interrupt();
        driver.AnswerAlert("OK");
        EXPECT_EQ(Open(), Is("Restore"));
        if (Is("Close")) {
            EXPECT_THAT(Save(), HasSubstr("broken.xml")) << "nobody has chosen another one";
        }
        ExpectUsable();
    }
}

INSTANTIATE_TEST_SUITE_P(, EditorInterrupted, testing::Values("Close", "Restore", "Delete"),
                         [](const auto& info) { return std::string(info.param); });

}
}
