#pragma once

#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "graphics/I3DObject.h"
#include "graphics/RGBColor.h"

namespace Nexel::GUI::OpenGL {

/// What all 3D objects have in common; each of them draws itself.
class C3DObjectBase : public I3DObject {
public:
    C3DObjectBase() = default;
    ~C3DObjectBase() override;
    C3DObjectBase(const C3DObjectBase&) = delete;
    C3DObjectBase& operator=(const C3DObjectBase&) = delete;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return m_visible; }
    void SetOpacity(float opacity) override { Change(m_opacity, opacity); }
    float GetOpacity() const override { return m_opacity; }
    void SetPosition(float x, float y, float z) override;
    void Render() override;
    void AddChild(I3DObject* child) override;
    Core::IEventProvider& GetChangeEvent() const override { return m_changed; }

protected:
    virtual void Draw() = 0;

    /// Asks for a redraw when the object can be seen.
    void Invalidate();
    /// Ends the setters of what is shown.
    template <class T>
    void Change(T& member, const T& value) {
        if (member == value)
            return;
        member = value;
        Invalidate();
    }
    /// For the vertices that follow.
    void UseColor(const Graphics::CRGBColor& color, float opacity) const;

    Core::TCommand<C3DObjectBase> m_invalidate{this, &C3DObjectBase::Invalidate};

private:
    float m_opacity = 1.0f;
    bool m_visible = true;
    float m_x = 0.0f;
    float m_y = 0.0f;
    float m_z = 0.0f;
    mutable Core::CEventProvider m_changed;
    std::vector<std::unique_ptr<I3DObject>> m_children;
};

/// Only holds children.
class C3DCompositeObject : public C3DObjectBase {
protected:
    void Draw() override {}
};

}
