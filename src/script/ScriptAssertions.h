#pragma once

#include <functional>

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// Debian's build of the library checks itself, and its compiler fails these checks on some ordinary mistakes, such as a variable
/// after `case`. Within `compile`, that does not end the process: the call is left at once and the answer is false.
///
/// So `compile` must do nothing but call the compiler. After a failure the engine works on, but must never be released.
bool SurviveAssertions(AngelScript::asIScriptEngine& engine, const std::function<void()>& compile);

}
