#pragma once

#include "filters/dynamics/ParamIndex.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

/// The processors' chain once more, written for the eye: formula after formula, frame by frame, with nothing
/// prepared, shared or skipped. The processors have to sound like this.
class PlainDynamics {
public:
    using Values = std::array<double, PluginsFilters::StereoParamCount>;

    /// The parameters' defaults, in host order.
    static Values Defaults()
    {
        return {0, 5, 22000, 0, 0, 5, 22000, 0, double(0.1f), 0, 400, 0, 0, 500, 0, 0, 0, 0, 1, 60, -60, 0, 1, 60,
                0, 10, 0, 0, 1, 100, 0, 0, 600, 0, 0, 3, 1, 1};
    }

    /// `channels` main channels; `sideChannels` more values in each frame are the external side chain.
    PlainDynamics(double sampleRate, int channels, int sideChannels, const Values& values)
        : m_rate(sampleRate), m_channels(channels), m_side(sideChannels)
    {
        Set(values);
    }

    void Set(const Values& values)
    {
        m_now = m_used = values;
        m_ramp = false;
    }

    /// The next `frames` frames lead from the present values to `values`; then call `Set` with them.
    void Ramp(const Values& from, const Values& to, int frames)
    {
        m_now = m_used = from;
        m_ramp = true;
        m_rampFrame = 0;
        for (std::size_t i = 0; i < to.size(); ++i)
            m_increment[i] = (to[i] - from[i]) / frames;
        m_from = from;
    }

    /// One frame, in place: the main channels, then the side chain's.
    void Process(double* x)
    {
        using namespace PluginsFilters;
        if (m_ramp)
            MoveAlongRamp();
        const Values& v = m_now;
        const int factor = 1 << int(v[Oversample]);
        const bool midSide = m_channels == 2 && v[StereoMode] > 0.5;
        const bool external = v[SideChainInput] > 0.5 && m_side > 0;
        const bool listen = v[SideChainListen] > 0.5;

        for (int c = 0; c < m_channels + m_side; ++c)
            if (!std::isfinite(x[c]))
                x[c] = 0;
        if (midSide)
            Encode(x);
        double side[2] = {0, 0};
        for (int c = 0; c < m_channels; ++c) {
            x[c] *= Gain(v[PreGain]);
            x[c] = Cuts(m_mainCuts[c], x[c], m_used[LowCut], m_used[HighCut], 1);
            side[c] = Cuts(m_sideCuts[c], external ? x[c + m_channels] : x[c], m_used[SideChainLowCut],
                           m_used[SideChainHighCut], 1);
            inputMeter[c].Follow(listen ? side[c] : x[c], 0.2 * m_rate, 0);
            maxInputMeter[c].Follow(inputMeter[c].value, 0.8 * m_rate, int(1.5 * m_rate + 0.5));
        }

        Oversampled(x, side, int(v[Oversample]), factor);

        if (midSide)
            Decode(x);
        if (v[LimiterOn] > 0.5)
            Limit(x);
        if (listen && !external && midSide)
            Decode(side);
        for (int c = 0; c < m_channels; ++c) {
            x[c] = listen ? side[c] : x[c] * Gain(v[PostGain]);
            outputMeter[c].Follow(x[c], 0.2 * m_rate, 0);
            maxOutputMeter[c].Follow(outputMeter[c].value, 0.8 * m_rate, int(1.5 * m_rate + 0.5));
        }
    }

    struct Follower {
        double value = 0;
        int held = 0;

        void Follow(double x, double release, int hold)
        {
            const double v = std::fabs(x);
            if (v > value) {
                held = 0;
                value = v;
            } else if (held < hold)
                ++held;
            else
                value = v + (value - v) * (release > 0 ? std::pow(10, -1 / release) : 0);
        }
    };
    Follower inputMeter[2], maxInputMeter[2], outputMeter[2], maxOutputMeter[2];
    double level[2] = {0, 0}, gain[2] = {1, 1}, reduction[2] = {0, 0}, limiterGain = 1;

private:
    static constexpr double percent = double(0.01f);
    static constexpr double milli = double(0.001f);
    static constexpr double pi = 3.14159265358979323846;

    static double Gain(double dB) { return std::pow(10, 0.05 * dB); }

    void MoveAlongRamp()
    {
        using namespace PluginsFilters;
        static constexpr int jumping[] = {SideChainListen, SideChainInput, Oversample, AttackShape, ReleaseShape,
                                          RmsAverage, EnableHistory, HistoryLength, HistoryReset, AutoGain,
                                          LimiterOn, StereoMode, StereoLink};
        // Coefficients follow after the frames 0, 2, 4 and so on.
        const int coefficientFrame = m_rampFrame == 0 ? 0 : m_rampFrame - 1 + m_rampFrame % 2;
        for (int i = 0; i < StereoParamCount; ++i)
            if (std::find(std::begin(jumping), std::end(jumping), i) == std::end(jumping)) {
                m_now[i] = m_from[i] + m_increment[i] * m_rampFrame;
                m_used[i] = m_from[i] + m_increment[i] * coefficientFrame;
            }
        ++m_rampFrame;
    }

    static void Encode(double* x)
    {
        const double left = x[0], right = x[1];
        x[0] = (left + right) / 2;
        x[1] = (right - left) / 2;
    }

    static void Decode(double* x)
    {
        const double mid = x[0], side = x[1];
        x[0] = mid - side;
        x[1] = mid + side;
    }

    struct Section {
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

        double Run(double x, double angle, bool highPass)
        {
            const double w = std::min(angle, 0.999 * pi);
            const double alpha = std::sin(w) * std::sqrt(0.5), c = std::cos(w), a0 = 1 + alpha;
            const double b1 = highPass ? -(1 + c) : 1 - c, b0 = std::fabs(b1) / 2;
            const double y = (b0 * x + b1 * x1 + b0 * x2 + 2 * c * y1 - (1 - alpha) * y2) / a0;
            x2 = x1, x1 = x, y2 = y1, y1 = y;
            return y;
        }
    };
    struct CutPair {
        Section low, high;
    };

    double Cuts(CutPair& cuts, double x, double low, double high, int factor) const
    {
        if (low > 5.01)
            x = cuts.low.Run(x, 2 * pi * low / m_rate / factor, true);
        if (high < 21999.99)
            x = cuts.high.Run(x, 2 * pi * high / m_rate / factor, false);
        return x;
    }

    struct Envelope {
        double value = 0;
        int held = 0;
        std::vector<double> squares;

        void Follow(double x, const Values& v, double samplesPerMs)
        {
            using namespace PluginsFilters;
            const double level = std::fabs(x), attack = v[Attack] * samplesPerMs, release = v[Release] * samplesPerMs;
            const double shape = 0.004;
            if (level > value) {
                held = 0;
                const double share = attack > 0 ? 1 - std::pow(10, -1 / attack) : 1;
                value = std::min(level, value + share * std::pow(level - value, 1 + shape * v[AttackShape]));
            } else if (held < int(v[Hold] * samplesPerMs + 0.5))
                ++held;
            else {
                const double share = release > 0 ? 1 - std::pow(10, -1 / release) : 1;
                // Above 20 dB over full scale the way back is not slowed any more.
                const double way = value - level, exponent = 1 + shape * v[ReleaseShape];
                const double step = way > 10 && exponent < 1 ? way * std::pow(10, exponent - 1) : std::pow(way, exponent);
                value = std::max(0.0, value - share * step);
            }
            squares.push_back(x * x);
        }

        double Read(const Values& v, double samplesPerMs) const
        {
            using namespace PluginsFilters;
            if (v[PeakRms] == 0)
                return value;
            const double length = v[RmsAverage] * samplesPerMs;
            const std::size_t window = std::min(squares.size(), std::size_t(length));
            double sum = 0;
            for (std::size_t i = squares.size() - window; i < squares.size(); ++i)
                sum += squares[i];
            return value + percent * v[PeakRms] * (std::sqrt(sum / length) - value);
        }
    };

    /// One half-band filter at its own rate: two chains of allpass sections, one a sample behind the other.
    struct HalfBand {
        struct Allpass {
            double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

            double Run(double x, double c)
            {
                const double y = x2 + c * (x - y2);
                x2 = x1, x1 = x, y2 = y1, y1 = y;
                return y;
            }
        };
        Allpass first[3], second[3];
        double delayed = 0;

        double Run(double x, double scale)
        {
            static constexpr double c1[] = {0.1271414136264853, 0.6528245886369117, 0.9176942834328115};
            static constexpr double c2[] = {0.40056789819445626, 0.8204163891923343, 0.9763114515836773};
            double u = x, w = x;
            for (int i = 0; i < 3; ++i)
                u = first[i].Run(u, c1[i]);
            const double y = scale * (u + delayed);
            for (int i = 0; i < 3; ++i)
                w = second[i].Run(w, c2[i]);
            delayed = w;
            return y;
        }
    };
    struct Stage {
        HalfBand up[2], down[2];
    };

    void Oversampled(double* x, const double* side, int stages, int factor)
    {
        if (stages == 0) {
            Compress(x, side, factor);
            return;
        }
        Stage& stage = m_stages[stages - 1];
        double next[2];
        for (int c = 0; c < m_channels; ++c) {
            x[c] = stage.up[c].Run(x[c], 1);
            next[c] = stage.up[c].Run(0, 1);
        }
        Oversampled(x, side, stages - 1, factor);
        Oversampled(next, side, stages - 1, factor);
        for (int c = 0; c < m_channels; ++c) {
            x[c] = stage.down[c].Run(x[c], 0.5);
            stage.down[c].Run(next[c], 0.5);
        }
    }

    static double Curve(double x, const Values& v)
    {
        using namespace PluginsFilters;
        const auto depth = [](double value) { return value < 59.9999 ? value : 10000; };
        double y = x;
        double t = v[DownThreshold], k = v[DownKnee], r = v[DownRatio], d = depth(v[DownDepth]);
        if (r != 1 && x < t + k) {
            y = x <= t - k ? t + r * (x - t) : x + (1 - r) * (x - t - k) * (x - t - k) / (4 * k);
            y = std::clamp(y, x - d, x + d);
        }
        double z = y;
        t = v[UpThreshold], k = v[UpKnee], r = v[UpRatio], d = depth(v[UpDepth]);
        if (r != 1 && y > t - k) {
            z = y >= t + k ? t + r * (y - t) : y + (r - 1) * (y - t + k) * (y - t + k) / (4 * k);
            z = std::clamp(z, y - d, y + d);
        }
        return z;
    }

    void Compress(double* x, const double* side, int factor)
    {
        using namespace PluginsFilters;
        const double samplesPerMs = factor * milli * m_rate;
        for (int c = 0; c < m_channels; ++c) {
            m_forward[c].Follow(side[c], m_used, samplesPerMs);
            const double forward = m_forward[c].Read(m_used, samplesPerMs);
            const double back = m_now[VcaOpto] != 0 ? m_back[c].Read(m_used, samplesPerMs) : 0;
            level[c] = forward + percent * m_now[VcaOpto] * (back - forward);
        }
        if (m_channels == 2) {
            const double a = level[0], b = level[1];
            const double linked[][2] = {{a, b}, {(a + b) / 2, (a + b) / 2}, {std::min(a, b), std::min(a, b)},
                                        {std::max(a, b), std::max(a, b)}, {b, a}, {a, a}, {b, b}};
            level[0] = linked[int(m_now[StereoLink] + 0.5)][0];
            level[1] = linked[int(m_now[StereoLink] + 0.5)][1];
        }
        const double makeup = Gain(m_used[MakeupGain] - (m_now[AutoGain] > 0.5 ? Curve(0, m_used) : 0));
        for (int c = 0; c < m_channels; ++c) {
            const double dB = level[c] > 0 ? std::clamp(20 * std::log10(level[c]), -200.0, 200.0) : -200;
            reduction[c] = Curve(dB, m_used) - dB;
            gain[c] = Gain(reduction[c]);
            const double compressed = gain[c] * x[c];
            m_back[c].Follow(Cuts(m_backCuts[c], compressed, m_used[SideChainLowCut], m_used[SideChainHighCut], factor),
                             m_used, samplesPerMs);
            const double wet = percent * m_used[DryWet] * (m_channels == 2 ? m_used[EnableChannel1 + c] : 1);
            x[c] += wet * (makeup * compressed - x[c]);
        }
    }

    void Limit(double* x)
    {
        using namespace PluginsFilters;
        double peak = 0;
        for (int c = 0; c < m_channels; ++c) {
            m_limiter[c].Follow(x[c], m_used[LimiterRelease] * milli * m_rate, 0);
            peak = std::max(peak, m_limiter[c].value);
        }
        const double h = std::pow(10, double(-0.0165f) * m_now[HardSoft]);
        if (peak > 2 - h)
            limiterGain = 1 / peak;
        else if (peak > h)
            limiterGain = (peak + (peak - h) * (peak - h) / (4 * (h - 1))) / peak;
        for (int c = 0; c < m_channels; ++c)
            x[c] *= limiterGain;
    }

    double m_rate;
    int m_channels, m_side;
    /// Values at this frame, and those that this frame's coefficients come from.
    Values m_now{}, m_used{}, m_from{}, m_increment{};
    bool m_ramp = false;
    int m_rampFrame = 0;
    CutPair m_mainCuts[2], m_sideCuts[2], m_backCuts[2];
    Envelope m_forward[2], m_back[2];
    Stage m_stages[2];
    Follower m_limiter[2];
};
