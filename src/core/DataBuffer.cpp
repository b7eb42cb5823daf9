#include "core/DataBuffer.h"

#include "core/MemDataObject.h"
#include "core/ObjectFactory.h"

#include <cstring>

namespace Nexel::Serialization {

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CDataBuffer>::Register();

char* Duplicate(const char* bytes, unsigned length) {
    char* copy = new char[length];
    std::memcpy(copy, bytes, length);
    return copy;
}

}

CDataBuffer::CDataBuffer(unsigned size, int objectVersion)
    : m_length(size), m_bytes(size ? std::make_unique<char[]>(size) : nullptr), m_objectVersion(objectVersion) {}

CDataBuffer::~CDataBuffer() = default;

void CDataBuffer::Release() {
    m_bytes.reset();
    m_object.reset();
    m_length = 0;
}

void CDataBuffer::Store(EValueKind kind, const void* bytes, unsigned length) {
    std::unique_ptr<char[]> copy(length ? Duplicate(static_cast<const char*>(bytes), length) : nullptr);
    Release();
    m_bytes = std::move(copy);
    m_length = length;
    m_kind = kind;
}

template <class T>
bool CDataBuffer::GetNumber(EValueKind kind, T& value) const {
    if (m_kind != kind || m_length != sizeof(T) || !m_bytes)
        return false;
    std::memcpy(&value, m_bytes.get(), sizeof(T));
    return true;
}

template <class T>
bool CDataBuffer::SetNumber(EValueKind kind, const T& value) {
    Store(kind, &value, sizeof(T));
    return true;
}

template <class T>
bool CDataBuffer::IsEqualNumber(EValueKind kind, const T& value) const {
    T held{};
    return GetNumber(kind, held) && !(held < value) && !(held > value);
}

bool CDataBuffer::GetBool(bool& value) const {
    // Not through GetNumber: a damaged document may hold a byte that is no bool.
    unsigned char byte = 0;
    static_assert(sizeof(bool) == sizeof(byte));
    if (!GetNumber(EValueKind::kBool, byte))
        return false;
    value = byte != 0;
    return true;
}

bool CDataBuffer::GetInt(std::int32_t& value) const {
    return GetNumber(EValueKind::kInt, value);
}
bool CDataBuffer::GetInt64(std::int64_t& value) const {
    return GetNumber(EValueKind::kInt64, value);
}
bool CDataBuffer::GetFloat(float& value) const {
    return GetNumber(EValueKind::kFloat, value);
}
bool CDataBuffer::GetDouble(double& value) const {
    return GetNumber(EValueKind::kDouble, value);
}

bool CDataBuffer::GetString(char*& text) const {
    if (m_kind != EValueKind::kString)
        return false;
    text = m_bytes ? Duplicate(m_bytes.get(), m_length) : nullptr;
    return true;
}

bool CDataBuffer::GetData(void*& block, unsigned& size) const {
    if (m_kind != EValueKind::kData)
        return false;
    block = m_bytes ? Duplicate(m_bytes.get(), m_length) : nullptr;
    size = m_length;
    return true;
}

bool CDataBuffer::GetDataInto(void* destination, unsigned& size) const {
    if (m_kind != EValueKind::kData)
        return false;
    const bool fits = !destination || size >= m_length;
    if (destination && fits && m_bytes)
        std::memcpy(destination, m_bytes.get(), m_length);
    size = m_length;
    return fits;
}

bool CDataBuffer::GetObject(IDeSerialize& target) const {
    return m_kind == EValueKind::kObject && m_object && target.DeSerialize(*m_object);
}

bool CDataBuffer::SetBool(const bool& value) {
    return SetNumber(EValueKind::kBool, value);
}
bool CDataBuffer::SetInt(const std::int32_t& value) {
    return SetNumber(EValueKind::kInt, value);
}
bool CDataBuffer::SetInt64(const std::int64_t& value) {
    return SetNumber(EValueKind::kInt64, value);
}
bool CDataBuffer::SetFloat(const float& value) {
    return SetNumber(EValueKind::kFloat, value);
}
bool CDataBuffer::SetDouble(const double& value) {
    return SetNumber(EValueKind::kDouble, value);
}

bool CDataBuffer::SetString(const char* text) {
    Store(EValueKind::kString, text, text ? static_cast<unsigned>(std::strlen(text)) + 1 : 0);
    return true;
}

bool CDataBuffer::SetData(const void* block, unsigned size) {
    Store(EValueKind::kData, block, block ? size : 0);
    return true;
}

bool CDataBuffer::SetObject(const ISerialize& source) {
    auto object = std::make_unique<CMemDataObject>(m_objectVersion);
    source.Serialize(*object);
    Release();
    m_object = std::move(object);
    m_length = sizeof(CMemDataObject);
    m_kind = EValueKind::kObject;
    return true;
}

bool CDataBuffer::IsEqual(const bool& value) const {
    bool held = false;
    return GetBool(held) && held == value;
}

bool CDataBuffer::IsEqual(const std::int32_t& value) const {
    return IsEqualNumber(EValueKind::kInt, value);
}
bool CDataBuffer::IsEqual(const std::int64_t& value) const {
    return IsEqualNumber(EValueKind::kInt64, value);
}
bool CDataBuffer::IsEqual(const float& value) const {
    return IsEqualNumber(EValueKind::kFloat, value);
}
bool CDataBuffer::IsEqual(const double& value) const {
    return IsEqualNumber(EValueKind::kDouble, value);
}

bool CDataBuffer::IsEqual(const char* text) const {
    if (m_kind != EValueKind::kString)
        return false;
    return text && m_bytes ? std::strcmp(m_bytes.get(), text) == 0 : !text && !m_bytes;
}

bool CDataBuffer::IsEqual(const void* block, unsigned size) const {
    if (m_kind != EValueKind::kData)
        return false;
    return block && m_bytes ? size == m_length && std::memcmp(m_bytes.get(), block, size) == 0 : !block && !m_bytes;
}

bool CDataBuffer::Serialize(IWriteDataStream& stream) const {
    const bool kindWritten = stream.WriteInt("type", static_cast<std::int32_t>(m_kind));
    if (m_kind != EValueKind::kObject)
        return stream.WriteData("value", m_bytes.get(), m_length) && kindWritten;
    return m_object && stream.WriteObject("value", *m_object) && kindWritten;
}

bool CDataBuffer::DeSerialize(IReadDataStream& stream) {
    Release();
    std::int32_t kind = 0;
    const bool kindRead = stream.ReadInt("type", kind);
    if (kindRead)
        m_kind = static_cast<EValueKind>(kind);

    if (m_kind == EValueKind::kObject) {
        auto object = std::make_unique<CMemDataObject>(m_objectVersion);
        const bool objectRead = stream.ReadObject("value", *object);
        if (objectRead || stream.IsIncremental()) {
            m_object = std::move(object);
            m_length = sizeof(CMemDataObject);
        }
        return objectRead && kindRead;
    }

    void* block = nullptr;
    unsigned length = 0;
    if (!stream.ReadData("value", block, length))
        return false;
    m_bytes.reset(static_cast<char*>(block));
    m_length = block ? length : 0;
    if (m_length == 0)
        m_bytes.reset();

    // Everything that reads a text relies on its zero, which a damaged document may lack.
    if (m_kind == EValueKind::kString && m_length > 0 && m_bytes[m_length - 1] != 0) {
        auto terminated = std::make_unique<char[]>(m_length + 1u);
        std::memcpy(terminated.get(), m_bytes.get(), m_length);
        m_bytes = std::move(terminated);
        ++m_length;
    }
    return kindRead;
}

bool CDataBuffer::WriteTo(IWriteDataStream& stream, const char* name) const {
    const auto write = [&](auto value, auto get, auto put) { return (this->*get)(value) && (stream.*put)(name, value); };
    switch (m_kind) {
    case EValueKind::kBool: return write(false, &CDataBuffer::GetBool, &IWriteDataStream::WriteBool);
    case EValueKind::kInt: return write(std::int32_t{}, &CDataBuffer::GetInt, &IWriteDataStream::WriteInt);
    case EValueKind::kInt64: return write(std::int64_t{}, &CDataBuffer::GetInt64, &IWriteDataStream::WriteInt64);
    case EValueKind::kFloat: return write(0.0f, &CDataBuffer::GetFloat, &IWriteDataStream::WriteFloat);
    case EValueKind::kDouble: return write(0.0, &CDataBuffer::GetDouble, &IWriteDataStream::WriteDouble);
    case EValueKind::kString: return m_bytes && stream.WriteString(name, m_bytes.get());
    case EValueKind::kData: return stream.WriteData(name, m_bytes.get(), m_length);
    case EValueKind::kObject: return m_object && stream.WriteObject(name, CMemDataObjectWriter(m_object.get()));
    case EValueKind::kEmpty: break;
    }
    return false;
}

}
