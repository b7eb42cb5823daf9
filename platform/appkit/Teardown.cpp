#include "platform/appkit/Teardown.h"

#include <atomic>
#include <list>
#include <mutex>
#include <utility>

#include "platform/foundation/RunLoop.h"
#include "platform/foundation/Thread.h"

namespace AppKit {

namespace {

std::atomic<int> holds{0};
std::mutex pendingLock;
std::list<std::function<void()>> pending;

}

Teardown::Hold::Hold() {
    ++holds;
}

Teardown::Hold::~Hold() {
    --holds;
}

bool Teardown::IsHeld() {
    return holds > 0;
}

void Teardown::Request(std::function<void()> work) {
    Foundation::Thread& main = *Foundation::Thread::GetMain();
    const bool isMain = Foundation::Thread::GetCurrent() == &main;
    if (isMain && !IsHeld()) {
        work();
        return;
    }
    {
        const std::lock_guard lock(pendingLock);
        pending.push_back(std::move(work));
    }
    if (!isMain)
        main.GetLoop().Wake();
}

bool Teardown::RunPending() {
    if (IsHeld())
        return false;
    bool found = false;
    std::unique_lock lock(pendingLock);
    for (; !pending.empty(); found = true) {
        std::function<void()> work = std::move(pending.front());
        pending.pop_front();
        lock.unlock();
        work();
        work = nullptr;
        lock.lock();
    }
    return found;
}

}
