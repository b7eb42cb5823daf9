#pragma once

#include <atomic>
#include <string>

#include "hosting/HostedEditor.h"
#include "hosting/vst/VSTHostParam.h"

namespace Nexel::Audio::VSTHost {

/// Shows a plug-in's editor in a window of its own over the given view, or in the view itself when the plug-in can do that.
class CVSTEditorAdapter : public PluginHost::CHostedEditor {
public:
    /// The parameters must outlive it, the effect only its last `Close`. `module`: the path of theirs.
    CVSTEditorAdapter(AEffect& effect, CVSTHostParamsAdapter& params, const char* module)
        : m_effect(effect), m_params(params), m_module(module) {}
    ~CVSTEditorAdapter() override { Close(); }

    /// A plug-in that tells of its size isn't asked for it any more. Any thread.
    void OnPluginResized(std::int64_t width, std::int64_t height);
    void StopPolling() { m_polls = false; }

private:
    bool OpenPluginView(GUI::NativeObject* parentView) override;
    void ClosePluginView() override;
    void IdlePluginView() override;
    void RememberValues() override { m_params.RememberValues(); }
    void ForgetValues() override { m_params.ForgetValues(); }
    void ReadSize();

    AEffect& m_effect;
    CVSTHostParamsAdapter& m_params;
    const std::string m_module;
    std::atomic<bool> m_polls{true};
};

}
