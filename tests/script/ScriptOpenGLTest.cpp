#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>

#include "script/AngelScript.h"
#include "tests/script/ScriptFixture.h"

namespace Nexel::AngelScriptEngine {
namespace {

/// Draws into 8 by 8 pixels of memory.
class CScriptOpenGLTest : public CScriptTest {
protected:
    CScriptOpenGLTest() {
        display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, 8, EGL_HEIGHT, 8, EGL_NONE};
        EGLConfig configuration = nullptr;
        EGLint count = 0;
        if (!eglInitialize(display, nullptr, nullptr) || !eglChooseConfig(display, wanted, &configuration, 1, &count) || !count)
            return;
        eglBindAPI(EGL_OPENGL_API);
        context = eglCreateContext(display, configuration, EGL_NO_CONTEXT, nullptr);
        surface = eglCreatePbufferSurface(display, configuration, size);
        eglMakeCurrent(display, surface, surface, context);
    }
    ~CScriptOpenGLTest() override {
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (surface)
            eglDestroySurface(display, surface);
        if (context)
            eglDestroyContext(display, context);
    }

    EGLDisplay display;
    EGLContext context = nullptr;
    EGLSurface surface = nullptr;
};

TEST_F(CScriptOpenGLTest, ComesOnRequest) {
    EXPECT_EQ(Run("glFinish();"), "Error: No matching symbol 'glFinish' in _LocalScript_(1:1)\n");
    EXPECT_FALSE(engine.LoadExtension("DirectDraw"));
    const asUINT functions = engine.GetEngine()->GetGlobalFunctionCount(), constants = engine.GetEngine()->GetGlobalPropertyCount();
    EXPECT_TRUE(engine.LoadExtension("OpenGL"));
    EXPECT_FALSE(engine.LoadExtension("OpenGL"));
    EXPECT_EQ(engine.GetEngine()->GetGlobalFunctionCount(), functions + 187);
    EXPECT_EQ(engine.GetEngine()->GetGlobalPropertyCount(), constants + 572);
    EXPECT_EQ(Run("GLbitfield bits = GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT; GLenum all = GL_ALL_ATTRIB_BITS;"
                  "print(\"\" + bits + \" \" + all + \" \" + GL_TRUE + GL_CLIENT_ALL_ATTRIB_BITS);"),
              "16640 1048575 14294967295\n");
    EXPECT_TRUE(engine.Initialize());
    EXPECT_TRUE(engine.LoadExtension("OpenGL"));
}

TEST_F(CScriptOpenGLTest, ScriptsDraw) {
    if (!surface)
        GTEST_SKIP() << "There is no OpenGL on this machine";
    ASSERT_TRUE(engine.LoadExtension("OpenGL"));
    EXPECT_EQ(Run("glViewport(0, 0, 8, 8); glClearColor(0, 0, 1, 0); glClear(GL_COLOR_BUFFER_BIT);"
                  "glBegin(GL_QUADS); glColor3ub(255, 0, 0);"
                  "glVertex2f(-1, -1); glVertex2d(0, -1); glVertex2i(0, 0); glVertex3f(-1, 0, 0); glEnd();"
                  "print(\"\" + glGetError() + glIsEnabled(GL_DITHER));"),
              "01\n");
    GLubyte pixels[8][8][4];
    glReadPixels(0, 0, 8, 8, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    EXPECT_EQ(pixels[1][1][0], 255);
    EXPECT_EQ(pixels[1][1][2], 0);
    EXPECT_EQ(pixels[6][6][0], 0);
    EXPECT_EQ(pixels[6][6][2], 255);
}

TEST_F(CScriptOpenGLTest, ArraysAreNeverReadBeyondTheirEnd) {
    if (!surface)
        GTEST_SKIP() << "There is no OpenGL on this machine";
    ASSERT_TRUE(engine.LoadExtension("OpenGL"));
    EXPECT_EQ(Run("array<GLfloat> position = {1, 2, 3, 4}; glLightfv(GL_LIGHT0, GL_POSITION, position);"
                  "array<GLint> shininess = {5}; glMaterialiv(GL_FRONT, GL_SHININESS, shininess);"),
              "");
    GLfloat position[4] = {};
    glGetLightfv(GL_LIGHT0, GL_POSITION, position);
    EXPECT_EQ(position[3], 4);
    GLfloat shininess = 0;
    glGetMaterialfv(GL_FRONT, GL_SHININESS, &shininess);
    EXPECT_EQ(shininess, 5);

    const std::string tooFew = "Exception: The array has too few values in _LocalScript_(1:1)\n";
    EXPECT_EQ(Run("array<GLfloat> a(3); glLightfv(GL_LIGHT0, GL_POSITION, a);"),
              "Exception: The array has too few values in _LocalScript_(1:22)\n");
    EXPECT_EQ(Run("glLightiv(GL_LIGHT0, GL_SPOT_EXPONENT, array<GLint>());"), tooFew);
    EXPECT_EQ(Run("glEnableClientState(GL_VERTEX_ARRAY); glDrawArrays(GL_TRIANGLES, 0, 3);"),
              "Exception: The array has no data in _LocalScript_(1:39)\n");
}

}
}
