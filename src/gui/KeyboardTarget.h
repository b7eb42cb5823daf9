#pragma once

#include "gui/IKeyboardTarget.h"
#include "gui/INativeEvent.h"

namespace Nexel::GUI {

/// Passes everything on. Derive from it and override what the widget reacts to.
class CKeyboardTarget : public IKeyboardTarget {
public:
    /// The delegate isn't owned; without one nothing happens, and no key is accepted.
    explicit CKeyboardTarget(IKeyboardTarget* delegate = nullptr) : m_delegate(delegate) {}

    void OnKeyDown(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyDown, event); }
    void OnKeyUp(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyUp, event); }
    void OnKeyNotification(const IKeyEvent& event) override { Pass(&IKeyboardTarget::OnKeyNotification, event); }
    bool AcceptsKey(const IKeyEvent& event) override { return m_delegate && m_delegate->AcceptsKey(event); }
    void OnFocusIn(const IEvent& event) override { Pass(&IKeyboardTarget::OnFocusIn, event); }
    void OnFocusOut(const IEvent& event) override { Pass(&IKeyboardTarget::OnFocusOut, event); }

private:
    template <class Event>
    void Pass(void (IKeyboardTarget::*operation)(const Event&), const Event& event) {
        if (m_delegate)
            (m_delegate->*operation)(event);
    }

    IKeyboardTarget* m_delegate;
};

/// Leaves the keyboard to the platform: what a widget does unless it has a target of its own.
class CNativeKeyboardTarget : public IKeyboardTarget {
public:
    explicit CNativeKeyboardTarget(IWindowProc& windowProc) : m_windowProc(windowProc) {}

    void OnKeyDown(const IKeyEvent& event) override { HandBack(event); }
    void OnKeyUp(const IKeyEvent& event) override { HandBack(event); }
    void OnKeyNotification(const IKeyEvent& event) override { HandBack(event); }
    bool AcceptsKey(const IKeyEvent&) override { return false; }
    void OnFocusIn(const IEvent& event) override { HandBack(event); }
    void OnFocusOut(const IEvent& event) override { HandBack(event); }

private:
    void HandBack(const IEvent& event) { m_windowProc.DefaultProc(event.GetNativeEvent()); }

    IWindowProc& m_windowProc;
};

}
