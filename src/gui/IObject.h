#pragma once

#include "core/Enable.h"
#include "core/Geometry.h"
#include "graphics/I2DGraphics.h"
#include "gui/Forward.h"

namespace Nexel::GUI {

/// Something with a place on the screen: a window, a widget or a light widget. It belongs to the thread that shows it.
///
/// Setters do nothing for the value that is there already; otherwise they store it, show it and then raise their event. What is set
/// before the object appears on the screen counts from the moment that it does.
class IObject : public virtual Core::IEnable, public virtual Graphics::I2DSize {
public:
    /// The window that it is in; for a window the one that owns it. May be none.
    virtual NativeObject* GetOwningWindow() const = 0;

    virtual void Show(bool show) = 0;
    /// What `Show` said last.
    virtual bool IsShown() const = 0;
    /// Whether it can be seen, as far as that depends on it and on what it lies in.
    virtual bool IsVisible() const = 0;
    virtual Core::IEventProvider& GetShowEventProvider() const = 0;

    /// In the parent's coordinates; a window's on the screen.
    virtual void SetPosition(const Core::C2DPoint& position) = 0;
    virtual void Move(const Core::C2DVector& offset) = 0;
    virtual Core::C2DPoint GetPosition() const = 0;
    virtual void BringToFront() = 0;

    /// Whether something behind it may show through.
    virtual bool IsTransparent() const = 0;

    virtual void SetFocus(bool focus) = 0;
    virtual bool HasFocus() const = 0;
    /// Raised when the keyboard focus comes or goes.
    virtual Core::IEventProvider& GetFocusEventProvider() const = 0;

    /// From 0, invisible, to 1, opaque. Values outside count as the nearer of the two.
    virtual void SetAlpha(float alpha) = 0;
    virtual float GetAlpha() const = 0;
    virtual Core::IEventProvider& GetAlphaEventProvider() const = 0;

    /// Raised with everything that happened to it, after it dealt with it.
    virtual Core::TIArgEventProvider<const IEvent&>& GetNativeEventProvider() const = 0;
};

/// A widget, with a view of the platform or without.
class IWidgetBase : public virtual IObject {
public:
    enum class EWidgetState {
        Disabled = 0,
        Normal = 1,
        Focused = 2,
        PointerOver = 3, ///< counts more than the focus
    };

    /// Auto focus: whether a light widget takes the keyboard focus when the pointer enters it.
    virtual void SetMouseFlag(bool autoFocus) = 0;
    virtual bool GetMouseFlag() const = 0;

    virtual bool IsMouseInside() const = 0;
    /// Raised when the pointer enters or leaves.
    virtual Core::IEventProvider& GetMouseInsideEventProvider() const = 0;
    /// Raised with the place where the pointer rests, by light widgets.
    virtual Core::TIArgEventProvider<const Core::C2DPoint&>& GetPointEventProvider() const = 0;

    /// Whether a point, in the widget's coordinates, belongs to it for the mouse.
    virtual bool HitTest(const Core::C2DPoint& point) const = 0;
    /// False: the mouse goes through it.
    virtual void SetHitTestEnabled(bool enabled) = 0;
    virtual bool IsHitTestEnabled() const = 0;

    /// Has a part, in the widget's coordinates, painted again.
    virtual void InvalidateRect(const Core::C2DRectangle& rectangle) = 0;
    virtual void Invalidate() = 0;

    /// Keeps a copy; none gives the widget no cursor of its own.
    virtual void SetCursor(const ICursor* cursor) = 0;
    virtual const ICursor* GetCursor() const = 0;

    /// Where it lies in the native widget around it; a native widget's own position.
    virtual Core::C2DPoint GetHostPosition() const = 0;
    /// Raised when that may have changed.
    virtual Core::IEventProvider& GetMoveEventProvider() const = 0;
};

}
