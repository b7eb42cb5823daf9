#pragma once

#include <cstdint>

namespace Nexel::System {

/// A stopwatch. Before its first Start it shows 0.
class CPreciseCPUWatch {
public:
    void Start();
    /// Keeps showing the time from Start to now.
    void Stop();
    /// Stops and shows 0.
    void Reset();

    bool IsRunning() const { return m_running; }
    /// Nanoseconds.
    std::uint64_t GetElapsedTicks() const;
    /// Milliseconds.
    double GetElapsedTime() const;

private:
    std::uint64_t m_start = 0;
    std::uint64_t m_stop = 0;
    bool m_running = false;
};

}
