#pragma once

#include "gui/INativeEvent.h"
#include "gui/IWidgetEventsTarget.h"

namespace Nexel::GUI {

/// Passes everything on. Derive from it and override what the widget reacts to.
class CWidgetEventsTarget : public virtual IWidgetEventsTarget {
public:
    /// The delegate isn't owned.
    explicit CWidgetEventsTarget(IWidgetEventsTarget& delegate) : m_delegate(delegate) {}

    void OnSize(const ISizeEvent& event) override { m_delegate.OnSize(event); }
    void OnMove(const IPositionEvent& event) override { m_delegate.OnMove(event); }
    void OnEnable(const IEnableEvent& event) override { m_delegate.OnEnable(event); }
    void OnWidgetNotification(const IEvent& event) override { m_delegate.OnWidgetNotification(event); }
    bool OnCreate(const IEvent& event) override { return m_delegate.OnCreate(event); }
    void OnDestroy(const IEvent& event) override { m_delegate.OnDestroy(event); }
    void OnOpen(const IEvent& event) override { m_delegate.OnOpen(event); }

private:
    IWidgetEventsTarget& m_delegate;
};

/// Needs nothing to happen: what widgets and windows do unless they have a target of their own.
class CNativeWidgetEventsHandler : public IWidgetEventsTarget {
public:
    explicit CNativeWidgetEventsHandler(IWindowProc& windowProc) : m_windowProc(windowProc) {}

    void OnSize(const ISizeEvent&) override {}
    void OnMove(const IPositionEvent&) override {}
    void OnEnable(const IEnableEvent&) override {}
    void OnWidgetNotification(const IEvent&) override {}
    bool OnCreate(const IEvent&) override { return true; }
    void OnDestroy(const IEvent&) override {}
    void OnOpen(const IEvent& event) override { m_windowProc.DefaultProc(event.GetNativeEvent()); }

private:
    IWindowProc& m_windowProc;
};

}
