#include "core/ThreadInvokerSerializer.h"

#include <utility>

namespace Nexel::System {

CThreadInvokerSerializer::CThreadInvokerSerializer(IThreadInvoker* inner, ITimerProvider* timers, int refreshMilliseconds)
    : m_timers(timers), m_inner(inner), m_refreshTime(refreshMilliseconds) {}

CThreadInvokerSerializer::~CThreadInvokerSerializer() {
    Clear();
}

void CThreadInvokerSerializer::Invoke(Core::ICommand* command, bool owned) {
    m_inner->Invoke(command, owned);
}

void CThreadInvokerSerializer::InvokeAsync(Core::ICommand* command, bool owned) {
    Core::CAutoLock hold(m_queueLock);
    m_queue.emplace_back(command, owned);
}

bool CThreadInvokerSerializer::IsInvokerThread() {
    return m_inner && m_inner->IsInvokerThread();
}

void CThreadInvokerSerializer::Activate() {
    if (m_active.exchange(true))
        return;
    m_timers->StartTimer(m_refreshTime, this);
}

void CThreadInvokerSerializer::Deactivate() {
    if (m_active.exchange(false))
        m_timers->StopTimer(this, false);
}

void CThreadInvokerSerializer::Clear() {
    Core::CAutoLock holdTick(m_tickLock);
    // Deleted after the queue is free again: a command's end may post another one.
    std::deque<Core::TOwnership<Core::ICommand>> dropped;
    Core::CAutoLock holdQueue(m_queueLock);
    dropped.swap(m_queue);
}

void CThreadInvokerSerializer::SetRefreshTime(int milliseconds) {
    if (milliseconds == m_refreshTime)
        return;
    m_refreshTime = milliseconds;
    if (m_active) {
        m_timers->StopTimer(this, false);
        m_timers->StartTimer(m_refreshTime, this);
    }
}

void CThreadInvokerSerializer::Execute() {
    Core::CAutoLock holdTick(m_tickLock);
    RunPosted();
}

void CThreadInvokerSerializer::RunPosted() {
    while (m_active) {
        Core::TOwnership<Core::ICommand> next;
        {
            Core::CAutoLock hold(m_queueLock);
            if (m_queue.empty())
                return;
            next = std::move(m_queue.front());
            m_queue.pop_front();
        }
        next.GetObject()->Execute();
    }
}

}
