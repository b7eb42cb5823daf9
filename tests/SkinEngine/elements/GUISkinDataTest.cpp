#include <gtest/gtest.h>

#include "core/Capture.h"
#include "graphics/ColorDrawer.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "SkinEngine/elements/GUISkinData.h"
#include "SkinEngine/model/SkinModel.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

class GUISkinData : public testing::Test {
protected:
    Tests::CManualTimerProvider timers;
    Tests::CManualInvoker thread;
    CGUISkinData data{timers, thread, nullptr};
};

TEST_F(GUISkinData, IsCapturedWhileAnythingInItIs) {
    CEventCounter begin(data.GetBeginCaptureEvent()), end(data.GetEndCaptureEvent());
    Core::CCapture knob, slider;
    data.TrackCapture(knob);
    data.TrackCapture(knob);
    data.TrackCapture(slider);
    data.EndCapture();
    EXPECT_EQ(end.Take(), 0) << "nothing has begun";

    knob.BeginCapture();
    slider.BeginCapture();
    knob.EndCapture();
    EXPECT_TRUE(data.IsCaptured());
    slider.EndCapture();
    EXPECT_FALSE(data.IsCaptured());
    EXPECT_EQ(begin.Take(), 1);
    EXPECT_EQ(end.Take(), 1);

    knob.BeginCapture();
    data.UntrackCapture(knob);
    EXPECT_TRUE(data.IsCaptured()) << "what takes it away belongs to the gesture";
    thread.RunPosted();
    EXPECT_FALSE(data.IsCaptured()) << "nobody would tell when this one ends";
    EXPECT_EQ(end.Take(), 1);
    slider.BeginCapture();
    data.Clear();
    EXPECT_FALSE(data.IsCaptured() || slider.IsCaptured());
    EXPECT_EQ(end.Take(), 1);
}

TEST_F(GUISkinData, TakesApartWhatItHolds) {
    GUI::LightWidgets::CGraphicsLightWidget parent(new Graphics::CColorDrawer({}, true), true);
    Layout::CGroupLayoutCell around(0, 0, 0, 0, 0, 0);
    auto widget = std::make_unique<GUI::LightWidgets::CGraphicsLightWidget>(new Graphics::CColorDrawer({}, true), true);
    auto cell = std::make_unique<Layout::CGroupLayoutCell>(10, 10, 0, 0, 0, 0);
    parent.AddChild(widget.get(), false);
    around.AddCell(cell.get(), {}, false);
    std::string order;
    for (const char* name : {"a", "b"})
        data.AddDisconnectCommand(std::make_unique<Tests::CLambdaCommand>([&order, name] { order += name; }));
    GUI::ILightWidget& shown = *widget;
    data.AddLightWidget(std::move(widget));
    data.AddLayoutCell(std::move(cell));

    data.Disconnect();
    EXPECT_EQ(order, "ab");
    EXPECT_FALSE(shown.GetParent());
    data.Clear();
    data.Clear();
    EXPECT_EQ(order, "ab");
    around.Place({});
    EXPECT_EQ(around.GetSize(), Core::C2DSize());
}

}
}
