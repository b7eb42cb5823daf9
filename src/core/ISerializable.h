#pragma once

#include "core/IDataStream.h"

namespace Nexel::Serialization {

/// Something that writes itself into a document. It writes all its values even when one fails, and answers whether
/// all of them were stored.
class ISerialize {
public:
    virtual bool Serialize(IWriteDataStream& stream) const = 0;
    virtual ~ISerialize() = default;
};

/// Something that reads itself from a document. From an incremental stream it keeps what the document does not
/// mention; from a full one a missing value is reset or fails.
class IDeSerialize {
public:
    virtual bool DeSerialize(IReadDataStream& stream) = 0;
    virtual ~IDeSerialize() = default;
};

class ISerializable : public virtual ISerialize, public virtual IDeSerialize {};

/// A serializable object that is known only by an interface and created again from its class identifier.
class ITypeSerializable : public virtual ISerializable {
public:
    /// The identifier of the object's own class: what the object factory creates it from.
    virtual const char* GetTypeId() const = 0;
};

}
