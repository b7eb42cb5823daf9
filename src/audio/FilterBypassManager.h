#pragma once

#include "audio/DynamicAudioStream.h"
#include "audio/ProcessContext.h"
#include "core/DynamicCollection.h"

namespace Nexel::Audio::DSP {

/// Stands between a host and one filter and takes the filter in and out of the signal path.
///
/// The dry signal that replaces a bypassed filter is late by exactly the filter's latency. A change of the
/// bypass first fades the one, then the other: switching off cross-fades the output to the dry signal and then
/// fades the filter's input out; switching on does the same backwards. So nobody hears a filter start or stop.
/// A filter without latency is switched at the next block. While bypassed it goes on with silence, its sound and
/// MIDI are dropped, and the MIDI input goes straight to the MIDI output.
///
/// `Initialize` and then `SetFadeTime` come outside blocks. For each block: `SetBypass`, then `Process` or
/// `ProcessSilentInput`. Nothing allocates there unless a block is longer than announced or the latency has grown.
class CFilterBypassManager {
public:
    CFilterBypassManager() = default;
    CFilterBypassManager(const CFilterBypassManager&) = delete;
    CFilterBypassManager& operator=(const CFilterBypassManager&) = delete;

    /// The filter must have been initialised; it stays the caller's.
    void Initialize(IFilter* filter, double sampleRate, int maxBlockSize);
    /// The time of each of the two fades; 0 switches at once. They are never shorter than the latency.
    void SetFadeTime(double milliseconds);
    void SetBypass(bool bypassed);

    void Process(const CProcessContext& context);
    /// For a block whose input is silent. The result is the filter's.
    bool ProcessSilentInput(const CProcessContext& context);

    /// The filter's latency as last read, which is the latency of the plug-in.
    int GetLatency() const;
    void UpdateLatency();
    /// Ends a fade at once.
    void Reset();

private:
    using CStreamSet = CoreUtilities::TDynamicCollection<CDynamicAudioStream, IAudioStream>;
    using IStreams = Containers::IVector<IAudioStream>;
    enum class EFadeState { InputFade, OutputCrossfade, Steady };

    /// The input of `m_latency` samples ago. `silence` stands in for the input of a filter without inputs.
    IStreams& DelayDryInput(IStreams& inputs, IStreams& silence, int frameCount);
    IStreams& PrepareScratch(int count, int frameCount);

    IFilter* m_filter = nullptr;
    double m_sampleRate = 0.0;
    int m_latency = 0;
    bool m_active = true;
    EFadeState m_fadeState = EFadeState::Steady;
    /// The share of the filter in whatever is being faded.
    float m_gain = 0.0f;
    /// What a sample adds to the gain: positive while active, negative while bypassed, 0 for no fades.
    float m_step = 0.0f;
    /// Where the filter's output goes, or the filter works, when that is not what the host hears.
    CStreamSet m_scratch;
    CStreamSet m_delayLines;
};

}
