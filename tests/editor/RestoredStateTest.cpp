// What has been restored stays as it was, whatever the links, scripts and glides of a skin make of it.

#include <gmock/gmock.h>

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

class RestoredState : public EditorTest {
protected:
    /// With a knob for each of these, in one row.
    void WriteModel(const std::string& model, const std::vector<std::string>& knobs, const std::string& content = "") {
        std::string widgets;
        for (const std::string& knob : knobs)
            widgets += "<XYZ_PARAM_SCRATCH_PAD x_param_id='" + knob + "' x_pixel_range='100' width='40' height='20'/>";
        home.Write("Skins/default.xml", "<SKIN layout_type='column' internal_h_align='left' internal_v_align='top'><MODEL>" + model +
                                            "</MODEL><ROW>" + widgets + "</ROW>" + content + "</SKIN>");
    }
    void Turn(int knob, int distance) {
        driver.Wait(0.6);
        driver.Drag(GetView(), 40 * knob + 10, 10, 40 * knob + 10 + distance, 10);
        Settle();
    }
    void Click(int x, int y, double held = 0.1) {
        driver.MoveTo(GetView(), x, y);
        driver.Press();
        driver.Wait(held);
        driver.Release();
    }
    void Reopen(const std::string& session) {
        Create();
        Restore(session);
        ASSERT_TRUE(Open());
        driver.Wait(1);
    }
    double GetControl(int index) { return instance->params.Get(index).GetValue(); }
};

/// The user turns each knob in turn, so that the last ones differ from what the first ones have made of them.
TEST_F(RestoredState, IsNotOverwrittenByWhatFollowsIt) {
    const std::string values = "<PARAM id='x' max='100' persistent='true'/><PARAM id='z' max='100' persistent='true'/>"
                               "<PARAM id='free' max='100'/>";
    const struct {
        const char* model;
        std::vector<std::string> knobs;
    } cases[] = {
        {"<PARAM_LINK from='x' to='z'/><PARAM_LINK from='z' to='dsp.input1'/>", {"x", "z", "dsp.input1"}},
        {"<PARAM_LINK from='x' to='free'/><PARAM_LINK from='free' to='z'/>", {"x", "z"}},
        {"<PARAM id='g' max='10' persistent='true' exposed='true' on_value_changed_script='dsp.input1 = g;'/>"
         "<EXPOSED_OBJECTS object_ids='dsp.input1'/>",
         {"g", "dsp.input1"}},
        {"<PARAM_ANIMATOR id='slow' param_id='dsp.input1' duration_ms='300'/><PARAM_LINK from='x' to='slow' formula='x/10'/>",
         {"x", "dsp.input1"}},
        {"<PARAM_ANIMATED_LINK from='x' to='z' duration_ms='300'/>", {"x", "z"}},
        {"<ACTION_TRIGGER event_id='x.value_changed' async='true' requires='x;z' script='z = x / 2;'/>", {"x", "z"}},
        {"<PARAM_MULTI_LINK from='x;z' to='x;z;dsp.input1' mux_function='max'/>", {"x", "dsp.input1"}},
        {"<COLLECTION id='bands' count='2' persistent='true'><PARAM id='$item_id$.gain' max='10' persistent='true'/>"
         "<PARAM_LINK from='$item_id$.gain' to='dsp.input1'/></COLLECTION>",
         {"bands[0].gain", "bands[1].gain", "dsp.input1"}},
        {"<COLLECTION id='bands'><PARAM id='$item_id$.gain' max='10' persistent='true'/></COLLECTION>"
         "<PARAM_LINK from='x' to='bands.count' formula='3'/>",
         {"x", "z"}},
    };
    for (const auto& [model, knobs] : cases) {
        SCOPED_TRACE(model);
        WriteModel(values + model, knobs);
        Create();
        ASSERT_TRUE(Open());
        Turn(static_cast<int>(knobs.size()) - 1, 5);
        for (std::size_t knob = 0; knob < knobs.size(); ++knob)
            Turn(static_cast<int>(knob), 20 + 5 * static_cast<int>(knob));
        driver.Wait(0.5);
        const std::string session = Save();
        Reopen(session);
        EXPECT_EQ(Save(), session);
        Turn(0, 30);
        driver.Wait(0.5);
        instance->internals.GetHistoryManager().Undo();
        driver.Wait(0.5);
        EXPECT_EQ(Save(), session) << "after Undo";
        editor->Close();
        ASSERT_TRUE(Open());
        driver.Wait(0.5);
        EXPECT_EQ(Save(), session) << "opened again";
    }
}

}
}
