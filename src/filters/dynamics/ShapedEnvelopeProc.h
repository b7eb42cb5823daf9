#pragma once

#include "filters/dynamics/MovingSquareSum.h"

#include <cmath>

namespace Nexel::Audio::DSP::Algorithm {

/// How the envelopes of both detectors move.
struct SEnvelopeSettings {
    /// The part of the distance to the input that one sample covers.
    double attack = 0.0;
    double release = 0.0;
    /// Exponents on that distance. Above 1 the envelope starts fast and arrives slowly.
    double attackShape = 1.0;
    double releaseShape = 1.0;
    /// Samples for which the envelope stays put once the input no longer exceeds it.
    int hold = 0;
    /// Whole samples of the release time.
    int releaseCount = 0;
    /// The averaging time in samples.
    double windowLength = 0.0;
    /// 0 reads the peak envelope, 1 the root of the mean square.
    double peakToRms = 0.0;

    bool IsShaped() const { return attackShape != 1.0 || releaseShape != 1.0; }
};

/// A peak envelope with attack, hold and release. Small enough to be copied into registers for a run of samples.
template <class V>
class TPeakEnvelope {
public:
    void SetSettings(const SEnvelopeSettings& settings) {
        m_attack = settings.attack;
        m_release = settings.release;
        m_attackShape = settings.attackShape;
        m_releaseShape = settings.releaseShape;
        m_hold = settings.hold;
        m_slowestFall = settings.releaseShape < 1.0 ? std::pow(10, settings.releaseShape - 1.0) : 0.0;
    }

    void Reset() { m_value = m_held = V{}; }

    /// One sample's level, see `GetLevel`. `Shaped` as the settings say; `Holds` may be false without a hold time.
    template <bool Shaped, bool Holds = true>
    NEXEL_LANES_INLINE V Process(const V& level) {
        const V distance = level - m_value;
        const auto rising = level > m_value, waiting = Holds ? m_held < m_hold : decltype(level > m_value){};
        const V share = rising ? Broadcast<V>(m_attack) : waiting ? V{} : Broadcast<V>(m_release);
        if constexpr (Shaped) {
            const V way = Abs(distance);
            const V exponent = rising ? Broadcast<V>(m_attackShape) : Broadcast<V>(m_releaseShape);
            // `Power` is not exact. A step that should reach the level could stop just below it, and rising again would restart the
            // hold.
            const V shaped = exponent == 1.0 ? way : Power(way, exponent);
            const V risen = Min(V(m_value + share * shaped), level);
            const V fallen = Max(V(m_value - share * Max(shaped, V(way * m_slowestFall))), V{});
            m_value = rising ? risen : fallen;
        } else
            m_value += share * distance;
        m_held = rising ? V{} : waiting ? V(m_held + 1.0) : m_held;
        return m_value;
    }

    const V& GetValue() const { return m_value; }

private:
    double m_attack = 0.0, m_release = 0.0, m_attackShape = 1.0, m_releaseShape = 1.0, m_hold = 0.0;
    /// Shapes below 1 slow the way back from high levels. From 20 dB above full scale on, the envelope falls at least by
    /// this factor; otherwise one wild sample would hold it up for an hour.
    double m_slowestFall = 0.0;
    V m_value{}, m_held{};
};

/// Measures the level of each channel: a peak envelope, blended with the root of a mean square.
template <class V>
class ShapedEnvelopeProc {
public:
    void SetSettings(const SEnvelopeSettings& settings) {
        m_settings = settings;
        m_perSample = settings.windowLength >= 1.0 ? 1 / settings.windowLength : 0.0;
        peak.SetSettings(settings);
        m_squares.SetWindow(int(settings.windowLength));
    }
    const SEnvelopeSettings& GetSettings() const { return m_settings; }

    /// Room for the longest averaging time. Allocates.
    void SetLongestWindow(int samples) { m_squares.SetSize(samples); }

    void Reset() {
        peak.Reset();
        m_squares.Reset();
    }

    /// Feeds each of the samples 2^`doublings` times. `readings`, which may be null, receives what is measured after each step.
    /// A step has to wait for the one before, and `meanwhile(step)` may use that time.
    template <class Work>
    void Process(const V* samples, V* readings, int count, int doublings, Work meanwhile) {
        if (m_settings.IsShaped())
            Follow<true, true>(samples, readings, count, doublings, meanwhile);
        else if (m_settings.hold > 0)
            Follow<false, true>(samples, readings, count, doublings, meanwhile);
        else
            Follow<false, false>(samples, readings, count, doublings, meanwhile);
    }

    /// Feeds the average alone: for whoever runs a copy of the peak envelope.
    NEXEL_LANES_INLINE void AddToAverage(const V& level) { m_squares.Add(level); }
    NEXEL_LANES_INLINE V FollowRms(const V& level) {
        m_squares.Add(level);
        return GetRms();
    }
    NEXEL_LANES_INLINE V GetRms() { return SquareRoot(V(m_squares.GetSum() * m_perSample)); }

    TPeakEnvelope<V> peak;

private:
    template <bool Shaped, bool Holds, class Work>
    void Follow(const V* samples, V* readings, int count, int doublings, Work meanwhile) {
        TPeakEnvelope<V> running = peak;
        const auto step = [&](int i) {
            const V level = GetLevel(samples[i >> doublings]);
            const V value = running.template Process<Shaped, Holds>(level);
            if (readings)
                readings[i] = value;
            meanwhile(i);
            return level;
        };
        const double blend = m_settings.peakToRms;
        if (!readings || blend == 0.0)
            m_squares.Add(count << doublings, step);
        else
            for (int i = 0; i < count << doublings; ++i) {
                const V rms = FollowRms(step(i));
                readings[i] += blend * (rms - readings[i]);
            }
        peak = running;
    }

    SEnvelopeSettings m_settings;
    double m_perSample = 0.0;
    MovingSquareSum<V> m_squares;
};

}
