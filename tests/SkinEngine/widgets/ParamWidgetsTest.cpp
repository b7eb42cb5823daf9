#include "datamodel/Action.h"
#include "SkinEngine/widgets/MouseCoordinates.h"
#include "SkinEngine/widgets/ParamButton.h"
#include "SkinEngine/widgets/ParamKnob.h"
#include "SkinEngine/widgets/ParamMeter.h"
#include "SkinEngine/widgets/ParamPad.h"
#include "tests/SkinEngine/widgets/Desk.h"

namespace Nexel::DataModel::GUIWidgets {
namespace {

using AppKit::kControlKey;
using AppKit::kShiftKey;

class ParamWidgets : public Desk {
protected:
    void SetStrip(CParamKnobGraphics& graphics, int frames) {
        graphics.SetImagesCount(frames);
        graphics.SetStateAlphaImage(PushableWidget::Normal, *MakeKnobStrip(48, frames, 0.5, 0.6, 0.8), nullptr, 255);
        graphics.SetStateAlphaImage(PushableWidget::Pushed, *MakeKnobStrip(48, frames, 0.9, 0.6, 0.3), nullptr, 255);
        graphics.UpdateSize();
    }
    void SetBlocks(CParamSliderGraphics& graphics, bool horizontal) {
        const auto turn = [horizontal](int along, int across, double r, double g, double b) {
            return horizontal ? MakeBlock(along, across, r, g, b) : MakeBlock(across, along, r, g, b);
        };
        graphics.GetTrack().GetBackgroundCatalog().SetImage(PushableWidget::Normal, *turn(100, 6, 0.2, 0.2, 0.2), nullptr);
        graphics.GetTrack().GetFillCatalog().SetImage(PushableWidget::Normal, *turn(100, 6, 0.0, 1.0, 0.0), nullptr);
        graphics.GetThumb().GetCatalog().SetImage(PushableWidget::Normal, *turn(10, 20, 1.0, 1.0, 1.0), nullptr);
        graphics.UpdateSize();
    }
};

TEST_F(ParamWidgets, TurnAKnob) {
    CWatchedParam gain(kReal, 0, 100, 50);
    CGUIImageParamKnob knob(gain);
    SetStrip(knob.GetGraphics(), 31);
    Put(knob, 20, 20);
    EXPECT_EQ(knob.GetSize(), Core::C2DSize(48, 48));
    EXPECT_EQ(knob.GetGraphics().GetFrame(), 15);

    // clang-format off
    const struct {
        const char* what;
        std::function<void()> action;
        const char* seen;
    } cases[] = {
        {"a click changes nothing", [&] { driver.Click(view, 44, 44); }, "[ ]"},
        {"200 pixels cover the range", [&] { driver.Drag(view, 44, 44, 44, 24); }, "[ 55 60 ]"},
        {"sideways is nothing", [&] { driver.Drag(view, 44, 44, 64, 44); }, "[ ]"},
        {"Shift makes it finer", [&] { driver.Hold(kShiftKey); driver.Drag(view, 44, 44, 44, 24); driver.Hold(0); }, "[ 60.5 61 ]"},
        {"the wheel", [&] { driver.Wheel(1); }, "[ 63.5 ]"},
        {"the wheel back", [&] { driver.Wheel(-2); }, "[ 58.5 ]"},
        {"the wheel with Shift", [&] { driver.Hold(kShiftKey); driver.Wheel(2); driver.Hold(0); }, "[ 59 ]"},
        {"an arrow", [&] { driver.Type(AppKit::kUpArrow); }, "[ 59.5 ]"},
        {"the other way", [&] { driver.Type(AppKit::kLeftArrow); }, "[ 59 ]"},
        {"a page", [&] { driver.Type(AppKit::kPageUp); }, "[ 61.5 ]"},
        {"other keys are the host's", [&] { driver.Type(" "); }, ""},
        {"a double click", [&] { driver.DoubleClick(view, 44, 44); }, "[ ] [ 50 ]"},
        {"past the end", [&] { driver.Drag(view, 44, 44, 44, 344); }, "[ 0 ]"},
        {"without the modifier's use", [&] { driver.Hold(kControlKey); driver.Click(view, 44, 44); driver.Hold(0); }, "[ ]"},
        {"with it", [&] { knob.SetResetModifierKey(kResetWithControl); driver.Hold(kControlKey); driver.Click(view, 44, 44); driver.Hold(0); }, "[ 50 ]"},
        {"a pixel range", [&] { knob.SetPixelRange(40); driver.Drag(view, 44, 44, 44, 40); }, "[ 55 60 ]"},
        {"to the right", [&] { knob.SetHorizontal(true); driver.Drag(view, 44, 44, 40, 24); }, "[ 55 50 ]"},
    };
    // clang-format on
    for (const auto& [what, action, seen] : cases) {
        Do(action);
        EXPECT_EQ(gain.Take(), seen) << what;
    }
}

TEST_F(ParamWidgets, ShowAKnobAsItIsHeld) {
    CWatchedParam gain(kReal, 0, 1, 1);
    CGUIImageParamKnob knob(gain);
    SetStrip(knob.GetGraphics(), 31);
    Put(knob, 20, 20);
    const unsigned normal = GetPixel(30, 44);
    driver.MoveTo(view, 44, 44);
    EXPECT_EQ(knob.GetPushedState().GetValue(), PushableWidget::Hover);
    EXPECT_EQ(GetPixel(30, 44), normal) << "there is no picture of its own for that";
    driver.Press();
    EXPECT_TRUE(knob.GetPushedState().IsPushed());
    EXPECT_NE(GetPixel(30, 44), normal);
    Show("knob");
    driver.MoveTo(view, 44, 64);
    EXPECT_EQ(gain.GetValue(), 0.9);

    // The keyboard, and with it the mouse, goes elsewhere.
    Do([&] { Foundation::Send<bool>(window.Get(), "makeFirstResponder:"_sel, nullptr); });
    EXPECT_FALSE(gain.IsCaptured());
    driver.MoveTo(view, 44, 84);
    driver.Release();
    EXPECT_EQ(gain.Take(), "[ 0.9 ]");

    knob.GetViewer().SetEnabled(false);
    EXPECT_EQ(knob.GetPushedState().GetValue(), PushableWidget::Disabled);
    driver.Drag(view, 44, 44, 44, 60);
    EXPECT_EQ(gain.Take(), "");
}

TEST_F(ParamWidgets, LetGoOfAParameterThatIsTakenAway) {
    CWatchedParam gain(kReal, 0, 1);
    CWatchedParam other(kReal, 0, 1);
    {
        CGUIImageParamKnob knob(gain);
        SetStrip(knob.GetGraphics(), 31);
        Put(knob, 20, 20);
        driver.MoveTo(view, 44, 44);
        driver.Press();
        knob.GetViewer().Connect(&other);
        EXPECT_EQ(gain.Take(), "[ ]");
        driver.MoveTo(view, 44, 24);
        driver.Release();
        EXPECT_EQ(other.Take(), "") << "the drag was meant for the first one";
        driver.Press();
    }
    EXPECT_EQ(other.Take(), "[ ]") << "gone in the middle of a drag";
    driver.Release();
}

TEST_F(ParamWidgets, StepThroughPositions) {
    CWatchedParam mode(kInteger, 0, 10, 3);
    CWatchedParam gain(kReal, 0, 10, 5);
    CGUIImageParamKnob knob(mode);
    SetStrip(knob.GetGraphics(), 11);
    Put(knob, 20, 20);
    Do([&] { driver.Drag(view, 44, 44, 44, 24); });
    EXPECT_EQ(mode.Take(), "[ 4 ]");
    Do([&] { driver.Wheel(-1); });
    EXPECT_EQ(mode.Take(), "[ 3 ]");
    Do([&] { driver.Type(AppKit::kPageUp); });
    EXPECT_EQ(mode.Take(), "[ 8 ]");

    knob.GetViewer().Connect(&gain);
    knob.GetViewer().SetPositionsCount(11);
    Do([&] { driver.Wheel(1); });
    driver.Hold(kShiftKey);
    Do([&] { driver.Wheel(1); });
    driver.Hold(0);
    EXPECT_EQ(gain.Take(), "[ 6 ] [ 6.1 ]") << "a tenth of a position";
    EXPECT_EQ(knob.GetViewer().GetPositionsCount(), 11);
}

TEST_F(ParamWidgets, MoveASlider) {
    CWatchedParam gain(kReal, 0, 100, 50);
    CSkinLinearParamSlider slider(gain);
    SetBlocks(slider.GetGraphics(), false);
    Put(slider, 20, 20);
    EXPECT_EQ(slider.GetSize(), Core::C2DSize(20, 110)) << "room for the thumb at both ends";
    EXPECT_EQ(GetPixel(30, 75), 0xFFFFFFu);
    EXPECT_EQ(GetPixel(30, 100), 0x00FF00u) << "full below";
    EXPECT_EQ(GetPixel(30, 40), 0x333333u);
    Do([&] { driver.Drag(view, 30, 75, 30, 45); });
    EXPECT_EQ(gain.Take(), "[ 65 80 ]") << "with the mouse";
    EXPECT_EQ(GetPixel(30, 45), 0xFFFFFFu);

    CSkinLinearParamSlider pan(gain);
    pan.SetHorizontal(true);
    pan.GetGraphics().SetMargins(5, 5);
    SetBlocks(pan.GetGraphics(), true);
    Put(pan, 100, 20);
    EXPECT_EQ(pan.GetSize(), Core::C2DSize(100, 20)) << "the margins are room enough";
    EXPECT_EQ(pan.GetPixelRange(), 90);
    EXPECT_EQ(GetPixel(100 + 5 + 72, 30), 0xFFFFFFu);
    Do([&] { driver.Drag(view, 177, 30, 105, 30); });
    EXPECT_EQ(gain.Take(), "[ 40 0 ]");

    pan.GetGraphics().SetThumbCenter({0, 0});
    EXPECT_EQ(pan.GetGraphics().GetPreferredSize(), Core::C2DSize(105, 23)) << "hanging to the right, below the middle line";
    Show("sliders");
}

TEST_F(ParamWidgets, ShowMeters) {
    CWatchedParam level(kReal, 0, 1, 0.5);
    CGUIImageParamMeter meter(level);
    SetStrip(meter.GetGraphics(), 11);
    CGUIImageParamLinearMeter bar(level);
    SetBlocks(bar.GetGraphics(), false);
    Put(meter, 20, 20);
    Put(bar, 100, 20);
    EXPECT_EQ(meter.GetGraphics().GetFrame(), 5);
    level.SetValue(0.94);
    EXPECT_EQ(meter.GetGraphics().GetFrame(), 9);
    EXPECT_EQ(GetPixel(110, 31), 0xFFFFFFu);
    level.Take();
    Do([&] { driver.Drag(view, 44, 44, 44, 84); });
    Do([&] { driver.Drag(view, 110, 31, 110, 84); });
    EXPECT_EQ(level.Take(), "");
}

TEST_F(ParamWidgets, PressButtons) {
    CWatchedParam mode(kInteger, 0, 2);
    CGUIImageParamButton button(mode);
    SetStrip(button.GetGraphics(), 3);
    Put(button, 20, 20);
    for (const char* seen : {"[ 1 ]", "[ 2 ]", "[ 0 ]"}) {
        Do([&] {
            driver.Click(view, 44, 44);
            driver.Wait(1);
        });
        EXPECT_EQ(mode.Take(), seen);
    }
    Do([&] { driver.DoubleClick(view, 44, 44); });
    EXPECT_EQ(mode.Take(), "[ 1 ] [ 2 ]") << "quick clicks count, too";
    button.SetLoop(false);
    Do([&] { driver.Click(view, 44, 44); });
    EXPECT_EQ(mode.Take(), "[ ]");
    button.SetResetModifierKey(kResetWithControl);
    driver.Hold(kControlKey);
    Do([&] { driver.Click(view, 44, 44); });
    driver.Hold(0);
    EXPECT_EQ(mode.Take(), "[ 0 ]");

    driver.Wait(1);
    driver.Press();
    EXPECT_TRUE(button.GetPushedState().IsPushed());
    driver.MoveTo(view, 144, 44);
    EXPECT_FALSE(button.GetPushedState().IsPushed());
    driver.Release();
    EXPECT_EQ(mode.Take(), "") << "thought better of it";

    CWatchedParam drive(kReal, 0, 1, 0.2);
    CGUIInvisibleParamButton area(drive);
    area.SetSize({30, 30});
    Put(area, 200, 20);
    Do([&] {
        driver.Click(view, 210, 30);
        driver.Wait(1);
        driver.Click(view, 210, 30);
    });
    EXPECT_EQ(drive.Take(), "[ 1 ] [ 0 ]") << "a continuous one goes from end to end";
}

TEST_F(ParamWidgets, ToggleSwitches) {
    CWatchedParam bypass(kTwoState, 0, 1);
    CGUIImageParamToggleSwitch toggle(bypass);
    toggle.GetGraphics().SetImage(PushableWidget::Normal, *MakeBlock(20, 20, 1, 0, 0), nullptr);
    toggle.GetGraphics().SetImage(PushableWidget::Hover, *MakeBlock(20, 20, 1, 1, 0), nullptr);
    toggle.GetGraphics().SetImage(PushableWidget::Pushed, *MakeBlock(20, 20, 0, 1, 0), nullptr);
    toggle.GetGraphics().FitSizeToImages();
    Put(toggle, 20, 20);
    EXPECT_EQ(GetPixel(30, 30), 0xFF0000u);
    Do([&] { driver.Click(view, 30, 30); });
    EXPECT_EQ(bypass.Take(), "[ 1 ]");
    EXPECT_EQ(GetPixel(30, 30), 0x00FF00u) << "stays pushed";
    driver.Wait(1);
    driver.Press();
    driver.MoveTo(view, 100, 30);
    driver.Release();
    EXPECT_EQ(GetPixel(30, 30), 0x00FF00u);
    bypass.SetValue(0);
    EXPECT_EQ(GetPixel(30, 30), 0xFF0000u) << "as the host says";
}

TEST_F(ParamWidgets, RunActions) {
    int runs = 0;
    struct SCommand : Core::ICommand {
        std::function<void()> run;
        void Execute() override { run(); }
    } command;
    Objects::CAction action(&command);
    CGUIInvisibleActionButton button(action);
    button.SetSize({30, 30});
    Put(button, 20, 20);
    CEventCounter begin(button.GetViewer().GetBeginCaptureEvent());
    CEventCounter end(button.GetViewer().GetEndCaptureEvent());
    command.run = [&] {
        ++runs;
        EXPECT_TRUE(button.GetViewer().IsCaptured()) << "what it does is the gesture";
    };
    driver.MoveTo(view, 30, 30);
    driver.Press();
    EXPECT_EQ(begin.Take(), 0) << "the press is none";
    EXPECT_EQ(runs, 0);
    driver.Release();
    EXPECT_EQ(begin.Take(), 1);
    EXPECT_EQ(end.Take(), 1);
    EXPECT_EQ(runs, 1);

    driver.Wait(1);
    button.SetExecuteOnMouseDown(true);
    driver.Press();
    EXPECT_EQ(runs, 2);
    EXPECT_TRUE(button.GetPushedState().IsPushed());
    driver.Release();
    EXPECT_EQ(runs, 2);
    EXPECT_EQ(begin.Take(), 1);
    EXPECT_EQ(end.Take(), 1);

    action.SetEnabled(false);
    EXPECT_EQ(button.GetPushedState().GetValue(), PushableWidget::Disabled);
    action.SetEnabled(true);
}

TEST_F(ParamWidgets, SurviveTheirOwnEnd) {
    // A button in an item of a collection that takes that item away.
    CWatchedParam count(kInteger, 0, 5, 5);
    auto button = std::make_unique<CGUIInvisibleParamButton>(count);
    auto knob = std::make_unique<CGUIImageParamKnob>(count);
    SetStrip(knob->GetGraphics(), 31);
    button->SetSize({30, 30});
    Put(*button, 20, 20);
    Put(*knob, 100, 20);
    {
        CEventCounter remove(count.GetValueChangedEvent(), [&] { button.reset(); });
        Do([&] { driver.Click(view, 30, 30); });
        EXPECT_FALSE(button);
    }
    CEventCounter remove(count.GetValueChangedEvent(), [&] { knob.reset(); });
    Do([&] { driver.Drag(view, 124, 44, 124, -60); });
    EXPECT_FALSE(knob);
    EXPECT_FALSE(count.IsCaptured());
}

TEST_F(ParamWidgets, DragOnPads) {
    CWatchedParam x(kReal, 0, 100);
    CWatchedParam y(kReal, 0, 100);
    CWatchedParam z(kReal, 0, 100);
    CParamScratchPad pad(x, y, z);
    pad.SetSize({100, 50});
    Put(pad, 20, 20);
    Do([&] { driver.Drag(view, 30, 60, 50, 50); });
    EXPECT_EQ(x.Take() + " " + y.Take() + " " + z.Take(), "[ 10 20 ] [ 10 20 ] ") << "over the size of the pad";
    Do([&] { driver.Wheel(1); });
    EXPECT_EQ(x.Take() + y.Take() + z.Take(), "[ 2.5 ]");
    pad.SetPixelRange(0, 200);
    pad.SetZInput(false);
    Do([&] {
        driver.Drag(view, 30, 60, 50, 60);
        driver.Wheel(1);
        driver.Type(AppKit::kDownArrow);
    });
    EXPECT_EQ(x.Take() + " " + y.Take() + " " + z.Take(), "[ 25 30 ] [ ] [ 18 ] ");

    CGUIImageParamJoystick stick(x, y, z);
    stick.GetGraphics().SetThumbImage(PushableWidget::Normal, *MakeBlock(20, 20, 1, 1, 1), nullptr);
    stick.GetGraphics().SetThumbMargins({5, 5});
    stick.SetSize({130, 130});
    Put(stick, 200, 20);
    Show("joystick");
    x.SetValue(0);
    y.SetValue(0);
    x.Take();
    y.Take();
    Do([&] { driver.Drag(view, 215, 135, 265, 35); });
    EXPECT_EQ(x.GetValue(), 50);
    EXPECT_EQ(y.GetValue(), 100);
    stick.GetViewer()[0].SetEnabled(false);
    Do([&] { driver.Drag(view, 265, 35, 275, 85); });
    EXPECT_EQ(x.GetValue(), 50);
    EXPECT_EQ(y.GetValue(), 50);
}

TEST_F(ParamWidgets, FollowTheMouseAndZoom) {
    CWatchedParam x(kReal, 0, 100);
    CWatchedParam y(kReal, 0, 100);
    CGUIParamMouseCoordinates pad(x, y);
    pad.SetSize({101, 101});
    Put(pad, 20, 20);
    Do([&] { driver.Drag(view, 30, 110, 50, 100); });
    EXPECT_EQ(x.Take() + " " + y.Take(), "[ 10 20 30 ] [ 10 15 20 ]");

    CWatchedParam xZoom(kReal, 1, 10, 1);
    CWatchedParam yZoom(kReal, 1, 10, 1);
    CWatchedParam xOffset(kReal, 0, 1);
    CWatchedParam yOffset(kReal, 0, 1);
    CGUIXYZoomSelector selector(x, y, xZoom, yZoom, xOffset, yOffset);
    selector.SetSize({101, 101});
    selector.SetColor({255, 0, 0});
    Put(selector, 200, 20);
    driver.MoveTo(view, 220, 40);
    driver.Press();
    driver.MoveTo(view, 270, 90);
    EXPECT_EQ(GetPixel(220, 60), 0xFF0000u);
    driver.Release();
    EXPECT_NE(GetPixel(220, 60), 0xFF0000u);
    const auto show = [&](double value, const CWatchedParam& zoom, const CWatchedParam& offset) {
        // Where a value lies in a view with these settings.
        return value * zoom.GetValue() - (zoom.GetValue() - 1) * offset.GetValue();
    };
    EXPECT_NEAR(show(0.2, xZoom, xOffset), 0.0, 1e-9);
    EXPECT_NEAR(show(0.7, xZoom, xOffset), 1.0, 1e-9);
    EXPECT_NEAR(show(0.3, yZoom, yOffset), 0.0, 1e-9);
    EXPECT_NEAR(show(0.8, yZoom, yOffset), 1.0, 1e-9);

    Do([&] { driver.Drag(view, 250, 70, 200, 20); });
    EXPECT_NEAR(show(0.2, xZoom, xOffset), 0.0, 1e-9) << "deeper, in what is shown";
    EXPECT_NEAR(show(0.45, xZoom, xOffset), 1.0, 1e-9);
    Do([&] { driver.DoubleClick(view, 250, 70); });
    EXPECT_EQ(xZoom.GetValue() * yZoom.GetValue() + xOffset.GetValue() + yOffset.GetValue(), 1.0);
}

}
}
