#include "hosting/vst/VSTEditorAdapter.h"

#include <algorithm>
#include <utility>

#include "hosting/PluginTurn.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/Backend.h"

namespace Nexel::Audio::VSTHost {

namespace {

/// A plug-in's way to say that it draws into views.
constexpr const char* kTakesViews = "hasCockosViewAsConfig";
constexpr std::uint32_t kYes = 0xbeef0000;

bool IsButtonDown() {
    return AppKit::Application::Get().GetBackend().IsButtonDown();
}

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
    EndDrag();
}

void CVSTEditorAdapter::IdlePluginView() {
    Ask(m_effect, effIdle);
    Ask(m_effect, effEditIdle);
    if (!m_dragged.empty() && !IsButtonDown())
        EndDrag();
    if (m_polls)
        ReadSize();
}

void CVSTEditorAdapter::OnValueChange(PluginHost::CHostedParam& param) {
    // Some tell of what happens in `BeginEdit`, too.
    const bool isDragged = std::ranges::find(m_dragged, &param) != m_dragged.end();
    if (!IsOpenHere() || isDragged || param.IsCaptured() || !IsButtonDown())
        return;
    m_dragged.push_back(&param);
    param.BeginEdit();
}

void CVSTEditorAdapter::EndDrag() {
    for (PluginHost::CHostedParam* param : std::exchange(m_dragged, {}))
        param->EndCapture();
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
