#pragma once

#include <functional>

#include "core/Life.h"

namespace Nexel::GUI {

/// Runs `ask()`, which waits for the user. When the skin asks because a state is being restored or recorded, that comes first:
/// whoever does so doesn't wait for the user. What the host has changed while no skin was there is over, and nobody
/// is asked about it. `owner`: of what `ask` needs; nothing is asked when that has gone.
void AskUser(const Core::CLife& owner, std::function<void()> ask);

}
