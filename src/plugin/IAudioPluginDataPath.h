#pragma once

namespace Nexel::Audio::Plugin {

/// Where a plug-in's files lie. All paths are absolute, never null, and stay as they are for the object's life, so any
/// thread may read them. Folders end with a slash. An empty path means that there is no such file or folder; any other
/// one may not exist either.
class IAudioPluginDataPath {
public:
    virtual const char* GetModelFilePath() const = 0;
    virtual const char* GetSharedModelFilePath() const = 0;
    virtual const char* GetGlobalModelFilePath() const = 0;
    virtual const char* GetManualFilePath() const = 0;
    virtual const char* GetAboutFilePath() const = 0;
    virtual const char* GetDefaultSkinFilePath() const = 0;
    virtual const char* GetFactoryPresetsFolder() const = 0;
    virtual const char* GetFactorySkinsFolder() const = 0;
    virtual const char* GetLegalFolder() const = 0;

    // What belongs to the user.
    virtual const char* GetGlobalSettingsFilePath() const = 0;
    virtual const char* GetGlobalDataFolder() const = 0;
    virtual const char* GetUserDataFolder() const = 0;
    virtual const char* GetUserPresetsFolder() const = 0;
    virtual const char* GetUserSkinsFolder() const = 0;

    virtual ~IAudioPluginDataPath() = default;
};

}
