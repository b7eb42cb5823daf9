#pragma once

#include "script/Forward.h"

namespace Nexel::AngelScriptEngine {

/// Gives scripts the drawing of OpenGL 1.1: its types, its constants, and the functions whose parameters are numbers, in the
/// engine's current namespace. `glLightfv`, `glLightiv`, `glMaterialfv` and `glMaterialiv` take arrays.
///
/// Scripts draw into the context that is current on their thread.
void RegisterScriptOpenGL(AngelScript::asIScriptEngine& engine);

}
