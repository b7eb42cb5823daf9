#pragma once

#include "gui/IEvent.h"

namespace Nexel::GUI {

/// Gets what the keyboard does to a widget that has its focus.
class IKeyboardTarget {
public:
    virtual ~IKeyboardTarget() = default;

    /// Also Shift and Alt by themselves.
    virtual void OnKeyDown(const IKeyEvent& event) = 0;
    virtual void OnKeyUp(const IKeyEvent& event) = 0;
    virtual void OnKeyNotification(const IKeyEvent& event) = 0;
    /// Asked before each key that goes down or up. False leaves the key to the platform, and so to the host.
    virtual bool AcceptsKey(const IKeyEvent& event) = 0;
    virtual void OnFocusIn(const IEvent& event) = 0;
    virtual void OnFocusOut(const IEvent& event) = 0;
};

}
