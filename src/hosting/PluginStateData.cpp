#include "hosting/PluginStateData.h"

namespace Nexel::Audio::PluginHost {

using Serialization::IReadDataStream;

namespace {

/// Copies one value of a kind between documents.
template <class T>
bool Copy(const IReadDataStream& from, Serialization::CMemDataObject& to, const char* name,
          bool (IReadDataStream::*read)(const char*, T&) const, bool (Serialization::CMemDataObject::*write)(const char*, const T&)) {
    T value{};
    return (from.*read)(name, value) && (to.*write)(name, value);
}

}

bool CPluginStateData::ReadValue(IReadDataStream& stream, const SKey& key) {
    using CMemDataObject = Serialization::CMemDataObject;
    bool read = false;
    switch (key.kind) {
    case EKind::Bool: read = Copy(stream, m_values, key.name, &IReadDataStream::ReadBool, &CMemDataObject::WriteBool); break;
    case EKind::Int: read = Copy(stream, m_values, key.name, &IReadDataStream::ReadInt, &CMemDataObject::WriteInt); break;
    case EKind::Double: read = Copy(stream, m_values, key.name, &IReadDataStream::ReadDouble, &CMemDataObject::WriteDouble); break;
    case EKind::Text: {
        char* text = nullptr;
        read = stream.ReadString(key.name, text);
        const std::unique_ptr<char[]> owner(text);
        if (read)
            m_values.WriteString(key.name, text);
        break;
    }
    case EKind::Block: {
        void* block = nullptr;
        unsigned size = 0;
        read = stream.ReadData(key.name, block, size);
        const std::unique_ptr<char[]> owner(static_cast<char*>(block));
        if (read)
            m_values.WriteData(key.name, block, size);
        break;
    }
    }
    if (!read && !stream.IsIncremental())
        m_values.RemoveValue(key.name);
    return read;
}

bool CPluginStateData::Serialize(Serialization::IWriteDataStream& stream) const {
    m_values.CopyTo(stream);
    return true;
}

bool CPluginStateData::DeSerialize(IReadDataStream& stream) {
    bool ok = true;
    for (const SKey& key : m_keys)
        ok = (ReadValue(stream, key) || !key.required) && ok;
    return ok || stream.IsIncremental();
}

}
