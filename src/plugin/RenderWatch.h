#pragma once

#include <atomic>

#include "core/LockableBool.h"

namespace Nexel::Audio::Plugin {

/// Decides who publishes an instance's outputs: the blocks, as long as they come, else its worker. Holding it keeps the other
/// side away.
class CRenderWatch {
public:
    static constexpr int kTickMilliseconds = 50;
    static constexpr int kPatienceMilliseconds = 1500;

    /// Around each block, and around whatever else uses the processor. Waits for the worker when that is publishing.
    void Begin() {
        m_active = true;
        m_renderSeen.Lock();
        m_renderSeen.value = true;
    }
    void End() {
        m_renderSeen.Unlock();
        m_active = true;
    }

    /// For the worker, at every tick. True when no block has come for long: the worker then publishes and calls `Release`.
    bool TryTakeOver() {
        if (m_active.exchange(false)) {
            m_idleTicks = 0;
            return false;
        }
        if (!m_renderSeen.TryLock())
            return false;
        if (m_renderSeen.value && ++m_idleTicks * kTickMilliseconds >= kPatienceMilliseconds)
            m_renderSeen.value = false;
        if (!m_renderSeen.value)
            return true;
        m_renderSeen.Unlock();
        return false;
    }
    void Release() { m_renderSeen.Unlock(); }

private:
    std::atomic<bool> m_active{false};
    /// Also the lock between the two sides.
    System::CLockableBool m_renderSeen{true};
    int m_idleTicks = 0;
};

}
