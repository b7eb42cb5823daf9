// Whole jobs: a skin as authors write them, a host that automates, program changes, and presses that take as long as a hand's.

#include <gmock/gmock.h>

#include <random>

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

/// Buttons in the first row, knobs in the second. Below lie a panel that folds and two pages, of which the first is a list. Each of
/// its rows has a knob, and a button that clears the list. Some values set others, which the user may then change.
constexpr const char* kSkin = R"(
<SKIN layout_type="column" width="240" internal_h_align="left" internal_v_align="top">
  <MODEL>
    <PARAM id="zoom" exposed="true" min="0" max="10" default="7" persistent="true"/>
    <PARAM id="folded" exposed="true" max="1" persistent="true"/>
    <PARAM id="page" exposed="true" max="1" persistent="true"/>
    <COLLECTION id="bands" exposed="true" count="2" persistent="true">
      <PARAM id="$item_id$.gain" type="real" min="0" max="100" default="50" persistent="true"/>
      <PARAM id="$item_id$.clear" max="1"/>
      <PARAM_LINK from="$item_id$.clear" to="bands.count" formula="0" trigger_condition="modify"/>
    </COLLECTION>
    <PARAM_LINK from="folded" to="panel.display" formula="1-x"/>
    <PARAM_LINK from="page" to="list.display" formula="1-x"/>
    <PARAM_LINK from="page" to="notes.display"/>
    <PARAM_LINK from="zoom" to="dsp.input34"/>
    <ACTION_TRIGGER event_id="page.value_changed" requires="dsp.input1" script="dsp.input1 = 2 + page;"/>
    <ACTION_TRIGGER event_id="folded.value_changed" async="true" script="zoom = 3 + folded;"/>
    <ACTION id="add" type="Script" script="bands.count = bands.count + 1;"/>
    <ACTION id="remove" type="Script" script="bands.count = bands.count - 1;"/>
    <ACTION id="compare" type="Script" requires="dsp.input1;dsp.input34" script="double old = dsp.input1; dsp.input1 = dsp.input34; dsp.input34 = old; zoom = 10 - zoom;"/>
  </MODEL>
  <ROW h_align="left">
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Undo"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Redo"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="NextPreset"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="add"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="remove"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="compare"/>
    <INVISIBLE_PARAM_TOGGLE_SWITCH width="20" height="20" param_id="folded"/>
    <INVISIBLE_PARAM_TOGGLE_SWITCH width="20" height="20" param_id="page"/>
  </ROW>
  <ROW h_align="left">
    <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input1" x_pixel_range="100" width="80" height="20"/>
    <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input34" x_pixel_range="100" width="80" height="20"/>
    <XYZ_PARAM_SCRATCH_PAD x_param_id="zoom" x_pixel_range="100" width="80" height="20"/>
  </ROW>
  <WIDGET id="panel" width="200" height="30"/>
  <WIDGET id="notes" display="false" width="200" height="50"/>
  <COLUMN id="list">
    <FOREACH collection_id="bands">
      <ROW h_align="left">
        <XYZ_PARAM_SCRATCH_PAD x_param_id="$bands_item_id$.gain" x_pixel_range="100" width="80" height="20"/>
        <INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="$bands_item_id$.clear"/>
      </ROW>
    </FOREACH>
  </COLUMN>
  <INVISIBLE_ACTION_BUTTON display="false" action_id="Show_dsp.input0_ControlSetup"/>
  <PARAM_TEXT display="false" param_id="current_preset.modified"/>
</SKIN>)";

class WholeJobs : public EditorTest {
protected:
    enum EButton { Undo, Redo, NextPreset, Add, Remove, Compare, Fold, Page, kButtons };

    WholeJobs() { home.Write("Skins/default.xml", kSkin); }

    /// `meanwhile`: what happens while the button is held.
    void Click(
        const Core::C2DPoint& place, const std::function<void()>& meanwhile = [] {}) {
        // Not so soon that it is a double click.
        driver.Wait(0.6);
        driver.MoveTo(GetView(), place.x, place.y);
        driver.Press();
        driver.Wait(0.06);
        meanwhile();
        driver.Wait(0.06);
        driver.Release();
        Settle();
    }
    void Click(
        EButton button, const std::function<void()>& meanwhile = [] {}) {
        Click(Core::C2DPoint(20 * button + 10, 10), meanwhile);
    }
    void Drag(const Core::C2DPoint& from, int distance) {
        driver.Wait(0.6);
        driver.Drag(GetView(), from.x, from.y, from.x + distance, from.y);
        Settle();
    }
    void Turn(int knob, int distance) { Drag({80 * knob + 10, 30}, distance); }
    /// In the list, when it is shown.
    Core::C2DPoint GetPlaceInList(int x, int y) { return {x, y + (GetNumber("folded") != 0 ? 40 : 70)}; }

    void Automate(int param, double value) { instance->params.GetItem(param).SetValue(value); }
    void ChangeProgram(int program) {
        dynamic_cast<CPresetsManager&>(instance->internals.GetPresetsManager()).SelectMIDIProgram(0, program);
        Settle();
    }
};

TEST_F(WholeJobs, UndoTakesBackWhatTheUserDidWhileTheHostAutomates) {
    ASSERT_TRUE(Open());
    // One that the skin shows.
    double automated = 0;
    const auto automate = [&] { Automate(34, ++automated); };
    Turn(0, 20);
    const double turned = GetGain();
    ASSERT_NE(turned, 0);
    Click(Undo, automate);
    EXPECT_EQ(GetGain(), 0);
    EXPECT_FALSE(IsModified());

    // Nothing of this is an edit, so it can still be redone.
    Click({10, 30}, automate);
    driver.Then([&] {
        automate();
        Settle();
        driver.Type(AppKit::kEscape);
    });
    Run("Show_dsp.input0_ControlSetup");
    EXPECT_FALSE(IsModified());
    Click(Redo, automate);
    EXPECT_EQ(GetGain(), turned);
}

TEST_F(WholeJobs, AClickDoesNotWaitForAProgramThatTakesLongToLoad) {
    ASSERT_TRUE(Open());
    auto& presets = dynamic_cast<CPresetsManager&>(instance->internals.GetPresetsManager());
    System::CEvent begun{false}, clicked{false};
    bool isInTime = false;
    std::thread loading([&] {
        const Core::CAutoLock lock(presets.GetLoadLock());
        editor->BeginModelUpdate();
        begun.Set();
        isInTime = clicked.Wait(5000);
        editor->EndModelUpdate();
    });
    begun.Wait(-1);
    Settle();
    Click({10, 30});
    clicked.Set();
    loading.join();
    EXPECT_TRUE(isInTime);
}

/// It has hardly begun when the button's gesture is over.
TEST_F(WholeJobs, AGlideIsAStepLikeAnyEdit) {
    home.Write("Skins/default.xml", R"(
        <SKIN layout_type="row" internal_h_align="left">
          <MODEL>
            <PARAM_ANIMATOR id="slow" exposed="true" param_id="dsp.input1" duration_ms="300"/>
            <ACTION id="go" type="Script" script="slow = 5;"/>
          </MODEL>
          <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Undo"/>
          <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Redo"/>
          <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="go"/>
          <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input34" x_pixel_range="100" width="80" height="20"/>
        </SKIN>)");
    ASSERT_TRUE(Open());
    Drag({70, 10}, 15);
    const std::string before = Save();
    Click({50, 10});
    EXPECT_NE(GetGain(), 0);
    Click(Undo);
    EXPECT_EQ(Save(), before);
}

/// What a skin derives from a restored state doesn't change it, but an answer does.
TEST_F(WholeJobs, TheUserCanAnswerASkinThatWakesUp) {
    WriteSkin("Skins/default.xml", kDefaultWidth);
    ASSERT_TRUE(Open());
    TurnZoom();
    const double zoom = GetNumber("zoom");
    const std::string saved = Save();
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<ACTION id='ask' type='DisplayMessageBox' title='Sure?' button0='No' button1='Yes' result_param_id='dsp.input1'/>"
              "<ACTION_TRIGGER event_id='zoom.value_changed' action_id='ask'/>");
    Create();
    Restore(saved);
    driver.AnswerAlert("Yes");
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetNumber("zoom"), zoom);
    EXPECT_EQ(GetGain(), 1);
}

/// Whatever anybody does, undo leads to the state before the last edit, and redo to the one that undo has left. The session comes back
/// as it was saved.
TEST_F(WholeJobs, EveryWayThroughAJobLeadsToStatesThatHaveBeen) {
    for (const char* name : {"a", "b", "c"})
        WritePreset("Presets/" + std::string(name) + ".preset", *name - 'a' + 2);
    for (unsigned seed = 0; seed < 8; ++seed) {
        std::mt19937 random(seed);
        const auto below = [&](int end) { return static_cast<int>(random() % end); };
        std::string log = "seed " + std::to_string(seed);
        std::vector<std::string> undo, redo;
        Create();
        ASSERT_TRUE(Open());

        // What others do while a button is held is no edit.
        std::string held;
        const auto interfere = [&] {
            switch (below(4)) {
            case 0: Automate(34, below(6)); break;
            case 1: Automate(5, below(6)); break;
            case 2: ChangeProgram(below(3)); break;
            }
            held = Save();
        };
        const auto go = [&](EButton button, std::vector<std::string>& from, std::vector<std::string>& to) {
            Click(button, interfere);
            if (from.empty())
                return;
            to.push_back(held);
            EXPECT_EQ(Save(), from.back()) << log;
            from.pop_back();
        };
        const std::function<void()> edits[] = {
            [&] { Turn(below(3), below(2) ? 15 : -15); },
            [&] { Click(static_cast<EButton>(NextPreset + below(kButtons - NextPreset))); },
            [&] { Click(GetPlaceInList(90, 10)); },
            [&] { Drag(GetPlaceInList(10, 20 * below(3) + 10), 15); },
        };

        for (int step = 0; step < 60 && !HasFailure(); ++step) {
            interfere();
            const int action = below(10);
            log += " " + std::to_string(action);
            if (action < 4) {
                go(action < 2 ? Undo : Redo, action < 2 ? undo : redo, action < 2 ? redo : undo);
                continue;
            }
            const std::string before = Save();
            edits[action % std::size(edits)]();
            if (Save() == before)
                continue;
            undo.push_back(before);
            redo.clear();
        }

        const std::string saved = Save();
        Create();
        Restore(saved);
        ASSERT_TRUE(Open());
        EXPECT_EQ(Save(), saved) << log;
        Turn(0, GetGain() > 0 ? -15 : 15);
        EXPECT_NE(Save(), saved) << "the controls are where they were";
        Click(Undo);
        EXPECT_EQ(Save(), saved) << log;
    }
}

}
}
