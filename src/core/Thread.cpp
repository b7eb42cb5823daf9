#include "core/Thread.h"

#include <sched.h>

namespace Nexel::System {

CThread::CThread(EntryFunction entry, void* argument, bool start) : m_argument(argument), m_entry(entry) {
    if (start)
        Start();
}

CThread::~CThread() = default;

int CThread::Start() {
    Handle handle;
    const int error = pthread_create(&handle, nullptr, &CThread::Run, this);
    if (!error) {
        m_handle = handle;
        m_joinable = true;
    }
    return error;
}

void* CThread::Run(void* thread) {
    CThread& self = *static_cast<CThread*>(thread);
    // The creating thread stores the same handle, but perhaps only after the entry function has asked for it.
    self.m_handle = pthread_self();
    if (self.m_entry)
        self.m_entry(self.m_argument);
    return nullptr;
}

void CThread::Kill() {
    if (m_joinable)
        pthread_cancel(m_handle);
}

bool CThread::IsCurrentThread() const {
    return IsSameThread(m_handle, pthread_self());
}

void CThread::WaitForEnd(int milliseconds) {
    if (milliseconds != -1 || IsCurrentThread() || !m_joinable.exchange(false))
        return;
    pthread_join(m_handle, nullptr);
    // The system may give the same handle to the next thread.
    m_handle = 0;
}

CThread::Handle CThread::GetHandle() const {
    return m_handle;
}

CThread::Handle CThread::GetCurrentThreadHandle() {
    return pthread_self();
}

bool CThread::IsSameThread(Handle first, Handle second) {
    return pthread_equal(first, second) != 0;
}

void CThread::JoinThread(Handle thread) {
    if (thread)
        pthread_join(thread, nullptr);
}

bool CThread::SetPriority(Handle thread, float level) {
    int policy = 0;
    sched_param parameters = {};
    if (!thread || pthread_getschedparam(thread, &policy, &parameters) != 0)
        return false;
    const int lowest = sched_get_priority_min(policy);
    const int highest = sched_get_priority_max(policy);
    parameters.sched_priority = lowest + static_cast<int>((highest - lowest) * level);
    return pthread_setschedparam(thread, policy, &parameters) == 0;
}

CCommandThread::CCommandThread(Core::ICommand* command, bool owned, bool start)
    : CThread(&CCommandThread::ExecuteCommand, this, false), m_command(command, owned) {
    if (start)
        Start();
}

int CCommandThread::ExecuteCommand(void* thread) {
    static_cast<CCommandThread*>(thread)->m_command.GetObject()->Execute();
    return 0;
}

}
