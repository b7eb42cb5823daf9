#pragma once

namespace Nexel::System {

/// Opens a file, a folder or a web address as if the user had double-clicked it, and returns once that is under way. Null
/// or empty `application`: whatever the system has for it. "Finder" shows where a file lies. True when it worked.
///
/// Neither text is read by a shell. Skins bring addresses: those that a web browser wouldn't open itself are refused.
bool OpenWithApplication(const char* target, const char* application = nullptr);

/// Whether the text is an address, "http://..." or "mailto:..." for example, and not the path of a file.
bool IsAddress(const char* text);

/// Has another program do it, which gets the same arguments: tests see with it what would be opened. Null goes back to the
/// system's own.
void SetOpenProgram(const char* program);

}
