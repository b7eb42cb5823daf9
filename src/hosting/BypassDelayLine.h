#pragma once

#include <vector>

#include "audio/ProcessContext.h"
#include "core/CircularBuffer.h"

namespace Nexel::Audio::PluginHost {

/// Keeps a bypassed plug-in's latency, so that its track doesn't jump ahead. While the plug-in runs, `FeedHistory` gets every block;
/// while it is bypassed, `ProcessBypassed` does its work. Belongs to the audio thread. It allocates only when a buffer has to change
/// its size: in `Init`, and when the delay grows beyond what `Init` has prepared.
class CBypassDelayLine {
public:
    /// A plug-in that claims to be later than this, in samples, is not believed.
    static constexpr int kLongestDelay = 1 << 22;

    explicit CBypassDelayLine(int channelCount);

    /// Forgets all sound. A negative channel count keeps the channels.
    void Init(int maxDelay, int channelCount);
    void SetDelayAll(int delay);
    /// Within what the buffers hold.
    void SetDelay(int channel, int delay);
    void SetMaxDelay(int delay);
    void Clear();
    int GetChannelCount() const { return static_cast<int>(m_buffers.size()); }

    /// Leaves outputs beyond its channels alone. Without inputs it plays what is still under way, and answers whether that goes on.
    bool ProcessBypassed(const DSP::CProcessContext& context);
    void FeedHistory(const DSP::CProcessContext& context);

private:
    void FitBuffers(int delay);
    /// The delayed input goes to the output. No input stands for silence.
    void Delay(int channel, const DSP::IAudioStream* input, DSP::IAudioStream& output, int frameCount);
    void Feed(int channel, const DSP::IAudioStream& input, int frameCount);
    bool FlushTail(const DSP::CProcessContext& context);

    std::vector<Core::TCircularBuffer<float>> m_buffers;
    std::vector<int> m_delays;
    int m_maxDelay = 0;
    /// Samples played since the last block with inputs.
    int m_flushed = 0;
};

}
