#pragma once

#include "core/IEventProvider.h"

namespace Nexel::GUI::OpenGL {

/// Something in a 3D view: a tree of these, each with its children in its own coordinates. For the thread of the view, with the
/// view's OpenGL context being the current one.
class I3DObject {
public:
    virtual ~I3DObject() = default;

    /// An invisible object isn't drawn, nor are its children, and their changes aren't told.
    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() const = 0;
    /// 0 to 1, for the object itself.
    virtual void SetOpacity(float opacity) = 0;
    virtual float GetOpacity() const = 0;
    virtual void SetPosition(float x, float y, float z) = 0;
    virtual void Render() = 0;
    /// The object owns its children.
    virtual void AddChild(I3DObject* child) = 0;
    /// Raised when the view must be drawn again.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

}
