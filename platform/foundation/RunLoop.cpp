#include "platform/foundation/RunLoop.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Thread.h"

namespace Foundation {

namespace {

const NativeClass<Timer> timerClass("NSObject", {});

constexpr double kNever = std::numeric_limits<double>::infinity();
/// How long, in real seconds, other threads are waited for while the time is manual.
constexpr double kPatience = 10;

}

Ref<Timer> Timer::Create(double fireTime, double interval, Callback callback, void* info) {
    Ref<Timer> result = Make<Timer>();
    result->m_fireTime = fireTime;
    result->m_interval = std::max(interval, 0.0);
    result->m_callback = callback;
    result->m_info = info;
    return result;
}

RunLoop::~RunLoop() {
    if (m_wakeDescriptor >= 0)
        close(m_wakeDescriptor);
}

RunLoop& RunLoop::GetCurrent() {
    RunLoop& loop = Thread::GetCurrent()->GetLoop();
    loop.m_givenAway = true;
    return loop;
}

void RunLoop::AddTimer(Timer& timer, unsigned modes) {
    if (timer.m_loop && timer.m_loop != this)
        timer.m_loop->RemoveTimer(timer);
    if (!timer.m_loop && modes) {
        timer.m_loop = this;
        m_timers.push_back(&timer);
    }
    timer.m_modes |= modes;
}

void RunLoop::RemoveTimer(Timer& timer, unsigned modes) {
    if (timer.m_loop != this)
        return;
    timer.m_modes &= ~modes;
    if (timer.m_modes)
        return;
    timer.m_loop = nullptr;
    std::erase_if(m_timers, [&](const Ref<Timer>& each) { return each.Get() == &timer; });
}

bool RunLoop::RunPass(ERunMode mode, double wait) {
    const auto runDue = [&] {
        const bool calls = RunCalls();
        return RunTimers(mode) || calls;
    };
    if (runDue())
        return true;
    if (!(wait > 0))
        return false;
    const double untilTimer = GetNextFireTime(mode) - GetTime();
    if (IsTimeManual() && untilTimer <= wait)
        AdvanceTime(untilTimer);
    else
        Wait(std::min({wait, untilTimer, IsTimeManual() ? kPatience : wait}));
    return runDue();
}

void RunLoop::Send(const Call& call) {
    if (std::strchr(call.selector.GetText(), ':'))
        Foundation::Send(call.object.Get(), call.selector, call.argument.Get());
    else
        Foundation::Send(call.object.Get(), call.selector);
}

/// Those that were there at the beginning: a call that queues itself again must not keep the loop here.
bool RunLoop::RunCalls() {
    std::unique_lock lock(m_lock);
    const std::size_t count = m_calls.size();
    std::size_t ran = 0;
    for (; ran < count && !m_calls.empty(); ++ran) {
        Call call = std::move(m_calls.front());
        m_calls.pop_front();
        lock.unlock();
        {
            AutoreleasePool pool;
            Send(call);
            call.object = nullptr;
            call.argument = nullptr;
        }
        lock.lock();
        if (call.done) {
            *call.done = true;
            m_finished.notify_all();
        }
    }
    return ran > 0;
}

bool RunLoop::RunTimers(ERunMode mode) {
    const double now = GetTime();
    std::vector<Ref<Timer>> due;
    for (const Ref<Timer>& timer : m_timers)
        if ((timer->m_modes & mode) && !timer->m_firing && timer->m_fireTime <= now)
            due.push_back(timer);
    std::stable_sort(due.begin(), due.end(), [](const auto& a, const auto& b) { return a->m_fireTime < b->m_fireTime; });

    bool ran = false;
    for (const Ref<Timer>& timer : due) {
        // An earlier one, or a loop within it, may have stopped or fired this one.
        if (timer->m_loop != this || !(timer->m_modes & mode) || timer->m_firing || timer->m_fireTime > now)
            continue;
        if (timer->m_interval > 0)
            timer->m_fireTime += timer->m_interval * (std::floor((now - timer->m_fireTime) / timer->m_interval) + 1);
        else
            RemoveTimer(*timer);
        AutoreleasePool pool;
        timer->m_firing = true;
        if (timer->m_callback)
            timer->m_callback(*timer, timer->m_info);
        timer->m_firing = false;
        ran = true;
    }
    return ran;
}

double RunLoop::GetNextFireTime(ERunMode mode) const {
    double next = kNever;
    for (const Ref<Timer>& timer : m_timers)
        if ((timer->m_modes & mode) && !timer->m_firing)
            next = std::min(next, timer->m_fireTime);
    return next;
}

void RunLoop::Wait(double seconds) {
    int wakeDescriptor;
    {
        std::lock_guard lock(m_lock);
        if (std::exchange(m_woken, false) || !m_calls.empty())
            return;
        if (m_wakeDescriptor < 0)
            m_wakeDescriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
        wakeDescriptor = m_wakeDescriptor;
    }
    pollfd descriptors[] = {{wakeDescriptor, POLLIN, 0}, {m_descriptor, POLLIN, 0}};
    // Rounded up, or the loop would turn idly for the last part of a millisecond.
    poll(descriptors, 2, static_cast<int>(std::clamp(std::ceil(seconds * 1000), 0.0, 1e9)));

    std::lock_guard lock(m_lock);
    m_woken = false;
    eventfd_t ignored;
    eventfd_read(wakeDescriptor, &ignored);
}

void RunLoop::Wake() {
    std::lock_guard lock(m_lock);
    m_woken = true;
    if (m_wakeDescriptor >= 0)
        eventfd_write(m_wakeDescriptor, 1);
}

bool RunLoop::Post(Call call) {
    bool* const done = call.done;
    {
        std::lock_guard lock(m_lock);
        if (m_closed)
            return false;
        m_calls.push_back(std::move(call));
    }
    Wake();
    if (!done)
        return true;
    std::unique_lock lock(m_lock);
    m_finished.wait(lock, [&] { return *done || m_closed; });
    return *done;
}

void RunLoop::Close() {
    std::deque<Call> dropped;
    std::lock_guard lock(m_lock);
    m_closed = true;
    dropped.swap(m_calls);
    m_finished.notify_all();
}

}
