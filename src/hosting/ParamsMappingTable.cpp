#include "hosting/ParamsMappingTable.h"

#include <algorithm>

#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "hosting/TypedValue.h"

namespace Nexel::Audio::PluginHost {

using DataModel::Objects::IDynamicPropertyValue;

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CParamsMappingTable, IDynamicPropertyValue>::Register();

}

bool CParamsMappingTable::PluginParamIndex::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool pluginWritten = stream.WriteInt("pluginPropIndex", pluginPropIndex);
    return stream.WriteInt("paramIndex", paramIndex) && pluginWritten;
}

bool CParamsMappingTable::PluginParamIndex::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool pluginRead = stream.ReadInt("pluginPropIndex", pluginPropIndex);
    const bool paramRead = stream.ReadInt("paramIndex", paramIndex);
    return (pluginRead && paramRead) || stream.IsIncremental();
}

const void* CParamsMappingTable::GetObject(const char* name) const {
    return IsTypeName<CParamsMappingTable>(name) ? this : nullptr;
}

void* CParamsMappingTable::GetObject(const char* name) {
    return IsTypeName<CParamsMappingTable>(name) ? this : nullptr;
}

bool CParamsMappingTable::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* table = Runtime::QueryObject<CParamsMappingTable>(other);
    return table && std::equal(m_entries.begin(), m_entries.end(), table->m_entries.begin(), table->m_entries.end());
}

bool CParamsMappingTable::Serialize(Serialization::IWriteDataStream& stream) const {
    return stream.WriteObject("map", Serialization::TVectorSerializer(m_entries, "m"));
}

bool CParamsMappingTable::DeSerialize(Serialization::IReadDataStream& stream) {
    Serialization::TDynamicVectorDeSerializer reader(m_entries, "m");
    return stream.ReadObject("map", reader) || stream.IsIncremental();
}

}
