// Who has the keyboard, and where Tab takes it.

#include <algorithm>

#include "platform/appkit/Application.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

void Window::MakeKey() {
    if (!IsKey() && Send<bool>(this, "canBecomeKeyWindow"_sel))
        Application::Get().SetKeyWindow(this);
}

bool Window::IsKey() const {
    return Application::Get().GetKey() == this;
}

Object* Window::GetFirstResponder() const {
    return m_firstResponder ? static_cast<Object*>(m_firstResponder) : const_cast<Window*>(this);
}

bool Window::MakeFirstResponder(Object* wanted) {
    const Ref<Window> keep(this);
    Ref<Responder> responder(Cast<Responder>(wanted));
    if (responder == this)
        responder = nullptr;
    if (responder == m_firstResponder)
        return true;
    if (responder && !Send<bool>(responder.Get(), "acceptsFirstResponder"_sel))
        return false;
    if (const Ref<Responder> previous = m_firstResponder) {
        if (!Send<bool>(previous.Get(), "resignFirstResponder"_sel))
            return false;
        // Giving up the keyboard may have moved it on already.
        if (m_firstResponder != previous)
            return m_firstResponder == responder;
        m_firstResponder = nullptr;
    }
    if (!responder)
        return true;
    m_firstResponder = responder;
    if (Send<bool>(responder.Get(), "becomeFirstResponder"_sel))
        return true;
    if (m_firstResponder == responder)
        m_firstResponder = nullptr;
    return false;
}

void Window::KeyDown(Object* event) {
    const Event* const key = Cast<Event>(event);
    if (key && key->GetKey() == kTab)
        SelectNextKeyView(nullptr, key->GetModifiers() & kShiftKey);
}

bool Window::SelectNextKeyView(View* from, bool backwards) {
    struct Place {
        Ref<View> view;
        Rect rect;
    };
    const Ref<Window> keep(this);
    std::vector<Place> places;
    if (!m_contentView || m_contentView->IsHidden())
        return false;
    for (const Ref<View>& view : m_contentView->GetTree(true))
        if (Send<bool>(view.Get(), "canBecomeKeyView"_sel) && Send<bool>(view.Get(), "acceptsFirstResponder"_sel))
            places.push_back({view, view->ConvertRectTo(view->GetBounds(), nullptr)});

    // Row by row from the top: what begins above the middle of a row's first view belongs to that row.
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.rect.GetTop() > b.rect.GetTop(); });
    for (auto row = places.begin(); row != places.end();) {
        const float middle = row->rect.origin.y + row->rect.size.height / 2;
        const auto next = std::find_if(row + 1, places.end(), [&](const Place& place) { return place.rect.GetTop() <= middle; });
        std::stable_sort(row, next, [](const Place& a, const Place& b) { return a.rect.origin.x < b.rect.origin.x; });
        row = next;
    }

    const int count = static_cast<int>(places.size());
    const auto found = std::find_if(places.begin(), places.end(), [&](const Place& place) { return place.view == from; });
    int index = found != places.end() ? static_cast<int>(found - places.begin()) : backwards ? count : -1;
    for (int i = 0; i < count; ++i) {
        index = (index + (backwards ? -1 : 1) + count) % count;
        if (places[index].view == from)
            break;
        if (Send<bool>(this, "makeFirstResponder:"_sel, places[index].view))
            return true;
    }
    return false;
}

}
