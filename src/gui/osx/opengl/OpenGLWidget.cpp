#include "gui/osx/opengl/OpenGLWidget.h"

#include <GL/gl.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Nexel::GUI::OpenGL {

using Core::C2DPoint;
using Core::C2DSize;

namespace {

constexpr double kNearPlane = 0.1f;
constexpr double kFarPlane = 100.0;
/// Half of the height that is seen at a distance of 1: the eye sees 45 degrees.
const double kHalfHeight = std::tan(std::numbers::pi / 8.0);

/// Below this a vector has no direction to speak of.
constexpr float kShortest = 4.37114e-5f;

float GetLength(const SVector& v) {
    return std::sqrt(v.x * v.x + v.y * v.y + v.z * v.z);
}

/// How far from the middle, in the scene's measure, a point of the picture is at this depth.
SVector FindPoint(const C2DPoint& point, const C2DSize& size, float z) {
    const double halfHeight = kHalfHeight * -z;
    const double halfWidth = halfHeight * size.width / size.height;
    return {static_cast<float>((2.0 * point.x / size.width - 1.0) * halfWidth),
            static_cast<float>((2.0 * point.y / size.height - 1.0) * halfHeight), z};
}

}

float COpenGLWidget::ToRadians(float degrees) {
    return static_cast<float>(degrees * std::numbers::pi / 180.0);
}

float COpenGLWidget::ToDegrees(float radians) {
    return static_cast<float>(radians * 180.0 * std::numbers::inv_pi);
}

void COpenGLWidget::ResetViewpoint() {
    m_translation = m_defaultTranslation;
    m_rotation = m_defaultRotation;
    Invalidate();
    m_xEvent.Notify();
    m_yEvent.Notify();
    m_zEvent.Notify();
    NotifyRotationChanged();
}

void COpenGLWidget::NotifyRotationChanged() {
    m_rotationXEvent.Notify();
    m_rotationYEvent.Notify();
    m_rotationZEvent.Notify();
}

void COpenGLWidget::InitGL() {
    const C2DSize size = GetSize();
    glViewport(0, 0, size.width, size.height);
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    const double top = kNearPlane * kHalfHeight;
    const double right = top * size.width / std::max(size.height, 1);
    if (right > 0.0)
        glFrustum(-right, right, -top, top, kNearPlane, kFarPlane);
    glHint(GL_PERSPECTIVE_CORRECTION_HINT, GL_NICEST);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();

    glClearDepth(1.0);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glClearColor(0, 0, 0, 0);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glShadeModel(GL_SMOOTH);
    for (const GLenum smooth : {GL_LINE_SMOOTH, GL_POINT_SMOOTH, GL_POLYGON_SMOOTH, GL_MULTISAMPLE})
        glEnable(smooth);
    for (const GLenum hint : {GL_LINE_SMOOTH_HINT, GL_POINT_SMOOTH_HINT, GL_POLYGON_SMOOTH_HINT})
        glHint(hint, GL_NICEST);
}

void COpenGLWidget::DrawGL() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glPushMatrix();
    glLoadIdentity();
    glTranslatef(m_translation.x, m_translation.y, m_translation.z);
    const SRotation rotation = SRotation::FromAngles(m_rotation);
    const auto& r = rotation.m;
    const float columns[] = {r[0][0], r[1][0], r[2][0], 0, r[0][1], r[1][1], r[2][1], 0, r[0][2], r[1][2], r[2][2], 0, 0, 0, 0, 1};
    glMultMatrixf(columns);
    glScalef(m_scale.x, m_scale.y, m_scale.z);
    DrawScene();
    glPopMatrix();
}

void COpenGLWidget::DrawScene() {
    glTranslatef(-1.5f, 0, 0);
    constexpr float corners[4][3] = {{-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}};
    glBegin(GL_TRIANGLES);
    for (int i = 0; i < 4; ++i) {
        glColor3f(1, 0, 0);
        glVertex3f(0, 1, 0);
        for (const int corner : {i, (i + 1) % 4}) {
            glColor3f(0, corner % 2 ? 0.0f : 1.0f, corner % 2 ? 1.0f : 0.0f);
            glVertex3fv(corners[corner]);
        }
    }
    glEnd();

    struct SFace {
        float color[3];
        float corners[4][3];
    };
    constexpr SFace faces[] = {
        {{0, 1, 0}, {{1, 1, -1}, {-1, 1, -1}, {-1, 1, 1}, {1, 1, 1}}},
        {{1, 0.5f, 0}, {{1, -1, 1}, {-1, -1, 1}, {-1, -1, -1}, {1, -1, -1}}},
        {{1, 0, 0}, {{1, 1, 1}, {-1, 1, 1}, {-1, -1, 1}, {1, -1, 1}}},
        {{1, 1, 0}, {{1, -1, -1}, {-1, -1, -1}, {-1, 1, -1}, {1, 1, -1}}},
        {{0, 0, 1}, {{-1, 1, 1}, {-1, 1, -1}, {-1, -1, -1}, {-1, -1, 1}}},
        {{1, 0, 1}, {{1, 1, -1}, {1, 1, 1}, {1, -1, 1}, {1, -1, -1}}},
    };
    glTranslatef(3, 0, 0);
    glBegin(GL_QUADS);
    for (const SFace& face : faces) {
        glColor3fv(face.color);
        for (const auto& corner : face.corners)
            glVertex3fv(corner);
    }
    glEnd();
}

void COpenGLWidget::Pan(const C2DPoint& from, const C2DPoint& to) {
    const C2DSize size = GetSize();
    const SVector begin = FindPoint(from, size, m_translation.z);
    const SVector end = FindPoint(to, size, m_translation.z);
    SetX(m_translation.x + end.x - begin.x);
    SetY(m_translation.y + begin.y - end.y);
}

void COpenGLWidget::Turn(const C2DPoint& from, const C2DPoint& to) {
    const C2DSize size = GetSize();
    // The middle of the scene, as the picture shows it.
    const double halfHeight = kHalfHeight * -m_translation.z;
    const auto center = [&](float place, double half, int extent) {
        return half != 0.0 ? (place / half + 1.0) * extent / 2.0 : extent / 2.0;
    };
    const double centerX = center(m_translation.x, halfHeight * size.width / size.height, size.width);
    const double centerY = size.height - center(m_translation.y, halfHeight, size.height);

    // A ball lies around it, which follows the pointer.
    const auto getPlace = [&](const C2DPoint& point) {
        SVector place{static_cast<float>((point.x - centerX) * 2.0 / (size.width - 1)),
                      static_cast<float>((point.y - centerY) * -2.0 / (size.height - 1)), 0};
        place.z = std::sqrt(std::max(1.0f - place.x * place.x - place.y * place.y, 0.0f));
        const float length = GetLength(place);
        return length > kShortest ? SVector{place.x / length, place.y / length, place.z / length} : SVector();
    };
    const SVector a = getPlace(from), b = getPlace(to);
    const SVector cross{a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    const float length = GetLength(cross);
    if (length <= kShortest)
        return;
    const float angle = std::acos(std::clamp(a.x * b.x + a.y * b.y + a.z * b.z, -1.0f, 1.0f));
    const SVector axis{cross.x / length, cross.y / length, cross.z / length};
    m_rotation = (SRotation::About(axis, angle) * SRotation::FromAngles(m_rotation)).GetAngles();
    Invalidate();
    NotifyRotationChanged();
}

void COpenGLWidget::CMouseTarget::OnLeftButtonDown(const IMouseEvent& event) {
    m_widget.m_capture.BeginCapture();
    m_lastPosition = event.GetPosition();
    m_dragging = true;
}

void COpenGLWidget::CMouseTarget::OnLeftButtonUp(const IMouseEvent&) {
    m_dragging = false;
    m_widget.m_capture.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnRightButtonDown(const IMouseEvent&) {
    m_widget.m_capture.BeginCapture();
    m_widget.ResetViewpoint();
    m_widget.m_capture.EndCapture();
}

void COpenGLWidget::CMouseTarget::OnMouseDrag(const IMouseEvent& event) {
    if (!m_dragging)
        return;
    const C2DPoint from = std::exchange(m_lastPosition, event.GetPosition());
    const C2DSize size = m_widget.GetSize();
    if (size.width < 2 || size.height < 2)
        return;
    if (event.IsModifierKeyDown(EModifierKey::Control) ||
        (event.IsButtonDown(EMouseButton::Left) && event.IsButtonDown(EMouseButton::Right)))
        m_widget.Pan(from, m_lastPosition);
    else
        m_widget.Turn(from, m_lastPosition);
}

void COpenGLWidget::CMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    constexpr float nearest = 0.0f, farthest = -10.0f;
    const float step = event.IsModifierKeyDown(EModifierKey::Shift) ? 0.03f : 0.3f;
    m_widget.m_capture.BeginCapture();
    m_widget.SetZ(std::clamp(m_widget.GetZ() - static_cast<float>(event.GetDelta()) * step, farthest, nearest));
    m_widget.m_capture.EndCapture();
}

}
