#include "hosting/vst/VSTAudioProcessor.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <new>

#include "audio/AudioInitParams.h"
#include "audio/ITransportInfo.h"
#include "core/Clock.h"

namespace Nexel::Audio::VSTHost {

namespace {

/// By the transport's frame-rate code; there is none for 0.
constexpr std::int32_t kFrameRates[] = {0, 0, 1, 2, 4, 3, 5, 10, 11, 12, 13};

/// How many channels a side has, as the plug-in wants it.
class CSpeakers {
public:
    explicit CSpeakers(int count) {
        const std::size_t further = std::max(count, 8) - 8;
        m_memory = std::make_unique<std::byte[]>(sizeof(VstSpeakerArrangement) + further * sizeof(VstSpeakerProperties));
        m_arrangement = new (m_memory.get()) VstSpeakerArrangement{};
        m_arrangement->type = count == 0   ? kSpeakerArrEmpty
                              : count == 1 ? kSpeakerArrMono
                              : count == 2 ? kSpeakerArrStereo
                                           : kSpeakerArrUserDefined;
        m_arrangement->numChannels = count;
        auto* speakers = reinterpret_cast<VstSpeakerProperties*>(m_memory.get() + offsetof(VstSpeakerArrangement, speakers));
        for (int i = 0; i < count; ++i)
            speakers[i].type = kSpeakerUndefined;
    }
    VstSpeakerArrangement* Get() const { return m_arrangement; }

private:
    std::unique_ptr<std::byte[]> m_memory;
    VstSpeakerArrangement* m_arrangement;
};

void SetFlags(std::int32_t& flags, std::int32_t which, bool on) {
    flags = on ? flags | which : flags & ~which;
}

}

CVSTAudioProcessor::CVSTAudioProcessor(const CEffectLink& effect)
    : m_effect(effect),
      m_params(effect),
      m_midiEvents(std::make_unique<VstMidiEvent[]>(kMaxMIDIEvents)),
      m_midiList(std::make_unique<std::byte[]>(sizeof(VstEvents) + kMaxMIDIEvents * sizeof(VstMidiEvent*))) {
    m_processInfo = DSP::CProcessInfo(GetEffect().numInputs, GetEffect().numOutputs);
    NamePins();
    m_configuration = DSP::CIOConfiguration(static_cast<const DSP::IIOConfiguration&>(m_processInfo));
    SetChannels(GetEffect().numInputs, GetEffect().numOutputs);
    m_bypassesItself = CanDo(GetEffect(), "bypass");
    m_wantsTime = CanDo(GetEffect(), "receiveTimeInfo");
    UpdateTimeInfo(nullptr);
}

bool CVSTAudioProcessor::HasPossiblePins(const AEffect& effect) {
    return effect.numInputs >= 0 && effect.numInputs <= kMaxChannels && effect.numOutputs >= 0 && effect.numOutputs <= kMaxChannels;
}

void CVSTAudioProcessor::NamePins() {
    const auto name = [&](auto& pins, EEffectOpcode opcode) {
        for (int i = 0; i < pins.GetCount(); ++i) {
            VstPinProperties properties{};
            if (!Ask(GetEffect(), opcode, i, 0, &properties))
                continue;
            properties.label[sizeof properties.label - 1] = 0;
            pins.GetItem(i).SetName(properties.label);
        }
    };
    name(m_processInfo.GetInputs(), effGetInputProperties);
    name(m_processInfo.GetOutputs(), effGetOutputProperties);
}

int CVSTAudioProcessor::GetTailSize() const {
    const std::intptr_t size = Ask(GetEffect(), effGetTailSize);
    // 0 says that the plug-in doesn't know, and 1 that there is none.
    if (size <= 1)
        return size == 1 ? 0 : -1;
    return static_cast<int>(std::min<std::intptr_t>(size, 0x7fffffff));
}

void CVSTAudioProcessor::Initialize(double sampleRate, const DSP::CAudioInitParams& params) {
    Suspend();
    m_sampleRate = sampleRate;
    Ask(GetEffect(), effSetSampleRate, 0, 0, nullptr, static_cast<float>(sampleRate));
    SetMaxBlockSize(params.maxBlockSize);
    Ask(GetEffect(), effSetBlockSize, 0, GetSliceSize());

    const auto limit = [](int wanted, int available) { return wanted < 0 ? available : std::min(wanted, available); };
    ChooseConfiguration(limit(params.inputChannels, m_processInfo.GetInputs().GetCount()),
                        limit(params.outputChannels, m_processInfo.GetOutputs().GetCount()));
    Resume();
    if (HasPossiblePins(GetEffect()))
        SetChannels(GetEffect().numInputs, GetEffect().numOutputs);
}

void CVSTAudioProcessor::ChooseConfiguration(int inputs, int outputs) {
    const CSpeakers inputSpeakers(inputs), outputSpeakers(outputs);
    const bool accepted = Ask(GetEffect(), effSetSpeakerArrangement, 0, reinterpret_cast<std::intptr_t>(inputSpeakers.Get()),
                              outputSpeakers.Get()) != 0;
    m_configuration = DSP::CIOConfiguration(static_cast<const DSP::IIOConfiguration&>(m_processInfo));
    if (accepted) {
        m_configuration.GetInputs().SetSize(inputs);
        m_configuration.GetOutputs().SetSize(outputs);
    }
}

void CVSTAudioProcessor::Switch(bool on) {
    if (m_on == on)
        return;
    m_on = on;
    Ask(GetEffect(), effMainsChanged, 0, on);
}

void CVSTAudioProcessor::SetBypass(bool bypassed) {
    if (m_bypassesItself)
        Ask(GetEffect(), effSetBypass, 0, bypassed);
    CHostedAudioProcessor::SetBypass(bypassed);
}

void CVSTAudioProcessor::SetParameterValue(int index, double value) {
    if (index >= 0 && index < m_params.GetCount())
        GetEffect().setParameter(&GetEffect(), index, static_cast<float>(value));
}

bool CVSTAudioProcessor::IsReady() {
    const int inputs = GetEffect().numInputs, outputs = GetEffect().numOutputs;
    // A plug-in may change its pins while it runs.
    if (inputs != GetInputsCount() || outputs != GetOutputsCount()) {
        if (!HasPossiblePins(GetEffect()))
            return false;
        SetChannels(inputs, outputs);
    }
    return true;
}

void CVSTAudioProcessor::BeginBlock(const DSP::CProcessContext& context) {
    if (m_wantsTime)
        UpdateTimeInfo(context.transportInfo);
}

void CVSTAudioProcessor::PlaySlice(const SSlice& slice) {
    SendMIDIInput(slice);
    GetEffect().processReplacing(&GetEffect(), const_cast<float**>(slice.inputs), const_cast<float**>(slice.outputs),
                                 slice.frameCount);
}

void CVSTAudioProcessor::SendMIDIInput(const SSlice& slice) {
    int count = 0;
    auto* list = reinterpret_cast<VstEvents*>(m_midiList.get());
    auto** entries = reinterpret_cast<VstMidiEvent**>(m_midiList.get() + offsetof(VstEvents, events));
    ForEachMIDIInput(slice, [&](const MIDI::IConstMIDIEvent& event, int offset) {
        // Longer messages have no place in the record.
        if (event.GetLength() < 1 || event.GetLength() > 4)
            return;
        VstMidiEvent& sent = m_midiEvents[count];
        sent = {};
        sent.type = kVstMidiType;
        sent.byteSize = event.GetLength();
        sent.deltaFrames = offset;
        std::memcpy(sent.midiData, event.GetData(), event.GetLength());
        entries[count++] = &sent;
    });
    list->numEvents = count;
    if (count > 0)
        Ask(GetEffect(), effProcessEvents, 0, 0, list);
}

bool CVSTAudioProcessor::ReceiveEvents(const VstEvents* events) {
    if (!events || events->numEvents <= 0)
        return false;
    bool taken = true;
    const auto* entries =
        reinterpret_cast<VstMidiEvent* const*>(reinterpret_cast<const std::byte*>(events) + offsetof(VstEvents, events));
    for (int i = 0; i < events->numEvents; ++i) {
        if (!entries[i] || entries[i]->type != kVstMidiType)
            continue;
        MIDI::CMIDIEvent event;
        std::memcpy(event.GetData(), entries[i]->midiData, sizeof entries[i]->midiData);
        event.SetTime(entries[i]->deltaFrames);
        taken = SendMIDIOutput(event) && taken;
    }
    return taken;
}

VstTimeInfo& CVSTAudioProcessor::GetTimeInfo() {
    m_wantsTime = true;
    return m_time;
}

void CVSTAudioProcessor::UpdateTimeInfo(const DSP::ITransportInfo* transport) {
    VstTimeInfo& time = m_time;
    if (transport) {
        time.samplePos = static_cast<double>(transport->GetSamplePosition());
        time.tempo = transport->GetTempo();
        time.timeSigNumerator = transport->GetTimeSignatureNumerator();
        time.timeSigDenominator = transport->GetTimeSignatureDenominator();
        time.ppqPos = transport->GetPositionInQuarterNotes();
        time.barStartPos = transport->GetBarStartPosition();

        constexpr std::int32_t kStates = kVstTransportPlaying | kVstTransportRecording;
        const std::int32_t state = (transport->IsPlaying() ? kVstTransportPlaying : 0) |
                                   (transport->IsRecording() ? kVstTransportRecording : 0);
        SetFlags(time.flags, kVstTransportChanged, (time.flags & kStates) != state);
        time.flags = (time.flags & ~kStates) | state;

        const bool cycling = transport->IsLooping();
        SetFlags(time.flags, kVstCyclePosValid | kVstTransportCycleActive, cycling);
        if (cycling) {
            time.cycleStartPos = transport->GetLoopStart();
            time.cycleEndPos = transport->GetLoopEnd();
        }

        const int rate = transport->GetFrameRate();
        const bool hasFrames = rate > 0 && rate < static_cast<int>(std::size(kFrameRates));
        SetFlags(time.flags, kVstSmpteValid, hasFrames);
        time.smpteFrameRate = hasFrames ? kFrameRates[rate] : 0;
        const double offset = transport->GetFrameOffset() * 80.0;
        time.smpteOffset = offset > -2e9 && offset < 2e9 ? static_cast<std::int32_t>(offset) : 0;
    } else {
        time = {};
    }
    time.sampleRate = m_sampleRate;
    time.nanoSeconds = static_cast<double>(System::GetClock().GetTicks());

    // Plug-ins divide by these whatever the flags say.
    const bool hasTempo = time.tempo != 0.0;
    SetFlags(time.flags, kVstTempoValid, hasTempo);
    if (!hasTempo)
        time.tempo = 100.0;
    const bool hasSignature = time.timeSigNumerator != 0 && time.timeSigDenominator != 0;
    SetFlags(time.flags, kVstTimeSigValid, hasSignature);
    if (!hasSignature)
        time.timeSigNumerator = time.timeSigDenominator = 4;
    time.flags |= kVstNanosValid | kVstPpqPosValid | kVstBarsValid;
}

}
