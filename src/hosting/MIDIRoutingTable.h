#pragma once

#include <compare>
#include <vector>

#include "core/IDynamicPropertyValue.h"

namespace Nexel::Audio::PluginHost {

/// The MIDI connections between our own ports and hosted plug-ins. It is the value of a custom property, shared by all loaders of a
/// skin: change a copy and set that. It only says what is connected; moving the events is up to the processing.
class CMIDIRoutingTable : public virtual DataModel::Objects::IDynamicPropertyValue {
public:
    static constexpr const char* kTypeName = "CMIDIRoutingTable";
    static constexpr const char* kTypeId = "{8AEA2701-2745-4DF5-A676-A38410DC2723}";

    enum EEndType : int { Port = 0, Plugin = 1 };

    /// Also a pattern of connections: there, -1 and channel 0 stand for any.
    struct MIDIConnection : public virtual Serialization::ISerializable {
        MIDIConnection() = default;
        MIDIConnection(int sourceType, int sourceIndex, int destinationType, int destinationIndex, int channel)
            : sourceType(sourceType),
              sourceIndex(sourceIndex),
              destinationType(destinationType),
              destinationIndex(destinationIndex),
              channel(channel) {}

        std::strong_ordering operator<=>(const MIDIConnection& other) const;
        bool operator==(const MIDIConnection& other) const { return (*this <=> other) == 0; }
        bool Matches(const MIDIConnection& pattern) const;

        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(Serialization::IReadDataStream& stream) override;

        int sourceType = -1;
        /// The number of the port, or that of the property that holds the plug-in.
        int sourceIndex = -1;
        int destinationType = -1;
        int destinationIndex = -1;
        /// 1 to 16, or 0 for all.
        int channel = 0;
    };

    /// False when nothing changes. Between two ends there are either single channels or all of them: the latest call counts.
    bool Connect(const MIDIConnection& connection);
    /// Removes all that match; false when there were none.
    bool Disconnect(const MIDIConnection& pattern);
    /// In ascending order.
    const std::vector<MIDIConnection>& GetConnections() const { return m_connections; }

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override { return new CMIDIRoutingTable(*this); }
    bool IsEqual(const IDynamicPropertyValue& other) const override;
    const char* GetTypeId() const override { return kTypeId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    std::vector<MIDIConnection> m_connections;
};

}
