#pragma once

#include <pthread.h>

#include <cstdint>

namespace Nexel::System {

/// What both events are made of. They must not be destroyed while somebody waits for them; a waiter that returned
/// may destroy its event at once.
class CEventBase {
public:
    CEventBase(const CEventBase&) = delete;
    CEventBase& operator=(const CEventBase&) = delete;

protected:
    explicit CEventBase(bool signalled);
    ~CEventBase();

    /// Waits for one wake-up until `deadline`, made by GetDeadline; the caller holds the mutex. Returns the error code.
    int WaitForWakeUp(const timespec* deadline);
    static timespec GetDeadline(std::int64_t nanoseconds);

    pthread_cond_t m_wakeUp;
    pthread_mutex_t m_mutex;
    bool m_signalled;
};

/// Stays signalled until Reset and meanwhile lets everybody pass.
class CEvent : public CEventBase {
public:
    explicit CEvent(bool signalled) : CEventBase(signalled) {}

    /// Waits until the event is set, but no longer than that; a negative time means without limit. A Set that is
    /// followed at once by Reset frees the waiters too. True also when the time ran out; false on errors only.
    bool Wait(int milliseconds);
    bool IsSet();
    bool Set();
    bool Reset();

private:
    unsigned m_sets = 0;
};

/// Lets one waiter pass for each signal. Signals that nobody waits for count as one.
class CWaitableEvent : public CEventBase {
public:
    explicit CWaitableEvent(bool signalled) : CEventBase(signalled) {}

    /// Waits for a signal, but no longer than that; a negative time means without limit. True also when the time ran
    /// out; false on errors only. A signal that ends a limited wait also lets the next wait pass.
    bool Wait(int milliseconds);
    bool WaitNanoseconds(std::int64_t nanoseconds);
    bool Signal();
};

}
