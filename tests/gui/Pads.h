#pragma once

#include <functional>
#include <string>
#include <utility>

#include "graphics/ColorDrawer.h"
#include "gui/lightwidgets/LightWidget.h"

namespace Nexel::GUI {

/// Writes down what the mouse and the keyboard do: "a.Down(3,4) a.Up(3,4)". `action` runs after each entry, with its name.
struct SInputLog {
    std::string text;
    std::function<void(const std::string&)> action;

    void Add(const std::string& entry) {
        text += (text.empty() ? "" : " ") + entry;
        if (action)
            action(entry.substr(0, entry.find('(')));
    }
    std::string Take() { return std::exchange(text, ""); }
};

class CLoggingMouse : public IMouseTarget {
public:
    CLoggingMouse(SInputLog& log, std::string name) : m_log(log), m_name(std::move(name)) {}

    void OnLeftButtonDown(const IMouseEvent& event) override { Add("Down", event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { Add("Up", event); }
    void OnLeftClick(const IMouseEvent& event) override { Add("Click", event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override { Add("DoubleClick", event); }
    void OnRightButtonDown(const IMouseEvent& event) override { Add("RightDown", event); }
    void OnRightButtonUp(const IMouseEvent& event) override { Add("RightUp", event); }
    void OnRightClick(const IMouseEvent& event) override { Add("RightClick", event); }
    void OnRightDoubleClick(const IMouseEvent& event) override { Add("RightDoubleClick", event); }
    void OnMouseEnter(const IMouseEvent& event) override { Add("Enter", event); }
    void OnMouseMove(const IMouseEvent& event) override { Add("Move", event); }
    void OnMouseHover(const IMouseEvent& event) override { Add("Hover", event); }
    void OnMouseLeave(const IEvent&) override { m_log.Add(m_name + ".Leave"); }
    void OnMouseDrag(const IMouseEvent& event) override { Add("Drag", event); }
    void OnMouseWheel(const IMouseWheelEvent& event) override {
        m_log.Add(m_name + ".Wheel(" + std::to_string(event.GetDelta()) + ")");
    }

private:
    void Add(const char* what, const IMouseEvent& event) {
        m_log.Add(m_name + "." + what + "(" + std::to_string(event.GetPosition().x) + "," + std::to_string(event.GetPosition().y) +
                  ")");
    }

    SInputLog& m_log;
    std::string m_name;
};

class CLoggingKeyboard : public IKeyboardTarget {
public:
    CLoggingKeyboard(SInputLog& log, std::string name) : m_log(log), m_name(std::move(name)) {}

    void OnKeyDown(const IKeyEvent& event) override { Add("KeyDown", event); }
    void OnKeyUp(const IKeyEvent& event) override { Add("KeyUp", event); }
    void OnKeyNotification(const IKeyEvent& event) override { Add("KeyNotification", event); }
    bool AcceptsKey(const IKeyEvent& event) override { return event.GetCharacter() != 'x'; }
    void OnFocusIn(const IEvent&) override { m_log.Add(m_name + ".FocusIn"); }
    void OnFocusOut(const IEvent&) override { m_log.Add(m_name + ".FocusOut"); }

private:
    void Add(const char* what, const IKeyEvent& event) {
        m_log.Add(m_name + "." + what + "(" + std::to_string(static_cast<int>(event.GetKeyCode())) + "," +
                  std::to_string(event.GetCharacter()) + ")");
    }

    SInputLog& m_log;
    std::string m_name;
};

/// A light widget of one colour that writes down its input.
class CPad : public CLightWidget {
public:
    CPad(SInputLog& log, const std::string& name, const Core::C2DRectangle& place, const Graphics::CRGBColor& color = {})
        : m_graphics(color, true), m_mouse(log, name), m_keyboard(log, name) {
        m_graphics.SetSize(place.size);
        SetPosition(place.position);
        ConnectGraphics();
    }
    ~CPad() override { DisconnectGraphics(); }

    Graphics::CColorDrawer& GetGraphics() override { return m_graphics; }

protected:
    IMouseTarget* GetMouseDelegate() override { return &m_mouse; }
    IKeyboardTarget* GetKeyboardDelegate() override { return &m_keyboard; }

private:
    Graphics::CColorDrawer m_graphics;
    CLoggingMouse m_mouse;
    CLoggingKeyboard m_keyboard;
};

}
