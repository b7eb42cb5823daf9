#include "datamodel/IncrementalMemDataObject.h"

#include "core/DataBuffer.h"
#include "core/StringHash.h"

#include <boost/unordered_set.hpp>

namespace Nexel::Serialization {

/// One named value, shared by all snapshots that hold it. Never changes once it is stored.
struct CIncrementalMemDataObject::SEntry {
    explicit SEntry(const char* name) : name(name) {}

    Core::CCharString name;
    CDataBuffer value;
    std::unique_ptr<CIncrementalMemDataObject> object;
};

/// Entries carry their names, so that sharing one copies nothing.
struct CIncrementalMemDataObject::SEntries {
    using Pointer = std::shared_ptr<const SEntry>;

    static const char* NameOf(const char* name) { return name; }
    static const char* NameOf(const Pointer& entry) { return entry->name.GetString(); }

    struct SHash {
        template <class N>
        std::size_t operator()(const N& name) const {
            return Core::CCharStringHash()(NameOf(name));
        }
    };
    struct SEquals {
        template <class A, class B>
        bool operator()(const A& a, const B& b) const {
            return CoreUtilities::CCharEquals()(NameOf(a), NameOf(b));
        }
    };

    boost::unordered_set<Pointer, SHash, SEquals> set;

    const Pointer* Find(const char* name) const {
        const auto found = set.find(name, SHash(), SEquals());
        return found == set.end() ? nullptr : &*found;
    }
    void Remove(const char* name) {
        const auto found = set.find(name, SHash(), SEquals());
        if (found != set.end())
            set.erase(found);
    }
};

CIncrementalMemDataObject::CIncrementalMemDataObject(CIncrementalMemDataObject* previous, bool incremental,
                                                     Containers::INamedAttributes* attributes)
    : m_previous(previous),
      m_entries(std::make_unique<SEntries>()),
      m_attributes(attributes),
      m_unchanged(previous != nullptr),
      m_incremental(incremental) {}

CIncrementalMemDataObject::CIncrementalMemDataObject(Containers::INamedAttributes* attributes)
    : CIncrementalMemDataObject(nullptr, false, attributes) {}

CIncrementalMemDataObject::~CIncrementalMemDataObject() = default;

const CIncrementalMemDataObject::SEntry* CIncrementalMemDataObject::Find(const char* name) const {
    const SEntries::Pointer* entry = m_entries->Find(name);
    return entry ? entry->get() : nullptr;
}

bool CIncrementalMemDataObject::ReadBool(const char* name, bool& value) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetBool(value);
}

bool CIncrementalMemDataObject::ReadInt(const char* name, std::int32_t& value) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetInt(value);
}

bool CIncrementalMemDataObject::ReadInt64(const char* name, std::int64_t& value) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetInt64(value);
}

bool CIncrementalMemDataObject::ReadFloat(const char* name, float& value) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetFloat(value);
}

bool CIncrementalMemDataObject::ReadDouble(const char* name, double& value) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetDouble(value);
}

bool CIncrementalMemDataObject::ReadString(const char* name, char*& text) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetString(text);
}

bool CIncrementalMemDataObject::ReadData(const char* name, void*& block, unsigned& size) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetData(block, size);
}

bool CIncrementalMemDataObject::ReadDataInto(const char* name, void* destination, unsigned& size) const {
    const SEntry* entry = Find(name);
    return entry && entry->value.GetDataInto(destination, size);
}

bool CIncrementalMemDataObject::ReadObject(const char* name, IDeSerialize& target) const {
    const SEntry* entry = Find(name);
    return entry && entry->object && target.DeSerialize(*entry->object);
}

bool CIncrementalMemDataObject::HasValue(const char* name) const {
    return Find(name) != nullptr;
}

template <class... V>
bool CIncrementalMemDataObject::Write(const char* name, bool (CDataBuffer::*set)(V...), std::type_identity_t<V>... value) {
    RemoveValue(name);
    const SEntries::Pointer* held = m_previous ? m_previous->m_entries->Find(name) : nullptr;
    if (held && (*held)->value.IsEqual(value...)) {
        m_entries->set.insert(*held);
        return true;
    }
    m_unchanged = false;
    auto entry = std::make_shared<SEntry>(name);
    (entry->value.*set)(value...);
    m_entries->set.insert(std::move(entry));
    return true;
}

bool CIncrementalMemDataObject::WriteBool(const char* name, const bool& value) {
    return Write(name, &CDataBuffer::SetBool, value);
}

bool CIncrementalMemDataObject::WriteInt(const char* name, const std::int32_t& value) {
    return Write(name, &CDataBuffer::SetInt, value);
}

bool CIncrementalMemDataObject::WriteInt64(const char* name, const std::int64_t& value) {
    return Write(name, &CDataBuffer::SetInt64, value);
}

bool CIncrementalMemDataObject::WriteFloat(const char* name, const float& value) {
    return Write(name, &CDataBuffer::SetFloat, value);
}

bool CIncrementalMemDataObject::WriteDouble(const char* name, const double& value) {
    return Write(name, &CDataBuffer::SetDouble, value);
}

bool CIncrementalMemDataObject::WriteString(const char* name, const char* text) {
    return Write(name, &CDataBuffer::SetString, text);
}

bool CIncrementalMemDataObject::WriteData(const char* name, const void* block, unsigned size) {
    return Write(name, &CDataBuffer::SetData, block, size);
}

bool CIncrementalMemDataObject::WriteObject(const char* name, const ISerialize& source) {
    RemoveValue(name);
    const SEntries::Pointer* held = m_previous ? m_previous->m_entries->Find(name) : nullptr;
    auto object = std::make_unique<CIncrementalMemDataObject>(held ? (*held)->object.get() : nullptr, false, m_attributes);
    const bool written = source.Serialize(*object);
    // One that writes fewer names than before has changed, too.
    const bool unchanged = object->IsUnchanged() && object->m_entries->set.size() == (*held)->object->m_entries->set.size();
    m_unchanged = m_unchanged && unchanged;
    if (!written)
        return false;
    if (unchanged) {
        m_entries->set.insert(*held);
        return true;
    }
    auto entry = std::make_shared<SEntry>(name);
    entry->object = std::move(object);
    m_entries->set.insert(std::move(entry));
    return true;
}

bool CIncrementalMemDataObject::RemoveValue(const char* name) {
    m_entries->Remove(name);
    return true;
}

void CIncrementalMemDataObject::Clear() {
    m_entries->set.clear();
    m_unchanged = false;
}

void CIncrementalMemDataObject::SetPrevious(CIncrementalMemDataObject* previous) {
    m_previous = previous;
    m_unchanged = false;
}

void CIncrementalMemDataObject::ShareValues(const CIncrementalMemDataObject& other) {
    m_entries->set = other.m_entries->set;
    m_unchanged = false;
}

bool CIncrementalMemDataObject::BuildDifference(const CIncrementalMemDataObject& left, const CIncrementalMemDataObject& entered,
                                                CIncrementalMemDataObject& difference) {
    if (entered.m_previous != &left && left.m_previous != &entered)
        return false;
    difference.AddDifference(left, entered);
    return true;
}

void CIncrementalMemDataObject::AddDifference(const CIncrementalMemDataObject& left, const CIncrementalMemDataObject& entered) {
    m_incremental = false;
    for (const SEntries::Pointer& entry : entered.m_entries->set) {
        const char* name = entry->name.GetString();
        const SEntries::Pointer* held = left.m_entries->Find(name);
        if (held && *held == entry) {
            m_incremental = true;
            continue;
        }
        RemoveValue(name);
        if (!held || !(*held)->object || !entry->object) {
            m_entries->set.insert(entry);
            continue;
        }
        auto part = std::make_shared<SEntry>(name);
        part->object = std::make_unique<CIncrementalMemDataObject>(m_attributes);
        part->object->AddDifference(*(*held)->object, *entry->object);
        m_incremental = m_incremental || part->object->IsIncremental();
        m_entries->set.insert(std::move(part));
    }
}

}
