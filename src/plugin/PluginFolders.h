#pragma once

namespace Nexel::Audio::Plugin {

// Each function gives away a new text, to be released with `delete[]`; the folders have no slash at their end.

/// The folder "<name> data" that belongs to this plug-in's module: among the resources when the module is a bundle,
/// else beside it. Nothing is created.
[[nodiscard]] char* GetPluginDataPath();
/// The same for the host's program.
[[nodiscard]] char* GetHostApplicationDataPath();
/// The same for any module file.
[[nodiscard]] char* GetModuleDataPath(const char* modulePath);

// The others create what they return, one folder for the maker (none when it is null or empty) and one in it. The text
// is empty when the system has no such place for users' files.

/// The base must exist, or be missing no more than its last folder.
[[nodiscard]] char* CreateMakerFolder(const char* baseFolder, const char* maker, const char* name);

// In the user's Preferences: by name, or named after the host's program or this plug-in's module.
[[nodiscard]] char* GetUserPreferencesFolder(const char* maker, const char* name);
[[nodiscard]] char* GetHostUserPreferencesFolder(const char* maker);
[[nodiscard]] char* GetPluginUserPreferencesFolder(const char* maker);

// In the user's Documents.
[[nodiscard]] char* GetUserDocumentsFolder(const char* maker, const char* name);
[[nodiscard]] char* GetHostUserDocumentsFolder(const char* maker);
[[nodiscard]] char* GetPluginUserDocumentsFolder(const char* maker);

// In the Preferences that all users share.
[[nodiscard]] char* GetSharedPreferencesFolder(const char* maker, const char* name);
[[nodiscard]] char* GetHostSharedPreferencesFolder(const char* maker);
[[nodiscard]] char* GetPluginSharedPreferencesFolder(const char* maker);

}
