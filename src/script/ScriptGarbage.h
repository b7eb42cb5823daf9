#pragma once

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// The objects that the collector watches, dead or alive.
unsigned CountCollectable(const AngelScript::asIScriptEngine& engine);

/// A full cycle of the collector, in a time that is in proportion to that count. The engine must have arrays and `ref`.
void CollectAllGarbage(AngelScript::asIScriptEngine& engine);

}
