#pragma once

namespace Nexel::System {

// The folders that the system keeps for its users and programs. Functions that return a path give away a new text,
// to be released with `delete[]`; null when the system has no such folder.

/// For settings of the user. It exists when this returns.
[[nodiscard]] char* GetUserPreferencesPath();
/// For documents of the user. It exists when this returns.
[[nodiscard]] char* GetUserDocumentsPath();
/// For settings that all users of the machine share. It may not exist, and may not be writable.
[[nodiscard]] char* GetSharedPreferencesPath();

/// For programs. It may not exist.
[[nodiscard]] char* GetProgramFilesPath();

/// For files that are soon deleted again.
[[nodiscard]] char* GetTemporaryFolder();
/// A new empty file there, which only this user can read; its name begins with the prefix. Null when that fails.
[[nodiscard]] char* GetTemporaryFilePath(const char* prefix);

/// Puts another folder in the place of the user's home, and of the machine's root for what users share: tests keep
/// their hands off real settings with it. Null goes back to the system's own, the empty text means that there is none.
/// Call it while no other thread asks for a folder.
void SetHomeFolder(const char* path);

}
