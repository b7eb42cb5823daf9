#include "hosting/au/AUAudioProcessor.h"

#include <algorithm>
#include <cmath>

#include "audio/AudioInitParams.h"
#include "audio/ITransportInfo.h"

namespace Nexel::Audio::AUHost {

using AudioUnits::ChannelInfo;
using DSP::CBusInfo;
using DSP::CIOConfiguration;

namespace {

constexpr int kMaxBuses = 16;
constexpr int kMaxChannelInfos = 128;
/// Tried for units that can do any number.
constexpr int kUsualChannels = 8;
/// What a unit claims beyond this isn't offered.
constexpr int kMostChannels = 64;
constexpr std::size_t kMaxConfigurations = 4096;

int CountBuses(AudioUnits::IAudioUnit& unit, AudioUnits::EScope scope) {
    return std::clamp(unit.GetBusCount(scope), 1, kMaxBuses);
}

}

CAUAudioProcessor::CAUAudioProcessor(const CUnitLink& unit) : m_unit(unit), m_params(unit), m_bypassesItself(GetUnit().HasBypass()) {
    FindConfigurations();
    SetChannels(m_configuration.GetInputs().GetCount(), m_configuration.GetOutputs().GetCount());
}

/// The same number of channels on each bus, for every number of buses.
void CAUAudioProcessor::AddConfigurations(std::vector<CIOConfiguration>& configurations, int inputChannels, int outputChannels) const {
    if (inputChannels > kMostChannels || outputChannels > kMostChannels)
        return;
    const int inputBuses = CountBuses(GetUnit(), AudioUnits::kInput), outputBuses = CountBuses(GetUnit(), AudioUnits::kOutput);
    for (int inputs = 1; inputs <= inputBuses; ++inputs) {
        for (int outputs = 1; outputs <= outputBuses && configurations.size() < kMaxConfigurations; ++outputs) {
            const std::vector<CBusInfo> in(inputChannels > 0 ? inputs : 0, CBusInfo(nullptr, inputChannels));
            const std::vector<CBusInfo> out(outputChannels > 0 ? outputs : 0, CBusInfo(nullptr, outputChannels));
            configurations.emplace_back(static_cast<int>(in.size()), static_cast<int>(out.size()), in.data(), out.data(), nullptr);
        }
    }
}

void CAUAudioProcessor::FindConfigurations() {
    std::vector<CIOConfiguration> configurations;
    ChannelInfo infos[kMaxChannelInfos];
    const int count = std::clamp(GetUnit().GetChannelInfos(infos, kMaxChannelInfos), 0, kMaxChannelInfos);

    if (count == 0) {
        std::vector<CBusInfo> inputs, outputs;
        for (int bus = 0; bus < CountBuses(GetUnit(), AudioUnits::kInput); ++bus)
            inputs.emplace_back(nullptr, std::clamp(GetUnit().GetBusChannels(AudioUnits::kInput, bus), 0, kMostChannels));
        for (int bus = 0; bus < CountBuses(GetUnit(), AudioUnits::kOutput); ++bus)
            outputs.emplace_back(nullptr, std::clamp(GetUnit().GetBusChannels(AudioUnits::kOutput, bus), 0, kMostChannels));
        for (std::size_t i = 1; i <= inputs.size(); ++i)
            for (std::size_t j = 1; j <= outputs.size(); ++j)
                configurations.emplace_back(static_cast<int>(i), static_cast<int>(j), inputs.data(), outputs.data(), nullptr);
    }

    int leastInputs = 0, leastOutputs = 0;
    for (int i = 0; i < count; ++i) {
        leastInputs = std::min<int>(leastInputs, infos[i].inputs);
        leastOutputs = std::min<int>(leastOutputs, infos[i].outputs);
    }
    const bool takesAny = leastInputs < 0 && leastOutputs < 0 && leastInputs + leastOutputs >= -3;
    if (takesAny)
        for (int channels = 1; channels <= kUsualChannels; ++channels)
            AddConfigurations(configurations, channels, channels);
    for (int i = 0; i < count; ++i) {
        const int inputs = infos[i].inputs, outputs = infos[i].outputs;
        if (inputs >= 0 && outputs >= 0) {
            if (!takesAny || inputs != outputs || inputs > kUsualChannels)
                AddConfigurations(configurations, inputs, outputs);
        } else if (!takesAny && inputs <= 0 && outputs <= 0) {
            for (int in = 0; in <= std::min(-inputs, kMostChannels); ++in)
                for (int out = 0; out <= std::min(-outputs, kMostChannels); ++out)
                    AddConfigurations(configurations, in, out);
        }
    }

    auto& list = m_processInfo.GetIOConfigurations();
    list.SetSize(static_cast<int>(configurations.size()));
    for (int i = 0; i < list.GetCount(); ++i)
        list.GetItem(i) = configurations[i];
    m_processInfo.UpdateMaxBuses();
    m_processInfo.UpdateMaxChannels();
    m_configuration = CIOConfiguration(static_cast<const DSP::IIOConfiguration&>(m_processInfo));
}

int CAUAudioProcessor::GetTailSize() const {
    const double seconds = GetUnit().GetTailTime();
    const double samples = seconds * m_sampleRate + 0.5;
    return seconds >= 0.0 && samples < 2147483647.0 ? static_cast<int>(samples) : -1;
}

int CAUAudioProcessor::GetLatency() const {
    return LimitLatency(GetUnit().GetLatency() * m_sampleRate + 0.5);
}

void CAUAudioProcessor::Initialize(double sampleRate, const DSP::CAudioInitParams& params) {
    Suspend();
    m_sampleRate = sampleRate;
    GetUnit().SetSampleRate(sampleRate);
    SetMaxBlockSize(params.maxBlockSize);
    GetUnit().SetMaxFrames(GetSliceSize());

    const auto& configurations = m_processInfo.GetIOConfigurations();
    const bool isListed = params.ioConfigurationIndex >= 0 && params.ioConfigurationIndex < configurations.GetCount();
    m_configuration = isListed ? configurations.GetItem(params.ioConfigurationIndex)
                               : CIOConfiguration(static_cast<const DSP::IIOConfiguration&>(m_processInfo));
    m_healthy = ApplyConfiguration();
    Resume();
    SetChannels(m_configuration.GetInputs().GetCount(), m_configuration.GetOutputs().GetCount());
}

bool CAUAudioProcessor::ApplyConfiguration() {
    bool accepted = true;
    const auto apply = [&](AudioUnits::EScope scope, const CIOConfiguration::CBuses& buses) {
        for (int bus = 0; bus < buses.GetCount(); ++bus)
            accepted = GetUnit().SetBusChannels(scope, bus, buses.GetItem(bus).GetChannelsCount()) && accepted;
    };
    apply(AudioUnits::kInput, m_configuration.GetInputBuses());
    apply(AudioUnits::kOutput, m_configuration.GetOutputBuses());
    return accepted;
}

void CAUAudioProcessor::Resume() {
    if (m_on || !m_healthy)
        return;
    m_on = GetUnit().Initialize();
    if (m_on)
        GetUnit().Reset();
}

void CAUAudioProcessor::Suspend() {
    if (m_on)
        GetUnit().Uninitialize();
    m_on = false;
}

void CAUAudioProcessor::SetBypass(bool bypassed) {
    if (m_bypassesItself)
        GetUnit().SetBypass(bypassed);
    CHostedAudioProcessor::SetBypass(bypassed);
}

bool CAUAudioProcessor::IsBypassed() const {
    return m_bypassesItself ? GetUnit().IsBypassed() : CHostedAudioProcessor::IsBypassed();
}

void CAUAudioProcessor::SetParameterValue(int index, double value) {
    if (index >= 0 && index < m_params.GetCount())
        m_params.GetItem(index).SetValue(value);
}

void CAUAudioProcessor::BeginBlock(const DSP::CProcessContext& context) {
    const DSP::ITransportInfo* transport = context.transportInfo;
    m_transport.hasStartedOrStopped = false;
    if (!transport)
        return;
    m_transport.tempo = transport->GetTempo();
    m_transport.position = transport->GetPositionInQuarterNotes();
    m_transport.barStart = transport->GetBarStartPosition();
    m_transport.cycleStart = transport->GetLoopStart();
    m_transport.cycleEnd = transport->GetLoopEnd();
    m_transport.samplePosition = static_cast<double>(transport->GetSamplePosition());
    m_transport.timeSignatureNumerator = transport->GetTimeSignatureNumerator();
    m_transport.timeSignatureDenominator = transport->GetTimeSignatureDenominator();
    m_transport.hasStartedOrStopped = m_transport.isPlaying != transport->IsPlaying();
    m_transport.isPlaying = transport->IsPlaying();
    m_transport.isCycling = transport->IsLooping();
    const double toNextBeat = (std::ceil(m_transport.position) - m_transport.position) * 60.0 * m_sampleRate / m_transport.tempo;
    m_transport.samplesToNextBeat = m_transport.tempo > 0.0 && toNextBeat < 2e9 ? static_cast<int>(toNextBeat) : 0;
}

void CAUAudioProcessor::PlaySlice(const SSlice& slice) {
    ForEachMIDIInput(slice, [this](const MIDI::IConstMIDIEvent& event, int offset) {
        // Longer messages have no more than these bytes here, and would never end.
        if (event.GetLength() >= 1 && event.GetLength() <= kLongestMIDIEvent)
            GetUnit().SendMIDI(event.GetData(), event.GetLength(), offset);
    });
    m_slice = &slice;
    const auto& buses = m_configuration.GetOutputBuses();
    for (int bus = 0; bus < buses.GetCount(); ++bus)
        GetUnit().Render(bus, slice.frameCount, m_sampleTime, slice.outputs + buses.GetItem(bus).GetFirstChannel(),
                         buses.GetItem(bus).GetChannelsCount());
    m_slice = nullptr;
    m_sampleTime += slice.frameCount;
}

void CAUAudioProcessor::PullInput(int bus, int frameCount, float* const* channels, int channelCount) {
    const auto& buses = m_configuration.GetInputBuses();
    const int first = bus >= 0 && bus < buses.GetCount() ? buses.GetItem(bus).GetFirstChannel() : GetInputsCount();
    const int available = m_slice ? std::clamp(frameCount, 0, m_slice->frameCount) : 0;
    for (int i = 0; i < channelCount; ++i) {
        if (!channels[i])
            continue;
        const int copied = first + i < GetInputsCount() ? available : 0;
        if (copied > 0)
            std::copy_n(m_slice->inputs[first + i], copied, channels[i]);
        std::fill(channels[i] + copied, channels[i] + std::max(frameCount, copied), 0.0f);
    }
}

}
