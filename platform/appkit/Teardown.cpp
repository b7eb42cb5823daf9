#include "platform/appkit/Teardown.h"

#include <list>
#include <utility>

namespace AppKit {

namespace {

thread_local int holds = 0;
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
    if (IsHeld())
        pending.push_back(std::move(work));
    else
        work();
}

bool Teardown::RunPending() {
    if (IsHeld() || pending.empty())
        return false;
    while (!pending.empty()) {
        const std::function<void()> work = std::move(pending.front());
        pending.pop_front();
        work();
    }
    return true;
}

}
