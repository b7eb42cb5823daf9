#pragma once

#include "core/CriticalSection.h"

namespace Nexel::Audio::Plugin {

/// Orders the calls of a processor that asks for it, and costs nothing for all others. No other lock is taken inside.
class CProcessingLock : public virtual Core::ILock {
public:
    explicit CProcessingLock(bool serialized) : m_serialized(serialized) {}

    void Lock() override {
        if (m_serialized)
            m_lock.Lock();
    }
    void Unlock() override {
        if (m_serialized)
            m_lock.Unlock();
    }
    bool IsSerialized() const { return m_serialized; }

private:
    const bool m_serialized;
    System::CCriticalSection m_lock;
};

}
