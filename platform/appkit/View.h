#pragma once

#include <vector>

#include "platform/appkit/Responder.h"
#include "platform/appkit/TrackingArea.h"
#include "platform/foundation/Geometry.h"

namespace AppKit {

/// Posted after a real change of the frame, when the view was told to by `setPostsFrameChangedNotifications:`.
constexpr const char* kViewFrameDidChange = "NSViewFrameDidChangeNotification";

/// Where `addSubview:positioned:relativeTo:` and `addChildWindow:ordered:` put something.
enum EOrder { kBelow = -1, kAbove = 1 };

/// A part of a window that draws and gets events; NSView.
///
/// Its place:
/// | message | |
/// |---|---|
/// | `initWithFrame: Rect` | |
/// | `Rect frame`, `setFrame:`, `setFrameOrigin: Point`, `setFrameSize: Size` | in the superview; subviews stay, from the bottom |
/// | `Rect bounds`, `setBoundsOrigin: Point` | its own coordinates |
/// | `bool isFlipped` | overridden where y grows downwards |
/// | `superview`, `NSArray subviews`, `window` | subviews from the back to the front |
/// | `addSubview:`, `addSubview:positioned:relativeTo:` (view, EOrder, view or null) | retains; one that is there already moves |
/// | `removeFromSuperview` | releases |
/// | `Point convertPoint:fromView:`, `convertPoint:toView:`, the same with `Rect convertRect:` | null stands for the window |
/// | `setPostsFrameChangedNotifications: bool` | see kViewFrameDidChange |
///
/// What it shows:
/// | message | |
/// |---|---|
/// | `bool isHidden`, `setHidden:`, `isHiddenOrHasHiddenAncestor` | |
/// | `setNeedsDisplay: bool`, `setNeedsDisplayInRect: Rect` | drawn when the loop has finished its pass |
/// | `displayIfNeeded` | draws at once what is needed within this view |
/// | `getRectsBeingDrawn:count:` (const Rect**, int*) | within `drawRect:`: exactly what must be drawn, in its own coordinates |
/// | `setAlphaValue: float`, `alphaValue` | for the view with all that is in it |
///
/// What it is sent, for classes that override it:
/// | message | |
/// |---|---|
/// | `lockFocus`, `drawRect: Rect`, `unlockFocus` | draw into `GetDrawingContext()`, whose coordinates are the view's own |
/// | `bool isOpaque` | |
/// | `hitTest: Point` | the view at that point of the superview's coordinates, or null |
/// | `bool acceptsFirstMouse: event` | whether a press that activates the window counts as a press, too |
/// | `bool canBecomeKeyView` | whether Tab stops here |
/// | `bool performKeyEquivalent: event` | whether it took the key; all views are asked before `keyDown:` |
/// | `viewDidHide`, `viewDidUnhide`, `viewDidMoveToWindow` | also to all that is in it |
///
/// What this layer's own classes override: `layout` when the size has changed, `subviewDidMove: view` when a subview's frame has.
///
/// For the pointer: `addTrackingArea:`, `removeTrackingArea:`, `int addToolTipRect:owner:userData:` (Rect, object, void*) with
/// `removeToolTip: int`. The owner of a tip answers `view:stringForToolTip:point:userData:` (view, int, Point, void*) with the text,
/// or null for none, whenever the pointer rests there; it is not retained.
class View : public Responder {
public:
    static constexpr const char* kClassName = "NSView";

    ~View();

    Object* InitWithFrame(Rect frame);

    Rect GetFrame() const { return m_frame; }
    void SetFrame(Rect frame);
    void SetFrameOrigin(Point origin) { SetFrame({origin, m_frame.size}); }
    void SetFrameSize(Size size) { SetFrame({m_frame.origin, size}); }
    Rect GetBounds() const { return {m_boundsOrigin, m_frame.size}; }
    void SetBoundsOrigin(Point origin);
    void SetPostsFrameChanged(bool posts) { m_postsFrameChanged = posts; }

    Object* GetSuperview() const { return m_superview; }
    Object* GetSubviews() const;
    const std::vector<Ref<View>>& GetChildren() const { return m_subviews; }
    /// The view and all that is in it, parents before their children; or only what isn't hidden below it.
    std::vector<Ref<View>> GetTree(bool onlyVisible);
    Object* GetWindow() const;
    Window* GetOwner() const { return m_window; }
    Object* GetNextResponder() const;
    void AddSubview(Object* view) { AddSubviewAt(view, kAbove, nullptr); }
    void AddSubviewAt(Object* view, int order, Object* sibling);
    void RemoveFromSuperview();
    bool IsWithin(const View* ancestor) const;

    Point ConvertPointFrom(Point point, Object* view);
    Point ConvertPointTo(Point point, Object* view);
    Rect ConvertRectFrom(Rect rect, Object* view);
    Rect ConvertRectTo(Rect rect, Object* view);
    bool IsFlipped();
    /// What can be seen of this part of the view, in the window's coordinates. Empty for hidden ones.
    Rect GetVisibleInWindow(const Rect& rect);
    Rect GetVisibleInWindow() { return GetVisibleInWindow(GetBounds()); }

    bool IsHidden() const { return m_hidden; }
    void SetHidden(bool hidden);
    bool IsHiddenOrHasHiddenAncestor() const;
    float GetAlpha() const { return m_alpha; }
    void SetAlpha(float alpha);

    void SetNeedsDisplay(bool needed);
    void SetNeedsDisplayInRect(Rect rect);
    void DisplayIfNeeded();
    void GetRectsBeingDrawn(const Rect** rects, int* count);
    void LockFocus();
    void UnlockFocus();

    Object* HitTest(Point point);
    bool CanBecomeKeyView();
    bool PerformKeyEquivalent(Object* event);
    void KeyDown(Object* event);

    void AddTrackingArea(Object* area);
    void RemoveTrackingArea(Object* area);
    int AddToolTipRect(Rect rect, Object* owner, void* userData);
    void RemoveToolTip(int tag);

private:
    friend class Window;

    struct ToolTip {
        int tag;
        Rect rect;
        Object* owner;
        void* userData;
    };

    Point ToSuperview(Point point);
    Point FromSuperview(Point point);
    Rect ToSuperview(const Rect& rect);
    Rect FromSuperview(const Rect& rect);
    void MoveToWindow(Window* window);
    void SendVisibility(Selector selector);
    /// All of it must be drawn again, with what lies below.
    void Invalidate();
    /// The same after it has changed its place or came or went.
    void NoteChange();

    Rect m_frame;
    Point m_boundsOrigin;
    float m_alpha = 1;
    bool m_hidden = false;
    bool m_postsFrameChanged = false;
    View* m_superview = nullptr;
    Window* m_window = nullptr;
    std::vector<Ref<View>> m_subviews;
    std::vector<Ref<TrackingArea>> m_trackingAreas;
    std::vector<ToolTip> m_toolTips;
    const std::vector<Rect>* m_rectsBeingDrawn = nullptr;
};

/// Whether the pixel that an event names lies in a rectangle. Of two neighbours only one has it: see Event.
bool ContainsPixel(const Rect& rect, Point point, bool isFlipped = false);

/// Where `drawRect:` draws, between `lockFocus` and `unlockFocus`; else null.
Quartz::Context* GetDrawingContext();

}
