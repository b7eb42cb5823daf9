#include "script/ScriptException.h"

#include "script/AngelScript.h"

namespace Nexel::AngelScriptEngine {

void ThrowInScript(const char* text) {
    // The first one is what went wrong.
    asIScriptContext* context = asGetActiveContext();
    if (context && context->GetState() != asEXECUTION_EXCEPTION)
        context->SetException(text);
}

}
