// Whole jobs: a skin as authors write them, a host that automates, program changes, and presses that take as long as a hand's.

#include <gmock/gmock.h>

#include <random>

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

/// Buttons in the first row, controls in the second. Below lie a panel that folds and two pages; one has a list.
constexpr const char* kSkin = R"(
<SKIN layout_type="column" width="240">
  <MODEL>
    <PARAM id="zoom" min="0" max="10" default="7" persistent="true"/>
    <PARAM id="folded" max="1" persistent="true"/>
    <PARAM id="page" max="1" persistent="true"/>
    <COLLECTION id="bands" count="2" persistent="true">
      <PARAM id="$item_id$.gain" type="real" min="0" max="100" default="50" persistent="true"/>
    </COLLECTION>
    <PARAM_LINK from="folded" to="panel.display" formula="1-x"/>
    <PARAM_LINK from="page" to="list.display" formula="1-x"/>
    <PARAM_LINK from="page" to="notes.display"/>
    <ACTION id="add" type="Script" script="bands.count = bands.count + 1;"/>
    <ACTION id="remove" type="Script" script="bands.count = bands.count - 1;"/>
    <ACTION id="compare" type="Script" script="double old = dsp.input1; dsp.input1 = dsp.input3; dsp.input3 = old; zoom = 10 - zoom;"/>
  </MODEL>
  <ROW>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Undo"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="Redo"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="NextPreset"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="add"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="remove"/>
    <INVISIBLE_ACTION_BUTTON width="20" height="20" action_id="compare"/>
    <INVISIBLE_PARAM_TOGGLE_SWITCH width="20" height="20" param_id="folded"/>
    <INVISIBLE_PARAM_TOGGLE_SWITCH width="20" height="20" param_id="page"/>
  </ROW>
  <ROW>
    <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input1" x_pixel_range="100" width="80" height="20"/>
    <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input3" x_pixel_range="100" width="80" height="20"/>
    <XYZ_PARAM_SCRATCH_PAD x_param_id="zoom" x_pixel_range="100" width="80" height="20"/>
  </ROW>
  <WIDGET id="panel" width="200" height="30"/>
  <WIDGET id="notes" width="200" height="50"/>
  <COLUMN id="list">
    <FOREACH collection_id="bands">
      <ROW>
        <XYZ_PARAM_SCRATCH_PAD x_param_id="$bands_item_id$.gain" x_pixel_range="100" width="80" height="20"/>
        <INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="bands.count"/>
      </ROW>
    </FOREACH>
  </COLUMN>
  <TEXT display="false" string_id="current_preset.name"/>
  <PARAM_TEXT display="false" param_id="current_preset.modified"/>
</SKIN>)";

class WholeJobs : public EditorTest {
protected:
    enum EButton { Undo, Redo, NextPreset, Add, Remove, Compare, Fold, Page };

    WholeJobs() { home.Write("Skins/default.xml", kSkin); }

    /// `meanwhile`: what happens while the button is held.
    void Click(int x, int y, const std::function<void()>& meanwhile = [] {}) {
        // Not so soon that it is a double click.
        driver.Wait(0.6);
        driver.MoveTo(GetView(), x, y);
        driver.Press();
        driver.Wait(0.06);
        meanwhile();
        driver.Wait(0.06);
        driver.Release();
        Settle();
    }
    void Click(EButton button, const std::function<void()>& meanwhile = [] {}) { Click(20 * button + 10, 10, meanwhile); }
    void Turn(int knob, int distance) {
        driver.Wait(0.6);
        driver.Drag(GetView(), 80 * knob + 10, 30, 80 * knob + 10 + distance, 30);
        Settle();
    }

    void Automate(int param, double value) { instance->params.GetItem(param).SetValue(value); }
};

TEST_F(WholeJobs, UndoTakesBackWhatTheUserDidWhileTheHostAutomates) {
    ASSERT_TRUE(Open());
    const auto automate = [this, value = 0.0]() mutable { Automate(5, value = value < 5 ? value + 1 : 0); };
    Turn(0, 20);
    const double turned = GetGain();
    ASSERT_NE(turned, 0);
    Click(Undo, automate);
    EXPECT_EQ(GetGain(), 0);
    Click(Redo, automate);
    EXPECT_EQ(GetGain(), turned);
}

}
}
