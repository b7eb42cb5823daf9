#include "core/SystemFolders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <optional>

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

char* GetUserPreferencesPath() { return GetHomeSubFolder("Library/Preferences"); }

char* GetUserDocumentsPath() { return GetHomeSubFolder("Documents"); }

char* GetSharedPreferencesPath() { return GetSharedSubFolder("Library/Application Support/Preferences"); }

char* GetProgramFilesPath() { return GetSharedSubFolder("Applications"); }

void SetHomeFolder(const char* path) {
    if (path)
        GetHomeSetting() = CCharString(path);
    else
        GetHomeSetting().reset();
}

}
