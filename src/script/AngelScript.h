#pragma once

// The script library, for the sources that call it. Its add-ons are included after this header.

#define AS_USE_NAMESPACE
#include <angelscript.h>

namespace Nexel::AngelScriptEngine {
using namespace AngelScript;
}

namespace Nexel::AppEngineAngelScript {
using namespace AngelScript;
}
