#pragma once

#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/vst3/VST3Object.h"

namespace Nexel::Audio::VST3Host {

constexpr const char* GetDefaultVST3PluginsFolder() {
    return "/Library/Audio/Plug-Ins/VST3";
}
constexpr const char* GetVST3PluginExtension() {
    return "vst3";
}

class CVST3PluginPropertyValue : public PluginHost::CModulePluginPropertyValue {
public:
    static constexpr const char* kTypeName = "CVST3PluginPropertyValue";
    static constexpr const char* kTypeId = "{F3E2022D-A285-4F68-9D9A-9BD01C3C1479}";

    /// False when there is no plug-in afterwards.
    bool LoadPlugin(const char* path, const FUID& classID);

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override { return new CVST3PluginPropertyValue(*this); }
    const char* GetTypeId() const override { return kTypeId; }
    bool IsSamePlugin(const CAudioPluginPropertyValue& other) const override;

protected:
    Core::CCharString GetPluginsFolder() const override { return GetDefaultVST3PluginsFolder(); }
    const char* GetPluginExtension() const override { return GetVST3PluginExtension(); }
    const char* GetFormatName() const override { return "vst3"; }
    Core::CCharString GetStateKey() const override;
    std::unique_ptr<PluginHost::CPluginStateData> CreateStateData() const override;
    void WriteIdentity(Serialization::IWriteDataStream& stream) const override;
    bool ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) override;

private:
    FUID m_classID;
};

/// 32 hexadecimal digits, in capitals.
Core::CCharString GetClassIDText(const FUID& classID);
/// False, and the ID stays, for anything else.
bool ReadClassIDText(const char* text, FUID& classID);

}
