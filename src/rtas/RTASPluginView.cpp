#include "rtas/RTASPluginView.h"

#include <algorithm>

#include "gui/OS.h"
#include "gui/osx/HostWindows.h"
#include "gui/osx/Window.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/rtas/Bundle.h"
#include "platform/rtas/Process.h"
#include "plugin/ICustomPluginGUI.h"

namespace NexelExt::RTASPlugin {

using namespace Nexel;
using Foundation::Cast;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Send;
using GUI::NativeObject;
using GUI::OSX::CAutoreleasePool;

namespace {

constexpr std::int16_t kViewResized = 38;

SRTASRect ToHostRect(const Core::C2DSize& size) {
    const auto fit = [](int length) { return static_cast<std::int16_t>(std::clamp(length, 0, INT16_MAX)); };
    return {0, 0, fit(size.height), fit(size.width)};
}

template <class... Arguments>
Ref<> CreateNative(const char* className, Foundation::Selector init, Arguments... arguments) {
    return Ref<>::Adopt(Send<NativeObject*>(Class::Find(className)->CreateInstance(), init, arguments...));
}

}

/// The borderless window that an editor lies in, a child of the host's.
class CMyRTASWindow : public GUI::CWindow {
public:
    bool CreateIn(NativeObject* hostWindow) override {
        SetTitle("__TVRCMyRTASWindow");
        if (!CreateNativeWindow(nullptr, Class::Find(AppKit::Window::kClassName), "CGUIWindow", AppKit::kBorderless))
            return false;
        Send(m_native, "setExcludedFromWindowsMenu:"_sel, true);
        Send(m_native, "setHasShadow:"_sel, false);
        AttachTo(hostWindow);
        return true;
    }

    void AttachTo(NativeObject* hostWindow) { SetOwner(hostWindow, true); }

protected:
    void OnKeyEvent(GUI::Private::COSXNativeNSEvent& event) override {
        // The host's shortcuts belong to the window with its document; the plug-in's window is only the second choice.
        const auto* const hostWindow = Cast<AppKit::HostWindow>(GUI::OSX::GetCarbonWindowRef(GetOwningWindow()));
        if (event.GetSelector() != "keyDown:"_sel || !hostWindow || !hostWindow->PassKeyToDocumentWindow(event.GetNSEvent()))
            CWindow::OnKeyEvent(event);
    }
};

CRTASPluginViewHelper::CRTASPluginViewHelper(Audio::Plugin::ICustomPluginGUI& editor, CProcess& process)
    : m_editor(editor), m_process(process), m_window(std::make_unique<CMyRTASWindow>()) {
    const CAutoreleasePool pool;
    m_spareView = CreateNative(AppKit::View::kClassName, "init"_sel);
    m_editor.GetSizeChangeEvent().AddListener(m_sizeListener);
    m_editor.GetOpacityChangeEvent().AddListener(m_opacityListener);
    SetMainLoop([] { AppKit::Application::Get().RunDue(); });
    AppKit::Application::Get().SetHostCheck(&MayWaitForUser);
}

CRTASPluginViewHelper::~CRTASPluginViewHelper() {
    const CAutoreleasePool pool;
    m_editor.GetSizeChangeEvent().RemoveListener(&m_sizeListener);
    m_editor.GetOpacityChangeEvent().RemoveListener(&m_opacityListener);
    Close();
    m_spareView = nullptr;
}

SRTASRect CRTASPluginViewHelper::GetViewRect() {
    const CAutoreleasePool pool;
    if (!m_isOpen)
        m_editor.Open(m_spareView.Get());
    return ToHostRect(m_editor.GetSize());
}

bool CRTASPluginViewHelper::SetHostPort(const SRTASPort* port) {
    const CAutoreleasePool pool;
    if (port)
        return port->window != 0 && Open(*port);
    Close();
    return true;
}

bool CRTASPluginViewHelper::Open(const SRTASPort& port) {
    // The old one goes first: only one window can stand for the host's, which may be the same again.
    m_window->Show(false);
    m_window->AttachTo(nullptr);
    m_hostWindow = nullptr;
    m_hostWindow = CreateNative(AppKit::Window::kClassName, "initWithWindowRef:"_sel, AppKit::HostWindow::Adopt(port.window));
    if (m_window->IsSystemObjectCreated()) {
        m_window->AttachTo(m_hostWindow.Get());
    } else {
        m_window->SetSize({});
        m_window->CreateIn(m_hostWindow.Get());
    }

    // The skin may have a question for the user, during which the host can take this window away, or bring another.
    m_isOpen = m_window->IsSystemObjectCreated() && m_editor.Open(m_window->GetContentWidget()->GetNativeHandle()) &&
               m_window->IsSystemObjectCreated();
    if (!m_isOpen)
        return false;

    // Hosts that have a bar of their own above or beside the editor say so by bounds that begin before 0.
    Core::C2DPoint position = GUI::OS::GetViewScreenPosition(Send<NativeObject*>(m_hostWindow.Get(), "contentView"_sel));
    if (port.bounds.top <= 0 && port.bounds.left <= 0)
        position += Core::C2DVector(-port.bounds.left, -port.bounds.top);
    m_lastSize = m_editor.GetSize();
    m_window->SetPosition(position);
    m_editor.Show(true);
    m_window->GetContentWidget()->SetSize(m_lastSize);
    m_window->Show(true);
    OnEditorOpacityChanged();
    return true;
}

void CRTASPluginViewHelper::Close() {
    m_isOpen = false;
    m_editor.Close();
    m_window->Show(false);
    m_window->DestroySystemObject();
    m_hostWindow = nullptr;
}

void CRTASPluginViewHelper::OnEditorSizeChanged() {
    CPlugInView* const view = m_process.GetCurrentView();
    if (!m_isOpen || !view || m_editor.GetSize() == m_lastSize)
        return;

    const CAutoreleasePool pool;
    m_lastSize = m_editor.GetSize();
    const SRTASRect rectangle = ToHostRect(m_lastSize);
    view->SetRectangle(rectangle.top, rectangle.left, rectangle.bottom, rectangle.right);
    if (GUI::IWidget* content = m_window->GetContentWidget())
        content->SetSize(m_lastSize);

    const std::uint32_t reference = m_process.GetHostReference();
    const SRTASHostCommand command{reference,
                                   {FourCharCode("SETV"), FourCharCode("WNRS"), FourCharCode("DGDN"), FourCharCode("Proc")},
                                   reference,
                                   {},
                                   kViewResized};
    CDSPDoHostCommand(&command);
}

void CRTASPluginViewHelper::OnEditorOpacityChanged() {
    // The host may have changed it behind the wrapper's back, which would then take the same value for no change.
    for (const double alpha : {0.0, m_editor.GetOpacity()})
        Send(m_hostWindow.Get(), "setAlphaValue:"_sel, static_cast<float>(alpha));
}

bool CRTASPluginViewHelper::GetPicture(SRTASPicture& picture) {
    const auto* const window = Cast<AppKit::Window>(m_window->GetNativeHandle());
    if (!m_isOpen || !window)
        return false;
    AppKit::Application::Get().RunDue();
    Quartz::Context* const drawn = window->GetPicture();
    if (!drawn)
        return false;

    m_pixels.clear();
    for (int y = 0; y < drawn->GetHeight(); ++y) {
        const auto* const row =
            reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->GetPixels()) + y * drawn->GetBytesPerRow());
        std::transform(row, row + drawn->GetWidth(), std::back_inserter(m_pixels),
                       [](std::uint32_t pixel) { return pixel & 0xffffff; });
    }
    picture = {drawn->GetWidth(), drawn->GetHeight(), m_pixels.data()};
    return true;
}

}
