#pragma once

#include <atomic>

#include "hosting/HostedEditor.h"
#include "hosting/vst/VSTEffect.h"

namespace Nexel::Audio::VSTHost {

/// Shows a plug-in's editor in a window of its own over the given view, or in the view itself when the plug-in can do that.
class CVSTEditorAdapter : public PluginHost::CHostedEditor {
public:
    /// The effect must outlive it.
    explicit CVSTEditorAdapter(AEffect& effect) : m_effect(effect) {}
    ~CVSTEditorAdapter() override { Close(); }

    /// A plug-in that tells of its size isn't asked for it any more. Any thread.
    void OnPluginResized(std::int64_t width, std::int64_t height);
    void StopPolling() { m_polls = false; }

private:
    bool OpenPluginView(GUI::NativeObject* parentView) override;
    void ClosePluginView() override { Ask(m_effect, effEditClose); }
    void IdlePluginView() override;
    void ReadSize();

    AEffect& m_effect;
    std::atomic<bool> m_polls{true};
};

}
