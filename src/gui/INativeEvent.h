#pragma once

#include "gui/Forward.h"
#include "platform/foundation/Selector.h"

namespace Nexel::GUI {

/// A message of the platform to a view or window that a widget or window object has caught.
class INativeEvent {
public:
    virtual ~INativeEvent() = default;

    /// Runs the given class's own method for the message, if it has one.
    virtual void CallDefault(const Foundation::Class* implementation) = 0;
    virtual NativeObject* GetObject() const = 0;
    virtual Foundation::Selector GetSelector() const = 0;
    /// The platform's input event, for messages that bring one.
    virtual NativeObject* GetNSEvent() const = 0;
    /// The `Foundation::Rect` to draw or `Foundation::Point` to test, for messages that bring one.
    virtual const void* GetData() const = 0;
};

/// Lets the platform deal with an event as if nobody had caught it.
class IWindowProc {
public:
    virtual ~IWindowProc() = default;

    virtual void DefaultProc(INativeEvent& event) = 0;
};

}
