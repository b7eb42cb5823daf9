#pragma once

#include "core/ISerializable.h"

#include <memory>

namespace Nexel::Serialization {

class CDataBuffer;

/// A document in memory: cells by name, without an order. A value is read back only under the kind it was written
/// with. It can itself be stored in any other document, or copied into one value by value (`CopyTo`).
class CMemDataObject : public IReadWriteDataStream, public ISerializable {
public:
    /// The version is that of both stream sides and of every nested object.
    explicit CMemDataObject(int version = 0);
    CMemDataObject(const CMemDataObject& other);
    CMemDataObject& operator=(const CMemDataObject& other);
    ~CMemDataObject() override;

    using IReadDataStream::ReadData;
    bool IsIncremental() const override { return false; }
    bool ReadBool(const char* name, bool& value) const override;
    bool ReadInt(const char* name, std::int32_t& value) const override;
    bool ReadInt64(const char* name, std::int64_t& value) const override;
    bool ReadFloat(const char* name, float& value) const override;
    bool ReadDouble(const char* name, double& value) const override;
    bool ReadString(const char* name, char*& text) const override;
    bool ReadData(const char* name, void*& block, unsigned& size) const override;
    bool ReadObject(const char* name, IDeSerialize& target) const override;
    bool ReadDataInto(const char* name, void* destination, unsigned& size) const override;
    bool HasValue(const char* name) const override;

    /// Writes always succeed, that of an object also when the source reports a failure.
    bool WriteBool(const char* name, const bool& value) override;
    bool WriteInt(const char* name, const std::int32_t& value) override;
    bool WriteInt64(const char* name, const std::int64_t& value) override;
    bool WriteFloat(const char* name, const float& value) override;
    bool WriteDouble(const char* name, const double& value) override;
    bool WriteString(const char* name, const char* text) override;
    bool WriteData(const char* name, const void* block, unsigned size) override;
    bool WriteObject(const char* name, const ISerialize& source) override;

    int GetVersion() const override { return m_version; }
    Containers::INamedAttributes* GetNamedAttributes() const override { return nullptr; }

    /// True whether or not the value was there.
    bool RemoveValue(const char* name);
    void Clear();

    /// Writes every value into the stream under its own name; true when all were written.
    bool CopyTo(IWriteDataStream& stream) const;

    /// The document form: a count and numbered pairs of a name and a cell. Reading drops what was held, restores what
    /// it can and answers whether everything was there.
    bool Serialize(IWriteDataStream& stream) const override;
    bool DeSerialize(IReadDataStream& stream) override;

private:
    struct SValues;

    CDataBuffer* Find(const char* name) const;
    template <class Set>
    bool Write(const char* name, Set set);

    std::unique_ptr<SValues> m_values;
    int m_version;
};

}

/// Writes the values of a memory document, which is not owned and may be null, as an object of another stream.
class CMemDataObjectWriter : public Nexel::Serialization::ISerialize {
public:
    explicit CMemDataObjectWriter(const Nexel::Serialization::CMemDataObject* object) : m_object(object) {}

    bool Serialize(Nexel::Serialization::IWriteDataStream& stream) const override;

private:
    const Nexel::Serialization::CMemDataObject* m_object;
};
