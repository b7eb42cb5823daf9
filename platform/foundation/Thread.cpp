#include "platform/foundation/Thread.h"

#include <memory>
#include <mutex>
#include <vector>

#include "platform/foundation/NativeClass.h"
#include "platform/foundation/RunLoop.h"
#include "platform/foundation/ThreadEnd.h"

namespace Foundation {

namespace {

/// Threads whose run loops others may still know; they go with the module.
struct KeptThreads {
    std::mutex lock;
    std::vector<Ref<Thread>> threads;
};
__attribute__((init_priority(102))) KeptThreads keptThreads;

thread_local Thread* current = nullptr;
thread_local bool ended = false;
thread_local bool isMain = false;

// clang-format off
const NativeClass<Thread> threadClass("NSObject", {},
                                      {Method("currentThread", +[](Object*, Selector) -> Object* { return Thread::GetCurrent(); })});
// clang-format on

void PerformMessage(Object* self, Selector, Selector selector, Object* thread, Object* argument, bool waitUntilDone) {
    PerformOnThread(self, selector, thread, argument, waitUntilDone);
}
const bool performAdded =
    Class::Find("NSObject")->AddMethod(Selector("performSelector:onThread:withObject:waitUntilDone:"), &PerformMessage);

/// Is there before its thread asks for it, so that others can leave calls for it.
const Ref<Thread> mainThread = [] {
    isMain = true;
    return Make<Thread>();
}();

void Keep(Thread* thread) {
    std::lock_guard lock(keptThreads.lock);
    keptThreads.threads.push_back(Ref<Thread>::Adopt(thread));
}

}

Thread::Thread() : m_loop(new RunLoop) {}

Thread::~Thread() {
    delete m_loop;
}

Thread* Thread::GetCurrent() {
    if (!current) {
        current = (isMain && !ended ? Ref<Thread>(mainThread) : Make<Thread>()).Detach();
        if (ended) {
            // Only what is destroyed after the thread's end comes here.
            Keep(current);
        } else {
            static ThreadEnd ending([] {
                ended = true;
                current->End();
            });
            ending.Expect();
        }
    }
    return current;
}

Thread* Thread::GetMain() {
    return mainThread.Get();
}

void Thread::End() {
    m_loop->Close();
    if (m_loop->m_givenAway) {
        Keep(this);
    } else {
        current = nullptr;
        Release(this);
    }
}

bool PerformOnThread(Object* receiver, Selector selector, Object* thread, Object* argument, bool waitUntilDone) {
    Thread* const target = Cast<Thread>(thread);
    if (!target || !selector)
        return false;
    bool done = false;
    if (waitUntilDone && target == Thread::GetCurrent()) {
        RunLoop::Send({receiver, selector, argument, nullptr});
        return true;
    }
    return target->GetLoop().Post({receiver, selector, argument, waitUntilDone ? &done : nullptr});
}

}
