#pragma once

#include <functional>
#include <utility>

#include "core/ICommand.h"

namespace Nexel::Core {

/// A command that calls a function object, for work that is posted or kept for later:
///
///     invoker.InvokeAsync(new CFunctionCommand([this] { Refresh(); }), true);
class CFunctionCommand : public ICommand {
public:
    explicit CFunctionCommand(std::function<void()> function) : m_function(std::move(function)) {}
    void Execute() override { m_function(); }

private:
    std::function<void()> m_function;
};

}
