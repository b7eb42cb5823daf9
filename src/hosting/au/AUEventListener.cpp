#include "hosting/au/AUEventListener.h"

#include <utility>
#include <vector>

#include "core/Command.h"
#include "core/CriticalSection.h"
#include "gui/osx/ThreadInvoker.h"
#include "gui/osx/TimerProvider.h"
#include "platform/foundation/Thread.h"

namespace Nexel::Audio::AUHost {

struct CAUEventListener::SCallback {
    System::CCriticalSection lock; ///< held during a call
    std::function<void()> deliver; ///< under the lock; empty when the listener has gone
};

/// One for all listeners, since a timer can only be stopped on its own thread. It runs while there are any.
class CAUEventListener::CTimer {
public:
    void Add(const std::shared_ptr<SCallback>& callback) {
        {
            const Core::CAutoLock lock(m_lock);
            m_callbacks.push_back(callback);
        }
        m_invoker.InvokeAsync(&m_start, false);
    }

private:
    void Start() {
        if (std::exchange(m_isRunning, true))
            return;
        m_timers.SetRunLoop(&Foundation::RunLoop::GetCurrent());
        m_timers.StartTimer(kInterval, &m_tick);
    }

    void Tick() {
        const std::vector<std::weak_ptr<SCallback>> callbacks = GetCallbacks();
        if (callbacks.empty()) {
            m_isRunning = false;
            m_timers.StopTimer(&m_tick, false);
        }
        for (const auto& known : callbacks)
            if (const std::shared_ptr<SCallback> callback = known.lock()) {
                const Core::CAutoLock lock(callback->lock);
                if (callback->deliver)
                    callback->deliver();
            }
    }

    std::vector<std::weak_ptr<SCallback>> GetCallbacks() {
        const Core::CAutoLock lock(m_lock);
        std::erase_if(m_callbacks, [](const auto& callback) { return callback.expired(); });
        return m_callbacks;
    }

    System::CCriticalSection m_lock;
    std::vector<std::weak_ptr<SCallback>> m_callbacks; ///< under m_lock
    bool m_isRunning = false;
    Core::TCommand<CTimer> m_start{this, &CTimer::Start};
    Core::TCommand<CTimer> m_tick{this, &CTimer::Tick};
    GUI::COSXThreadInvoker m_invoker{Foundation::Thread::GetMain()};
    GUI::COSXTimerProvider m_timers;
};

CAUEventListener::CAUEventListener(std::function<void()> deliver) : m_callback(std::make_shared<SCallback>()) {
    static CTimer timer;
    m_callback->deliver = std::move(deliver);
    timer.Add(m_callback);
}

CAUEventListener::~CAUEventListener() {
    const Core::CAutoLock lock(m_callback->lock);
    m_callback->deliver = nullptr;
}

}
