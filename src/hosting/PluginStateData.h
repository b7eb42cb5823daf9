#pragma once

#include <memory>
#include <span>

#include "core/MemDataObject.h"

namespace Nexel::Audio::PluginHost {

/// The saved state of a plug-in that can't be loaded now: kept as it was read, and written back unchanged.
class CPluginStateData : public virtual Serialization::ISerializable {
public:
    enum class EKind { Bool, Int, Double, Text, Block };
    struct SKey {
        const char* name;
        EKind kind;
        /// A whole document without it is a failure.
        bool required = true;
    };

    /// `keys`: all values that such a state may have; they are static.
    explicit CPluginStateData(std::span<const SKey> keys) : m_keys(keys) {}

    virtual std::unique_ptr<CPluginStateData> Clone() const { return std::make_unique<CPluginStateData>(*this); }

    /// What a plug-in writes itself into, and reads itself from.
    Serialization::CMemDataObject& GetValues() { return m_values; }

    /// Always true: what is kept here must not stop its owner from being saved.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

protected:
    /// Takes a value over, or drops it when a whole document lacks it. False when it wasn't there.
    bool ReadValue(Serialization::IReadDataStream& stream, const SKey& key);

    std::span<const SKey> m_keys;
    Serialization::CMemDataObject m_values;
};

}
