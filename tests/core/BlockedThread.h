#pragma once

#include <sched.h>
#include <unistd.h>

#include <atomic>
#include <fstream>
#include <string>
#include <thread>

namespace Nexel::Tests {

/// Runs a function that is about to block, on a thread of its own. Once WaitUntilBlocked returns, the thread sleeps
/// inside the function (or has ended).
class CBlockedThread {
public:
    template <class Function>
    explicit CBlockedThread(Function function)
        : m_thread([this, function] {
              m_id = gettid();
              function();
              m_ended = true;
          }) {}
    ~CBlockedThread() { m_thread.join(); }

    void WaitUntilBlocked() const {
        while (!m_ended && !IsAsleep())
            sched_yield();
    }
    bool HasEnded() const { return m_ended; }

private:
    bool IsAsleep() const {
        if (!m_id)
            return false;
        std::ifstream file("/proc/self/task/" + std::to_string(m_id) + "/stat");
        std::string stat;
        std::getline(file, stat);
        const std::size_t state = stat.rfind(") ");
        return state != std::string::npos && stat[state + 2] == 'S';
    }

    std::atomic<pid_t> m_id{0};
    std::atomic<bool> m_ended{false};
    std::thread m_thread;
};

}
