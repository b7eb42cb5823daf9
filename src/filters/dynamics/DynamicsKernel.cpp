#include "filters/dynamics/DynamicsKernel.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstddef>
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
enum class EUnit { NotMapped, Plain, Gain, Frequency, Time, BaseRateTime, Percentage, Shape, Softness, Switch };

struct SMapping {
    EUnit unit;
    /// False for values that jump at the end of a block.
    bool ramps;
};

constexpr std::array<SMapping, StereoParamCount> mappings = {{
    {EUnit::Gain, true},         // PreGain
    {EUnit::Frequency, true},    // LowCut
    {EUnit::Frequency, true},    // HighCut
    {EUnit::Plain, false},       // SideChainListen
    {EUnit::Plain, false},       // SideChainInput
    {EUnit::Frequency, true},    // SideChainLowCut
    {EUnit::Frequency, true},    // SideChainHighCut
    {EUnit::NotMapped, false},   // Oversample
    {EUnit::Time, true},         // Attack
    {EUnit::Time, true},         // Hold
    {EUnit::Time, true},         // Release
    {EUnit::Shape, false},       // AttackShape
    {EUnit::Shape, false},       // ReleaseShape
    {EUnit::Time, false},        // RmsAverage
    {EUnit::Percentage, true},   // VcaOpto
    {EUnit::Percentage, true},   // PeakRms
    {EUnit::Plain, true},        // UpThreshold
    {EUnit::Plain, true},        // UpKnee
    {EUnit::Plain, true},        // UpRatio
    {EUnit::Plain, true},        // UpDepth
    {EUnit::Plain, true},        // DownThreshold
    {EUnit::Plain, true},        // DownKnee
    {EUnit::Plain, true},        // DownRatio
    {EUnit::Plain, true},        // DownDepth
    {EUnit::NotMapped, false},   // EnableHistory
    {EUnit::NotMapped, false},   // HistoryLength
    {EUnit::NotMapped, false},   // HistoryReset
    {EUnit::Gain, true},         // MakeupGain
    {EUnit::Plain, false},       // AutoGain
    {EUnit::Percentage, true},   // DryWet
    {EUnit::NotMapped, false},   // LimiterOn
    {EUnit::Softness, true},     // HardSoft
    {EUnit::BaseRateTime, true}, // LimiterRelease
    {EUnit::Gain, true},         // PostGain
    {EUnit::Plain, false},       // StereoMode
    {EUnit::NotMapped, false},   // StereoLink
    {EUnit::Plain, true},        // EnableChannel1
    {EUnit::Plain, true},        // EnableChannel2
}};

double GainFromDecibels(double dB) { return std::pow(10, 0.05 * dB); }

/// What is left of a distance after one sample when a tenth of it is left after `samples`.
double ShareLeft(double samples) { return samples > 0 ? std::pow(10, -1 / samples) : 0.0; }

/// At 60 dB a depth is no limit.
double RangeFromDepth(double depth) { return depth < 59.9999 ? depth : 10000; }

}

template <int Channels>
TDynamicsKernel<Channels>::TDynamicsKernel()
{
    m_gain += 1.0;
    // Four bins for each dB.
    m_histories.fill(History(481, -60, 60));
}

template <int Channels>
void TDynamicsKernel<Channels>::SetSampleRate(double sampleRate, int sideChannels)
{
    m_sampleRate = sampleRate;
    m_sideChannels = sideChannels;

    // The longest averaging time at the highest oversampling.
    const int longestWindow = int(8 * sampleRate) + 1;
    m_forward.SetLongestWindow(longestWindow);
    m_feedback.SetLongestWindow(longestWindow);

    m_meters.input.release = m_meters.output.release = ShareLeft(0.2 * sampleRate);
    m_meters.maxInput.release = m_meters.maxOutput.release = ShareLeft(0.8 * sampleRate);
    m_meters.maxInput.hold = m_meters.maxOutput.hold = std::floor(1.5 * sampleRate + 0.5);

    if (m_hasValues)
        SetValues(m_values);
}

template <int Channels>
void TDynamicsKernel<Channels>::SetValues(const Values& values)
{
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

    UpdateCoefficients();
}

template <int Channels>
void TDynamicsKernel<Channels>::ResetLimiter()
{
    m_limiter.Reset();
    m_limiterGain = 1.0;
}

template <int Channels>
void TDynamicsKernel<Channels>::MapParamValues(const Values& values, int order)
{
    const double radiansPerHertz = 2 * std::numbers::pi / m_sampleRate;
    for (int i = 0; i < valueCount; ++i) {
        const double v = values[i];
        double& mapped = m_working[order][i];
        switch (mappings[i].unit) {
        case EUnit::NotMapped: break;
        case EUnit::Plain: mapped = v; break;
        case EUnit::Gain: mapped = GainFromDecibels(v); break;
        case EUnit::Frequency: mapped = v * radiansPerHertz; break;
        case EUnit::Time: mapped = v * m_samplesPerMs; break;
        case EUnit::BaseRateTime: mapped = v * milli * m_sampleRate; break;
        case EUnit::Percentage: mapped = v * percent; break;
        case EUnit::Shape: mapped = 0.004 * v + (order == 0 ? 1 : 0); break;
        case EUnit::Softness: mapped = std::pow(10, softness * v); break;
        case EUnit::Switch: break;
        }
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::ApplyRampStep(int order)
{
    Values& values = m_working[order];
    const Values& steps = m_working[order + 1];
    for (int i = 0; i < valueCount; ++i) {
        if (!mappings[i].ramps)
            continue;
        if (mappings[i].unit == EUnit::Gain || mappings[i].unit == EUnit::Softness)
            values[i] *= steps[i];
        else
            values[i] += steps[i];
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateCuts(SCuts& cuts, double low, double high, double factor)
{
    const double radiansPerHertz = 2 * std::numbers::pi / m_sampleRate;
    cuts.lowOn = low > 5.01 * radiansPerHertz;
    if (cuts.lowOn)
        cuts.low.SetCut(CutKind::Low, low / factor);
    cuts.highOn = high < 21999.99 * radiansPerHertz;
    if (cuts.highOn)
        cuts.high.SetCut(CutKind::High, high / factor);
}

template <int Channels>
void TDynamicsKernel<Channels>::UpdateCoefficients()
{
    const Values& v = m_working[0];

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

    UpdateCuts(m_mainCuts, v[LowCut], v[HighCut], 1);
    UpdateCuts(m_sideCuts, v[SideChainLowCut], v[SideChainHighCut], 1);
    UpdateCuts(m_feedbackCuts, v[SideChainLowCut], v[SideChainHighCut], 1 << m_stageCount);

    m_stages.lower = {v[DownRatio], v[DownThreshold], v[DownKnee], RangeFromDepth(v[DownDepth])};
    m_stages.upper = {v[UpRatio], v[UpThreshold], v[UpKnee], RangeFromDepth(v[UpDepth])};
    m_curve = CCompressionCurve(m_stages.lower, m_stages.upper, decibelsPerOctave);

    m_makeup = v[MakeupGain];
    if (m_autoGain)
        m_makeup *= GainFromDecibels(-CCompressionCurve(m_stages.lower, m_stages.upper).GetGain(0.0));

    m_wet = Broadcast<V>(v[DryWet]);
    if constexpr (Channels == 2)
        m_wet *= V{v[EnableChannel1], v[EnableChannel2]};

    m_limiter.release = ShareLeft(v[LimiterRelease]);
    m_coefficientsChanged = true;
}

template <int Channels>
void TDynamicsKernel<Channels>::Reset()
{
    m_forward.Reset();
    m_feedback.Reset();
    m_meters.input.Reset();
    m_meters.maxInput.Reset();
    m_meters.output.Reset();
    m_meters.maxOutput.Reset();
    m_limiter.Reset();
    m_mainCuts.Reset();
    m_sideCuts.Reset();
    m_feedbackCuts.Reset();
    m_level = V{};
    m_oversampler.Reset();
    m_processed = false;
}

template <int Channels>
int TDynamicsKernel<Channels>::GetTailSize() const
{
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
void TDynamicsKernel<Channels>::Process(const Inputs& inputs, const Outputs& outputs, int frameCount, int rampOrder)
{
    m_processed = true;
    if (rampOrder == 0) {
        for (int i = 0; i < frameCount; i += chunkSize)
            RunChunk(inputs, outputs, i, std::min(chunkSize, frameCount - i));
        return;
    }
    for (int i = 0; i < frameCount; ++i) {
        RunChunk(inputs, outputs, i, 1);
        for (int order = rampOrder; order > 0; --order)
            ApplyRampStep(order - 1);
        if (i % 2 == 0)
            UpdateCoefficients();
    }
}

namespace {

template <class V, std::size_t Count>
void Read(const std::array<SChannelSamples<const float>, Count>& inputs, int firstChannel, int first, V* samples,
          int count)
{
    for (int c = 0; c < laneCount<V>; ++c) {
        const SChannelSamples<const float>& in = inputs[firstChannel + c];
        const float* p = in.samples + std::ptrdiff_t(first) * in.stride;
        for (int i = 0; i < count; ++i, p += in.stride)
            SetLane(samples[i], c, *p);
    }
    // What is not a number, or infinite, would stay in the filters and envelopes for good.
    for (int i = 0; i < count; ++i)
        samples[i] = Abs(samples[i]) <= double(FLT_MAX) ? samples[i] : V{};
}

template <class V, std::size_t Count>
void Write(const V* samples, const std::array<SChannelSamples<float>, Count>& outputs, int first, int count)
{
    for (int c = 0; c < laneCount<V>; ++c) {
        const SChannelSamples<float>& out = outputs[c];
        float* p = out.samples + std::ptrdiff_t(first) * out.stride;
        for (int i = 0; i < count; ++i, p += out.stride) {
            const double x = GetLane(samples[i], c);
            const double limited = std::min(std::max(x, -double(FLT_MAX)), double(FLT_MAX));
            // Too small for a normal float, or not a number, gives 0.
            *p = std::fabs(limited) >= double(FLT_MIN) ? float(limited) : 0.0f;
        }
    }
}

/// Left and right to mid and side: half the sum, half the difference.
template <class V>
V EncodeMidSide(const V& x)
{
    if constexpr (laneCount<V> == 1)
        return x;
    else
        return 0.5 * (x + V{1, -1} * SwapLanes(x));
}

template <class V>
V DecodeMidSide(const V& x)
{
    if constexpr (laneCount<V> == 1)
        return x;
    else
        return x + V{-1, 1} * SwapLanes(x);
}

}

template <int Channels>
void TDynamicsKernel<Channels>::SCuts::Process(V* samples, int count)
{
    if (lowOn)
        for (int i = 0; i < count; ++i)
            samples[i] = low.Process(samples[i]);
    if (highOn)
        for (int i = 0; i < count; ++i)
            samples[i] = high.Process(samples[i]);
}

template <int Channels>
void TDynamicsKernel<Channels>::RunChunk(const Inputs& inputs, const Outputs& outputs, int first, int count)
{
    V main[chunkSize], side[chunkSize], reductions[chunkSize];
    V inner[chunkSize << HalfBandOversampler<V>::maxStages];

    Read(inputs, 0, first, main, count);
    if (m_midSide)
        for (int i = 0; i < count; ++i)
            main[i] = EncodeMidSide(main[i]);
    for (int i = 0; i < count; ++i)
        main[i] *= m_working[0][PreGain];
    m_mainCuts.Process(main, count);

    if (m_external)
        Read(inputs, Channels, first, side, count);
    else
        std::copy_n(main, count, side);
    m_sideCuts.Process(side, count);

    const V* seen = m_listen ? side : main;
    for (int i = 0; i < count; ++i) {
        m_meters.input.ProcessWithoutHold(Abs(seen[i]));
        m_meters.maxInput.Process(m_meters.input.value);
    }

    if (m_stageCount == 0)
        Compress(main, side, reductions, count);
    else if (m_stageCount == 1) {
        m_oversampler.Up(0, main, inner, count);
        Compress(inner, side, reductions, count);
        m_oversampler.Down(0, inner, main, count);
    } else {
        V middle[2 * chunkSize];
        m_oversampler.Up(1, main, middle, count);
        m_oversampler.Up(0, middle, inner, 2 * count);
        Compress(inner, side, reductions, count);
        m_oversampler.Down(0, inner, middle, 2 * count);
        m_oversampler.Down(1, middle, main, count);
    }

    if (m_midSide)
        for (int i = 0; i < count; ++i)
            main[i] = DecodeMidSide(main[i]);
    if (m_limiterOn)
        Limit(main, count);
    if (m_listen) {
        for (int i = 0; i < count; ++i)
            main[i] = m_midSide && !m_external ? DecodeMidSide(side[i]) : side[i];
    } else
        for (int i = 0; i < count; ++i)
            main[i] *= m_working[0][PostGain];

    for (int i = 0; i < count; ++i) {
        m_meters.output.ProcessWithoutHold(Abs(main[i]));
        m_meters.maxOutput.Process(m_meters.output.value);
    }
    if (m_historyOn)
        AddToHistories(reductions, count);
    Write(main, outputs, first, count);
}

template <int Channels>
typename TDynamicsKernel<Channels>::V TDynamicsKernel<Channels>::Link(const V& levels) const
{
    if constexpr (Channels == 1)
        return levels;
    else {
        const V other = SwapLanes(levels);
        switch (m_link) {
        case 1: return 0.5 * (levels + other);
        case 2: return Min(levels, other);
        case 3: return Max(levels, other);
        case 4: return other;
        case 5: return V{levels[0], levels[0]};
        case 6: return V{levels[1], levels[1]};
        default: return levels;
        }
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::Compress(V* samples, const V* side, V* reductions, int count)
{
    const double opto = m_working[0][VcaOpto];
    const int factor = 1 << m_stageCount;
    const V floor = Broadcast<V>(-200 / decibelsPerOctave), ceiling = Broadcast<V>(200 / decibelsPerOctave);
    for (int i = 0; i < count; ++i) {
        V change{};
        for (int k = 0; k < factor; ++k) {
            m_forward.Process(side[i]);
            V level = m_forward.GetLevel();
            if (opto != 0)
                level += opto * (m_feedback.GetLevel() - level);
            m_level = Link(level);

            if (!m_curve.IsFlat()) {
                const V octaves = Log2(Max(m_level, Broadcast<V>(0x1p-1021)));
                change = m_curve.GetGain(V(Min(Max(octaves, floor), ceiling)));
                m_gain = Exp2(change);
            } else
                m_gain = Broadcast<V>(1);

            const V dry = samples[i * factor + k];
            const V compressed = Flush(V(m_gain * dry));
            V heard = compressed;
            m_feedbackCuts.Process(&heard, 1);
            m_feedback.Process(heard);
            samples[i * factor + k] = Flush(V(dry + m_wet * (m_makeup * compressed - dry)));
        }
        reductions[i] = change * decibelsPerOctave;
    }
}

template <int Channels>
void TDynamicsKernel<Channels>::Limit(V* samples, int count)
{
    const double knee = m_working[0][HardSoft];
    for (int i = 0; i < count; ++i) {
        m_limiter.ProcessWithoutHold(Abs(samples[i]));
        double peak = 0.0;
        for (int c = 0; c < Channels; ++c)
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
void TDynamicsKernel<Channels>::AddToHistories(const V* reductions, int count)
{
    for (int c = 0; c < Channels; ++c) {
        const double weight = Channels == 2 ? m_working[0][EnableChannel1 + c] : 1.0;
        for (int i = 0; i < count; ++i)
            m_histories[c].Add(float(GetLane(reductions[i], c) * weight));
    }
}

template class TDynamicsKernel<1>;
template class TDynamicsKernel<2>;

}
