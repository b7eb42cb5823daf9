#include "hosting/HostedEditor.h"

#include <algorithm>
#include <utility>

#include "gui/OS.h"
#include "gui/osx/HostWindows.h"
#include "hosting/HostedParam.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/Backend.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/Window.h"
#include "platform/appkit/WindowManagerNames.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"

namespace Nexel::Audio::PluginHost {

using namespace GUI;

namespace {

/// In pixels.
constexpr int kLargestSide = 1 << 14;
/// Of the child window, for plug-ins that don't tell theirs before they are open.
constexpr Core::C2DSize kFirstSize(320, 200);

bool IsButtonDown() {
    return AppKit::Application::Get().GetBackend().IsButtonDown();
}

AppKit::IBackendWindow* GetSystemWindow(NativeObject* object) {
    const auto* window = Foundation::Cast<AppKit::Window>(object);
    return window ? window->GetBackendWindow() : nullptr;
}

}

CHostedEditor::CHostedEditor() {
    m_notifier.GetEventProvider().AddListener(m_onShowHide);
}

bool CHostedEditor::Open(void* parentView) {
    const Foundation::AutoreleasePool pool;
    Close();
    // Plug-ins draw by themselves, and take a display for granted.
    if (!parentView || !AppKit::Application::Get().IsAttended())
        return false;
    m_parentView = static_cast<NativeObject*>(parentView);
    m_thread = std::this_thread::get_id();
    m_wantedSize = 0;
    const AppKit::WindowManagerNames names;
    m_hasBeenOpen = true;
    RememberValues();
    m_isOpen = OpenPluginView(m_parentView);
    if (!m_isOpen) {
        Close();
        return false;
    }
    FitChildWindow();
    FollowVisibility();
    return true;
}

void CHostedEditor::Close() {
    const Foundation::AutoreleasePool pool;
    if (std::exchange(m_isOpen, false))
        ClosePluginView();
    EndDrag();
    ForgetValues();
    m_thread = std::thread::id();
    m_notifier.SetWindow(nullptr);
    if (m_childWindow) {
        OS::SetOwningWindow(m_childWindow, nullptr);
        OS::CloseWindow(m_childWindow);
    }
    m_childWindow = nullptr;
    m_parentView = nullptr;
    ApplySize({});
}

void CHostedEditor::Idle() {
    if (!m_isOpen)
        return;
    const Foundation::AutoreleasePool pool;
    IdlePluginView();
    if (!m_dragged.empty() && !IsButtonDown())
        EndDrag();
    RememberValues();
    if (const std::uint32_t wanted = m_wantedSize.exchange(0))
        Resize(wanted >> 16, wanted & 0xffff);
}

void CHostedEditor::OnValueChange(CHostedParam& param) {
    // Some tell of what happens in `BeginEdit`, too.
    if (!IsOpenHere() || std::ranges::find(m_dragged, &param) != m_dragged.end() || param.IsCaptured() || !IsButtonDown())
        return;
    m_dragged.push_back(&param);
    param.BeginEdit();
}

void CHostedEditor::EndDrag() {
    for (CHostedParam* param : std::exchange(m_dragged, {}))
        param->EndCapture();
}

void CHostedEditor::Resize(std::int64_t width, std::int64_t height) {
    if (width < 0 || width > kLargestSide || height < 0 || height > kLargestSide)
        return;
    if (IsOpenHere())
        ApplySize({static_cast<int>(width), static_cast<int>(height)});
    else
        m_wantedSize = static_cast<std::uint32_t>(width << 16 | height);
}

void CHostedEditor::ApplySize(const Core::C2DSize& size) {
    if (size == m_size)
        return;
    m_size = size;
    m_sizeChangeEvent.Notify();
    FitChildWindow();
}

void* CHostedEditor::OpenChildWindow() {
    m_childWindow =
        Foundation::Ref<>::Adopt(OSX::CreateCarbonChildWindow(m_parentView, m_size == Core::C2DSize() ? kFirstSize : m_size));
    auto* window = Foundation::Cast<AppKit::Window>(m_childWindow.Get());
    if (!window)
        return nullptr;
    // A window manager would place and stack it apart from the window that it belongs in.
    window->SetTransient(true);
    FitChildWindow();
    m_notifier.SetWindow(OS::GetViewWindow(m_parentView));
    // The system doesn't know a window that was never shown.
    if (!window->GetBackendWindow()) {
        ShowChildWindow(true);
        ShowChildWindow(false);
    }
    // The plug-in has a connection of its own, on which a window that isn't there yet is a fatal error.
    AppKit::Application::Get().GetBackend().Synchronize();
    const AppKit::IBackendWindow* shown = window->GetBackendWindow();
    const unsigned long number = shown ? shown->GetNumber() : 0;
    return number ? reinterpret_cast<void*>(number) : OSX::GetCarbonWindowRef(m_childWindow);
}

void CHostedEditor::FitChildWindow() {
    if (m_childWindow)
        OSX::FitCarbonWindowToView(m_childWindow, m_parentView);
}

void CHostedEditor::ShowChildWindow(bool visible) {
    if (auto* window = Foundation::Cast<AppKit::HostWindow>(OSX::GetCarbonWindowRef(m_childWindow)))
        window->Show(visible);
}

void CHostedEditor::FollowVisibility() {
    const Foundation::AutoreleasePool pool;
    if (!m_childWindow)
        return;
    NativeObject* owner = OS::GetOwningWindow(m_childWindow);
    // The owner isn't known to the system before it is first shown.
    if (AppKit::IBackendWindow* own = GetSystemWindow(m_childWindow), *container = GetSystemWindow(owner); own && container)
        own->Embed(*container);
    ShowChildWindow(OS::IsWindowVisible(owner));
}

}
