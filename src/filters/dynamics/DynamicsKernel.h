#pragma once

#include "filters/dynamics/AveragedHistogram.h"
#include "filters/dynamics/BiquadFilter.h"
#include "filters/dynamics/CompressionCurve.h"
#include "filters/dynamics/HalfBandOversampler.h"
#include "filters/dynamics/ParamIndex.h"
#include "filters/dynamics/PeakHoldFollower.h"
#include "filters/dynamics/ShapedEnvelopeProc.h"
#include "math/LUTFunction.h"

#include <array>
#include <bitset>
#include <span>
#include <utility>

namespace PluginsFilters {

/// One channel's samples of a block, as the host lays them out.
template <class Sample>
struct SChannelSamples {
    Sample* samples = nullptr;
    /// From one sample to the next; 0 when all are one and the same.
    int stride = 0;
};

/// The sound of the dynamics processors: all of the chain, and nothing of the plug-in around it. Made for 1 or 2 main
/// channels; as many more inputs may be an external side chain.
///
/// It is silent until it has a sample rate and values. After `SetSampleRate`, one thread at a time processes and sets
/// values, and nothing allocates. However a sound is cut into blocks, the result is the same.
template <int Channels>
class TDynamicsKernel {
public:
    static constexpr int valueCount = paramCount<Channels>;
    using V = Nexel::Audio::DSP::Algorithm::TLanes<Channels>;
    using Values = std::array<double, valueCount>;
    using Inputs = std::array<SChannelSamples<const float>, 2 * Channels>;
    using Outputs = std::array<SChannelSamples<float>, Channels>;

    /// Highest order of increments that a ramp may have: 1 for a straight line.
    static constexpr int maxRampOrder = 2;

    TDynamicsKernel();

    /// `sideChannels`: 0, or as many as there are main channels. Values that were set before stay in force. Allocates.
    void SetSampleRate(double sampleRate, int sideChannels);
    /// All parameter values, in host order. Without a sample rate they are only kept.
    void SetValues(const Values& values);

    /// Turns parameter values into what the processing reads: of order 0 the values themselves, of a higher order what
    /// each sample adds to the order below.
    void MapParamValues(const Values& values, int order);

    /// Processes a block. Inputs and outputs may be the same memory. With a `rampOrder` above 0, the values move along
    /// the increments that were mapped; set the values that they lead to afterwards.
    void Process(const Inputs& inputs, const Outputs& outputs, int frameCount, int rampOrder = 0);

    /// Forgets all sound, and the limiter's gain; values and what the histories have counted stay.
    void Reset();
    /// Samples for which there is still something to hear or to measure after the input has fallen silent.
    int GetTailSize() const;

    /// From now on runs as on machines without wide vectors.
    void UseNarrowVectors() { m_runChunk = &RunOnAnyMachine; }

    // What the outputs show. Levels and gains are linear.

    struct SMeter {
        Nexel::Audio::DSP::Algorithm::PeakHoldFollower<V> level, maximum;

        void Reset() { level.Reset(), maximum.Reset(); }
    };
    const SMeter& GetInputMeter() const { return m_inputMeter; }
    const SMeter& GetOutputMeter() const { return m_outputMeter; }
    const V& GetDetectorLevels() const { return m_level; }
    const V& GetGains() const { return m_gain; }
    double GetMakeup() const { return m_now.makeup; }
    double GetLimiterGain() const { return m_limiterGain; }
    using History = Nexel::Audio::DSP::Algorithm::TAveragedHistogram<Nexel::Math::CFloatSplineTable>;
    /// How often each gain reduction occurred, in dB. Brought up to date by its reader.
    History& GetHistory(int channel) { return m_histories[channel]; }
    struct SCurveStages {
        Nexel::Audio::DSP::Functions::SCompressionStage lower{1.0, -60.0}, upper;
    };
    const SCurveStages& GetCurveStages() const { return m_stages; }
    bool HasAutoGain() const { return m_autoGain; }
    /// True when coefficients have changed since the last call.
    bool TakeCoefficientsChange() { return std::exchange(m_coefficientsChanged, false); }
    /// A value as the processing reads it: gains linear, percentages as fractions.
    double GetWorkingValue(int index) const { return m_working[0][index]; }

private:
    using Envelope = Nexel::Audio::DSP::Algorithm::ShapedEnvelopeProc<V>;
    using Follower = Nexel::Audio::DSP::Algorithm::PeakHoldFollower<V>;
    using Filter = Nexel::Audio::DSP::Algorithm::BiquadFilter<V>;
    /// The cut filters of one place. One that is off keeps its state.
    struct SCuts {
        Filter low, high;
        bool lowOn = false, highOn = false;

        V ProcessAwaited(V sample);
        void Process(V* samples, int count);
        void Settle() { low.Settle(), high.Settle(); }
        void Reset() { low.Reset(), high.Reset(); }
    };

    /// What may differ from one frame of a chunk to the next.
    struct SFrameSettings {
        double preGain = 0.0, postGain = 0.0, opto = 0.0, limiterKnee = 1.0, makeup = 1.0;
        V wet{}, enabled{};
        /// Over levels in octaves, which is what the binary logarithm gives.
        Nexel::Audio::DSP::Functions::CCompressionCurve curve;

        V Mix(const V& dry, const V& compressed) const { return dry + wet * (makeup * compressed - dry); }
    };

    /// Some frames of a block.
    struct SChunk {
        int first, count;
        const SFrameSettings* settings;
        /// 1 when each frame has settings of its own, 0 when all have the same.
        int settingsStride;

        const SFrameSettings& operator[](int frame) const { return settings[frame * settingsStride]; }

        /// Calls `work(sample, settings)` for all samples, of which each frame has 2^`doublings`.
        template <class Work>
        void ForEach(int doublings, Work work) const {
            if (settingsStride == 0) {
                // A copy can stay in registers.
                const SFrameSettings common = *settings;
                for (int i = 0; i < count << doublings; ++i)
                    work(i, common);
            } else
                for (int i = 0; i < count << doublings; ++i)
                    work(i, settings[i >> doublings]);
        }
    };

    /// Frames that pass one stage of the chain after the other.
    static constexpr int chunkSize = 32;
    static constexpr int innerChunkSize = chunkSize << Nexel::Audio::DSP::Algorithm::HalfBandOversampler<V>::maxStages;

    /// `parts`: those whose values have moved.
    void UpdateCoefficients(unsigned parts);
    void UpdateCurve();
    void UpdateDirectValues();
    void ApplyRampStep(int order, std::span<const int> moving);
    void ProcessRamp(const Inputs& inputs, const Outputs& outputs, int frameCount, int rampOrder);
    void UpdateCuts(SCuts& cuts, double low, double high, double factor);
    void ResetLimiter();

    // The audio path. `Wide` is the vector type that suits the machine; the results are the same for all.

    using ChunkFunction = void (*)(TDynamicsKernel&, const Inputs&, const Outputs&, SChunk);
    static void RunOnAnyMachine(TDynamicsKernel& kernel, const Inputs& inputs, const Outputs& outputs, SChunk chunk);
    static void RunOnRecentMachine(TDynamicsKernel& kernel, const Inputs& inputs, const Outputs& outputs, SChunk chunk);

    template <class Wide>
    void RunChunk(const Inputs& inputs, const Outputs& outputs, SChunk chunk);
    /// `levels`: the forward detector's, which are used up. `heard` receives the samples for the feedback detector.
    template <class Wide>
    void CompressForward(V* samples, V* levels, V* reductions, V* heard, SChunk chunk);
    /// Puts gains in the place of levels.
    template <class Wide>
    void ComputeGains(V* levels, V* reductions, SChunk chunk);
    /// `Gain` has one lane where the channels have one gain, so that it is worked out once.
    template <class Wide, class Gain>
    void ComputeGainsIn(V* levels, V* reductions, SChunk chunk);
    template <bool Shaped>
    void CompressWithFeedback(V* samples, const V* side, V* reductions, SChunk chunk);
    /// Passes samples through a meter: `alone`, or beside what `loop(measure)` does, which calls `measure(i)` for each.
    template <class Loop>
    static void Measure(SMeter& meter, const V* samples, int count, bool alone, Loop loop);
    /// Calls `use(link)` with the function that makes the channels' levels of what their detectors measure.
    template <class Use>
    void WithLink(Use use) const;
    V Link(const V& levels) const;
    bool HasOneGain() const { return Channels == 1 || (m_link != 0 && m_link != 4); }
    void Limit(V* samples, SChunk chunk);
    void AddToHistories(const V* reductions, SChunk chunk);

    ChunkFunction m_runChunk;
    double m_sampleRate = 0.0;
    int m_sideChannels = 0;
    int m_stageCount = 0;
    double m_samplesPerMs = 0.0, m_radiansPerHertz = 0.0;

    Values m_values{};
    bool m_hasValues = false;
    std::array<Values, 1 + maxRampOrder> m_working{};
    /// The values that the mapped increments move.
    std::bitset<valueCount> m_moving;

    bool m_external = false, m_listen = false, m_autoGain = false, m_limiterOn = false;
    bool m_historyOn = true, m_lastHistoryReset = false;
    bool m_midSide = false;
    int m_link = 0;
    SFrameSettings m_now;
    std::array<SFrameSettings, chunkSize> m_rampSettings;

    SCuts m_mainCuts, m_sideCuts, m_feedbackCuts;
    Envelope m_forward, m_feedback;
    Nexel::Audio::DSP::Algorithm::HalfBandOversampler<V> m_oversampler;
    SCurveStages m_stages;
    V m_level{}, m_gain{};
    Follower m_limiter;
    double m_limiterGain = 1.0;
    SMeter m_inputMeter, m_outputMeter;
    std::array<History, Channels> m_histories;
    bool m_processed = false, m_coefficientsChanged = false;
};

}
