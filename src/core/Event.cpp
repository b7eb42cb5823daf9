#include "core/Event.h"

#include <cerrno>
#include <ctime>

namespace Nexel::System {

namespace {

constexpr std::int64_t kNanosecondsPerMillisecond = 1'000'000;
constexpr std::int64_t kNanosecondsPerSecond = 1'000'000'000;

class CMutexHold {
public:
    explicit CMutexHold(pthread_mutex_t& mutex) : m_mutex(mutex) { pthread_mutex_lock(&m_mutex); }
    ~CMutexHold() { pthread_mutex_unlock(&m_mutex); }

private:
    pthread_mutex_t& m_mutex;
};

}

CEventBase::CEventBase(bool signalled) : m_signalled(signalled) {
    // Not the wall clock: somebody may set that back while a wait runs.
    pthread_condattr_t attributes;
    pthread_condattr_init(&attributes);
    pthread_condattr_setclock(&attributes, CLOCK_MONOTONIC);
    pthread_cond_init(&m_wakeUp, &attributes);
    pthread_condattr_destroy(&attributes);
    pthread_mutex_init(&m_mutex, nullptr);
}

CEventBase::~CEventBase() {
    pthread_cond_destroy(&m_wakeUp);
    pthread_mutex_destroy(&m_mutex);
}

int CEventBase::WaitForWakeUp(const timespec* deadline) {
    return deadline ? pthread_cond_timedwait(&m_wakeUp, &m_mutex, deadline) : pthread_cond_wait(&m_wakeUp, &m_mutex);
}

timespec CEventBase::GetDeadline(std::int64_t nanoseconds) {
    timespec deadline;
    clock_gettime(CLOCK_MONOTONIC, &deadline);
    deadline.tv_sec += nanoseconds / kNanosecondsPerSecond;
    deadline.tv_nsec += nanoseconds % kNanosecondsPerSecond;
    if (deadline.tv_nsec >= kNanosecondsPerSecond) {
        deadline.tv_nsec -= kNanosecondsPerSecond;
        ++deadline.tv_sec;
    }
    return deadline;
}

// Both events wake their waiters while they hold the mutex, because a waiter may destroy the event at once.

bool CEvent::Wait(int milliseconds) {
    const bool limited = milliseconds >= 0;
    const timespec deadline = limited ? GetDeadline(milliseconds * kNanosecondsPerMillisecond) : timespec();
    CMutexHold hold(m_mutex);
    const unsigned sets = m_sets;
    while (!m_signalled && m_sets == sets) {
        const int error = WaitForWakeUp(limited ? &deadline : nullptr);
        if (error)
            return error == ETIMEDOUT;
    }
    return true;
}

bool CEvent::IsSet() {
    CMutexHold hold(m_mutex);
    return m_signalled;
}

bool CEvent::Set() {
    CMutexHold hold(m_mutex);
    m_signalled = true;
    ++m_sets;
    return pthread_cond_broadcast(&m_wakeUp) == 0;
}

bool CEvent::Reset() {
    CMutexHold hold(m_mutex);
    m_signalled = false;
    return true;
}

bool CWaitableEvent::Wait(int milliseconds) {
    return WaitNanoseconds(milliseconds * kNanosecondsPerMillisecond);
}

bool CWaitableEvent::WaitNanoseconds(std::int64_t nanoseconds) {
    const bool limited = nanoseconds >= 0;
    const timespec deadline = limited ? GetDeadline(nanoseconds) : timespec();
    CMutexHold hold(m_mutex);
    if (m_signalled) {
        m_signalled = false;
        return true;
    }
    while (!m_signalled) {
        const int error = WaitForWakeUp(limited ? &deadline : nullptr);
        if (error)
            return error == ETIMEDOUT;
    }
    if (!limited)
        m_signalled = false;
    return true;
}

bool CWaitableEvent::Signal() {
    CMutexHold hold(m_mutex);
    m_signalled = true;
    return pthread_cond_signal(&m_wakeUp) == 0;
}

}
