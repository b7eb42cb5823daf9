#include "hosting/BypassDelayLine.h"

#include <algorithm>

#include "audio/IAudioStream.h"
#include "audio/StreamFunctions.h"
#include "core/IVector.h"

namespace Nexel::Audio::PluginHost {

CBypassDelayLine::CBypassDelayLine(int channelCount) : m_buffers(channelCount), m_delays(channelCount) {}

void CBypassDelayLine::Init(int maxDelay, int channelCount) {
    if (channelCount >= 0) {
        m_buffers.resize(channelCount);
        m_delays.resize(channelCount);
    }
    m_maxDelay = std::clamp(maxDelay, 0, kLongestDelay);
    FitBuffers(m_maxDelay);
    Clear();
}

void CBypassDelayLine::SetDelayAll(int delay) {
    delay = std::clamp(delay, 0, kLongestDelay);
    std::fill(m_delays.begin(), m_delays.end(), delay);
    FitBuffers(delay);
}

void CBypassDelayLine::SetDelay(int channel, int delay) {
    if (channel >= 0 && channel < GetChannelCount())
        m_delays[channel] = std::clamp(delay, 0, m_buffers[channel].GetSize());
}

void CBypassDelayLine::SetMaxDelay(int delay) {
    FitBuffers(std::clamp(delay, 0, kLongestDelay));
}

void CBypassDelayLine::FitBuffers(int delay) {
    for (auto& buffer : m_buffers) {
        const int size = buffer.GetSize();
        if (size < delay || m_maxDelay < delay)
            buffer.SetSize(delay);
        if (buffer.GetSize() != size)
            buffer.Clear();
    }
}

void CBypassDelayLine::Clear() {
    for (auto& buffer : m_buffers)
        buffer.Clear();
}

void CBypassDelayLine::Feed(int channel, const DSP::IAudioStream& input, int frameCount) {
    auto& buffer = m_buffers[channel];
    const float* samples = input.GetSamples();
    const int stride = input.GetStride();
    int position = buffer.GetPosition();
    for (int i = 0; i < frameCount; ++i)
        buffer[++position] = samples ? samples[static_cast<std::ptrdiff_t>(i) * stride] : 0.0f;
    buffer.SetPosition(position);
}

void CBypassDelayLine::Delay(int channel, const DSP::IAudioStream* input, DSP::IAudioStream& output, int frameCount) {
    auto& buffer = m_buffers[channel];
    const float* in = input ? input->GetSamples() : nullptr;
    const int inStride = input ? input->GetStride() : 0;
    float* out = output.GetSamplesForWrite();
    const int outStride = output.GetStride();
    const int delay = m_delays[channel];
    int position = buffer.GetPosition();
    for (int i = 0; i < frameCount; ++i) {
        const float delayed = buffer[position - delay + 1];
        buffer[++position] = in ? in[static_cast<std::ptrdiff_t>(i) * inStride] : 0.0f;
        if (out)
            out[static_cast<std::ptrdiff_t>(i) * outStride] = delayed;
    }
    buffer.SetPosition(position);
}

void CBypassDelayLine::FeedHistory(const DSP::CProcessContext& context) {
    if (!context.inputs || !context.outputs)
        return;
    const int channels = std::min({context.inputs->GetCount(), context.outputs->GetCount(), GetChannelCount()});
    for (int channel = 0; channel < channels; ++channel)
        Feed(channel, context.inputs->Get(channel), context.frameCount);
}

bool CBypassDelayLine::ProcessBypassed(const DSP::CProcessContext& context) {
    if (!context.outputs)
        return false;
    if (!context.inputs)
        return FlushTail(context);

    m_flushed = 0;
    const int outputs = std::min(context.outputs->GetCount(), GetChannelCount());
    const int channels = std::min(context.inputs->GetCount(), outputs);
    for (int channel = 0; channel < channels; ++channel) {
        const DSP::IAudioStream& input = context.inputs->Get(channel);
        DSP::IAudioStream& output = context.outputs->Get(channel);
        if (m_delays[channel] < 1) {
            Feed(channel, input, context.frameCount);
            DSP::CopyStream(input, output, context.frameCount);
        } else {
            Delay(channel, &input, output, context.frameCount);
        }
    }
    for (int channel = channels; channel < outputs; ++channel)
        context.outputs->Get(channel).SetSilent(true);
    return false;
}

bool CBypassDelayLine::FlushTail(const DSP::CProcessContext& context) {
    bool sounds = false;
    for (int channel = 0; channel < std::min(context.outputs->GetCount(), GetChannelCount()); ++channel) {
        DSP::IAudioStream& output = context.outputs->Get(channel);
        if (m_delays[channel] < 1) {
            DSP::SilenceStream(output, context.frameCount);
            continue;
        }
        Delay(channel, nullptr, output, context.frameCount);
        sounds = sounds || m_delays[channel] > m_flushed;
    }
    if (sounds)
        m_flushed += context.frameCount;
    return sounds;
}

}
