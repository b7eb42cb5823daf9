#pragma once

#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace Foundation {

class RunLoop;

/// A thread as others know it, NSThread: the same object for the same thread each time. It is the thread's own: retain it where it
/// may be used after the thread's end.
class Thread final : public Object {
public:
    static constexpr const char* kClassName = "NSThread";

    /// Also by the class message `currentThread`.
    static Thread* GetCurrent();

    /// The one that loaded this module. For any thread.
    static Thread* GetMain();

    Thread();
    ~Thread();

    RunLoop& GetLoop() const { return *m_loop; }

private:
    /// Called by the thread itself, as the last it does.
    void End();

    RunLoop* m_loop;
};

/// Has the thread's run loop send a message with one object as its argument, or with none when the selector has no colon.
///
/// Waiting on the own thread runs it at once. Otherwise it is queued behind what was queued before, wakes the loop, and runs in any
/// mode; receiver and argument are retained until then. Any thread may ask. False when the thread has ended, also while waiting for
/// it: then nothing was sent.
///
/// The message `performSelector:onThread:withObject:waitUntilDone:` does the same.
bool PerformOnThread(Object* receiver, Selector selector, Object* thread, Object* argument, bool waitUntilDone);

}
