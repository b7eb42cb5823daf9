#include "gui/osx/opengl/OpenGLWidget.h"
#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

/// Here, and not with the other elements of views, because those know no script engine.
using ScriptedView = Skin;

TEST_F(ScriptedView, DrawsWithTheValuesOfTheModel) {
    ASSERT_EQ(Load(R"xml(
        <MODEL>
            <PARAM id="green" type="real" min="0" max="1" exposed="true"/>
            <ACTION_TRIGGER event_id="green.value_changed" action_id="square.Invalidate"/>
            <PERSISTENT_OBJECTS object_ids="view.version;square.visible"/>
        </MODEL>
        <VIEW_3D id="view" width="100" height="100">
            <GL_OBJECT_3D id="square" render_script="glColor3d(1, green, 0); glRectd(-0.3, -0.3, 0.3, 0.3);"/>
        </VIEW_3D>)xml"),
              "");
    if (!*Find<DataModel::IConstCaptureString>("view.version")->GetValue())
        GTEST_SKIP() << "this machine has no OpenGL";
    GUI::NativeObject* const view = dynamic_cast<GUI::OpenGL::COpenGLWidget&>(*data.GetNativeWidgets()[1]).GetNativeHandle();
    const auto getColor = [&](int x, int y) { return driver.GetPixel(view, x, y) & 0xFFFFFF; };
    EXPECT_EQ(getColor(50, 50), 0xFF0000u);
    EXPECT_EQ(getColor(2, 2), 0u);
    SetNumber("green", 1);
    EXPECT_EQ(getColor(50, 50), 0xFFFF00u);
    SetNumber("square.visible", 0);
    EXPECT_EQ(getColor(50, 50), 0u);
    EXPECT_EQ(TakeMessages(), "");
}

}
}
