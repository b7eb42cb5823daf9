#pragma once

namespace Nexel::AngelScriptEngine {

/// Stops the script that called this function, once it returns. Does nothing when no script runs on this thread.
void ThrowInScript(const char* text);

/// Comes before each write of a script. While a state is restored, which may refuse the write, this stops a script that repeats it
/// without end.
void CountWrite();

}
