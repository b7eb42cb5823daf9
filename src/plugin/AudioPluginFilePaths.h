#pragma once

#include "core/CharString.h"
#include "plugin/IAudioPluginDataPath.h"

namespace Nexel::Audio::Plugin {

class IPackageInfo;

/// Keeps the paths, which start empty.
class CAudioPluginFilePathsBase : public virtual IAudioPluginDataPath {
public:
    const char* GetModelFilePath() const override { return m_modelFile.GetString(); }
    const char* GetSharedModelFilePath() const override { return m_sharedModelFile.GetString(); }
    const char* GetGlobalModelFilePath() const override { return m_globalModelFile.GetString(); }
    const char* GetManualFilePath() const override { return m_manualFile.GetString(); }
    const char* GetAboutFilePath() const override { return m_aboutFile.GetString(); }
    const char* GetDefaultSkinFilePath() const override { return m_defaultSkinFile.GetString(); }
    const char* GetFactoryPresetsFolder() const override { return m_factoryPresetsFolder.GetString(); }
    const char* GetFactorySkinsFolder() const override { return m_factorySkinsFolder.GetString(); }
    const char* GetLegalFolder() const override { return m_legalFolder.GetString(); }
    const char* GetGlobalSettingsFilePath() const override { return m_globalSettingsFile.GetString(); }
    const char* GetGlobalDataFolder() const override { return m_globalDataFolder.GetString(); }
    const char* GetUserDataFolder() const override { return m_userDataFolder.GetString(); }
    const char* GetUserPresetsFolder() const override { return m_userPresetsFolder.GetString(); }
    const char* GetUserSkinsFolder() const override { return m_userSkinsFolder.GetString(); }

protected:
    CAudioPluginFilePathsBase() = default;
    CAudioPluginFilePathsBase(const CAudioPluginFilePathsBase&) = delete;
    CAudioPluginFilePathsBase& operator=(const CAudioPluginFilePathsBase&) = delete;

    /// Records and creates the folder with its sub-folders for skins and presets.
    void SetUserDataFolder(const char* folder);

    Core::CCharString m_modelFile;
    Core::CCharString m_sharedModelFile;
    Core::CCharString m_globalModelFile;
    Core::CCharString m_manualFile;
    Core::CCharString m_aboutFile;
    Core::CCharString m_defaultSkinFile;
    Core::CCharString m_factorySkinsFolder;
    Core::CCharString m_factoryPresetsFolder;
    Core::CCharString m_legalFolder;
    Core::CCharString m_globalSettingsFile;
    Core::CCharString m_globalDataFolder;
    Core::CCharString m_userDataFolder;
    Core::CCharString m_userPresetsFolder;
    Core::CCharString m_userSkinsFolder;
};

/// The files of an installed plug-in: its own lie in the data folder of its module, the user's in Documents and in
/// Preferences, below a folder of the maker. The constructor creates the user's folders.
class CAudioPluginDllFilePaths : public CAudioPluginFilePathsBase {
public:
    /// Without a package, the user's folders are named after the module. With one that has no name, there are none in
    /// Documents.
    explicit CAudioPluginDllFilePaths(const IPackageInfo* package);
};

/// The files of a plug-in that is part of another program: in folders that all plug-ins of that program share.
class CAudioPluginDummyFilePaths : public CAudioPluginFilePathsBase {
public:
    /// Before it, all paths are empty. Creates the user's folders. Files are looked for under the plug-in's name, then
    /// under that of the package, which may be null.
    void Initialize(const char* pluginName, const IPackageInfo* package);
};

}
