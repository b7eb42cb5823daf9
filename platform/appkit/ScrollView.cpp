#include "platform/appkit/ScrollView.h"

#include <algorithm>

#include "platform/appkit/Drawing.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

namespace {

constexpr float kScrollerWidth = 14;
constexpr float kLeastStep = 30;
constexpr float kLeastKnob = 16;

// clang-format off
const NativeClass<ClipView> clipViewClass("NSView", {
    Method<&ClipView::GetDocument>("documentView"),
    Method<&ClipView::SetDocument>("setDocumentView:"),
    Method<&ClipView::ScrollTo>("scrollToPoint:"),
    Method<&ClipView::OnSubviewMoved>("subviewDidMove:"),
    Method<&ClipView::HasFlippedDocument>("isFlipped"),
});

const NativeClass<Scroller> scrollerClass("NSView", {
    Method<&Scroller::Draw>("drawRect:"),
    Method<&Scroller::MouseDown>("mouseDown:"),
    Method<&Scroller::MouseDragged>("mouseDragged:"),
    Method("isFlipped", +[](Object*, Selector) { return true; }),
    Method("acceptsFirstMouse:", +[](Object*, Selector, Object*) { return true; }),
});

const NativeClass<ScrollView> scrollViewClass("NSView", {
    Method<&ScrollView::GetDocument>("documentView"),
    Method<&ScrollView::SetDocument>("setDocumentView:"),
    Method<&ScrollView::GetContentView>("contentView"),
    Method<&ScrollView::SetContentView>("setContentView:"),
    Method<&ScrollView::SetHasVertical>("setHasVerticalScroller:"),
    Method<&ScrollView::HasVertical>("hasVerticalScroller"),
    Method<&ScrollView::SetHasHorizontal>("setHasHorizontalScroller:"),
    Method<&ScrollView::HasHorizontal>("hasHorizontalScroller"),
    Method<&ScrollView::SetAutohides>("setAutohidesScrollers:"),
    Method<&ScrollView::SetVerticalLine>("setVerticalLineScroll:"),
    Method<&ScrollView::SetHorizontalLine>("setHorizontalLineScroll:"),
    Method<&ScrollView::Layout>("layout"),
    Method<&ScrollView::ScrollWheel>("scrollWheel:"),
});
// clang-format on

}

Object* ClipView::GetDocument() const {
    return GetChildren().empty() ? nullptr : GetChildren().front().Get();
}

bool ClipView::HasFlippedDocument() const {
    return !GetChildren().empty() && GetChildren().front()->IsFlipped();
}

void ClipView::SetDocument(Object* view) {
    if (view == GetDocument())
        return;
    if (const Ref<View> previous = Cast<View>(GetDocument()))
        previous->RemoveFromSuperview();
    AddSubview(view);
    if (View* const document = Cast<View>(view))
        ScrollTo(IsFlipped() ? document->GetFrame().origin : Point{document->GetFrame().origin.x, document->GetFrame().GetTop()});
    OnSubviewMoved(view);
}

Rect ClipView::GetScrollRange() const {
    const View* const document = GetChildren().empty() ? nullptr : GetChildren().front().Get();
    if (!document)
        return {};
    const Rect frame = document->GetFrame();
    const Size size = GetFrame().size;
    return Rect(frame.origin, {std::max(frame.size.width - size.width, 0.0f), std::max(frame.size.height - size.height, 0.0f)});
}

void ClipView::ScrollTo(Point origin) {
    const Rect range = GetScrollRange();
    SetBoundsOrigin({std::clamp(origin.x, range.origin.x, range.GetRight()), std::clamp(origin.y, range.origin.y, range.GetTop())});
    if (ScrollView* const view = Cast<ScrollView>(GetSuperview()))
        view->OnScrolled();
}

void ClipView::OnSubviewMoved(Object*) {
    if (ScrollView* const view = Cast<ScrollView>(GetSuperview()))
        view->Layout();
    else
        ScrollTo(GetBounds().origin);
}

ScrollView* Scroller::GetScrollView() const {
    return Cast<ScrollView>(GetSuperview());
}

void Scroller::GetKnob(float& begin, float& length) const {
    begin = length = 0;
    const ClipView* const clip = GetScrollView() ? GetScrollView()->GetClip() : nullptr;
    if (!clip)
        return;
    const Rect range = clip->GetScrollRange();
    const Rect seen = clip->GetBounds();
    const float track = isVertical ? GetBounds().size.height : GetBounds().size.width;
    const float way = isVertical ? range.size.height : range.size.width;
    const float visible = isVertical ? seen.size.height : seen.size.width;
    if (way <= 0)
        return;
    length = std::min(std::max(track * visible / (visible + way), kLeastKnob), track);
    const float part = (isVertical ? seen.origin.y - range.origin.y : seen.origin.x - range.origin.x) / way;
    const bool runsUp = isVertical && !const_cast<ClipView*>(clip)->IsFlipped();
    begin = (track - length) * (runsUp ? 1 - part : part);
}

float Scroller::GetPlace(Object* object) {
    const Event* const event = Cast<Event>(object);
    const Point place = event ? ConvertPointFrom(event->GetLocation(), nullptr) : Point();
    return isVertical ? place.y : place.x;
}

void Scroller::MouseDown(Object* event) {
    float begin, length;
    GetKnob(begin, length);
    m_held = GetPlace(event) - begin;
    // A press beside the knob brings its middle there.
    if (m_held < 0 || m_held > length) {
        m_held = length / 2;
        MouseDragged(event);
    }
}

void Scroller::MouseDragged(Object* event) {
    float begin, length;
    GetKnob(begin, length);
    const float space = (isVertical ? GetBounds().size.height : GetBounds().size.width) - length;
    if (length <= 0 || space <= 0)
        return;
    ClipView* const clip = GetScrollView()->GetClip();
    const Rect range = clip->GetScrollRange();
    const float part = std::clamp((GetPlace(event) - m_held) / space, 0.0f, 1.0f);
    Point origin = clip->GetBounds().origin;
    if (isVertical)
        origin.y = range.origin.y + range.size.height * (clip->IsFlipped() ? part : 1 - part);
    else
        origin.x = range.origin.x + range.size.width * part;
    clip->ScrollTo({static_cast<float>(static_cast<int>(origin.x)), static_cast<float>(static_cast<int>(origin.y))});
}

void Scroller::Draw(Rect) {
    Quartz::Context& context = *GetDrawingContext();
    Drawing::Fill(context, GetBounds(), {0.88, 0.88, 0.88, 1});
    float begin, length;
    GetKnob(begin, length);
    if (length > 0)
        Drawing::DrawBox(
            context,
            isVertical ? Rect(3, begin + 1, kScrollerWidth - 6, length - 2) : Rect(begin + 1, 3, length - 2, kScrollerWidth - 6),
            {0.62, 0.62, 0.62, 1}, {0.55, 0.55, 0.55, 1}, 3);
}

ScrollView::ScrollView() : m_clip(Make<ClipView>()) {
    for (int i = 0; i < 2; ++i) {
        m_scrollers[i] = Make<Scroller>();
        m_scrollers[i]->isVertical = i == 1;
        m_scrollers[i]->SetHidden(true);
    }
}

void ScrollView::SetDocument(Object* view) {
    if (m_clip)
        Send(m_clip.Get(), "setDocumentView:"_sel, view);
}

void ScrollView::SetContentView(Object* added) {
    const Ref<ClipView> clip(Cast<ClipView>(added));
    if (clip == m_clip)
        return;
    if (m_clip)
        m_clip->RemoveFromSuperview();
    m_clip = clip;
    Layout();
}

void ScrollView::SetHas(bool vertical, bool has) {
    m_has[vertical] = has;
    Layout();
}

void ScrollView::SetAutohides(bool autohides) {
    m_autohides = autohides;
    Layout();
}

void ScrollView::Layout() {
    if (m_isLayingOut)
        return;
    m_isLayingOut = true;
    // Not in the constructor: the view can't be spoken to before it is complete.
    for (View* const part : {static_cast<View*>(m_clip), static_cast<View*>(m_scrollers[0]), static_cast<View*>(m_scrollers[1])})
        if (part && part->GetSuperview() != this)
            AddSubview(part);

    const Size size = GetBounds().size;
    const View* const document = Cast<View>(GetDocument());
    const Size needed = document ? document->GetFrame().size : Size();
    bool shows[2] = {m_has[0] && !m_autohides, m_has[1] && !m_autohides};
    // A bar takes space away, which may make the other one necessary.
    for (int i = 0; i < 2 && m_autohides; ++i) {
        shows[0] = m_has[0] && needed.width > size.width - (shows[1] ? kScrollerWidth : 0);
        shows[1] = m_has[1] && needed.height > size.height - (shows[0] ? kScrollerWidth : 0);
    }
    const float right = shows[1] ? kScrollerWidth : 0;
    const float bottom = shows[0] ? kScrollerWidth : 0;
    const float width = std::max(size.width - right, 0.0f);
    const float height = std::max(size.height - bottom, 0.0f);
    m_scrollers[0]->SetFrame(Rect(0, 0, width, kScrollerWidth));
    m_scrollers[1]->SetFrame(Rect(width, bottom, kScrollerWidth, height));
    for (int i = 0; i < 2; ++i)
        m_scrollers[i]->SetHidden(!shows[i]);
    if (m_clip) {
        // What was at the top stays there.
        const Rect before = m_clip->GetBounds();
        const bool isFlipped = m_clip->IsFlipped();
        Send(m_clip.Get(), "setFrame:"_sel, Rect(0, bottom, width, height));
        m_clip->ScrollTo({before.origin.x, isFlipped ? before.origin.y : before.GetTop() - height});
    }
    m_isLayingOut = false;
}

void ScrollView::OnScrolled() {
    for (const Ref<Scroller>& scroller : m_scrollers)
        scroller->SetNeedsDisplay(true);
}

void ScrollView::ScrollWheel(Object* object) {
    const Event* const event = Cast<Event>(object);
    if (!event || !m_clip)
        return;
    // With Shift, or where it can't go up or down, the wheel goes sideways.
    const Rect range = m_clip->GetScrollRange();
    const bool sideways = (event->GetModifiers() & kShiftKey) || (range.size.height <= 0 && range.size.width > 0);
    if (range.size.height <= 0 && range.size.width <= 0) {
        Send(GetNextResponder(), "scrollWheel:"_sel, object);
        return;
    }
    const float way = event->GetDeltaY() * std::max(m_line[!sideways], kLeastStep);
    Point origin = m_clip->GetBounds().origin;
    if (sideways)
        origin.x -= way;
    else
        origin.y -= m_clip->IsFlipped() ? way : -way;
    m_clip->ScrollTo(origin);
}

}
