// What a skin asks by itself, whatever the user has open.

#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using InterruptingQuestions = EditorTest;

TEST_F(InterruptingQuestions, AreAnsweredAndEndWhatTheyInterrupt) {
    home.Write(
        "asking.xml",
        "<SKIN layout_type='layer_stack' width='200' height='100'><MODEL>"
        "<PARAM id='mode' type='integer' min='0' max='4' default='0' persistent='true'/><PARAM id='answer' min='0' max='1' default='0'/>"
        "<ACTION type='DisplayMessageBox' id='ask' title='Sure?' button0='No' button1='Yes' result_param_id='answer'/>"
        "<TIMER id='timer' refresh_time_ms='5000' enabled='true'/>"
        "<ACTION_TRIGGER event_id='timer.elapsed' action_id='ask' condition_formula='1 - answer'/></MODEL>"
        "<INVISIBLE_ACTION_BUTTON display='false' action_id='Undo'/>"
        "<INVISIBLE_PARAM_MENU_BUTTON param_id='mode' width='50' height='20' h_position='0' v_position='0'/>"
        "<INVISIBLE_ACTION_BUTTON action_id='OpenMenu' width='50' height='20' h_position='50' v_position='0'/>"
        "<POPUP_MENU id='own'><MENU_ITEM name='Undo' action_id='Undo'/></POPUP_MENU>"
        "<INVISIBLE_ACTION_BUTTON action_id='own.Popup' width='50' height='20' h_position='100' v_position='0'/>"
        "</SKIN>");
    for (const int x : {10, 60, 110}) {
        SCOPED_TRACE(x);
        Create();
        Restore(WithSkin(home / "asking.xml"));
        ASSERT_TRUE(Open());
        driver.Then([&] {
            EXPECT_FALSE(AppKit::GetOpenMenus().empty());
            driver.Release();
            driver.AnswerAlert("Yes");
            driver.Wait(5);
            EXPECT_EQ(GetNumber("answer"), 1);
        });
        driver.Click(GetView(), x, 10);
        Settle();
        EXPECT_EQ(TakeShown(), "Sure?\n");
        EXPECT_EQ(GetNumber("mode"), 0);
        EXPECT_FALSE(FindObject<DataModel::IConstCaptureParam>("mode")->IsCaptured());
        EXPECT_FALSE(IsEnabled("Undo"));

        driver.Then([&] {
            for (const char32_t key : {AppKit::kUpArrow, AppKit::kReturn})
                driver.Type(key);
        });
        driver.Click(GetView(), 10, 10);
        EXPECT_EQ(GetNumber("mode"), 4) << "the next menu works";
    }
}

}
}
