#pragma once

#include "core/ISerializable.h"

#include <memory>

namespace Nexel::Serialization {

class CMemDataObject;

/// The read side of a cell that holds one value of one kind; works like the reads of a stream.
class IConstDataHolder {
public:
    virtual bool GetBool(bool& value) const = 0;
    virtual bool GetInt(std::int32_t& value) const = 0;
    virtual bool GetInt64(std::int64_t& value) const = 0;
    virtual bool GetFloat(float& value) const = 0;
    virtual bool GetDouble(double& value) const = 0;
    virtual bool GetString(char*& text) const = 0;
    virtual bool GetData(void*& block, unsigned& size) const = 0;
    bool GetData(void*& block, std::size_t& size) const {
        unsigned size32 = 0;
        if (!GetData(block, size32))
            return false;
        size = size32;
        return true;
    }
    virtual bool GetObject(IDeSerialize& target) const = 0;
    virtual ~IConstDataHolder() = default;
};

/// The write side: every setter replaces whatever was held and answers true.
class IDataHolder : public IConstDataHolder {
public:
    virtual bool SetBool(const bool& value) = 0;
    virtual bool SetInt(const std::int32_t& value) = 0;
    virtual bool SetInt64(const std::int64_t& value) = 0;
    virtual bool SetFloat(const float& value) = 0;
    virtual bool SetDouble(const double& value) = 0;
    virtual bool SetString(const char* text) = 0;
    virtual bool SetData(const void* block, unsigned size) = 0;
    virtual bool SetObject(const ISerialize& source) = 0;
};

/// Kinds of values, as documents store them.
enum class EValueKind : std::int32_t {
    kEmpty = -1,
    kObject = 0,
    kBool = 1,
    kInt = 2,
    kFloat = 3,
    kDouble = 4,
    kString = 5,
    kData = 6,
    kInt64 = 7,
};

/// One typed value. It is read back only under the kind that it was set with; nothing converts.
class CDataBuffer : public IDataHolder, public ITypeSerializable {
public:
    static constexpr const char* kTypeName = "Serialization::CDataBuffer";
    static constexpr const char* kTypeId = "{E39EF26D-BED5-40a7-8E3F-F563B4FC5CCE}";

    /// Reserves `size` bytes, which belong to no kind yet. `objectVersion` is the stream version of nested objects.
    explicit CDataBuffer(unsigned size = 0, int objectVersion = 0);
    ~CDataBuffer() override;
    CDataBuffer(const CDataBuffer&) = delete;
    CDataBuffer& operator=(const CDataBuffer&) = delete;

    EValueKind GetKind() const { return m_kind; }

    /// The stored bytes; meaningless for objects.
    unsigned GetLength() const { return m_length; }

    using IConstDataHolder::GetData;
    bool GetBool(bool& value) const override;
    bool GetInt(std::int32_t& value) const override;
    bool GetInt64(std::int64_t& value) const override;
    bool GetFloat(float& value) const override;
    bool GetDouble(double& value) const override;
    bool GetString(char*& text) const override;
    bool GetData(void*& block, unsigned& size) const override;
    bool GetObject(IDeSerialize& target) const override;

    bool SetBool(const bool& value) override;
    bool SetInt(const std::int32_t& value) override;
    bool SetInt64(const std::int64_t& value) override;
    bool SetFloat(const float& value) override;
    bool SetDouble(const double& value) override;
    bool SetString(const char* text) override;
    bool SetData(const void* block, unsigned size) override;
    bool SetObject(const ISerialize& source) override;

    /// Works like `IReadDataStream::ReadDataInto`.
    bool GetDataInto(void* destination, unsigned& size) const;

    /// True when the cell holds an equal value of that kind. A NaN counts as equal to every number.
    bool IsEqual(const bool& value) const;
    bool IsEqual(const std::int32_t& value) const;
    bool IsEqual(const std::int64_t& value) const;
    bool IsEqual(const float& value) const;
    bool IsEqual(const double& value) const;
    bool IsEqual(const char* text) const;
    bool IsEqual(const void* block, unsigned size) const;

    /// The cell's own document form: its kind and its bytes, in this machine's byte order.
    bool Serialize(IWriteDataStream& stream) const override;
    bool DeSerialize(IReadDataStream& stream) override;
    const char* GetTypeId() const override { return kTypeId; }

    /// Writes the value with the stream's operation of its kind. False, and nothing written, for an empty cell, a
    /// null text, or a number whose bytes are damaged.
    bool WriteTo(IWriteDataStream& stream, const char* name) const;

private:
    template <class T>
    bool GetNumber(EValueKind kind, T& value) const;
    template <class T>
    bool SetNumber(EValueKind kind, const T& value);
    template <class T>
    bool IsEqualNumber(EValueKind kind, const T& value) const;
    void Release();
    void Store(EValueKind kind, const void* bytes, unsigned length);

    unsigned m_length = 0;
    EValueKind m_kind = EValueKind::kEmpty;
    std::unique_ptr<char[]> m_bytes;
    std::unique_ptr<CMemDataObject> m_object;
    int m_objectVersion;
};

}
