#pragma once

#include "core/Geometry.h"
#include "graphics/RGBColor.h"
#include "gui/Cursor.h"

namespace Nexel::GUI::OSX {

NativeObject* GetCurrentCursor();
void SetCursor(NativeObject* cursor);
/// Where the pointer is on the screen.
Core::C2DPoint GetCursorPosition();
/// The caller releases it.
NativeObject* GetSystemCursor(ESystemCursor kind);

enum class ESystemColor { Text = 0, TextBackground = 1, WindowBackground = 2 };

Graphics::CRGBColor GetSystemColor(ESystemColor kind);
/// Black for what can't be said in red, green and blue.
Graphics::CRGBColor ColorFromNative(NativeObject* color);
/// The caller releases it.
NativeObject* ColorToNative(const Graphics::CRGBColor& color);

}
