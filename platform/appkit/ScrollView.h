#pragma once

#include "platform/appkit/View.h"

namespace AppKit {

/// Shows a part of its document, which is its only subview; NSClipView: `documentView`, `setDocumentView:`. It is flipped when the
/// document is: a document that doesn't fill it lies at the top then, else at the bottom.
class ClipView : public View {
public:
    static constexpr const char* kClassName = "NSClipView";

    Object* GetDocument() const;
    void SetDocument(Object* view);
    /// As near there as the document allows.
    void ScrollTo(Point origin);
    /// Where `ScrollTo` can lead.
    Rect GetScrollRange() const;
    void OnSubviewMoved(Object* view);
    bool HasFlippedDocument() const;
};

/// A bar that shows which part of a document is seen, and moves it. Its own coordinates run downwards.
class Scroller final : public View {
public:
    static constexpr const char* kClassName = "NSScroller";

    void Draw(Rect rect);
    void MouseDown(Object* event);
    void MouseDragged(Object* event);

    bool isVertical = true;

private:
    ScrollView* GetScrollView() const;
    /// Where its knob begins and how long it is.
    void GetKnob(float& begin, float& length) const;
    float GetPlace(Object* event);

    float m_held = 0; ///< where on the knob it is held
};

/// Scrolls a view that is larger than itself; NSScrollView.
///
/// | message | |
/// |---|---|
/// | `documentView`, `setDocumentView:`, `contentView`, `setContentView:` (a clip view) | |
/// | `setHasVerticalScroller: bool`, `hasVerticalScroller`, the same with `Horizontal` | |
/// | `setAutohidesScrollers: bool` | shows them only where there is something to scroll |
/// | `setVerticalLineScroll: float`, `setHorizontalLineScroll:` | how far a line of the wheel leads; at least 30 |
class ScrollView final : public View {
public:
    static constexpr const char* kClassName = "NSScrollView";

    ScrollView();

    Object* GetDocument() const { return m_clip ? m_clip->GetDocument() : nullptr; }
    void SetDocument(Object* view);
    Object* GetContentView() const { return m_clip; }
    void SetContentView(Object* clip);
    void SetHasVertical(bool has) { SetHas(true, has); }
    void SetHasHorizontal(bool has) { SetHas(false, has); }
    bool HasVertical() const { return m_has[1]; }
    bool HasHorizontal() const { return m_has[0]; }
    void SetAutohides(bool autohides);
    void SetVerticalLine(float step) { m_line[1] = step; }
    void SetHorizontalLine(float step) { m_line[0] = step; }
    ClipView* GetClip() const { return m_clip; }

    void Layout();
    void ScrollWheel(Object* event);
    /// The clip view shows another part, or its document has another size.
    void OnScrolled();

private:
    void SetHas(bool vertical, bool has);

    // The horizontal one first.
    bool m_has[2] = {false, false};
    float m_line[2] = {10, 10};
    Ref<Scroller> m_scrollers[2];
    bool m_autohides = false;
    Ref<ClipView> m_clip;
    bool m_isLayingOut = false;
};

}
