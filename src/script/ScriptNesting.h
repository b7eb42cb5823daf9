#pragma once

#include <string_view>

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// Tells whether the compiler can read the text within its stack and in a reasonable time. It goes one call deeper with
/// every bracket, every `=` and `?` of an expression, and every `if` and `else` of a chain.
bool IsCompilable(const AngelScript::asIScriptEngine& engine, std::string_view text);

}
