#include "core/SystemFolders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>
#include <string>

#include "core/FilePath.h"

namespace Nexel::System {

using Core::CCharString;

namespace {

std::optional<CCharString>& GetHomeSetting() {
    static std::optional<CCharString> home;
    return home;
}

CCharString GetHomeFolder() {
    if (GetHomeSetting())
        return *GetHomeSetting();
    const char* home = std::getenv("HOME");
    if (home && *home == '/')
        return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : nullptr;
}

/// The folder within the user's home, which is created when missing; null when there is none.
char* GetHomeSubFolder(const char* name) {
    CFilePath path(GetHomeFolder().GetString());
    if (!path.IsAbsolute())
        return nullptr;
    path.Append(name);
    return CFilePath::CreateFolderRecursive(path.GetPath()) ? path.Detach() : nullptr;
}

/// The folder that all users share; null when there is none.
char* GetSharedSubFolder(const char* name) {
    const CCharString root = GetHomeSetting() ? *GetHomeSetting() : CCharString("/");
    if (root.IsEmpty())
        return nullptr;
    CFilePath path(root.GetString());
    path.Append(name);
    return path.Detach();
}

}

char* GetUserPreferencesPath() {
    return GetHomeSubFolder("Library/Preferences");
}

char* GetUserDocumentsPath() {
    return GetHomeSubFolder("Documents");
}

char* GetSharedPreferencesPath() {
    return GetSharedSubFolder("Library/Application Support/Preferences");
}

char* GetProgramFilesPath() {
    return GetSharedSubFolder("Applications");
}

char* GetTemporaryFolder() {
    const char* folder = std::getenv("TMPDIR");
    return CCharString(folder && *folder == '/' ? folder : "/tmp").Detach();
}

char* GetTemporaryFilePath(const char* prefix) {
    CFilePath path;
    path.Attach(GetTemporaryFolder());
    path.Append((std::string(prefix ? prefix : "") + "XXXXXX").c_str());
    char* name = path.Detach();
    // Made at once, so that nobody else can put something in its place.
    const int file = mkstemp(name);
    if (file < 0) {
        delete[] name;
        return nullptr;
    }
    close(file);
    return name;
}

void SetHomeFolder(const char* path) {
    if (path)
        GetHomeSetting() = CCharString(path);
    else
        GetHomeSetting().reset();
}

}
