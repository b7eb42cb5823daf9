#include "hosting/vst3/VST3AudioProcessor.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <optional>

#include "audio/AudioInitParams.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/ITransportInfo.h"
#include "audio/MIDIEventFunctions.h"
#include "core/Clock.h"

namespace Nexel::Audio::VST3Host {

using EState = SValueSlot::EState;
using Vst::ProcessContext;
using Vst::SpeakerArrangement;

namespace {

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

/// None for a message that the format has no event for.
std::optional<Vst::Event> ToPluginEvent(const MIDI::IConstMIDIEvent& message) {
    if (message.GetLength() < 3)
        return {};
    const int type = MIDI::GetMessageType(message);
    const auto channel = static_cast<std::int16_t>(MIDI::GetChannel(message) - 1);
    const auto pitch = static_cast<std::int16_t>(MIDI::GetNoteNumber(message));
    const float value = static_cast<float>(MIDI::GetNoteVelocity(message)) / 127.0f;
    constexpr std::int32_t kNoNoteID = -1;
    Vst::Event event{};
    if (type == MIDI::NoteOn && value > 0.0f) {
        event.type = Vst::Event::kNoteOnEvent;
        event.noteOn = {channel, pitch, 0.0f, value, 0, kNoNoteID};
    } else if (type == MIDI::NoteOn || type == MIDI::NoteOff) {
        event.type = Vst::Event::kNoteOffEvent;
        event.noteOff = {channel, pitch, value, kNoNoteID, 0.0f};
    } else if (type == MIDI::PolyphonicKeyPressure) {
        event.type = Vst::Event::kPolyPressureEvent;
        event.polyPressure = {channel, pitch, value, kNoNoteID};
    } else {
        return {};
    }
    return event;
}

std::optional<MIDI::CMIDIEvent> ToMIDIEvent(const Vst::Event& event) {
    const auto make = [&](int status, const auto& note, float value) {
        MIDI::CMIDIEvent message;
        message.GetData()[0] = static_cast<unsigned char>(status | (note.channel >= 0 && note.channel < 16 ? note.channel : 0));
        message.GetData()[1] = static_cast<unsigned char>(std::clamp<int>(note.pitch, 0, 127));
        message.GetData()[2] = static_cast<unsigned char>(std::lround(LimitNormalized(value) * 127.0));
        message.SetTime(event.sampleOffset);
        return message;
    };
    switch (event.type) {
    case Vst::Event::kNoteOnEvent: return make(0x90, event.noteOn, event.noteOn.velocity);
    case Vst::Event::kNoteOffEvent: return make(0x80, event.noteOff, event.noteOff.velocity);
    case Vst::Event::kPolyPressureEvent: return make(0xa0, event.polyPressure, event.polyPressure.pressure);
    default: return {};
    }
}

bool AreEqual(const Steinberg::MemoryStream& a, const Steinberg::MemoryStream& b) {
    return std::equal(a.getData(), a.getData() + a.getSize(), b.getData(), b.getData() + b.getSize());
}

}

CVST3AudioProcessor::CVST3AudioProcessor(const IPtr<Vst::IAudioProcessor>& processor, const IPtr<Vst::IComponent>& component,
                                         const CControllerLink& controller)
    : m_processor(processor),
      m_component(component),
      m_controller(controller),
      m_params(controller),
      m_inputEvents(Make<CEventList>(kMaxMIDIEvents)),
      m_outputEvents(Make<CEventList>(kMaxMIDIEvents)),
      m_inputChanges(Make<CParameterChanges>(m_params.GetValueCount())),
      m_outputChanges(Make<CParameterChanges>(m_params.GetValueCount())) {
    FindConfigurations();
}

void CVST3AudioProcessor::Detach() {
    m_on = false;
    m_processor = nullptr;
    m_component = nullptr;
}

void CVST3AudioProcessor::FindConfigurations() {
    for (SSide* side : {&m_inputs, &m_outputs})
        side->busCount = std::clamp(m_component->getBusCount(Vst::kAudio, side->direction), 0, kMaxChannels);
    m_emptyBuses.resize(std::max(m_inputs.busCount, m_outputs.busCount));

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
            Vst::BusInfo info{};
            m_component->getBusInfo(Vst::kAudio, side->direction, i, info);
            SBus bus{0, (info.flags & Vst::BusInfo::kDefaultActive) != 0};
            if (m_processor->getBusArrangement(side->direction, i, bus.arrangement) != kResultOk)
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
        if (m_processor->setBusArrangements(arrangements.data(), inputs, arrangements.data() + inputs, outputs) != kResultOk)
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
            Vst::BusInfo info{};
            m_component->getBusInfo(Vst::kAudio, side.direction, i, info);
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
    Vst::ProcessSetup setup{Vst::kRealtime, Vst::kSample32, GetSliceSize(), sampleRate};
    m_processor->setupProcessing(setup);

    int index = params.ioConfigurationIndex;
    if (index < 0 || index >= static_cast<int>(m_buses.size()))
        index = std::max(DSP::FindBestIOConfiguration(m_processInfo, -1, -1, m_inputs.busCount, m_outputs.busCount), 0);
    m_configuration = m_processInfo.GetIOConfigurations().GetItem(index);
    ActivateBuses(m_buses[index], params.inputChannels, params.outputChannels);
    m_component->setActive(true);
    m_active = true;
    UpdateTransport(nullptr);
    Resume();
    SetChannels(static_cast<int>(m_inputs.channels.size()), static_cast<int>(m_outputs.channels.size()));
}

void CVST3AudioProcessor::ActivateBuses(const CBuses& buses, int inputChannels, int outputChannels) {
    std::vector<SpeakerArrangement> arrangements;
    for (const SBus& bus : buses)
        arrangements.push_back(bus.arrangement);
    m_processor->setBusArrangements(arrangements.data(), m_inputs.busCount, arrangements.data() + m_inputs.busCount,
                                    m_outputs.busCount);

    // The buffers have to fit what the plug-in has made of it.
    CBuses taken = buses;
    const auto activate = [&](SSide& side, SBus* first, int channels) {
        int channel = 0;
        for (int i = 0; i < side.busCount; ++i) {
            if (SpeakerArrangement present = 0; m_processor->getBusArrangement(side.direction, i, present) == kResultOk)
                first[i].arrangement = present;
            // Nothing is connected to what lies behind.
            const bool connected = channels < 0 || channel < channels;
            m_component->activateBus(Vst::kAudio, side.direction, i, first[i].active && connected);
            channel += std::popcount(first[i].arrangement);
        }
        side.SetBuses(first);
        if (m_component->getBusCount(Vst::kEvent, side.direction) > 0)
            m_component->activateBus(Vst::kEvent, side.direction, 0, true);
    };
    activate(m_inputs, taken.data(), inputChannels);
    activate(m_outputs, taken.data() + m_inputs.busCount, outputChannels);
}

void CVST3AudioProcessor::SSide::SetBuses(const SBus* buses) {
    buffers.assign(busCount, {});
    int count = 0;
    for (int i = 0; i < busCount; ++i) {
        buffers[i].numChannels = std::popcount(buses[i].arrangement);
        count += buffers[i].numChannels;
    }
    channels.assign(count, nullptr);
    frame.assign(count, 0.0f);
    float** next = channels.data();
    for (Vst::AudioBusBuffers& bus : buffers) {
        bus.channelBuffers32 = next;
        next += bus.numChannels;
    }
}

void CVST3AudioProcessor::SSide::PointAt(float* const* samples) {
    std::copy_n(samples, channels.size(), channels.begin());
    for (Vst::AudioBusBuffers& bus : buffers)
        bus.silenceFlags = 0;
}

void CVST3AudioProcessor::SSide::PointAtFrame() {
    for (std::size_t i = 0; i < channels.size(); ++i)
        channels[i] = &frame[i];
}

void CVST3AudioProcessor::Switch(bool on) {
    if (m_on == on || !m_processor)
        return;
    m_on = on;
    m_processor->setProcessing(on);
}

void CVST3AudioProcessor::SetBypass(bool bypassed) {
    const int index = m_params.GetBypassIndex();
    if (index >= 0 && *m_controller && bypassed != IsBypassed())
        m_params.GetSlot(index).Write(**m_controller, bypassed ? 1.0 : 0.0);
    CHostedAudioProcessor::SetBypass(bypassed);
}

bool CVST3AudioProcessor::IsBypassed() const {
    const int index = m_params.GetBypassIndex();
    if (index >= 0 && *m_controller)
        return m_params.GetSlot(index).Read(**m_controller) > 0.5;
    return CHostedAudioProcessor::IsBypassed();
}

void CVST3AudioProcessor::SetParameterValue(int index, double value) {
    if (index >= 0 && index < m_params.GetCount())
        m_params.GetItem(index).SetSilently(value);
}

void CVST3AudioProcessor::Process(const DSP::CProcessContext& context) {
    const Core::CAutoLock lock(m_processLock);
    CHostedAudioProcessor::Process(context);
}

bool CVST3AudioProcessor::HasUndeliveredChanges() {
    // What a block has taken has arrived when that is over.
    const Core::CAutoLock lock(m_processLock);
    for (int i = 0; i < m_params.GetValueCount(); ++i)
        if (m_params.GetSlot(i).state != EState::Delivered)
            return true;
    return false;
}

void CVST3AudioProcessor::DeliverChanges() {
    if (!m_processor || !HasUndeliveredChanges())
        return;
    // A state can take long: blocks don't wait for that.
    const auto before = GetState(*m_component);
    {
        const Core::CAutoLock lock(m_processLock);
        if (!m_active)
            Initialize(m_sampleRate, {});
        SkipBlock();
    }
    const auto after = GetState(*m_component);
    if (!before || !after || !AreEqual(*before, *after))
        return;

    const Core::CAutoLock lock(m_processLock);
    if (!HasUndeliveredChanges())
        return;
    const bool wasOn = m_on;
    Switch(true);
    // With the last frame once more, the sound that it is in the middle of makes no jump.
    m_inputs.PointAtFrame();
    m_outputs.PointAtFrame();
    CollectParameterChanges(EState::Delivered);
    Play(1);
    SendMIDIEvents();
    Switch(wasOn);
}

void CVST3AudioProcessor::DropChanges() {
    m_params.TakeControllerValues();
    // What a block has taken has arrived when that is over.
    const Core::CAutoLock lock(m_processLock);
}

void CVST3AudioProcessor::CollectParameterChanges(EState next) {
    for (int i = 0; i < m_params.GetValueCount(); ++i) {
        SValueSlot& slot = m_params.GetSlot(i);
        if (const EState state = slot.state; state == EState::Delivered || state == next)
            continue;
        // In this order, a value that comes in between is sent again.
        slot.state = next;
        std::int32_t index = 0;
        if (Vst::IParamValueQueue* queue = m_inputChanges->addParameterData(slot.id, index))
            queue->addPoint(0, slot.value, index);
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
    for (std::size_t i = 0; i < m_inputs.frame.size(); ++i)
        m_inputs.frame[i] = slice.inputs[i][slice.frameCount - 1];
    if (slice.firstFrame == 0)
        CollectParameterChanges(EState::Delivered);
    SendMIDIInput(slice);
    Play(slice.frameCount);
    SendMIDIEvents();
    AdvanceTransport(slice.frameCount);
}

void CVST3AudioProcessor::SkipBlock() {
    CollectParameterChanges(EState::Offered);
    if (m_inputChanges->getParameterCount() > 0)
        Play(0);
}

void CVST3AudioProcessor::Play(int frameCount) {
    Vst::ProcessData data{};
    data.processMode = Vst::kRealtime;
    data.symbolicSampleSize = Vst::kSample32;
    data.numSamples = frameCount;
    data.numInputs = m_inputs.busCount;
    data.numOutputs = m_outputs.busCount;
    data.inputs = frameCount > 0 ? m_inputs.buffers.data() : m_emptyBuses.data();
    data.outputs = frameCount > 0 ? m_outputs.buffers.data() : m_emptyBuses.data();
    data.inputParameterChanges = m_inputChanges->getParameterCount() > 0 ? m_inputChanges.get() : nullptr;
    data.inputEvents = m_inputEvents;
    data.processContext = &m_transport;
    data.outputParameterChanges = m_outputChanges;
    data.outputEvents = frameCount > 0 ? m_outputEvents.get() : nullptr;
    m_processor->process(data);
    m_inputEvents->Clear();
    m_inputChanges->Clear();
    m_outputChanges->Clear();
}

void CVST3AudioProcessor::SendMIDIInput(const SSlice& slice) {
    ForEachMIDIInput(slice, [&](const MIDI::IConstMIDIEvent& message, int offset) {
        if (std::optional<Vst::Event> event = ToPluginEvent(message)) {
            event->sampleOffset = offset;
            m_inputEvents->addEvent(*event);
        }
    });
}

void CVST3AudioProcessor::SendMIDIEvents() {
    Vst::Event event;
    for (int i = 0; m_outputEvents->getEvent(i, event) == kResultOk; ++i)
        if (const std::optional<MIDI::CMIDIEvent> message = ToMIDIEvent(event))
            SendMIDIOutput(*message);
    m_outputEvents->Clear();
}

}
