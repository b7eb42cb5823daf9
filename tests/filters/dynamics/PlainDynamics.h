#pragma once

#include "filters/dynamics/ParamIndex.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <deque>
#include <vector>

/// The processors' chain once more, written for the eye: formula after formula, frame by frame, with nothing
/// prepared, shared or skipped. The processors have to sound like this.
class PlainDynamics {
public:
    using Values = std::array<double, PluginsFilters::StereoParamCount>;

    /// The parameters' defaults, in host order.
    static Values Defaults() {
        return {0, 5, 22000, 0, 0,  5, 22000, 0, double(0.1f), 0, 400, 0,   0, 500, 0, 0, 0, 0, 1, 60, -60,
                0, 1, 60,    0, 10, 0, 0,     1, 100,          0, 0,   600, 0, 0,   3, 1, 1};
    }

    /// `channels` main channels; `sideChannels` more values in each frame are the external side chain.
    PlainDynamics(double sampleRate, int channels, int sideChannels, const Values& values)
        : m_rate(sampleRate), m_channels(channels), m_side(sideChannels) {
        Set(values);
    }

    void Set(const Values& values) {
        using namespace PluginsFilters;
        for (int stage = int(m_now[Oversample]); stage < int(values[Oversample]); ++stage)
            m_stages[stage] = SStage();
        if (values[LimiterOn] < 0.5) {
            m_limiter[0] = m_limiter[1] = SFollower();
            limiterGain = 1;
        }
        m_now = m_used = values;
        m_ramp = false;
        Prepare();
    }

    /// Forgets all sound, and the limiter's gain with it.
    void Reset() { *this = PlainDynamics(m_rate, m_channels, m_side, m_now); }

    /// The next `frames` frames lead from the present values to `values`; then call `Set` with them.
    void Ramp(const Values& from, const Values& to, int frames) {
        m_now = m_used = from;
        m_ramp = true;
        m_rampFrame = 0;
        for (std::size_t i = 0; i < to.size(); ++i)
            m_increment[i] = (to[i] - from[i]) / frames;
        m_from = from;
    }

    /// One frame, in place: the main channels, then the side chain's.
    void Process(double* x) {
        using namespace PluginsFilters;
        if (m_ramp)
            MoveAlongRamp();
        const Values& v = m_now;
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
            x[c] = m_mainCuts[c].Run(x[c], m_coefficients.main);
            side[c] = m_sideCuts[c].Run(external ? x[c + m_channels] : x[c], m_coefficients.side);
            inputMeter[c].Follow(listen ? side[c] : x[c], m_meterLeft, 0);
            maxInputMeter[c].Follow(inputMeter[c].value, m_maxMeterLeft, m_maxMeterHold);
        }

        Oversampled(x, side, int(v[Oversample]));

        if (midSide)
            Decode(x);
        if (v[LimiterOn] > 0.5)
            Limit(x);
        if (listen && !external && midSide)
            Decode(side);
        for (int c = 0; c < m_channels; ++c) {
            x[c] = listen ? side[c] : x[c] * Gain(v[PostGain]);
            outputMeter[c].Follow(x[c], m_meterLeft, 0);
            maxOutputMeter[c].Follow(outputMeter[c].value, m_maxMeterLeft, m_maxMeterHold);
        }
    }

    /// What the host is shown, in dB: gain reduction and total gain of each channel, then the limiter's gain.
    std::vector<double> GetOutputs() const {
        using namespace PluginsFilters;
        std::vector<double> outputs;
        for (int c = 0; c < m_channels; ++c) {
            const double shown = 1 + (gain[c] - 1) * (m_channels == 2 ? m_now[EnableChannel1 + c] : 1);
            outputs.push_back(Shown(shown));
            outputs.push_back(Shown(shown * m_coefficients.makeup * limiterGain * Gain(m_now[PostGain])));
        }
        outputs.push_back(Shown(limiterGain));
        return outputs;
    }

    std::vector<double> GetMeters() const {
        std::vector<double> meters;
        for (int c = 0; c < m_channels; ++c)
            for (const SFollower* meter : {inputMeter, maxInputMeter, outputMeter, maxOutputMeter})
                meters.push_back(Shown(meter[c].value));
        return meters;
    }

private:
    struct SFollower {
        double value = 0;
        int held = 0;

        void Follow(double x, double left, int hold) {
            const double v = std::fabs(x);
            if (v > value) {
                held = 0;
                value = v;
            } else if (held < hold)
                ++held;
            else
                value = v + (value - v) * left;
        }
    };
    SFollower inputMeter[2], maxInputMeter[2], outputMeter[2], maxOutputMeter[2];
    double level[2] = {0, 0}, gain[2] = {1, 1}, limiterGain = 1;

    static constexpr double percent = double(0.01f);
    static constexpr double milli = double(0.001f);
    static constexpr double pi = 3.14159265358979323846;

    static double Gain(double dB) { return std::pow(10, 0.05 * dB); }
    static double Shown(double gain) { return gain > 0 ? std::max(20 * std::log10(gain), -60.0) : -60; }

    void MoveAlongRamp() {
        using namespace PluginsFilters;
        static constexpr int jumping[] = {SideChainListen, SideChainInput, Oversample,    AttackShape,  ReleaseShape,
                                          RmsAverage,      EnableHistory,  HistoryLength, HistoryReset, AutoGain,
                                          LimiterOn,       StereoMode,     StereoLink};
        // Coefficients follow after the frames 0, 2, 4 and so on.
        const int coefficientFrame = m_rampFrame == 0 ? 0 : m_rampFrame - 1 + m_rampFrame % 2;
        for (int i = 0; i < StereoParamCount; ++i)
            if (std::find(std::begin(jumping), std::end(jumping), i) == std::end(jumping)) {
                m_now[i] = m_from[i] + m_increment[i] * m_rampFrame;
                m_used[i] = m_from[i] + m_increment[i] * coefficientFrame;
            }
        ++m_rampFrame;
        Prepare();
    }

    static void Encode(double* x) {
        const double left = x[0], right = x[1];
        x[0] = (left + right) / 2;
        x[1] = (right - left) / 2;
    }

    static void Decode(double* x) {
        const double mid = x[0], side = x[1];
        x[0] = mid - side;
        x[1] = mid + side;
    }

    struct SSectionCoefficients {
        double b0 = 0, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    };
    struct SCutCoefficients {
        bool lowOn, highOn;
        SSectionCoefficients low, high;
    };
    struct SSection {
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

        double Run(double x, const SSectionCoefficients& k) {
            const double y = k.b0 * x + k.b1 * x1 + k.b2 * x2 - k.a1 * y1 - k.a2 * y2;
            x2 = x1, x1 = x, y2 = y1, y1 = y;
            return y;
        }
    };
    struct SCutPair {
        SSection low, high;

        double Run(double x, const SCutCoefficients& k) {
            if (k.lowOn)
                x = low.Run(x, k.low);
            return k.highOn ? high.Run(x, k.high) : x;
        }
    };

    SSectionCoefficients MakeSection(double frequency, int factor, bool highPass) const {
        const double w = std::min(2 * pi * frequency / m_rate / factor, 0.999 * pi);
        const double alpha = std::sin(w) * std::sqrt(0.5), c = std::cos(w), a0 = 1 + alpha;
        const double b1 = highPass ? -(1 + c) : 1 - c, b0 = std::fabs(b1) / 2;
        return {b0 / a0, b1 / a0, b0 / a0, -2 * c / a0, (1 - alpha) / a0};
    }

    SCutCoefficients MakeCuts(double low, double high, int factor) const {
        return {low > 5.01, high < 21999.99, MakeSection(low, factor, true), MakeSection(high, factor, false)};
    }

    /// What the values mean for the frames that follow. `left` is the part of a distance that one sample leaves of it.
    struct SCoefficients {
        double samplesPerMs, attackLeft, releaseLeft, window, limiterLeft, makeup;
        int hold;
        SCutCoefficients main, side, back;
    };

    static double Left(double samples) { return samples > 0 ? std::pow(10, -1 / samples) : 0; }

    void Prepare() {
        using namespace PluginsFilters;
        const Values& v = m_used;
        const int factor = 1 << int(m_now[Oversample]);
        SCoefficients& k = m_coefficients;
        k.samplesPerMs = factor * milli * m_rate;
        k.attackLeft = Left(v[Attack] * k.samplesPerMs);
        k.releaseLeft = Left(v[Release] * k.samplesPerMs);
        k.hold = int(v[Hold] * k.samplesPerMs + 0.5);
        k.window = v[RmsAverage] * k.samplesPerMs;
        for (SEnvelope* envelope : {&m_forward[0], &m_forward[1], &m_back[0], &m_back[1]})
            envelope->SetWindow(int(k.window));
        k.limiterLeft = Left(v[LimiterRelease] * milli * m_rate);
        k.makeup = Gain(v[MakeupGain] - (m_now[AutoGain] > 0.5 ? Curve(0, v) : 0));
        k.main = MakeCuts(v[LowCut], v[HighCut], 1);
        k.side = MakeCuts(v[SideChainLowCut], v[SideChainHighCut], 1);
        k.back = MakeCuts(v[SideChainLowCut], v[SideChainHighCut], factor);
    }

    struct SEnvelope {
        double value = 0;
        int held = 0;
        std::deque<double> squares;
        double sum = 0, nextSum = 0;
        int nextCount = 0, window = 0;

        void Follow(double x, const Values& v, const SCoefficients& k) {
            using namespace PluginsFilters;
            const double level = std::fabs(x), shape = 0.004;
            if (level > value) {
                held = 0;
                value += (1 - k.attackLeft) * std::pow(level - value, 1 + shape * v[AttackShape]);
                value = std::min(level, value);
            } else if (held < k.hold)
                ++held;
            else {
                // Above 20 dB over full scale the way back is not slowed any more.
                const double way = value - level, exponent = 1 + shape * v[ReleaseShape];
                const double step = way > 10 && exponent < 1 ? way * std::pow(10, exponent - 1) : std::pow(way, exponent);
                value = std::max(0.0, value - (1 - k.releaseLeft) * step);
            }
            // A second sum, which is only added to, takes the place of the first as soon as it holds the window.
            squares.push_back(x * x);
            sum += x * x;
            nextSum += x * x;
            Trim();
            if (++nextCount >= window)
                sum = nextSum, nextSum = 0, nextCount = 0;
        }

        void SetWindow(int newWindow) {
            if (newWindow == window)
                return;
            window = newWindow, nextSum = 0, nextCount = 0;
            Trim();
        }

        void Trim() {
            for (; squares.size() > std::size_t(window); squares.pop_front())
                sum = std::max(0.0, sum - squares.front());
        }

        double Read(const Values& v, const SCoefficients& k) const {
            return value + percent * v[PluginsFilters::PeakRms] * (std::sqrt(sum / k.window) - value);
        }
    };

    /// One half-band filter at its own rate: two chains of allpass sections, one a sample behind the other.
    struct SHalfBand {
        struct SAllpass {
            double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

            double Run(double x, double c) {
                const double y = x2 + c * (x - y2);
                x2 = x1, x1 = x, y2 = y1, y1 = y;
                return y;
            }
        };
        SAllpass first[3], second[3];
        double delayed = 0;

        double Run(double x, double scale) {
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
    struct SStage {
        SHalfBand up[2], down[2];
    };

    void Oversampled(double* x, const double* side, int stages) {
        if (stages == 0) {
            Compress(x, side);
            return;
        }
        SStage& stage = m_stages[stages - 1];
        double next[2];
        for (int c = 0; c < m_channels; ++c) {
            x[c] = stage.up[c].Run(x[c], 1);
            next[c] = stage.up[c].Run(0, 1);
        }
        Oversampled(x, side, stages - 1);
        Oversampled(next, side, stages - 1);
        for (int c = 0; c < m_channels; ++c) {
            x[c] = stage.down[c].Run(x[c], 0.5);
            stage.down[c].Run(next[c], 0.5);
        }
    }

    static double Curve(double x, const Values& v) {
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

    void Compress(double* x, const double* side) {
        using namespace PluginsFilters;
        for (int c = 0; c < m_channels; ++c) {
            m_forward[c].Follow(side[c], m_used, m_coefficients);
            const double forward = m_forward[c].Read(m_used, m_coefficients);
            const double back = m_back[c].Read(m_used, m_coefficients);
            level[c] = forward + percent * m_now[VcaOpto] * (back - forward);
        }
        if (m_channels == 2) {
            const double a = level[0], b = level[1];
            const double linked[][2] = {
                {a, b}, {(a + b) / 2, (a + b) / 2}, {std::min(a, b), std::min(a, b)}, {std::max(a, b), std::max(a, b)}, {b, a}, {a, a},
                {b, b}};
            level[0] = linked[int(m_now[StereoLink] + 0.5)][0];
            level[1] = linked[int(m_now[StereoLink] + 0.5)][1];
        }
        for (int c = 0; c < m_channels; ++c) {
            const double dB = level[c] > 0 ? std::clamp(20 * std::log10(level[c]), -200.0, 200.0) : -200;
            gain[c] = Gain(Curve(dB, m_used) - dB);
            const double compressed = gain[c] * x[c];
            m_back[c].Follow(m_backCuts[c].Run(compressed, m_coefficients.back), m_used, m_coefficients);
            const double wet = percent * m_used[DryWet] * (m_channels == 2 ? m_used[EnableChannel1 + c] : 1);
            x[c] += wet * (m_coefficients.makeup * compressed - x[c]);
        }
    }

    void Limit(double* x) {
        using namespace PluginsFilters;
        double peak = 0;
        for (int c = 0; c < m_channels; ++c) {
            m_limiter[c].Follow(x[c], m_coefficients.limiterLeft, 0);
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
    double m_meterLeft = Left(0.2 * m_rate), m_maxMeterLeft = Left(0.8 * m_rate);
    int m_maxMeterHold = int(1.5 * m_rate + 0.5);
    /// Values at this frame, and those that this frame's coefficients come from.
    Values m_now{}, m_used{}, m_from{}, m_increment{};
    SCoefficients m_coefficients{};
    bool m_ramp = false;
    int m_rampFrame = 0;
    SCutPair m_mainCuts[2], m_sideCuts[2], m_backCuts[2];
    SEnvelope m_forward[2], m_back[2];
    SStage m_stages[2];
    SFollower m_limiter[2];
};
