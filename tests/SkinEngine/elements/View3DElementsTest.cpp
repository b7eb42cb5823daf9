#include "gui/osx/opengl/OpenGLWidget.h"
#include "SkinEngine/IAppScriptEngine.h"
#include "tests/SkinEngine/elements/SkinFixture.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

constexpr const char* kModel = R"(
    <MODEL>
        <PARAM id="p" type="real" min="-1" max="1"/> <PARAM id="style" min="0" max="2"/>
        <FORMULA_SURFACE id="f" x_min="-1" x_max="1" y_min="-1" y_max="1" z_min="-1" z_max="1" formula="x*y"/>
        <PARAM_LINK from="style" to="surface.draw_style"/> <PERSISTENT_OBJECTS object_ids="view.version;surface.visible;a.count"/>
    </MODEL>)";

class SkinViews : public Skin {
protected:
    GUI::OpenGL::COpenGLWidget& GetView() { return dynamic_cast<GUI::OpenGL::COpenGLWidget&>(*data.GetNativeWidgets()[1]); }
    /// How many pixels of the view something has been drawn on.
    int CountInk() {
        int ink = 0;
        for (int y = 0; y < 200; y += 2)
            for (int x = 0; x < 200; x += 2)
                ink += (driver.GetPixel(GetView().GetNativeHandle(), x, y) & 0xFFFFFF) != 0;
        return ink;
    }
};

TEST_F(SkinViews, ShowTheirObjects) {
    EXPECT_EQ(Load(std::string(kModel) + R"(
        <VIEW_3D id="view" width="200" height="200" transform.rx="-60" transform.rz="30" persistent_viewpoint="true">
            <COLOR_SURFACE_3D id="surface" surface_id="f" low_color="#0000ff" high_color="#ff0000" x_positions_count="20" y_positions_count="20"/>
        </VIEW_3D>)"),
              "");
    EXPECT_NEAR(GetNumber("view.transform.rx"), -60.0, 1e-4);
    EXPECT_EQ(GetNumber("view.transform.tz"), -2.0);
    EXPECT_TRUE(data.GetModel().GetStateObjects().GetObject("view.transform.ry"));
    EXPECT_EQ(GetNumber("surface.draw_style"), 0.0) << "as the link says";
    Show("view");
    if (!*Find<DataModel::IConstCaptureString>("view.version")->GetValue())
        GTEST_SKIP() << "this machine has no OpenGL";
    SetNumber("style", 2);
    const int ink = CountInk();
    EXPECT_GT(ink, 500);
    Show("view_solid");
    SetNumber("surface.visible", 0);
    EXPECT_EQ(CountInk(), 0);

    CEventCounter gestures(Find<DataModel::ICaptureParam>("view.transform.rx")->GetBeginCaptureEvent());
    driver.Drag(GetView().GetNativeHandle(), 100, 100, 130, 120);
    driver.RunUntilIdle();
    EXPECT_EQ(gestures.Take(), 1);
    EXPECT_NE(GetNumber("view.transform.rx"), -60.0);
}

TEST_F(SkinViews, RefuseWhatDoesNotBelongThere) {
    EXPECT_EQ(Load(std::string(kModel) + R"(
        <VIEW_3D width="9" height="9">
            <VIEW_3D width="8" height="8"><COLOR_SURFACE_3D surface_id="f"/></VIEW_3D>
            <COLOR_SURFACE_3D surface_id="f"><GL_OBJECT_3D render_script="x"/></COLOR_SURFACE_3D>
        </VIEW_3D><GRID_3D/>)"),
              "E Cannot instantiate a 3D viewer within another\nE no script engine available, cannot use script.\n"
              "E Cannot create 3D Object outside of a 3D Viewer\nE surface.draw_style: Unknown identifier (object does not exist).\n"
              "E Fatal error: skin parsing failed");
    EXPECT_EQ(data.GetNativeWidgets().size(), 2u);
}

TEST_F(SkinViews, HoldTheItemsOfCollections) {
    EXPECT_EQ(Load(R"(
        <MODEL>
            <FORMULA_SURFACE id="f" x_min="-1" x_max="1" y_min="-1" y_max="1" z_min="-1" z_max="1" formula="x*y"/>
            <PERSISTENT_OBJECTS object_ids="view.version;a.count"/>
        </MODEL>
        <VIEW_3D id="view" width="200" height="200">
            <COLLECTION id="a" count="2"><COLOR_SURFACE_3D surface_id="f" low_color="#ff0000" high_color="#ffffff"/></COLLECTION>
        </VIEW_3D>)"),
              "");
    if (!*Find<DataModel::IConstCaptureString>("view.version")->GetValue())
        GTEST_SKIP() << "this machine has no OpenGL";
    EXPECT_GT(CountInk(), 500);
    SetNumber("a.count", 0);
    EXPECT_EQ(CountInk(), 0);
    SetNumber("a.count", 1);
    EXPECT_GT(CountInk(), 500);
}

}
}
