// Which windows are on the screen, and which lies in front of which.

#include <algorithm>

#include "platform/appkit/Application.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

int GetWindowLevel(int key) {
    constexpr int screenSaverKey = 13;
    return key == screenSaverKey ? kScreenSaverLevel : kNormalLevel;
}

void Window::ShowOnScreen(bool visible) {
    if (visible == m_visible)
        return;
    m_visible = visible;
    if (visible && !m_backendWindow) {
        m_backendWindow = Application::Get().GetBackend().CreateWindow({GetScreenFrame(), m_transient});
        if (m_backendWindow) {
            AnnounceCarrier();
            m_backendWindow->SetTitle(m_title);
            m_backendWindow->SetAlpha(m_alpha);
        }
    }
    if (visible) {
        // The picture is there from the first moment on.
        Display();
        Application::Get().PutInOrder(*this);
    }
    if (m_backendWindow)
        m_backendWindow->Show(visible);
    if (!visible)
        Application::Get().TakeOutOfOrder(*this);

    for (const Ref<Window>& child : std::vector<Ref<Window>>(m_children))
        if (visible ? child->m_hiddenWithParent : child->m_visible) {
            child->ShowOnScreen(visible);
            child->m_hiddenWithParent = !visible;
        }
}

void Window::OrderFront(Object*) {
    const Ref<Window> keep(this);
    m_hiddenWithParent = false;
    if (m_visible)
        Application::Get().PutInOrder(*this);
    else
        ShowOnScreen(true);
}

void Window::OrderOut(Object*) {
    const Ref<Window> keep(this);
    m_hiddenWithParent = false;
    ShowOnScreen(false);
}

void Window::MakeKeyAndOrderFront(Object* sender) {
    const Ref<Window> keep(this);
    Send(this, "orderFront:"_sel, sender);
    Send(this, "makeKeyWindow"_sel);
}

void Window::OrderRelativeTo(int order, int windowNumber) {
    if (order == 0) {
        OrderOut(nullptr);
        return;
    }
    const Ref<Window> keep(this);
    ShowOnScreen(true);
    for (Window* each : Application::Get().GetOrder())
        if (each != this && each->m_number == windowNumber) {
            Application::Get().PutInOrder(*this, each, order);
            break;
        }
}

Object* Window::GetChildWindows() const {
    return Autorelease(Array::Create(std::vector<Ref<>>(m_children.begin(), m_children.end())).Detach());
}

bool Window::IsAncestorOf(const Window* window) const {
    for (; window; window = window->m_parent)
        if (window == this)
            return true;
    return false;
}

void Window::AddChild(Object* added, int order) {
    const Ref<Window> child(Cast<Window>(added));
    if (!child || child->Carries(this))
        return;
    if (child->m_parent)
        child->m_parent->RemoveChild(child);
    child->m_parent = this;
    child->m_owner = nullptr;
    child->AnnounceCarrier();
    m_children.insert(order == kBelow ? m_children.begin() : m_children.end(), child);
    if (m_visible)
        Application::Get().PutInOrder(*this);
}

void Window::RemoveChild(Object* removed) {
    const Ref<Window> child(Cast<Window>(removed));
    if (!child || child->m_parent != this)
        return;
    child->m_parent = nullptr;
    child->m_hiddenWithParent = false;
    child->AnnounceCarrier();
    std::erase(m_children, child);
}

void Window::SetOwner(Object* object) {
    Window* const owner = Cast<Window>(object);
    if (owner == m_owner || m_parent || Carries(owner))
        return;
    m_owner = owner;
    AnnounceCarrier();
    if (owner && m_visible)
        Application::Get().PutInOrder(*this);
}

bool Window::Carries(const Window* window) const {
    for (; window; window = window->GetCarrier())
        if (window == this)
            return true;
    return false;
}

void Window::AnnounceCarrier() {
    if (m_backendWindow && !m_isForeign)
        m_backendWindow->SetOwner(GetCarrier() ? GetCarrier()->GetBackendWindow() : nullptr);
    for (Window* each : Application::Get().m_windows)
        if (each->GetCarrier() == this)
            each->AnnounceCarrier();
}

int Window::GetShownLevel() const {
    return GetCarrier() ? std::max(m_level, GetCarrier()->GetShownLevel()) : m_level;
}

void Window::SetLevel(int level) {
    if (level == m_level)
        return;
    m_level = level;
    if (m_visible)
        Application::Get().PutInOrder(*this);
}

void Application::PutInOrder(Window& window, Window* other, int order) {
    // Where the windows of others lie is their own affair.
    if (window.IsForeign())
        return;
    // With those that it carries, which stay in front of it in the order that they had.
    std::vector<Window*> moved{&window};
    std::vector<Window*> rest;
    for (Window* each : m_order)
        if (each != &window)
            (each != other && window.Carries(each) ? moved : rest).push_back(each);
    std::rotate(moved.begin(), moved.begin() + 1, moved.end());

    auto place = std::find(rest.begin(), rest.end(), other);
    if (place == rest.end())
        place = rest.begin();
    else if (order < 0)
        ++place;
    rest.insert(place, moved.begin(), moved.end());

    std::stable_sort(rest.begin(), rest.end(),
                     [](const Window* a, const Window* b) { return a->GetShownLevel() > b->GetShownLevel(); });
    m_order = std::move(rest);
    OrderChanged();
}

void Application::TakeOutOfOrder(Window& window) {
    if (!std::erase(m_order, &window))
        return;
    OrderChanged();
    // The release goes to whatever lies under the pointer then.
    if (m_pressedWindow == &window)
        m_pressedButtons = 0;
    if (m_keyWindow != &window)
        return;
    SetKeyWindow(nullptr);
    const std::vector<Ref<Window>> order(m_order.begin(), m_order.end());
    for (const Ref<Window>& next : order)
        if (!IsBlocked(next) && Send<bool>(next.Get(), "canBecomeKeyWindow"_sel)) {
            SetKeyWindow(next);
            break;
        }
}

void Application::OrderChanged() {
    m_trackingChanged = true;
    if (!m_backend)
        return;
    std::vector<IBackendWindow*> windows;
    for (const Window* window : m_order)
        if (window->m_backendWindow)
            windows.push_back(window->m_backendWindow.get());
    m_backend->SetOrder(windows);
}

}
