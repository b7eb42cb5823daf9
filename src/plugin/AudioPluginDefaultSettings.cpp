#include "plugin/AudioPluginDefaultSettings.h"

#include <algorithm>
#include <vector>

#include "core/FilePath.h"
#include "core/SerializationTemplates.h"
#include "core/XmlDataObject.h"
#include "plugin/CopyMIDICCSettings.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/PluginFolders.h"

namespace Nexel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;
using System::CFilePath;

namespace {

constexpr std::int32_t kVersion = 4;
constexpr int kControllers = 128;
constexpr int kChannels = 16;

}

void CAudioPluginDefaultSettings::SDirection::SetInfos(const ParamInfos& source) {
    CAutoLock hold(lock);
    infos.SetSize(source.GetCount(), true);
    settings.SetSize(source.GetCount(), true);
    // Old documents say nothing about automation, which inputs then follow.
    const CMIDICCSetting prototype(isInput);
    for (int i = 0; i < source.GetCount(); ++i) {
        infos.GetItem(i) = DataModel::Objects::CParamInfo(source.Get(i));
        settings.GetItem(i) = prototype;
    }
    ResetSettings(settings);
}

void CAudioPluginDefaultSettings::SDirection::SetSettings(const IConstSettings& source) {
    {
        CAutoLock hold(lock);
        CopyMIDICCSettings(source, settings);
    }
    changeEvent.Notify();
}

void CAudioPluginDefaultSettings::SDirection::GetSettings(ISettings& target) const {
    CSettings copy;
    {
        CAutoLock hold(lock);
        copy.GetStorage() = settings.GetStorage();
    }
    // Listeners of the caller's settings must not run under the lock.
    CopyMIDICCSettings(copy, target);
}

void CAudioPluginDefaultSettings::SDirection::ResetSettings(ISettings& target) const {
    struct SRange {
        double min;
        double max;
    };
    std::vector<SRange> ranges;
    {
        CAutoLock hold(lock);
        for (int i = 0; i < std::min(infos.GetCount(), target.GetCount()); ++i)
            ranges.push_back({infos.Get(i).GetMin(), infos.Get(i).GetMax()});
    }

    // The controllers of one channel are enough for most plug-ins; inputs then listen to any channel. Outputs leave out
    // controller 0, which selects banks.
    const int count = static_cast<int>(ranges.size());
    const bool anyChannel = isInput && count <= kControllers;
    for (int i = 0; i < count; ++i) {
        const int number = isInput ? i : i + 1;
        IMIDICCSetting& setting = target.Get(i);
        setting.SetChannel(anyChannel ? 0 : number / kControllers % kChannels + 1);
        setting.SetNumber(number % kControllers);
        setting.SetMIDIEnabled(false);
        setting.SetAutomationEnabled(isInput);
        setting.SetMin(ranges[i].min);
        setting.SetMax(ranges[i].max);
    }
}

CAudioPluginDefaultSettings::CAudioPluginDefaultSettings(const IAudioPluginDataPath& dataPath)
    : m_dataPath(dataPath), m_pluginDataFolder(GetPluginDataPath(), true), m_skinFile(dataPath.GetDefaultSkinFilePath()) {}

void CAudioPluginDefaultSettings::SetParameterInfos(const ParamInfos& inputs, const ParamInfos& outputs) {
    m_inputs.SetInfos(inputs);
    m_outputs.SetInfos(outputs);
}

void CAudioPluginDefaultSettings::SetDefaultOutputRefreshRate(double rate) {
    m_defaultOutputRefreshRate = rate;
}

bool CAudioPluginDefaultSettings::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("version", kVersion);
    CFilePath skin;
    skin.Attach(GetSkinFile());
    skin.MakeRelative(m_pluginDataFolder.GetString());
    ok &= stream.WriteString("skinFile", skin.GetPath());

    const auto writeSettings = [&](const char* key, const SDirection& direction) {
        CAutoLock hold(direction.lock);
        ok &= stream.WriteObject(key, Serialization::TVectorSerializer(direction.settings.GetStorage(), "item"));
    };
    writeSettings("inputCCSettings", m_inputs);
    writeSettings("outputCCSettings", m_outputs);
    ok &= stream.WriteDouble("outputRefreshRate", m_outputRefreshRate);
    ok &= stream.WriteInt("programChangeChannel", m_programChangeChannel);
    return ok;
}

bool CAudioPluginDefaultSettings::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0;
    bool ok = stream.ReadInt("version", version);

    char* skinText = nullptr;
    if (stream.ReadString("skinFile", skinText)) {
        CFilePath skin;
        skin.Attach(skinText);
        skin.MakeAbsolute(m_pluginDataFolder.GetString());
        SetSkinFile(skin.GetPath());
    } else {
        ok = false;
    }

    const auto readSettings = [&](const char* key, SDirection& direction) {
        CAutoLock hold(direction.lock);
        Serialization::TVectorDeSerializer reader(direction.settings.GetStorage(), "item");
        ok &= stream.ReadObject(key, reader);
    };
    readSettings("inputCCSettings", m_inputs);
    readSettings("outputCCSettings", m_outputs);

    double rate = m_defaultOutputRefreshRate;
    if (version >= 3)
        ok &= stream.ReadDouble("outputRefreshRate", rate);
    m_outputRefreshRate = rate == rate ? rate : m_defaultOutputRefreshRate.load();

    std::int32_t channel = -1;
    if (version >= 4)
        ok &= stream.ReadInt("programChangeChannel", channel);
    m_programChangeChannel = channel;
    return ok;
}

void CAudioPluginDefaultSettings::Load() {
    const char* path = m_dataPath.GetGlobalSettingsFilePath();
    if (!*path)
        return;
    SetSkinFile(m_dataPath.GetDefaultSkinFilePath());
    for (SDirection* direction : {&m_inputs, &m_outputs}) {
        CAutoLock hold(direction->lock);
        direction->ResetSettings(direction->settings);
    }
    m_outputRefreshRate = m_defaultOutputRefreshRate.load();

    Serialization::CXmlDataObject document("Root", Serialization::kXmlAttributes);
    if (document.LoadFile(path))
        DeSerialize(document);
}

bool CAudioPluginDefaultSettings::Save() {
    const char* path = m_dataPath.GetGlobalSettingsFilePath();
    Serialization::CXmlDataObject document("GlobalSettings", Serialization::kXmlAttributes);
    return *path && Serialize(document) && document.SaveFile(path);
}

void CAudioPluginDefaultSettings::SetSkinFile(const char* path) {
    CAutoLock hold(m_skinLock);
    m_skinFile = path;
}

char* CAudioPluginDefaultSettings::GetSkinFile() const {
    CAutoLock hold(m_skinLock);
    return m_skinFile.Duplicate();
}

char* CAudioPluginDefaultSettings::GetDefaultSkinFile() const {
    return CCharString(m_dataPath.GetDefaultSkinFilePath()).Duplicate();
}

void CAudioPluginDefaultSettings::SetOutputRefreshRate(double rate) {
    const double held = m_outputRefreshRate;
    if (!(rate < held) && !(rate > held))
        return;
    m_outputRefreshRate = rate;
    m_outputRefreshRateChangeEvent.Notify();
}

void CAudioPluginDefaultSettings::SetInputCCSettings(const IConstSettings& settings) {
    m_inputs.SetSettings(settings);
}
void CAudioPluginDefaultSettings::SetOutputCCSettings(const IConstSettings& settings) {
    m_outputs.SetSettings(settings);
}
void CAudioPluginDefaultSettings::SetProgramChangeChannel(int channel) {
    m_programChangeChannel = channel;
}
void CAudioPluginDefaultSettings::GetInputCCSettings(ISettings& settings) const {
    m_inputs.GetSettings(settings);
}
void CAudioPluginDefaultSettings::GetOutputCCSettings(ISettings& settings) const {
    m_outputs.GetSettings(settings);
}
double CAudioPluginDefaultSettings::GetOutputRefreshRate() const {
    return m_outputRefreshRate;
}
int CAudioPluginDefaultSettings::GetProgramChangeChannel() const {
    return m_programChangeChannel;
}
void CAudioPluginDefaultSettings::ResetInputCCSettings(ISettings& settings) const {
    m_inputs.ResetSettings(settings);
}
void CAudioPluginDefaultSettings::ResetOutputCCSettings(ISettings& settings) const {
    m_outputs.ResetSettings(settings);
}
double CAudioPluginDefaultSettings::GetDefaultOutputRefreshRate() const {
    return m_defaultOutputRefreshRate;
}
Core::IEventProvider& CAudioPluginDefaultSettings::GetInputCCSettingsChangeEvent() const {
    return m_inputs.changeEvent;
}
Core::IEventProvider& CAudioPluginDefaultSettings::GetOutputCCSettingsChangeEvent() const {
    return m_outputs.changeEvent;
}
Core::IEventProvider& CAudioPluginDefaultSettings::GetAuxiliaryChangeEvent() const {
    return m_auxiliaryChangeEvent;
}
Core::IEventProvider& CAudioPluginDefaultSettings::GetOutputRefreshRateChangeEvent() const {
    return m_outputRefreshRateChangeEvent;
}

}
