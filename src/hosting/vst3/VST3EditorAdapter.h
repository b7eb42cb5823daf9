#pragma once

#include <pluginterfaces/vst/ivsteditcontroller.h>

#include "hosting/HostedEditor.h"
#include "hosting/vst3/VST3HostParam.h"
#include "hosting/vst3/VST3RunLoop.h"

namespace Nexel::Audio::VST3Host {

/// Shows a plug-in's view in a window within ours. The view only lives while it is open: some plug-ins need our main thread for as
/// long as there is one, whichever thread they are used on.
class CVST3EditorAdapter : public PluginHost::CHostedEditor {
public:
    /// `module`: the controller's. The parameters must outlive it.
    CVST3EditorAdapter(const CControllerLink& controller, CVST3HostParamsAdapter& params, const std::weak_ptr<const void>& module);
    ~CVST3EditorAdapter() override;

    /// None when the plug-in has no view that can be shown.
    static IPtr<Steinberg::IPlugView> CreateView(Vst::IEditController& controller);

private:
    /// What the view knows of us while it is open. It may keep it for longer.
    class CFrame : public TVST3Object<Steinberg::IPlugFrame, CVST3RunLoop> {
    public:
        explicit CFrame(CVST3EditorAdapter& editor) : m_editor(&editor) {}
        void Detach() { m_editor = nullptr; }
        tresult resizeView(Steinberg::IPlugView* view, Steinberg::ViewRect* newSize) override;

    private:
        std::atomic<CVST3EditorAdapter*> m_editor;
        std::atomic<bool> m_confirmsSize{false};
    };

    bool OpenPluginView(GUI::NativeObject* parentView) override;
    void ClosePluginView() override;
    void RememberValues() override { m_params.RememberValues(); }
    void ForgetValues() override { m_params.ForgetValues(); }
    void DropView();
    void ReadSize();
    void TakeSize(const Steinberg::ViewRect& rect);

    CControllerLink m_controller;
    CVST3HostParamsAdapter& m_params;
    IPtr<Steinberg::IPlugView> m_view;
    std::weak_ptr<const void> m_module;
    IPtr<CFrame> m_frame;
};

}
