#pragma once

#include "core/CharString.h"
#include "core/TypeSerializer.h"

#include <algorithm>
#include <string>
#include <type_traits>

namespace Nexel::Serialization {

// Sequences and named values as keys of a stream. A sequence writer or reader is made on the stack for one `WriteObject`
// or `ReadObject` call, so that all its keys lie in an object of their own; the item name must outlive it:
//
//     stream.WriteObject("connections", TStdContainerSerializer(m_connections, "c"));
//
// gives "cCount" and "c0", "c1" ... Elements are matched by position. Ints and doubles are stored as such, everything
// else as an object through its own `Serialize` and `DeSerialize`.

/// The keys of a sequence.
class CItemKeys {
public:
    explicit CItemKeys(const char* itemName) : m_key(itemName), m_nameLength(m_key.size()) {}

    const char* Count() { return With("Count"); }
    const char* Item(int index) { return With(std::to_string(index)); }

private:
    const char* With(const std::string& end) { return m_key.replace(m_nameLength, std::string::npos, end).c_str(); }

    std::string m_key;
    std::size_t m_nameLength;
};

inline bool WriteValue(IWriteDataStream& stream, const char* name, const std::int32_t& value) {
    return stream.WriteInt(name, value);
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, const double& value) {
    return stream.WriteDouble(name, value);
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, const Core::CCharString& value) {
    return stream.WriteString(name, value.GetString());
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, const ISerialize& value) {
    return stream.WriteObject(name, value);
}

inline bool ReadValue(IReadDataStream& stream, const char* name, std::int32_t& value) {
    return stream.ReadInt(name, value);
}
inline bool ReadValue(IReadDataStream& stream, const char* name, double& value) {
    return stream.ReadDouble(name, value);
}
inline bool ReadValue(IReadDataStream& stream, const char* name, Core::CCharString& value) {
    char* text = nullptr;
    if (!stream.ReadString(name, text))
        return false;
    value.Attach(text);
    return true;
}
inline bool ReadValue(IReadDataStream& stream, const char* name, IDeSerialize& value) {
    return stream.ReadObject(name, value);
}

/// A value with its name. `T` is int, double, a serializable class, or `char*` for a text, which is kept as a
/// CCharString.
template <class T>
class TSerializableNamedValue : public virtual ISerializable {
public:
    static constexpr bool kIsText = std::is_same_v<T, char*>;

    bool Serialize(IWriteDataStream& stream) const override {
        const bool nameWritten = WriteValue(stream, "name", name);
        return WriteValue(stream, "value", value) && nameWritten;
    }
    bool DeSerialize(IReadDataStream& stream) override {
        const bool nameRead = ReadValue(stream, "name", name);
        const bool valueRead = ReadValue(stream, "value", value);
        return (nameRead && valueRead) || (kIsText && stream.IsIncremental());
    }

    Core::CCharString name;
    std::conditional_t<kIsText, Core::CCharString, T> value{};
};

/// A name with an object that belongs to somebody else, outlives the pair and is read in place.
template <class T>
class TSerializableNamedPointer : public virtual ISerializable {
public:
    TSerializableNamedPointer(const char* name, T* value) : name(name), value(value) {}

    bool Serialize(IWriteDataStream& stream) const override {
        const bool nameWritten = WriteValue(stream, "name", name);
        return stream.WriteObject("value", *value) && nameWritten;
    }
    bool DeSerialize(IReadDataStream& stream) override {
        const bool nameRead = ReadValue(stream, "name", name);
        const bool valueRead = stream.ReadObject("value", *value);
        return (nameRead && valueRead) || stream.IsIncremental();
    }

    Core::CCharString name;
    T* value;
};

/// A name with an object that is known by the interface T and stored with its class. The pair owns the object, which
/// may be none; copies of the pair hold a clone.
template <class T>
class TSerializableNamedTypedPointer : public virtual ISerializable {
public:
    TSerializableNamedTypedPointer() = default;
    TSerializableNamedTypedPointer(const TSerializableNamedTypedPointer& other)
        : name(other.name), value(other.value ? other.value->Clone() : nullptr) {}
    TSerializableNamedTypedPointer(TSerializableNamedTypedPointer&& other) noexcept = default;
    TSerializableNamedTypedPointer& operator=(TSerializableNamedTypedPointer other) noexcept {
        name = std::move(other.name);
        value = std::move(other.value);
        return *this;
    }

    bool Serialize(IWriteDataStream& stream) const override {
        const bool nameWritten = WriteValue(stream, "name", name);
        return stream.WriteObject("value", CTypeSerializer(value.get())) && nameWritten;
    }
    bool DeSerialize(IReadDataStream& stream) override {
        const bool nameRead = ReadValue(stream, "name", name);
        T* object = value.get();
        TRuntimeDeSerializer<T> reader(&object);
        const bool valueRead = stream.ReadObject("value", reader);
        if (!valueRead && !stream.IsIncremental())
            object = nullptr;
        if (object != value.get())
            value.reset(object);
        return (nameRead && valueRead) || stream.IsIncremental();
    }

    Core::CCharString name;
    std::unique_ptr<T> value;
};

/// Writes a standard list.
template <class C>
class TStdContainerSerializer : public ISerialize {
public:
    TStdContainerSerializer(const C& container, const char* itemName) : m_container(&container), m_itemName(itemName) {}

    bool Serialize(IWriteDataStream& stream) const override {
        CItemKeys keys(m_itemName);
        bool ok = stream.WriteInt(keys.Count(), static_cast<std::int32_t>(m_container->size()));
        int index = 0;
        for (const auto& element : *m_container)
            ok = WriteValue(stream, keys.Item(index++), element) && ok;
        return ok;
    }

private:
    const C* m_container;
    const char* m_itemName;
};

/// Reads a standard list of E: updates the elements that are there in place, then erases or appends until the list has
/// the stored count. An incremental stream without a count only updates; a full one without changes nothing and fails.
/// A full stream ends the list before its first element that cannot be read.
template <class E, class C>
class TStdContainerDeSerializer : public IDeSerialize {
public:
    TStdContainerDeSerializer(C& container, const char* itemName) : m_container(&container), m_itemName(itemName) {}

    bool DeSerialize(IReadDataStream& stream) override {
        CItemKeys keys(m_itemName);
        std::int32_t count = 0;
        bool ok = stream.ReadInt(keys.Count(), count);
        if (!ok) {
            if (!stream.IsIncremental())
                return false;
            count = static_cast<std::int32_t>(m_container->size());
        }

        int index = 0;
        auto element = m_container->begin();
        for (; element != m_container->end() && index < count; ++element)
            ok = ReadValue(stream, keys.Item(index++), *element) && ok;
        m_container->erase(element, m_container->end());

        // After a failure a full stream adds nothing more, so a damaged count ends here.
        for (; index < count && (ok || stream.IsIncremental()); ++index) {
            E added{};
            ok = ReadValue(stream, keys.Item(index), added) && ok;
            if (ok || stream.IsIncremental())
                m_container->push_back(std::move(added));
        }
        return ok || stream.IsIncremental();
    }

private:
    C* m_container;
    const char* m_itemName;
};

template <class C>
TStdContainerDeSerializer(C&, const char*) -> TStdContainerDeSerializer<typename C::value_type, C>;

/// Writes a growable vector or an array.
template <class V>
class TVectorSerializer : public ISerialize {
public:
    TVectorSerializer(const V& vector, const char* itemName) : m_vector(&vector), m_itemName(itemName) {}

    bool Serialize(IWriteDataStream& stream) const override {
        CItemKeys keys(m_itemName);
        bool ok = stream.WriteInt(keys.Count(), static_cast<std::int32_t>(m_vector->end() - m_vector->begin()));
        int index = 0;
        for (const auto& element : *m_vector)
            ok = WriteValue(stream, keys.Item(index++), element) && ok;
        return ok;
    }

private:
    const V* m_vector;
    const char* m_itemName;
};

/// Reads the elements that a vector has, in place, and never resizes it.
template <class V>
class TVectorDeSerializer : public IDeSerialize {
public:
    TVectorDeSerializer(V& vector, const char* itemName) : m_vector(&vector), m_itemName(itemName) {}

    bool DeSerialize(IReadDataStream& stream) override { return ReadElements(stream, 0, GetSize()) || stream.IsIncremental(); }

protected:
    int GetSize() const { return static_cast<int>(m_vector->end() - m_vector->begin()); }

    bool ReadElements(IReadDataStream& stream, int first, int end) {
        CItemKeys keys(m_itemName);
        bool ok = true;
        for (int index = first; index < end; ++index)
            ok = ReadValue(stream, keys.Item(index), (*m_vector)[index]) && ok;
        return ok;
    }

    V* m_vector;
    const char* m_itemName;
};

/// Resizes a vector to the stored count and reads its elements. Without a count it fails; from an incremental stream
/// the elements that are there are read all the same. A negative count counts as none.
template <class V>
class TDynamicVectorDeSerializer : public TVectorDeSerializer<V> {
public:
    TDynamicVectorDeSerializer(V& vector, const char* itemName) : TVectorDeSerializer<V>(vector, itemName) {}

    bool DeSerialize(IReadDataStream& stream) override {
        std::int32_t count = 0;
        if (!stream.ReadInt(CItemKeys(this->m_itemName).Count(), count) || count < 0) {
            if (stream.IsIncremental())
                TVectorDeSerializer<V>::DeSerialize(stream);
            return false;
        }

        // A damaged count must not take more memory than the document can fill: beyond the first part, the vector
        // grows only as long as elements are there. That part spans all it has now, which may not be mentioned again.
        const int firstPart = std::max(this->GetSize(), 4096);
        bool ok = true;
        for (int size = 0; size < count;) {
            const int next = size == 0 ? std::min<int>(count, firstPart) : count - size > size ? 2 * size : count;
            Resize(next);
            const bool partRead = this->ReadElements(stream, size, next);
            ok = partRead && ok;
            size = next;
            if (!partRead && size < count && !stream.IsIncremental())
                return false;
        }
        if (count == 0)
            Resize(0);
        return ok || stream.IsIncremental();
    }

private:
    void Resize(int count) {
        if constexpr (requires(V & vector) { vector.Resize(count); })
            this->m_vector->Resize(count);
        else
            this->m_vector->SetSize(count, true);
    }
};

}
