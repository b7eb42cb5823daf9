#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/appkit/Forward.h"
#include "platform/quartz/Region.h"

namespace AppKit {

/// What a person did at the machine, or the window system on its own.
enum class EInput {
    PointerMoved,
    ButtonPressed,
    ButtonReleased,
    Wheel,
    KeyPressed,
    KeyReleased,
    ModifiersChanged,
    PointerLeft, ///< the pointer isn't over any of our windows
    CloseRequested,
    WindowMoved,   ///< to the place that the window has now
    WindowFocused, ///< the system gave the window the keyboard
    FocusLost,     ///< the window no longer has the keyboard
    WindowExposed, ///< all of it must be presented again
    WindowShown,   ///< this one and the next only for windows of others that were adopted
    WindowHidden,
};

/// Bits of `RawInput::modifiers`, as events carry them.
enum EModifiers : unsigned {
    kShiftKey = 1 << 17,
    kControlKey = 1 << 18,
    kOptionKey = 1 << 19,
    kCommandKey = 1 << 20,
    kFunctionKey = 1 << 23, ///< the key types no character
};

struct ScreenPoint {
    int x = 0;
    int y = 0;
    constexpr bool operator==(const ScreenPoint&) const = default;
};

/// Places are pixels of the main screen, counted from its top left corner.
struct RawInput {
    EInput type = EInput::PointerMoved;
    IBackendWindow* window = nullptr; ///< to which it happened or came, where the system tells
    ScreenPoint position;
    int button = 0;  ///< 0 left, 1 right, 2 and more others
    float wheel = 0; ///< lines, positive away from the person
    unsigned modifiers = 0;
    /// Buttons that were surely up just before, a bit for each. One that we believe to be held was let go where we didn't see it.
    unsigned buttonsUp = 0;
    /// The key as the system knows it, to hand it on to a window of somebody else.
    unsigned systemKey = 0;
    unsigned systemState = 0;
    std::string characters;                  ///< UTF-8; private characters from U+F700 for arrows and the like
    std::string charactersIgnoringModifiers; ///< the same without Control, Option and Command
};

enum class ECursorShape { Arrow, PointingHand, Crosshair, ResizeUp, ResizeLeftRight, ResizeUpDown, NotAllowed, IBeam, OpenHand };

/// What a window is on the screen. It has no decorations: the layer draws them.
class IBackendWindow {
public:
    virtual ~IBackendWindow() = default;
    virtual void Place(const Quartz::IntRectangle& frame) = 0;
    virtual Quartz::IntRectangle GetFrame() const = 0;
    /// It stays above the other window, and inside it when that is somebody else's; null for none.
    virtual void SetOwner(IBackendWindow* owner) = 0;
    /// It lies inside the other window and goes with it, until it gets another owner.
    virtual void Embed(IBackendWindow& container) = 0;
    virtual void Show(bool visible) = 0;
    virtual void SetTitle(const std::string& title) = 0;
    virtual void SetAlpha(float alpha) = 0;
    /// Asks the system to send key strokes here.
    virtual void TakeKeyboard() = 0;
    /// Until it is hidden, we get what the pointer and the keys do anywhere on the screen: a menu closes by a press beside it.
    virtual void TakeAllInput() = 0;
    /// Brings a part of the window's picture to the screen.
    virtual void Present(Quartz::Context& picture, const Quartz::Region& changed) = 0;
    /// The system's number of the window, 0 when it has none.
    virtual unsigned long GetNumber() const = 0;
    /// Of a window of somebody else: the number of the window that it belongs to, 0 when there is none.
    virtual unsigned long GetOwnerNumber() const = 0;
    /// Hands a key on to a window of somebody else.
    virtual void SendKey(const RawInput& input) = 0;
};

struct WindowOptions {
    Quartz::IntRectangle frame;
    /// Menus and tips: nothing of the system's window management applies to them.
    bool isTransient = false;
};

/// Where windows appear and input comes from. One is in use at a time.
class IBackend {
public:
    virtual ~IBackend() = default;
    virtual std::unique_ptr<IBackendWindow> CreateWindow(const WindowOptions& options) = 0;
    /// A window of somebody else, by the system's number. It is neither drawn nor moved nor closed, but its moves are told.
    /// None when there is no such window, or the back end has no others.
    virtual std::unique_ptr<IBackendWindow> AdoptWindow(unsigned long number) = 0;
    /// The next input that is there; it doesn't wait.
    virtual std::optional<RawInput> GetInput() = 0;
    /// Whether something waits there that isn't a mere move of the pointer.
    virtual bool HasMoreThanMoves() = 0;
    /// Readable when input has come in; -1 when the application needn't wait for any.
    virtual int GetDescriptor() const = 0;
    virtual Quartz::IntRectangle GetScreen() const = 0;
    /// Whether a mouse button is held at this moment, over whatever window.
    virtual bool IsButtonDown() const = 0;
    virtual void SetCursor(ECursorShape shape) = 0;
    /// Visible windows from the front to the back.
    virtual void SetOrder(const std::vector<IBackendWindow*>& windows) = 0;
    /// Sends out what is still kept back.
    virtual void Flush() = 0;
    /// The same, and waits until the system has done it.
    virtual void Synchronize() = 0;

    /// Texts and data that programs exchange, by the name of their type.
    using Clipboard = std::vector<std::pair<std::string, std::string>>;
    /// False when the clipboard is the layer's own only: then it keeps the data itself.
    virtual bool SetClipboard(const Clipboard& content) = 0;
    /// What another program has put there since our last `SetClipboard`; none when nobody did.
    virtual std::optional<Clipboard> GetClipboard() = 0;
};

}
