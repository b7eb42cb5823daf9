#pragma once

#include "core/Capture.h"
#include "gui/osx/opengl/OpenGLWidgetBase.h"
#include "gui/osx/opengl/Rotation.h"

namespace Nexel::GUI::OpenGL {

/// A 3D scene that the user turns by dragging, moves by dragging with Control or both buttons, and brings nearer with the wheel. The
/// right button goes back to where it was at first. Angles are in degrees.
class COpenGLWidget : public COpenGLWidgetBase {
public:
    // Where the scene lies, seen from the eye: z is negative before it.

    void SetX(float x) { SetPlace(m_translation.x, x, m_xEvent); }
    void SetY(float y) { SetPlace(m_translation.y, y, m_yEvent); }
    void SetZ(float z) { SetPlace(m_translation.z, z, m_zEvent); }
    float GetX() const { return m_translation.x; }
    float GetY() const { return m_translation.y; }
    float GetZ() const { return m_translation.z; }
    Core::IEventProvider& GetXEvent() const { return m_xEvent; }
    Core::IEventProvider& GetYEvent() const { return m_yEvent; }
    Core::IEventProvider& GetZEvent() const { return m_zEvent; }

    void SetRotationX(float degrees) { SetPlace(m_rotation.x, ToRadians(degrees), m_rotationXEvent); }
    void SetRotationY(float degrees) { SetPlace(m_rotation.y, ToRadians(degrees), m_rotationYEvent); }
    void SetRotationZ(float degrees) { SetPlace(m_rotation.z, ToRadians(degrees), m_rotationZEvent); }
    float GetRotationX() const { return ToDegrees(m_rotation.x); }
    float GetRotationY() const { return ToDegrees(m_rotation.y); }
    float GetRotationZ() const { return ToDegrees(m_rotation.z); }
    Core::IEventProvider& GetRotationXEvent() const { return m_rotationXEvent; }
    Core::IEventProvider& GetRotationYEvent() const { return m_rotationYEvent; }
    Core::IEventProvider& GetRotationZEvent() const { return m_rotationZEvent; }

    /// How much larger than life.
    void SetXRatio(float ratio) { SetPlace(m_scale.x, ratio); }
    void SetYRatio(float ratio) { SetPlace(m_scale.y, ratio); }
    void SetZRatio(float ratio) { SetPlace(m_scale.z, ratio); }
    float GetXRatio() const { return m_scale.x; }
    float GetYRatio() const { return m_scale.y; }
    float GetZRatio() const { return m_scale.z; }

    /// Where `ResetViewpoint` leads.
    void SetDefaultX(float x) { m_defaultTranslation.x = x; }
    void SetDefaultY(float y) { m_defaultTranslation.y = y; }
    void SetDefaultZ(float z) { m_defaultTranslation.z = z; }
    void SetDefaultRotationX(float degrees) { m_defaultRotation.x = ToRadians(degrees); }
    void SetDefaultRotationY(float degrees) { m_defaultRotation.y = ToRadians(degrees); }
    void SetDefaultRotationZ(float degrees) { m_defaultRotation.z = ToRadians(degrees); }
    void ResetViewpoint();

    /// Begins and ends with what the user does to the view.
    Core::ICapture& GetCapture() { return m_capture; }
    IMouseTarget* GetMouseTarget() override { return &m_mouseTarget; }

protected:
    void InitGL() override;
    void DrawGL() override;
    /// A pyramid and a cube, unless derived classes have something else.
    virtual void DrawScene();

private:
    class CMouseTarget : public GUI::CMouseTarget {
    public:
        explicit CMouseTarget(COpenGLWidget& widget) : m_widget(widget) {}

        void OnLeftButtonDown(const IMouseEvent& event) override;
        void OnLeftButtonUp(const IMouseEvent& event) override;
        void OnRightButtonDown(const IMouseEvent& event) override;
        void OnMouseDrag(const IMouseEvent& event) override;
        void OnMouseWheel(const IMouseWheelEvent& event) override;

    private:
        COpenGLWidget& m_widget;
        bool m_dragging = false;
        Core::C2DPoint m_lastPosition;
    };

    static float ToRadians(float degrees);
    static float ToDegrees(float radians);
    template <class... Event>
    void SetPlace(float& member, float value, const Event&... event) {
        if (member == value)
            return;
        member = value;
        Invalidate();
        (event.Notify(), ...);
    }
    void NotifyRotationChanged();
    void Pan(const Core::C2DPoint& from, const Core::C2DPoint& to);
    void Turn(const Core::C2DPoint& from, const Core::C2DPoint& to);

    SVector m_translation;
    SVector m_defaultTranslation;
    SVector m_scale{1, 1, 1};
    SVector m_rotation; ///< in radians, like the next one
    SVector m_defaultRotation;
    CMouseTarget m_mouseTarget{*this};
    mutable Core::CEventProvider m_xEvent;
    mutable Core::CEventProvider m_yEvent;
    mutable Core::CEventProvider m_zEvent;
    mutable Core::CEventProvider m_rotationXEvent;
    mutable Core::CEventProvider m_rotationYEvent;
    mutable Core::CEventProvider m_rotationZEvent;
    Core::CCapture m_capture;
};

}
