#include <gtest/gtest.h>

#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Values.h"
#include "tests/platform/appkit/Windows.h"

using namespace AppKit;
using Testing::AddView;
using Testing::OpenWindow;

/// A small program that uses the layer by itself: a curve whose threshold is typed, and a button that turns it off and on.
/// Its picture is left in the folder for temporary files.
TEST(ProgramTest, DrawnViewButtonAndTextFieldWorkTogether) {
    static float threshold;
    static bool isOn;
    static Object* curve;
    static Object* field;
    threshold = -20;
    isOn = true;

    Class* const curveClass = Class::Allocate("ProgramCurve", Class::Find("NSView"));
    curveClass->AddMethod(
        "drawRect:"_sel, +[](Object* self, Selector, Rect) {
            const Size size = Send<Rect>(self, "bounds"_sel).size;
            Quartz::Context& context = *GetDrawingContext();
            context.SetFillColor({0.1, 0.12, 0.16, 1});
            context.FillRectangle({0, 0, size.width, size.height});
            context.SetStrokeColor({0.25, 0.28, 0.35, 1});
            for (int i = 1; i < 6; ++i) {
                context.StrokeSegment({size.width * i / 6 + 0.5, 0}, {size.width * i / 6 + 0.5, size.height});
                context.StrokeSegment({0, size.height * i / 6 + 0.5}, {size.width, size.height * i / 6 + 0.5});
            }
            const double knee = (threshold + 60) / 60;
            context.SetStrokeColor(isOn ? Quartz::Color{1, 0.7, 0.2, 1} : Quartz::Color{0.5, 0.5, 0.5, 1});
            context.SetLineWidth(3);
            context.MoveTo(0, 0);
            context.LineTo(size.width * knee, size.height * knee);
            context.LineTo(size.width, size.height * (isOn ? knee + (1 - knee) / 4 : 1));
            context.StrokePath();
        });
    ASSERT_TRUE(curveClass->Register());
    Class* const targetClass = Class::Allocate("ProgramTarget", nullptr);
    targetClass->AddMethod(
        "onSwitch:"_sel, +[](Object*, Selector, Object* button) {
            isOn = Send<int>(button, "state"_sel) == 1;
            Send(curve, "setNeedsDisplay:"_sel, true);
        });
    ASSERT_TRUE(targetClass->Register());
    Class* const fieldClass = Class::Allocate("ProgramField", Class::Find("NSTextField"));
    fieldClass->AddMethod(
        "textDidChange:"_sel, +[](Object* self, Selector, Object*) {
            threshold = static_cast<float>(std::atoi(Send<const char*>(Send<Object*>(self, "stringValue"_sel), "UTF8String"_sel)));
            Send(curve, "setNeedsDisplay:"_sel, true);
        });
    ASSERT_TRUE(fieldClass->Register());

    {
        Driver driver(640, 480);
        AutoreleasePool pool;
        const Ref<> target = Ref<>::Adopt(targetClass->CreateInstance());
        const Ref<> window = OpenWindow(Rect(100, 80, 300, 260));
        Send(window.Get(), "setTitle:"_sel, MakeString("Compressor"));
        Object* const content = Send<Object*>(window.Get(), "contentView"_sel);
        curve = AddView("ProgramCurve", content, Rect(20, 60, 260, 180));
        field = AddView("ProgramField", content, Rect(20, 20, 100, 23));
        Send(field, "setStringValue:"_sel, MakeString("-20"));
        Object* const button = AddView("NSButton", content, Rect(140, 19, 140, 25));
        Send(button, "setButtonType:"_sel, kSwitchButton);
        Send(button, "setTitle:"_sel, MakeString("Compress"));
        Send(button, "setState:"_sel, 1);
        Send(button, "setTarget:"_sel, target);
        Send(button, "setAction:"_sel, "onSwitch:"_sel);

        // Near its right end.
        const auto isLineAt = [&](double level) {
            const unsigned pixel = driver.GetPixel(curve, 258, static_cast<int>(180 * (1 - level)));
            return (pixel >> 16 & 0xff) > 0x70;
        };
        EXPECT_TRUE(isLineAt(2.0 / 3 + 1.0 / 12));
        driver.DoubleClick(field, 50, 10);
        driver.Type("-40");
        EXPECT_EQ(threshold, -40);
        EXPECT_TRUE(isLineAt(1.0 / 3 + 1.0 / 6));
        EXPECT_FALSE(isLineAt(2.0 / 3 + 1.0 / 12));
        EXPECT_TRUE(driver.Capture(window, testing::TempDir() + "AppKitProgram.png"));
        driver.Click(button);
        EXPECT_FALSE(isOn);
        EXPECT_FALSE(isLineAt(1.0 / 3 + 1.0 / 6));
    }
    for (Class* each : {curveClass, targetClass, fieldClass})
        EXPECT_TRUE(Class::Dispose(each)) << "nothing is left over";
}
