#include "hosting/vst/VSTEditorAdapter.h"

#include "gui/OS.h"
#include "platform/foundation/AutoreleasePool.h"

namespace Nexel::Audio::VSTHost {

using GUI::NativeObject;

namespace {

/// A plug-in's way to say that it draws into views.
constexpr const char* kTakesViews = "hasCockosViewAsConfig";
constexpr std::uint32_t kYes = 0xbeef0000;

}

CVSTEditorAdapter::CVSTEditorAdapter(const CEffectLink& effect) : m_effect(effect) {
    m_notifier.GetEventProvider().AddListener(m_onShowHide);
}

CVSTEditorAdapter::~CVSTEditorAdapter() {
    m_notifier.GetEventProvider().RemoveListener(&m_onShowHide);
    Close();
}

bool CVSTEditorAdapter::Open(void* parentView) {
    const Foundation::AutoreleasePool pool;
    Close();
    if (!*m_effect || !parentView) return false;
    AEffect& effect = **m_effect;
    ReadSize();
    m_parentView = static_cast<NativeObject*>(parentView);
    m_thread = std::this_thread::get_id();

    void* handle = m_parentView;
    if (static_cast<std::uint32_t>(Ask(effect, effCanDo, 0, 0, const_cast<char*>(kTakesViews))) != kYes) {
        m_window.Open(m_parentView, m_size);
        handle = m_window.GetEditorHandle();
        m_notifier.SetWindow(GUI::OS::GetViewWindow(m_parentView));
    }
    Ask(effect, effEditOpen, 0, 0, handle);
    ReadSize();
    m_window.FitToView();
    FollowVisibility();
    return true;
}

void CVSTEditorAdapter::Close() {
    const Foundation::AutoreleasePool pool;
    if (m_parentView && *m_effect) Ask(**m_effect, effEditClose);
    m_parentView = nullptr;
    m_notifier.SetWindow(nullptr);
    m_window.Close();
    ApplySize({});
}

void CVSTEditorAdapter::Idle() {
    if (!*m_effect) return;
    const Foundation::AutoreleasePool pool;
    Ask(**m_effect, effIdle);
    Ask(**m_effect, effEditIdle);
    if (m_polls) ReadSize();
    if (const std::uint64_t wanted = m_wantedSize.exchange(0))
        ApplySize({static_cast<int>(wanted >> 32), static_cast<int>(wanted & 0xffffffff)});
}

void CVSTEditorAdapter::ReadSize() {
    ERect* rect = nullptr;
    Ask(**m_effect, effEditGetRect, 0, 0, &rect);
    if (rect) ApplySize({rect->right - rect->left, rect->bottom - rect->top});
}

void CVSTEditorAdapter::OnPluginResized(const Core::C2DSize& size) {
    StopPolling();
    if (!m_parentView || std::this_thread::get_id() == m_thread)
        ApplySize(size);
    else if (PluginHost::IsPossibleEditorSize(size))
        m_wantedSize = static_cast<std::uint64_t>(size.width) << 32 | static_cast<std::uint32_t>(size.height);
}

void CVSTEditorAdapter::ApplySize(const Core::C2DSize& size) {
    if (size == m_size || !PluginHost::IsPossibleEditorSize(size)) return;
    m_size = size;
    m_sizeChangeEvent.Notify();
    m_window.FitToView();
}

void CVSTEditorAdapter::FollowVisibility() {
    const Foundation::AutoreleasePool pool;
    m_window.FollowVisibility();
}

}
