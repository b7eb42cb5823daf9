#pragma once

#include <pthread.h>

#include "core/ILock.h"

namespace Nexel::System {

/// The one mutex of the system. The thread that holds it may lock it again and must unlock it as
/// often. A waiting thread lends its priority to the holder, so that work of low priority that is
/// caught holding it cannot keep the audio thread waiting for long.
class CCriticalSection : public virtual Core::ILock {
public:
    CCriticalSection();
    ~CCriticalSection() override;
    CCriticalSection(const CCriticalSection&) = delete;
    CCriticalSection& operator=(const CCriticalSection&) = delete;

    void Lock() override;
    void Unlock() override;

    /// Takes the lock when that needs no waiting; false when another thread holds it.
    virtual bool TryLock();

private:
    pthread_mutex_t m_mutex;
};

}

namespace Nexel::Core {

/// Holds a lock for a scope.
class CAutoLock {
public:
    explicit CAutoLock(ILock& lock) : m_lock(lock) { m_lock.Lock(); }
    ~CAutoLock() { m_lock.Unlock(); }
    CAutoLock(const CAutoLock&) = delete;
    CAutoLock& operator=(const CAutoLock&) = delete;

private:
    ILock& m_lock;
};

}
