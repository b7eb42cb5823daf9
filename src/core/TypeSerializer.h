#pragma once

#include "core/ICommand.h"
#include "core/ISerializable.h"
#include "core/ObjectFactory.h"
#include "core/Ownership.h"

#include <cstring>
#include <memory>

namespace Nexel::Serialization {

// Objects that are known only by an interface are stored with their class: "isNull", "type" (the class identifier)
// and the object's own values under a key made from that identifier. Each of these classes is handed to `WriteObject`
// or `ReadObject` under the name of the member, so that the three keys lie in an object of their own.

/// Writes an object with its class. The object is not owned and may be null.
class CTypeSerializer : public ISerialize {
public:
    explicit CTypeSerializer(const ITypeSerializable* object = nullptr) : m_object(object) {}

    bool Serialize(IWriteDataStream& stream) const override;

private:
    const ITypeSerializable* m_object;
};

/// Reads an object's own values, whichever key they lie under.
bool ReadTypeContent(const IReadDataStream& stream, const char* typeId, IDeSerialize& object);

/// Reads an object known as I into the caller's pointer. An object of the stored class is updated in place; another
/// class gives a new object, which the caller then owns. The object that the pointer held before is never deleted
/// here: compare the pointers afterwards, also after a failure, which may leave null.
template <class I>
class TRuntimeDeSerializer : public IDeSerialize {
public:
    /// Reads into a pointer of its own, null at first: `GetObject` and `SetObject`. For vectors of readers. What was
    /// read belongs to whoever made the reader.
    TRuntimeDeSerializer() : m_readsOwn(true) {}

    /// `onCreate`, which is not owned, gets every new object before its values are read.
    explicit TRuntimeDeSerializer(I** target, Core::TIArgCommand<I*>* onCreate = nullptr) : m_target(target), m_onCreate(onCreate) {}

    bool DeSerialize(IReadDataStream& stream) override;

    I* GetObject() const { return m_readsOwn ? m_own : m_target ? *m_target : nullptr; }
    void SetObject(I* object) {
        if (I** target = GetTarget())
            *target = object;
    }

private:
    I** GetTarget() { return m_readsOwn ? &m_own : m_target; }

    I** m_target = nullptr;
    Core::TIArgCommand<I*>* m_onCreate = nullptr;
    I* m_own = nullptr;
    bool m_readsOwn = false;
};

/// Reads an object known as I into an owning holder. An object that the holder does not own is never changed: the
/// holder gets a changed copy or another object instead, and owns it. After a failure it holds what it held; a failed
/// read from an incremental stream counts as success.
template <class I>
class TOwnershipWithCloneTypeDeSerializer : public IDeSerialize {
public:
    explicit TOwnershipWithCloneTypeDeSerializer(Core::TOwnershipWithClone<const I>& holder) : m_holder(&holder) {}

    bool DeSerialize(IReadDataStream& stream) override;

private:
    Core::TOwnershipWithClone<const I>* m_holder;
};

/// Only looks what an entry holds.
class CTypeDeSerializerTester : public IDeSerialize {
public:
    bool DeSerialize(IReadDataStream& stream) override;

    bool incremental = false;
    bool visited = false;
    bool null = false;
    bool hasIsNull = false;
    bool hasType = false;
};

template <class I>
bool TRuntimeDeSerializer<I>::DeSerialize(IReadDataStream& stream) {
    I** target = GetTarget();
    if (!target)
        return false;

    bool isNull = false;
    if (!stream.ReadBool("isNull", isNull)) {
        if (!stream.IsIncremental())
            return false;
    } else if (isNull) {
        *target = nullptr;
        return true;
    }

    char* text = nullptr;
    const bool hasType = stream.ReadString("type", text);
    const std::unique_ptr<char[]> type(text);
    if (!hasType)
        return stream.IsIncremental() && *target && ReadTypeContent(stream, (*target)->GetTypeId(), **target);
    if (type && *target && std::strcmp((*target)->GetTypeId(), type.get()) == 0)
        return ReadTypeContent(stream, type.get(), **target);

    *target = nullptr;
    std::unique_ptr<I> created = type ? Runtime::CreateObjectAs<I>(type.get()) : nullptr;
    if (!created)
        return false;
    if (m_onCreate)
        m_onCreate->Execute(created.get());
    if (!ReadTypeContent(stream, type.get(), *created))
        return false;
    *target = created.release();
    return true;
}

template <class I>
bool TOwnershipWithCloneTypeDeSerializer<I>::DeSerialize(IReadDataStream& stream) {
    const I* held = m_holder->GetObject();
    std::unique_ptr<I> copy;
    if (!m_holder->IsOwned() && held && stream.IsIncremental() && !stream.HasValue("type"))
        copy.reset(held->Clone());

    I* object = m_holder->IsOwned() ? const_cast<I*>(held) : copy.get();
    if (!TRuntimeDeSerializer<I>(&object).DeSerialize(stream))
        return stream.IsIncremental();
    if (object == copy.get())
        copy.release();
    m_holder->Set(object, true);
    return true;
}

}
