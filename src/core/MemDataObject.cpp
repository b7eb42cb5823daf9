#include "core/MemDataObject.h"

#include "core/DataBuffer.h"
#include "core/SerializationTemplates.h"
#include "core/TextMap.h"

namespace Nexel::Serialization {

struct CMemDataObject::SValues {
    Core::TTextMap<std::unique_ptr<CDataBuffer>> cells;
};

CMemDataObject::CMemDataObject(int version) : m_values(std::make_unique<SValues>()), m_version(version) {}

CMemDataObject::CMemDataObject(const CMemDataObject& other) : CMemDataObject(other.m_version) {
    other.CopyTo(*this);
}

CMemDataObject& CMemDataObject::operator=(const CMemDataObject& other) {
    if (this != &other) {
        Clear();
        m_version = other.m_version;
        other.CopyTo(*this);
    }
    return *this;
}

CMemDataObject::~CMemDataObject() = default;

CDataBuffer* CMemDataObject::Find(const char* name) const {
    const auto found = Core::FindText(m_values->cells, name);
    return found == m_values->cells.end() ? nullptr : found->second.get();
}

bool CMemDataObject::ReadBool(const char* name, bool& value) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetBool(value);
}

bool CMemDataObject::ReadInt(const char* name, std::int32_t& value) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetInt(value);
}

bool CMemDataObject::ReadInt64(const char* name, std::int64_t& value) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetInt64(value);
}

bool CMemDataObject::ReadFloat(const char* name, float& value) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetFloat(value);
}

bool CMemDataObject::ReadDouble(const char* name, double& value) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetDouble(value);
}

bool CMemDataObject::ReadString(const char* name, char*& text) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetString(text);
}

bool CMemDataObject::ReadData(const char* name, void*& block, unsigned& size) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetData(block, size);
}

bool CMemDataObject::ReadObject(const char* name, IDeSerialize& target) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetObject(target);
}

bool CMemDataObject::ReadDataInto(const char* name, void* destination, unsigned& size) const {
    const CDataBuffer* cell = Find(name);
    return cell && cell->GetDataInto(destination, size);
}

bool CMemDataObject::HasValue(const char* name) const {
    return Find(name) != nullptr;
}

template <class Set>
bool CMemDataObject::Write(const char* name, Set set) {
    RemoveValue(name);
    auto cell = std::make_unique<CDataBuffer>(0, m_version);
    const bool ok = set(*cell);
    m_values->cells[name] = std::move(cell);
    return ok;
}

bool CMemDataObject::WriteBool(const char* name, const bool& value) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetBool(value); });
}

bool CMemDataObject::WriteInt(const char* name, const std::int32_t& value) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetInt(value); });
}

bool CMemDataObject::WriteInt64(const char* name, const std::int64_t& value) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetInt64(value); });
}

bool CMemDataObject::WriteFloat(const char* name, const float& value) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetFloat(value); });
}

bool CMemDataObject::WriteDouble(const char* name, const double& value) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetDouble(value); });
}

bool CMemDataObject::WriteString(const char* name, const char* text) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetString(text); });
}

bool CMemDataObject::WriteData(const char* name, const void* block, unsigned size) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetData(block, size); });
}

bool CMemDataObject::WriteObject(const char* name, const ISerialize& source) {
    return Write(name, [&](CDataBuffer& cell) { return cell.SetObject(source); });
}

bool CMemDataObject::RemoveValue(const char* name) {
    const auto found = Core::FindText(m_values->cells, name);
    if (found != m_values->cells.end())
        m_values->cells.erase(found);
    return true;
}

void CMemDataObject::Clear() {
    m_values->cells.clear();
}

bool CMemDataObject::CopyTo(IWriteDataStream& stream) const {
    bool ok = true;
    for (const auto& [name, cell] : m_values->cells)
        ok = cell->WriteTo(stream, name.GetString()) && ok;
    return ok;
}

bool CMemDataObject::Serialize(IWriteDataStream& stream) const {
    bool ok = stream.WriteInt64("ItemsCount", static_cast<std::int64_t>(m_values->cells.size()));
    CItemKeys nameKeys("ItemName");
    CItemKeys itemKeys("Item");
    int index = 0;
    for (const auto& [name, cell] : m_values->cells) {
        ok = stream.WriteString(nameKeys.Item(index), name.GetString()) && ok;
        ok = stream.WriteObject(itemKeys.Item(index), *cell) && ok;
        ++index;
    }
    return ok;
}

bool CMemDataObject::DeSerialize(IReadDataStream& stream) {
    Clear();
    std::int64_t count = 0;
    bool ok = stream.ReadInt64("ItemsCount", count);

    // A gap loses only its own item, but a count that the document does not keep ends after so many. They add up:
    // each costs a search through the whole document.
    constexpr int kMostMissing = 1000;
    CItemKeys nameKeys("ItemName");
    CItemKeys itemKeys("Item");
    int missing = 0;
    for (int index = 0; index < count && missing < kMostMissing; ++index) {
        auto cell = std::make_unique<CDataBuffer>(0, m_version);
        const bool itemRead = stream.ReadObject(itemKeys.Item(index), *cell);
        Core::CCharString name;
        const bool nameRead = ReadValue(stream, nameKeys.Item(index), name);
        if (itemRead && nameRead)
            m_values->cells.emplace(std::move(name), std::move(cell));
        ok = itemRead && nameRead && ok;
        if (!itemRead && !nameRead)
            ++missing;
    }
    return ok;
}

}

bool CMemDataObjectWriter::Serialize(Nexel::Serialization::IWriteDataStream& stream) const {
    return m_object && m_object->CopyTo(stream);
}
