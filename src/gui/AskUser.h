#pragma once

#include <functional>

#include "core/Life.h"
#include "platform/appkit/Teardown.h"

namespace Nexel::GUI {

/// While one exists, what the skin asks the user waits: whoever restores or records a state doesn't wait for him. Main thread.
class CAskLater {
public:
    CAskLater() { ++s_count; }
    ~CAskLater() { --s_count; }
    CAskLater(const CAskLater&) = delete;

    static bool IsGoingOn() { return s_count > 0; }

private:
    const AppKit::Teardown::Hold m_hold;
    static inline int s_count = 0;
};

/// Runs `ask()`, which waits for the user: at once, or when the last CAskLater is over. What the host has changed while no skin was
/// there is over, and nobody is asked about it. `owner`: of what `ask` needs; nothing is asked when that has gone.
void AskUser(const Core::CLife& owner, std::function<void()> ask);

}
