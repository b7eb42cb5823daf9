#pragma once

#include <functional>
#include <utility>

#include "core/ICommand.h"

namespace Nexel::Tests {

/// A command for tests: runs whatever it was made with. `CLambdaCommand add([&] { ++count; });`
class CLambdaCommand : public Core::ICommand {
public:
    explicit CLambdaCommand(std::function<void()> function) : m_function(std::move(function)) {}

    void Execute() override { m_function(); }

private:
    std::function<void()> m_function;
};

}
