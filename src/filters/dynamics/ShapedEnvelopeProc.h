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
};

/// Measures the level of each channel: a peak envelope with attack, hold and release, blended with an RMS reading.
template <class V>
class ShapedEnvelopeProc {
public:
    void SetSettings(const SEnvelopeSettings& settings)
    {
        m_settings = settings;
        m_shaped = settings.attackShape != 1.0 || settings.releaseShape != 1.0;
        m_slowestFall = settings.releaseShape < 1.0 ? std::pow(10, settings.releaseShape - 1.0) : 0.0;
        m_squares.SetWindow(int(settings.windowLength));
    }
    const SEnvelopeSettings& GetSettings() const { return m_settings; }

    /// Room for the longest averaging time. Allocates.
    void SetLongestWindow(int samples) { m_squares.SetSize(samples); }

    void Reset()
    {
        m_value = m_held = V{};
        m_squares.Reset();
    }

    void Process(const V& sample)
    {
        const V level = Abs(sample), distance = level - m_value;
        const auto rising = distance > 0.0, waiting = m_held < double(m_settings.hold);
        V step = rising ? Broadcast<V>(m_settings.attack) : Broadcast<V>(m_settings.release);
        if (m_shaped) {
            const V shape = rising ? Broadcast<V>(m_settings.attackShape) : Broadcast<V>(m_settings.releaseShape);
            const V way = Abs(distance), shaped = Power(way, shape);
            step *= rising ? shaped : V(-Max(shaped, V(way * m_slowestFall)));
        } else
            step *= distance;
        const V moved = Min(V(m_value + step), Max(level, m_value));
        m_value = Flush(Max(rising ? moved : waiting ? m_value : moved, V{}));
        m_held = rising ? V{} : waiting ? V(m_held + 1.0) : m_held;
        m_squares.Add(sample);
    }

    V GetLevel()
    {
        if (m_settings.peakToRms == 0.0 || m_settings.windowLength < 1.0)
            return m_value - m_value * m_settings.peakToRms;
        const V rms = SquareRoot(V(m_squares.GetSum() / m_settings.windowLength));
        return m_value + m_settings.peakToRms * (rms - m_value);
    }

private:
    SEnvelopeSettings m_settings;
    bool m_shaped = false;
    /// Shapes below 1 slow the way back from high levels. From 20 dB above full scale on, the envelope falls at least by
    /// this factor; otherwise one wild sample would hold it up for an hour.
    double m_slowestFall = 0.0;
    V m_value{}, m_held{};
    MovingSquareSum<V> m_squares;
};

}
