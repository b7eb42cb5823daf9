#include "SkinEngine/model/DefineParser.h"

#include "core/IMessageLog.h"
#include "core/SerializationTemplates.h"
#include "core/StringFunctions.h"

namespace Nexel::AppEngine {
namespace {

constexpr const char* kBaseType = "base_type";

using CStoredDefinition = Serialization::TSerializableNamedPointer<Serialization::CSerializableNamedAttributes>;

void Report(Core::IMessageLog* log, int type, const char* elementName, const char* problem) {
    if (!log)
        return;
    Core::CCharString text(elementName);
    text.Append(problem);
    log->Log(type, text.GetString(), 0);
}

}

void CDefineParser::Define(const char* elementName, const Containers::IConstNamedAttributes& attributes) {
    const bool isKnown = GetBaseType(elementName);
    Undefine(elementName);
    AddDefinition(elementName, attributes);
    if (isKnown)
        Report(m_log, Core::IMessageLog::Warning, elementName,
               ": this element has already been defined. The new definition overrides the previous one.");
}

bool CDefineParser::AddDefinition(const char* elementName, const Containers::IConstNamedAttributes& attributes) {
    const char* baseType = attributes.GetAttribute(kBaseType);
    if (!baseType) {
        Report(m_log, Core::IMessageLog::Error, elementName,
               ": invalid definition, the mandatory 'base_type' attribute is not defined");
        return false;
    }
    if (Core::StrEquals(baseType, elementName)) {
        Report(m_log, Core::IMessageLog::Error, elementName, ": base_type cannot be the same as the defined element name.");
        return false;
    }
    m_definitions[Core::CCharString(elementName)] = attributes;
    return true;
}

void CDefineParser::Undefine(const char* elementName) {
    const auto position = Core::FindText(m_definitions, elementName);
    if (position != m_definitions.end())
        m_definitions.erase(position);
}

void CDefineParser::Clear() {
    m_definitions.clear();
}

const char* CDefineParser::ApplyDefinition(const char* elementName, Containers::INamedAttributes& attributes) const {
    const auto position = Core::FindText(m_definitions, elementName);
    if (position == m_definitions.end())
        return nullptr;

    const Containers::CNamedAttributes& defaults = position->second;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(defaults.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next())
        if (!attributes.GetAttribute(name->GetValue()))
            attributes.SetAttribute(name->GetValue(), defaults.GetAttribute(name->GetValue()));
    return defaults.GetAttribute(kBaseType);
}

const char* CDefineParser::GetBaseType(const char* elementName) const {
    const auto position = Core::FindText(m_definitions, elementName);
    return position == m_definitions.end() ? nullptr : position->second.GetAttribute(kBaseType);
}

bool CDefineParser::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("itemsCount", static_cast<std::int32_t>(m_definitions.size()));
    Serialization::CItemKeys keys("item");
    int index = 0;
    for (const auto& [name, attributes] : m_definitions) {
        Containers::CNamedAttributes copy(attributes);
        Serialization::CSerializableNamedAttributes content(copy);
        if (!stream.WriteObject(keys.Item(index++), CStoredDefinition(name.GetString(), &content))) {
            ok = false;
            break;
        }
    }
    return ok;
}

bool CDefineParser::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t count = 0;
    if (!stream.ReadInt("itemsCount", count))
        return false;
    Serialization::CItemKeys keys("item");
    for (int index = 0; index < count; ++index) {
        Containers::CNamedAttributes attributes;
        Serialization::CSerializableNamedAttributes content(attributes);
        CStoredDefinition definition("", &content);
        if (!stream.ReadObject(keys.Item(index), definition))
            return false;
        m_definitions.emplace(definition.name, attributes);
    }
    return true;
}

}
