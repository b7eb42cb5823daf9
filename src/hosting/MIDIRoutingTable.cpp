#include "hosting/MIDIRoutingTable.h"

#include <algorithm>
#include <tuple>

#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "hosting/TypedValue.h"

namespace Nexel::Audio::PluginHost {

using DataModel::Objects::IDynamicPropertyValue;
using MIDIConnection = CMIDIRoutingTable::MIDIConnection;

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CMIDIRoutingTable, IDynamicPropertyValue>::Register();

constexpr struct {
    const char* name;
    int MIDIConnection::*value;
} kFields[] = {
    {"sourceType", &MIDIConnection::sourceType},
    {"sourceIndex", &MIDIConnection::sourceIndex},
    {"destinationType", &MIDIConnection::destinationType},
    {"destinationIndex", &MIDIConnection::destinationIndex},
    {"channel", &MIDIConnection::channel},
};

}

std::strong_ordering MIDIConnection::operator<=>(const MIDIConnection& other) const {
    for (const auto& field : kFields)
        if (const auto order = this->*field.value <=> other.*field.value; order != 0)
            return order;
    return std::strong_ordering::equal;
}

bool MIDIConnection::Matches(const MIDIConnection& pattern) const {
    return std::all_of(std::begin(kFields), std::end(kFields), [&](const auto& field) {
        const int any = field.value == &MIDIConnection::channel ? 0 : -1;
        return pattern.*field.value == any || pattern.*field.value == this->*field.value;
    });
}

bool MIDIConnection::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = true;
    for (const auto& field : kFields)
        ok = stream.WriteInt(field.name, this->*field.value) && ok;
    return ok;
}

bool MIDIConnection::DeSerialize(Serialization::IReadDataStream& stream) {
    bool ok = true;
    for (const auto& field : kFields)
        ok = stream.ReadInt(field.name, this->*field.value) && ok;
    return ok || stream.IsIncremental();
}

bool CMIDIRoutingTable::Connect(const MIDIConnection& connection) {
    if (std::any_of(std::begin(kFields), std::end(kFields), [&](const auto& field) { return connection.*field.value < 0; }))
        return false;
    if (std::find(m_connections.begin(), m_connections.end(), connection) != m_connections.end())
        return false;

    MIDIConnection replaced = connection;
    replaced.channel = 0;
    if (connection.channel == 0)
        Disconnect(replaced);
    else
        std::erase(m_connections, replaced);
    m_connections.insert(std::upper_bound(m_connections.begin(), m_connections.end(), connection), connection);
    return true;
}

bool CMIDIRoutingTable::Disconnect(const MIDIConnection& pattern) {
    return std::erase_if(m_connections, [&](const MIDIConnection& connection) { return connection.Matches(pattern); }) > 0;
}

const void* CMIDIRoutingTable::GetObject(const char* name) const {
    return IsTypeName<CMIDIRoutingTable>(name) ? this : nullptr;
}

void* CMIDIRoutingTable::GetObject(const char* name) {
    return IsTypeName<CMIDIRoutingTable>(name) ? this : nullptr;
}

bool CMIDIRoutingTable::IsEqual(const IDynamicPropertyValue& other) const {
    const auto* table = Runtime::QueryObject<CMIDIRoutingTable>(other);
    return table && m_connections == table->m_connections;
}

bool CMIDIRoutingTable::Serialize(Serialization::IWriteDataStream& stream) const {
    return stream.WriteObject("connections", Serialization::TStdContainerSerializer(m_connections, "c"));
}

bool CMIDIRoutingTable::DeSerialize(Serialization::IReadDataStream& stream) {
    Serialization::TStdContainerDeSerializer reader(m_connections, "c");
    const bool ok = stream.ReadObject("connections", reader);
    std::stable_sort(m_connections.begin(), m_connections.end());
    return ok || stream.IsIncremental();
}

}
