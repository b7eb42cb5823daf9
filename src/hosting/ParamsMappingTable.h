#pragma once

#include "core/Array.h"
#include "core/IDynamicPropertyValue.h"

namespace Nexel::Audio::PluginHost {

/// Which parameter of which hosted plug-in drives each of our own controls: entry i belongs to control i, and controls behind the last
/// entry have none. It is the value of a custom property, shared by all loaders of a skin: change a copy and set that.
class CParamsMappingTable : public virtual DataModel::Objects::IDynamicPropertyValue {
public:
    static constexpr const char* kTypeName = "CParamsMappingTable";
    static constexpr const char* kTypeId = "{D0A22DA4-83B1-4dd4-A037-7509D066EE26}";

    struct PluginParamIndex : public virtual Serialization::ISerializable {
        PluginParamIndex() = default;
        PluginParamIndex(int pluginPropIndex, int paramIndex) : pluginPropIndex(pluginPropIndex), paramIndex(paramIndex) {}

        void Reset() { pluginPropIndex = paramIndex = -1; }
        bool IsUnassigned() const { return pluginPropIndex < 0 || paramIndex < 0; }
        bool operator==(const PluginParamIndex& other) const {
            return pluginPropIndex == other.pluginPropIndex && paramIndex == other.paramIndex;
        }

        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(Serialization::IReadDataStream& stream) override;

        /// The number of the property that holds the plug-in.
        int pluginPropIndex = -1;
        int paramIndex = -1;
    };

    explicit CParamsMappingTable(int count = 0) { m_entries.Resize(count); }

    Core::Array<PluginParamIndex>& GetEntries() { return m_entries; }
    const Core::Array<PluginParamIndex>& GetEntries() const { return m_entries; }

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override { return new CParamsMappingTable(*this); }
    bool IsEqual(const IDynamicPropertyValue& other) const override;
    const char* GetTypeId() const override { return kTypeId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    Core::Array<PluginParamIndex> m_entries;
};

}
