#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <vector>

#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace Foundation {

class RunLoop;

/// What a loop is run for. Timers fire in the modes that they were added to; calls from other threads come in all of them.
enum ERunMode : unsigned {
    kDefaultMode = 1,
    kModalPanelMode = 2,    ///< a modal window is open
    kEventTrackingMode = 4, ///< a menu or control follows the mouse
    kAllModes = 7,
};

/// Calls a function at some time, NSTimer. It does so from the moment it is added to a run loop, on that loop's thread.
///
/// The loop keeps a reference, so a timer may be removed and released in its own callback; afterwards it is silent and can be added
/// again. It doesn't fire while its own callback still runs. Ticks that come late are not made up for.
class Timer final : public Object {
public:
    static constexpr const char* kClassName = "NSTimer";
    using Callback = void (*)(Timer& timer, void* info);

    /// `fireTime` as of `GetTime`. With an interval of 0 it fires once.
    static Ref<Timer> Create(double fireTime, double interval, Callback callback, void* info);

    double GetFireTime() const { return m_fireTime; }

private:
    friend class RunLoop;
    double m_fireTime = 0;
    double m_interval = 0;
    Callback m_callback = nullptr;
    void* m_info = nullptr;
    RunLoop* m_loop = nullptr;
    unsigned m_modes = 0;
    bool m_firing = false;
};

/// Runs what is due on one thread: timers, and calls from other threads. Everything but `Wake` belongs to that thread.
class RunLoop {
public:
    /// The calling thread's. It stays in memory when the thread is gone, and then does nothing.
    static RunLoop& GetCurrent();

    /// A timer can be in one loop at a time.
    void AddTimer(Timer& timer, unsigned modes);
    /// From the modes that are given; the last one lets go of it.
    void RemoveTimer(Timer& timer, unsigned modes = kAllModes);

    /// Runs everything that is due. When nothing was, waits up to that many seconds for something and runs it.
    /// Tells whether anything ran. May be called from within a callback.
    bool RunPass(ERunMode mode, double wait = 0);

    /// Ends the wait of the loop's thread; if it isn't waiting, the next one. Any thread.
    void Wake();
    /// A file descriptor that ends waits while it can be read from; -1 for none.
    void SetDescriptor(int descriptor) { m_descriptor = descriptor; }

private:
    friend class Thread;
    friend bool PerformOnThread(Object* receiver, Selector selector, Object* thread, Object* argument, bool waitUntilDone);
    RunLoop() = default;
    ~RunLoop();

    struct Call {
        Ref<> object;
        Selector selector;
        Ref<> argument;
        bool* done;
    };

    static void Send(const Call& call);
    /// Waits until the call has run when it has a `done`. False when the thread has ended.
    bool Post(Call call);
    bool RunCalls();
    bool RunTimers(ERunMode mode);
    double GetNextFireTime(ERunMode mode) const;
    void Wait(double seconds);
    void Close();

    std::vector<Ref<Timer>> m_timers;
    int m_descriptor = -1;
    bool m_givenAway = false; ///< somebody may still know this loop when its thread is gone

    std::mutex m_lock;
    int m_wakeDescriptor = -1;          ///< under m_lock; made by the first wait
    bool m_woken = false;               ///< under m_lock
    std::condition_variable m_finished; ///< a call that somebody waits for has run
    std::deque<Call> m_calls;           ///< under m_lock
    bool m_closed = false;              ///< under m_lock
};

}
