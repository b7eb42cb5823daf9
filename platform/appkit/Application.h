#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/appkit/Backend.h"
#include "platform/appkit/Responder.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/RunLoop.h"

namespace AppKit {

/// How a modal run ended that was neither stopped with a code nor by a button.
enum EModalResult { kModalStopped = -1000, kModalAborted = -1001 };

/// All windows and the events that go to them; NSApplication, by the class message `sharedApplication`.
///
/// | message | |
/// |---|---|
/// | `NSWindow keyWindow`, `NSArray windows` | |
/// | `int runModalForWindow: window` | shows it and returns when the run is stopped; other windows get no input |
/// | `stopModal`, `stopModalWithCode: int`, `endSheet: window returnCode: int` | the last one only when that window is run |
/// | `sendEvent: event` | to the window that it belongs to |
/// | `bool sendAction:to:from:` (selector, object, object) | with no target, to the first of the first responder, the responders
/// behind it and the application that knows the message; whether somebody did |
class Application final : public Responder {
public:
    static constexpr const char* kClassName = "NSApplication";

    static Application& Get();

    Application();
    ~Application();

    /// Where windows appear: on the display that DISPLAY names or, without one, nowhere but in memory. Windows that exist move over.
    IBackend& GetBackend();
    void SetBackend(std::unique_ptr<IBackend> backend);
    /// Whether it makes sense to wait for a person: not without a display, and not when the host wants its thread back. Otherwise
    /// menus and modal runs end as if they were cancelled, open ones too.
    bool IsAttended();
    /// `mayWait` is asked many times a second while a menu or a modal run keeps the thread from the host's own loop.
    void SetHostCheck(bool (*mayWait)()) { m_mayWait = mayWait; }

    /// One pass of the event loop: input, timers, calls from other threads, then drawing. When there was nothing, waits up to that
    /// many seconds for something. Tells whether there was anything. Without a mode, timers wait, and so do mere moves of the mouse.
    bool RunPass(ERunMode mode, double wait = 0);
    /// Passes until `isDone`, or until nobody attends.
    void RunUntil(ERunMode mode, const std::function<bool()>& isDone);
    /// What the innermost loop is run for now.
    ERunMode GetMode() const;
    /// Runs what is due and returns: for hosts whose own loop has the thread.
    void RunDue();
    /// Called when a loop has nothing to do; answers whether it has found something.
    void SetIdleHandler(std::function<bool()> handler) { m_idleHandler = std::move(handler); }

    int RunModal(Object* window);
    void StopModal() { StopModalWithCode(kModalStopped); }
    void StopModalWithCode(int code);
    void EndSheet(Object* window, int code);
    Window* GetModalWindow() const;

    Object* GetKeyWindow() const;
    Window* GetKey() const { return m_keyWindow; }
    Object* GetWindows() const;
    void SendEvent(Object* event);
    bool SendAction(Selector action, Object* target, Object* sender);

    /// From the lower left corner of the screen, as events count pixels.
    Point GetMouseLocation() const;
    Quartz::IntRectangle GetScreen();
    /// Whether a button is held that was pressed somewhere else.
    bool IsDragging() const { return m_pressedButtons && !IsAtLastPress(); }

    /// Views lie differently under the pointer, which may stand still.
    void NoteLayoutChange() { m_trackingChanged = true; }

    /// The tip that is shown now; "" when there is none.
    std::string GetToolTipText() const;

    /// Visible windows, the front one first.
    const std::vector<Window*>& GetOrder() const { return m_order; }

    /// Takes all input of the mouse and keys while a menu is open.
    class ITracker {
    public:
        virtual ~ITracker() = default;
        /// `GetMouseLocation` tells where.
        virtual void OnInput(const RawInput& input) = 0;
        virtual void OnKey(Event& event) = 0;
        /// Something else has opened over it, and must return first.
        virtual void Cancel() = 0;
    };
    /// Cancels the one before and answers it, to be set again afterwards.
    ITracker* SetTracker(ITracker* tracker);

private:
    friend class Window;

    struct ModalRun {
        Window* window;
        int code;
        bool stopped;
    };

    void Handle(const RawInput& input);
    void HandlePointer(const RawInput& input);
    void HandleKey(const RawInput& input);
    void CancelLostPresses();
    bool IsAtLastPress() const;
    /// Where the pointer is now, with the modifiers that are held.
    Ref<Event> MakePointerEvent(int type, Window& window) const;
    void ExpectToolTip();
    void ShowToolTip();
    void HideToolTip();
    void UpdateWindows();

    // Called by windows.
    void AddWindow(Window& window);
    void RemoveWindow(Window& window);
    /// In front of all others of its level, or next to `other`.
    void PutInOrder(Window& window, Window* other = nullptr, int order = 1);
    void TakeOutOfOrder(Window& window);
    void OrderChanged();
    void SetKeyWindow(Window* window);
    /// Whether an open modal window keeps input from it.
    bool IsBlocked(const Window* window) const;
    /// `hint`: the window that the system names, which knows better than we do what it has raised.
    Window* FindWindowAt(ScreenPoint position, const IBackendWindow* hint) const;

    std::unique_ptr<IBackend> m_backend;
    bool m_lacksDisplay = false;
    bool (*m_mayWait)() = nullptr;
    std::vector<Window*> m_windows;
    std::vector<Window*> m_order;
    Window* m_keyWindow = nullptr;
    std::vector<ModalRun> m_modalRuns;
    ITracker* m_tracker = nullptr;
    std::function<bool()> m_idleHandler;

    ScreenPoint m_pointer;
    Window* m_hovered = nullptr;
    bool m_trackingChanged = false;
    /// The window that got a press still has the pointer.
    Ref<Window> m_pressedWindow;
    unsigned m_pressedButtons = 0;
    int m_clickCount = 0;
    int m_clickButton = 0;
    double m_clickTime = 0;
    ScreenPoint m_clickPosition;
    unsigned m_modifiers = 0;

    int m_keyPressWindow = 0; ///< the number of the window that saw the last key pressed

    Ref<Window> m_toolTip;
    Ref<Timer> m_toolTipTimer;
    ScreenPoint m_restPosition;
};

/// Makes windows, views and the like usable; any number of times.
bool LoadApplication();

}
