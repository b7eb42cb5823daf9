// What has been restored stays as it was, whatever the links, scripts and glides of a skin make of it.

#include <gmock/gmock.h>

#include <set>

#include "core/FunctionCommand.h"

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using CNames = std::vector<std::string>;

/// A skin for each case: pads for the values named, from the left, and above them Undo, Redo and other buttons.
class RestoredState : public EditorTest {
protected:
    void WriteModel(const std::string& model, const CNames& pads, const CNames& buttons = {}, const std::string& page = "") {
        std::string widgets;
        const auto place = [](std::size_t x, int y) {
            return " height='20' h_position='" + std::to_string(x) + "' v_position='" + std::to_string(y) + "'/>";
        };
        CNames actions{"Undo", "Redo"};
        actions.insert(actions.end(), buttons.begin(), buttons.end());
        for (std::size_t i = 0; i < actions.size(); ++i)
            widgets += "<INVISIBLE_ACTION_BUTTON width='20' action_id='" + actions[i] + "'" + place(20 * i, 0);
        for (std::size_t i = 0; i < pads.size(); ++i)
            widgets += "<XYZ_PARAM_SCRATCH_PAD width='40' x_pixel_range='100' x_param_id='" + pads[i] + "' z_param_id='" + pads[i] +
                       "'" + place(40 * i, 30);
        home.Write("Skins/default.xml", "<SKIN layout_type='layer_stack' width='280' height='180'><MODEL>" + model + "</MODEL>" +
                                            page + widgets + "</SKIN>");
    }
    void Load(const std::string& model, const CNames& pads, const CNames& buttons = {}, const std::string& page = "") {
        WriteModel(model, pads, buttons, page);
        Create();
        ASSERT_TRUE(Open()) << TakeShown();
    }
    void Reopen(const std::string& session) {
        Create();
        Restore(session);
        ASSERT_TRUE(Open()) << TakeShown();
        driver.Wait(1);
    }
    void Click(int button) {
        // Without the time that the driver's own click takes.
        driver.MoveTo(GetView(), 20 * button + 10, 10);
        driver.Press();
        driver.Release();
    }
    void Turn(int pad, int distance) {
        driver.Wait(0.6);
        driver.Drag(GetView(), 40 * pad + 5, 40, 40 * pad + 5 + distance, 40);
        driver.Wait(1);
    }
    double GetControl(int index) { return instance->params.Get(index).GetValue(); }
};

constexpr const char* kOther = "<PARAM id='other' max='10' persistent='true'/>";

/// The user turns one knob after the other, so that the last ones differ from what the first ones have made of them.
TEST_F(RestoredState, IsNotOverwrittenByWhatFollowsIt) {
    const std::string values = "<PARAM id='x' max='100' persistent='true'/><PARAM id='z' max='100' persistent='true'/>"
                               "<PARAM id='free' max='100'/>";
    const struct {
        const char* model;
        CNames knobs;
    } cases[] = {
        {"<PARAM_LINK from='x' to='z'/><PARAM_LINK from='z' to='dsp.input1'/>", {"x", "z", "dsp.input1"}},
        {"<PARAM_LINK from='x' to='free'/><PARAM_LINK from='free' to='z'/>", {"x", "z"}},
        {"<PARAM id='g' max='10' persistent='true' exposed='true' on_value_changed_script='dsp.input1 = g;'/>"
         "<EXPOSED_OBJECTS object_ids='dsp.input1'/>",
         {"g", "dsp.input1"}},
        {"<PARAM_ANIMATOR id='slow' param_id='dsp.input1' duration_ms='300'/><PARAM_LINK from='x' to='slow' formula='x/10'/>",
         {"x", "dsp.input1"}},
        {"<PARAM_ANIMATED_LINK from='x' to='z' duration_ms='300'/>", {"x", "z"}},
        {"<PARAM_ANIMATOR id='slow' persistent='true' exposed='true' param_id='dsp.input1' duration_ms='300'/>", {"slow"}},
        {"<PARAM_CONNECTION id='tie' id1='x' id2='dsp.input1'/><PARAM_LINK from='z' to='tie.enabled' formula='x&lt;1'/>",
         {"x", "z", "x"}},
        {"<ACTION_TRIGGER event_id='x.value_changed' async='true' requires='x;z' script='z = x / 2;'/>", {"x", "z"}},
        {"<COLLECTION id='bands' count='2' persistent='true'><PARAM id='$item_id$.gain' max='10' persistent='true'/>"
         "<PARAM_LINK from='$item_id$.gain' to='dsp.input1'/></COLLECTION>",
         {"bands[0].gain", "bands[1].gain", "dsp.input1"}},
    };
    for (const auto& [model, knobs] : cases) {
        SCOPED_TRACE(model);
        Load(values + model, knobs);
        for (std::size_t knob = 0; knob < knobs.size(); ++knob)
            Turn(static_cast<int>(knob), 30 - 10 * static_cast<int>(knob));
        const std::string session = Save();
        Reopen(session);
        EXPECT_EQ(Save(), session) << "another instance";
        Turn(0, 35);
        EXPECT_NE(Save(), session);
        Click(0);
        driver.Wait(1);
        EXPECT_EQ(Save(), session) << "after Undo";
        editor->Close();
        ASSERT_TRUE(Open());
        driver.Wait(1);
        EXPECT_EQ(Save(), session) << "opened again";
    }
}

/// Otherwise the host asks whether to save what nobody has changed.
TEST_F(RestoredState, IsTheSameOnceAnEditorHasOpened) {
    WriteModel("<PARAM id='x' max='10'/><PARAM_LINK from='dsp.input1' to='x'/>", {"dsp.input1"});
    Create();
    const std::string session = Save();
    ASSERT_TRUE(Open());
    EXPECT_EQ(Save(), session);
    Turn(0, 20);
    EXPECT_NE(Save(), session);
    Restore(session);
    EXPECT_EQ(Save(), session);
}

TEST_F(RestoredState, AsksForNoOther) {
    WritePreset("Presets/a.preset", 2);
    const std::string model = "<PARAM id='x' max='10' persistent='true'/>";
    Load(model, {"x", "dsp.input1"});
    Turn(0, 20);
    Turn(1, 10);
    const std::string session = Save();
    WriteModel(model + "<ACTION_TRIGGER event_id='x.value_changed' action_id='NextPreset'/>", {"x"});
    Reopen(session);
    EXPECT_EQ(Save(), session);
}

/// Their count follows the state, so they are not there before the skin wakes up.
TEST_F(RestoredState, ReachesItemsThatComeWithIt) {
    Load("<PARAM id='n' max='10' persistent='true'/><PARAM_LINK from='n' to='rows.count'/>"
         "<COLLECTION id='rows'><PARAM id='$item_id$.gain' max='10' persistent='true'/><PARAM id='$item_id$.seen' max='10'/>"
         "<PARAM_LINK from='$item_id$.gain' to='$item_id$.seen'/></COLLECTION>",
         {"n"});
    Turn(0, 30);
    FindObject<DataModel::ICaptureParam>("rows[2].gain")->SetValue(6);
    const std::string session = Save();
    Reopen(session);
    EXPECT_EQ(Save(), session);
    EXPECT_EQ(GetNumber("rows[2].seen"), 6);
}

/// A box that closes without typing is no edit.
TEST_F(RestoredState, HasTheRowsThatTheUserHasAdded) {
    Load(kOther + std::string("<PARAM id='n' max='5' default='1' persistent='true'/><PARAM_LINK from='n' to='rows.count'/>"
                              "<COLLECTION id='rows' exposed='true' persistent='true'>"
                              "<PARAM id='$item_id$.gain' max='10' persistent='true'/></COLLECTION>"
                              "<ACTION id='add' type='Script' script='rows.count = rows.count + 1;'/>"),
         {"other"}, {"add"},
         "<COLUMN h_position='0' v_position='60'><FOREACH collection_id='rows'><PARAM_TEXT_EDIT_BOX width='50' height='20' "
         "param_id='$rows_item_id$.gain'/></FOREACH></COLUMN>");
    for (int row = 0; row < 2; ++row) {
        Click(2);
        Settle();
        driver.DoubleClick(GetView(), 10, 90 + 20 * row);
        driver.Type("7");
        driver.Type(AppKit::kReturn);
        Settle();
    }
    EXPECT_EQ(GetNumber("rows.count"), 3);
    const std::string session = Save();
    Turn(0, 20);
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(Save(), session);
    Reopen(session);
    EXPECT_EQ(Save(), session);
}

/// The link leads there through a value that isn't saved.
TEST_F(RestoredState, FollowsWhatTheHostHasChangedSince) {
    Load("<PARAM id='between' min='-20' max='20'/><PARAM id='seen' min='-20' max='20' persistent='true'/>"
         "<PARAM_LINK from='dsp.input1' to='between'/><PARAM_LINK from='between' to='seen'/><PARAM_LINK from='seen' to='dsp.input34'/>"
         "<ACTION id='ask' type='DisplayMessageBox' title='Louder?' button0='OK'/>"
         "<ACTION_TRIGGER event_id='dsp.input1.value_changed' action_id='ask'/>",
         {"seen"});
    driver.AnswerAlert("OK");
    instance->params.GetItem(1).SetValue(3);
    Settle();
    EXPECT_THAT(TakeShown(), testing::HasSubstr("Louder?"));
    const std::string session = Save();
    for (const bool isAnother : {true, false}) {
        SCOPED_TRACE(isAnother);
        if (isAnother) {
            Create();
            Restore(session);
        } else {
            instance->params.GetItem(34).SetValue(3);
            editor->Close();
        }
        const double gain = isAnother ? 7 : 8;
        instance->params.GetItem(1).SetValue(gain);
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetNumber("seen"), gain);
        EXPECT_EQ(GetControl(1), gain);
        EXPECT_EQ(GetControl(34), 3) << "to open an editor never changes the sound";
        EXPECT_EQ(TakeShown(), "") << "nobody was there to be asked";
    }
}

TEST_F(RestoredState, IsKeptBySkinsWithoutValuesOfTheirOwn) {
    const std::string value = "<PARAM id='x' max='10' default='7'/>";
    for (const char* setUp : {"<PARAM_LINK from='x' to='dsp.input1'/>",
                              "<PARAM id='seen' max='10' exposed='true'/><PARAM_LINK from='x' to='seen'/><EXPOSED_OBJECTS "
                              "object_ids='dsp.input1'/><ACTION_TRIGGER event_id='seen.value_changed' async='true' "
                              "script='dsp.input1 = seen;'/>"}) {
        SCOPED_TRACE(setUp);
        Load(value + setUp, {"dsp.input1"});
        EXPECT_EQ(GetGain(), 7) << "it sets the plug-in up";
        Turn(0, -20);
        const double gain = GetGain();
        EXPECT_NE(gain, 7);
        editor->Close();
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetGain(), gain);
        const std::string session = Save();
        Reopen(session);
        EXPECT_EQ(GetGain(), gain);

        Create();
        std::thread([&] { editor->BeginModelUpdate(); }).join();
        ASSERT_TRUE(Open());
        RestoreOnAnotherThread(session);
        editor->EndModelUpdate();
        driver.Wait(1);
        Reopen(Save());
        EXPECT_EQ(GetGain(), gain) << "restored while the editor opened";
    }

    // Saved before the editor was open for the first time.
    Create();
    const std::string session = Save();
    Reopen(session);
    EXPECT_EQ(GetGain(), 7);
}

TEST_F(RestoredState, IsWholeBeforeTheSkinAsksAnything) {
    const std::string model = "<PARAM id='x' max='10' persistent='true'/><PARAM id='z' max='10' persistent='true'/>"
                              "<PARAM id='seen' max='10'/><PARAM_LINK from='x' to='z'/><PARAM_LINK from='x' to='seen'/>";
    Load(model, {"x", "z"});
    Turn(0, 35);
    Turn(1, 20);
    const std::string session = Save();
    for (const std::string trigger : {"", "async='true' "}) {
        SCOPED_TRACE(trigger);
        WriteModel(model + "<ACTION id='ask' type='DisplayMessageBox' title='Hello' button0='OK'/><ACTION_TRIGGER " + trigger +
                       "event_id='seen.value_changed' action_id='ask'/>",
                   {"x", "z"});
        std::string meanwhile;
        // Whoever saves then doesn't wait for the answer.
        driver.Then([&] { std::thread([&] { meanwhile = Save(); }).join(); });
        driver.AnswerAlert("OK");
        Reopen(session);
        EXPECT_EQ(meanwhile, session);
        EXPECT_EQ(Save(), session);
    }
}

TEST_F(RestoredState, IsNotOverwrittenByModelFiles) {
    home.Write("model.model", "<MODEL id='own'><PARAM id='drive' max='10' default='4' persistent='true'/>"
                              "<PARAM_LINK from='drive' to='dsp.input1'/></MODEL>");
    Load("", {"dsp.input1"});
    EXPECT_EQ(GetGain(), 4);
    Turn(0, 20);
    const double gain = GetGain();
    EXPECT_NE(gain, 4);
    Reopen(Save());
    EXPECT_EQ(GetGain(), gain);
}

/// Each edit makes the control glide by way of two others, and the next one comes before it is there.
TEST_F(RestoredState, IsWhereGlidesLead) {
    Load("<EXPOSED_OBJECTS object_ids='dsp.input12'/><PARAM id='v' max='100' exposed='true' persistent='true'/>"
         "<PARAM id='a' max='100'/><PARAM id='b' max='100'/><PARAM_ANIMATED_LINK from='b' to='dsp.input12' duration_ms='200'/>"
         "<PARAM_ANIMATED_LINK from='a' to='b' duration_ms='200'/><PARAM_ANIMATED_LINK from='v' to='a' duration_ms='500'/>"
         "<PARAM id='open' max='100' exposed='true'/><PARAM id='slide' max='100'/>"
         "<PARAM_ANIMATED_LINK from='open' to='slide' duration_ms='500'/><PARAM_LINK from='slide' to='panel.width'/>"
         "<ACTION id='add' type='Script' script='v = v + 10;'/><ACTION id='unfold' type='Script' script='open = 100;'/>",
         {"v"}, {"add", "unfold"}, "<WIDGET id='panel' width='0' height='20' h_position='0' v_position='100'/>");
    driver.Click(GetView(), 5, 40);
    driver.Wait(1);
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"button", [&] { Click(2); }},
        {"wheel",
         [&] {
             driver.Click(GetView(), 5, 40);
             driver.Wheel(8);
         }},
    };
    for (const auto& [name, edit] : edits) {
        SCOPED_TRACE(name);
        driver.Wait(0.6);
        edit();
        driver.Wait(0.1);
        const std::string early = Save();
        driver.Wait(1);
        const std::string first = Save();
        EXPECT_EQ(early, first) << "saved on the way";
        edit();
        driver.Wait(0.2);
        Click(0);
        driver.Wait(1);
        EXPECT_EQ(Save(), first) << "undone on the way";
        edit();
        driver.Wait(0.2);
        edit();
        driver.Wait(1);
        Click(0);
        Click(0);
        driver.Wait(1);
        EXPECT_EQ(Save(), first) << "two edits undone";
    }

    Click(3);
    driver.Wait(0.2);
    Click(2);
    EXPECT_LT(GetNumber("slide"), 60) << "a panel that nobody saves goes on sliding";
    driver.Wait(1);
    EXPECT_EQ(GetNumber("panel.width"), 100);
}

/// The user is in the middle of something else.
TEST_F(RestoredState, IsNotOverwrittenByWhatGoesOn) {
    Load("<PARAM id='v' max='10' persistent='true' exposed='true'/><PARAM_ANIMATED_LINK from='v' to='dsp.input1' duration_ms='1000'/>"
         "<ACTION id='go' type='Script' script='v = 10;'/>",
         {"v", "dsp.input34"}, {"go"});
    const std::string session = Save();
    for (const bool closes : {false, true}) {
        SCOPED_TRACE(closes);
        Click(2);
        driver.Wait(0.3);
        RestoreOnAnotherThread(session);
        closes ? editor->Close() : void(Save());
        driver.Wait(2);
        EXPECT_EQ(Save(), session);
    }

    ASSERT_TRUE(Open());
    Serialization::IHistoryManager& history = instance->internals.GetHistoryManager();
    history.Clear();
    history.UpdateState();
    driver.MoveTo(GetView(), 45, 40);
    driver.Press();
    driver.MoveTo(GetView(), 65, 40);
    RestoreOnAnotherThread(session);
    driver.Wait(0.1);
    driver.Release();
    driver.Wait(1);
    EXPECT_EQ(Save(), session);
    EXPECT_FALSE(history.CanUndo());

    driver.Press();
    driver.MoveTo(GetView(), 45, 40);
    RestoreOnAnotherThread(WithSkin(home / "Skins/wide.xml"));
    driver.Wait(0.1);
    driver.Release();
    driver.Wait(1);
    EXPECT_EQ(GetWidth(), kWideWidth);
    EXPECT_FALSE(history.CanUndo()) << "with another skin";
}

TEST_F(RestoredState, IsNotOverwrittenByASkinThatStandsIn) {
    WriteModel("<PARAM id='v' max='10' exposed='true'/><PARAM_ANIMATED_LINK from='v' to='dsp.input1' duration_ms='1000'/>"
               "<ACTION id='go' type='Script' script='v = 10;'/>",
               {}, {"go"});
    Create();
    Restore(WithSkin(home / "gone.xml"));
    GiveUpSkin();
    ASSERT_TRUE(Open());
    const std::string session = Save();
    Click(2);
    driver.Wait(0.3);
    RestoreOnAnotherThread(session);
    editor->Close();
    EXPECT_EQ(Save(), session);
}

/// A timer hands on what the user moves. It does that by itself, too.
TEST_F(RestoredState, IsTheOneBeforeAnEditThatATimerHandsOn) {
    Load(kOther + std::string(
                      "<EXPOSED_OBJECTS object_ids='dsp.input1;dsp.input34'/><PARAM id='v' max='10' exposed='true'/>"
                      "<TIMER id='t' refresh_time_ms='50' enabled='true'/>"
                      "<ACTION_TRIGGER event_id='t.elapsed' script='if (v &gt; 0) dsp.input1 = v; dsp.input34 = dsp.input1 / 2;'/>"),
         {"v", "other"});
    Turn(1, 20);
    const double other = GetNumber("other");
    EXPECT_NE(other, 0);
    driver.MoveTo(GetView(), 5, 40);
    driver.Press();
    instance->params.GetItem(1).SetValue(4);
    driver.Wait(0.5);
    driver.Release();
    driver.Wait(0.5);
    EXPECT_EQ(GetControl(34), 2);
    EXPECT_FALSE(IsEnabled("Redo"));
    driver.Press();
    driver.MoveTo(GetView(), 25, 40);
    driver.Wait(0.1);
    driver.Release();
    EXPECT_EQ(GetControl(1), GetNumber("v"));
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(GetNumber("other"), other) << "that was the edit before";
    EXPECT_TRUE(IsEnabled("Redo"));
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(GetNumber("other"), 0);
}

/// The button turns to another page, which nobody saves.
TEST_F(RestoredState, IsTheOneBeforeTheLastEditWhateverTimersDo) {
    Load(
        "<PARAM id='page' max='1' exposed='true'/><PARAM id='seen' min='-20' max='20' exposed='true' persistent='true'/>"
        "<EXPOSED_OBJECTS object_ids='dsp.input1'/><TIMER id='t' refresh_time_ms='50' enabled='true'/>"
        "<ACTION_TRIGGER event_id='t.elapsed' script='seen = dsp.input1 + page;'/><ACTION id='turn' type='Script' script='page = 1 - page;'/>",
        {"dsp.input12"}, {"turn"});
    Turn(0, 20);
    EXPECT_NE(GetControl(12), 0);
    for (int i = 0; i < 100; ++i) {
        instance->params.GetItem(1).SetValue(i / 10.0);
        if (i == 50)
            Click(2);
        driver.Wait(0.01);
    }
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(GetControl(12), 0);
}

/// The skin's own menu or message box stays open while the host changes the program.
TEST_F(RestoredState, HasWhatCameBeforeTheUserChose) {
    WritePreset("Presets/a.preset", 2);
    WriteModel("<EXPOSED_OBJECTS object_ids='dsp.input34'/><ACTION id='set' name='Set' type='Script' script='dsp.input34 = 5;'/>"
               "<ACTION id='ask' type='DisplayMessageBox' title='Set?' button0='No' button1='Yes' button1_action_id='set'/>",
               {}, {"own.Popup", "ask"}, "<POPUP_MENU id='own'><MENU_ITEM name='Set' action_id='set'/></POPUP_MENU>");
    for (const int button : {2, 3}) {
        SCOPED_TRACE(button);
        Create();
        ASSERT_TRUE(Open());
        driver.Then([&] {
            dynamic_cast<CPresetsManager&>(instance->internals.GetPresetsManager()).SelectMIDIProgram(0, 0);
            Settle();
        });
        if (button == 2)
            driver.ChooseFromMenu("Set");
        else
            driver.AnswerAlert("Yes");
        Click(button);
        driver.Wait(1);
        EXPECT_EQ(GetControl(34), 5);
        Click(0);
        driver.Wait(1);
        EXPECT_EQ(GetGain(), 2);
        EXPECT_EQ(GetControl(34), 0);
    }
}

TEST_F(RestoredState, ShowsASkinWithoutAnyContentInItsSmallestSize) {
    home.Write("Skins/default.xml", "<SKIN><WIDGET display='false' width='50' height='50'/></SKIN>");
    ASSERT_TRUE(Open());
    EXPECT_EQ(editor->GetSize(), Core::C2DSize(20, 20));
}

/// The press ends the glide that takes the row away.
TEST_F(RestoredState, EndsWithAPressOnARowThatGoes) {
    Load(
        "<PARAM id='wanted' max='5' default='3' persistent='true' exposed='true'/><COLLECTION id='rows' exposed='true' persistent='true'>"
        "<PARAM id='$item_id$.gain' max='10' persistent='true'/></COLLECTION>"
        "<PARAM_ANIMATED_LINK from='wanted' to='rows.count' duration_ms='1000'/><ACTION id='less' type='Script' script='wanted = 1;'/>",
        {}, {"less"},
        "<COLUMN h_position='0' v_position='60'><FOREACH collection_id='rows'><XYZ_PARAM_SCRATCH_PAD width='50' height='20' "
        "x_param_id='$rows_item_id$.gain'/></FOREACH></COLUMN>");
    driver.Wait(1);
    ASSERT_EQ(GetNumber("rows.count"), 3);
    Click(2);
    driver.MoveTo(GetView(), 5, 90);
    driver.Press();
    EXPECT_EQ(GetNumber("rows.count"), 1);
    driver.MoveTo(GetView(), 25, 90);
    driver.Release();
    driver.Wait(1);
    EXPECT_EQ(GetNumber("rows.count"), 1);
}

/// The host opens or closes the editor while another thread restores.
TEST_F(RestoredState, IsNotForTheSkinThatGoesNorForAFirstStart) {
    const std::string model =
        "<PARAM id='x' max='10' default='7' persistent='true'/><PARAM_LINK from='x' to='dsp.input1'/><PARAM_LINK from='dsp.input1' to='dsp.input34'/>";
    Load(model, {"x", "dsp.input1", "dsp.input34"});
    Turn(0, -20);
    Turn(1, -20);
    Turn(2, 10);
    const double gain = GetGain();
    EXPECT_NE(gain, GetControl(34));
    const std::string session = Save();

    Turn(0, 30);
    RestoreOnAnotherThread(session);
    editor->Close();
    EXPECT_EQ(Save(), session);

    Load("", {}, {}, "<PARAM_TEXT_EDIT_BOX param_id='dsp.input1' width='80' height='20' h_position='0' v_position='60'/>");
    driver.Click(GetView(), 10, 70);
    driver.Type("5");
    Restore(WithSkin(home / "Skins/wide.xml"));
    driver.Wait(1);
    EXPECT_EQ(GetWidth(), kWideWidth);
    EXPECT_EQ(GetGain(), 0) << "half typed";

    WriteModel(model, {"x", "dsp.input1", "dsp.input34"});
    Create();
    std::thread([&] {
        editor->BeginModelUpdate();
        instance->params.GetItem(1).SetValue(gain);
    }).join();
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetGain(), gain);
    RestoreOnAnotherThread(session);
    editor->EndModelUpdate();
    driver.Wait(1);
    EXPECT_EQ(Save(), session);
}

TEST_F(RestoredState, RunsWhatFollowsAGlideOnce) {
    Load("<PARAM id='open' max='100' exposed='true'/><PARAM id='slide' max='100' exposed='true' persistent='true'/>"
         "<PARAM id='times' max='10' exposed='true'/>"
         "<PARAM_ANIMATED_LINK from='open' to='slide' duration_ms='500'/><ACTION id='ask' type='DisplayMessageBox' button0='OK'/>"
         "<ACTION_TRIGGER event_id='slide.value_changed' script='if (slide == 100) times = times + 1;'/>"
         "<ACTION_TRIGGER event_id='times.value_changed' action_id='ask'/><ACTION id='unfold' type='Script' script='open = 100;'/>",
         {}, {"unfold"});
    Click(2);
    driver.Wait(0.1);
    bool isSaved = false;
    driver.Then([&] { EXPECT_TRUE(isSaved) << "the host waits for the user"; });
    driver.AnswerAlert("OK");
    Save();
    isSaved = true;
    Save();
    driver.Wait(1);
    EXPECT_EQ(GetNumber("times"), 1);
}

/// A panel counts how often it has opened, and a lamp pulses: each end of its glide starts the next one.
TEST_F(RestoredState, LeavesGlidesAloneThatMoveNothingSaved) {
    Load(kOther +
             std::string(
                 "<PARAM id='open' max='100' exposed='true'/><PARAM id='slide' max='100' exposed='true'/>"
                 "<PARAM id='times' max='10' exposed='true'/><PARAM_ANIMATED_LINK from='open' to='slide' duration_ms='500'/>"
                 "<ACTION_TRIGGER event_id='slide.value_changed' script='if (slide == 100) times = times + 1;'/>"
                 "<PARAM id='wanted' max='1' default='1' exposed='true'/><PARAM id='glow' max='1' exposed='true'/>"
                 "<PARAM_ANIMATED_LINK from='wanted' to='glow' duration_ms='500'/>"
                 "<ACTION_TRIGGER event_id='glow.value_changed' script='if (glow == 1) wanted = 0; else if (glow == 0) wanted = 1;'/>"
                 "<ACTION id='unfold' type='Script' script='open = 100;'/>"),
         {"other"}, {"unfold"});
    const auto isPulsing = [&] {
        std::set<double> seen;
        for (int i = 0; i < 3; ++i) {
            seen.insert(GetNumber("glow"));
            driver.Wait(0.1);
        }
        return seen.size() > 1;
    };
    Click(2);
    driver.Wait(0.1);
    driver.MoveTo(GetView(), 5, 40);
    driver.Press();
    driver.MoveTo(GetView(), 25, 40);
    driver.Release();
    const std::string session = Save();
    EXPECT_LT(GetNumber("slide"), 50);
    EXPECT_TRUE(isPulsing());
    driver.Wait(1);
    EXPECT_EQ(GetNumber("times"), 1);
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(GetNumber("other"), 0);
    EXPECT_TRUE(isPulsing()) << "after Undo";
    Reopen(session);
    EXPECT_TRUE(isPulsing()) << "another instance";
}

/// It takes rows away until there is one for each voice, but the user has added others.
TEST_F(RestoredState, StopsAScriptThatGoesOnWritingIt) {
    Load(
        "<PARAM id='voices' max='8' default='2' exposed='true' persistent='true'/><COLLECTION id='rows' exposed='true' persistent='true'>"
        "<PARAM id='$item_id$.gain' max='10' persistent='true'/></COLLECTION><ACTION_TRIGGER event_id='voices.value_changed' "
        "script='while (rows.count &gt; voices + 0.0) rows.count = rows.count - 1;'/>"
        "<ACTION id='add' type='Script' script='rows.count = rows.count + 4;'/>",
        {"voices"}, {"add"});
    Turn(0, 10);
    Click(2);
    const std::string session = Save();
    Reopen(session);
    EXPECT_EQ(Save(), session);
    EXPECT_EQ(GetNumber("rows.count"), 4);
}

/// The host has moved them while no editor was open.
TEST_F(RestoredState, GivesWayToTheControlsThatItShows) {
    Load(
        "<PARAM id='tied' min='-20' max='20' exposed='true' persistent='true'/><PARAM_CONNECTION id1='tied' id2='dsp.input1'/>"
        "<PARAM id='scene' max='10' exposed='true' persistent='true'/><PARAM_ANIMATOR id='slow' exposed='true' param_id='dsp.input34'/>"
        "<ACTION id='recall' type='Script' script='slow = scene;'/><ACTION_TRIGGER event_id='scene.value_changed' action_id='recall'/>",
        {"tied", "scene"}, {"recall"});
    Turn(0, 10);
    Turn(1, 20);
    EXPECT_EQ(GetControl(34), 2);
    editor->Close();
    instance->params.GetItem(1).SetValue(8);
    instance->params.GetItem(34).SetValue(6);
    Reopen(Save());
    EXPECT_EQ(GetNumber("tied"), 8);
    EXPECT_EQ(GetNumber("slow"), 6);
    Click(2);
    driver.Wait(1);
    EXPECT_EQ(GetControl(34), 2);
}

/// Whoever comes later in the file has the last word at each start, as he has when something changes.
TEST_F(RestoredState, StartsInTheOrderOfTheFile) {
    Load("<PARAM id='knob' max='10'/><PARAM id='shown' max='10' exposed='true'/><PARAM_CONNECTION id1='knob' id2='shown'/>"
         "<PARAM_LINK from='dsp.input1' to='shown'/><PARAM id='trim' max='10' default='3'/><PARAM id='soft' max='10'/>"
         "<PARAM_ANIMATED_LINK from='trim' to='soft' duration_ms='200'/><PARAM_LINK from='soft' to='dsp.input34' mode='diff'/>",
         {"dsp.input1"});
    EXPECT_EQ(GetControl(34), 0) << "nobody has turned the trim";
    Turn(0, 20);
    Reopen(Save());
    EXPECT_NE(GetControl(1), 0);
    EXPECT_EQ(GetNumber("shown"), GetControl(1));
}

/// A knob that nobody saves must not set its control again.
TEST_F(RestoredState, KeepsWhatASmoothKnobHasSet) {
    Load("<PARAM id='knob' max='10'/><PARAM_ANIMATED_LINK from='knob' to='dsp.input1' duration_ms='200'/>", {"knob"});
    Turn(0, 20);
    const double gain = GetGain();
    EXPECT_NE(gain, 0);
    Reopen(Save());
    EXPECT_EQ(GetGain(), gain);
}

/// Only those that move what is saved have to end.
TEST_F(RestoredState, HasNoGlidesOfModelFiles) {
    home.Write("model.model", "<MODEL id='own'><PARAM id='open' max='10' exposed='true'/><PARAM id='slide' max='10' exposed='true'/>"
                              "<PARAM_ANIMATED_LINK from='open' to='slide' duration_ms='1000'/>"
                              "<PARAM_ANIMATED_LINK from='open' to='dsp.input1' duration_ms='1000'/></MODEL>");
    Load("", {});
    AppEngine::ISkinModel* model = instance->internals.GetConnections().GetAudioPluginModel()->GetPluginModel();
    const auto find = [&](const char* name) {
        return AppEngine::GetDynamicObject<DataModel::ICaptureParam>(model->GetObjects(), name);
    };
    Core::CFunctionCommand unfold([&] { find("open")->SetValue(10); });
    model->GetThreadInvoker().Invoke(&unfold, false);
    Save();
    EXPECT_EQ(GetGain(), 10);
    EXPECT_LT(find("slide")->GetValue(), 10);
}

/// An instance that is deleted while the user holds a control of another one takes nothing of that gesture along.
TEST_F(RestoredState, IsTheOneBeforeAPressThatAnotherInstanceDoesNotSurvive) {
    Load(kOther + std::string("<PARAM id='v' max='10'/><PARAM_ANIMATED_LINK from='v' to='dsp.input1' duration_ms='300'/>"),
         {"v", "other"});
    Turn(1, 20);
    const double other = GetNumber("other");
    {
        const Foundation::Ref<> window = AppKit::Testing::OpenWindow({500, 100, 300, 200});
        SInstance second(home, {});
        auto* secondEditor = dynamic_cast<CAudioPluginSkinGUI*>(second.internals.GetEditor());
        ASSERT_TRUE(secondEditor->Open(Foundation::Cast<AppKit::Window>(window)->GetContentView()));
        Settle();
        driver.MoveTo(GetView(), 5, 40);
        driver.Press();
        secondEditor->Close();
    }
    driver.MoveTo(GetView(), 25, 40);
    driver.Release();
    driver.Wait(1);
    EXPECT_NE(GetGain(), 0);
    Click(0);
    driver.Wait(1);
    EXPECT_EQ(GetGain(), 0);
    EXPECT_EQ(GetNumber("other"), other);
}

}
}
