#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "gui/osx/ShowHideNotifier.h"
#include "hosting/HostedEditorWindow.h"
#include "hosting/vst/VSTEffect.h"
#include "plugin/IPluginEditor.h"

namespace Nexel::Audio::VSTHost {

/// Shows a plug-in's editor in a window of its own over the given view, or in the view itself when the plug-in can do that.
class CVSTEditorAdapter : public virtual Plugin::IPluginEditor {
public:
    explicit CVSTEditorAdapter(const CEffectLink& effect);
    ~CVSTEditorAdapter() override;
    CVSTEditorAdapter(const CVSTEditorAdapter&) = delete;
    CVSTEditorAdapter& operator=(const CVSTEditorAdapter&) = delete;

    Core::C2DSize GetSize() const override { return m_size; }
    Core::IEventProvider& GetSizeChangeEvent() const override { return m_sizeChangeEvent; }
    bool Open(void* parentView) override;
    void Close() override;
    void SetSize(const Core::C2DSize&) override {}
    void Idle() override;

    /// The plug-in wants another size, on whatever thread. It isn't asked for its size any more.
    void OnPluginResized(const Core::C2DSize& size);
    void StopPolling() { m_polls = false; }

private:
    void ReadSize();
    void ApplySize(const Core::C2DSize& size);
    void FollowVisibility();

    CEffectLink m_effect;
    std::atomic<bool> m_polls{true};
    mutable Core::CEventProvider m_sizeChangeEvent;
    Core::C2DSize m_size;
    /// The thread that the editor was opened on, and what the plug-in has asked for on others: width and height.
    std::thread::id m_thread;
    std::atomic<std::uint64_t> m_wantedSize{0};
    GUI::NativeObject* m_parentView = nullptr;
    GUI::CShowHideNotifier m_notifier;
    PluginHost::CHostedEditorWindow m_window;
    Core::TCommand<CVSTEditorAdapter> m_onShowHide{this, &CVSTEditorAdapter::FollowVisibility};
};

}
