#include "plugin/PluginFolders.h"

#include <memory>

#include "core/CodeModule.h"
#include "core/FilePath.h"
#include "core/StringFunctions.h"
#include "core/SystemFolders.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;
using System::CCodeModule;
using System::CFilePath;

namespace {

bool IsLastElement(const CFilePath& path, const char* name) {
    const CCharString last(path.GetFileName(), true);
    return last == name;
}

CCharString GetModuleName(const char* modulePath) {
    return CCharString(CFilePath(modulePath).GetFileNameWithoutExtension(), true);
}

CCharString GetHostName() {
    return GetModuleName(CCodeModule::GetMainExecutable().GetPath());
}
CCharString GetPluginName() {
    return GetModuleName(CCodeModule::GetModuleOf().GetPath());
}

char* CreateMakerFolderIn(char* (*getBaseFolder)(), const char* maker, const char* name) {
    const std::unique_ptr<char[]> base(getBaseFolder());
    return CreateMakerFolder(base.get(), maker, name);
}

}

char* GetModuleDataPath(const char* modulePath) {
    const CFilePath module(modulePath);
    CFilePath folder(CCharString(module.GetFolder(), true).GetString());
    CFilePath parent(module);
    parent.SetToParent();
    if (IsLastElement(parent, "MacOS")) {
        parent.SetToParent();
        if (IsLastElement(parent, "Contents")) {
            folder = parent;
            folder.Append("Resources");
        }
    }

    CCharString name = GetModuleName(modulePath);
    name.Append(" data");
    folder.Append(name.GetString());
    return folder.Detach();
}

char* GetPluginDataPath() {
    return GetModuleDataPath(CCodeModule::GetModuleOf().GetPath());
}
char* GetHostApplicationDataPath() {
    return GetModuleDataPath(CCodeModule::GetMainExecutable().GetPath());
}

char* CreateMakerFolder(const char* baseFolder, const char* maker, const char* name) {
    CFilePath path(baseFolder);
    // Without a place of the user's, files must not end up wherever the host happens to be.
    if (!*path.GetPath())
        return CCharString().Duplicate();
    CFilePath::CreateFolder(path.GetPath());
    if (maker && *maker) {
        path.Append(maker);
        CFilePath::CreateFolder(path.GetPath());
    }
    path.Append(name);
    CFilePath::CreateFolder(path.GetPath());
    return path.Detach();
}

char* GetUserPreferencesFolder(const char* maker, const char* name) {
    return CreateMakerFolderIn(System::GetUserPreferencesPath, maker, name);
}
char* GetHostUserPreferencesFolder(const char* maker) {
    return GetUserPreferencesFolder(maker, GetHostName().GetString());
}
char* GetPluginUserPreferencesFolder(const char* maker) {
    return GetUserPreferencesFolder(maker, GetPluginName().GetString());
}

char* GetUserDocumentsFolder(const char* maker, const char* name) {
    return CreateMakerFolderIn(System::GetUserDocumentsPath, maker, name);
}
char* GetHostUserDocumentsFolder(const char* maker) {
    return GetUserDocumentsFolder(maker, GetHostName().GetString());
}
char* GetPluginUserDocumentsFolder(const char* maker) {
    return GetUserDocumentsFolder(maker, GetPluginName().GetString());
}

char* GetSharedPreferencesFolder(const char* maker, const char* name) {
    return CreateMakerFolderIn(System::GetSharedPreferencesPath, maker, name);
}
char* GetHostSharedPreferencesFolder(const char* maker) {
    return GetSharedPreferencesFolder(maker, GetHostName().GetString());
}
char* GetPluginSharedPreferencesFolder(const char* maker) {
    return GetSharedPreferencesFolder(maker, GetPluginName().GetString());
}

}
