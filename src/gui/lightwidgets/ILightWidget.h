#pragma once

#include "core/IIterator.h"
#include "core/IValue.h"
#include "gui/IObject.h"

namespace Nexel::GUI {

/// A widget without a view of the platform: it is drawn into, and gets its input from, the one native widget around its tree
/// (CLightWidgetAdapter). It shows one drawing object, whose size is its own.
///
/// Positions count from the parent's top left corner; drawing and events have their origin at the widget's own. Children lie above
/// their parent and are cut to its area. Until its tree has a native widget, a light widget isn't visible. The root fills that widget,
/// whatever its position.
class ILightWidget : public virtual IWidgetBase {
public:
    /// Tells the widget and all in it that their place in the native widget has changed.
    virtual void NotifyHostPositionChanged() = 0;
    /// The native widget around the tree, or none.
    virtual IWidget* GetHostWidget() const = 0;
    virtual IInputManager* GetInputManager() const = 0;
    /// Makes it the root of a native widget's tree, or, with none, of no tree.
    virtual void SetHost(IWidget* host, IInputManager* inputManager) = 0;

    virtual ILightWidget* GetParent() const = 0;
    /// `owned`: whether the parent deletes it.
    virtual void SetParent(ILightWidget* parent, bool owned) = 0;
    /// Puts it on top of the other children. One that is there already keeps its place and only gets the new owner.
    virtual void AddChild(ILightWidget* child, bool owned) = 0;
    /// The caller has to delete the child if this answers true: it was owned.
    virtual bool RemoveChild(ILightWidget* child) = 0;
    /// Deletes those that are owned.
    virtual void RemoveAllChildren() = 0;
    /// Above all its siblings.
    virtual void BringChildToFront(ILightWidget& child) = 0;
    /// Directly below one that lies below it now.
    virtual void LowerChild(ILightWidget& child, ILightWidget& sibling) = 0;
    /// From the lowest to the topmost. The caller deletes the iterator.
    virtual Containers::I2WaysIterator<ILightWidget>* GetChildren() const = 0;

    /// What the widget shows, without its children.
    virtual Graphics::I2DGraphics& GetGraphics() = 0;
    const Graphics::I2DGraphics& GetGraphics() const { return const_cast<ILightWidget*>(this)->GetGraphics(); }
    /// The widget with all that is in it.
    virtual Graphics::I2DGraphics& GetRecursiveGraphics() = 0;

    virtual IKeyboardTarget& GetKeyboardTarget() = 0;
    virtual IMouseTarget& GetMouseTarget() = 0;
    virtual Core::TIConstValue<EWidgetState>& GetState() = 0;

    /// True: the widget with all that is in it is kept as a bitmap, and drawn again only after a change.
    virtual void SetOffscreenBuffering(bool buffering) = 0;
    virtual bool IsOffscreenBuffering() const = 0;
};

}
