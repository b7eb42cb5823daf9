#include "platform/appkit/HostWindow.h"

#include "platform/appkit/Application.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace AppKit {

namespace {

const NativeClass<HostWindow> hostWindowClass("NSObject", {});

}

Ref<HostWindow> HostWindow::Adopt(unsigned long number) {
    Ref<HostWindow> result = Make<HostWindow>();
    result->m_number = number;
    return result;
}

Ref<HostWindow> HostWindow::Create(int windowClass, const Quartz::IntRectangle& frame) {
    Ref<HostWindow> result = Make<HostWindow>();
    result->m_class = windowClass;
    result->m_frame = frame;
    return result;
}

Quartz::IntRectangle HostWindow::GetFrame() const {
    return m_window ? m_window->GetScreenFrame() : m_frame;
}

bool HostWindow::IsVisible() const {
    return m_window ? m_window->IsVisible() : m_visible;
}

bool HostWindow::PassKeyToDocumentWindow(Object* event) const {
    const Event* const key = Cast<Event>(event);
    const IBackendWindow* const own = key && m_window && m_window->IsForeign() ? m_window->GetBackendWindow() : nullptr;
    const auto document = own ? Application::Get().GetBackend().AdoptWindow(own->GetOwnerNumber()) : nullptr;
    if (!document)
        return false;
    document->TakeKeyboard();
    document->SendKey(key->GetInput());
    return true;
}

void HostWindow::Place(const Quartz::IntRectangle& frame) {
    m_frame = frame;
    if (!m_window || m_window->IsForeign())
        return;
    const float bottom = static_cast<float>(Application::Get().GetScreen().height - frame.y - frame.height);
    m_window->SetFrame(Rect(static_cast<float>(frame.x), bottom, static_cast<float>(frame.width), static_cast<float>(frame.height)),
                       false);
}

void HostWindow::SetSize(int width, int height) {
    const Quartz::IntRectangle frame = GetFrame();
    Place({frame.x, frame.y, width, height});
}

void HostWindow::MoveTo(int x, int y, bool bringToFront) {
    const Quartz::IntRectangle frame = GetFrame();
    Place({x, y, frame.width, frame.height});
    if (bringToFront && IsVisible())
        Show(true);
}

void HostWindow::Show(bool visible) {
    m_visible = visible;
    if (!m_window || m_window->IsForeign())
        return;
    if (visible)
        m_window->OrderFront(nullptr);
    else
        m_window->OrderOut(nullptr);
}

}
