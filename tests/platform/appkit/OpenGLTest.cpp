#include <GL/gl.h>
#include <gtest/gtest.h>

#include "platform/appkit/Driver.h"
#include "platform/appkit/OpenGL.h"
#include "platform/foundation/AutoreleasePool.h"
#include "tests/platform/appkit/Windows.h"

using namespace AppKit;

/// Bound to its view when that is first drawn, the way that 3D views do it.
TEST(OpenGLTest, WhatIsDrawnShowsInTheWindow) {
    static Object* context;
    const int tooMuch[] = {kGLSampleBuffers, 1, kGLSamples, 4096, kGLEnd};
    const int attributes[] = {kGLAccelerated, kGLDoubleBuffer, kGLNoRecovery, kGLDepthSize, 32, kGLSampleBuffers, 1, kGLSamples, 4,
                              kGLEnd};
    const auto makeFormat = [](const int* list) {
        return Ref<>::Adopt(
            Send<Object*>(Send<Object*>(Class::Find("NSOpenGLPixelFormat"), "alloc"_sel), "initWithAttributes:"_sel, list));
    };
    EXPECT_FALSE(makeFormat(tooMuch));
    const Ref<> format = makeFormat(attributes);
    if (!format)
        GTEST_SKIP() << "There is no OpenGL on this machine";
    const Ref<> owned = Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSOpenGLContext"), "alloc"_sel),
                                                   "initWithFormat:shareContext:"_sel, format, nullptr));
    ASSERT_TRUE(owned);
    context = owned;
    Send(context, "makeCurrentContext"_sel);
    EXPECT_TRUE(glGetString(GL_VERSION));
    Send(Class::Find("NSOpenGLContext"), "clearCurrentContext"_sel);

    Class* const made = Class::Allocate("GLView", Class::Find("NSView"));
    made->AddMethod(
        "lockFocus"_sel, +[](Object* self, Selector selector) {
            SendFrom(Class::Find("NSView"), self, selector);
            if (Send<Object*>(context, "view"_sel) != self)
                Send(context, "setView:"_sel, self);
            Send(context, "update"_sel);
        });
    made->AddMethod(
        "drawRect:"_sel, +[](Object* self, Selector, Rect) {
            const Size size = Send<Rect>(self, "bounds"_sel).size;
            Send(context, "makeCurrentContext"_sel);
            glViewport(0, 0, static_cast<int>(size.width), static_cast<int>(size.height));
            glClearColor(0, 0, 1, 0);
            glClear(GL_COLOR_BUFFER_BIT);
            glBegin(GL_QUADS);
            glColor3f(1, 0, 0);
            glVertex2f(-1, -1);
            glVertex2f(0, -1);
            glVertex2f(0, 0);
            glVertex2f(-1, 0);
            glEnd();
            Send(context, "flushBuffer"_sel);
            Send(Class::Find("NSOpenGLContext"), "clearCurrentContext"_sel);
        });
    made->Register();

    Driver driver;
    AutoreleasePool pool;
    const Ref<> window = Testing::OpenWindow(Rect(0, 0, 200, 100));
    Object* const view = Testing::AddView("GLView", Send<Object*>(window.Get(), "contentView"_sel), Rect(10, 10, 40, 40));
    EXPECT_EQ(driver.GetPixel(view, 2, 38), 0xffff0000u) << "the lower left quarter";
    EXPECT_EQ(driver.GetPixel(view, 2, 2), 0xff0000ffu);
    EXPECT_EQ(driver.GetPixel(view, 38, 38), 0xff0000ffu);
    Send(view, "setFrameSize:"_sel, Size{80, 80});
    EXPECT_EQ(driver.GetPixel(view, 38, 42), 0xffff0000u);
    EXPECT_EQ(driver.GetPixel(view, 42, 78), 0xff0000ffu);
    Send(context, "clearDrawable"_sel);
}
