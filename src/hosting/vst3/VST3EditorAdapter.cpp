#include "hosting/vst3/VST3EditorAdapter.h"

namespace Nexel::Audio::VST3Host {

using Steinberg::IPlugView;
using Steinberg::kPlatformTypeX11EmbedWindowID;
using Steinberg::ViewRect;

CVST3EditorAdapter::CVST3EditorAdapter(const CControllerLink& controller, CVST3HostParamsAdapter& params,
                                       const std::weak_ptr<const void>& module)
    : m_controller(controller), m_params(params), m_module(module) {}

CVST3EditorAdapter::~CVST3EditorAdapter() {
    Close();
}

IPtr<IPlugView> CVST3EditorAdapter::CreateView(Vst::IEditController& controller) {
    const IPtr<IPlugView> view = Steinberg::owned(controller.createView(Vst::ViewType::kEditor));
    return view && view->isPlatformTypeSupported(kPlatformTypeX11EmbedWindowID) == kResultOk ? view : IPtr<IPlugView>();
}

bool CVST3EditorAdapter::OpenPluginView(GUI::NativeObject*) {
    m_view = CreateView(**m_controller);
    if (!m_view)
        return false;
    m_frame = Make<CFrame>(*this);
    m_frame->Open(m_module);
    m_view->setFrame(m_frame);
    ReadSize();
    void* window = OpenChildWindow();
    if (!window || m_view->attached(window, kPlatformTypeX11EmbedWindowID) != kResultOk) {
        DropView();
        return false;
    }
    ReadSize();
    return true;
}

void CVST3EditorAdapter::ClosePluginView() {
    m_view->removed();
    DropView();
}

void CVST3EditorAdapter::DropView() {
    m_view->setFrame(nullptr);
    m_frame->Close();
    m_frame->Detach();
    m_frame = nullptr;
    m_view = nullptr;
}

void CVST3EditorAdapter::ReadSize() {
    ViewRect rect;
    if (m_view->getSize(&rect) == kResultOk)
        TakeSize(rect);
}

void CVST3EditorAdapter::TakeSize(const ViewRect& rect) {
    Resize(std::int64_t(rect.right) - rect.left, std::int64_t(rect.bottom) - rect.top);
}

tresult CVST3EditorAdapter::CFrame::resizeView(IPlugView* view, ViewRect* newSize) {
    CVST3EditorAdapter* editor = m_editor;
    if (!editor || view != editor->m_view || !newSize)
        return kInvalidArgument;
    editor->TakeSize(*newSize);
    // A view changes only when it hears that it may. Some then ask again.
    if (!m_confirmsSize.exchange(true)) {
        view->onSize(newSize);
        m_confirmsSize = false;
    }
    return kResultOk;
}

}
