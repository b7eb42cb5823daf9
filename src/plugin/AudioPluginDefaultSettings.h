#pragma once

#include <atomic>

#include "audio/MIDICCSetting.h"
#include "core/CharString.h"
#include "core/CriticalSection.h"
#include "core/DynamicCollection.h"
#include "core/EventProvider.h"
#include "core/ISerializable.h"
#include "datamodel/ParamInfo.h"
#include "plugin/IAudioPluginDefaultSettings.h"

namespace Nexel::Audio::Plugin {

class IAudioPluginDataPath;

/// The default settings with their file, "global.pref" in the user's Preferences. Skins that lie in the plug-in's data
/// folder are stored relative to it, so that they are found when the plug-in has moved.
class CAudioPluginDefaultSettings : public virtual Serialization::ISerializable, public virtual IAudioPluginDefaultSettings {
public:
    using ParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    /// The paths are not owned. They may still be empty.
    explicit CAudioPluginDefaultSettings(const IAudioPluginDataPath& dataPath);

    /// Copies the descriptions and makes factory settings for each of them. Comes before `Load`.
    void SetParameterInfos(const ParamInfos& inputs, const ParamInfos& outputs);
    /// The factory's rate; the one in force stays until `Load`.
    virtual void SetDefaultOutputRefreshRate(double rate);

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    void Load() override;
    bool Save() override;
    void SetSkinFile(const char* path) override;
    void SetInputCCSettings(const IConstSettings& settings) override;
    void SetOutputCCSettings(const IConstSettings& settings) override;
    void SetOutputRefreshRate(double rate) override;
    void SetProgramChangeChannel(int channel) override;
    [[nodiscard]] char* GetSkinFile() const override;
    void GetInputCCSettings(ISettings& settings) const override;
    void GetOutputCCSettings(ISettings& settings) const override;
    double GetOutputRefreshRate() const override;
    int GetProgramChangeChannel() const override;
    [[nodiscard]] char* GetDefaultSkinFile() const override;
    void ResetInputCCSettings(ISettings& settings) const override;
    void ResetOutputCCSettings(ISettings& settings) const override;
    double GetDefaultOutputRefreshRate() const override;
    Core::IEventProvider& GetInputCCSettingsChangeEvent() const override;
    Core::IEventProvider& GetOutputCCSettingsChangeEvent() const override;
    Core::IEventProvider& GetAuxiliaryChangeEvent() const override;
    Core::IEventProvider& GetOutputRefreshRateChangeEvent() const override;

private:
    using CSettings = CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting>;

    /// The settings of one direction, with what the factory's are made from.
    struct SDirection {
        const bool isInput;
        mutable System::CCriticalSection lock{};
        CSettings settings{};
        CoreUtilities::TDynamicCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo, ParamInfos> infos{};
        mutable System::CMTEventProvider changeEvent{};

        void SetInfos(const ParamInfos& source);
        void SetSettings(const IConstSettings& source);
        void GetSettings(ISettings& target) const;
        void ResetSettings(ISettings& target) const;
    };

    const IAudioPluginDataPath& m_dataPath;
    Core::CCharString m_pluginDataFolder;
    mutable System::CCriticalSection m_skinLock;
    Core::CCharString m_skinFile;
    SDirection m_inputs{true};
    SDirection m_outputs{false};
    std::atomic<int> m_programChangeChannel{-1};
    std::atomic<double> m_outputRefreshRate{50.0};
    std::atomic<double> m_defaultOutputRefreshRate{50.0};
    mutable System::CMTEventProvider m_auxiliaryChangeEvent;
    mutable System::CMTEventProvider m_outputRefreshRateChangeEvent;
};

}
