#include "core/TimerWithThreadSynchronization.h"

#include <boost/unordered_map.hpp>

#include "core/CriticalSection.h"

namespace Nexel::System {

namespace {

constexpr int kMostSkippedTicks = 16;

}

/// What the underlying provider runs in place of the user's command.
class CTimerWithThreadSynchronization::CThreadSyncCommandAdapter : public Core::ICommand {
public:
    CThreadSyncCommandAdapter(Core::ICommand* command, IThreadInvoker* target, std::weak_ptr<CAdapters> adapters)
        : m_command(command), m_target(target), m_adapters(std::move(adapters)) {}

    void Execute() override;

    void SetProcessed() {
        Core::CAutoLock hold(m_lock);
        m_processed = true;
    }

private:
    Core::ICommand* m_command;
    IThreadInvoker* m_target;
    std::weak_ptr<CAdapters> m_adapters;
    /// Guards what both threads change.
    CCriticalSection m_lock;
    bool m_processed = true;
    int m_skipped = 0;
};

/// The timers by the user's command; belongs to the target thread.
class CTimerWithThreadSynchronization::CAdapters {
public:
    ~CAdapters() {
        for (const auto& [command, adapter] : byCommand)
            delete adapter;
    }

    boost::unordered_map<Core::ICommand*, CThreadSyncCommandAdapter*> byCommand;
};

class CTimerWithThreadSynchronization::CPostedTick : public Core::ICommand {
public:
    CPostedTick(Core::ICommand* command, std::weak_ptr<CAdapters> adapters) : m_command(command), m_adapters(std::move(adapters)) {}

    void Execute() override {
        const std::shared_ptr<CAdapters> adapters = m_adapters.lock();
        if (!adapters)
            return;
        const auto found = adapters->byCommand.find(m_command);
        if (found == adapters->byCommand.end())
            return;
        found->second->SetProcessed();
        m_command->Execute();
    }

private:
    Core::ICommand* m_command;
    std::weak_ptr<CAdapters> m_adapters;
};

void CTimerWithThreadSynchronization::CThreadSyncCommandAdapter::Execute() {
    {
        Core::CAutoLock hold(m_lock);
        if (!m_processed && m_skipped < kMostSkippedTicks) {
            ++m_skipped;
            return;
        }
        m_processed = false;
        m_skipped = 0;
    }
    m_target->InvokeAsync(new CPostedTick(m_command, m_adapters), true);
}

CTimerWithThreadSynchronization::CTimerWithThreadSynchronization(ITimerProvider* underlying, IThreadInvoker* target)
    : m_underlying(underlying), m_target(target), m_adapters(std::make_shared<CAdapters>()) {}

CTimerWithThreadSynchronization::~CTimerWithThreadSynchronization() = default;

void CTimerWithThreadSynchronization::StartTimer(int milliseconds, Core::ICommand* command) {
    if (!command)
        return;
    CThreadSyncCommandAdapter*& adapter = m_adapters->byCommand[command];
    if (!adapter)
        adapter = new CThreadSyncCommandAdapter(command, m_target, m_adapters);
    m_underlying->StartTimer(milliseconds, adapter);
}

void CTimerWithThreadSynchronization::StopTimer(Core::ICommand* command, bool destroy) {
    const auto found = m_adapters->byCommand.find(command);
    if (found != m_adapters->byCommand.end()) {
        CThreadSyncCommandAdapter* adapter = found->second;
        m_adapters->byCommand.erase(found);
        m_underlying->StopTimer(adapter, true);
    }
    if (destroy)
        delete command;
}

}
