#pragma once

#include "audio/IOutputDataSync.h"

namespace Nexel::Audio::DSP {

/// Counts processed samples and is due when a period's worth has passed since the last `Reset`. What a
/// block has beyond the period is not carried over. Its owner orders the calls; nothing here locks.
class COutputDataSync : public virtual IOutputDataSync {
public:
    bool IsDue() const override;
    void Reset() override;
    void SetRefreshRate(double rate) override;
    double GetRefreshRate() const override;

    /// Makes the next check due.
    void SetSampleRate(double rate);
    void AddSamples(int count);

private:
    void UpdatePeriod();

    int m_samplesCount = 0;
    int m_period = 0;
    double m_refreshRate = 0.0;
    double m_sampleRate = 0.0;
};

}
