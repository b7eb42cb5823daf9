#include "script/ScriptException.h"

#include "script/AngelScript.h"

namespace Nexel::AngelScriptEngine {

void ThrowInScript(const char* text) {
    if (asIScriptContext* context = asGetActiveContext()) context->SetException(text);
}

}
