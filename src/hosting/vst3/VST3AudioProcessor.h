#pragma once

#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivstprocesscontext.h>

#include <vector>

#include "hosting/HostedAudioProcessor.h"
#include "hosting/vst3/VST3HostParam.h"

namespace Nexel::Audio::VST3Host {

class CVST3AudioProcessor : public PluginHost::CHostedAudioProcessor {
public:
    /// Finds out which channels the plug-in can do, by trying.
    CVST3AudioProcessor(const IPtr<Vst::IAudioProcessor>& processor, const IPtr<Vst::IComponent>& component,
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
    /// Before the plug-in is asked for its state. That is its audio side's, which hears of edits only with a block, and none may come:
    /// so it gets one without samples, and where that changes nothing, one of a single frame. A block that begins just then waits.
    void DeliverChanges();
    /// Around the reading of a state, which both halves of the plug-in get: no value from before may follow it.
    void DropChanges();

protected:
    bool IsReady() override { return m_on; }
    void BeginBlock(const DSP::CProcessContext& context) override { UpdateTransport(context.transportInfo); }
    void PlaySlice(const SSlice& slice) override;
    void SkipBlock() override;
    bool BypassesItself() const override { return m_params.GetBypassIndex() >= 0; }

private:
    /// A bus within one of the configurations.
    struct SBus {
        Vst::SpeakerArrangement arrangement = 0;
        bool active = false;
    };
    /// Inputs first.
    using CBuses = std::vector<SBus>;

    /// The buses of a side as the plug-in is called with them.
    struct SSide {
        std::int32_t direction;
        int busCount = 0;
        std::vector<Vst::AudioBusBuffers> buffers;
        std::vector<float*> channels;
        /// A sample for each channel. Of the inputs, the last one that was played.
        std::vector<float> frame;

        void SetBuses(const SBus* buses);
        void PointAt(float* const* samples);
        void PointAtFrame();
    };

    void FindConfigurations();
    CBuses GetPresentBuses() const;
    void ProbeConfigurations(std::vector<DSP::CIOConfiguration>& configurations);
    DSP::CIOConfiguration DescribeBuses(int inputs, int outputs) const;
    void ActivateBuses(const CBuses& buses, int inputChannels, int outputChannels);
    void Switch(bool on);
    void UpdateTransport(const DSP::ITransportInfo* transport);
    void AdvanceTransport(int frameCount);
    bool HasUndeliveredChanges();
    /// Takes those that are not in this state yet, or beyond it.
    void CollectParameterChanges(SValueSlot::EState next);
    void SendMIDIInput(const SSlice& slice);
    void SendMIDIEvents();
    void Play(int frameCount);

    IPtr<Vst::IAudioProcessor> m_processor;
    IPtr<Vst::IComponent> m_component;
    CControllerLink m_controller;
    CVST3HostParamsAdapter m_params;
    /// One for each configuration.
    std::vector<CBuses> m_buses;
    SSide m_inputs{Vst::kInput, 0, {}, {}, {}};
    SSide m_outputs{Vst::kOutput, 0, {}, {}, {}};
    /// For calls without samples.
    std::vector<Vst::AudioBusBuffers> m_emptyBuses;
    /// It has been set up.
    bool m_active = false;
    bool m_on = false;
    /// Held while the plug-in plays. Guards what follows.
    System::CCriticalSection m_processLock;

    // For the plug-in's next call.
    IPtr<CEventList> m_inputEvents;
    IPtr<CEventList> m_outputEvents;
    IPtr<CParameterChanges> m_inputChanges;
    IPtr<CParameterChanges> m_outputChanges;
    Vst::ProcessContext m_transport{};
};

}
