#pragma once

#include <vector>

#include "hosting/HostedAudioProcessor.h"
#include "hosting/vst3/VST3HostParam.h"

namespace Nexel::Audio::VST3Host {

class CVST3AudioProcessor : public PluginHost::CHostedAudioProcessor {
public:
    /// Finds out which channels the plug-in can do, by trying.
    CVST3AudioProcessor(const VST3::Ref<VST3::IAudioProcessor>& processor, const VST3::Ref<VST3::IComponent>& component,
                        const CControllerLink& controller);

    /// Before the plug-in goes. Afterwards there is only silence.
    void Detach();

    int GetTailSize() const override;
    int GetLatency() const override { return m_processor ? LimitLatency(m_processor->getLatencySamples()) : 0; }
    void Initialize(double sampleRate, const DSP::CAudioInitParams& params) override;
    void Resume() override { Switch(true); }
    void Suspend() override { Switch(false); }
    void Process(const DSP::CProcessContext& context) override;
    void SetBypass(bool bypassed) override;
    bool IsBypassed() const override;
    const Containers::IConstVector<DataModel::ICaptureParam>& GetConstParameters() const override { return m_params; }
    Containers::IVector<DataModel::ICaptureParam>& GetParameters() override { return m_params; }
    void SetParameterValue(int index, double value) override;

    CVST3HostParamsAdapter& GetHostParams() { return m_params; }
    /// After the plug-in has read a state: both of its halves know the values already.
    void TakeControllerValues();
    /// Before the plug-in is asked for its state. That is its audio side's, which hears of edits only with a block, and none may come:
    /// so it gets one without samples. A block that begins just then waits for that one call.
    void DeliverChanges();

protected:
    bool IsReady() override { return m_on; }
    void BeginBlock(const DSP::CProcessContext& context) override;
    void PlaySlice(const SSlice& slice) override;
    void SkipBlock() override;
    bool BypassesItself() const override { return m_params.GetBypassIndex() >= 0; }

private:
    /// A bus within one of the configurations.
    struct SBus {
        VST3::SpeakerArrangement arrangement = 0;
        bool active = false;
    };
    /// Inputs first.
    using CBuses = std::vector<SBus>;

    /// The buses of a side as the plug-in is called with them.
    struct SSide {
        std::int32_t direction;
        int busCount = 0;
        std::vector<VST3::AudioBusBuffers> buffers;
        std::vector<float*> channels;

        void SetBuses(const SBus* buses);
        void PointAt(float* const* samples);
    };

    void FindConfigurations();
    CBuses GetPresentBuses() const;
    void ProbeConfigurations(std::vector<DSP::CIOConfiguration>& configurations);
    DSP::CIOConfiguration DescribeBuses(int inputs, int outputs) const;
    void ActivateBuses(const CBuses& buses, int inputChannels, int outputChannels);
    void Switch(bool on);
    void UpdateTransport(const DSP::ITransportInfo* transport);
    void AdvanceTransport(int frameCount);
    void CollectParameterChanges();
    void SendMIDIInput(const SSlice& slice);
    void SendMIDIEvents();
    void Play(int frameCount);

    VST3::Ref<VST3::IAudioProcessor> m_processor;
    VST3::Ref<VST3::IComponent> m_component;
    CControllerLink m_controller;
    CVST3HostParamsAdapter m_params;
    /// One for each configuration.
    std::vector<CBuses> m_buses;
    SSide m_inputs{VST3::kInput, 0, {}, {}};
    SSide m_outputs{VST3::kOutput, 0, {}, {}};
    /// For calls without samples.
    std::vector<VST3::AudioBusBuffers> m_emptyBuses;
    /// It has been set up.
    bool m_active = false;
    bool m_on = false;
    /// Held while the plug-in plays. Guards what follows.
    System::CCriticalSection m_processLock;

    // For the plug-in's next call.
    VST3::Ref<CEventList> m_inputEvents;
    VST3::Ref<CEventList> m_outputEvents;
    VST3::Ref<CParameterChanges> m_inputChanges;
    VST3::Ref<CParameterChanges> m_outputChanges;
    /// What the plug-in's audio side knows.
    std::unique_ptr<std::atomic<double>[]> m_sentValues;
    VST3::ProcessContext m_transport{};
};

}
