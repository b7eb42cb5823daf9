#pragma once

#include <cstddef>
#include <vector>

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// Holds the functions that were compiled from texts, outside a module, for as long as anything uses them.
///
/// The anonymous functions in such a text belong to it, but a script may hand them to an event or keep them anywhere. The
/// library ends the process when one of them outlives the text's function, and when that outlives the module's variables.
class CScriptFunctions {
public:
    /// Takes a reference of its own.
    void Add(AngelScript::asIScriptFunction& function);
    /// True when none is left.
    bool ReleaseUnused();

private:
    std::vector<AngelScript::asIScriptFunction*> m_functions;
    std::size_t m_releaseAbove = 0;
};

}
