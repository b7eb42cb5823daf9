#include "hosting/HostedEditorWindow.h"

#include "gui/OS.h"
#include "gui/osx/HostWindows.h"
#include "platform/appkit/Backend.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace Nexel::Audio::PluginHost {

using namespace GUI;

void CHostedEditorWindow::Open(NativeObject* view, const Core::C2DSize& size) {
    Close();
    m_view = view;
    m_window = Foundation::Ref<>::Adopt(OSX::CreateCarbonChildWindow(view, size));
    FitToView();
}

void CHostedEditorWindow::Close() {
    if (m_window) {
        OS::SetOwningWindow(m_window, nullptr);
        OS::CloseWindow(m_window);
    }
    m_window = nullptr;
    m_view = nullptr;
}

void* CHostedEditorWindow::GetEditorHandle() {
    auto* window = Foundation::Cast<AppKit::Window>(m_window.Get());
    if (!window) return nullptr;
    // The system doesn't know a window that was never shown.
    if (!window->GetBackendWindow()) {
        Show(true);
        Show(false);
    }
    const AppKit::IBackendWindow* shown = window->GetBackendWindow();
    const unsigned long number = shown ? shown->GetNumber() : 0;
    return number ? reinterpret_cast<void*>(number) : OSX::GetCarbonWindowRef(m_window);
}

void CHostedEditorWindow::FitToView() {
    if (m_window) OSX::FitCarbonWindowToView(m_window, m_view);
}

void CHostedEditorWindow::Show(bool visible) {
    if (auto* window = Foundation::Cast<AppKit::HostWindow>(m_window ? OSX::GetCarbonWindowRef(m_window) : nullptr)) window->Show(visible);
}

void CHostedEditorWindow::FollowVisibility() {
    if (m_window) Show(OS::IsWindowVisible(OS::GetOwningWindow(m_window)));
}

}
