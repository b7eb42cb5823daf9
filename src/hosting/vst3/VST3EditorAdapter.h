#pragma once

#include "core/EventProvider.h"
#include "hosting/vst3/VST3Object.h"
#include "plugin/IPluginEditor.h"

namespace Nexel::Audio::VST3Host {

/// Shows a plug-in's view in ours.
class CVST3EditorAdapter : public virtual Plugin::IPluginEditor {
public:
    explicit CVST3EditorAdapter(const VST3::Ref<VST3::IPlugView>& view);
    ~CVST3EditorAdapter() override;
    CVST3EditorAdapter(const CVST3EditorAdapter&) = delete;
    CVST3EditorAdapter& operator=(const CVST3EditorAdapter&) = delete;

    static bool CanShow(VST3::IPlugView& view) { return view.isPlatformTypeSupported(VST3::kPlatformTypeNSView) == VST3::kResultOk; }

    Core::C2DSize GetSize() const override { return m_size; }
    Core::IEventProvider& GetSizeChangeEvent() const override { return m_sizeChangeEvent; }
    bool Open(void* parentView) override;
    void Close() override;
    void SetSize(const Core::C2DSize&) override {}

private:
    /// What the view knows of us, and may keep.
    class CFrame : public TVST3Object<VST3::IPlugFrame> {
    public:
        explicit CFrame(CVST3EditorAdapter& editor) : m_editor(&editor) {}
        void Detach() { m_editor = nullptr; }
        VST3::tresult resizeView(VST3::IPlugView* view, VST3::ViewRect* newSize) override;

    private:
        CVST3EditorAdapter* m_editor;
    };

    bool ReadSize();
    void ApplySize(const Core::C2DSize& size);

    VST3::Ref<VST3::IPlugView> m_view;
    VST3::Ref<CFrame> m_frame;
    mutable Core::CEventProvider m_sizeChangeEvent;
    Core::C2DSize m_size;
    bool m_attached = false;
};

}
