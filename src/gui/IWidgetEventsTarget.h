#pragma once

#include "gui/IEvent.h"

namespace Nexel::GUI {

/// Gets what happens to a widget or window with an object of the platform.
class IWidgetEventsTarget {
public:
    virtual ~IWidgetEventsTarget() = default;

    virtual void OnSize(const ISizeEvent& event) = 0;
    /// Comes after each `OnSize`, too.
    virtual void OnMove(const IPositionEvent& event) = 0;
    virtual void OnEnable(const IEnableEvent& event) = 0;
    virtual void OnWidgetNotification(const IEvent& event) = 0;
    /// False refuses: the platform's object goes again at once.
    virtual bool OnCreate(const IEvent& event) = 0;
    virtual void OnDestroy(const IEvent& event) = 0;
    /// The view has come into a window.
    virtual void OnOpen(const IEvent& event) = 0;
};

}
