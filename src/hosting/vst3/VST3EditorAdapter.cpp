#include "hosting/vst3/VST3EditorAdapter.h"

namespace Nexel::Audio::VST3Host {

namespace {

bool Supports(VST3::IPlugView& view, const char* type) {
    return view.isPlatformTypeSupported(type) == VST3::kResultOk;
}

}

CVST3EditorAdapter::CVST3EditorAdapter(const VST3::Ref<VST3::IPlugView>& view)
    : m_view(view), m_frame(VST3::Ref<CFrame>::Adopt(new CFrame(*this))) {
    m_view->setFrame(m_frame.Get());
}

CVST3EditorAdapter::~CVST3EditorAdapter() {
    Close();
    m_view->setFrame(nullptr);
    m_frame->Detach();
}

bool CVST3EditorAdapter::CanShow(VST3::IPlugView& view) {
    return Supports(view, VST3::kPlatformTypeNSView) || Supports(view, VST3::kPlatformTypeX11EmbedWindowID);
}

bool CVST3EditorAdapter::OpenPluginView(GUI::NativeObject* parentView) {
    if (!CanShow(*m_view.Get()))
        return false;
    ReadSize();
    const bool takesViews = Supports(*m_view.Get(), VST3::kPlatformTypeNSView);
    void* handle = takesViews ? parentView : OpenChildWindow();
    if (!handle ||
        m_view->attached(handle, takesViews ? VST3::kPlatformTypeNSView : VST3::kPlatformTypeX11EmbedWindowID) != VST3::kResultOk)
        return false;
    ReadSize();
    return true;
}

void CVST3EditorAdapter::ReadSize() {
    VST3::ViewRect rect{};
    if (m_view->getSize(&rect) == VST3::kResultOk)
        TakeSize(rect);
}

void CVST3EditorAdapter::TakeSize(const VST3::ViewRect& rect) {
    Resize(std::int64_t(rect.right) - rect.left, std::int64_t(rect.bottom) - rect.top);
}

VST3::tresult CVST3EditorAdapter::CFrame::resizeView(VST3::IPlugView* view, VST3::ViewRect* newSize) {
    CVST3EditorAdapter* editor = m_editor;
    if (!editor || view != editor->m_view.Get() || !newSize)
        return VST3::kInvalidArgument;
    editor->TakeSize(*newSize);
    return VST3::kResultOk;
}

}
