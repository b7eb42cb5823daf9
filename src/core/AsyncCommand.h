#pragma once

#include "core/Command.h"
#include "core/IThreadInvoker.h"

namespace Nexel::System {

/// Calls a member function on another thread: executing it posts the call to the invoker.
/// Must outlive every call that it has posted.
template <class T>
class TAsyncCommand : public Core::ICommand {
public:
    TAsyncCommand(T* object, void (T::*method)(), IThreadInvoker* invoker) : m_command(object, method), m_invoker(invoker) {}

    void Execute() override { m_invoker->InvokeAsync(&m_command, false); }

private:
    Core::TCommand<T> m_command;
    IThreadInvoker* m_invoker;
};

}
