#pragma once

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

#include "audio/BufferMIDITarget.h"
#include "audio/DynamicAudioStream.h"
#include "audio/ProcessInfo.h"
#include "core/CriticalSection.h"
#include "hosting/BypassDelayLine.h"
#include "plugin/IAudioProcessor.h"

namespace Nexel::Audio::PluginHost {

/// Plays a plug-in of another format: gives it plain arrays of samples whatever the streams are like, blocks that are no longer than
/// it expects, MIDI, and a bypass when it has none itself. Each format adds the calls into its plug-ins.
///
/// Nothing is allocated in `Process`, unless a block is longer than the set-up has announced or the plug-in's latency grows.
class CHostedAudioProcessor : public virtual Plugin::IAudioProcessor {
public:
    static constexpr int kMaxMIDIEvents = 2048;
    /// For hosts that don't name any.
    static constexpr int kDefaultBlockSize = 1024;
    /// Longer blocks are played in slices.
    static constexpr int kLargestBlockSize = 1 << 16;
    /// Plug-ins with more are refused.
    static constexpr int kMaxChannels = 1024;

    const DSP::IProcessInfo& GetProcessInfo() const override { return m_processInfo; }
    const DSP::IIOConfiguration& GetCurrentIOConfiguration() const override { return m_configuration; }

    /// Switches the plug-in on. It is on after `Initialize`.
    virtual void Resume() = 0;
    virtual void Suspend() = 0;

    void Process(const DSP::CProcessContext& context) override;
    void Reinitialize() override { Resume(); }
    void Reset() override {}
    void Flush() override { Suspend(); }

    // On any thread.
    void SetBypass(bool bypassed) override { m_bypassed = bypassed; }
    bool IsBypassed() const override { return m_bypassed; }

    /// MIDI from the plug-in, on any thread, with its time from the first frame that the plug-in was asked to play last. What comes
    /// between two blocks waits for the next one; false when it is lost.
    bool SendMIDIOutput(const MIDI::IConstMIDIEvent& event);

protected:
    /// A part of a block, for the plug-in.
    struct SSlice {
        float* const* inputs;
        float* const* outputs;
        /// Of the block.
        int firstFrame;
        int frameCount;
        const DSP::CProcessContext& context;
    };

    CHostedAudioProcessor() : m_bypassLine(1), m_bufferedMIDI(kMaxMIDIEvents) {}

    // What the formats add.

    /// False while the plug-in can't play: then there is silence.
    virtual bool IsReady() { return true; }
    virtual void BeginBlock(const DSP::CProcessContext&) {}
    virtual void PlaySlice(const SSlice& slice) = 0;
    /// In place of all slices while the bypass is on.
    virtual void SkipBlock() {}
    virtual bool BypassesItself() const = 0;

    /// The channels that the plug-in is called with, from the next block on. It must know its latency by then.
    void SetChannels(int inputs, int outputs);
    /// Less than 1: unknown.
    void SetMaxBlockSize(int size) { m_maxBlockSize = std::clamp(size, 0, kLargestBlockSize); }
    int GetSliceSize() const { return m_maxBlockSize > 0 ? m_maxBlockSize : kDefaultBlockSize; }
    int GetInputsCount() const { return static_cast<int>(m_inputs.size()); }
    int GetOutputsCount() const { return static_cast<int>(m_outputs.size()); }

    /// Calls `take(event, offset)` for the input events of a slice. The offset always lies in the slice.
    template <class Take>
    void ForEachMIDIInput(const SSlice& slice, Take take) {
        const auto* events = slice.context.midiInput;
        if (!events)
            return;
        const int count = std::min(events->GetCount(), kMaxMIDIEvents);
        const bool last = slice.firstFrame + slice.frameCount >= slice.context.frameCount;
        for (; m_nextMIDIEvent < count; ++m_nextMIDIEvent) {
            const MIDI::IConstMIDIEvent& event = events->Get(m_nextMIDIEvent);
            const double offset = event.GetTime() - slice.firstFrame;
            if (offset >= slice.frameCount && !last)
                break;
            // What comes too late for the block still belongs to it: a note must end.
            take(event, offset > 0.0 ? static_cast<int>(std::min<double>(offset, slice.frameCount - 1)) : 0);
        }
    }

    /// What a plug-in says of its latency, as far as it can be true.
    static int LimitLatency(double samples);

    DSP::CProcessInfo m_processInfo;
    DSP::CIOConfiguration m_configuration;
    double m_sampleRate = 44100.0;

private:
    /// Has the plug-in's MIDI go to the block's target while it lives.
    class CMIDIOutputScope;

    void PrepareInput(int channel, const DSP::CProcessContext& context);
    void PrepareOutput(int channel, const DSP::CProcessContext& context);
    void PlaySlices(const DSP::CProcessContext& context);
    void DeliverOutputs(const DSP::CProcessContext& context);
    float* UseScratch(int channel, int frameCount);

    CBypassDelayLine m_bypassLine;
    std::atomic<bool> m_bypassed{false};
    int m_maxBlockSize = 0;
    std::vector<float*> m_inputs;
    std::vector<float*> m_outputs;
    /// One for each channel number, for inputs and outputs that can't be used as they are.
    std::vector<std::unique_ptr<DSP::CDynamicAudioStream>> m_scratch;
    int m_nextMIDIEvent = 0;
    std::atomic<int> m_sliceStart{0};

    /// Guards the two below.
    System::CCriticalSection m_midiLock;
    MIDI::IMIDITarget* m_midiTarget = nullptr;
    MIDI::CBufferMIDITarget m_bufferedMIDI;
};

}
