#include "core/TypeSerializer.h"

#include "core/TextEncoder.h"

#include <string>

namespace Nexel::Serialization {

namespace {

// A key of its own for every class: an incremental document then never mixes the values of two classes.
std::unique_ptr<char[]> MakeContentKey(const char* typeId) {
    const std::string source = std::string("content") + typeId;
    return std::unique_ptr<char[]>(Core::CTextEncoder::Base64Encode(source.data(), static_cast<unsigned>(source.size())));
}

}

bool CTypeSerializer::Serialize(IWriteDataStream& stream) const {
    if (!stream.WriteBool("isNull", m_object == nullptr))
        return false;
    const char* typeId = m_object ? m_object->GetTypeId() : nullptr;
    if (!typeId)
        return true;
    return stream.WriteString("type", typeId) && stream.WriteObject(MakeContentKey(typeId).get(), *m_object);
}

bool ReadTypeContent(const IReadDataStream& stream, const char* typeId, IDeSerialize& object) {
    return (typeId && stream.ReadObject(MakeContentKey(typeId).get(), object)) || stream.ReadObject("content", object);
}

bool CTypeDeSerializerTester::DeSerialize(IReadDataStream& stream) {
    incremental = stream.IsIncremental();
    visited = true;
    if (incremental) {
        bool isNull = false;
        hasIsNull = stream.ReadBool("isNull", isNull);
        char* type = nullptr;
        hasType = stream.ReadString("type", type);
        delete[] type;
    }
    return true;
}

}
