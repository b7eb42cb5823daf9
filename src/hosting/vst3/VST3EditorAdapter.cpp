#include "hosting/vst3/VST3EditorAdapter.h"

#include "hosting/HostedEditorWindow.h"

namespace Nexel::Audio::VST3Host {

namespace {

Core::C2DSize GetSizeOf(const VST3::ViewRect& rect) { return {rect.right - rect.left, rect.bottom - rect.top}; }

}

CVST3EditorAdapter::CVST3EditorAdapter(const VST3::Ref<VST3::IPlugView>& view)
    : m_view(view), m_frame(VST3::Ref<CFrame>::Adopt(new CFrame(*this))) {
    m_view->setFrame(m_frame.Get());
}

CVST3EditorAdapter::~CVST3EditorAdapter() {
    CVST3EditorAdapter::Close();
    m_view->setFrame(nullptr);
    m_frame->Detach();
}

bool CVST3EditorAdapter::Open(void* parentView) {
    Close();
    if (!parentView || !CanShow(*m_view.Get())) return false;
    ReadSize();
    m_attached = m_view->attached(parentView, VST3::kPlatformTypeNSView) == VST3::kResultOk;
    if (m_attached)
        ReadSize();
    else
        ApplySize({});
    return m_attached;
}

void CVST3EditorAdapter::Close() {
    if (m_attached) m_view->removed();
    m_attached = false;
    ApplySize({});
}

bool CVST3EditorAdapter::ReadSize() {
    VST3::ViewRect rect{};
    if (m_view->getSize(&rect) != VST3::kResultOk) return false;
    ApplySize(GetSizeOf(rect));
    return true;
}

void CVST3EditorAdapter::ApplySize(const Core::C2DSize& size) {
    if (size == m_size || !PluginHost::IsPossibleEditorSize(size)) return;
    m_size = size;
    m_sizeChangeEvent.Notify();
}

VST3::tresult CVST3EditorAdapter::CFrame::resizeView(VST3::IPlugView* view, VST3::ViewRect* newSize) {
    if (!m_editor || view != m_editor->m_view.Get() || !newSize) return VST3::kInvalidArgument;
    m_editor->ApplySize(GetSizeOf(*newSize));
    return VST3::kResultOk;
}

}
