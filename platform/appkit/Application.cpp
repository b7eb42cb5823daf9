#include "platform/appkit/Application.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "platform/appkit/Control.h"
#include "platform/appkit/Cursor.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/OffscreenBackend.h"
#include "platform/appkit/Teardown.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/appkit/X11Backend.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/Fault.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

constexpr double kDoubleClickTime = 0.5;
constexpr int kClickDistance = 4;
constexpr double kLongWait = 3600;
constexpr double kHostCheckInterval = 0.05;

// After ordinary static objects, which may still have windows.
__attribute__((init_priority(103))) Ref<Application> application;

/// The main screen: `frame`.
class Screen final : public Object {
public:
    static constexpr const char* kClassName = "NSScreen";
    Rect GetFrame() const {
        const Quartz::IntRectangle screen = Application::Get().GetScreen();
        return Rect(0, 0, static_cast<float>(screen.width), static_cast<float>(screen.height));
    }
};

// clang-format off
const NativeClass<Screen> screenClass("NSObject", {Method<&Screen::GetFrame>("frame")}, {
    Method("mainScreen", +[](Object*, Selector) -> Object* { return Autorelease(Make<Screen>().Detach()); }),
    Method("screens", +[](Object*, Selector) -> Object* { return Autorelease(Array::Create({Make<Screen>()}).Detach()); }),
});

const NativeClass<Application> applicationClass("NSResponder", {
    Method<&Application::GetKeyWindow>("keyWindow"),
    Method<&Application::GetWindows>("windows"),
    Method<&Application::RunModal>("runModalForWindow:"),
    Method<&Application::StopModal>("stopModal"),
    Method<&Application::StopModalWithCode>("stopModalWithCode:"),
    Method<&Application::EndSheet>("endSheet:returnCode:"),
    Method<&Application::SendEvent>("sendEvent:"),
    Method<&Application::SendAction>("sendAction:to:from:"),
}, {
    Method("sharedApplication", +[](Object*, Selector) -> Object* { return &Application::Get(); }),
});
// clang-format on

}

bool LoadApplication() {
    Application::Get();
    return true;
}

Application& Application::Get() {
    if (!application)
        application = Make<Application>();
    return *application;
}

Application::Application() = default;

Application::~Application() {
    // They belong to the back end, which goes now.
    for (Window* window : m_windows)
        window->m_backendWindow = nullptr;
}

IBackend& Application::GetBackend() {
    if (!m_backend) {
        if (const char* const display = std::getenv("DISPLAY"); display && *display)
            m_backend = X11Backend::Open(display);
        m_lacksDisplay = !m_backend;
        if (m_lacksDisplay)
            m_backend = std::make_unique<OffscreenBackend>();
        RunLoop::GetCurrent().SetDescriptor(m_backend->GetDescriptor());
    }
    return *m_backend;
}

bool Application::IsAttended() {
    GetBackend();
    return !m_lacksDisplay && (!m_mayWait || m_mayWait());
}

void Application::SetBackend(std::unique_ptr<IBackend> backend) {
    std::vector<Ref<Window>> visible(m_order.rbegin(), m_order.rend());
    HideToolTip();
    for (const Ref<Window>& window : visible)
        window->OrderOut(nullptr);
    for (Window* window : m_windows)
        window->m_backendWindow = nullptr;
    m_hovered = nullptr;
    m_pressedWindow = nullptr;
    m_pressedButtons = 0;
    m_clickCount = 0;
    m_backend = std::move(backend);
    m_lacksDisplay = false;
    if (m_backend)
        RunLoop::GetCurrent().SetDescriptor(m_backend->GetDescriptor());
    for (const Ref<Window>& window : visible)
        window->OrderFront(nullptr);
}

// The loop.

bool Application::RunPass(ERunMode mode, double wait) {
    const Ref<Application> keep(this);
    AutoreleasePool pool;
    IBackend& backend = GetBackend();
    const auto handleInput = [&] {
        const std::optional<RawInput> input = mode || backend.HasMoreThanMoves() ? backend.GetInput() : std::nullopt;
        if (input)
            Handle(*input);
        return input.has_value();
    };
    bool found = Teardown::RunPending();
    const Teardown::Hold hold;
    CancelLostPresses();
    found = handleInput() || found;
    found = RunLoop::GetCurrent().RunPass(mode) || found;
    UpdateWindows();
    if (found || !(wait > 0))
        return found;

    // Sending out may have read in something, which would no longer wake us.
    if (handleInput() || (m_idleHandler && m_idleHandler()) || RunLoop::GetCurrent().RunPass(mode, wait)) {
        UpdateWindows();
        return true;
    }
    return false;
}

void Application::RunUntil(ERunMode mode, const std::function<bool()>& isDone) {
    constexpr int manyPasses = 1000000;
    const Teardown::Hold hold;
    const double wait = m_mayWait && !IsTimeManual() ? kHostCheckInterval : kLongWait;
    for (int passes = 0; !isDone() && IsAttended(); ++passes)
        if (const bool found = RunPass(mode, wait); IsTimeManual() && (!found || passes > manyPasses))
            ReportFault("Nobody ends a modal loop: a test must say beforehand what closes the window or menu");
}

void Application::RunDue() {
    // A host's own loop waits for us, and slow timers are always due again. But the host may save next, which takes all that the user
    // has done: so everything else has every other turn to itself, and ends this when it has come to its end.
    constexpr double turn = 0.1;
    bool withTimers = true;
    double end = GetTime() + turn;
    for (int i = 0; i < 1000 && RunPass(withTimers ? GetMode() : ERunMode{}); ++i)
        if (GetTime() >= end) {
            withTimers = !withTimers;
            end = GetTime() + turn;
        }
}

ERunMode Application::GetMode() const {
    return m_tracker ? kEventTrackingMode : m_modalRuns.empty() ? kDefaultMode : kModalPanelMode;
}

void Application::UpdateWindows() {
    const std::vector<Ref<Window>> windows(m_windows.begin(), m_windows.end());
    if (std::exchange(m_trackingChanged, false) && m_hovered && !m_pressedButtons) {
        const Ref<Window> hovered(m_hovered);
        hovered->Track(*MakePointerEvent(kMouseMoved, *hovered), true, false);
    }
    for (const Ref<Window>& window : windows)
        window->Display();
    for (const Ref<Window>& window : windows)
        PostNotification(kWindowDidUpdate, window);
    GetBackend().Flush();
}

// Modal runs.

int Application::RunModal(Object* object) {
    const Ref<Window> window(Cast<Window>(object));
    if (!window || !IsAttended())
        return kModalAborted;
    // An open menu would keep all input to itself, and can't return before this does.
    ITracker* const tracker = SetTracker(nullptr);
    const std::size_t index = m_modalRuns.size();
    m_modalRuns.push_back({window, kModalAborted, false});
    // Behind another window it would stop everything without a sign of why.
    const int level = window->GetLevel();
    const auto front = std::find_if(m_order.begin(), m_order.end(),
                                    [&](const Window* each) { return !window->Carries(each) && !each->m_transient; });
    const Ref<Window> covered(front == m_order.end() ? nullptr : *front);
    window->SetLevel(std::max(level, covered ? covered->GetShownLevel() : level));
    Send(window.Get(), "makeKeyAndOrderFront:"_sel, nullptr);
    if (covered && window->m_backendWindow && !window->m_parent)
        window->m_backendWindow->SetOwner(covered->GetBackendWindow());

    RunUntil(kModalPanelMode, [&] { return m_modalRuns[index].stopped; });
    window->SetLevel(level);
    const int code = m_modalRuns[index].code;
    m_modalRuns.resize(index);
    SetTracker(tracker);
    return code;
}

void Application::StopModalWithCode(int code) {
    for (auto run = m_modalRuns.rbegin(); run != m_modalRuns.rend(); ++run)
        if (!run->stopped) {
            run->stopped = true;
            run->code = code;
            break;
        }
}

void Application::EndSheet(Object* window, int code) {
    for (ModalRun& run : m_modalRuns)
        if (run.window == window && !run.stopped) {
            run.stopped = true;
            run.code = code;
        }
}

Window* Application::GetModalWindow() const {
    for (auto run = m_modalRuns.rbegin(); run != m_modalRuns.rend(); ++run)
        if (!run->stopped)
            return run->window;
    return nullptr;
}

bool Application::IsBlocked(const Window* window) const {
    const Window* const modal = GetModalWindow();
    return modal && window && !modal->IsAncestorOf(window);
}

// Windows.

void Application::AddWindow(Window& window) {
    static int lastNumber = 0;
    window.m_number = ++lastNumber;
    m_windows.push_back(&window);
}

void Application::RemoveWindow(Window& window) {
    if (m_keyWindow == &window)
        m_keyWindow = nullptr;
    if (m_hovered == &window)
        m_hovered = nullptr;
    EndSheet(&window, kModalAborted);
    std::erase(m_windows, &window);
    for (Window* each : m_windows)
        if (each->m_owner == &window)
            each->SetOwner(nullptr);
    if (std::erase(m_order, &window))
        OrderChanged();
}

void Application::SetKeyWindow(Window* window) {
    if (window == m_keyWindow)
        return;
    const Ref<Window> next(window);
    if (const Ref<Window> previous = std::exchange(m_keyWindow, nullptr))
        Send(previous.Get(), "resignKeyWindow"_sel);
    // Whoever was told may have made another one the key window.
    if (!next || m_keyWindow)
        return;
    m_keyWindow = next;
    // What is being typed in another window counts before this one does something else.
    for (const Ref<Window>& other : std::vector<Ref<Window>>(m_windows.begin(), m_windows.end()))
        if (other != next)
            Send(Ref<>(other->GetFirstResponder()).Get(), "commitEditing"_sel);
    if (next->m_backendWindow)
        next->m_backendWindow->TakeKeyboard();
    Send(next.Get(), "becomeKeyWindow"_sel);
    if (next->m_selectsKeyView && !next->m_firstResponder)
        next->SelectNextKeyView(nullptr, false);
}

Object* Application::GetKeyWindow() const {
    return m_keyWindow;
}

Object* Application::GetWindows() const {
    return Autorelease(Array::Create(std::vector<Ref<>>(m_windows.begin(), m_windows.end())).Detach());
}

Quartz::IntRectangle Application::GetScreen() {
    return GetBackend().GetScreen();
}

Point Application::GetMouseLocation() const {
    const int height = m_backend ? m_backend->GetScreen().height : 0;
    return {static_cast<float>(m_pointer.x), static_cast<float>(height - 1 - m_pointer.y)};
}

bool Application::IsAtLastPress() const {
    return std::abs(m_pointer.x - m_clickPosition.x) <= kClickDistance && std::abs(m_pointer.y - m_clickPosition.y) <= kClickDistance;
}

Window* Application::FindWindowAt(ScreenPoint position, const IBackendWindow* hint) const {
    Window* found = nullptr;
    for (Window* window : m_order) {
        const Quartz::IntRectangle frame = window->GetScreenFrame();
        const bool isThere = position.x >= frame.x && position.x < frame.x + frame.width && position.y >= frame.y &&
                             position.y < frame.y + frame.height;
        if (isThere && (!found || (hint && window->GetBackendWindow() == hint)))
            found = window;
    }
    return found;
}

// Events.

Application::ITracker* Application::SetTracker(ITracker* tracker) {
    ITracker* const previous = std::exchange(m_tracker, tracker);
    if (previous)
        previous->Cancel();
    return previous;
}

void Application::Handle(const RawInput& input) {
    const auto window = std::find_if(m_windows.begin(), m_windows.end(),
                                     [&](const Window* each) { return input.window && each->m_backendWindow.get() == input.window; });
    const Ref<Window> subject(window == m_windows.end() ? nullptr : *window);
    switch (input.type) {
    case EInput::PointerMoved:
    case EInput::ButtonPressed:
    case EInput::ButtonReleased:
    case EInput::Wheel:
    case EInput::PointerLeft: HandlePointer(input); break;
    case EInput::KeyPressed:
    case EInput::KeyReleased:
    case EInput::ModifiersChanged: HandleKey(input); break;
    case EInput::CloseRequested:
        if (subject && !IsBlocked(subject))
            Send(subject.Get(), "performClose:"_sel, nullptr);
        break;
    case EInput::WindowMoved:
        if (subject)
            subject->FollowBackendWindow();
        break;
    case EInput::WindowShown:
    case EInput::WindowHidden:
        if (subject)
            subject->ShowOnScreen(input.type == EInput::WindowShown);
        break;
    case EInput::WindowFocused:
        if (subject && !IsBlocked(subject))
            subject->MakeKey();
        break;
    case EInput::FocusLost:
        if (!subject || subject == m_keyWindow)
            SetKeyWindow(nullptr);
        break;
    case EInput::WindowExposed:
        if (subject)
            subject->PresentAll();
        break;
    }
}

void Application::HandlePointer(const RawInput& input) {
    const bool isPress = input.type == EInput::ButtonPressed;
    const bool isRelease = input.type == EInput::ButtonReleased;
    const unsigned button = 1u << std::clamp(input.button, 0, 31);
    if (m_pressedButtons & input.buttonsUp) {
        m_pressedButtons = 0;
        CancelLostPresses();
    }
    const unsigned pressedBefore = m_pressedButtons;
    m_pointer = input.position;
    m_modifiers = input.modifiers;
    if (isPress) {
        m_pressedButtons |= button;
        const double now = GetTime();
        const bool follows = input.button == m_clickButton && now - m_clickTime <= kDoubleClickTime && IsAtLastPress();
        m_clickCount = follows ? m_clickCount + 1 : 1;
        m_clickButton = input.button;
        m_clickTime = now;
        m_clickPosition = m_pointer;
    }
    if (isRelease)
        m_pressedButtons &= ~button;
    if (input.type != EInput::PointerMoved || m_pointer != m_restPosition)
        HideToolTip();

    Window* const under = input.type == EInput::PointerLeft ? nullptr : FindWindowAt(m_pointer, input.window);
    if (m_tracker) {
        m_pressedWindow = nullptr;
        m_tracker->OnInput(input);
        return;
    }
    if (isPress && !pressedBefore)
        m_pressedWindow = under;
    const bool isHeld = pressedBefore || isPress;
    const Ref<Window> target(isHeld ? m_pressedWindow.Get() : under);
    if (!m_pressedButtons)
        m_pressedWindow = nullptr;

    const auto makeEvent = [&](int type, Window* window) {
        RawInput content = input;
        // A drag belongs to the button that was pressed first.
        if (type == kLeftMouseDragged)
            content.button = 0;
        return Event::Create(type, window, window->ConvertScreenToBase(GetMouseLocation()), content,
                             isPress || isRelease ? m_clickCount : 0);
    };
    const auto track = [&](bool moved) {
        const Ref<Window> reached(under && !IsBlocked(under) ? under : nullptr);
        if (m_hovered && m_hovered != reached) {
            const Ref<Window> left(m_hovered);
            left->Track(*makeEvent(kMouseMoved, left), false, false);
        }
        m_hovered = reached;
        if (reached)
            reached->Track(*makeEvent(kMouseMoved, reached), true, moved);
    };

    if (input.type == EInput::PointerLeft) {
        track(false);
        return;
    }
    if (input.type == EInput::PointerMoved && !isHeld) {
        if (under && !IsBlocked(under))
            Cursor::Get(ECursorShape::Arrow)->Set();
        track(true);
        ExpectToolTip();
        return;
    }
    if (isPress && IsBlocked(target))
        Send(Ref<Window>(GetModalWindow()).Get(), "makeKeyAndOrderFront:"_sel, nullptr);
    if (!target || IsBlocked(target))
        return;

    constexpr int types[3][3] = {{kLeftMouseDown, kLeftMouseUp, kLeftMouseDragged},
                                 {kRightMouseDown, kRightMouseUp, kRightMouseDragged},
                                 {kOtherMouseDown, kOtherMouseUp, kOtherMouseDragged}};
    Ref<Event> event;
    if (input.type == EInput::Wheel) {
        event = makeEvent(kScrollWheel, under && !IsBlocked(under) ? under : target.Get());
    } else if (input.type == EInput::PointerMoved) {
        track(false);
        const int held = pressedBefore & 1 ? 0 : pressedBefore & 2 ? 1 : 2;
        RawInput content = input;
        content.button = held;
        event = Event::Create(types[held][2], target, target->ConvertScreenToBase(GetMouseLocation()), content, m_clickCount);
    } else {
        event = makeEvent(types[std::clamp(input.button, 0, 2)][isRelease], target);
    }
    Send(this, "sendEvent:"_sel, event);
    if (isRelease && !m_pressedButtons)
        m_trackingChanged = true;
}

Ref<Event> Application::MakePointerEvent(int type, Window& window) const {
    RawInput input;
    input.position = m_pointer;
    input.modifiers = m_modifiers;
    return Event::Create(type, &window, window.ConvertScreenToBase(GetMouseLocation()), input);
}

void Application::CancelLostPresses() {
    // Only when the loop that took the release has returned: the view's own handler may have started it.
    if (m_pressedButtons || m_tracker || (!m_modalRuns.empty() && m_modalRuns.back().stopped))
        return;
    for (const Ref<Window>& window : std::vector<Ref<Window>>(m_windows.begin(), m_windows.end()))
        if (window->AwaitsRelease() && !IsBlocked(window))
            Send(this, "sendEvent:"_sel, MakePointerEvent(kMouseCancelled, *window));
}

void Application::HandleKey(const RawInput& input) {
    const unsigned previous = std::exchange(m_modifiers, input.modifiers);
    HideToolTip();
    const Ref<Window> target(m_keyWindow && !IsBlocked(m_keyWindow) ? m_keyWindow : GetModalWindow());
    const bool isPress = input.type == EInput::KeyPressed;
    if (input.type == EInput::ModifiersChanged && input.modifiers == previous)
        return;
    const int type = input.type == EInput::ModifiersChanged ? kFlagsChanged : isPress ? kKeyDown : kKeyUp;
    const Ref<Event> event = Event::Create(type, target, target ? target->ConvertScreenToBase(GetMouseLocation()) : Point(), input);
    if (m_tracker) {
        m_tracker->OnKey(*event);
        return;
    }
    // A key that closed a window is let go in another one, which hasn't seen it pressed.
    if (isPress)
        m_keyPressWindow = target ? target->m_number : 0;
    else if (type == kKeyUp && target && m_keyPressWindow != target->m_number)
        return;
    Send(this, "sendEvent:"_sel, event);
}

void Application::SendEvent(Object* object) {
    const Ref<Event> event(Cast<Event>(object));
    const Ref<Window> window(event ? Cast<Window>(event->GetWindow()) : nullptr);
    if (!window)
        return;
    if (event->GetType() == kKeyDown) {
        if (Send<bool>(Ref<>(window->GetContentView()).Get(), "performKeyEquivalent:"_sel, event))
            return;
        const Ref<Cell> cell(Cast<Cell>(window->GetDefaultButtonCell()));
        if (cell && event->GetKey() == kReturn && !(event->GetModifiers() & (kShiftKey | kControlKey | kOptionKey | kCommandKey)) &&
            cell->IsEnabled() && Send<Object*>(cell->GetControlView(), "window"_sel) == window) {
            // What is being typed counts before the dialog goes.
            Send(window->GetFirstResponder(), "commitEditing"_sel);
            Send(cell.Get(), "performClick:"_sel, window);
            return;
        }
    }
    Send(window.Get(), "sendEvent:"_sel, event);
}

bool Application::SendAction(Selector action, Object* target, Object* sender) {
    if (!action)
        return false;
    Ref<> receiver(target);
    if (!target) {
        if (m_keyWindow)
            receiver = m_keyWindow->GetFirstResponder();
        while (receiver && !RespondsTo(receiver, action))
            receiver = Send<Object*>(receiver.Get(), "nextResponder"_sel);
        if (!receiver && RespondsTo(this, action))
            receiver = this;
    }
    if (!RespondsTo(receiver, action))
        return false;
    Send(receiver.Get(), action, sender);
    return true;
}

}
