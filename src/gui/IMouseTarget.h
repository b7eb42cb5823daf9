#pragma once

#include "gui/IEvent.h"

namespace Nexel::GUI {

/// Gets what the mouse does to a widget.
///
/// A double click is: down, up, click; then only up and double click. Clicks come to the widget that got the press.
class IMouseTarget {
public:
    virtual ~IMouseTarget() = default;

    virtual void OnLeftButtonDown(const IMouseEvent& event) = 0;
    virtual void OnLeftButtonUp(const IMouseEvent& event) = 0;
    virtual void OnLeftClick(const IMouseEvent& event) = 0;
    virtual void OnLeftDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnRightButtonDown(const IMouseEvent& event) = 0;
    virtual void OnRightButtonUp(const IMouseEvent& event) = 0;
    virtual void OnRightClick(const IMouseEvent& event) = 0;
    virtual void OnRightDoubleClick(const IMouseEvent& event) = 0;
    virtual void OnMouseEnter(const IMouseEvent& event) = 0;
    /// Over the widget, with no button down.
    virtual void OnMouseMove(const IMouseEvent& event) = 0;
    /// The pointer rests. The platform doesn't tell so far.
    virtual void OnMouseHover(const IMouseEvent& event) = 0;
    virtual void OnMouseLeave(const IEvent& event) = 0;
    /// Anywhere, with a button down.
    virtual void OnMouseDrag(const IMouseEvent& event) = 0;
    virtual void OnMouseWheel(const IMouseWheelEvent& event) = 0;
};

}
