#pragma once

#include <utility>

#include "core/CharString.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/AudioPluginFilePaths.h"
#include "plugin/IStaticSettings.h"

namespace Nexel::Audio::Plugin {

/// The files and the default settings that all instances of a plug-in share.
template <class FilePaths>
class TAudioPluginConfig : public virtual IStaticSettings {
public:
    /// The arguments go to the paths.
    template <class... Arguments>
    explicit TAudioPluginConfig(Arguments&&... arguments)
        : m_filePaths(std::forward<Arguments>(arguments)...), m_defaultSettings(m_filePaths) {}

    void Initialize(const ParamInfos& inputs, const ParamInfos& outputs) override {
        if (std::exchange(m_initialized, true))
            return;
        m_defaultSettings.SetParameterInfos(inputs, outputs);
        m_defaultSettings.Load();
    }
    CAudioPluginDefaultSettings& GetDefaultSettings() override { return m_defaultSettings; }
    const IAudioPluginDataPath& GetDataPath() const override { return m_filePaths; }
    FilePaths& GetFilePaths() { return m_filePaths; }

private:
    bool m_initialized = false;
    FilePaths m_filePaths;
    CAudioPluginDefaultSettings m_defaultSettings;
};

/// The configuration of this module's own plug-in. The first call makes it; later ones ignore the package.
TAudioPluginConfig<CAudioPluginDllFilePaths>& GetAudioPluginConfig(const IPackageInfo* package);

/// Keeps the configuration of a plug-in that is one of several in a program. Holders for the same plug-in and variant
/// share one, which goes with the last of them. All holders are made and destroyed on one thread.
class CAudioPluginConfigHolder {
public:
    /// The package of the first holder counts for all.
    CAudioPluginConfigHolder(const char* pluginName, const IPackageInfo* package);
    virtual ~CAudioPluginConfigHolder();
    CAudioPluginConfigHolder(const CAudioPluginConfigHolder&) = delete;
    CAudioPluginConfigHolder& operator=(const CAudioPluginConfigHolder&) = delete;

    IStaticSettings& GetStaticSettings() const { return *m_config; }

private:
    Core::CCharString m_key;
    IStaticSettings* m_config = nullptr;
};

}
