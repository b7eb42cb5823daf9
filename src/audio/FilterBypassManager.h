#pragma once

#include "audio/DynamicAudioStream.h"
#include "audio/ProcessContext.h"
#include "core/IVector.h"

#include <memory>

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
    CFilterBypassManager();
    ~CFilterBypassManager();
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
    class CStreamSet;
    enum class EFadeState { InputFade, OutputCrossfade, Steady };

    Containers::IVector<IAudioStream>& DelayDryInput(Containers::IVector<IAudioStream>& inputs, int frameCount);
    void PrepareScratch(int count, int length);
    void RunBypassed(const CProcessContext& context);

    struct SStreams;
    std::unique_ptr<SStreams> m_streams;
    double m_sampleRate = 0.0;
    EFadeState m_fadeState = EFadeState::Steady;
    float m_gain = 0.0f;
    float m_step = 0.0f;
    bool m_active = true;
    IFilter* m_filter = nullptr;
    int m_latency = 0;
};

}
