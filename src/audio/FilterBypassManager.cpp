#include "audio/FilterBypassManager.h"

#include "audio/AudioStream.h"
#include "audio/EmptyStream.h"
#include "audio/IFilter.h"
#include "audio/IMIDITarget.h"
#include "audio/IProcessInfo.h"
#include "audio/StreamFunctions.h"
#include "core/VectorAdapters.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace Nexel::Audio::DSP {

namespace {

class CDroppingMIDITarget : public MIDI::IMIDITarget {
public:
    bool SendEvent(const MIDI::IConstMIDIEvent&) override { return true; }
    bool SendEvents(const Containers::IConstVector<MIDI::IConstMIDIEvent>&) override { return true; }
};

/// The context of a block in which MIDI goes past a bypassed filter. Without a MIDI output the filter still
/// receives the input.
class CFilterContext : public CProcessContext {
public:
    CFilterContext(const CProcessContext& context, bool bypassed) : CProcessContext(context) {
        if (!bypassed || !midiOutput)
            return;
        if (midiInput)
            midiOutput->SendEvents(*midiInput);
        midiInput = &m_noEvents;
        midiOutput = &m_dropped;
    }
    CFilterContext(const CFilterContext&) = delete;

private:
    Containers::TConstVectorAdapter<MIDI::IConstMIDIEvent> m_noEvents;
    CDroppingMIDITarget m_dropped;
};

/// Mixing and copying repeat the last stream of a set, so they need one.
IAudioStreams& OrSilence(IAudioStreams& streams, IAudioStreams& silence) {
    return streams.GetCount() > 0 ? streams : silence;
}

}

void CFilterBypassManager::Initialize(IFilter* filter, double sampleRate, int maxBlockSize) {
    m_filter = filter;
    m_sampleRate = sampleRate;
    m_filter->SetBypass(!m_active);
    m_latency = m_filter->GetLatency();

    const IIOConfiguration& configuration = m_filter->GetCurrentIOConfiguration();
    const int inputs = configuration.GetInputs().GetCount();
    const int outputs = configuration.GetOutputs().GetCount();
    const int blockSize = std::max(maxBlockSize, 0);
    PrepareScratch(std::max(inputs, outputs), blockSize);
    m_delayLines.SetSize(inputs, true);
    for (CDynamicAudioStream& line : m_delayLines.GetStorage())
        line.SetLength(std::max(m_latency, 0) + blockSize);
    ClearStreams(m_delayLines);
    Reset();
}

void CFilterBypassManager::SetFadeTime(double milliseconds) {
    if (!(m_sampleRate > 0.0) || !(milliseconds > 0.0)) {
        m_step = 0.0f;
        m_fadeState = EFadeState::Steady;
        return;
    }
    // Milliseconds in a second, with a millisecond in single precision like the step.
    constexpr double second = 1.0 / double{0.001f};
    const float wanted = static_cast<float>(second / (milliseconds * m_sampleRate));
    const float longest = m_latency >= 1 ? 1.0f / static_cast<float>(m_latency) : 0.0f;
    const float step = std::min(wanted, longest);
    m_step = m_active ? step : -step;
}

void CFilterBypassManager::SetBypass(bool bypassed) {
    if (m_filter)
        m_filter->SetBypass(bypassed);
    if (m_active != bypassed)
        return;
    m_active = !bypassed;
    // A fade under way runs back from where it is.
    m_step = -m_step;
    if (m_step == 0.0f || m_fadeState != EFadeState::Steady)
        return;
    m_fadeState = bypassed ? EFadeState::OutputCrossfade : EFadeState::InputFade;
    m_gain = bypassed ? 1.0f : 0.0f;
    m_step = std::copysign(m_step, bypassed ? -1.0f : 1.0f);
}

void CFilterBypassManager::Process(const CProcessContext& context) {
    if (!m_filter)
        return;
    if (m_filter->HandlesBypass()) {
        m_filter->Process(context);
        return;
    }
    UpdateLatency();

    CFilterContext filterContext(context, !m_active);
    CEmptyStreams silence(1, context.frameCount);
    CEmptyStreams nothing(0, context.frameCount);
    IStreams& inputs = OrSilence(context.inputs ? *context.inputs : nothing, silence);
    IStreams& outputs = context.outputs ? *context.outputs : nothing;
    IStreams& dry = DelayDryInput(inputs, silence, context.frameCount);
    const IIOConfiguration& configuration = m_filter->GetCurrentIOConfiguration();
    const int inputsCount = configuration.GetInputs().GetCount();
    const int outputsCount = configuration.GetOutputs().GetCount();

    switch (m_fadeState) {
    case EFadeState::OutputCrossfade: {
        IStreams& processed = PrepareScratch(outputsCount, context.frameCount);
        filterContext.outputs = &processed;
        m_filter->Process(filterContext);
        if (!CrossfadeStreams(dry, OrSilence(processed, silence), outputs, context.frameCount, m_gain, m_step)) {
            m_fadeState = m_active ? EFadeState::Steady : EFadeState::InputFade;
            m_gain = 1.0f;
        }
        break;
    }
    case EFadeState::InputFade: {
        IStreams& faded = PrepareScratch(std::max(inputsCount, outputsCount), context.frameCount);
        const bool underWay = FadeStreams(inputs, faded, context.frameCount, m_gain, m_step);
        filterContext.inputs = &faded;
        filterContext.outputs = &faded;
        m_filter->Process(filterContext);
        if (!underWay) {
            m_fadeState = m_active ? EFadeState::OutputCrossfade : EFadeState::Steady;
            m_gain = 0.0f;
        }
        CopyStreams(dry, outputs, context.frameCount);
        break;
    }
    case EFadeState::Steady:
        if (m_active) {
            m_filter->Process(filterContext);
        } else {
            filterContext.inputs = nullptr;
            filterContext.outputs = &PrepareScratch(outputsCount, context.frameCount);
            m_filter->ProcessSilentInput(filterContext);
            CopyStreams(dry, outputs, context.frameCount);
        }
        break;
    }
}

bool CFilterBypassManager::ProcessSilentInput(const CProcessContext& context) {
    if (!m_filter)
        return false;
    if (m_filter->HandlesBypass())
        return m_filter->ProcessSilentInput(context);
    UpdateLatency();

    CFilterContext filterContext(context, !m_active);
    CEmptyStreams silence(1, context.frameCount);
    IStreams& dry = DelayDryInput(silence, silence, context.frameCount);
    const bool crossfading = m_fadeState == EFadeState::OutputCrossfade;
    if (!context.outputs || (m_active && !crossfading))
        return m_filter->ProcessSilentInput(filterContext);

    const int outputsCount = m_filter->GetCurrentIOConfiguration().GetOutputs().GetCount();
    IStreams& processed = PrepareScratch(outputsCount, context.frameCount);
    filterContext.outputs = &processed;
    const bool processorRan = m_filter->ProcessSilentInput(filterContext);
    if (!crossfading)
        CopyStreams(dry, *context.outputs, context.frameCount);
    else if (!CrossfadeStreams(dry, OrSilence(processed, silence), *context.outputs, context.frameCount, m_gain, m_step))
        // There is no sound at the filter's input to be faded out.
        m_fadeState = EFadeState::Steady;
    return processorRan;
}

int CFilterBypassManager::GetLatency() const {
    return m_latency;
}

void CFilterBypassManager::UpdateLatency() {
    if (!m_filter)
        return;
    const int latency = m_filter->GetLatency();
    if (latency == m_latency)
        return;
    m_latency = latency;
    // Without a latency the delay lines stand still: what is in them must not come back later.
    if (m_latency <= 0)
        for (CDynamicAudioStream& line : m_delayLines.GetStorage())
            line.SetLength(0);
}

void CFilterBypassManager::Reset() {
    m_fadeState = EFadeState::Steady;
    m_gain = m_active ? 1.0f : 0.0f;
}

IAudioStreams& CFilterBypassManager::DelayDryInput(IStreams& inputs, IStreams& silence, int frameCount) {
    if (m_latency <= 0)
        return inputs;
    if (m_delayLines.GetCount() == 0)
        return silence;
    for (int i = 0; i < m_delayLines.GetCount(); ++i) {
        CDynamicAudioStream& line = m_delayLines.GetItem(i);
        const int held = line.GetLength();
        if (held >= m_latency) {
            float* samples = line.GetSamplesForWrite();
            std::memmove(samples, samples + held - m_latency, sizeof(float) * static_cast<std::size_t>(m_latency));
        }
        line.SetLength(m_latency + frameCount);
        CAudioStream newest(line.GetSamplesForWrite() + m_latency, frameCount, 0, 1, false);
        CopyStream(inputs.Get(std::min(i, inputs.GetCount() - 1)), newest, frameCount);
    }
    return m_delayLines;
}

IAudioStreams& CFilterBypassManager::PrepareScratch(int count, int frameCount) {
    m_scratch.SetSize(count);
    for (CDynamicAudioStream& stream : m_scratch.GetStorage())
        stream.SetLength(frameCount);
    return m_scratch;
}

}
