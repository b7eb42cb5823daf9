#pragma once

#include <atomic>
#include <chrono>
#include <exception>
#include <functional>
#include <semaphore>
#include <thread>

namespace Host {

/// A thread for the sound. Between two blocks it can give the main thread a turn and wait for its end, so that the result doesn't
/// depend on which of the two is faster.
class SoundThread {
public:
    /// `play` runs on the new thread.
    explicit SoundThread(std::function<void(SoundThread&)> play);

    /// Stops it, and waits for its end.
    ~SoundThread();

    /// For the sound's thread, which has to ask `ShouldStop` before each block.
    void GiveTurn();
    bool ShouldStop() const { return m_shouldStop; }

    /// For the main thread: waits a moment for a turn, and calls `work` if it gets one. False when the sound has ended; what it
    /// threw is thrown here.
    bool TakeTurn(const std::function<void()>& work);

private:
    std::counting_semaphore<> m_mainTurn{0};
    std::counting_semaphore<> m_soundTurn{0};
    std::atomic<bool> m_shouldStop{false};
    bool m_isFinished = false; ///< passes with the main thread's turn, as the failure
    std::exception_ptr m_failure;
    std::thread m_thread;
};

}
