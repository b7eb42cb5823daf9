#pragma once

#include "core/ICommand.h"

namespace Nexel::System {

/// Runs commands on the thread that it stands for. An owned command is deleted after its run.
class IThreadInvoker {
public:
    /// Runs the command and returns when that is done; at once when the caller is on that thread already.
    virtual void Invoke(Core::ICommand* command, bool owned) = 0;
    /// Leaves the command to be run later, in the order of the calls, and returns at once.
    virtual void InvokeAsync(Core::ICommand* command, bool owned) = 0;
    /// Whether the caller is on the invoker's thread.
    virtual bool IsInvokerThread() = 0;
    virtual ~IThreadInvoker() = default;
};

}
