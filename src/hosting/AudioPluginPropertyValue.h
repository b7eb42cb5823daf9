#pragma once

#include <memory>

#include "audio/ProcessorIOMap.h"
#include "core/RefCountItem.h"
#include "hosting/IAudioPluginPropertyValue.h"
#include "hosting/PluginStateData.h"

namespace Nexel::Audio::PluginHost {

/// Wraps an object that the copies of a value share; null gives no item.
template <class T, class Storage = Core::OwnedPtr<T>>
Core::RefCountItemPtr<T*> Share(T* object) {
    Core::RefCountItemPtr<T*> shared;
    if (object) {
        auto* item = new Core::MTRefCountItem<T*, Storage>(object);
        shared.Set(item);
        item->Release();
    }
    return shared;
}

/// What hosted plug-ins of all formats have in common. A plug-in that can't be loaded leaves its name, its identity and its last known
/// state here, so that nothing is lost when the document is saved again.
class CAudioPluginPropertyValue : public virtual IAudioPluginPropertyValue {
public:
    static constexpr const char* kTypeName = "CAudioPluginPropertyValue";
    static constexpr const char* kTypeId = "{5E522DDD-C426-466f-ACBD-6CBAA35C2FE6}";

    CAudioPluginPropertyValue& operator=(const CAudioPluginPropertyValue&) = delete;

    Core::CCharString GetPluginName() const override;
    Core::IRefCountItem<Plugin::IAudioPlugin*>* GetPluginItem() const override { return m_plugin.GetItem(); }
    DSP::CProcessorIOMap& GetIOMap() override { return m_ioMap; }
    const DSP::CProcessorIOMap& GetIOMap() const override { return m_ioMap; }
    void SetIOMap(const DSP::CProcessorIOMap& map) override;

    /// Whether the other one names the same plug-in, loaded or not.
    virtual bool IsSamePlugin(const CAudioPluginPropertyValue& other) const = 0;
    /// Where it was looked for, as messages say it.
    virtual Core::CCharString GetPluginLocation() const { return GetPluginName(); }

    void ConnectMetadata(Runtime::INamedObjectsFactory& directory) override;
    void DisconnectMetadata() override;
    void ConnectPreferences(Runtime::INamedObjectsFactory&) override {}
    void DisconnectPreferences() override {}
    void AudioInit(const DSP::AudioProcessingContext& context) override;

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    /// Only empty values are equal. A copy that is assigned may have given the shared plug-in another state, which is a change.
    bool IsEqual(const DataModel::Objects::IDynamicPropertyValue& other) const override;

    /// Always true: a plug-in that doesn't give its state away must not keep a session from being saved.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

protected:
    CAudioPluginPropertyValue();
    CAudioPluginPropertyValue(const CAudioPluginPropertyValue& other);

    Plugin::IAudioPlugin* GetPlugin() const { return m_plugin.GetItem() ? m_plugin.GetItem()->Get() : nullptr; }
    void SetPluginName(const char* name) { m_name = name; }

    /// Puts a plug-in that was just loaded, or null when that failed, in the place of the present one. The same plug-in takes over the
    /// state of the present one, or the one that waited for it.
    void SetPlugin(std::unique_ptr<Plugin::IAudioPlugin> plugin, bool samePlugin);

    // What the formats differ in.

    /// The "type" in documents.
    virtual const char* GetFormatName() const = 0;
    virtual Core::CCharString GetStateKey() const = 0;
    virtual std::unique_ptr<CPluginStateData> CreateStateData() const = 0;
    virtual void WriteIdentity(Serialization::IWriteDataStream& stream) const = 0;
    /// Loads the plug-in that the document names, unless it is the present one. False when the document lacks something.
    virtual bool ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) = 0;

private:
    void InitPluginAudio(bool resetState);
    bool ReadIOMap(Serialization::IReadDataStream& stream);
    bool ReadPluginState(Serialization::IReadDataStream& stream);

    DSP::AudioProcessingContext m_audio;
    Core::RefCountItemPtr<Plugin::IAudioPlugin*> m_plugin;
    DSP::CProcessorIOMap m_ioMap;
    Core::RefCountItemPtr<const DSP::IAudioInitConfig*> m_audioConfig;
    std::unique_ptr<CPluginStateData> m_pendingState;
    Core::CCharString m_name;
};

/// For formats whose plug-ins are found by the path of their bundle. Documents name it within the format's folder and without its
/// extension, so that they can be opened on another machine.
class CModulePluginPropertyValue : public CAudioPluginPropertyValue {
public:
    const char* GetPath() const { return m_path.GetString(); }
    Core::CCharString GetPluginName() const override;
    Core::CCharString GetPluginLocation() const override { return m_path; }

protected:
    virtual Core::CCharString GetPluginsFolder() const = 0;
    virtual const char* GetPluginExtension() const = 0;

    void SetPath(const char* path) { m_path = path; }
    void WritePath(Serialization::IWriteDataStream& stream) const;
    /// False, and the present path, when the document has none.
    bool ReadPath(Serialization::IReadDataStream& stream, Core::CCharString& path) const;

private:
    Core::CCharString m_path;
};

}
