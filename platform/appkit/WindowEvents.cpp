// Which of a window's views gets an event.

#include <algorithm>
#include <utility>

#include "platform/appkit/Event.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

View* Window::GetHit(Point point) {
    return m_contentView ? Cast<View>(Send<Object*>(m_contentView.Get(), "hitTest:"_sel, point)) : nullptr;
}

void Window::SendEvent(Object* object) {
    const Ref<Event> event(Cast<Event>(object));
    if (!event)
        return;
    if (m_isForeign) {
        if (m_backendWindow && (event->GetType() == kKeyDown || event->GetType() == kKeyUp))
            m_backendWindow->SendKey(event->GetInput());
        return;
    }
    const Ref<Window> keep(this);
    const auto sendToPressed = [&](Selector selector) {
        Ref<View>& pressed = m_pressed[std::clamp(event->GetButton(), 0, 2)];
        Send(pressed ? pressed.Get() : nullptr, selector, event);
    };
    const auto sendToPressedLast = [&](Selector selector) {
        const Ref<View> pressed = std::exchange(m_pressed[std::clamp(event->GetButton(), 0, 2)], nullptr);
        Send(pressed.Get(), selector, event);
    };
    const auto sendToFirstResponder = [&](Selector selector) {
        const Ref<> responder(GetFirstResponder());
        Send(responder.Get(), selector, event);
    };
    switch (event->GetType()) {
    case kLeftMouseDown:
    case kRightMouseDown:
    case kOtherMouseDown: PressButton(*event); break;
    case kLeftMouseDragged:
        if (m_titlePress == ETitlePress::Move) {
            const Point place = ConvertBaseToScreen(event->GetLocation());
            SetFrameOrigin({place.x - m_titleStart.x, place.y - m_titleStart.y});
        }
        sendToPressed("mouseDragged:"_sel);
        break;
    case kRightMouseDragged: sendToPressed("rightMouseDragged:"_sel); break;
    case kOtherMouseDragged: sendToPressed("otherMouseDragged:"_sel); break;
    case kLeftMouseUp:
        if (std::exchange(m_titlePress, ETitlePress::None) == ETitlePress::Close &&
            ContainsPixel(m_buttons[0]->GetFrame(), event->GetLocation()))
            Send(this, "performClose:"_sel, m_buttons[0]);
        sendToPressedLast("mouseUp:"_sel);
        break;
    case kRightMouseUp: sendToPressedLast("rightMouseUp:"_sel); break;
    case kOtherMouseUp: sendToPressedLast("otherMouseUp:"_sel); break;
    case kMouseCancelled:
        m_titlePress = ETitlePress::None;
        for (Ref<View>& pressed : m_pressed)
            Send(std::exchange(pressed, nullptr).Get(), "mouseCancelled:"_sel, event);
        break;
    case kScrollWheel: Send(Ref<View>(GetHit(event->GetLocation())).Get(), "scrollWheel:"_sel, event); break;
    case kKeyDown: sendToFirstResponder("keyDown:"_sel); break;
    case kKeyUp: sendToFirstResponder("keyUp:"_sel); break;
    case kFlagsChanged: sendToFirstResponder("flagsChanged:"_sel); break;
    }
}

void Window::PressButton(Event& event) {
    const bool isLeft = event.GetType() == kLeftMouseDown;
    const Ref<View> hit(GetHit(event.GetLocation()));
    bool activated = false;
    if (isLeft && !IsKey() && Send<bool>(this, "canBecomeKeyWindow"_sel)) {
        Send(this, "makeKeyAndOrderFront:"_sel, nullptr);
        activated = true;
    }
    if (isLeft && !hit)
        PressTitleBar(event.GetLocation());
    if (!hit || hit->m_window != this || (activated && !Send<bool>(hit.Get(), "acceptsFirstMouse:"_sel, &event)))
        return;
    if (hit.Get() != m_firstResponder && Send<bool>(hit.Get(), "acceptsFirstResponder"_sel)) {
        // A button acts on what was typed so far.
        if (isLeft && Send<bool>(hit.Get(), "takesKeyboardOnPress"_sel))
            Send<bool>(this, "makeFirstResponder:"_sel, hit);
        else
            Send(Ref<>(GetFirstResponder()).Get(), "commitEditing"_sel);
    }
    m_pressed[std::clamp(event.GetButton(), 0, 2)] = hit;
    Send(hit.Get(),
         isLeft                               ? "mouseDown:"_sel
         : event.GetType() == kRightMouseDown ? "rightMouseDown:"_sel
                                              : "otherMouseDown:"_sel,
         &event);
}

bool Window::AwaitsRelease() const {
    return m_titlePress != ETitlePress::None || m_pressed[0] || m_pressed[1] || m_pressed[2];
}

void Window::PressTitleBar(Point point) {
    if (!(m_style & kTitled) || point.y < m_frame.size.height - kTitleHeight)
        return;
    const bool onClose = (m_style & kClosable) && !m_buttons[0]->IsHidden() && ContainsPixel(m_buttons[0]->GetFrame(), point);
    m_titlePress = onClose ? ETitlePress::Close : ETitlePress::Move;
    m_titleStart = point;
}

void Window::Track(const Event& event, bool inside, bool moved) {
    std::vector<Ref<TrackingArea>> areas;
    if (m_contentView)
        for (const Ref<View>& view : m_contentView->GetTree(false))
            areas.insert(areas.end(), view->m_trackingAreas.begin(), view->m_trackingAreas.end());
    if (areas.empty())
        return;

    const Ref<Window> keep(this);
    const auto contains = [&](const TrackingArea& area) {
        const Rect rect = area.m_options & kTrackVisibleRect ? area.m_view->GetBounds() : area.m_rect;
        return inside && ContainsPixel(area.m_view->GetVisibleInWindow(rect), event.GetLocation());
    };
    const auto tell = [&](TrackingArea& area, int type, Selector selector) {
        if (RespondsTo(area.m_owner, selector))
            Send(area.m_owner, selector, event.Copy(type, this, event.GetLocation()));
    };
    for (const Ref<TrackingArea>& area : areas)
        if (area->m_view && area->m_inside && !contains(*area)) {
            area->m_inside = false;
            if (area->m_options & kTrackEnteredAndExited)
                tell(*area, kMouseExited, "mouseExited:"_sel);
        }
    for (const Ref<TrackingArea>& area : areas) {
        if (!area->m_view || !contains(*area))
            continue;
        if (!std::exchange(area->m_inside, true) && (area->m_options & kTrackEnteredAndExited))
            tell(*area, kMouseEntered, "mouseEntered:"_sel);
        if (area->m_view && moved && (area->m_options & kTrackMoved))
            tell(*area, kMouseMoved, "mouseMoved:"_sel);
    }
}

void Window::ForgetView(View& view) {
    const Ref<Window> keep(this);
    for (Ref<View>& pressed : m_pressed)
        if (pressed && pressed->IsWithin(&view))
            Send(std::exchange(pressed, nullptr).Get(), "mouseCancelled:"_sel, Event::Create(kMouseCancelled, this, {}, {}));
    View* const focused = Cast<View>(m_firstResponder);
    if (focused && focused->IsWithin(&view) && !MakeFirstResponder(nullptr))
        m_firstResponder = nullptr;
}

}
