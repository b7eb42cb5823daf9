#include "platform/appkit/X11Backend.h"

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/cursorfont.h>
#include <X11/keysym.h>
#include <poll.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <map>
#include <utility>

#include "platform/appkit/Event.h"
#include "platform/appkit/Pasteboard.h"
#include "platform/quartz/Context.h"

// After all others, since it defines `min` and `max`.
#include <X11/Xlibint.h>
#undef min
#undef max

namespace AppKit {

namespace {

using XWindow = ::Window;
using XCursor = ::Cursor;

/// Errors on our connection come from windows that others have closed meanwhile. Xlib would end the host's process for them. They are
/// dropped before they reach its error handler: there is only one for the process, and plug-ins come and go in any order.
void IgnoreErrors(Display* display) {
    for (int code = BadRequest; code <= BadImplementation; ++code)
        XESetWireToError(display, code, [](Display*, XErrorEvent*, xError*) { return False; });
}

/// The window that a window manager knows, of those that this one lies in: a host may have an editor deep within its own window.
XWindow FindManagedWindow(Display* display, XWindow window, Atom state) {
    for (XWindow each = window; each != None;) {
        Atom type = None;
        int format = 0;
        unsigned long count = 0, remaining = 0;
        unsigned char* content = nullptr;
        XGetWindowProperty(display, each, state, 0, 0, False, AnyPropertyType, &type, &format, &count, &remaining, &content);
        XFree(content);
        if (type != None)
            return each;
        XWindow root = None, *children = nullptr;
        unsigned childCount = 0;
        if (!XQueryTree(display, each, &root, &each, &children, &childCount))
            break;
        XFree(children);
    }
    return window;
}

class Connection;

class XBackendWindow final : public IBackendWindow {
public:
    XBackendWindow(Connection& connection, const WindowOptions& options);
    /// A window of somebody else.
    XBackendWindow(Connection& connection, XWindow window, const XWindowAttributes& attributes);
    ~XBackendWindow() override;

    void Place(const Quartz::IntRectangle& frame) override;
    Quartz::IntRectangle GetFrame() const override { return m_frame; }
    void SetOwner(IBackendWindow* owner) override;
    void Embed(IBackendWindow& container) override { SetContainer(container.GetNumber()); }
    void Show(bool visible) override;
    void SetTitle(const std::string& title) override;
    void SetAlpha(float alpha) override;
    void TakeKeyboard() override;
    void TakeAllInput() override;
    void Present(Quartz::Context& picture, const Quartz::Region& changed) override;
    unsigned long GetNumber() const override { return m_window; }
    unsigned long GetOwnerNumber() const override;
    void SendKey(const RawInput& input) override;
    /// Asks where it is on the screen; whether that is news.
    bool UpdateFrame(int width, int height);
    /// Tells a window manager that place and size are ours to choose.
    void SetSizeHints();
    void SetContainer(XWindow container);
    ScreenPoint GetPlaceInContainer() const;

    Connection& m_connection;
    XWindow m_window;
    bool m_isForeign = false;
    XWindow m_container = None; ///< the window that it lies in
    XIC m_inputContext = nullptr;
    Quartz::IntRectangle m_frame;
    unsigned long m_placedBy = 0; ///< the request that placed it last
    bool m_isMapped = false;
};

class Connection final : public IBackend {
public:
    explicit Connection(Display* display);
    ~Connection() override;

    std::unique_ptr<IBackendWindow> CreateWindow(const WindowOptions& options) override;
    std::unique_ptr<IBackendWindow> AdoptWindow(unsigned long number) override;
    std::optional<RawInput> GetInput() override;
    bool HasMoreThanMoves() override;
    int GetDescriptor() const override { return ConnectionNumber(m_display); }
    Quartz::IntRectangle GetScreen() const override;
    bool IsButtonDown() const override;
    void SetCursor(ECursorShape shape) override;
    void SetOrder(const std::vector<IBackendWindow*>& windows) override;
    void Flush() override;
    void Synchronize() override { XSync(m_display, False); }
    bool SetClipboard(const Clipboard& content) override;
    std::optional<Clipboard> GetClipboard() override;

    Atom GetAtom(const char* name);
    XWindow GetRoot() const { return DefaultRootWindow(m_display); }

    Display* const m_display;
    XIM m_inputMethod = nullptr;
    XCursor m_cursor = None;
    std::map<XWindow, XBackendWindow*> m_windows;
    std::vector<IBackendWindow*> m_order;

    XWindow m_focus = None;         ///< has the keyboard, by the last news
    XWindow m_wantsKeyboard = None; ///< gets it when it appears
    unsigned long m_focusedBy = 0;  ///< the request that gave it away last

private:
    void ResumePointer(const XButtonEvent& event);
    bool Translate(XEvent& event, RawInput& input);
    bool TranslateKey(XBackendWindow& window, XKeyEvent& event, RawInput& input);
    void AnswerSelection(const XSelectionRequestEvent& request);
    std::optional<std::string> FetchText();

    std::map<std::string, Atom> m_atoms;
    std::map<ECursorShape, XCursor> m_cursors;
    XCursor m_wantedCursor = None;
    XWindow m_clipboardWindow;
    Clipboard m_clipboard;
    XWindow m_foreignOwner = None;
    std::string m_foreignContent;
    bool m_foreignAnswers = true;
    std::chrono::steady_clock::time_point m_foreignAsked;
};

unsigned TranslateModifiers(unsigned state) {
    return (state & ShiftMask ? kShiftKey : 0u) | (state & ControlMask ? kControlKey : 0u) | (state & Mod1Mask ? kOptionKey : 0u) |
           (state & Mod4Mask ? kCommandKey : 0u);
}

int TranslateButton(unsigned button) {
    return button == Button1 ? 0 : button == Button3 ? 1 : button == Button2 ? 2 : static_cast<int>(button) - 5;
}

/// 0 for the buttons that the state of an event says nothing about.
unsigned GetButtonMask(unsigned button) {
    return button >= Button1 && button <= Button3 ? Button1Mask << (button - Button1) : 0;
}

/// What motions, crossings and buttons have in common.
template <class PointerEvent>
void TranslatePointer(const PointerEvent& event, RawInput& input) {
    input.position = {event.x_root, event.y_root};
    input.modifiers = TranslateModifiers(event.state);
    // What programs send may leave them out.
    if (!event.send_event)
        for (const unsigned button : {Button1, Button2, Button3})
            input.buttonsUp |= event.state & GetButtonMask(button) ? 0u : 1u << TranslateButton(button);
}

/// What a key without a printed character stands for, and 0 for all others.
char32_t TranslateFunctionKey(KeySym key) {
    if (key >= XK_F1 && key <= XK_F35)
        return static_cast<char32_t>(kF1 + (key - XK_F1));
    switch (key) {
    case XK_Return:
    case XK_KP_Enter: return kReturn;
    case XK_Tab:
    case XK_ISO_Left_Tab: return kTab;
    case XK_Escape: return kEscape;
    case XK_BackSpace: return kBackspace;
    case XK_Delete:
    case XK_KP_Delete: return kDeleteForward;
    case XK_Up:
    case XK_KP_Up: return kUpArrow;
    case XK_Down:
    case XK_KP_Down: return kDownArrow;
    case XK_Left:
    case XK_KP_Left: return kLeftArrow;
    case XK_Right:
    case XK_KP_Right: return kRightArrow;
    case XK_Home:
    case XK_KP_Home: return kHome;
    case XK_End:
    case XK_KP_End: return kEnd;
    case XK_Page_Up:
    case XK_KP_Page_Up: return kPageUp;
    case XK_Page_Down:
    case XK_KP_Page_Down: return kPageDown;
    case XK_Insert:
    case XK_KP_Insert: return kInsert;
    case XK_Menu: return kMenuKey;
    case XK_Help: return kHelp;
    default: return 0;
    }
}

/// Latin letters have their character's number, newer keys say it after a prefix.
std::string GetKeyText(KeySym key) {
    const char32_t character = key >= 0x20 && key < 0x100         ? static_cast<char32_t>(key)
                               : (key & 0xff000000) == 0x01000000 ? key & 0xffffff
                                                                  : 0;
    return character ? EncodeCharacter(character) : "";
}

unsigned TranslateModifierKey(KeySym key) {
    switch (key) {
    case XK_Shift_L:
    case XK_Shift_R: return kShiftKey;
    case XK_Control_L:
    case XK_Control_R: return kControlKey;
    case XK_Alt_L:
    case XK_Alt_R:
    case XK_Meta_L:
    case XK_Meta_R: return kOptionKey;
    case XK_Super_L:
    case XK_Super_R: return kCommandKey;
    default: return 0;
    }
}

// Windows.

XBackendWindow::XBackendWindow(Connection& connection, const WindowOptions& options)
    : m_connection(connection), m_frame(options.frame) {
    Display* const display = connection.m_display;
    XSetWindowAttributes attributes{};
    attributes.override_redirect = options.isTransient;
    attributes.bit_gravity = NorthWestGravity;
    attributes.event_mask = ExposureMask | StructureNotifyMask | FocusChangeMask | KeyPressMask | KeyReleaseMask | ButtonPressMask |
                            ButtonReleaseMask | PointerMotionMask | EnterWindowMask | LeaveWindowMask;
    m_window = XCreateWindow(display, connection.GetRoot(), m_frame.x, m_frame.y, m_frame.width, m_frame.height, 0, CopyFromParent,
                             InputOutput, CopyFromParent, CWOverrideRedirect | CWBitGravity | CWEventMask, &attributes);
    connection.m_windows[m_window] = this;
    if (connection.m_cursor)
        XDefineCursor(display, m_window, connection.m_cursor);

    // Only the flag for decorations, and none of them.
    const long decorations[5] = {2, 0, 0, 0, 0};
    const Atom hints = connection.GetAtom("_MOTIF_WM_HINTS");
    XChangeProperty(display, m_window, hints, hints, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(decorations), 5);
    Atom protocols[] = {connection.GetAtom("WM_DELETE_WINDOW")};
    XSetWMProtocols(display, m_window, protocols, 1);
    SetSizeHints();
    if (connection.m_inputMethod)
        m_inputContext = XCreateIC(connection.m_inputMethod, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow,
                                   m_window, nullptr);
}

XBackendWindow::XBackendWindow(Connection& connection, XWindow window, const XWindowAttributes& attributes)
    : m_connection(connection), m_window(window), m_isForeign(true), m_isMapped(attributes.map_state != IsUnmapped) {
    connection.m_windows[window] = this;
    XSelectInput(connection.m_display, window, StructureNotifyMask);
    UpdateFrame(attributes.width, attributes.height);
}

XBackendWindow::~XBackendWindow() {
    if (m_inputContext)
        XDestroyIC(m_inputContext);
    m_connection.m_windows.erase(m_window);
    std::erase(m_connection.m_order, this);
    if (m_isForeign)
        XSelectInput(m_connection.m_display, m_window, NoEventMask);
    else
        XDestroyWindow(m_connection.m_display, m_window);
    XFlush(m_connection.m_display);
}

bool XBackendWindow::UpdateFrame(int width, int height) {
    Quartz::IntRectangle frame{0, 0, width, height};
    XWindow child;
    if (!XTranslateCoordinates(m_connection.m_display, m_window, m_connection.GetRoot(), 0, 0, &frame.x, &frame.y, &child) ||
        frame == m_frame)
        return false;
    m_frame = frame;
    return true;
}

void XBackendWindow::SetSizeHints() {
    XSizeHints hints{};
    hints.flags = USPosition | USSize | PMinSize | PMaxSize;
    hints.min_width = hints.max_width = m_frame.width;
    hints.min_height = hints.max_height = m_frame.height;
    XSetWMNormalHints(m_connection.m_display, m_window, &hints);
}

void XBackendWindow::SetOwner(IBackendWindow* owner) {
    Display* const display = m_connection.m_display;
    // A window manager would treat an editor as a window of its own: give it a frame, place it, put others between it and its host.
    const XWindow container = owner && static_cast<XBackendWindow*>(owner)->m_isForeign ? owner->GetNumber() : None;
    SetContainer(container);
    // Of a window within another's, a window manager knows only that one.
    const XWindow around = owner ? static_cast<XBackendWindow*>(owner)->m_container : None;
    if (owner && !container)
        XSetTransientForHint(display, m_window,
                             around ? FindManagedWindow(display, around, m_connection.GetAtom("WM_STATE")) : owner->GetNumber());
    else
        XDeleteProperty(display, m_window, XA_WM_TRANSIENT_FOR);
}

void XBackendWindow::SetContainer(XWindow container) {
    if (std::exchange(m_container, container) == container)
        return;
    const ScreenPoint place = GetPlaceInContainer();
    m_placedBy = NextRequest(m_connection.m_display);
    XReparentWindow(m_connection.m_display, m_window, container ? container : m_connection.GetRoot(), place.x, place.y);
}

ScreenPoint XBackendWindow::GetPlaceInContainer() const {
    const auto container = m_connection.m_windows.find(m_container);
    const Quartz::IntRectangle around = container == m_connection.m_windows.end() ? Quartz::IntRectangle()
                                                                                  : container->second->m_frame;
    return {m_frame.x - around.x, m_frame.y - around.y};
}

unsigned long XBackendWindow::GetOwnerNumber() const {
    XWindow owner = None;
    return XGetTransientForHint(m_connection.m_display, m_window, &owner) && owner != m_connection.GetRoot() ? owner : None;
}

void XBackendWindow::SendKey(const RawInput& input) {
    XEvent event{};
    event.xkey.type = input.type == EInput::KeyPressed ? KeyPress : KeyRelease;
    event.xkey.display = m_connection.m_display;
    event.xkey.window = m_window;
    event.xkey.root = m_connection.GetRoot();
    event.xkey.same_screen = True;
    event.xkey.x_root = input.position.x;
    event.xkey.y_root = input.position.y;
    event.xkey.keycode = input.systemKey;
    event.xkey.state = input.systemState;
    XSendEvent(m_connection.m_display, m_window, True, event.xkey.type == KeyPress ? KeyPressMask : KeyReleaseMask, &event);
}

void XBackendWindow::Place(const Quartz::IntRectangle& frame) {
    if (frame == m_frame || m_isForeign)
        return;
    const bool resized = frame.width != m_frame.width || frame.height != m_frame.height;
    m_frame = frame;
    if (resized)
        SetSizeHints();
    m_placedBy = NextRequest(m_connection.m_display);
    const ScreenPoint place = GetPlaceInContainer();
    XMoveResizeWindow(m_connection.m_display, m_window, place.x, place.y, frame.width, frame.height);
}

void XBackendWindow::Show(bool visible) {
    if (m_isForeign)
        return;
    if (visible) {
        XMapWindow(m_connection.m_display, m_window);
    } else {
        m_isMapped = false;
        if (m_connection.m_wantsKeyboard == m_window)
            m_connection.m_wantsKeyboard = None;
        XWithdrawWindow(m_connection.m_display, m_window, DefaultScreen(m_connection.m_display));
    }
}

void XBackendWindow::SetTitle(const std::string& title) {
    const auto* const text = reinterpret_cast<const unsigned char*>(title.c_str());
    const int length = static_cast<int>(title.size());
    const Atom utf8 = m_connection.GetAtom("UTF8_STRING");
    XChangeProperty(m_connection.m_display, m_window, m_connection.GetAtom("_NET_WM_NAME"), utf8, 8, PropModeReplace, text, length);
    XChangeProperty(m_connection.m_display, m_window, XA_WM_NAME, utf8, 8, PropModeReplace, text, length);
}

void XBackendWindow::SetAlpha(float alpha) {
    const Atom property = m_connection.GetAtom("_NET_WM_WINDOW_OPACITY");
    const unsigned long opacity = static_cast<unsigned long>(alpha * 4294967295.0);
    if (alpha < 1)
        XChangeProperty(m_connection.m_display, m_window, property, XA_CARDINAL, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(&opacity), 1);
    else
        XDeleteProperty(m_connection.m_display, m_window, property);
}

void XBackendWindow::TakeKeyboard() {
    // The server refuses it for windows that aren't there yet.
    m_connection.m_wantsKeyboard = m_isMapped ? None : m_window;
    // Asking for what it was just given would fetch it back from wherever it has gone since.
    if (!m_isMapped || m_connection.m_focus == m_window)
        return;
    m_connection.m_focus = None;
    m_connection.m_focusedBy = NextRequest(m_connection.m_display);
    XSetInputFocus(m_connection.m_display, m_window, RevertToParent, CurrentTime);
}

void XBackendWindow::TakeAllInput() {
    // Both end when the window is hidden. Where another program has them already, a press in one of our windows still does it.
    XGrabPointer(m_connection.m_display, m_window, True, ButtonPressMask | ButtonReleaseMask | PointerMotionMask, GrabModeSync,
                 GrabModeAsync, None, None, CurrentTime);
    XAllowEvents(m_connection.m_display, SyncPointer, CurrentTime);
    XGrabKeyboard(m_connection.m_display, m_window, False, GrabModeAsync, GrabModeAsync, CurrentTime);
}

void XBackendWindow::Present(Quartz::Context& picture, const Quartz::Region& changed) {
    if (m_isForeign)
        return;
    Display* const display = m_connection.m_display;
    const int screen = DefaultScreen(display);
    XImage* const image = XCreateImage(display, DefaultVisual(display, screen), DefaultDepth(display, screen), ZPixmap, 0,
                                       static_cast<char*>(picture.GetPixels()), picture.GetWidth(), picture.GetHeight(), 32,
                                       static_cast<int>(picture.GetBytesPerRow()));
    if (!image)
        return;
    const GC context = DefaultGC(display, screen);
    for (const Quartz::IntRectangle& piece : changed.GetRectangles())
        XPutImage(display, m_window, context, image, piece.x, piece.y, piece.x, piece.y, piece.width, piece.height);
    // The pixels are the picture's.
    image->data = nullptr;
    XDestroyImage(image);
}

// The connection.

Connection::Connection(Display* display) : m_display(display) {
    IgnoreErrors(display);
    m_inputMethod = XOpenIM(display, nullptr, nullptr, nullptr);
    // Keys that repeat are then let go only once.
    XkbSetDetectableAutoRepeat(display, True, nullptr);
    m_clipboardWindow = XCreateSimpleWindow(display, GetRoot(), -10, -10, 1, 1, 0, 0, 0);
}

Connection::~Connection() {
    if (m_inputMethod)
        XCloseIM(m_inputMethod);
    XCloseDisplay(m_display);
}

Atom Connection::GetAtom(const char* name) {
    Atom& atom = m_atoms[name];
    if (!atom)
        atom = XInternAtom(m_display, name, False);
    return atom;
}

std::unique_ptr<IBackendWindow> Connection::CreateWindow(const WindowOptions& options) {
    return std::make_unique<XBackendWindow>(*this, options);
}

std::unique_ptr<IBackendWindow> Connection::AdoptWindow(unsigned long number) {
    XWindowAttributes attributes;
    if (!number || m_windows.count(number) || !XGetWindowAttributes(m_display, number, &attributes))
        return nullptr;
    return std::make_unique<XBackendWindow>(*this, number, attributes);
}

Quartz::IntRectangle Connection::GetScreen() const {
    const int screen = DefaultScreen(m_display);
    return {0, 0, DisplayWidth(m_display, screen), DisplayHeight(m_display, screen)};
}

bool Connection::IsButtonDown() const {
    XWindow root, child;
    int rootX, rootY, x, y;
    unsigned state = 0;
    XQueryPointer(m_display, GetRoot(), &root, &child, &rootX, &rootY, &x, &y, &state);
    return state & (Button1Mask | Button2Mask | Button3Mask);
}

void Connection::SetCursor(ECursorShape shape) {
    constexpr unsigned shapes[] = {XC_left_ptr,          XC_hand2,    XC_crosshair, XC_sb_up_arrow, XC_sb_h_double_arrow,
                                   XC_sb_v_double_arrow, XC_X_cursor, XC_xterm,     XC_hand1};
    XCursor& cursor = m_cursors[shape];
    if (!cursor)
        cursor = XCreateFontCursor(m_display, shapes[static_cast<int>(shape)]);
    m_wantedCursor = cursor;
}

void Connection::Flush() {
    // Only now, since every move sets the arrow before a view sets its own.
    if (std::exchange(m_cursor, m_wantedCursor) != m_wantedCursor)
        for (const auto& [number, window] : m_windows)
            if (!window->m_isForeign)
                XDefineCursor(m_display, number, m_cursor);
    XFlush(m_display);
}

void Connection::SetOrder(const std::vector<IBackendWindow*>& windows) {
    // Raising puts a window in front of other programs' too, so only those that have changed their place are.
    std::vector<IBackendWindow*> before;
    for (IBackendWindow* window : m_order)
        if (std::find(windows.begin(), windows.end(), window) != windows.end())
            before.push_back(window);
    std::size_t same = 0;
    while (same < windows.size() && same < before.size() && windows[windows.size() - 1 - same] == before[before.size() - 1 - same])
        ++same;
    for (std::size_t i = windows.size() - same; i > 0; --i)
        XRaiseWindow(m_display, windows[i - 1]->GetNumber());
    m_order = windows;
}

std::optional<RawInput> Connection::GetInput() {
    while (XPending(m_display)) {
        XEvent event;
        XNextEvent(m_display, &event);
        RawInput input;
        if ((event.type == ButtonPress || event.type == ButtonRelease) && !event.xany.send_event)
            ResumePointer(event.xbutton);
        if (!XFilterEvent(&event, None) && Translate(event, input))
            return input;
    }
    return std::nullopt;
}

bool Connection::HasMoreThanMoves() {
    const auto look = [](Display*, XEvent* event, XPointer found) -> Bool {
        *reinterpret_cast<bool*>(found) |= event->type != MotionNotify;
        return False;
    };
    XEvent none;
    bool found = false;
    XCheckIfEvent(m_display, &none, look, reinterpret_cast<XPointer>(&found));
    return found;
}

/// While we have all input, the pointer halts at each button until we say whose it is. A press beside our windows closes the menu,
/// and then goes to what it was meant for, such as the close box of the host's window.
void Connection::ResumePointer(const XButtonEvent& event) {
    const auto found = m_windows.find(event.window);
    const bool isBeside = found != m_windows.end() && (event.x < 0 || event.y < 0 || event.x >= found->second->m_frame.width ||
                                                       event.y >= found->second->m_frame.height);
    const bool passesOn = event.type == ButtonPress && GetButtonMask(event.button) && isBeside;
    XAllowEvents(m_display, passesOn ? ReplayPointer : SyncPointer, CurrentTime);
    XFlush(m_display);
}

bool Connection::Translate(XEvent& event, RawInput& input) {
    if (event.type == MappingNotify)
        XRefreshKeyboardMapping(&event.xmapping);
    if (event.type == SelectionRequest)
        AnswerSelection(event.xselectionrequest);
    const auto found = m_windows.find(event.xany.window);
    if (found == m_windows.end())
        return false;
    XBackendWindow& window = *found->second;
    input.window = &window;

    switch (event.type) {
    case Expose: input.type = EInput::WindowExposed; return event.xexpose.count == 0;
    case MapNotify:
        window.m_isMapped = true;
        if (m_wantsKeyboard == window.m_window)
            window.TakeKeyboard();
        input.type = EInput::WindowShown;
        return window.m_isForeign;
    case UnmapNotify: input.type = EInput::WindowHidden; return window.m_isForeign;
    case ConfigureNotify:
        input.type = EInput::WindowMoved;
        if (window.m_isForeign)
            return window.UpdateFrame(event.xconfigure.width, event.xconfigure.height);
        // Older news than our own last word would throw the window back. Its size is ours alone, and so is its place in a container.
        return !window.m_container && event.xconfigure.serial >= window.m_placedBy &&
               window.UpdateFrame(window.m_frame.width, window.m_frame.height);
    case ClientMessage:
        input.type = EInput::CloseRequested;
        return static_cast<Atom>(event.xclient.data.l[0]) == GetAtom("WM_DELETE_WINDOW");
    case FocusIn:
    case FocusOut:
        if (event.xfocus.mode == NotifyGrab || event.xfocus.mode == NotifyUngrab || event.xfocus.detail == NotifyPointer)
            return false;
        if (window.m_inputContext)
            event.type == FocusIn ? XSetICFocus(window.m_inputContext) : XUnsetICFocus(window.m_inputContext);
        // Older news than our own last word would send the keyboard back and forth without end.
        if (event.xfocus.serial < m_focusedBy)
            return false;
        m_focus = event.type == FocusIn ? window.m_window : None;
        input.type = event.type == FocusIn ? EInput::WindowFocused : EInput::FocusLost;
        return true;
    case MotionNotify: {
        // Of many moves in a row the last one tells all.
        XEvent next;
        while (XEventsQueued(m_display, QueuedAlready) && (XPeekEvent(m_display, &next), next.type == MotionNotify) &&
               next.xmotion.window == event.xmotion.window && next.xmotion.state == event.xmotion.state)
            XNextEvent(m_display, &event);
        input.type = EInput::PointerMoved;
        TranslatePointer(event.xmotion, input);
        return true;
    }
    case EnterNotify:
    case LeaveNotify:
        input.type = event.type == EnterNotify ? EInput::PointerMoved : EInput::PointerLeft;
        TranslatePointer(event.xcrossing, input);
        return event.xcrossing.mode == NotifyNormal;
    case ButtonPress:
    case ButtonRelease: {
        TranslatePointer(event.xbutton, input);
        const unsigned button = event.xbutton.button;
        if (button >= 4 && button <= 7) {
            input.type = EInput::Wheel;
            input.wheel = button == 4 ? 1.0f : -1.0f;
            return event.type == ButtonPress && button <= 5;
        }
        input.type = event.type == ButtonPress ? EInput::ButtonPressed : EInput::ButtonReleased;
        input.button = TranslateButton(button);
        return true;
    }
    case KeyPress:
    case KeyRelease: return TranslateKey(window, event.xkey, input);
    default: return false;
    }
}

bool Connection::TranslateKey(XBackendWindow& window, XKeyEvent& event, RawInput& input) {
    input.position = {event.x_root, event.y_root};
    input.modifiers = TranslateModifiers(event.state);
    const int group = XkbGroupForCoreState(event.state);
    const bool shift = event.state & ShiftMask;
    KeySym key = XkbKeycodeToKeysym(m_display, static_cast<KeyCode>(event.keycode), group, shift);
    if (const unsigned modifier = TranslateModifierKey(key)) {
        input.type = EInput::ModifiersChanged;
        input.modifiers = event.type == KeyPress ? input.modifiers | modifier : input.modifiers & ~modifier;
        return true;
    }
    input.type = event.type == KeyPress ? EInput::KeyPressed : EInput::KeyReleased;
    input.systemKey = event.keycode;
    input.systemState = event.state;

    char text[64];
    int length = 0;
    KeySym typed = key;
    if (window.m_inputContext && event.type == KeyPress) {
        Status status;
        length = Xutf8LookupString(window.m_inputContext, &event, text, sizeof text, &typed, &status);
        if (status == XBufferOverflow)
            length = 0;
    } else {
        // This one knows Latin letters only, in one byte each.
        length = XLookupString(&event, text, sizeof text, &typed, nullptr);
        if (length == 1 && static_cast<unsigned char>(text[0]) >= 0x80)
            length = 0;
    }
    // On the number pad, what a key means depends on Num Lock.
    if (const char32_t function = TranslateFunctionKey(IsKeypadKey(typed) ? typed : key)) {
        input.characters = input.charactersIgnoringModifiers = EncodeCharacter(function);
        if (function >= kUpArrow)
            input.modifiers |= kFunctionKey;
        return true;
    }
    input.characters = length > 0 ? std::string(text, length) : GetKeyText(typed);
    input.charactersIgnoringModifiers = GetKeyText(key);
    if (input.charactersIgnoringModifiers.empty())
        input.charactersIgnoringModifiers = input.characters;
    return !input.characters.empty() || !input.charactersIgnoringModifiers.empty();
}

// The clipboard. The owner's window has a copy of everything in one of its properties, where others of our kind read it even while
// the owner is busy; it may be waiting on the very same thread. Other programs ask for the text in the usual way.

constexpr const char* kContentProperty = "_APPKIT_PASTEBOARD";

std::string Pack(const IBackend::Clipboard& content) {
    std::string packed;
    for (const auto& [type, data] : content)
        for (const std::string* part : {&type, &data}) {
            const std::uint32_t length = static_cast<std::uint32_t>(part->size());
            packed.append(reinterpret_cast<const char*>(&length), sizeof length);
            packed += *part;
        }
    return packed;
}

std::optional<IBackend::Clipboard> Unpack(const std::string& packed) {
    IBackend::Clipboard content;
    std::size_t position = 0;
    const auto read = [&](std::string& part) {
        std::uint32_t length;
        if (packed.size() - position < sizeof length)
            return false;
        std::memcpy(&length, packed.data() + position, sizeof length);
        position += sizeof length;
        if (packed.size() - position < length)
            return false;
        part = packed.substr(position, length);
        position += length;
        return true;
    };
    while (position < packed.size()) {
        std::pair<std::string, std::string> entry;
        if (!read(entry.first) || !read(entry.second))
            return std::nullopt;
        content.push_back(std::move(entry));
    }
    return content;
}

/// None when the window has no such property.
std::optional<std::string> ReadProperty(Display* display, XWindow window, Atom property) {
    constexpr long step = 1 << 20; // in units of four bytes
    constexpr std::size_t limit = 256u << 20;
    std::string data;
    for (long offset = 0;; offset += step) {
        Atom type = None;
        int format = 0;
        unsigned long count = 0, remaining = 0;
        unsigned char* content = nullptr;
        if (XGetWindowProperty(display, window, property, offset, step, False, AnyPropertyType, &type, &format, &count, &remaining,
                               &content) != Success)
            return std::nullopt;
        if (format == 8)
            data.append(reinterpret_cast<const char*>(content), count);
        if (content)
            XFree(content);
        if (format != 8 || data.size() > limit)
            return std::nullopt;
        if (!remaining)
            return data;
    }
}

bool Connection::SetClipboard(const Clipboard& content) {
    m_clipboard = content;
    const std::string packed = Pack(content);
    const Atom property = GetAtom(kContentProperty);
    // In pieces, since requests have a limit.
    constexpr std::size_t step = 64 * 1024;
    XChangeProperty(m_display, m_clipboardWindow, property, XA_STRING, 8, PropModeReplace, nullptr, 0);
    for (std::size_t i = 0; i < packed.size(); i += step)
        XChangeProperty(m_display, m_clipboardWindow, property, XA_STRING, 8, PropModeAppend,
                        reinterpret_cast<const unsigned char*>(packed.data()) + i,
                        static_cast<int>(std::min(step, packed.size() - i)));
    XSetSelectionOwner(m_display, GetAtom("CLIPBOARD"), m_clipboardWindow, CurrentTime);
    m_foreignOwner = None;
    // Whoever asks next, on whatever connection, must find it.
    XSync(m_display, False);
    return true;
}

std::optional<IBackend::Clipboard> Connection::GetClipboard() {
    const XWindow owner = XGetSelectionOwner(m_display, GetAtom("CLIPBOARD"));
    if (owner == None || owner == m_clipboardWindow)
        return std::nullopt;
    const bool isNew = owner != m_foreignOwner;
    if (const std::optional<std::string> packed = ReadProperty(m_display, owner, GetAtom(kContentProperty))) {
        if (!isNew && *packed == m_foreignContent)
            return std::nullopt;
        m_foreignOwner = owner;
        m_foreignContent = *packed;
        return Unpack(*packed);
    }

    // Others may take their time, or be the host that waits for us: those aren't asked again.
    const auto now = std::chrono::steady_clock::now();
    if (!isNew && (!m_foreignAnswers || now - m_foreignAsked < std::chrono::milliseconds(500)))
        return std::nullopt;
    const std::optional<std::string> text = FetchText();
    m_foreignAsked = now;
    m_foreignAnswers = text.has_value();
    m_foreignOwner = owner;
    if (!isNew && text.value_or("") == m_foreignContent)
        return std::nullopt;
    m_foreignContent = text.value_or("");
    return text ? Clipboard{{kTextPasteboardType, *text}} : Clipboard();
}

std::optional<std::string> Connection::FetchText() {
    const Atom property = GetAtom("_APPKIT_TEXT");
    XDeleteProperty(m_display, m_clipboardWindow, property);
    XConvertSelection(m_display, GetAtom("CLIPBOARD"), GetAtom("UTF8_STRING"), property, m_clipboardWindow, CurrentTime);
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    XEvent event;
    while (!XCheckTypedWindowEvent(m_display, m_clipboardWindow, SelectionNotify, &event)) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()).count();
        pollfd descriptor{ConnectionNumber(m_display), POLLIN, 0};
        if (left <= 0 || poll(&descriptor, 1, static_cast<int>(std::min<long>(left, 20))) < 0)
            return std::nullopt;
    }
    return event.xselection.property == None ? std::string() : ReadProperty(m_display, m_clipboardWindow, property);
}

void Connection::AnswerSelection(const XSelectionRequestEvent& request) {
    XSelectionEvent answer{};
    answer.type = SelectionNotify;
    answer.requestor = request.requestor;
    answer.selection = request.selection;
    answer.target = request.target;
    answer.time = request.time;
    const Atom property = request.property ? request.property : request.target;
    const Atom utf8 = GetAtom("UTF8_STRING");
    const auto text = std::find_if(m_clipboard.begin(), m_clipboard.end(),
                                   [](const auto& each) { return each.first == kTextPasteboardType; });
    if (request.target == GetAtom("TARGETS")) {
        const Atom targets[] = {GetAtom("TARGETS"), utf8};
        XChangeProperty(m_display, request.requestor, property, XA_ATOM, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(targets), text == m_clipboard.end() ? 1 : 2);
        answer.property = property;
    } else if (request.target == utf8 && text != m_clipboard.end() &&
               text->second.size() <
                   static_cast<std::size_t>(std::max(XExtendedMaxRequestSize(m_display), XMaxRequestSize(m_display))) * 4 - 100) {
        XChangeProperty(m_display, request.requestor, property, utf8, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(text->second.data()), static_cast<int>(text->second.size()));
        answer.property = property;
    }
    XSendEvent(m_display, request.requestor, False, 0, reinterpret_cast<XEvent*>(&answer));
}

}

std::unique_ptr<IBackend> X11Backend::Open(const char* name) {
    Display* const display = XOpenDisplay(name);
    if (!display)
        return nullptr;
    const int screen = DefaultScreen(display);
    const Visual* const visual = DefaultVisual(display, screen);
    if (DefaultDepth(display, screen) < 24 || visual->red_mask != 0xff0000 || visual->blue_mask != 0xff ||
        ImageByteOrder(display) != LSBFirst) {
        XCloseDisplay(display);
        return nullptr;
    }
    return std::make_unique<Connection>(display);
}

}
