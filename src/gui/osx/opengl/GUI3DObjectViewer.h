#pragma once

#include <memory>

#include "core/Command.h"
#include "graphics/I3DObject.h"
#include "gui/osx/opengl/OpenGLWidget.h"

namespace Nexel::GUI::OpenGL {

/// Shows a 3D object, and follows its changes.
class CGUI3DObjectViewer : public COpenGLWidget {
public:
    /// The viewer owns the object.
    explicit CGUI3DObjectViewer(I3DObject* object) : m_object(object) { m_object->GetChangeEvent().AddListener(m_onChanged); }
    ~CGUI3DObjectViewer() override { m_object->GetChangeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onChanged)); }

protected:
    void DrawScene() override {
        if (m_object->IsVisible())
            m_object->Render();
    }

private:
    void Redraw() { Invalidate(); }

    std::unique_ptr<I3DObject> m_object;
    Core::TCommand<CGUI3DObjectViewer> m_onChanged{this, &CGUI3DObjectViewer::Redraw};
};

}
