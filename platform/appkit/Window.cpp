#include "platform/appkit/Window.h"

#include <algorithm>
#include <cmath>

#include "platform/appkit/Application.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/View.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"
#include "platform/quartz/Region.h"

namespace AppKit {

namespace {

constexpr float kTitleButtonSize = 12;

// clang-format off
const NativeClass<Window> windowClass("NSResponder",
    {
        Method<&Window::Init>("initWithContentRect:styleMask:backing:defer:"),
        Method<&Window::InitWithHostWindow>("initWithWindowRef:"),
        Method<&Window::GetHostWindow>("windowRef"),
        Method<&Window::GetFrame>("frame"),
        Method<&Window::SetFrame>("setFrame:display:"),
        Method<&Window::SetFrameOrigin>("setFrameOrigin:"),
        Method<&Window::SetFrameTopLeft>("setFrameTopLeftPoint:"),
        Method<&Window::SetContentSize>("setContentSize:"),
        Method<&Window::Center>("center"),
        Method("contentRectForFrameRect:",
               +[](Object* self, Selector, Rect frame) { return Window::GetContentRect(frame, static_cast<Window*>(self)->GetStyle()); }),
        Method("frameRectForContentRect:",
               +[](Object* self, Selector, Rect content) { return Window::GetFrameRect(content, static_cast<Window*>(self)->GetStyle()); }),
        Method<&Window::GetContentView>("contentView"),
        Method<&Window::SetContentView>("setContentView:"),
        Method<&Window::OrderFront>("orderFront:"),
        Method<&Window::OrderOut>("orderOut:"),
        Method<&Window::MakeKeyAndOrderFront>("makeKeyAndOrderFront:"),
        Method<&Window::OrderRelativeTo>("orderWindow:relativeTo:"),
        Method<&Window::IsVisible>("isVisible"),
        Method<&Window::MakeKey>("makeKeyWindow"),
        Method<&Window::IsKey>("isKeyWindow"),
        Method("becomeKeyWindow", +[](Object*, Selector) {}),
        Method("resignKeyWindow", +[](Object*, Selector) {}),
        Method("canBecomeKeyWindow", +[](Object* self, Selector) { return (static_cast<Window*>(self)->GetStyle() & kTitled) != 0; }),
        Method("acceptsFirstResponder", +[](Object*, Selector) { return true; }),
        Method<&Window::MakeFirstResponder>("makeFirstResponder:"),
        Method<&Window::GetFirstResponder>("firstResponder"),
        Method<&Window::Close>("close"),
        Method<&Window::PerformClose>("performClose:"),
        Method<&Window::SetReleasedWhenClosed>("setReleasedWhenClosed:"),
        Method<&Window::GetParent>("parentWindow"),
        Method<&Window::GetChildWindows>("childWindows"),
        Method<&Window::AddChild>("addChildWindow:ordered:"),
        Method<&Window::RemoveChild>("removeChildWindow:"),
        Method<&Window::SetOwner>("setOwnerWindow:"),
        Method<&Window::GetLevel>("level"),
        Method<&Window::SetLevel>("setLevel:"),
        Method<&Window::GetAlpha>("alphaValue"),
        Method<&Window::SetAlpha>("setAlphaValue:"),
        Method<&Window::GetTitle>("title"),
        Method<&Window::SetTitle>("setTitle:"),
        Method<&Window::GetNumber>("windowNumber"),
        Method<&Window::GetStyle>("styleMask"),
        Method<&Window::ConvertBaseToScreen>("convertBaseToScreen:"),
        Method<&Window::ConvertScreenToBase>("convertScreenToBase:"),
        Method<&Window::SendEvent>("sendEvent:"),
        Method<&Window::KeyDown>("keyDown:"),
        Method<&Window::SetDefaultButtonCell>("setDefaultButtonCell:"),
        Method<&Window::GetDefaultButtonCell>("defaultButtonCell"),
        Method<&Window::GetStandardButton>("standardWindowButton:"),
        Method("setHasShadow:", +[](Object*, Selector, bool) {}),
        Method("setExcludedFromWindowsMenu:", +[](Object*, Selector, bool) {}),
        Method<&Window::SetSelectsKeyView>("setAutorecalculatesKeyViewLoop:"),
        Method("recalculateKeyViewLoop", +[](Object*, Selector) {}),
    },
    {
        Method("contentRectForFrameRect:styleMask:",
               +[](Object*, Selector, Rect frame, int style) { return Window::GetContentRect(frame, style); }),
        Method("frameRectForContentRect:styleMask:",
               +[](Object*, Selector, Rect content, int style) { return Window::GetFrameRect(content, style); }),
    });

const NativeClass<Panel> panelClass("NSWindow", {
    Method("initWithContentRect:styleMask:backing:defer:",
           +[](Object* self, Selector, Rect content, int style, int backing, bool defer) {
               Panel* const panel = static_cast<Panel*>(self);
               panel->SetReleasedWhenClosed(false);
               return panel->Init(content, style, backing, defer);
           }),
});
// clang-format on

float GetTitleHeight(int style) {
    return style & kTitled ? Window::kTitleHeight : 0;
}

}

Window::Window() : m_dirty(Quartz::Region::Create()) {
    Application::Get().AddWindow(*this);
}

Window::~Window() {
    if (m_hostWindow)
        m_hostWindow->m_window = nullptr;
    Application::Get().RemoveWindow(*this);
    m_firstResponder = nullptr;
    for (const Ref<Window>& child : m_children)
        child->m_parent = nullptr;
    for (const Ref<View>& button : m_buttons)
        if (button)
            button->m_window = nullptr;
    if (m_contentView)
        m_contentView->MoveToWindow(nullptr);
}

Object* Window::Init(Rect contentRect, int style, int, bool) {
    Object* const self = Send<Object*>(this, "init"_sel);
    if (self != this)
        return self;
    m_style = style;
    m_frame = GetFrameRect(contentRect, style);
    if (style & kTitled)
        for (int i = 0; i < 3; ++i) {
            m_buttons[i] = Make<View>();
            m_buttons[i]->m_window = this;
        }
    const Ref<View> content = Make<View>();
    Send<Object*>(content.Get(), "initWithFrame:"_sel, Rect());
    SetContentView(content);
    SetContentFrame();
    return this;
}

Rect Window::GetContentRect(Rect frame, int style) {
    return {frame.origin, {frame.size.width, std::max(frame.size.height - GetTitleHeight(style), 0.0f)}};
}

Rect Window::GetFrameRect(Rect content, int style) {
    return {content.origin, {content.size.width, content.size.height + GetTitleHeight(style)}};
}

Quartz::IntRectangle Window::GetScreenFrame() const {
    const int width = std::max(static_cast<int>(std::lround(m_frame.size.width)), 1);
    const int height = std::max(static_cast<int>(std::lround(m_frame.size.height)), 1);
    const int bottom = static_cast<int>(std::lround(m_frame.origin.y));
    return {static_cast<int>(std::lround(m_frame.origin.x)), Application::Get().GetScreen().height - bottom - height, width, height};
}

Object* Window::InitWithHostWindow(Object* object) {
    const Ref<HostWindow> hostWindow(Cast<HostWindow>(object));
    const Quartz::IntRectangle frame = hostWindow ? hostWindow->GetFrame() : Quartz::IntRectangle();
    Object* const self = Init(
        Rect(static_cast<float>(frame.x), static_cast<float>(Application::Get().GetScreen().height - frame.y - frame.height),
             static_cast<float>(frame.width), static_cast<float>(frame.height)),
        kBorderless, 2, true);
    if (self != this || !hostWindow)
        return self;
    m_hostWindow = hostWindow;
    hostWindow->m_window = this;
    if (hostWindow->GetNumber()) {
        m_isForeign = true;
        m_backendWindow = Application::Get().GetBackend().AdoptWindow(hostWindow->GetNumber());
        m_visible = true;
        FollowBackendWindow();
    } else if (hostWindow->IsVisible()) {
        OrderFront(nullptr);
    }
    return this;
}

Object* Window::GetHostWindow() {
    if (!m_hostWindow) {
        m_hostWindow = Make<HostWindow>();
        m_hostWindow->m_window = this;
    }
    return m_hostWindow;
}

void Window::FollowBackendWindow() {
    if (!m_backendWindow)
        return;
    const Quartz::IntRectangle frame = m_backendWindow->GetFrame();
    const float bottom = static_cast<float>(Application::Get().GetScreen().height - frame.y - frame.height);
    // Its size is followed only where it is another's: ours is not always a whole number.
    const Size size = m_isForeign ? Size{static_cast<float>(frame.width), static_cast<float>(frame.height)} : m_frame.size;
    SetFrame(Rect({static_cast<float>(frame.x), bottom}, size), false);
}

void Window::SetContentFrame() {
    for (int i = 0; i < 3; ++i)
        if (m_buttons[i])
            m_buttons[i]->m_frame = Rect(8 + 20 * static_cast<float>(i), m_frame.size.height - (kTitleHeight + kTitleButtonSize) / 2,
                                         kTitleButtonSize, kTitleButtonSize);
    if (m_contentView)
        Send(m_contentView.Get(), "setFrame:"_sel, Rect({}, GetContentRect(m_frame, m_style).size));
}

void Window::SetFrame(Rect frame, bool display) {
    const Rect previous = m_frame;
    if (frame != previous) {
        const Ref<Window> keep(this);
        m_frame = frame;
        const bool resized = frame.size != previous.size;
        if (m_backendWindow)
            m_backendWindow->Place(GetScreenFrame());
        if (resized)
            SetContentFrame();
        // Their place is kept as seen from the top left corner, which also stays when a window grows.
        const Point moved{frame.origin.x - previous.origin.x, frame.GetTop() - previous.GetTop()};
        if (moved != Point()) {
            const std::vector<Ref<Window>> children = m_children;
            for (const Ref<Window>& child : children)
                Send(child.Get(), "setFrameOrigin:"_sel, Point{child->m_frame.origin.x + moved.x, child->m_frame.origin.y + moved.y});
        }
        if (resized)
            PostNotification(kWindowDidResize, this);
        if (frame.origin != previous.origin)
            PostNotification(kWindowDidMove, this);
    }
    if (display)
        Display();
}

void Window::SetContentSize(Size size) {
    const Rect content = GetContentRect(m_frame, m_style);
    const float top = content.GetTop();
    SetFrame(GetFrameRect(Rect(content.origin.x, top - size.height, size.width, size.height), m_style), false);
}

void Window::Center() {
    const Quartz::IntRectangle screen = Application::Get().GetScreen();
    SetFrameOrigin({std::floor((screen.width - m_frame.size.width) / 2), std::floor((screen.height - m_frame.size.height) / 2)});
}

Object* Window::GetContentView() const {
    return m_contentView;
}

void Window::SetContentView(Object* added) {
    const Ref<Window> keep(this);
    const Ref<View> view(Cast<View>(added));
    if (view == m_contentView)
        return;
    if (view)
        view->RemoveFromSuperview();
    if (const Ref<View> previous = std::exchange(m_contentView, nullptr))
        previous->MoveToWindow(nullptr);
    m_contentView = view;
    if (view) {
        view->MoveToWindow(this);
        SetContentFrame();
    }
    Invalidate({{}, m_frame.size});
}

void Window::Close() {
    if (m_closing)
        return;
    const Ref<Window> keep(this);
    m_closing = true;
    Send(Ref<>(GetFirstResponder()).Get(), "commitEditing"_sel);
    PostNotification(kWindowWillClose, this);
    if (m_parent)
        m_parent->RemoveChild(this);
    OrderOut(nullptr);
    Application::Get().EndSheet(this, kModalAborted);
    m_closing = false;
    if (m_releasedWhenClosed)
        Release(this);
}

void Window::PerformClose(Object*) {
    if (!(m_style & kClosable))
        return;
    const Ref<Window> keep(this);
    if (RespondsTo(this, "windowShouldClose:"_sel) && !Send<bool>(this, "windowShouldClose:"_sel, this))
        return;
    Send(this, "close"_sel);
}

void Window::SetAlpha(float alpha) {
    m_alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (m_backendWindow)
        m_backendWindow->SetAlpha(m_alpha);
}

Object* Window::GetTitle() const {
    return MakeString(m_title);
}

void Window::SetTitle(Object* title) {
    m_title = GetText(title);
    if (m_backendWindow)
        m_backendWindow->SetTitle(m_title);
    if (m_style & kTitled)
        Invalidate(Rect(0, m_frame.size.height - kTitleHeight, m_frame.size.width, kTitleHeight));
}

void Window::SetDefaultButtonCell(Object* cell) {
    m_defaultButtonCell = cell;
}

Object* Window::GetDefaultButtonCell() const {
    return m_defaultButtonCell;
}

Object* Window::GetStandardButton(int kind) const {
    return kind >= 0 && kind < 3 ? m_buttons[kind].Get() : nullptr;
}

}
