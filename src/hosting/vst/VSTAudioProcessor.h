#pragma once

#include <atomic>
#include <cstddef>
#include <memory>

#include "hosting/HostedAudioProcessor.h"
#include "hosting/vst/VSTHostParam.h"

namespace Nexel::Audio::VSTHost {

class CVSTAudioProcessor : public PluginHost::CHostedAudioProcessor {
public:
    explicit CVSTAudioProcessor(const CEffectLink& effect);

    /// One that claims anything else is not loaded, and is silent when it does that later.
    static bool HasPossiblePins(const AEffect& effect);

    int GetTailSize() const override;
    int GetLatency() const override { return LimitLatency((*m_effect)->initialDelay); }
    void Initialize(double sampleRate, const DSP::CAudioInitParams& params) override;
    void Resume() override { Switch(true); }
    void Suspend() override { Switch(false); }
    void SetBypass(bool bypassed) override;
    const Containers::IConstVector<DataModel::ICaptureParam>& GetConstParameters() const override { return m_params; }
    Containers::IVector<DataModel::ICaptureParam>& GetParameters() override { return m_params; }
    void SetParameterValue(int index, double value) override;

    // What the plug-in asks for, on any thread.

    CVSTHostParamsAdapter& GetHostParams() { return m_params; }
    /// Kept up to date from now on.
    VstTimeInfo& GetTimeInfo();
    /// False when some of the events are lost.
    bool ReceiveEvents(const VstEvents* events);
    double GetSampleRate() const { return m_sampleRate; }
    int GetMaxBlockSize() const { return GetSliceSize(); }

protected:
    bool IsReady() override;
    void BeginBlock(const DSP::CProcessContext& context) override;
    void PlaySlice(const SSlice& slice) override;
    bool BypassesItself() const override { return m_bypassesItself; }

private:
    AEffect& GetEffect() const { return **m_effect; }
    void Switch(bool on);
    void NamePins();
    void ChooseConfiguration(int inputs, int outputs);
    void UpdateTimeInfo(const DSP::ITransportInfo* transport);
    void SendMIDIInput(const SSlice& slice);

    CEffectLink m_effect;
    CVSTHostParamsAdapter m_params;
    bool m_on = false;
    bool m_bypassesItself;
    std::atomic<bool> m_wantsTime;
    VstTimeInfo m_time{};
    std::unique_ptr<VstMidiEvent[]> m_midiEvents;
    /// A VstEvents with room for all of them.
    std::unique_ptr<std::byte[]> m_midiList;
};

}
