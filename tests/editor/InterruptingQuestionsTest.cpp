// What a skin asks by itself, whatever the user has open.

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

class InterruptingQuestions : public EditorTest, public testing::WithParamInterface<int> {
protected:
    void SetUp() override {
        home.Write("asking.xml", R"(
            <SKIN layout_type="layer_stack" width="200" height="100">
                <MODEL>
                    <PARAM id="mode" type="integer" min="0" max="4" default="0" persistent="true"/>
                    <PARAM id="answer" min="0" max="1" default="0"/>
                    <ACTION type="DisplayMessageBox" id="ask" title="Sure?" button0="No" button1="Yes" result_param_id="answer"/>
                    <TIMER id="timer" refresh_time_ms="5000" enabled="true"/>
                    <ACTION_TRIGGER event_id="timer.elapsed" action_id="ask" condition_formula="1 - answer"/>
                </MODEL>
                <INVISIBLE_ACTION_BUTTON display="false" action_id="Undo"/>
                <INVISIBLE_PARAM_MENU_BUTTON param_id="mode" width="50" height="20" h_position="0" v_position="0"/>
                <INVISIBLE_ACTION_BUTTON action_id="OpenMenu" width="50" height="20" h_position="50" v_position="0"/>
                <POPUP_MENU id="own"><MENU_ITEM name="Undo" action_id="Undo"/></POPUP_MENU>
                <INVISIBLE_ACTION_BUTTON action_id="own.Popup" width="50" height="20" h_position="100" v_position="0"/>
            </SKIN>)");
        Create();
        Restore(WithSkin(home / "asking.xml"));
        ASSERT_TRUE(Open());
    }

    /// Opens the menu. `meanwhile`: what happens between the question and its answer.
    void BeAskedInTheMenu(const std::function<void()>& meanwhile) {
        driver.Then([&] {
            EXPECT_FALSE(AppKit::GetOpenMenus().empty());
            driver.Release();
            driver.Then(meanwhile);
            driver.AnswerAlert("Yes");
            driver.Wait(5);
        });
        driver.Click(GetView(), GetParam(), 10);
        Settle();
        EXPECT_EQ(TakeShown(), "Sure?\n");
    }
};

TEST_P(InterruptingQuestions, EndAMenuWithoutAChoice) {
    BeAskedInTheMenu([] { EXPECT_TRUE(AppKit::GetOpenMenus().empty()); });
    EXPECT_EQ(GetNumber("answer"), 1);
    EXPECT_EQ(GetNumber("mode"), 0);
    EXPECT_FALSE(FindObject<DataModel::IConstCaptureParam>("mode")->IsCaptured());
    EXPECT_FALSE(IsEnabled("Undo"));

    driver.Then([&] {
        driver.Type(AppKit::kUpArrow);
        driver.Type(AppKit::kReturn);
    });
    driver.Click(GetView(), 10, 10);
    EXPECT_EQ(GetNumber("mode"), 4) << "the next menu works";
}

TEST_P(InterruptingQuestions, MayLoseTheirEditor) {
    BeAskedInTheMenu([&] { editor->Close(); });
    ASSERT_TRUE(Open());
    BeAskedInTheMenu([&] { instance.reset(); });
    EXPECT_FALSE(AppKit::Application::Get().GetModalWindow());
}

/// A list of values, the editor's menu and one of the skin, by their place.
INSTANTIATE_TEST_SUITE_P(, InterruptingQuestions, testing::Values(10, 60, 110));

}
}
