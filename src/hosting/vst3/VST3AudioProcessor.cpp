#include "hosting/vst3/VST3AudioProcessor.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "audio/AudioInitParams.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/ITransportInfo.h"
#include "audio/MIDIEventFunctions.h"
#include "core/Clock.h"

namespace Nexel::Audio::VST3Host {

using VST3::ProcessContext;
using VST3::SpeakerArrangement;

namespace {

/// How many buses a plug-in may have on each side.
constexpr int kMaxBuses = 32;
constexpr int kMaxProbedChannels = 8;
/// Every one of these takes eight times as long.
constexpr int kMaxProbedBuses = 3;
constexpr std::size_t kMaxConfigurations = 2048;

SpeakerArrangement GetArrangement(int channels) {
    constexpr SpeakerArrangement kArrangements[] = {0,    0x80000, 0x3,     0x7,     0x107,   0x37,    0x3f,   0x13f,
                                                    0xff, 0x2d037, 0x2d03f, 0x2d83f, 0x2f83f, 0x2fe37, 0x2fe3f};
    if (channels < 0)
        return 0;
    if (channels < static_cast<int>(std::size(kArrangements)))
        return kArrangements[channels];
    if (channels == 24)
        return 0x7307ffff;
    return channels >= 64 ? ~SpeakerArrangement(0) : (SpeakerArrangement(1) << channels) - 1;
}

template <class T, class... Arguments>
VST3::Ref<T> Make(Arguments... arguments) {
    return VST3::Ref<T>::Adopt(new T(arguments...));
}

bool HasEventType(int type) {
    return type == MIDI::NoteOn || type == MIDI::NoteOff || type == MIDI::PolyphonicKeyPressure;
}

}

CVST3AudioProcessor::CVST3AudioProcessor(const VST3::Ref<VST3::IAudioProcessor>& processor,
                                         const VST3::Ref<VST3::IComponent>& component, const CControllerLink& controller)
    : m_processor(processor),
      m_component(component),
      m_controller(controller),
      m_params(controller),
      m_inputEvents(Make<CEventList>(kMaxMIDIEvents)),
      m_outputEvents(Make<CEventList>(kMaxMIDIEvents)),
      m_inputChanges(Make<CParameterChanges>(m_params.GetValueCount())),
      m_outputChanges(Make<CParameterChanges>(m_params.GetValueCount())),
      m_sentValues(std::make_unique<std::atomic<double>[]>(m_params.GetValueCount())) {
    m_emptyBuses.resize(kMaxBuses);
    for (int i = 0; i < m_params.GetValueCount(); ++i)
        m_sentValues[i] = m_params.GetValue(i).load();
    FindConfigurations();
}

void CVST3AudioProcessor::Detach() {
    m_on = false;
    m_params.Detach();
    m_processor = {};
    m_component = {};
}

void CVST3AudioProcessor::FindConfigurations() {
    for (SSide* side : {&m_inputs, &m_outputs})
        side->busCount = std::clamp(m_component->getBusCount(VST3::kAudio, side->direction), 0, kMaxBuses);

    // What the plug-in starts with comes first.
    CBuses buses = GetPresentBuses();
    const auto countActive = [&](int first, int count) {
        while (count > 0 && !buses[first + count - 1].active)
            --count;
        return count;
    };
    std::vector<DSP::CIOConfiguration> configurations;
    configurations.push_back(DescribeBuses(countActive(0, m_inputs.busCount), countActive(m_inputs.busCount, m_outputs.busCount)));
    m_buses.push_back(std::move(buses));
    ProbeConfigurations(configurations);

    auto& list = m_processInfo.GetIOConfigurations();
    list.SetSize(static_cast<int>(configurations.size()));
    for (int i = 0; i < list.GetCount(); ++i)
        list.GetItem(i) = configurations[i];
    m_processInfo.SetDefaultIOConfigurationIndex(0);
    m_processInfo.UpdateMaxBuses();
    m_processInfo.UpdateMaxChannels();
    m_configuration = configurations.front();
}

CVST3AudioProcessor::CBuses CVST3AudioProcessor::GetPresentBuses() const {
    CBuses buses;
    for (const SSide* side : {&m_inputs, &m_outputs}) {
        for (int i = 0; i < side->busCount; ++i) {
            VST3::BusInfo info{};
            m_component->getBusInfo(VST3::kAudio, side->direction, i, info);
            SBus bus{0, (info.flags & VST3::BusInfo::kDefaultActive) != 0};
            if (m_processor->getBusArrangement(side->direction, i, bus.arrangement) != VST3::kResultOk)
                bus.arrangement = GetArrangement(info.channelCount);
            buses.push_back(bus);
        }
    }
    return buses;
}

void CVST3AudioProcessor::ProbeConfigurations(std::vector<DSP::CIOConfiguration>& configurations) {
    const int inputs = m_inputs.busCount, outputs = m_outputs.busCount;
    // With many buses only the main ones are tried.
    std::vector<int> probed;
    for (int i = 0; i < inputs + outputs; ++i)
        if (inputs + outputs <= kMaxProbedBuses || i == 0 || i == inputs)
            probed.push_back(i);

    const CBuses present = m_buses.front();
    const int combinations = 1 << 3 * probed.size();
    static_assert(kMaxProbedChannels == 1 << 3);
    for (int combination = 0; combination < combinations && configurations.size() < kMaxConfigurations; ++combination) {
        std::vector<SpeakerArrangement> arrangements;
        for (const SBus& bus : present)
            arrangements.push_back(bus.arrangement);
        for (std::size_t i = 0; i < probed.size(); ++i)
            arrangements[probed[i]] = GetArrangement((combination >> 3 * i) % kMaxProbedChannels + 1);
        if (m_processor->setBusArrangements(arrangements.data(), inputs, arrangements.data() + inputs, outputs) != VST3::kResultOk)
            continue;

        for (int activeInputs = std::min(inputs, 1); activeInputs <= inputs; ++activeInputs) {
            for (int activeOutputs = std::min(outputs, 1); activeOutputs <= outputs; ++activeOutputs) {
                DSP::CIOConfiguration configuration = DescribeBuses(activeInputs, activeOutputs);
                if (std::any_of(configurations.begin(), configurations.end(),
                                [&](const auto& known) { return known.IsEqual(configuration); }))
                    continue;
                CBuses buses(inputs + outputs);
                for (int i = 0; i < inputs + outputs; ++i)
                    buses[i] = {arrangements[i], i < inputs ? i < activeInputs : i - inputs < activeOutputs};
                m_buses.push_back(std::move(buses));
                configurations.push_back(std::move(configuration));
            }
        }
    }
}

DSP::CIOConfiguration CVST3AudioProcessor::DescribeBuses(int inputs, int outputs) const {
    const auto describe = [&](const SSide& side, int count) {
        std::vector<DSP::CBusInfo> buses;
        for (int i = 0; i < count; ++i) {
            VST3::BusInfo info{};
            m_component->getBusInfo(VST3::kAudio, side.direction, i, info);
            buses.emplace_back(ToUTF8(info.name).GetString(), std::clamp(info.channelCount, 0, 64));
        }
        return buses;
    };
    const std::vector<DSP::CBusInfo> inputBuses = describe(m_inputs, inputs), outputBuses = describe(m_outputs, outputs);
    return DSP::CIOConfiguration(inputs, outputs, inputBuses.data(), outputBuses.data(), nullptr);
}

int CVST3AudioProcessor::GetTailSize() const {
    const std::uint32_t tail = m_processor ? m_processor->getTailSamples() : 0;
    return tail > 0x7fffffff ? -1 : static_cast<int>(tail);
}

void CVST3AudioProcessor::Initialize(double sampleRate, const DSP::CAudioInitParams& params) {
    if (!m_processor || !m_component)
        return;
    Suspend();
    m_component->setActive(false);
    m_sampleRate = sampleRate;
    SetMaxBlockSize(params.maxBlockSize);
    VST3::ProcessSetup setup{VST3::kRealtime, VST3::kSample32, GetSliceSize(), sampleRate};
    m_processor->setupProcessing(setup);

    int index = params.ioConfigurationIndex;
    if (index < 0 || index >= static_cast<int>(m_buses.size()))
        index = std::max(DSP::FindBestIOConfiguration(m_processInfo, -1, -1, m_inputs.busCount, m_outputs.busCount), 0);
    m_configuration = m_processInfo.GetIOConfigurations().GetItem(index);
    ActivateBuses(m_buses[index], params.inputChannels, params.outputChannels);
    m_component->setActive(true);
    m_active = true;
    Resume();
    SetChannels(static_cast<int>(m_inputs.channels.size()), static_cast<int>(m_outputs.channels.size()));
}

void CVST3AudioProcessor::ActivateBuses(const CBuses& buses, int inputChannels, int outputChannels) {
    std::vector<SpeakerArrangement> arrangements;
    for (const SBus& bus : buses)
        arrangements.push_back(bus.arrangement);
    m_processor->setBusArrangements(arrangements.data(), m_inputs.busCount, arrangements.data() + m_inputs.busCount,
                                    m_outputs.busCount);

    const auto activate = [&](SSide& side, const SBus* first, int channels) {
        int channel = 0;
        for (int i = 0; i < side.busCount; ++i) {
            // Nothing is connected to what lies behind.
            const bool connected = channels < 0 || channel < channels;
            m_component->activateBus(VST3::kAudio, side.direction, i, first[i].active && connected);
            channel += std::popcount(first[i].arrangement);
        }
        side.SetBuses(first);
    };
    activate(m_inputs, buses.data(), inputChannels);
    activate(m_outputs, buses.data() + m_inputs.busCount, outputChannels);
}

void CVST3AudioProcessor::SSide::SetBuses(const SBus* buses) {
    buffers.assign(busCount, {});
    int count = 0;
    for (int i = 0; i < busCount; ++i) {
        buffers[i].numChannels = std::popcount(buses[i].arrangement);
        count += buffers[i].numChannels;
    }
    channels.assign(count, nullptr);
    float** next = channels.data();
    for (VST3::AudioBusBuffers& bus : buffers) {
        bus.channelBuffers32 = next;
        next += bus.numChannels;
    }
}

void CVST3AudioProcessor::SSide::PointAt(float* const* samples) {
    std::copy_n(samples, channels.size(), channels.begin());
    for (VST3::AudioBusBuffers& bus : buffers)
        bus.silenceFlags = 0;
}

void CVST3AudioProcessor::Switch(bool on) {
    if (m_on == on || !m_processor)
        return;
    m_on = on;
    m_processor->setProcessing(on);
}

void CVST3AudioProcessor::SetBypass(bool bypassed) {
    const int index = m_params.GetBypassIndex();
    if (index >= 0 && *m_controller) {
        m_params.GetValue(index) = bypassed ? 1.0 : 0.0;
        (*m_controller)->setParamNormalized(m_params.GetID(index), bypassed ? 1.0 : 0.0);
    }
    CHostedAudioProcessor::SetBypass(bypassed);
}

bool CVST3AudioProcessor::IsBypassed() const {
    const int index = m_params.GetBypassIndex();
    if (index >= 0 && *m_controller)
        return (*m_controller)->getParamNormalized(m_params.GetID(index)) > 0.5;
    return CHostedAudioProcessor::IsBypassed();
}

void CVST3AudioProcessor::SetParameterValue(int index, double value) {
    if (index >= 0 && index < m_params.GetCount())
        m_params.GetItem(index).SetSilently(value);
}

void CVST3AudioProcessor::TakeControllerValues() {
    if (!*m_controller)
        return;
    for (int i = 0; i < m_params.GetValueCount(); ++i) {
        const double value = LimitNormalized((*m_controller)->getParamNormalized(m_params.GetID(i)));
        // In this order, a block that comes in between sends nothing but the new value.
        m_params.GetValue(i) = value;
        m_sentValues[i] = value;
    }
}

void CVST3AudioProcessor::Process(const DSP::CProcessContext& context) {
    const Core::CAutoLock lock(m_processLock);
    CHostedAudioProcessor::Process(context);
}

void CVST3AudioProcessor::DeliverChanges() {
    const Core::CAutoLock lock(m_processLock);
    bool waiting = false;
    for (int i = 0; i < m_params.GetValueCount(); ++i)
        waiting = waiting || m_params.GetValue(i) != m_sentValues[i];
    if (!waiting || !m_processor)
        return;
    if (!m_active)
        Initialize(m_sampleRate, {});
    CollectParameterChanges();
    SkipBlock();
}

void CVST3AudioProcessor::BeginBlock(const DSP::CProcessContext& context) {
    CollectParameterChanges();
    UpdateTransport(context.transportInfo);
}

void CVST3AudioProcessor::CollectParameterChanges() {
    m_inputChanges.Get()->Clear();
    for (int i = 0; i < m_params.GetValueCount(); ++i) {
        const double value = m_params.GetValue(i);
        if (value == m_sentValues[i])
            continue;
        m_sentValues[i] = value;
        std::int32_t index = 0;
        if (VST3::IParamValueQueue* queue = m_inputChanges.Get()->addParameterData(m_params.GetID(i), index))
            queue->addPoint(0, value, index);
    }
}

void CVST3AudioProcessor::UpdateTransport(const DSP::ITransportInfo* transport) {
    m_transport = {};
    if (transport) {
        m_transport.state = ProcessContext::kProjectTimeMusicValid | ProcessContext::kTempoValid | ProcessContext::kBarPositionValid |
                            ProcessContext::kTimeSigValid;
        if (transport->IsPlaying())
            m_transport.state |= ProcessContext::kPlaying;
        if (transport->IsRecording())
            m_transport.state |= ProcessContext::kRecording;
        if (transport->IsLooping()) {
            m_transport.state |= ProcessContext::kCycleActive | ProcessContext::kCycleValid;
            m_transport.cycleStartMusic = transport->GetLoopStart();
            m_transport.cycleEndMusic = transport->GetLoopEnd();
        }
        m_transport.projectTimeSamples = transport->GetSamplePosition();
        m_transport.tempo = transport->GetTempo();
        m_transport.timeSigNumerator = transport->GetTimeSignatureNumerator();
        m_transport.timeSigDenominator = transport->GetTimeSignatureDenominator();
        m_transport.projectTimeMusic = transport->GetPositionInQuarterNotes();
        m_transport.barPositionMusic = transport->GetBarStartPosition();
    }
    m_transport.sampleRate = m_sampleRate;
    m_transport.systemTime = static_cast<std::int64_t>(System::GetClock().GetTicks());
    m_transport.state |= ProcessContext::kSystemTimeValid;
}

void CVST3AudioProcessor::AdvanceTransport(int frameCount) {
    if (!(m_sampleRate > 0.0))
        return;
    const double seconds = frameCount / m_sampleRate;
    m_transport.systemTime += static_cast<std::int64_t>(seconds * 1e9);
    if (!(m_transport.state & (ProcessContext::kPlaying | ProcessContext::kRecording)))
        return;
    m_transport.projectTimeSamples += frameCount;
    // The tempo counts the beats of the time signature.
    const double quarterNotes = m_transport.timeSigDenominator > 0 ? 4.0 / m_transport.timeSigDenominator : 1.0;
    m_transport.projectTimeMusic += seconds * m_transport.tempo / 60.0 * quarterNotes;
    const double barLength = m_transport.timeSigNumerator * quarterNotes;
    const double bars = std::floor((m_transport.projectTimeMusic - m_transport.barPositionMusic) / barLength);
    if (barLength > 0.0 && bars > 0.0)
        m_transport.barPositionMusic += bars * barLength;
}

void CVST3AudioProcessor::PlaySlice(const SSlice& slice) {
    m_inputs.PointAt(slice.inputs);
    m_outputs.PointAt(slice.outputs);
    SendMIDIInput(slice);
    Play(slice.frameCount);
    SendMIDIEvents();
    AdvanceTransport(slice.frameCount);
    // They hold for the whole block.
    m_inputChanges.Get()->Clear();
}

void CVST3AudioProcessor::SkipBlock() {
    if (m_inputChanges.Get()->getParameterCount() > 0)
        Play(0);
}

void CVST3AudioProcessor::Play(int frameCount) {
    VST3::ProcessData data{};
    data.processMode = VST3::kRealtime;
    data.symbolicSampleSize = VST3::kSample32;
    data.numSamples = frameCount;
    data.numInputs = m_inputs.busCount;
    data.numOutputs = m_outputs.busCount;
    data.inputs = frameCount > 0 ? m_inputs.buffers.data() : m_emptyBuses.data();
    data.outputs = frameCount > 0 ? m_outputs.buffers.data() : m_emptyBuses.data();
    data.inputParameterChanges = m_inputChanges.Get()->getParameterCount() > 0 ? m_inputChanges.Get() : nullptr;
    data.inputEvents = m_inputEvents.Get();
    data.processContext = &m_transport;
    if (frameCount > 0) {
        data.outputParameterChanges = m_outputChanges.Get();
        data.outputEvents = m_outputEvents.Get();
    }
    m_processor->process(data);
    m_inputEvents.Get()->Clear();
    m_outputChanges.Get()->Clear();
}

void CVST3AudioProcessor::SendMIDIInput(const SSlice& slice) {
    ForEachMIDIInput(slice, [&](const MIDI::IConstMIDIEvent& event, int offset) {
        const int type = MIDI::GetMessageType(event);
        if (!HasEventType(type) || event.GetLength() < 3)
            return;
        VST3::Event sent{};
        sent.sampleOffset = offset;
        sent.type = type == MIDI::NoteOn    ? VST3::Event::kNoteOnEvent
                    : type == MIDI::NoteOff ? VST3::Event::kNoteOffEvent
                                            : VST3::Event::kPolyPressureEvent;
        sent.channel = static_cast<std::int16_t>(MIDI::GetChannel(event) - 1);
        sent.pitch = static_cast<std::int16_t>(MIDI::GetNoteNumber(event));
        sent.value = static_cast<float>(MIDI::GetNoteVelocity(event)) / 127.0f;
        m_inputEvents.Get()->addEvent(sent);
    });
}

void CVST3AudioProcessor::SendMIDIEvents() {
    CEventList& events = *m_outputEvents.Get();
    VST3::Event received;
    for (int i = 0; events.getEvent(i, received) == VST3::kResultOk; ++i) {
        const int status = received.type == VST3::Event::kNoteOnEvent         ? 0x90
                           : received.type == VST3::Event::kNoteOffEvent      ? 0x80
                           : received.type == VST3::Event::kPolyPressureEvent ? 0xa0
                                                                              : 0;
        if (status == 0)
            continue;
        MIDI::CMIDIEvent event;
        event.GetData()[0] = static_cast<unsigned char>(status |
                                                        (received.channel >= 0 && received.channel < 16 ? received.channel : 0));
        event.GetData()[1] = static_cast<unsigned char>(std::clamp<int>(received.pitch, 0, 127));
        const float value = received.value > 0.0f ? std::min(received.value, 1.0f) : 0.0f;
        event.GetData()[2] = static_cast<unsigned char>(std::lround(value * 127.0f));
        event.SetTime(received.sampleOffset);
        SendMIDIOutput(event);
    }
    events.Clear();
}

}
