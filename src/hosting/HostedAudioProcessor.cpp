#include "hosting/HostedAudioProcessor.h"

#include <algorithm>

#include "audio/EmptyStream.h"
#include "audio/StreamFunctions.h"

namespace Nexel::Audio::PluginHost {

using DSP::CProcessContext;
using DSP::IAudioStream;

class CHostedAudioProcessor::CMIDIOutputScope {
public:
    CMIDIOutputScope(CHostedAudioProcessor& processor, MIDI::IMIDITarget* target) : m_processor(processor) {
        const Core::CAutoLock lock(m_processor.m_midiLock);
        m_processor.m_midiTarget = target;
        MIDI::CBufferMIDITarget& buffered = m_processor.m_bufferedMIDI;
        if (target && buffered.GetEvents().GetCount() > 0) {
            target->SendEvents(buffered.GetEvents());
            buffered.Clear();
        }
    }
    ~CMIDIOutputScope() {
        const Core::CAutoLock lock(m_processor.m_midiLock);
        m_processor.m_midiTarget = nullptr;
    }
    CMIDIOutputScope(const CMIDIOutputScope&) = delete;
    CMIDIOutputScope& operator=(const CMIDIOutputScope&) = delete;

private:
    CHostedAudioProcessor& m_processor;
};

bool CHostedAudioProcessor::SendMIDIOutput(const MIDI::IConstMIDIEvent& event) {
    const Core::CAutoLock lock(m_midiLock);
    if (!m_midiTarget)
        return m_bufferedMIDI.SendEvent(event);
    MIDI::CMIDIEvent inBlock(event);
    inBlock.SetTime(event.GetTime() + m_sliceStart);
    return m_midiTarget->SendEvent(inBlock);
}

int CHostedAudioProcessor::LimitLatency(double samples) {
    return samples > 0.0 ? static_cast<int>(std::min<double>(samples, CBypassDelayLine::kLongestDelay)) : 0;
}

void CHostedAudioProcessor::SetChannels(int inputs, int outputs) {
    m_inputs.assign(inputs, nullptr);
    m_outputs.assign(outputs, nullptr);
    m_scratch.resize(std::max(inputs, outputs));
    for (auto& stream : m_scratch) {
        if (!stream)
            stream = std::make_unique<DSP::CDynamicAudioStream>();
        stream->SetLength(GetSliceSize());
    }
    m_bypassLine.Init(GetLatency(), std::min(inputs, outputs));
}

void CHostedAudioProcessor::Process(const CProcessContext& context) {
    if (context.frameCount <= 0)
        return;
    const CMIDIOutputScope midi(*this, context.midiOutput);
    if (!IsReady()) {
        for (int i = 0; context.outputs && i < context.outputs->GetCount(); ++i)
            DSP::SilenceStream(context.outputs->Get(i), context.frameCount);
        return;
    }

    BeginBlock(context);
    if (!BypassesItself()) {
        m_bypassLine.SetDelayAll(GetLatency());
        if (m_bypassed) {
            m_bypassLine.ProcessBypassed(context);
            SkipBlock();
            return;
        }
        m_bypassLine.FeedHistory(context);
    }
    for (int channel = 0; channel < GetInputsCount(); ++channel)
        PrepareInput(channel, context);
    for (int channel = 0; channel < GetOutputsCount(); ++channel)
        PrepareOutput(channel, context);
    PlaySlices(context);
    DeliverOutputs(context);
}

float* CHostedAudioProcessor::UseScratch(int channel, int frameCount) {
    DSP::CDynamicAudioStream& scratch = *m_scratch[channel];
    if (scratch.GetLength() < frameCount)
        scratch.SetLength(frameCount);
    return scratch.GetSamplesForWrite();
}

void CHostedAudioProcessor::PrepareInput(int channel, const CProcessContext& context) {
    const int count = context.inputs ? context.inputs->GetCount() : 0;
    const IAudioStream* stream = channel < count ? &std::as_const(*context.inputs).Get(channel) : nullptr;
    if (stream && stream->GetStride() == 1 && stream->GetSamples()) {
        // The formats don't know constant samples; their plug-ins only read inputs.
        m_inputs[channel] = const_cast<float*>(stream->GetSamples());
        return;
    }
    UseScratch(channel, context.frameCount);
    const DSP::CEmptyStream silence(context.frameCount);
    // One input is for all of the plug-in's.
    const IAudioStream& source = stream ? *stream : count == 1 ? std::as_const(*context.inputs).Get(0) : silence;
    DSP::CopyStream(source, *m_scratch[channel], context.frameCount);
    m_inputs[channel] = m_scratch[channel]->GetSamplesForWrite();
}

void CHostedAudioProcessor::PrepareOutput(int channel, const CProcessContext& context) {
    IAudioStream* stream = context.outputs && channel < context.outputs->GetCount() ? &context.outputs->Get(channel) : nullptr;
    float* samples = stream && stream->GetStride() == 1 ? stream->GetSamplesForWrite() : nullptr;
    m_outputs[channel] = samples ? samples : UseScratch(channel, context.frameCount);
}

void CHostedAudioProcessor::PlaySlices(const CProcessContext& context) {
    m_nextMIDIEvent = 0;
    for (int first = 0; first < context.frameCount;) {
        const int count = std::min(GetSliceSize(), context.frameCount - first);
        m_sliceStart = first;
        PlaySlice({m_inputs.data(), m_outputs.data(), first, count, context});
        for (float*& samples : m_inputs)
            samples += count;
        for (float*& samples : m_outputs)
            samples += count;
        first += count;
    }
}

void CHostedAudioProcessor::DeliverOutputs(const CProcessContext& context) {
    for (int i = 0; context.outputs && i < context.outputs->GetCount(); ++i) {
        IAudioStream& stream = context.outputs->Get(i);
        if (i >= GetOutputsCount()) {
            // A mono plug-in is heard on all channels.
            if (GetOutputsCount() == 1)
                DSP::CopyStream(context.outputs->Get(0), stream, context.frameCount);
            else
                DSP::SilenceStream(stream, context.frameCount);
        } else if (stream.GetStride() != 1) {
            DSP::CopyStream(*m_scratch[i], stream, context.frameCount);
        }
    }
}

}
