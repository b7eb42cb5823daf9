#include <GL/gl.h>
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/ParamInfo.h"
#include "graphics/3DColorSurface.h"
#include "graphics/3DGrid.h"
#include "graphics/3DXYZCurves.h"
#include "math/ValueType.h"

namespace {

/// What the objects ask of OpenGL: the functions below stand in for the library's in this program.
struct SRecord {
    std::string calls;
    std::array<float, 4> color{};
    std::vector<std::array<double, 3>> vertices;
    std::vector<std::array<float, 4>> colors;
} record;

}

extern "C" {
void glPushMatrix() {
    record.calls += "(";
}
void glPopMatrix() {
    record.calls += ")";
}
void glTranslatef(GLfloat x, GLfloat, GLfloat) {
    record.calls += std::to_string(static_cast<int>(x));
}
void glBegin(GLenum mode) {
    record.calls += mode == GL_LINES ? "L" : mode == GL_QUADS ? "Q" : "?";
}
void glEnd() {
    record.calls += ".";
}
void glPolygonMode(GLenum, GLenum mode) {
    record.calls += mode == GL_POINT ? "p" : mode == GL_LINE ? "w" : "s";
}
void glColor4f(GLfloat red, GLfloat green, GLfloat blue, GLfloat alpha) {
    record.color = {red, green, blue, alpha};
}
void glColor4d(GLdouble red, GLdouble green, GLdouble blue, GLdouble alpha) {
    glColor4f(static_cast<float>(red), static_cast<float>(green), static_cast<float>(blue), static_cast<float>(alpha));
}
void glVertex3d(GLdouble x, GLdouble y, GLdouble z) {
    record.vertices.push_back({x, y, z});
    record.colors.push_back(record.color);
}
}

namespace Nexel::GUI::OpenGL {

namespace {

using namespace DataModel::Objects;

using Vertices = std::vector<std::array<double, 3>>;

CParamInfo MakeAxis(double min = 0, double max = 1, double defaultValue = 0) {
    return CParamInfo(kReal, min, max, defaultValue, "", "", "");
}

SRecord Render(I3DObject& object) {
    record = {};
    object.Render();
    return record;
}

int CountChanges(I3DObject& object, const std::function<void()>& change) {
    struct SCounter {
        void Count() { ++count; }
        int count = 0;
    } counter;
    Core::TCommand<SCounter> command(&counter, &SCounter::Count);
    object.GetChangeEvent().AddListener(command);
    change();
    object.GetChangeEvent().RemoveListener(&command);
    return counter.count;
}

}

TEST(Objects3D, ChildrenFollowTheirParent) {
    C3DCompositeObject root;
    auto* group = new C3DCompositeObject;
    auto* leaf = new C3DCompositeObject;
    EXPECT_EQ(CountChanges(root, [&] { root.AddChild(group); }), 1);
    EXPECT_EQ(CountChanges(root, [&] { group->AddChild(leaf); }), 1);
    root.SetPosition(1, 0, 0);
    EXPECT_EQ(CountChanges(root, [&] { leaf->SetPosition(2, 0, 0); }), 1);
    EXPECT_EQ(Render(root).calls, "(1(0(2)))");

    EXPECT_EQ(CountChanges(root, [&] { group->SetVisible(false); }), 1);
    EXPECT_EQ(CountChanges(root, [&] { leaf->SetOpacity(0.5f); }), 0);
    EXPECT_EQ(Render(root).calls, "(1)");
    EXPECT_EQ(CountChanges(root, [&] { group->SetVisible(true); }), 1);
    EXPECT_EQ(CountChanges(root, [&] { leaf->SetOpacity(0.5f); }), 0);
    EXPECT_EQ(CountChanges(root, [&] { leaf->SetOpacity(1.0f); }), 1);
}

TEST(Objects3D, GridLiesInThreePlanesThroughTheDefaults) {
    const CParamInfo x = MakeAxis(0, 10, 5), y = MakeAxis(), z = MakeAxis();
    C3DGrid grid(x, y, z);
    const SRecord drawn = Render(grid);
    EXPECT_EQ(drawn.calls, "(0L.)");
    ASSERT_EQ(drawn.vertices.size(), 3u * 11 * 2 * 2);
    EXPECT_EQ((Vertices(drawn.vertices.begin(), drawn.vertices.begin() + 4)),
              (Vertices{{0.5, 0, 0}, {0.5, 1, 0}, {0.5, 0, 0}, {0.5, 0, 1}}));
    EXPECT_NEAR(drawn.vertices[4][0], 0.6, 1e-9);
    EXPECT_NEAR(drawn.colors[0][0], 225 / 255.0, 1e-6);

    EXPECT_EQ(CountChanges(grid, [&] { grid.GetXConfig().SetPositionsCount(3); }), 1);
    EXPECT_EQ(Render(grid).vertices.size(), (3u + 11 + 11) * 4);
    grid.GetYConfig().SetPositionsCount(1);
    EXPECT_TRUE(Render(grid).vertices.empty());

    // An integer with millions of values is no reason to draw millions of lines.
    const CParamInfo wide(kInteger, 0, 2000000000, 0, "", "", "");
    C3DGrid dense(wide, wide, wide);
    EXPECT_LT(Render(dense).vertices.size(), 30000u);

    // Nor is a default that has no place on a logarithmic axis, or a deep zoom.
    const CParamInfo frequency = MakeAxis(20, 20000, 0);
    C3DGrid endless(frequency, x, z);
    endless.GetXConfig().SetLogScale(true);
    endless.GetYConfig().SetZoom(1e9);
    EXPECT_LT(Render(endless).vertices.size(), 100000u);
}

TEST(Objects3D, CurvesAreALineWithABand) {
    CCaptureCurve x, y;
    x.GetWritableInfo().SetXInfo(MakeAxis());
    x.GetWritableInfo().SetYInfo(MakeAxis());
    y.GetWritableInfo().SetXInfo(MakeAxis());
    y.GetWritableInfo().SetYInfo(MakeAxis(0, 2));
    C3DXYZCurves curves(x, y);
    curves.SetPositionsCount(2);
    curves.SetOpacity(0.5f);
    const SRecord drawn = Render(curves);
    EXPECT_EQ(drawn.calls, "(0L.Q.)");
    EXPECT_EQ(drawn.vertices, (Vertices{{0, 0, 0}, {1, 0.5, 1}, {0, 0, 0}, {0, 0, 0}, {1, 0.5, 1}, {0, 0, 1}}));
    EXPECT_EQ(drawn.colors[0][3], 0.5f);
    EXPECT_EQ(drawn.colors[2][3], 0.25f);
    curves.SetPositionsCount(1);
    EXPECT_TRUE(Render(curves).vertices.empty());
    curves.SetPositionsCount(2147483647);
    EXPECT_EQ(Render(curves).vertices.size(), 65535u * 6);
    EXPECT_EQ(CountChanges(curves, [&] { x.SetValue(x.GetValue()); }), 1);
}

TEST(Objects3D, SurfaceIsColouredByItsHeight) {
    CCaptureSurface surface; // the average of x and y
    surface.GetWritableInfo().SetXInfo(MakeAxis());
    surface.GetWritableInfo().SetYInfo(MakeAxis());
    surface.GetWritableInfo().SetZInfo(MakeAxis(0.5, 1));
    C3DColorSurface object(surface);
    object.GetViewer().GetXConfig().SetPositionsCount(2);
    object.GetViewer().GetYConfig().SetPositionsCount(3);
    object.SetHighColor({255, 0, 0});
    object.SetDrawStyle(E3DDrawStyle::Wireframe);
    const SRecord drawn = Render(object);
    EXPECT_EQ(drawn.calls, "(0wQ.)");
    EXPECT_EQ(drawn.vertices,
              (Vertices{{0, 0, -1}, {1, 0, 0}, {1, 0.5, 0.5}, {0, 0.5, -0.5}, {0, 0.5, -0.5}, {1, 0.5, 0.5}, {1, 1, 1}, {0, 1, 0}}));
    EXPECT_EQ(drawn.colors[0][0], 0.0f); // below the axis: the low colour
    EXPECT_NEAR(drawn.colors[2][0], 0.5f, 1e-6);
    EXPECT_NEAR(drawn.colors[6][0], 1.0f, 1e-6);
}

}
