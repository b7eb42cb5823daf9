#include <gtest/gtest.h>

#include <cmath>

#include "gui/osx/HostWindows.h"
#include "gui/osx/NativeWindow.h"
#include "gui/osx/opengl/GUI3DObjectViewer.h"
#include "graphics/3DObjectBase.h"
#include "platform/appkit/Driver.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI::OpenGL {
namespace {

using Core::C2DPoint;
using Core::C2DSize;
using Foundation::Send;

TEST(Rotation, GivesItsAnglesBack) {
    constexpr float right = 1.5707964f;
    for (const SVector& angles :
         {SVector{0.1f, -0.5f, 1.2f}, {-1.5f, 1.5f, -1.5f}, {0, 0, 0}, {0.7f, right, 0}, {0.7f, -right, 0.3f}}) {
        const SRotation rotation = SRotation::FromAngles(angles);
        const SRotation again = SRotation::FromAngles(rotation.GetAngles());
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                EXPECT_NEAR(again.m[row][column], rotation.m[row][column], 1e-3f)
                    << row << column << " of " << angles.x << "," << angles.y;
    }
}

class OpenGLWidget : public testing::Test {
protected:
    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    IWidget& host = *GetOrCreateWidgetOfView(Send<NativeObject*>(window.Get(), "contentView"_sel));
};

TEST_F(OpenGLWidget, IsMovedWithTheMouse) {
    COpenGLWidget widget;
    widget.SetSize({200, 200});
    widget.SetZ(-5);
    widget.SetDefaultZ(-5);
    widget.Create(host);
    NativeObject* view = widget.GetNativeHandle();
    std::string gestures;
    CEventCounter begin(widget.GetCapture().GetBeginCaptureEvent(), [&] { gestures += "("; }),
        end(widget.GetCapture().GetEndCaptureEvent(), [&] { gestures += ")"; }), turned(widget.GetRotationYEvent()),
        z(widget.GetZEvent());

    driver.Drag(view, 100, 100, 150, 100);
    EXPECT_GT(turned.Take(), 0);
    // A point a quarter of the way from the middle to the edge lies at 30 degrees on the ball.
    EXPECT_NEAR(std::abs(widget.GetRotationY()), 30.0f, 0.5f);
    EXPECT_NEAR(widget.GetRotationX(), 0.0f, 0.5f);
    EXPECT_EQ(gestures, "()");

    driver.Hold(AppKit::kControlKey);
    driver.Drag(view, 100, 100, 150, 50);
    driver.Hold(0);
    const float halfHeight = 5.0f * std::tan(3.14159265f / 8.0f);
    EXPECT_NEAR(widget.GetX(), halfHeight / 2.0f, 0.01f) << "it stays under the pointer";
    EXPECT_NEAR(widget.GetY(), halfHeight / 2.0f, 0.01f);

    driver.Wheel(5);
    EXPECT_FLOAT_EQ(widget.GetZ(), -6.5f);
    driver.Wheel(100);
    EXPECT_FLOAT_EQ(widget.GetZ(), -10.0f);
    driver.Wheel(-100);
    z.Take();
    driver.Wheel(-3);
    EXPECT_EQ(widget.GetZ(), 0.0f);
    EXPECT_EQ(z.Take(), 0);
    driver.Click(view, 100, 100, 1);
    EXPECT_EQ(widget.GetZ(), -5.0f);
    EXPECT_EQ(widget.GetX(), 0.0f);
    EXPECT_EQ(widget.GetRotationY(), 0.0f);
}

TEST_F(OpenGLWidget, ShowsItsScene) {
    COpenGLWidget widget;
    widget.SetSize({200, 100});
    widget.SetZ(-6);
    widget.Create(host);
    if (!*widget.GetGLVersion())
        GTEST_SKIP() << "There is no OpenGL on this machine";
    driver.RunUntilIdle();
    NativeObject* view = widget.GetNativeHandle();
    EXPECT_EQ(driver.GetPixel(view, 131, 50) & 0xffffff, 0xff0000u) << "the front of the cube";
    EXPECT_EQ(driver.GetPixel(view, 100, 2) & 0xffffff, 0u);
    const unsigned pyramid = driver.GetPixel(view, 70, 60);
    EXPECT_GT(pyramid >> 8 & 0xff, 20u);
    EXPECT_GT(pyramid & 0xff, 20u);
    widget.SetX(100);
    driver.RunUntilIdle();
    EXPECT_EQ(driver.GetPixel(view, 131, 50) & 0xffffff, 0u);
}

TEST_F(OpenGLWidget, FollowsItsObject) {
    struct CCounted : C3DObjectBase {
        explicit CCounted(int& count) : count(count) {}
        void Draw() override { ++count; }
        int& count;
    };
    int drawn = 0;
    auto* object = new CCounted(drawn);
    CGUI3DObjectViewer viewer(object);
    viewer.SetSize({100, 100});
    viewer.Create(host);
    if (!*viewer.GetGLVersion())
        GTEST_SKIP() << "There is no OpenGL on this machine";
    driver.RunUntilIdle();
    drawn = 0;
    object->SetPosition(1, 0, 0);
    driver.RunUntilIdle();
    EXPECT_EQ(drawn, 1);
    object->SetVisible(false);
    driver.RunUntilIdle();
    EXPECT_EQ(drawn, 1);
}

TEST_F(OpenGLWidget, OlderWindowsLieOverViews) {
    NativeObject* view = AppKit::Testing::AddView("NSView", host.GetNativeHandle(), {10, 20, 100, 50});
    const Foundation::Ref<> child = Foundation::Ref<>::Adopt(OSX::CreateCarbonChildWindow(view, {30, 20}));
    ASSERT_TRUE(child);
    EXPECT_FALSE(OSX::IsWindowVisible(child));
    EXPECT_EQ(OSX::GetWindowSize(child), C2DSize(30, 20));
    EXPECT_EQ(OSX::GetOwningWindow(child), window.Get());
    OSX::FitCarbonWindowToView(child, view);
    EXPECT_EQ(OSX::GetWindowSize(child), C2DSize(100, 50));
    EXPECT_EQ(OSX::GetWindowScreenPosition(child), C2DPoint(110, 630));
    EXPECT_EQ(OSX::CreateCarbonChildWindow(nullptr, {1, 1}), nullptr);
}

}
}
