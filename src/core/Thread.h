#pragma once

#include <pthread.h>

#include <atomic>

#include "core/ICommand.h"
#include "core/Ownership.h"

namespace Nexel::System {

/// One thread that runs a function. The object does not end its thread: the owner makes the function return, waits
/// with WaitForEnd (-1) and only then destroys the object. After that wait the thread can be started again.
class CThread {
public:
    using Handle = pthread_t;
    using EntryFunction = int (*)(void* argument);

    CThread(EntryFunction entry, void* argument, bool start);
    virtual ~CThread();
    CThread(const CThread&) = delete;
    CThread& operator=(const CThread&) = delete;

    /// 0, or the system's error code when no thread could be created.
    virtual int Start();
    /// Ends the thread by force, wherever it is. Its end still has to be waited for.
    virtual void Kill();
    virtual bool IsCurrentThread() const;
    /// -1 waits until the thread has ended; any other value returns at once.
    virtual void WaitForEnd(int milliseconds);
    /// 0 when no thread was started or its end was waited for.
    virtual Handle GetHandle() const;

    static Handle GetCurrentThreadHandle();
    static bool IsSameThread(Handle first, Handle second);
    /// For threads that no CThread waits for: a thread's end can be waited for once.
    static void JoinThread(Handle thread);
    /// `level`: 0 is the lowest and 1 the highest priority of the thread's scheduling policy.
    static bool SetPriority(Handle thread, float level);

private:
    static void* Run(void* thread);

    std::atomic<Handle> m_handle{0};
    std::atomic<bool> m_joinable{false};
    void* m_argument;
    EntryFunction m_entry;
};

/// A thread that executes one command, once.
class CCommandThread : public CThread {
public:
    CCommandThread(Core::ICommand* command, bool owned, bool start);

private:
    static int ExecuteCommand(void* thread);

    Core::TOwnership<Core::ICommand> m_command;
};

}
