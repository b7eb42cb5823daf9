#pragma once

#include "core/Geometry.h"
#include "gui/layout/LayoutOptions.h"
#include "graphics/I2DGraphics.h"

namespace Nexel::Layout {

/// A place in a tree that gives everything on the screen its size and position. For the thread of the user interface.
///
/// Sizes come from the inside: a change is reported to the groups around the cell, up to the first one that stays as large as it
/// was. Positions come from the outside: `Layout` places a cell with all that is in it. Neither happens before layout is active,
/// so that a tree can be built first and laid out once.
class ILayoutCell : public virtual Graphics::I2DSize {
public:
    // SetSize keeps to the fixed, minimum and maximum size and lays nothing out.

    /// Deletes those that are owned, with all that is in them.
    virtual void RemoveAllCells() = 0;

    /// Brings a whole tree up to date and puts it there.
    virtual void Place(const Core::C2DPoint& position) = 0;
    /// The same where it is.
    virtual void Relayout() = 0;
    /// Works out the size from what is inside, if that has changed.
    virtual void UpdateSize() = 0;
    /// Puts the cell and all that is in it in place. `position` counts in the widget around the cell, `localPosition` in its group.
    virtual void Layout(const Core::C2DPoint& position, const Core::C2DPoint& localPosition) = 0;

    virtual bool HasParent() const = 0;
    /// Called by a group for cells that come and, with none, go.
    virtual void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) = 0;
    /// Takes it out of its group, which doesn't delete it.
    virtual void Detach() = 0;

    /// An invisible cell takes no room.
    virtual void SetVisible(bool visible) = 0;
    /// What `SetVisible` said last.
    virtual bool GetVisible() const = 0;
    /// The same for it and all groups around it.
    virtual bool IsVisible() const = 0;

    virtual void SetLayoutActive(bool active) = 0;
    virtual bool IsLayoutActive() const = 0;
    /// Something inside has changed.
    virtual void UpdateLayout() = 0;
    /// During `Layout`: with the room that it has got, something inside needs another size, as wrapped lines do. One more pass
    /// follows.
    virtual void RequestNextPass() = 0;
    /// Without a layout, so that nothing moves: something inside needs more room than it had, and the widgets around it that are as
    /// large as their content show it whole. Both areas count in the native widget around them.
    virtual void MakeRoom(const Core::C2DRectangle& before, const Core::C2DRectangle& now) = 0;

    /// Without events, sizes and positions may change many times; enabling reports what is different then. Answers what was before.
    virtual bool EnableEvents(bool enable) = 0;

    /// In its group's inner area.
    virtual Core::C2DPoint GetPosition() const = 0;
    virtual Core::IEventProvider& GetPositionChangeEvent() const = 0;

    // Fixed: from now on only these set it, whatever is inside and around the cell.

    virtual void SetFixedSize(const Core::C2DSize& size) = 0;
    virtual void SetFixedHeight(const Core::C2DSize& size) = 0;
    virtual void SetFixedWidth(const Core::C2DSize& size) = 0;

    // Limits: -1 for none. The minimum counts more than the maximum.

    virtual void SetMaximumSize(const Core::C2DSize& size) = 0;
    virtual Core::C2DSize GetMaximumSize() const = 0;
    virtual void SetMinimumSize(const Core::C2DSize& size) = 0;
    virtual Core::C2DSize GetMinimumSize() const = 0;

    /// Moves it from where it was placed.
    virtual Core::C2DVector GetOffset() const = 0;
    virtual void SetOffset(const Core::C2DVector& offset) = 0;
};

}
