#pragma once

#include "core/CriticalSection.h"
#include "datamodel/ICaptureObject.h"
#include "hosting/AudioPluginPropertyValue.h"

namespace Nexel::Audio::VSTHost {

constexpr const char* GetDefaultVSTPluginsFolder() {
    return "/usr/lib/vst";
}
constexpr const char* GetVSTPluginExtension() {
    return "vst";
}

class CVSTPluginAdapter;

class CVSTPluginPropertyValue : public PluginHost::CModulePluginPropertyValue {
public:
    static constexpr const char* kTypeName = "CVSTPluginPropertyValue";
    static constexpr const char* kTypeId = "{37B3E375-2258-4189-8507-350088B68F4C}";

    CVSTPluginPropertyValue() = default;
    CVSTPluginPropertyValue(const CVSTPluginPropertyValue& other);

    /// False when there is no plug-in afterwards. The ID counts for shells only.
    bool LoadPlugin(const char* path, std::int32_t uniqueID);
    /// Looks for the same plug-in in another place; nothing changes when it isn't there.
    bool ReloadPlugin(const char* path);
    /// Where the user keeps the plug-ins.
    Core::CCharString GetPluginsFolder() const override;

    void ConnectPreferences(Runtime::INamedObjectsFactory& directory) override;
    void DisconnectPreferences() override { m_folderPreference.Set(nullptr); }

    using CModulePluginPropertyValue::GetObject;
    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override { return new CVSTPluginPropertyValue(*this); }
    const char* GetTypeId() const override { return kTypeId; }
    bool IsSamePlugin(const CAudioPluginPropertyValue& other) const override;

protected:
    const char* GetPluginExtension() const override { return GetVSTPluginExtension(); }
    const char* GetFormatName() const override { return "vst"; }
    Core::CCharString GetStateKey() const override;
    std::unique_ptr<PluginHost::CPluginStateData> CreateStateData() const override;
    void WriteIdentity(Serialization::IWriteDataStream& stream) const override;
    bool ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) override;

private:
    void Take(std::unique_ptr<CVSTPluginAdapter> plugin, const char* path, std::int32_t uniqueID);

    std::int32_t m_uniqueID = 0;
    Core::RefCountItemPtr<const DataModel::IConstCaptureString*> m_folderPreference;
    /// Held while the preference is read.
    mutable System::CCriticalSection m_lock;
};

}
