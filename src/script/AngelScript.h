#pragma once

// The script library, for the sources that call it. Its add-ons are included after this header.

#define AS_USE_NAMESPACE
#include <angelscript.h>

static_assert(ANGELSCRIPT_VERSION == 23501, "The scripts need AngelScript 2.35.1: see cmake/ScriptLibrary.cmake.");

namespace Nexel::AngelScriptEngine {
using namespace AngelScript;
}

namespace Nexel::AppEngineAngelScript {
using namespace AngelScript;
}
