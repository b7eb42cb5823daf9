#pragma once

#include "audio/FilterProductInfo.h"
#include "hosting/au/AUAudioProcessor.h"
#include "hosting/au/AUComponents.h"
#include "hosting/HostedEditor.h"
#include "hosting/PluginStateData.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IPreset.h"

namespace Nexel::Audio::AUHost {

/// Shows a unit's view in a window of its own over the given one.
class CAUEditorAdapter : public PluginHost::CHostedEditor {
public:
    explicit CAUEditorAdapter(AudioUnits::IAudioUnit& unit) : m_unit(unit) {}
    ~CAUEditorAdapter() override { Close(); }

private:
    bool OpenPluginView(GUI::NativeObject* parentView) override;
    void ClosePluginView() override;
    void IdlePluginView() override;
    void FollowViewSize();

    AudioUnits::IAudioUnit& m_unit;
};

/// One of the settings that a unit has in itself. Its place in the list is the number that the unit is asked for.
class CAUPreset : public virtual Plugin::IPreset {
public:
    void Bind(const CUnitLink& unit, int index);
    const char* GetName() const override;
    bool Apply() override;

private:
    CUnitLink m_unit;
    int m_index = 0;
    mutable Core::CCharString m_name;
};

/// The state as CAUPluginAdapter writes it.
class CAUStateData : public PluginHost::CPluginStateData {
public:
    CAUStateData();
};

/// An open Audio Unit.
class CAUPluginAdapter : public virtual Plugin::IAudioPlugin, private AudioUnits::IHost {
public:
    /// Null when it isn't installed or can't be opened.
    static std::unique_ptr<CAUPluginAdapter> Create(const AUPluginID& id);
    ~CAUPluginAdapter() override;
    CAUPluginAdapter(const CAUPluginAdapter&) = delete;
    CAUPluginAdapter& operator=(const CAUPluginAdapter&) = delete;

    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return m_productInfo; }
    Plugin::IAudioProcessor& GetAudioProcessor() override { return m_processor; }
    Plugin::IPluginEditor* GetEditor() override { return m_editor.get(); }
    Containers::IVector<Plugin::IPreset>& GetPresets() override { return m_presets; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// A state of another unit is refused.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    explicit CAUPluginAdapter(std::unique_ptr<CAUInstance> instance);

    void PullInput(int bus, int frameCount, float* const* channels, int channelCount) override {
        m_processor.PullInput(bus, frameCount, channels, channelCount);
    }
    const AudioUnits::Transport& GetTransport() const override { return m_processor.GetTransport(); }
    void ReceiveMIDI(const unsigned char* bytes, int length, int offset) override;
    void OnParameterEvent(std::uint32_t parameter, AudioUnits::EParameterEvent event) override {
        m_processor.GetHostParams().OnEvent(parameter, event);
    }

    std::unique_ptr<CAUInstance> m_instance;
    CUnitLink m_unit;
    DSP::CFilterProductInfo m_productInfo;
    CAUAudioProcessor m_processor;
    std::unique_ptr<CAUEditorAdapter> m_editor;
    CoreUtilities::TDynamicCollection<CAUPreset, Plugin::IPreset> m_presets;
};

}
