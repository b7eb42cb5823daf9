#include "editor/ControlSetupDialog.h"

#include <thread>

#include "core/Value.h"
#include "editor/MIDIAutomSetupCommand.h"
#include "gui/CustomWidget.h"
#include "platform/appkit/Application.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/editor/DialogFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using AppKit::Button;
using AppKit::TextField;

/// Gestures that count, as those of a skin do.
class CGesture : public Core::ICapture {
public:
    void BeginCapture() override { ++depth; }
    void EndCapture() override {
        if (--depth == 0)
            ++count;
    }
    bool IsCaptured() const override { return depth > 0; }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_event; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_event; }

    int depth = 0;
    int count = 0;

private:
    mutable Core::CEventProvider m_event;
};

class ControlSetup : public DialogTest {
protected:
    IMIDICCSetting& setting = settings.Get(0);
    const DataModel::Objects::IConstParamInfo& info = params.Get(0).GetInfo();
    CGesture gesture;
};

TEST_F(ControlSetup, EachEditIsOneGesture) {
    CGUIControlSetupDialog dialog(setting, lastMessage, info, gesture, EMIDIDirection::Input);
    CEventCounter begun(dialog.GetEditBegunEvent(), [&] { EXPECT_EQ(gesture.depth, 1); });
    ASSERT_TRUE(dialog.CreateIn(nullptr));
    EXPECT_STREQ(dialog.GetTitle(), "\"Threshold\" - MIDI & Automation Setttings");

    const auto boxes = Find<TextField>(dialog.GetNativeHandle());
    TypeInto(boxes[1], "74");
    EXPECT_EQ(setting.GetNumber(), 74);
    EXPECT_EQ(begun.Take(), 1);
    EXPECT_EQ(gesture.count, 1);
    driver.Click(Find<Button>(dialog.GetNativeHandle())[0]);
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_EQ(gesture.count, 2);

    // Somebody else changes it.
    setting.SetChannel(5);
    EXPECT_EQ(Foundation::GetText(boxes[0]->GetString()), "5");

    // Controls belong to the window's thread.
    std::thread([&] { setting.SetChannel(6); }).join();
    EXPECT_EQ(Foundation::GetText(boxes[0]->GetString()), "5");
    driver.RunUntilIdle();
    EXPECT_EQ(Foundation::GetText(boxes[0]->GetString()), "6");

    // In the middle of typing.
    driver.DoubleClick(boxes[1], 5, 5);
    driver.Type("8");
    EXPECT_EQ(gesture.depth, 1);
    dialog.DestroySystemObject();
    EXPECT_EQ(gesture.depth, 0);
}

TEST_F(ControlSetup, LearnsWhileItIsOpen) {
    CGUIControlSetupDialog dialog(setting, lastMessage, info, gesture, EMIDIDirection::Output);
    ASSERT_TRUE(dialog.CreateIn(nullptr));
    Receive(2, 19);
    driver.Click(FindButton(dialog.GetNativeHandle(), "Learn"));
    EXPECT_EQ(setting.GetNumber(), 10);
    Receive(3, 20);
    Receive(3, 21);
    EXPECT_EQ(setting.GetChannel(), 3);
    EXPECT_EQ(Foundation::GetText(Find<TextField>(dialog.GetNativeHandle())[1]->GetString()), "21");
    driver.Type(AppKit::kEscape);
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
    Receive(4, 22);
    EXPECT_EQ(setting.GetNumber(), 21);

    ASSERT_TRUE(dialog.CreateIn(nullptr));
    EXPECT_EQ(FindButton(dialog.GetNativeHandle(), "Learn")->GetState(), 0);
    EXPECT_EQ(Foundation::GetText(Find<TextField>(dialog.GetNativeHandle())[1]->GetString()), "21");
}

class SetupCommand : public ControlSetup {
protected:
    using CCommand = CAudioPluginSkinGUI::CMIDIAutomSetupCommand;

    SetupCommand() { owner.Create(*GUI::GetOrCreateWidgetOfView(Foundation::Cast<AppKit::Window>(window)->GetContentView())); }

    std::unique_ptr<CCommand> Create(EMIDIDirection direction) {
        return std::make_unique<CCommand>(owner, CCommand::SParameter{setting, info, direction, &followDefaults}, lastMessage, gesture,
                                          relay);
    }
    void Choose(CCommand& command, const char* item) {
        changes = 0;
        driver.ChooseFromMenu(item);
        command.Execute();
        EXPECT_EQ(gesture.depth, 0);
    }

    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    GUI::CCustomWidget owner;
    Core::TValue<bool> followDefaults{true};
    int changes = 0;
    Tests::CLambdaCommand relay{[this] { ++changes; }};
};

TEST_F(SetupCommand, LearnsUntilItIsToldToStop) {
    auto command = Create(EMIDIDirection::Input);
    Choose(*command, "");
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(driver.GetShown().back(), "MIDI Learn|MIDI Unlearn|Enable Automation|Settings...");

    Choose(*command, "MIDI Learn");
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_FALSE(followDefaults.GetValue());
    EXPECT_EQ(changes, 2);
    Receive(1, 30);
    Receive(2, 31);
    EXPECT_EQ(setting.GetNumber(), 31);

    Choose(*command, "MIDI Learn");
    Receive(2, 32);
    EXPECT_EQ(setting.GetNumber(), 31);
    EXPECT_TRUE(setting.IsMIDIEnabled());

    followDefaults.SetValue(true);
    Choose(*command, "MIDI Learn");
    followDefaults.SetValue(true);
    Choose(*command, "MIDI Unlearn");
    Receive(2, 33);
    EXPECT_EQ(setting.GetNumber(), 31);
    EXPECT_FALSE(setting.IsMIDIEnabled());
    EXPECT_FALSE(followDefaults.GetValue());
    followDefaults.SetValue(true);
    Choose(*command, "MIDI Unlearn");
    EXPECT_TRUE(followDefaults.GetValue()) << "nothing has changed";

    // Others still listen after one has gone.
    auto other = Create(EMIDIDirection::Input);
    command.reset();
    changes = 0;
    followDefaults.SetValue(false);
    EXPECT_EQ(changes, 1);
}

TEST_F(SetupCommand, SwitchesTheAutomationOfOutputs) {
    auto command = Create(EMIDIDirection::Output);
    Choose(*command, "Enable Automation");
    EXPECT_TRUE(setting.IsAutomationEnabled());
    EXPECT_FALSE(followDefaults.GetValue());
    Choose(*command, "Enable Automation");
    EXPECT_FALSE(setting.IsAutomationEnabled());
}

TEST_F(SetupCommand, OpensOneWindowAtThePointer) {
    auto command = Create(EMIDIDirection::Input);
    const auto getDialog = [] { return Foundation::Cast<AppKit::Window>(AppKit::Application::Get().GetKeyWindow()); };
    driver.MoveTo(nullptr, 200, 300);
    Choose(*command, "Settings...");
    const Foundation::Ref<AppKit::Window> dialog(getDialog());
    ASSERT_NE(dialog, window);
    EXPECT_TRUE(followDefaults.GetValue());
    driver.MoveTo(nullptr, 400, 100);
    Choose(*command, "Settings...");
    EXPECT_EQ(getDialog(), dialog);

    driver.Click(Find<Button>(dialog)[0]);
    EXPECT_TRUE(setting.IsMIDIEnabled());
    EXPECT_FALSE(followDefaults.GetValue());
    EXPECT_EQ(gesture.depth, 0);

    driver.Type(AppKit::kEscape);
    EXPECT_NE(getDialog(), dialog);
    Choose(*command, "Settings...");
    EXPECT_EQ(Find<TextField>(getDialog()).size(), 2u);
    command.reset();
    EXPECT_EQ(getDialog(), window);
}

}
}
