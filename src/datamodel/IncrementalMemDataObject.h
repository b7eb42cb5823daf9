#pragma once

#include "core/IDataStream.h"

#include <memory>
#include <type_traits>

namespace Nexel::Serialization {

class CDataBuffer;

/// A snapshot of an object's state, which the object writes and reads like any document. Snapshots follow each other:
/// what is written as it was in the predecessor is shared with it, a nested object as a whole, and costs no copy.
///
/// One thread uses a snapshot and all that share values with it. A value is read back only under the kind it was
/// written with, and reads never look into the predecessor.
class CIncrementalMemDataObject : public IReadWriteDataStream {
public:
    /// Neither the predecessor nor the attributes are owned; both may be null. Whoever destroys the predecessor tells
    /// its successor by `SetPrevious`. `incremental` is what readers are told by `IsIncremental`.
    CIncrementalMemDataObject(CIncrementalMemDataObject* previous, bool incremental, Containers::INamedAttributes* attributes);
    explicit CIncrementalMemDataObject(Containers::INamedAttributes* attributes = nullptr);
    ~CIncrementalMemDataObject() override;
    CIncrementalMemDataObject(const CIncrementalMemDataObject&) = delete;
    CIncrementalMemDataObject& operator=(const CIncrementalMemDataObject&) = delete;

    using IReadDataStream::ReadData;
    bool IsIncremental() const override { return m_incremental; }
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

    bool WriteBool(const char* name, const bool& value) override;
    bool WriteInt(const char* name, const std::int32_t& value) override;
    bool WriteInt64(const char* name, const std::int64_t& value) override;
    bool WriteFloat(const char* name, const float& value) override;
    bool WriteDouble(const char* name, const double& value) override;
    bool WriteString(const char* name, const char* text) override;
    bool WriteData(const char* name, const void* block, unsigned size) override;

    /// False, with nothing stored under the name, when the source reports a failure.
    bool WriteObject(const char* name, const ISerialize& source) override;

    int GetVersion() const override { return 0; }
    Containers::INamedAttributes* GetNamedAttributes() const override { return m_attributes; }

    /// True whether or not the value was there.
    bool RemoveValue(const char* name);
    void Clear();

    /// True while everything written so far was in the predecessor. Names that only the predecessor has don't count,
    /// so an object has to write all its names every time. Never true without a predecessor.
    bool IsUnchanged() const { return m_unchanged; }
    void ResetUnchanged() { m_unchanged = m_previous != nullptr; }

    CIncrementalMemDataObject* GetPrevious() const { return m_previous; }
    void SetPrevious(CIncrementalMemDataObject* previous);

    /// Takes all values of another snapshot in place of its own, without copying them.
    void ShareValues(const CIncrementalMemDataObject& other);

    /// Fills `difference` with the values of `entered` that it doesn't share with `left`. The result is incremental
    /// when it lacks something of `entered`. One of the two has to be the other's predecessor, otherwise this answers
    /// false and changes nothing.
    static bool BuildDifference(const CIncrementalMemDataObject& left, const CIncrementalMemDataObject& entered,
                                CIncrementalMemDataObject& difference);

private:
    struct SEntry;
    struct SEntries;

    const SEntry* Find(const char* name) const;
    void AddDifference(const CIncrementalMemDataObject& left, const CIncrementalMemDataObject& entered);
    template <class... V>
    bool Write(const char* name, bool (CDataBuffer::*set)(V...), std::type_identity_t<V>... value);

    CIncrementalMemDataObject* m_previous;
    std::unique_ptr<SEntries> m_entries;
    Containers::INamedAttributes* m_attributes;
    bool m_unchanged;
    bool m_incremental;
};

}
