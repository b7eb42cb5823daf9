#include "platform/appkit/View.h"

#include <algorithm>

#include "platform/appkit/Application.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

std::vector<Quartz::Context*> drawingContexts;

const NativeClass<TrackingArea> trackingAreaClass("NSObject", {Method<&TrackingArea::Init>("initWithRect:options:owner:userInfo:")});

void DoNothing(Object*, Selector) {}

// clang-format off
const NativeClass<View> viewClass("NSResponder", {
    Method<&View::InitWithFrame>("initWithFrame:"),
    Method<&View::GetFrame>("frame"),
    Method<&View::SetFrame>("setFrame:"),
    Method<&View::SetFrameOrigin>("setFrameOrigin:"),
    Method<&View::SetFrameSize>("setFrameSize:"),
    Method<&View::GetBounds>("bounds"),
    Method<&View::SetBoundsOrigin>("setBoundsOrigin:"),
    Method<&View::SetPostsFrameChanged>("setPostsFrameChangedNotifications:"),
    Method<&View::GetSuperview>("superview"),
    Method<&View::GetSubviews>("subviews"),
    Method<&View::GetWindow>("window"),
    Method<&View::GetNextResponder>("nextResponder"),
    Method<&View::AddSubview>("addSubview:"),
    Method<&View::AddSubviewAt>("addSubview:positioned:relativeTo:"),
    Method<&View::RemoveFromSuperview>("removeFromSuperview"),
    Method<&View::ConvertPointFrom>("convertPoint:fromView:"),
    Method<&View::ConvertPointTo>("convertPoint:toView:"),
    Method<&View::ConvertRectFrom>("convertRect:fromView:"),
    Method<&View::ConvertRectTo>("convertRect:toView:"),
    Method<&View::IsHidden>("isHidden"),
    Method<&View::SetHidden>("setHidden:"),
    Method<&View::IsHiddenOrHasHiddenAncestor>("isHiddenOrHasHiddenAncestor"),
    Method<&View::GetAlpha>("alphaValue"),
    Method<&View::SetAlpha>("setAlphaValue:"),
    Method<&View::SetNeedsDisplay>("setNeedsDisplay:"),
    Method<&View::SetNeedsDisplayInRect>("setNeedsDisplayInRect:"),
    Method<&View::DisplayIfNeeded>("displayIfNeeded"),
    Method<&View::GetRectsBeingDrawn>("getRectsBeingDrawn:count:"),
    Method<&View::LockFocus>("lockFocus"),
    Method<&View::UnlockFocus>("unlockFocus"),
    Method<&View::HitTest>("hitTest:"),
    Method<&View::CanBecomeKeyView>("canBecomeKeyView"),
    Method<&View::PerformKeyEquivalent>("performKeyEquivalent:"),
    Method<&View::KeyDown>("keyDown:"),
    Method<&View::AddTrackingArea>("addTrackingArea:"),
    Method<&View::RemoveTrackingArea>("removeTrackingArea:"),
    Method<&View::AddToolTipRect>("addToolTipRect:owner:userData:"),
    Method<&View::RemoveToolTip>("removeToolTip:"),
    Method("isFlipped", +[](Object*, Selector) { return false; }),
    Method("isOpaque", +[](Object*, Selector) { return false; }),
    Method("acceptsFirstMouse:", +[](Object*, Selector, Object*) { return false; }),
    Method("drawRect:", +[](Object*, Selector, Rect) {}),
    Method("subviewDidMove:", +[](Object*, Selector, Object*) {}),
    Method("layout", &DoNothing),
    Method("viewDidHide", &DoNothing),
    Method("viewDidUnhide", &DoNothing),
    Method("viewDidMoveToWindow", &DoNothing),
});
// clang-format on

Rect MakeRect(Point a, Point b) {
    return Rect(std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y));
}

}

bool ContainsPixel(const Rect& rect, Point point, bool isFlipped) {
    const bool inside = isFlipped ? point.y > rect.origin.y && point.y <= rect.GetTop()
                                  : point.y >= rect.origin.y && point.y < rect.GetTop();
    return inside && point.x >= rect.origin.x && point.x < rect.GetRight();
}

Quartz::Context* GetDrawingContext() {
    return drawingContexts.empty() ? nullptr : drawingContexts.back();
}

Object* TrackingArea::Init(Rect rect, int options, Object* owner, Object*) {
    m_rect = rect;
    m_options = options;
    m_owner = owner;
    return this;
}

View::~View() {
    for (const Ref<TrackingArea>& area : m_trackingAreas)
        area->m_view = nullptr;
    for (const Ref<View>& child : m_subviews) {
        child->m_superview = nullptr;
        child->MoveToWindow(nullptr);
    }
}

Object* View::InitWithFrame(Rect frame) {
    Object* const self = Send<Object*>(this, "init"_sel);
    if (self == this) {
        m_frame = frame;
        Send(this, "layout"_sel);
    }
    return self;
}

void View::SetFrame(Rect frame) {
    if (frame == m_frame)
        return;
    const Ref<View> keep(this);
    const bool resized = frame.size != m_frame.size;
    Invalidate();
    m_frame = frame;
    NoteChange();
    if (resized)
        Send(this, "layout"_sel);
    Send(m_superview, "subviewDidMove:"_sel, this);
    if (m_postsFrameChanged)
        PostNotification(kViewFrameDidChange, this);
}

void View::SetBoundsOrigin(Point origin) {
    if (origin == m_boundsOrigin)
        return;
    m_boundsOrigin = origin;
    NoteChange();
}

Object* View::GetSubviews() const {
    std::vector<Ref<>> views(m_subviews.begin(), m_subviews.end());
    return Autorelease(Array::Create(std::move(views)).Detach());
}

Object* View::GetWindow() const {
    return m_window;
}

Object* View::GetNextResponder() const {
    return m_superview ? static_cast<Object*>(m_superview) : m_window;
}

bool View::IsWithin(const View* ancestor) const {
    for (const View* each = this; each; each = each->m_superview)
        if (each == ancestor)
            return true;
    return false;
}

std::vector<Ref<View>> View::GetTree(bool onlyVisible) {
    std::vector<Ref<View>> views{this};
    for (std::size_t i = 0; i < views.size(); ++i)
        for (const Ref<View>& child : std::vector<Ref<View>>(views[i]->m_subviews))
            if (!onlyVisible || !child->m_hidden)
                views.push_back(child);
    return views;
}

void View::AddSubviewAt(Object* added, int order, Object* sibling) {
    const Ref<View> view(Cast<View>(added));
    if (!view || IsWithin(view))
        return;
    if (View* const previous = view->m_superview) {
        view->Invalidate();
        std::erase(previous->m_subviews, view);
    } else if (view->m_window && view->m_window->GetContentView() == view) {
        view->m_window->SetContentView(nullptr);
    }
    auto place = order == kBelow ? m_subviews.begin() : m_subviews.end();
    const auto found = std::find(m_subviews.begin(), m_subviews.end(), sibling);
    if (found != m_subviews.end())
        place = order == kBelow ? found : found + 1;
    m_subviews.insert(place, view);
    view->m_superview = this;
    view->MoveToWindow(m_window);
    view->NoteChange();
}

void View::RemoveFromSuperview() {
    const Ref<View> keep(this);
    if (m_window && m_window->GetContentView() == this) {
        m_window->SetContentView(nullptr);
        return;
    }
    if (!m_superview)
        return;
    NoteChange();
    if (m_window)
        m_window->ForgetView(*this);
    // What was just forgotten may have removed it already.
    if (View* const previous = std::exchange(m_superview, nullptr))
        std::erase(previous->m_subviews, keep);
    MoveToWindow(nullptr);
}

void View::MoveToWindow(Window* window) {
    if (window == m_window)
        return;
    if (m_window)
        m_window->ForgetView(*this);
    const std::vector<Ref<View>> moved = GetTree(false);
    for (const Ref<View>& view : moved)
        view->m_window = window;
    for (const Ref<View>& view : moved)
        if (view->m_window == window)
            Send(view.Get(), "viewDidMoveToWindow"_sel);
}

bool View::IsFlipped() {
    return Send<bool>(this, "isFlipped"_sel);
}

Point View::ToSuperview(Point point) {
    const float x = point.x - m_boundsOrigin.x;
    const float y = point.y - m_boundsOrigin.y;
    const bool turned = IsFlipped() != (m_superview && m_superview->IsFlipped());
    return {m_frame.origin.x + x, turned ? m_frame.GetTop() - y : m_frame.origin.y + y};
}

Point View::FromSuperview(Point point) {
    const bool turned = IsFlipped() != (m_superview && m_superview->IsFlipped());
    const float y = turned ? m_frame.GetTop() - point.y : point.y - m_frame.origin.y;
    return {point.x - m_frame.origin.x + m_boundsOrigin.x, y + m_boundsOrigin.y};
}

Rect View::ToSuperview(const Rect& rect) {
    return MakeRect(ToSuperview(rect.origin), ToSuperview({rect.GetRight(), rect.GetTop()}));
}

Rect View::FromSuperview(const Rect& rect) {
    return MakeRect(FromSuperview(rect.origin), FromSuperview({rect.GetRight(), rect.GetTop()}));
}

Point View::ConvertPointFrom(Point point, Object* other) {
    if (View* const view = Cast<View>(other))
        point = view->ConvertPointTo(point, nullptr);
    std::vector<View*> path;
    for (View* each = this; each; each = each->m_superview)
        path.push_back(each);
    for (auto each = path.rbegin(); each != path.rend(); ++each)
        point = (*each)->FromSuperview(point);
    return point;
}

Point View::ConvertPointTo(Point point, Object* other) {
    for (View* each = this; each; each = each->m_superview)
        point = each->ToSuperview(point);
    if (View* const view = Cast<View>(other))
        point = view->ConvertPointFrom(point, nullptr);
    return point;
}

Rect View::ConvertRectFrom(Rect rect, Object* view) {
    return MakeRect(ConvertPointFrom(rect.origin, view), ConvertPointFrom({rect.GetRight(), rect.GetTop()}, view));
}

Rect View::ConvertRectTo(Rect rect, Object* view) {
    return MakeRect(ConvertPointTo(rect.origin, view), ConvertPointTo({rect.GetRight(), rect.GetTop()}, view));
}

Rect View::GetVisibleInWindow(const Rect& rect) {
    Rect visible = rect;
    for (View* each = this; each; each = each->m_superview) {
        if (each->m_hidden)
            return {};
        visible = Intersect(visible, each->GetBounds());
        if (visible.IsEmpty())
            return {};
        visible = each->ToSuperview(visible);
    }
    return visible;
}

void View::SetHidden(bool hidden) {
    if (hidden == m_hidden)
        return;
    const Ref<View> keep(this);
    if (hidden) {
        Invalidate();
        if (m_window)
            m_window->ForgetView(*this);
    }
    m_hidden = hidden;
    NoteChange();
    if (!m_superview || !m_superview->IsHiddenOrHasHiddenAncestor())
        SendVisibility(hidden ? "viewDidHide"_sel : "viewDidUnhide"_sel);
}

void View::SendVisibility(Selector selector) {
    for (const Ref<View>& view : GetTree(true))
        Send(view.Get(), selector);
}

bool View::IsHiddenOrHasHiddenAncestor() const {
    for (const View* each = this; each; each = each->m_superview)
        if (each->m_hidden)
            return true;
    return false;
}

void View::SetAlpha(float alpha) {
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (alpha == m_alpha)
        return;
    m_alpha = alpha;
    Invalidate();
}

void View::NoteChange() {
    if (!m_window)
        return;
    Application::Get().NoteLayoutChange();
    Invalidate();
}

void View::Invalidate() {
    if (m_window)
        m_window->Invalidate(GetVisibleInWindow());
}

void View::SetNeedsDisplay(bool needed) {
    if (needed)
        Invalidate();
}

void View::SetNeedsDisplayInRect(Rect rect) {
    if (m_window)
        m_window->Invalidate(GetVisibleInWindow(rect));
}

void View::DisplayIfNeeded() {
    if (!m_window)
        return;
    const Rect visible = GetVisibleInWindow();
    m_window->Display(&visible);
}

void View::GetRectsBeingDrawn(const Rect** rects, int* count) {
    if (rects)
        *rects = m_rectsBeingDrawn ? m_rectsBeingDrawn->data() : nullptr;
    if (count)
        *count = m_rectsBeingDrawn ? static_cast<int>(m_rectsBeingDrawn->size()) : 0;
}

void View::LockFocus() {
    drawingContexts.push_back(m_window ? m_window->GetPicture() : nullptr);
}

void View::UnlockFocus() {
    if (!drawingContexts.empty())
        drawingContexts.pop_back();
}

Object* View::HitTest(Point point) {
    if (m_hidden || !ContainsPixel(m_frame, point, m_superview && m_superview->IsFlipped()))
        return nullptr;
    const Point inside = FromSuperview(point);
    const std::vector<Ref<View>> children = m_subviews;
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (Object* const hit = Send<Object*>(child->Get(), "hitTest:"_sel, inside))
            return hit;
    return this;
}

bool View::CanBecomeKeyView() {
    return Send<bool>(this, "acceptsFirstResponder"_sel) && !IsHiddenOrHasHiddenAncestor();
}

bool View::PerformKeyEquivalent(Object* event) {
    const std::vector<Ref<View>> children = m_subviews;
    for (const Ref<View>& child : children)
        if (!child->m_hidden && Send<bool>(child.Get(), "performKeyEquivalent:"_sel, event))
            return true;
    return false;
}

void View::KeyDown(Object* event) {
    const Event* const key = Cast<Event>(event);
    if (key && key->GetKey() == kTab && m_window && m_window->SelectNextKeyView(this, key->GetModifiers() & kShiftKey))
        return;
    Send(Send<Object*>(this, "nextResponder"_sel), "keyDown:"_sel, event);
}

void View::AddTrackingArea(Object* added) {
    TrackingArea* const area = Cast<TrackingArea>(added);
    if (!area || area->m_view)
        return;
    area->m_view = this;
    m_trackingAreas.push_back(area);
    if (m_window)
        Application::Get().NoteLayoutChange();
}

void View::RemoveTrackingArea(Object* removed) {
    TrackingArea* const area = Cast<TrackingArea>(removed);
    if (!area || area->m_view != this)
        return;
    area->m_view = nullptr;
    area->m_inside = false;
    std::erase(m_trackingAreas, area);
}

int View::AddToolTipRect(Rect rect, Object* owner, void* userData) {
    static int lastTag = 0;
    m_toolTips.push_back({++lastTag, rect, owner, userData});
    return lastTag;
}

void View::RemoveToolTip(int tag) {
    std::erase_if(m_toolTips, [tag](const ToolTip& each) { return each.tag == tag; });
}

}
