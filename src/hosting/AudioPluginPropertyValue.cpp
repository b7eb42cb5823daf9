#include "hosting/AudioPluginPropertyValue.h"

#include <algorithm>

#include "audio/AudioInitParams.h"
#include "audio/IFilterProductInfo.h"
#include "audio/IOConfigurationMatching.h"
#include "audio/IProcessInfo.h"
#include "core/DynamicObject.h"
#include "core/FilePath.h"
#include "core/SerializationTemplates.h"
#include "hosting/PluginTurn.h"
#include "hosting/TypedValue.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"

namespace Nexel::Audio::PluginHost {

using Core::CCharString;
using Plugin::IAudioPlugin;
using Serialization::IReadDataStream;

namespace {

bool AreEqual(const DSP::AudioProcessingContext& a, const DSP::AudioProcessingContext& b) {
    return a.sampleRate == b.sampleRate && a.maxBlockSize == b.maxBlockSize && a.inputChannels == b.inputChannels &&
           a.outputChannels == b.outputChannels && a.inputBuses == b.inputBuses && a.outputBuses == b.outputBuses;
}

/// Has its plug-in closed when the last one lets go of it.
class CPluginOwner {
public:
    explicit CPluginOwner(IAudioPlugin* plugin) : m_plugin(plugin) {}
    ~CPluginOwner() { CPluginTurn::Close(std::unique_ptr<IAudioPlugin>(m_plugin)); }
    CPluginOwner(const CPluginOwner&) = delete;
    CPluginOwner& operator=(const CPluginOwner&) = delete;

    operator IAudioPlugin*() const { return m_plugin; }

private:
    IAudioPlugin* m_plugin;
};

/// As much of its state as a plug-in gives. Some documents drop an object whose writer has failed.
class CStateWriter : public Serialization::ISerialize {
public:
    explicit CStateWriter(const IAudioPlugin& plugin) : m_plugin(plugin) {}
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        m_plugin.Serialize(stream);
        return true;
    }

private:
    const IAudioPlugin& m_plugin;
};

}

CAudioPluginPropertyValue::CAudioPluginPropertyValue() {
    m_audio.inputChannels = m_audio.outputChannels = -1;
}

CAudioPluginPropertyValue::CAudioPluginPropertyValue(const CAudioPluginPropertyValue& other)
    : m_audio(other.m_audio),
      m_plugin(other.m_plugin),
      m_ioMap(other.m_ioMap),
      m_audioConfig(other.m_audioConfig),
      m_pendingState(other.m_pendingState ? other.m_pendingState->Clone() : nullptr),
      m_name(other.m_name) {}

CCharString CAudioPluginPropertyValue::GetPluginName() const {
    IAudioPlugin* plugin = GetPlugin();
    return plugin ? CCharString(plugin->GetProductInfo().GetName()) : m_name;
}

const void* CAudioPluginPropertyValue::GetObject(const char* name) const {
    return const_cast<CAudioPluginPropertyValue*>(this)->GetObject(name);
}

void* CAudioPluginPropertyValue::GetObject(const char* name) {
    if (IsTypeName<CAudioPluginPropertyValue>(name))
        return this;
    if (IsTypeName<IAudioPluginPropertyValue>(name))
        return static_cast<IAudioPluginPropertyValue*>(this);
    if (IsTypeName<DSP::IAudioInit>(name))
        return static_cast<DSP::IAudioInit*>(this);
    if (IsTypeName<Plugin::IPreferencesConnect>(name))
        return static_cast<Plugin::IPreferencesConnect*>(this);
    if (IsTypeName<Plugin::IMetadataConnect>(name))
        return static_cast<Plugin::IMetadataConnect*>(this);
    if (IsTypeName<IAudioPlugin>(name))
        return GetPlugin();
    if (IsTypeName<DSP::CProcessorIOMap>(name))
        return m_ioMap.IsSet() ? &m_ioMap : nullptr;
    return nullptr;
}

bool CAudioPluginPropertyValue::IsEqual(const DataModel::Objects::IDynamicPropertyValue& other) const {
    const auto* value = Runtime::QueryObject<CAudioPluginPropertyValue>(other);
    const auto isEmpty = [](const CAudioPluginPropertyValue& each) { return !each.GetPlugin() && !each.m_pendingState; };
    return value && isEmpty(*this) && isEmpty(*value) && m_ioMap == value->m_ioMap && IsSamePlugin(*value);
}

void CAudioPluginPropertyValue::ConnectMetadata(Runtime::INamedObjectsFactory& directory) {
    m_audioConfig = Share<const DSP::IAudioInitConfig>(
        static_cast<DSP::IAudioInitConfig*>(directory.Create("AudioInitConfig", Runtime::TypeIdOf<DSP::IAudioInitConfig>())));
}

void CAudioPluginPropertyValue::DisconnectMetadata() {
    m_audioConfig.Set(nullptr);
}

void CAudioPluginPropertyValue::AudioInit(const DSP::AudioProcessingContext& context) {
    if (AreEqual(context, m_audio))
        return;
    m_audio = context;
    InitPluginAudio(false);
}

void CAudioPluginPropertyValue::SetIOMap(const DSP::CProcessorIOMap& map) {
    if (!map.Differs(m_ioMap))
        return;
    m_ioMap = map;
    InitPluginAudio(false);
}

void CAudioPluginPropertyValue::InitPluginAudio(bool resetState) {
    IAudioPlugin* plugin = GetPlugin();
    if (!plugin)
        return;
    Plugin::IAudioProcessor& processor = plugin->GetAudioProcessor();
    const DSP::IProcessInfo& process = processor.GetProcessInfo();

    DSP::AudioProcessingContext audio = m_audio;
    if (m_audioConfig.GetItem())
        audio = m_audioConfig.GetItem()->Get()->GetAudioInitData(process, m_audio);
    if (m_ioMap.GetInputsCount() >= 0)
        audio.inputChannels = m_ioMap.GetInputsCount();
    if (m_ioMap.GetOutputsCount() >= 0)
        audio.outputChannels = m_ioMap.GetOutputsCount();

    DSP::CAudioInitParams params;
    params.resetState = resetState;
    params.maxBlockSize = audio.maxBlockSize;
    params.variationsCount = 2;
    params.inputChannels = std::min(audio.inputChannels, process.GetInputs().GetCount());
    params.outputChannels = std::min(audio.outputChannels, process.GetOutputs().GetCount());
    params.ioConfigurationIndex = DSP::FindBestIOConfiguration(process, params.inputChannels, params.outputChannels, audio.inputBuses,
                                                               audio.outputBuses);
    processor.Initialize(audio.sampleRate, params);
}

void CAudioPluginPropertyValue::SetPlugin(std::unique_ptr<IAudioPlugin> plugin, bool samePlugin) {
    // What waits for one plug-in is nothing for another.
    if (!samePlugin) {
        m_pendingState.reset();
        m_name.Clear();
    }
    IAudioPlugin* present = samePlugin ? GetPlugin() : nullptr;
    if ((present || !plugin) && !m_pendingState)
        m_pendingState = CreateStateData();
    // An undo step that only moves the plug-in to another file doesn't bring its state again.
    if (present)
        present->Serialize(m_pendingState->GetValues());
    if (!plugin) {
        m_plugin.Set(nullptr);
        return;
    }

    m_name = plugin->GetProductInfo().GetName();
    m_plugin = Share<IAudioPlugin, CPluginOwner>(plugin.release());
    if (m_audio.sampleRate > 0.0)
        InitPluginAudio(true);
    if (const std::unique_ptr<CPluginStateData> state = std::move(m_pendingState))
        GetPlugin()->DeSerialize(state->GetValues());
}

bool CAudioPluginPropertyValue::Serialize(Serialization::IWriteDataStream& stream) const {
    stream.WriteObject("ioMap", m_ioMap);
    stream.WriteString("type", GetFormatName());
    WriteIdentity(stream);
    const IAudioPlugin* plugin = GetPlugin();
    stream.WriteBool("savedState", plugin || m_pendingState);
    if (plugin)
        stream.WriteObject(GetStateKey().GetString(), CStateWriter(*plugin));
    else if (m_pendingState)
        stream.WriteObject(GetStateKey().GetString(), *m_pendingState);
    stream.WriteString("pluginName", GetPluginName().GetString());
    return true;
}

bool CAudioPluginPropertyValue::DeSerialize(IReadDataStream& stream) {
    const bool mapChanged = ReadIOMap(stream);
    const CCharString name = GetPluginName();
    bool reloaded = false;
    bool ok = ReadIdentity(stream, reloaded);
    ok = ReadPluginState(stream) && ok;
    // Another plug-in may have the same name.
    if (!Serialization::ReadValue(stream, "pluginName", m_name))
        m_name = stream.IsIncremental() ? name : CCharString();
    // A plug-in that was just loaded has been set up with the new map.
    if (mapChanged && !reloaded && m_audio.sampleRate > 0.0)
        InitPluginAudio(false);
    return ok || stream.IsIncremental();
}

bool CAudioPluginPropertyValue::ReadIOMap(IReadDataStream& stream) {
    DSP::CProcessorIOMap map = m_ioMap;
    if (!stream.ReadObject("ioMap", map) && !stream.IsIncremental())
        map = DSP::CProcessorIOMap();
    const bool changed = map.Differs(m_ioMap);
    m_ioMap = map;
    return changed;
}

bool CAudioPluginPropertyValue::ReadPluginState(IReadDataStream& stream) {
    bool saved = stream.IsIncremental();
    const bool ok = stream.ReadBool("savedState", saved);
    Serialization::IDeSerialize* target = GetPlugin();
    if (!target)
        target = m_pendingState.get();
    if (!saved || !target)
        return ok;

    // Older documents don't name the plug-in in the key.
    CCharString key = GetStateKey();
    if (!stream.HasValue(key.GetString()))
        key = "plugin";
    // A state that lacks something, as one from before the plug-in got more parameters, is no failure: the reader would throw this
    // value away, with the plug-in and all the rest of its state.
    stream.ReadObject(key.GetString(), *target);
    return ok && stream.HasValue(key.GetString());
}

CCharString CModulePluginPropertyValue::GetPluginName() const {
    const CCharString name = CAudioPluginPropertyValue::GetPluginName();
    return name.IsEmpty() ? CCharString(System::CFilePath(GetPath()).GetFileNameWithoutExtension(), true) : name;
}

void CModulePluginPropertyValue::WritePath(Serialization::IWriteDataStream& stream) const {
    System::CFilePath file(GetPath());
    file.MakeRelative(GetPluginsFolder().GetString());
    CCharString path(file.GetPath());
    const int dot = path.ReverseFind('.');
    if (dot > path.ReverseFind('/'))
        path.Truncate(dot);
    stream.WriteString("path", path.GetString());
}

bool CModulePluginPropertyValue::ReadPath(IReadDataStream& stream, CCharString& path) const {
    path = m_path;
    CCharString stored;
    if (!Serialization::ReadValue(stream, "path", stored))
        return false;
    if (stored.IsEmpty()) {
        path.Clear();
        return true;
    }
    System::CFilePath file(stored.GetString());
    file.Normalize();
    file.MakeAbsolute(GetPluginsFolder().GetString());
    path = file.GetPath();
    path.Append(".");
    path.Append(GetPluginExtension());
    return true;
}

}
