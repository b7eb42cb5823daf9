#pragma once

#include <vector>

#include "hosting/au/AUHostParam.h"
#include "hosting/HostedAudioProcessor.h"

namespace Nexel::Audio::AUHost {

/// The bytes that an event has room for.
constexpr int kLongestMIDIEvent = 4;

/// Also stands for the host towards the unit, as far as sound, time and MIDI go.
class CAUAudioProcessor : public PluginHost::CHostedAudioProcessor {
public:
    explicit CAUAudioProcessor(const CUnitLink& unit);

    int GetTailSize() const override;
    int GetLatency() const override;
    void Initialize(double sampleRate, const DSP::CAudioInitParams& params) override;
    void Resume() override;
    void Suspend() override;
    void SetBypass(bool bypassed) override;
    bool IsBypassed() const override;
    const Containers::IConstVector<DataModel::ICaptureParam>& GetConstParameters() const override { return m_params; }
    Containers::IVector<DataModel::ICaptureParam>& GetParameters() override { return m_params; }
    void SetParameterValue(int index, double value) override;

    CAUHostParamsAdapter& GetHostParams() { return m_params; }

    // For the unit.

    void PullInput(int bus, int frameCount, float* const* channels, int channelCount);
    const AudioUnits::Transport& GetTransport() const { return m_transport; }

protected:
    bool IsReady() override { return m_on; }
    void BeginBlock(const DSP::CProcessContext& context) override;
    void PlaySlice(const SSlice& slice) override;
    bool BypassesItself() const override { return m_bypassesItself; }

private:
    AudioUnits::IAudioUnit& GetUnit() const { return **m_unit; }
    void FindConfigurations();
    void AddConfigurations(std::vector<DSP::CIOConfiguration>& configurations, int inputChannels, int outputChannels) const;
    /// False when the unit refuses the channels.
    bool ApplyConfiguration();

    CUnitLink m_unit;
    CAUHostParamsAdapter m_params;
    bool m_bypassesItself;
    bool m_on = false;
    /// The unit has taken the present set-up.
    bool m_healthy = false;
    AudioUnits::Transport m_transport{};
    double m_sampleTime = 0.0;
    /// While the unit plays.
    const SSlice* m_slice = nullptr;
};

}
