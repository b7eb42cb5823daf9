#pragma once

#include "hosting/au/AUComponents.h"
#include "hosting/AudioPluginPropertyValue.h"

namespace Nexel::Audio::AUHost {

class CAUPluginPropertyValue : public PluginHost::CAudioPluginPropertyValue {
public:
    static constexpr const char* kTypeName = "CAUPluginPropertyValue";
    static constexpr const char* kTypeId = "{79935EFF-4C1D-46F0-8D57-A07A821A3345}";

    /// False when there is no plug-in afterwards; the name then stands for it.
    bool LoadPlugin(const AUPluginID& id, const char* name);

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override { return new CAUPluginPropertyValue(*this); }
    const char* GetTypeId() const override { return kTypeId; }
    bool IsSamePlugin(const CAudioPluginPropertyValue& other) const override;

protected:
    const char* GetFormatName() const override { return "au"; }
    Core::CCharString GetStateKey() const override;
    std::unique_ptr<PluginHost::CPluginStateData> CreateStateData() const override;
    void WriteIdentity(Serialization::IWriteDataStream& stream) const override;
    bool ReadIdentity(Serialization::IReadDataStream& stream, bool& reloaded) override;

private:
    AUPluginID m_id{};
};

}
