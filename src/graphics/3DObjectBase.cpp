#include "graphics/3DObjectBase.h"

#include <GL/gl.h>

namespace Nexel::GUI::OpenGL {

C3DObjectBase::~C3DObjectBase() {
    for (const auto& child : m_children)
        child->GetChangeEvent().RemoveListener(&m_invalidate);
}

void C3DObjectBase::SetVisible(bool visible) {
    if (visible == m_visible)
        return;
    m_visible = visible;
    m_changed.Notify();
}

void C3DObjectBase::SetPosition(float x, float y, float z) {
    m_x = x;
    m_y = y;
    m_z = z;
    m_changed.Notify();
}

void C3DObjectBase::Render() {
    glPushMatrix();
    glTranslatef(m_x, m_y, m_z);
    Draw();
    for (const auto& child : m_children)
        if (child->IsVisible())
            child->Render();
    glPopMatrix();
}

void C3DObjectBase::AddChild(I3DObject* child) {
    child->GetChangeEvent().AddListener(m_invalidate);
    m_children.emplace_back(child);
    m_changed.Notify();
}

void C3DObjectBase::Invalidate() {
    if (m_visible)
        m_changed.Notify();
}

void C3DObjectBase::UseColor(const Graphics::CRGBColor& color, float opacity) const {
    glColor4f(static_cast<float>(color.red) / 255.0f, static_cast<float>(color.green) / 255.0f,
              static_cast<float>(color.blue) / 255.0f, opacity);
}

}
