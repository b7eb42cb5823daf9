#include "hosting/HostedEditorWindow.h"

#include "gui/OS.h"
#include "gui/osx/HostWindows.h"
#include "platform/appkit/HostWindow.h"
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

NativeObject* CHostedEditorWindow::GetHandle() const {
    return m_window ? OSX::GetCarbonWindowRef(m_window) : nullptr;
}

void CHostedEditorWindow::FitToView() {
    if (m_window) OSX::FitCarbonWindowToView(m_window, m_view);
}

void CHostedEditorWindow::FollowVisibility() {
    if (auto* window = Foundation::Cast<AppKit::HostWindow>(GetHandle()))
        window->Show(OS::IsWindowVisible(OS::GetOwningWindow(m_window)));
}

}
