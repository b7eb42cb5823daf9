#pragma once

#include <memory>

#include "audio/AudioInitParams.h"
#include "audio/MIDICCMessage.h"
#include "core/Command.h"
#include "core/DynamicCollection.h"
#include "core/VectorAdapters.h"
#include "datamodel/MTCaptureParam.h"
#include "plugin/AudioPluginInternalsBase.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "plugin/PluginEditor.h"

namespace Nexel::Audio::Plugin {

/// A plug-in made of one of our own processors, for programs that run plug-ins of any make.
class CAudioPluginFromCore : public virtual IAudioPlugin {
public:
    /// Takes over the description's processor and editor, or `internals` when given. Without `internals` it makes an
    /// instance that shares its configuration with others of that name.
    CAudioPluginFromCore(const char* pluginName, const CAudioPluginDescription& description,
                         CAudioPluginInternalsBase* internals = nullptr);

    bool Serialize(Serialization::IWriteDataStream& stream) const override { return m_internals->SerializeWhole(stream); }
    bool DeSerialize(Serialization::IReadDataStream& stream) override { return m_internals->DeSerialize(stream); }
    const DSP::IConstFilterProductInfo& GetProductInfo() const override { return m_internals->GetProductInfo(); }
    IAudioProcessor& GetAudioProcessor() override { return m_processor; }
    IPluginEditor* GetEditor() override { return m_editor.get(); }
    Containers::IVector<IPreset>& GetPresets() override { return m_internals->GetPresetsManager().GetFactoryPresets(); }

private:
    class CAudioProcessor : public virtual IAudioProcessor {
    public:
        explicit CAudioProcessor(CAudioPluginInternalsBase& internals);
        ~CAudioProcessor() override { m_internals.Shutdown(); }
        CAudioProcessor(const CAudioProcessor&) = delete;
        CAudioProcessor& operator=(const CAudioProcessor&) = delete;

        const DSP::IProcessInfo& GetProcessInfo() const override;
        const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override;
        int GetTailSize() const override;
        int GetLatency() const override;
        void Initialize(double sampleRate, const DSP::CAudioInitParams& params) override;
        void Reinitialize() override;
        void Process(const DSP::CProcessContext& context) override;
        void Reset() override;
        void Flush() override { m_internals.Flush(); }
        void SetBypass(bool bypassed) override;
        bool IsBypassed() const override;
        const Containers::IConstVector<DataModel::ICaptureParam>& GetConstParameters() const override { return m_params; }
        Containers::IVector<DataModel::ICaptureParam>& GetParameters() override { return m_params; }
        void SetParameterValue(int index, double value) override;

    private:
        void HandleMIDIInput(const Containers::IConstVector<MIDI::IConstMIDIEvent>& events);
        bool IsSilent(const DSP::CProcessContext& context) const;
        void CopyOutputParams();
        void SendOutputParams(MIDI::IMIDITarget& target);

        CAudioPluginInternalsBase& m_internals;
        /// The inputs, "Bypass" first, and then the outputs.
        CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::ICaptureParam,
                                          Containers::IVector<DataModel::ICaptureParam>,
                                          Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>
            m_params;
        Containers::TVectorAdapter<DataModel::ICaptureParam> m_inputParams;
        Containers::TConstVectorAdapter<DataModel::ICaptureParam, DataModel::IConstCaptureParam> m_outputParams;
        Core::TCommand<CAudioProcessor> m_outputNotification{this, &CAudioProcessor::CopyOutputParams};
        double m_sampleRate = 0.0;
        DSP::CAudioInitParams m_initParams{.resetState = true, .maxBlockSize = -1, .variationsCount = 2};
        /// Kept for its locks, which the audio thread should not make.
        CMIDICCMessage m_ccMessage;
    };

    const std::unique_ptr<CAudioPluginInternalsBase> m_internals;
    CAudioProcessor m_processor;
    const std::unique_ptr<CPluginEditor> m_editor;
};

}
