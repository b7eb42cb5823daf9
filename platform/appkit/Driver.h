#pragma once

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "platform/appkit/Application.h"
#include "platform/appkit/OffscreenBackend.h"

namespace AppKit {

/// Uses windows as a person would, for tests. While it exists, windows are off the screen, time goes on only when a loop waits, and
/// mistakes stop the program.
///
/// Each action has been answered, and everything is drawn, when it returns. Where an action opens a menu, an alert or another modal
/// window, it returns when that is closed again: say beforehand, with `Then`, what a person does in the meantime.
class Driver {
public:
    explicit Driver(int screenWidth = 1280, int screenHeight = 800);
    ~Driver();
    Driver(const Driver&) = delete;
    Driver& operator=(const Driver&) = delete;

    // Places are pixels, from the top left corner of the view, of the window (with its title bar) or, with null, of the screen.

    void MoveTo(Object* where, int x, int y);
    void Press(int button = 0);
    void Release(int button = 0);
    void Click(Object* where, int x, int y, int button = 0);
    /// In the middle.
    void Click(Object* view);
    void DoubleClick(Object* where, int x, int y);
    /// Presses, moves there in two steps and lets go.
    void Drag(Object* where, int fromX, int fromY, int toX, int toY, int button = 0);
    void Wheel(float lines);
    /// Shift, Control, Option and Command (EModifiers) for what follows.
    void Hold(unsigned modifiers);
    /// One key stroke: a character, or one of EFunctionKeys.
    void Type(char32_t key);
    void Type(const char* text);

    /// Does this when a modal loop has nothing left to do; one after the other.
    void Then(std::function<void()> action);
    /// Passes of the event loop until nothing happens any more. Timers that are not yet due don't count.
    void RunUntilIdle();
    /// Lets time go by, with all timers that become due.
    void Wait(double seconds);

    /// Chooses an item of the menu that opens next; a "/" leads into a submenu. "" closes the menu without a choice.
    void ChooseFromMenu(const std::string& path);
    /// Clicks the button with this title in the alert that opens next.
    void AnswerAlert(const std::string& button);
    /// What the file panel that opens next answers; "" cancels it.
    void ChooseFile(const std::string& path);
    /// What menus, alerts and file panels have shown so far, one line each.
    std::vector<std::string>& GetShown() { return m_shown; }

    /// 0xaarrggbb of a pixel, counted from the top left corner of the view or window.
    unsigned GetPixel(Object* where, int x, int y);
    /// The window with everything that is in it.
    bool Capture(Object* window, const std::string& pngPath);

    OffscreenBackend& GetBackend() { return *m_backend; }

private:
    ScreenPoint Locate(Object* where, int x, int y);
    void Post(EInput type, int button = 0, float wheel = 0);
    void PostKey(EInput type, char32_t key);

    OffscreenBackend* m_backend;
    ScreenPoint m_pointer;
    unsigned m_modifiers = 0;
    std::deque<std::function<void()>> m_actions;
    std::vector<std::string> m_shown;
};

}
