#pragma once

#include "hosting/HostedEditor.h"
#include "hosting/vst3/VST3Object.h"

namespace Nexel::Audio::VST3Host {

/// Shows a plug-in's view in ours, or in a window of its own over it when the plug-in can only do that.
class CVST3EditorAdapter : public PluginHost::CHostedEditor {
public:
    explicit CVST3EditorAdapter(const VST3::Ref<VST3::IPlugView>& view);
    ~CVST3EditorAdapter() override;

    static bool CanShow(VST3::IPlugView& view);

private:
    /// What the view knows of us, and may keep.
    class CFrame : public TVST3Object<VST3::IPlugFrame> {
    public:
        explicit CFrame(CVST3EditorAdapter& editor) : m_editor(&editor) {}
        void Detach() { m_editor = nullptr; }
        VST3::tresult resizeView(VST3::IPlugView* view, VST3::ViewRect* newSize) override;

    private:
        std::atomic<CVST3EditorAdapter*> m_editor;
    };

    bool OpenPluginView(GUI::NativeObject* parentView) override;
    void ClosePluginView() override { m_view->removed(); }
    void ReadSize();
    void TakeSize(const VST3::ViewRect& rect);

    VST3::Ref<VST3::IPlugView> m_view;
    VST3::Ref<CFrame> m_frame;
};

}
