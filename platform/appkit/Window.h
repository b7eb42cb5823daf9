#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/appkit/Backend.h"
#include "platform/appkit/Responder.h"
#include "platform/foundation/Geometry.h"
#include "platform/quartz/Context.h"

namespace AppKit {

// Notifications, each with the window as its object.
constexpr const char* kWindowDidResize = "NSWindowDidResizeNotification";
constexpr const char* kWindowDidMove = "NSWindowDidMoveNotification";
constexpr const char* kWindowWillClose = "NSWindowWillCloseNotification";
/// After every pass of the event loop, hidden windows included.
constexpr const char* kWindowDidUpdate = "NSWindowDidUpdateNotification";

/// Bits of a window's style.
enum EWindowStyle { kBorderless = 0, kTitled = 1, kClosable = 2, kMiniaturizable = 4, kUtility = 16 };

enum EWindowLevel { kNormalLevel = 0, kFloatingLevel = 3, kModalPanelLevel = 8, kPopUpMenuLevel = 101, kScreenSaverLevel = 1000 };
/// By key: 13 is the highest one, above all others.
int GetWindowLevel(int key);

/// A window of the screen; NSWindow, and NSPanel with the same messages. Screen coordinates count from the lower left corner of the
/// main screen; the window's own from its lower left corner, with the title bar at the top.
///
/// | message | |
/// |---|---|
/// | `initWithContentRect:styleMask:backing:defer:` (Rect, int, int, bool) | hidden at first |
/// | `Rect frame`, `setFrame:display:` (Rect, bool), `setContentSize: Size` | the content view follows |
/// | `setFrameOrigin: Point`, `setFrameTopLeftPoint: Point`, `center` | |
/// | `Rect contentRectForFrameRect: Rect`, `frameRectForContentRect:`; class: the same with `styleMask: int` | |
/// | `contentView`, `setContentView:` | fills the window below its title bar |
/// | `orderFront: sender`, `orderOut:`, `makeKeyAndOrderFront:`, `orderWindow:relativeTo:` (EOrder, number), `bool isVisible` | |
/// | `makeKeyWindow`, `bool isKeyWindow`, `becomeKeyWindow`, `resignKeyWindow`, `bool canBecomeKeyWindow` | |
/// | `bool makeFirstResponder: responder`, `firstResponder` | null stands for the window itself |
/// | `close`, `setReleasedWhenClosed: bool` | what is being typed counts first |
/// | `performClose: sender` | as the close button does it: asks `windowShouldClose:` where the window has it |
/// | `parentWindow`, `NSArray childWindows`, `addChildWindow:ordered:`, `removeChildWindow:` | children move and hide with it |
/// | `setOwnerWindow: window` | it stays in front of that one, as a child does of its parent; not retained, null for none |
/// | `int level`, `setLevel:`, `float alphaValue`, `setAlphaValue:`, `title`, `setTitle:`, `int windowNumber`, `int styleMask` | |
/// | `setHasShadow: bool`, `setExcludedFromWindowsMenu: bool` | accepted: there are neither |
/// | `Point convertBaseToScreen:`, `convertScreenToBase:` | |
/// | `sendEvent: event` | any event, also one that came to another window |
/// | `setDefaultButtonCell:`, `defaultButtonCell` | Return presses it, while it is in this window |
/// | `setAutorecalculatesKeyViewLoop: bool` | when no view has the keyboard, the first that Tab would reach gets it |
/// | `recalculateKeyViewLoop` | accepted: Tab always goes by position |
/// | `initWithWindowRef:` (HostWindow), `windowRef` | stands for a window of a host, see HostWindow.h |
/// | `standardWindowButton: int` | 0 close, 1 miniaturize, 2 zoom: a view that can be hidden, or null |
class Window : public Responder {
public:
    static constexpr const char* kClassName = "NSWindow";
    static constexpr float kTitleHeight = 22;

    Window();
    ~Window();

    Object* Init(Rect contentRect, int style, int backing, bool defer);

    Rect GetFrame() const { return m_frame; }
    void SetFrame(Rect frame, bool display);
    void SetFrameOrigin(Point origin) { SetFrame({origin, m_frame.size}, false); }
    void SetFrameTopLeft(Point point) { SetFrameOrigin({point.x, point.y - m_frame.size.height}); }
    void SetContentSize(Size size);
    void Center();
    static Rect GetContentRect(Rect frame, int style);
    static Rect GetFrameRect(Rect content, int style);
    int GetStyle() const { return m_style; }

    Object* GetContentView() const;
    void SetContentView(Object* view);

    void OrderFront(Object* sender);
    void OrderOut(Object* sender);
    void MakeKeyAndOrderFront(Object* sender);
    void OrderRelativeTo(int order, int windowNumber);
    bool IsVisible() const { return m_visible; }
    void MakeKey();
    bool IsKey() const;
    bool MakeFirstResponder(Object* responder);
    Object* GetFirstResponder() const;

    void Close();
    void PerformClose(Object* sender);
    void SetReleasedWhenClosed(bool released) { m_releasedWhenClosed = released; }

    Object* GetParent() const { return m_parent; }
    Object* GetChildWindows() const;
    void AddChild(Object* child, int order);
    void RemoveChild(Object* child);
    void SetOwner(Object* owner);
    int GetLevel() const { return m_level; }
    void SetLevel(int level);
    float GetAlpha() const { return m_alpha; }
    void SetAlpha(float alpha);
    Object* GetTitle() const;
    void SetTitle(Object* title);
    int GetNumber() const { return m_number; }

    Point ConvertBaseToScreen(Point point) const { return {point.x + m_frame.origin.x, point.y + m_frame.origin.y}; }
    Point ConvertScreenToBase(Point point) const { return {point.x - m_frame.origin.x, point.y - m_frame.origin.y}; }

    void SendEvent(Object* event);
    void KeyDown(Object* event);
    void SetDefaultButtonCell(Object* cell);
    Object* GetDefaultButtonCell() const;
    Object* GetStandardButton(int kind) const;
    void SetSelectsKeyView(bool selects) { m_selectsKeyView = selects; }
    /// Moves the keyboard to the next or previous view that takes it; false when there is no other.
    bool SelectNextKeyView(View* from, bool backwards);

    /// Stands for a window that a host window describes, see HostWindow.h.
    Object* InitWithHostWindow(Object* hostWindow);
    Object* GetHostWindow();
    /// Whether it belongs to somebody else: it is neither drawn nor gets input here.
    bool IsForeign() const { return m_isForeign; }

    /// The pixels that it covers, from the screen's top left corner.
    Quartz::IntRectangle GetScreenFrame() const;
    /// Everything that was drawn, title bar included.
    Quartz::Context* GetPicture() const { return m_picture.Get(); }
    IBackendWindow* GetBackendWindow() const { return m_backendWindow.get(); }
    void SetTransient(bool transient) { m_transient = transient; }

private:
    friend class Application;
    friend class View;

    bool HasToolTips() const;
    /// A tool tip that lies under the pointer and has a text now; "" when there is none.
    std::string FindToolTip(Point point);
    View* GetHit(Point point);
    void PressButton(Event& event);
    void PressTitleBar(Point point);
    bool AwaitsRelease() const;

    void Invalidate(const Rect& rect);
    /// Draws what is needed within the rectangle.
    void Display(const Rect* within = nullptr);
    void DrawView(View& view, const std::vector<Rect>& dirty);
    void DrawTitleBar(Quartz::Context& context);
    void PresentAll();
    void ShowOnScreen(bool visible);
    void SetContentFrame();

    void FollowBackendWindow();
    /// Tells tracking areas where the pointer is. `inside`: in this window and nothing keeps it out; `moved`: not only compared
    /// with how the views lie now.
    void Track(const Event& event, bool inside, bool moved);
    /// Before a view leaves the window or is hidden.
    void ForgetView(View& view);
    bool IsAncestorOf(const Window* window) const;
    /// The window that it stays in front of: its parent or its owner.
    Window* GetCarrier() const { return m_parent ? m_parent : m_owner; }
    /// Whether the other window is this one, or stays in front of it.
    bool Carries(const Window* window) const;
    /// Tells the window system what it stays in front of, and the same for the windows that it carries.
    void AnnounceCarrier();
    /// It counts with the level of its carrier when that is higher.
    int GetShownLevel() const;

    Rect m_frame;
    int m_style = 0;
    int m_level = kNormalLevel;
    int m_number = 0;
    float m_alpha = 1;
    std::string m_title;
    bool m_visible = false;
    bool m_hiddenWithParent = false;
    bool m_releasedWhenClosed = true;
    bool m_closing = false;
    bool m_selectsKeyView = false;
    bool m_transient = false;
    bool m_isForeign = false;
    Ref<HostWindow> m_hostWindow;
    Ref<View> m_contentView;
    Ref<View> m_buttons[3];
    Ref<Responder> m_firstResponder; ///< none for the window itself
    Ref<> m_defaultButtonCell;
    Window* m_parent = nullptr;
    Window* m_owner = nullptr;
    std::vector<Ref<Window>> m_children;

    Ref<View> m_pressed[3]; ///< what got the press of the left, right and other button
    enum class ETitlePress { None, Close, Move } m_titlePress = ETitlePress::None;
    Point m_titleStart; ///< where in the window the title bar is held
    bool m_drawing = false;

    std::unique_ptr<IBackendWindow> m_backendWindow;
    Quartz::Ref<Quartz::Context> m_picture;
    Quartz::Ref<Quartz::Region> m_dirty;
};

class Panel : public Window {
public:
    static constexpr const char* kClassName = "NSPanel";
};

}
