#pragma once

#include "core/ICommand.h"

namespace Nexel::System {

/// Runs commands again and again on the provider's thread.
class ITimerProvider {
public:
    /// First run one period from now. The provider does not own the command, which has to stay alive
    /// until StopTimer.
    virtual void StartTimer(int milliseconds, Core::ICommand* command) = 0;
    /// When this returns, the command neither runs nor will run, unless the caller is that command
    /// itself. Deletes the command when `destroy` is set, whether it had a timer or not.
    virtual void StopTimer(Core::ICommand* command, bool destroy) = 0;
    virtual ~ITimerProvider() = default;
};

}
