#pragma once

#include <cstddef>
#include <cstdint>

namespace Nexel::Containers {
class INamedAttributes;
}

namespace Nexel::Serialization {

class ISerialize;
class IDeSerialize;

/// The read side of a document: named values of eight kinds (bool, 32-bit and 64-bit integer, float, double,
/// text, byte block, nested object).
///
/// Every read answers true when the value was there; a missing value, or one of another kind, answers false and
/// leaves the destination as it was. Names are texts, never null. Everything that a stream says about sizes comes
/// from outside and may be damaged: check a count before memory follows it.
class IReadDataStream {
public:
    /// True when the stream holds only what changed: a reader then keeps its own value for every name it misses.
    virtual bool IsIncremental() const = 0;

    virtual bool ReadBool(const char* name, bool& value) const = 0;
    virtual bool ReadInt(const char* name, std::int32_t& value) const = 0;
    virtual bool ReadInt64(const char* name, std::int64_t& value) const = 0;
    virtual bool ReadFloat(const char* name, float& value) const = 0;
    virtual bool ReadDouble(const char* name, double& value) const = 0;

    /// Hands out a new copy of the text, which the caller frees with `delete[]`; null when the value holds no text.
    virtual bool ReadString(const char* name, char*& text) const = 0;

    /// Hands out a new copy of the block, a `char` array which the caller frees with `delete[] static_cast<char*>`;
    /// null and 0 for an empty block.
    virtual bool ReadData(const char* name, void*& block, unsigned& size) const = 0;
    bool ReadData(const char* name, void*& block, std::size_t& size) const {
        unsigned size32 = 0;
        if (!ReadData(name, block, size32))
            return false;
        size = size32;
        return true;
    }

    /// Lets the target read itself from the nested object of that name; answers what the target answers.
    virtual bool ReadObject(const char* name, IDeSerialize& target) const = 0;

    /// Copies the block into the caller's buffer of `size` bytes and sets `size` to the block's length. Without a
    /// destination it only tells the length. A buffer that is too small fails, with the length in `size`.
    virtual bool ReadDataInto(const char* name, void* destination, unsigned& size) const = 0;

    virtual int GetVersion() const = 0;

    /// What the stream's user wants serializers at every depth to know; not owned, null when there is nothing.
    virtual Containers::INamedAttributes* GetNamedAttributes() const = 0;

    virtual ~IReadDataStream() = default;

    /// True when a value of that name exists, whatever its kind.
    virtual bool HasValue(const char* name) const = 0;
};

/// The write side of a document. Writing a name again replaces its value. Every write answers true when the value
/// was stored.
class IWriteDataStream {
public:
    virtual bool WriteBool(const char* name, const bool& value) = 0;
    virtual bool WriteInt(const char* name, const std::int32_t& value) = 0;
    virtual bool WriteInt64(const char* name, const std::int64_t& value) = 0;
    virtual bool WriteFloat(const char* name, const float& value) = 0;
    virtual bool WriteDouble(const char* name, const double& value) = 0;
    virtual bool WriteString(const char* name, const char* text) = 0;
    virtual bool WriteData(const char* name, const void* block, unsigned size) = 0;

    /// Lets the source write itself into a nested object of that name.
    virtual bool WriteObject(const char* name, const ISerialize& source) = 0;

    virtual int GetVersion() const = 0;

    /// See `IReadDataStream::GetNamedAttributes`.
    virtual Containers::INamedAttributes* GetNamedAttributes() const = 0;

    virtual ~IWriteDataStream() = default;
};

class IReadWriteDataStream : public virtual IReadDataStream, public virtual IWriteDataStream {
public:
    // One answer for both sides.
    int GetVersion() const override = 0;
    Containers::INamedAttributes* GetNamedAttributes() const override = 0;
};

}
