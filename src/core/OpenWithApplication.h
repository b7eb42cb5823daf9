#pragma once

#include <string>

namespace Nexel::System {

/// Opens a file, a folder or an address as if the user had double-clicked it, and doesn't wait for the program that does so. False
/// when that can't be started. Null or empty `application`: whatever the desktop has for it. "Finder" shows the folder in which a
/// file lies. Any other is the name or path of a program, which gets the target as its argument.
///
/// Either text may stand in double quotes. Neither is read by a shell.
bool OpenWithApplication(const char* target, const char* application = nullptr);

/// Whether the text is an address, "http://..." or "mailto:..." for example, and not the path of a file.
bool IsAddress(const char* text);

/// Without its double quotes, when it begins with one. Null is empty.
std::string Unquote(const char* text);

/// Has another program started instead, with the application, if any, and the target as its arguments: tests see with it what would
/// be opened. Null goes back to the desktop's own.
void SetOpenProgram(const char* program);

}
