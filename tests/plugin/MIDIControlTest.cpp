#include <limits>

#include <gtest/gtest.h>

#include "ToyInstance.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDIEvent.h"
#include "plugin/MIDIControl.h"
#include "plugin/MIDIController.h"
#include "tests/audio/AllocationCounter.h"
#include "tests/datamodel/EventCounter.h"

using namespace Nexel;
using namespace Nexel::Tests;
using Audio::MIDI::CMIDIEvent;

namespace {

CMIDIEvent Event(int status, int first, int second = 0) {
    CMIDIEvent event;
    event.GetData()[0] = static_cast<unsigned char>(status);
    event.GetData()[1] = static_cast<unsigned char>(first);
    event.GetData()[2] = static_cast<unsigned char>(second);
    return event;
}

class MIDIControlTest : public testing::Test {
protected:
    MIDIControlTest() {
        for (const char* name : {"user/One/a.preset", "user/One/b.preset", "factory/Warm.preset"})
            home.Write(name, MakePreset(name, 5));
        presets = std::make_unique<CPresetsManager>(instance);
        instance.presets = presets.get();
        control = std::make_unique<CMIDIControl>(instance, controller, *presets);
        SetProgramChannel(0);
    }

    void SetProgramChannel(int channel) { instance.GetDefaultSettings().SetProgramChangeChannel(channel); }
    bool Send(int status, int first, int second = 0) { return control->HandleMIDIEvent(Event(status, first, second), message); }
    IMIDICCSetting& Bind(int param, int channel, int number) {
        IMIDICCSetting& setting = controller.GetInputSettings().Get(param);
        setting.SetMIDIEnabled(true);
        setting.SetChannel(channel);
        setting.SetNumber(number);
        setting.SetMax(param == 0 ? 1 : 10);
        return setting;
    }

    CUserHome home;
    CToyInstance instance{home};
    CMIDIController controller{3, 1};
    std::unique_ptr<CPresetsManager> presets;
    std::unique_ptr<CMIDIControl> control;
    CMIDICCMessage message;
};

}

TEST(MIDIController, StartsWithAutomationForInputsOnly) {
    CMIDIController controller(2, 1);
    EXPECT_TRUE(controller.GetInputSettings().Get(1).IsAutomationEnabled());
    EXPECT_FALSE(controller.GetInputSettings().Get(1).IsMIDIEnabled());
    EXPECT_FALSE(controller.GetOutputSettings().Get(0).IsAutomationEnabled());
    EXPECT_EQ(controller.GetOutputSettings().Get(0).GetCurve(), 6);
}

TEST_F(MIDIControlTest, ControllersMoveTheirParameters) {
    Bind(0, 0, 20);
    Bind(1, 0, 20);
    Bind(2, 2, 21);
    EXPECT_TRUE(Send(0xB0, 20, 127));
    EXPECT_EQ(instance.GetValues(), "1.0 10. 1.0");
    EXPECT_TRUE(Send(0xB0, 21, 127));
    EXPECT_EQ(instance.GetValues(), "1.0 10. 1.0");
    EXPECT_TRUE(Send(0xB1, 21, 0));
    EXPECT_EQ(instance.GetValues(), "1.0 10. 0.0");
    EXPECT_EQ(message.GetChannel(), 2);
    EXPECT_EQ(message.GetNumber(), 21);

    // What is no controller message, or no longer bound, or only half there.
    EXPECT_FALSE(Send(0x90, 20, 0));
    controller.GetInputSettings().Get(0).SetMIDIEnabled(false);
    controller.GetInputSettings().Get(1).SetType(NoteType);
    EXPECT_TRUE(Send(0xB0, 20, 0));
    CMIDIEvent cut = Event(0xB1, 21, 127);
    cut.SetLength(2);
    EXPECT_FALSE(control->HandleMIDIEvent(cut, message));
    // A range out of a damaged document.
    controller.GetInputSettings().Get(2).SetMax(1e300);
    EXPECT_TRUE(Send(0xB1, 21, 127));
    EXPECT_EQ(instance.GetValues(), "1.0 10. 10.");

    instance.hasParams = false;
    EXPECT_FALSE(Send(0xB0, 20, 0));
}

TEST_F(MIDIControlTest, LeavesAnOpenGestureOpen) {
    Bind(1, 0, 20);
    DataModel::ICaptureParam& param = instance.GetInputParams()->Get(1);
    Send(0xB0, 20, 1);
    EXPECT_FALSE(param.IsCaptured());
    param.BeginCapture();
    Send(0xB0, 20, 2);
    EXPECT_TRUE(param.IsCaptured());
}

TEST_F(MIDIControlTest, ProgramChangesWaitForAnotherThreadToLoadThem) {
    struct SCase {
        const char* what;
        int channel;
        std::vector<CMIDIEvent> events;
        int program;
        int bank;
    };
    const SCase cases[] = {
        {"factory", 0, {Event(0xC0, 0)}, 0, 0},
        {"first folder", 0, {Event(0xB0, 0, 1), Event(0xC0, 1)}, 2, 1},
        {"low byte alone", 0, {Event(0xB0, 32, 1), Event(0xC0, 0)}, 1, 1},
        {"both bytes", 0, {Event(0xB0, 0, 1), Event(0xB0, 32, 5), Event(0xC0, 0)}, -1, 133},
        {"the last of several", 0, {Event(0xB0, 0, 1), Event(0xC0, 0), Event(0xC0, 1)}, 2, 1},
        {"taken back", 0, {Event(0xC0, 0), Event(0xB0, 7, 1)}, -1, 0},
        {"switched off", -1, {Event(0xC0, 0)}, -1, 0},
        {"its channel", 3, {Event(0xC2, 0)}, 0, 0},
        {"another channel", 3, {Event(0xC3, 0)}, -1, 0},
    };
    for (const SCase& c : cases) {
        presets->SetCurrentProgram(-1);
        SetProgramChannel(c.channel);
        for (const CMIDIEvent& event : c.events)
            control->HandleMIDIEvent(event, message);
        EXPECT_EQ(presets->GetCurrentProgram(), -1) << c.what;
        EXPECT_EQ(presets->GetCurrentBank(), c.bank) << c.what;
        control->ApplyPendingProgram();
        EXPECT_EQ(presets->GetCurrentProgram(), c.program) << c.what;
        // Once only.
        presets->SetCurrentProgram(-1);
        control->ApplyPendingProgram();
        EXPECT_EQ(presets->GetCurrentProgram(), -1) << c.what;
    }
}

TEST_F(MIDIControlTest, OutputsAreSentWhenTheirValueMoves) {
    IMIDICCSetting& setting = controller.GetOutputSettings().Get(0);
    setting.SetMax(1.0);
    setting.SetNumber(9);
    setting.SetChannel(16);
    CMIDIEvent event;
    EXPECT_FALSE(control->GetMIDICCOutputEvent(0, event));
    setting.SetMIDIEnabled(true);
    const std::pair<double, int> values[] = {
        {0.0, 0}, {0.001, -1}, {0.5, 64}, {1.0, 127}, {1.0, -1}, {-3.0, 0}, {std::numeric_limits<double>::quiet_NaN(), -1}};
    for (const auto& [value, sent] : values) {
        instance.filter.outputValues.Set(0, value);
        EXPECT_EQ(control->GetMIDICCOutputEvent(0, event), sent >= 0) << value;
        if (sent < 0)
            continue;
        EXPECT_EQ(event.GetData()[0], 0xBF);
        EXPECT_EQ(event.GetData()[1], 9);
        EXPECT_EQ(event.GetData()[2], sent);
    }
    control->ForgetSentValues();
    EXPECT_TRUE(control->GetMIDICCOutputEvent(0, event));
}

TEST_F(MIDIControlTest, NeedsNoMemoryOnTheAudioThread) {
    Bind(1, 0, 20);
    controller.GetOutputSettings().Get(0).SetMIDIEnabled(true);
    CMIDIEvent events[] = {Event(0xB0, 20, 3), Event(0xB0, 0, 1), Event(0xC0, 1)};
    const long before = GetAllocationCount();
    for (const CMIDIEvent& event : events)
        control->HandleMIDIEvent(event, message);
    control->GetMIDICCOutputEvent(0, events[0]);
    EXPECT_EQ(GetAllocationCount(), before);
}
