#pragma once

#include "gui/IMouseTarget.h"
#include "gui/INativeEvent.h"

namespace Nexel::GUI {

/// Passes everything on. Derive from it and override what the widget reacts to.
class CMouseTarget : public IMouseTarget {
public:
    /// The delegate isn't owned; without one nothing happens.
    explicit CMouseTarget(IMouseTarget* delegate = nullptr) : m_delegate(delegate) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftButtonDown, event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftButtonUp, event); }
    void OnLeftClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftClick, event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnLeftDoubleClick, event); }
    void OnRightButtonDown(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightButtonDown, event); }
    void OnRightButtonUp(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightButtonUp, event); }
    void OnRightClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightClick, event); }
    void OnRightDoubleClick(const IMouseEvent& event) override { Pass(&IMouseTarget::OnRightDoubleClick, event); }
    void OnMouseEnter(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseEnter, event); }
    void OnMouseMove(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseMove, event); }
    void OnMouseHover(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseHover, event); }
    void OnMouseLeave(const IEvent& event) override { Pass(&IMouseTarget::OnMouseLeave, event); }
    void OnMouseDrag(const IMouseEvent& event) override { Pass(&IMouseTarget::OnMouseDrag, event); }
    void OnMouseWheel(const IMouseWheelEvent& event) override { Pass(&IMouseTarget::OnMouseWheel, event); }

private:
    template <class Event>
    void Pass(void (IMouseTarget::*operation)(const Event&), const Event& event) {
        if (m_delegate)
            (m_delegate->*operation)(event);
    }

    IMouseTarget* m_delegate;
};

/// Leaves to the platform what the mouse does to a view: what a widget does unless it has a target of its own.
class CNativeMouseTarget : public IMouseTarget {
public:
    explicit CNativeMouseTarget(IWindowProc& windowProc) : m_windowProc(windowProc) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { HandBack(event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { HandBack(event); }
    void OnLeftClick(const IMouseEvent& event) override { HandBack(event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override { HandBack(event); }
    void OnRightButtonDown(const IMouseEvent& event) override { HandBack(event); }
    void OnRightButtonUp(const IMouseEvent& event) override { HandBack(event); }
    void OnRightClick(const IMouseEvent&) override {}
    void OnRightDoubleClick(const IMouseEvent& event) override { HandBack(event); }
    void OnMouseEnter(const IMouseEvent&) override {}
    void OnMouseMove(const IMouseEvent&) override {}
    void OnMouseHover(const IMouseEvent& event) override { HandBack(event); }
    void OnMouseLeave(const IEvent&) override {}
    void OnMouseDrag(const IMouseEvent& event) override { HandBack(event); }
    void OnMouseWheel(const IMouseWheelEvent& event) override { HandBack(event); }

private:
    void HandBack(const IEvent& event) { m_windowProc.DefaultProc(event.GetNativeEvent()); }

    IWindowProc& m_windowProc;
};

}
