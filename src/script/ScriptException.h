#pragma once

namespace Nexel::AngelScriptEngine {

/// Stops the script that called this function, once it returns. Does nothing when no script runs on this thread.
void ThrowInScript(const char* text);

}
