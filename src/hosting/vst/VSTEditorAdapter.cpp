#include "hosting/vst/VSTEditorAdapter.h"

#include "hosting/PluginTurn.h"

namespace Nexel::Audio::VSTHost {

namespace {

/// A plug-in's way to say that it draws into views.
constexpr const char* kTakesViews = "hasCockosViewAsConfig";
constexpr std::uint32_t kYes = 0xbeef0000;

}

bool CVSTEditorAdapter::OpenPluginView(GUI::NativeObject* parentView) {
    PluginHost::CPluginTurn::BeginEditor(m_module);
    ReadSize();
    const bool takesViews = static_cast<std::uint32_t>(Ask(m_effect, effCanDo, 0, 0, const_cast<char*>(kTakesViews))) == kYes;
    void* handle = takesViews ? parentView : OpenChildWindow();
    if (!handle) {
        PluginHost::CPluginTurn::EndEditor(m_module);
        return false;
    }
    Ask(m_effect, effEditOpen, 0, 0, handle);
    ReadSize();
    return true;
}

void CVSTEditorAdapter::ClosePluginView() {
    Ask(m_effect, effEditClose);
    PluginHost::CPluginTurn::EndEditor(m_module);
}

void CVSTEditorAdapter::IdlePluginView() {
    Ask(m_effect, effIdle);
    Ask(m_effect, effEditIdle);
    if (m_polls)
        ReadSize();
}

void CVSTEditorAdapter::ReadSize() {
    ERect* rect = nullptr;
    Ask(m_effect, effEditGetRect, 0, 0, &rect);
    if (rect)
        Resize(rect->right - rect->left, rect->bottom - rect->top);
}

void CVSTEditorAdapter::OnPluginResized(std::int64_t width, std::int64_t height) {
    StopPolling();
    Resize(width, height);
}

}
