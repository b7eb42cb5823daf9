#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"

namespace Nexel::GUI {

enum class EModifierKey { Alt, Shift, Control };

enum class EMouseButton { Left, Right, Other };

enum class EKey {
    Character = 0, ///< `GetCharacter` tells which; also F1 to F35, Insert, Home and End
    Return = 1,
    Space = 2,
    Tab = 3,
    Escape = 4,
    Shift = 5,
    Alt = 6, ///< also the menu key
    Up = 7,
    Down = 8,
    Left = 9,
    Right = 10,
    PageUp = 11,
    PageDown = 12,
    Delete = 13, ///< what is behind the cursor
    Backspace = 14,
    Other = 15,
};

/// What happened to a widget. Events are only good during the call that brings them.
class IEvent {
public:
    virtual ~IEvent() = default;

    /// What the platform can still be asked to deal with by itself (IWindowProc).
    virtual INativeEvent& GetNativeEvent() const = 0;
};

class IPositionEvent : public virtual IEvent {
public:
    /// In the coordinates of the widget that gets the event.
    virtual Core::C2DPoint GetPosition() const = 0;
};

class IMouseEvent : public virtual IPositionEvent {
public:
    virtual bool IsModifierKeyDown(EModifierKey key) const = 0;
    virtual bool IsButtonDown(EMouseButton button) const = 0;
    virtual bool IsAnyButtonDown() const = 0;
};

class IMouseWheelEvent : public virtual IEvent {
public:
    /// Lines, positive away from the user.
    virtual int GetDelta() const = 0;
    virtual bool IsModifierKeyDown(EModifierKey key) const = 0;
};

class IKeyEvent : public virtual IEvent {
public:
    virtual EKey GetKeyCode() const = 0;
    /// The character's lowest eight bits as a signed number, so that those from 128 on are negative; -1 when there is not just one.
    virtual int GetCharacter() const = 0;
    virtual bool IsModifierKeyDown(EModifierKey key) const = 0;
    virtual bool IsKeyEvent() const = 0;
};

class ISizeEvent : public virtual IEvent {
public:
    virtual Core::C2DSize GetSize() const = 0;
};

class IEnableEvent : public virtual IEvent {
public:
    virtual bool IsEnabled() const = 0;
};

class IWindowCreateEvent : public virtual IEvent {
public:
    virtual Core::C2DRectangle GetRectangle() const = 0;
};

}
