#include "tests/core/ManualTime.h"
#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using EditorScripts = EditorTest;

TEST_F(EditorScripts, WaitForTheUserWhileOthersRun) {
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<PARAM id='after' max='999' exposed='true'/><PARAM id='ticks' max='9999' exposed='true'/>"
              "<ACTION id='ask' type='DisplayMessageBox' title='Sure?'/><TIMER id='timer' refresh_time_ms='1000'/>"
              "<ACTION_TRIGGER event_id='timer.elapsed' script='for (int i = 0; i != 100; i++) ticks++;'/>"
              "<ACTION id='go' type='Script' exposed='true' requires='ask' script='ask(); for (int i = 0; i != 200; i++) after++;'/>");
    ASSERT_TRUE(Open());
    Tests::CManualClock clock;
    driver.Then([&] {
        for (int second = 0; second < 60; ++second) {
            clock.Advance(1000);
            driver.Wait(1.0);
        }
        EXPECT_EQ(GetNumber("ticks"), 6000);
        EXPECT_EQ(GetNumber("after"), 0);
    });
    driver.AnswerAlert("OK");
    Run("go");
    EXPECT_EQ(GetNumber("after"), 200);
    // Its worker goes by the clock, too.
    instance.reset();
}

TEST_F(EditorScripts, ListenToThePlugInUntilTheEditorCloses) {
    WriteSkin("Skins/default.xml", kDefaultWidth,
              "<ACTION id='listen' type='Script' exposed='true' requires='zoom;dsp.input1.value_changed'"
              " script='dsp.input1.value_changed += function() { zoom = 7; }; dsp.input1 += 1;'/>");
    ASSERT_TRUE(Open());
    Run("listen");
    EXPECT_EQ(GetNumber("zoom"), 7);
    editor->Close();
    Settle();
    EXPECT_TRUE(Open());
}

}
}
