#include "filters/dynamics/DynamicsKernel.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <numbers>

namespace PluginsFilters {

using namespace Nexel::Audio::DSP::Algorithm;
using Nexel::Audio::DSP::Functions::CCompressionCurve;

namespace {

// These factors have always been single-precision numbers; saved sounds depend on their exact values.
constexpr double milli = 0.001f;
constexpr double percent = 0.01f;
constexpr double softness = -0.0165f;

constexpr double decibelsPerOctave = 6.020599913279624;

/// What a parameter's value becomes for the processing.
enum class EUnit { NotMapped, Plain, Gain, Frequency, Time, BaseRateTime, Percentage, Shape, Softness };

/// What has to be worked out again when a value moves, as a set of bits.
enum EPart : unsigned {
    /// Read anew for every frame.
    ReadDirectly = 1,
    EnvelopePart = 2,
    MainCutsPart = 4,
    SideCutsPart = 8,
    CurvePart = 16,
    MixPart = 32,
    LimiterPart = 64,
    /// What all frames of a chunk have in common.
    ChunkParts = EnvelopePart | MainCutsPart | SideCutsPart | LimiterPart,
    AllParts = ~0u
};

struct SMapping {
    EUnit unit;
    /// 0 for values that jump at the end of a block instead of moving along it.
    unsigned movingParts = 0;
};

constexpr std::array<SMapping, StereoParamCount> mappings = {{
    {EUnit::Gain, ReadDirectly},            // PreGain
    {EUnit::Frequency, MainCutsPart},       // LowCut
    {EUnit::Frequency, MainCutsPart},       // HighCut
    {EUnit::Plain},                         // SideChainListen
    {EUnit::Plain},                         // SideChainInput
    {EUnit::Frequency, SideCutsPart},       // SideChainLowCut
    {EUnit::Frequency, SideCutsPart},       // SideChainHighCut
    {EUnit::NotMapped},                     // Oversample
    {EUnit::Time, EnvelopePart},            // Attack
    {EUnit::Time, EnvelopePart},            // Hold
    {EUnit::Time, EnvelopePart},            // Release
    {EUnit::Shape},                         // AttackShape
    {EUnit::Shape},                         // ReleaseShape
    {EUnit::Time},                          // RmsAverage
    {EUnit::Percentage, ReadDirectly},      // VcaOpto
    {EUnit::Percentage, EnvelopePart},      // PeakRms
    {EUnit::Plain, CurvePart},              // UpThreshold
    {EUnit::Plain, CurvePart},              // UpKnee
    {EUnit::Plain, CurvePart},              // UpRatio
    {EUnit::Plain, CurvePart},              // UpDepth
    {EUnit::Plain, CurvePart},              // DownThreshold
    {EUnit::Plain, CurvePart},              // DownKnee
    {EUnit::Plain, CurvePart},              // DownRatio
    {EUnit::Plain, CurvePart},              // DownDepth
    {EUnit::NotMapped},                     // EnableHistory
    {EUnit::NotMapped},                     // HistoryLength
    {EUnit::NotMapped},                     // HistoryReset
    {EUnit::Gain, CurvePart},               // MakeupGain
    {EUnit::Plain},                         // AutoGain
    {EUnit::Percentage, MixPart},           // DryWet
    {EUnit::NotMapped},                     // LimiterOn
    {EUnit::Softness, ReadDirectly},        // HardSoft
    {EUnit::BaseRateTime, LimiterPart},     // LimiterRelease
    {EUnit::Gain, ReadDirectly},            // PostGain
    {EUnit::Plain},                         // StereoMode
    {EUnit::NotMapped},                     // StereoLink
    {EUnit::Plain, ReadDirectly | MixPart}, // EnableChannel1
    {EUnit::Plain, ReadDirectly | MixPart}, // EnableChannel2
}};

double GainFromDecibels(double dB) {
    return std::pow(10, 0.05 * dB);
}

/// What is left of a distance after one sample when a tenth of it is left after `samples`.
double ShareLeft(double samples) {
    return samples > 0 ? std::pow(10, -1 / samples) : 0.0;
}

/// At 60 dB a depth is no limit.
double RangeFromDepth(double depth) {
    return depth < 59.9999 ? depth : 10000;
}

}

template <int Channels>
TDynamicsKernel<Channels>::TDynamicsKernel()
    : m_runChunk(__builtin_cpu_supports("x86-64-v3") ? &RunOnRecentMachine : &RunOnAnyMachine) {
    m_gain += 1.0;
    // Four bins for each dB.
    m_histories.fill(History(481, -60, 60));
}

template <int Channels>
void TDynamicsKernel<Channels>::SetSampleRate(double sampleRate, int sideChannels) {
    m_sampleRate = sampleRate;
    m_sideChannels = sideChannels;
    m_radiansPerHertz = sampleRate > 0 ? 2 * std::numbers::pi / sampleRate : 0.0;

    // The longest averaging time at the highest oversampling.
    const int longestWindow = int(8 * sampleRate) + 1;
    m_forward.SetLongestWindow(longestWindow);
    m_feedback.SetLongestWindow(longestWindow);

    for (SMeter* meter : {&m_inputMeter, &m_outputMeter}) {
        meter->level.release = ShareLeft(0.2 * sampleRate);
        meter->maximum.release = ShareLeft(0.8 * sampleRate);
        meter->maximum.hold = std::floor(1.5 * sampleRate + 0.5);
    }

    if (m_hasValues)
        SetValues(m_values);
}

template <int Channels>
void TDynamicsKernel<Channels>::SetValues(const Values& values) {
    m_values = values;
    m_hasValues = true;
    if (m_sampleRate == 0)
        return;

    m_stageCount = std::clamp(int(values[Oversample]), 0, HalfBandOversampler<V>::maxStages);
    m_samplesPerMs = (1 << m_stageCount) * milli * m_sampleRate;
    MapParamValues(values, 0);

    m_external = m_sideChannels > 0 && values[SideChainInput] > 0.5;
    m_listen = values[SideChainListen] > 0.5;
    m_autoGain = values[AutoGain] > 0.5;
    if constexpr (Channels == 2) {
        m_midSide = values[StereoMode] > 0.5;
        m_link = int(values[StereoLink] + 0.5);
    }
    m_oversampler.SetStageCount(m_stageCount);

    const bool limiterOn = values[LimiterOn] > 0.5;
    if (m_limiterOn && !limiterOn)
        ResetLimiter();
    m_limiterOn = limiterOn;

    const bool historyOn = values[EnableHistory] > 0.5, historyReset = values[HistoryReset] > 0.5;
    const bool clearHistories = (m_historyOn && !historyOn) || historyReset != m_lastHistoryReset;
    m_historyOn = historyOn;
    m_lastHistoryReset = historyReset;
    for (History& history : m_histories) {
        if (clearHistories)
            history.Clear();
        history.SetLength(std::floor(values[HistoryLength] * m_sampleRate));
    }

    UpdateDirectValues();
    UpdateCoefficients(AllParts);
}

template <int Channels>
void TDynamicsKernel<Channels>::ResetLimiter() {
    m_limiter.Reset();
    m_limiterGain = 1.0;
}

template <int Channels>
void TDynamicsKernel<Channels>::MapParamValues(const Values& values, int order) {
    if (order == 1)
        m_moving.reset();
    for (int i = 0; i < valueCount; ++i) {
        const double v = values[i];
        if (order > 0 && v != 0 && mappings[i].movingParts != 0)
            m_moving.set(i);
        double& mapped = m_working[order][i];
        switch (mappings[i].unit) {
        case EUnit::NotMapped: break;
        case EUnit::Plain: mapped = v; break;
        case EUnit::Gain: mapped = GainFromDecibels(v); break;
        case EUnit::Frequency: mapped = v * m_radiansPerHertz; break;
        case EUnit::Time: mapped = v * m_samplesPerMs; break;
        case EUnit::BaseRateTime: mapped = v * milli * m_sampleRate; break;
        case EUnit::Percentage: mapped = v * percent; break;
        case EUnit::Shape: mapped = 0.004 * v + (order == 0 ? 1 : 0); break;
        case EUnit::Softness: mapped = std::pow(10, softness * v); break;
        }
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::ApplyRampStep(int order, std::span<const int> moving) {
    Values& values = m_working[order];
    const Values& steps = m_working[order + 1];
    for (const int i : moving) {
        if (mappings[i].unit == EUnit::Gain || mappings[i].unit == EUnit::Softness)
            values[i] *= steps[i];
        else
            values[i] += steps[i];
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateCuts(SCuts& cuts, double low, double high, double factor) {
    cuts.lowOn = low > 5.01 * m_radiansPerHertz;
    if (cuts.lowOn)
        cuts.low.SetCut(CutKind::Low, low / factor);
    cuts.highOn = high < 21999.99 * m_radiansPerHertz;
    if (cuts.highOn)
        cuts.high.SetCut(CutKind::High, high / factor);
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateCoefficients(unsigned parts) {
    const Values& v = m_working[0];
    if (parts & EnvelopePart) {
        SEnvelopeSettings envelope;
        envelope.attack = 1 - ShareLeft(v[Attack]);
        envelope.release = 1 - ShareLeft(v[Release]);
        envelope.attackShape = v[AttackShape];
        envelope.releaseShape = v[ReleaseShape];
        envelope.hold = int(v[Hold] + 0.5);
        envelope.releaseCount = int(v[Release]);
        envelope.windowLength = v[RmsAverage];
        envelope.peakToRms = v[PeakRms];
        m_forward.SetSettings(envelope);
        m_feedback.SetSettings(envelope);
    }
    if (parts & MainCutsPart)
        UpdateCuts(m_mainCuts, v[LowCut], v[HighCut], 1);
    if (parts & SideCutsPart) {
        UpdateCuts(m_sideCuts, v[SideChainLowCut], v[SideChainHighCut], 1);
        UpdateCuts(m_feedbackCuts, v[SideChainLowCut], v[SideChainHighCut], 1 << m_stageCount);
    }
    if (parts & CurvePart)
        UpdateCurve();
    if (parts & MixPart)
        m_now.wet = v[DryWet] * m_now.enabled;
    if (parts & LimiterPart)
        m_limiter.release = ShareLeft(v[LimiterRelease]);
    m_coefficientsChanged = true;
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateCurve() {
    const Values& v = m_working[0];
    SCurveStages stages{{v[DownRatio], v[DownThreshold], v[DownKnee], RangeFromDepth(v[DownDepth])},
                        {v[UpRatio], v[UpThreshold], v[UpKnee], RangeFromDepth(v[UpDepth])}};
    m_stages = stages;
    // What is turned down by so much is silent, and the gain stays a number that can be worked with.
    stages.lower.range = std::min(stages.lower.range, 1500.0);
    stages.upper.range = std::min(stages.upper.range, 1500.0);
    m_now.curve = CCompressionCurve(stages.lower, stages.upper, 1 / decibelsPerOctave);
    m_now.makeup = m_autoGain ? v[MakeupGain] * Exp2(-m_now.curve.GetGain(0.0)) : v[MakeupGain];
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateDirectValues() {
    const Values& v = m_working[0];
    m_now.preGain = v[PreGain];
    m_now.postGain = v[PostGain];
    m_now.opto = v[VcaOpto];
    m_now.limiterKnee = v[HardSoft];
    if constexpr (Channels == 2)
        m_now.enabled = V{v[EnableChannel1], v[EnableChannel2]};
    else
        m_now.enabled = 1.0;
}

template <int Channels>
void TDynamicsKernel<Channels>::Reset() {
    m_forward.Reset();
    m_feedback.Reset();
    m_inputMeter.Reset();
    m_outputMeter.Reset();
    ResetLimiter();
    m_mainCuts.Reset();
    m_sideCuts.Reset();
    m_feedbackCuts.Reset();
    m_level = V{};
    m_oversampler.Reset();
    m_processed = false;
}

template <int Channels>
int TDynamicsKernel<Channels>::GetTailSize() const {
    if (!m_processed)
        return 0;
    const SEnvelopeSettings& envelope = m_forward.GetSettings();
    const double factor = 1 << m_stageCount;
    double tail = 0;
    if (envelope.releaseCount != 0) {
        const double base = m_working[0][DownRatio] != 1 ? 200 : 100;
        tail = std::floor(envelope.releaseCount * std::pow(base * 0.05, 1.5 * envelope.releaseShape));
    }
    tail = std::max(tail + envelope.hold, std::floor(envelope.windowLength));
    tail = (tail + 4 * factor * m_working[0][LimiterRelease]) / factor;
    return int(std::max(tail, 0.5 * m_sampleRate) + 0.5);
}

template <int Channels>
void TDynamicsKernel<Channels>::Process(const Inputs& inputs, const Outputs& outputs, int frameCount, int rampOrder) {
    m_processed = true;
    if (rampOrder > 0 && m_moving.any()) {
        ProcessRamp(inputs, outputs, frameCount, rampOrder);
        return;
    }
    for (int i = 0; i < frameCount; i += chunkSize)
        m_runChunk(*this, inputs, outputs, {i, std::min(chunkSize, frameCount - i), &m_now, 0});
}

// From here on everything runs for every sample. A chunk's way is inlined into one function for each kind of machine,
// and so compiled for that machine; sanitizers would make that take minutes.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define NEXEL_WHOLE_PATH
#else
#define NEXEL_WHOLE_PATH [[gnu::flatten]]
#endif

template <int Channels>
NEXEL_WHOLE_PATH void TDynamicsKernel<Channels>::ProcessRamp(const Inputs& inputs, const Outputs& outputs, int frameCount,
                                                             int rampOrder) {
    int moving[valueCount];
    std::size_t movingCount = 0;
    unsigned parts = 0;
    for (int i = 0; i < valueCount; ++i)
        if (m_moving[i]) {
            moving[movingCount++] = i;
            parts |= mappings[i].movingParts;
        }

    // Settings are noted down frame by frame. The frames run when a chunk is full, or before something changes that they share.
    for (int i = 0, first = 0; i < frameCount; ++i) {
        // Coefficients follow after every second frame, the first one included.
        const bool coefficientsFollow = i % 2 == 0;
        const int count = i + 1 - first;
        m_rampSettings[count - 1] = m_now;
        if (count == chunkSize || i + 1 == frameCount || (coefficientsFollow && (parts & ChunkParts))) {
            m_runChunk(*this, inputs, outputs, {first, count, m_rampSettings.data(), 1});
            first += count;
        }
        for (int order = rampOrder; order > 0; --order)
            ApplyRampStep(order - 1, {moving, movingCount});
        if (parts & ReadDirectly)
            UpdateDirectValues();
        if (coefficientsFollow)
            UpdateCoefficients(parts);
    }
}

template <int Channels>
NEXEL_WHOLE_PATH void TDynamicsKernel<Channels>::RunOnAnyMachine(TDynamicsKernel& kernel, const Inputs& inputs, const Outputs& outputs,
                                                                 SChunk chunk) {
    kernel.RunChunk<TLanes<2>>(inputs, outputs, chunk);
}

template <int Channels>
NEXEL_WHOLE_PATH [[gnu::target("arch=x86-64-v3")]] void TDynamicsKernel<Channels>::RunOnRecentMachine(TDynamicsKernel& kernel,
                                                                                                      const Inputs& inputs,
                                                                                                      const Outputs& outputs,
                                                                                                      SChunk chunk) {
    kernel.RunChunk<TLanes<4>>(inputs, outputs, chunk);
}

namespace {

template <class V>
NEXEL_LANES_INLINE V ReadFrame(const float* const (&samples)[laneCount<V>]) {
    V frame{};
    for (int c = 0; c < laneCount<V>; ++c)
        SetLane(frame, c, *samples[c]);
    // What is not a number, or infinite, would stay in the filters and envelopes for good.
    return Abs(frame) <= double(FLT_MAX) ? frame : V{};
}

template <class V, std::size_t Count>
void Read(const std::array<SChannelSamples<const float>, Count>& inputs, int firstChannel, int first, V* frames, int count) {
    const float* samples[laneCount<V>];
    for (int c = 0; c < laneCount<V>; ++c)
        samples[c] = inputs[firstChannel + c].samples + std::ptrdiff_t(first) * inputs[firstChannel + c].stride;
    for (int i = 0; i < count; ++i) {
        frames[i] = ReadFrame<V>(samples);
        for (int c = 0; c < laneCount<V>; ++c)
            samples[c] += inputs[firstChannel + c].stride;
    }
}

template <class V, std::size_t Count>
void Write(const V* frames, const std::array<SChannelSamples<float>, Count>& outputs, int first, int count) {
    float* samples[laneCount<V>];
    for (int c = 0; c < laneCount<V>; ++c)
        samples[c] = outputs[c].samples + std::ptrdiff_t(first) * outputs[c].stride;
    const V largest = Broadcast<V>(FLT_MAX);
    for (int i = 0; i < count; ++i) {
        // Too small for a normal float, or not a number, gives 0.
        const V audible = Abs(frames[i]) >= double(FLT_MIN) ? frames[i] : V{};
        const V frame = Max(Min(audible, largest), V(-largest));
        for (int c = 0; c < laneCount<V>; ++c) {
            *samples[c] = float(GetLane(frame, c));
            samples[c] += outputs[c].stride;
        }
    }
}

/// Left and right to mid and side: half the sum, half the difference.
template <class V>
NEXEL_LANES_INLINE V EncodeMidSide(const V& x) {
    if constexpr (laneCount<V> == 1)
        return x;
    else
        return 0.5 * (x + V{1, -1} * SwapLanes(x));
}

template <class V>
NEXEL_LANES_INLINE V DecodeMidSide(const V& x) {
    if constexpr (laneCount<V> == 1)
        return x;
    else
        return x + V{-1, 1} * SwapLanes(x);
}

/// A linear level in octaves. Levels end 200 dB above and below full scale: without the upper limit, feedback with a ratio
/// above 1 would grow without end.
template <class V>
NEXEL_LANES_INLINE V ToOctaves(const V& level) {
    return Log2(V(Min(Max(level, Broadcast<V>(1e-10)), Broadcast<V>(1e10))));
}

/// Puts what `function` makes of the values in their place, as many at a time as `Wide` holds.
template <class Wide, class Value, class Function>
NEXEL_LANES_INLINE void TransformWide(Value* values, int count, Function function) {
    for (int i = 0; i < count; i += laneCount<Wide> / laneCount<Value>) {
        Wide wide;
        std::memcpy(&wide, values + i, sizeof wide);
        function(wide);
        std::memcpy(values + i, &wide, sizeof wide);
    }
}

}

template <int Channels>
typename TDynamicsKernel<Channels>::V TDynamicsKernel<Channels>::SCuts::ProcessAwaited(V sample) {
    if (lowOn)
        sample = low.ProcessAwaited(sample);
    return highOn ? high.ProcessAwaited(sample) : sample;
}

template <int Channels>
void TDynamicsKernel<Channels>::SCuts::Process(V* samples, int count) {
    for (Filter* filter : {lowOn ? &low : nullptr, highOn ? &high : nullptr}) {
        if (!filter)
            continue;
        Filter running = *filter;
        for (int i = 0; i < count; ++i)
            samples[i] = running.Process(samples[i]);
        running.Settle();
        *filter = running;
    }
}

template <int Channels>
template <class Wide>
void TDynamicsKernel<Channels>::RunChunk(const Inputs& inputs, const Outputs& outputs, SChunk chunk) {
    const int first = chunk.first, count = chunk.count;
    if (count <= 0)
        return;
    V main[chunkSize], side[chunkSize], reductions[chunkSize];

    Read(inputs, 0, first, main, count);
    if (m_midSide)
        for (int i = 0; i < count; ++i)
            main[i] = EncodeMidSide(main[i]);
    chunk.ForEach(0, [&](int i, const SFrameSettings& settings) { main[i] *= settings.preGain; });
    m_mainCuts.Process(main, count);

    if (m_external)
        Read(inputs, Channels, first, side, count);
    else
        std::copy_n(main, count, side);
    m_sideCuts.Process(side, count);

    // Without feedback each detector has a loop of its own, which has time left for a meter.
    const bool hasFeedback = chunk[0].opto != 0 || chunk[count - 1].opto != 0;
    V levels[innerChunkSize], heard[innerChunkSize];
    Measure(m_inputMeter, m_listen ? side : main, count, hasFeedback,
            [&](auto measure) { m_forward.Process(side, levels, count, m_stageCount, measure); });

    // The highest stage is the outermost one.
    V inner[HalfBandOversampler<V>::maxStages][innerChunkSize];
    V* samples = main;
    for (int stage = m_stageCount, length = count; stage-- > 0; length *= 2) {
        m_oversampler.Up(stage, samples, inner[stage], length);
        samples = inner[stage];
    }
    if (!hasFeedback)
        CompressForward<Wide>(samples, levels, reductions, heard, chunk);
    else if (m_forward.GetSettings().IsShaped())
        CompressWithFeedback<true>(samples, side, reductions, chunk);
    else
        CompressWithFeedback<false>(samples, side, reductions, chunk);
    for (int stage = 0, length = count << m_stageCount; stage < m_stageCount; ++stage) {
        length /= 2;
        V* const outer = stage + 1 < m_stageCount ? inner[stage + 1] : main;
        m_oversampler.Down(stage, inner[stage], outer, length);
    }

    if (m_midSide)
        for (int i = 0; i < count; ++i)
            main[i] = DecodeMidSide(main[i]);
    if (m_limiterOn)
        Limit(main, chunk);
    if (m_listen) {
        for (int i = 0; i < count; ++i)
            main[i] = m_midSide && !m_external ? DecodeMidSide(side[i]) : side[i];
    } else
        chunk.ForEach(0, [&](int i, const SFrameSettings& settings) { main[i] *= settings.postGain; });

    // Nobody listens to this detector without feedback, but what it hears counts as soon as somebody does.
    Measure(m_outputMeter, main, count, hasFeedback,
            [&](auto measure) { m_feedback.Process(heard, nullptr, count << m_stageCount, 0, measure); });
    if (m_historyOn)
        AddToHistories(reductions, chunk);
    Write(main, outputs, first, count);
}

template <int Channels>
template <class Loop>
void TDynamicsKernel<Channels>::Measure(SMeter& meter, const V* samples, int count, bool alone, Loop loop) {
    Follower running = meter.level;
    V levels[chunkSize], highest{};
    const auto measure = [&](int i) {
        if (i >= count)
            return;
        running.ProcessWithoutHold(GetLevel(samples[i]));
        levels[i] = running.value;
        highest = Max(highest, running.value);
    };
    if (alone)
        for (int i = 0; i < count; ++i)
            measure(i);
    else
        loop(measure);
    meter.level = running;
    meter.maximum.Process(levels, count, highest);
}

template <int Channels>
template <class Use>
void TDynamicsKernel<Channels>::WithLink(Use use) const {
    if constexpr (Channels == 2)
        switch (m_link) {
        case 1: return use([](const V& levels) { return V(0.5 * (levels + SwapLanes(levels))); });
        case 2: return use([](const V& levels) { return Min(levels, SwapLanes(levels)); });
        case 3: return use([](const V& levels) { return Max(levels, SwapLanes(levels)); });
        case 4: return use([](const V& levels) { return SwapLanes(levels); });
        case 5: return use([](const V& levels) { return V{levels[0], levels[0]}; });
        case 6: return use([](const V& levels) { return V{levels[1], levels[1]}; });
        }
    use([](const V& levels) { return levels; });
}

template <int Channels>
typename TDynamicsKernel<Channels>::V TDynamicsKernel<Channels>::Link(const V& levels) const {
    V linked;
    WithLink([&](auto link) { linked = link(levels); });
    return linked;
}

template <int Channels>
template <class Wide>
void TDynamicsKernel<Channels>::CompressForward(V* samples, V* levels, V* reductions, V* heard, SChunk chunk) {
    const int stages = m_stageCount, innerCount = chunk.count << stages;
    m_level = Link(levels[innerCount - 1]);
    ComputeGains<Wide>(levels, reductions, chunk);
    const V* const gains = levels;
    m_gain = gains[innerCount - 1];
    chunk.ForEach(stages, [&](int i, const SFrameSettings& settings) {
        heard[i] = gains[i] * samples[i];
        samples[i] = settings.Mix(samples[i], heard[i]);
    });
    m_feedbackCuts.Process(heard, innerCount);
}

template <int Channels>
template <class Wide>
void TDynamicsKernel<Channels>::ComputeGains(V* levels, V* reductions, SChunk chunk) {
    const int stages = m_stageCount, innerCount = chunk.count << stages;
    if (chunk.settingsStride == 0 && chunk[0].curve.IsFlat()) {
        std::fill_n(levels, innerCount, Broadcast<V>(1));
        std::fill_n(reductions, chunk.count, V{});
    } else if (HasOneGain())
        ComputeGainsIn<Wide, double>(levels, reductions, chunk);
    else
        ComputeGainsIn<Wide, V>(levels, reductions, chunk);
}

template <int Channels>
template <class Wide, class Gain>
void TDynamicsKernel<Channels>::ComputeGainsIn(V* levels, V* reductions, SChunk chunk) {
    const int stages = m_stageCount, innerCount = chunk.count << stages;
    Gain values[innerChunkSize + laneCount<Wide>];
    WithLink([&](auto link) {
        for (int i = 0; i < innerCount; ++i)
            if constexpr (laneCount<Gain> == 1)
                values[i] = GetLane(link(levels[i]), 0);
            else
                values[i] = link(levels[i]);
    });
    std::fill_n(values + innerCount, laneCount<Wide>, Broadcast<Gain>(1));

    // Each step is done for all samples before the next: a long chain of steps would keep the processor waiting.
    TransformWide<Wide>(values, innerCount, [](Wide& level) { level = ToOctaves(level); });
    if (chunk.settingsStride == 0)
        TransformWide<Wide>(values, innerCount, [curve = chunk[0].curve](Wide& level) { level = curve.GetGain(level); });
    else
        for (int i = 0; i < innerCount; ++i)
            values[i] = chunk[i >> stages].curve.GetGain(values[i]);
    if (m_historyOn)
        for (int i = 0; i < chunk.count; ++i)
            reductions[i] = V{} + values[((i + 1) << stages) - 1] * decibelsPerOctave;
    TransformWide<Wide>(values, innerCount, [](Wide& change) { change = Exp2(change); });

    for (int i = 0; i < innerCount; ++i)
        levels[i] = V{} + values[i];
}

template <int Channels>
template <bool Shaped>
void TDynamicsKernel<Channels>::CompressWithFeedback(V* samples, const V* side, V* reductions, SChunk chunk) {
    // Every sample waits for what the detector made of the one before, so the way from there to the next gain is kept as
    // short as can be: whatever else a sample needs is ready by then.
    const int stages = m_stageCount, innerCount = chunk.count << stages;
    const double blend = m_forward.GetSettings().peakToRms;
    TPeakEnvelope<V> forward = m_forward.peak, feedback = m_feedback.peak;
    SCuts cuts = m_feedbackCuts;

    const auto getOpto = [&](int inner) { return chunk[inner >> stages].opto; };
    const auto hearSideChain = [&](int inner) {
        const V sideLevel = GetLevel(side[inner >> stages]);
        const double share = 1 - getOpto(inner);
        const V peak = share * (1 - blend) * forward.template Process<Shaped>(sideLevel);
        if (blend != 0)
            return V(peak + share * blend * m_forward.FollowRms(sideLevel));
        m_forward.AddToAverage(sideLevel);
        return peak;
    };
    V ready = hearSideChain(0);
    if (blend != 0)
        ready += getOpto(0) * blend * m_feedback.GetRms();

    V level{}, gain{};
    for (int i = 0; i < innerCount; ++i) {
        const SFrameSettings& settings = chunk[i >> stages];
        const bool isLast = i + 1 == innerCount;
        level = Link(ready + settings.opto * (1 - blend) * feedback.GetValue());
        if (!isLast)
            ready = hearSideChain(i + 1);
        const V change = settings.curve.GetGain(ToOctaves(level));
        gain = Exp2(change);
        const V compressed = gain * samples[i];
        const V heard = GetLevel(cuts.ProcessAwaited(compressed));
        feedback.template Process<Shaped>(heard);
        if (blend != 0 && !isLast)
            ready += getOpto(i + 1) * blend * m_feedback.FollowRms(heard);
        else
            m_feedback.AddToAverage(heard);
        samples[i] = settings.Mix(samples[i], compressed);
        reductions[i >> stages] = change * decibelsPerOctave;
    }
    m_level = level;
    m_gain = gain;
    m_forward.peak = forward;
    m_feedback.peak = feedback;
    cuts.Settle();
    m_feedbackCuts = cuts;
}

template <int Channels>
void TDynamicsKernel<Channels>::Limit(V* samples, SChunk chunk) {
    for (int i = 0; i < chunk.count; ++i) {
        const double knee = chunk[i].limiterKnee;
        m_limiter.ProcessWithoutHold(GetLevel(samples[i]));
        double peak = GetLane(m_limiter.value, 0);
        for (int c = 1; c < Channels; ++c)
            peak = std::max(peak, GetLane(m_limiter.value, c));
        // Below the knee the last gain stays.
        if (peak > 2 - knee)
            m_limiterGain = 1 / peak;
        else if (peak > knee)
            m_limiterGain = (peak + (peak - knee) * (peak - knee) / (4 * (knee - 1))) / peak;
        samples[i] *= m_limiterGain;
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::AddToHistories(const V* reductions, SChunk chunk) {
    for (int c = 0; c < Channels; ++c)
        for (int i = 0; i < chunk.count; ++i)
            m_histories[c].Add(float(GetLane(V(reductions[i] * chunk[i].enabled), c)));
}

template class TDynamicsKernel<1>;
template class TDynamicsKernel<2>;

}
