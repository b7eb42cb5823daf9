#pragma once

namespace Nexel::Audio::DSP {

/// Tells when a processor's output values are due to be published. Whoever publishes calls `Reset` first.
class IOutputDataSync {
public:
    virtual bool IsDue() const = 0;
    virtual void Reset() = 0;
    /// Publications per second; 0 makes every check due.
    virtual void SetRefreshRate(double rate) = 0;
    virtual double GetRefreshRate() const = 0;
    virtual ~IOutputDataSync() = default;
};

}
