#include "core/XmlDataObject.h"

#include "core/FileContent.h"
#include "core/ISerializable.h"
#include "core/StringFunctions.h"
#include "core/TextEncoder.h"
#include "core/XmlParse.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <string>
#include <type_traits>

#include <tinyxml2.h>

namespace Nexel::Serialization {

using namespace tinyxml2;

namespace {

constexpr const char* kNameAttribute = "name";
constexpr const char* kObjectKind = "OBJECT";

// Significant digits that bring a number back exactly.
constexpr int kFloatDigits = 11;
constexpr int kDoubleDigits = 20;

/// The text of a number, with a point in every locale.
class CNumberText {
public:
    explicit CNumberText(std::int64_t value) { *std::to_chars(m_text, m_text + sizeof m_text - 1, value).ptr = 0; }
    CNumberText(double value, int digits) {
        *std::to_chars(m_text, m_text + sizeof m_text - 1, value, std::chars_format::general, digits).ptr = 0;
    }
    const char* Get() const { return m_text; }

private:
    char m_text[64];
};

/// Reads the number that a text begins with. Whatever is no number leaves the value as it was.
template <class T>
void ParseNumber(const char* text, T& value) {
    text += std::strspn(text, " \t\n\v\f\r");
    const char* digits = text + (*text == '+' || *text == '-');
    if (*text == '+')
        ++text;
    // Infinities and other words are no numbers here.
    const bool isDigit = *digits >= '0' && *digits <= '9';
    if (!isDigit && !(std::is_floating_point_v<T> && *digits == '.'))
        return;

    T parsed{};
    const std::errc error = std::from_chars(text, text + std::strlen(text), parsed).ec;
    if (error == std::errc()) {
        value = parsed;
        return;
    }
    if constexpr (std::is_floating_point_v<T>) {
        // Too small is zero, too large is no number.
        double wide = 0.0;
        if (error == std::errc::result_out_of_range && Core::StrToDoubleClassic(text, &wide) > 0 &&
            std::isfinite(static_cast<T>(wide)))
            value = static_cast<T>(wide);
    }
}

void ParseNumber(const char* text, bool& value) {
    std::int64_t number = -1;
    ParseNumber(text, number);
    if (number == 0 || number == 1)
        value = number == 1;
}

template <class T>
bool ReadNumber(const char* text, T& value) {
    if (text)
        ParseNumber(text, value);
    return text != nullptr;
}

/// The library prints any name, but refuses the whole document when it meets one that it can't read.
bool CanStoreName(const char* name, EXmlStorageMode mode) {
    if (mode == kXmlTypedElements)
        return true;
    if (!XMLUtil::IsNameStartChar(static_cast<unsigned char>(*name)))
        return false;
    while (XMLUtil::IsNameChar(static_cast<unsigned char>(*name)))
        ++name;
    return !*name;
}

}

CXmlBaseDataObject::CXmlBaseDataObject(XMLElement* element, EXmlStorageMode mode, int version)
    : m_element(element), m_mode(mode), m_version(version) {}

const char* CXmlBaseDataObject::GetElementName() const {
    return m_element ? m_element->Name() : nullptr;
}

XMLElement* CXmlBaseDataObject::FindChild(const char* name) const {
    if (!m_element)
        return nullptr;
    if (m_mode != kXmlTypedElements)
        return m_element->FirstChildElement(name);
    XMLElement* child = m_element->FirstChildElement();
    while (child && !child->Attribute(kNameAttribute, name))
        child = child->NextSiblingElement();
    return child;
}

const char* CXmlBaseDataObject::GetValueText(const char* name) const {
    if (!m_element)
        return nullptr;
    if (m_mode == kXmlAttributes)
        return m_element->Attribute(name);
    const XMLElement* child = FindChild(name);
    return child ? child->GetText() : nullptr;
}

bool CXmlBaseDataObject::HasValue(const char* name) const {
    return m_element && ((m_mode == kXmlAttributes && m_element->FindAttribute(name)) || FindChild(name));
}

bool CXmlBaseDataObject::ReadBool(const char* name, bool& value) const {
    return ReadNumber(GetValueText(name), value);
}

bool CXmlBaseDataObject::ReadInt(const char* name, std::int32_t& value) const {
    return ReadNumber(GetValueText(name), value);
}

bool CXmlBaseDataObject::ReadInt64(const char* name, std::int64_t& value) const {
    return ReadNumber(GetValueText(name), value);
}

bool CXmlBaseDataObject::ReadFloat(const char* name, float& value) const {
    return ReadNumber(GetValueText(name), value);
}

bool CXmlBaseDataObject::ReadDouble(const char* name, double& value) const {
    return ReadNumber(GetValueText(name), value);
}

bool CXmlBaseDataObject::ReadString(const char* name, char*& text) const {
    const char* found = GetValueText(name);
    if (!found && !HasValue(name))
        return false;
    text = Core::DuplicateText(found ? found : "");
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, void*& block, unsigned& size) const {
    const char* text = GetValueText(name);
    if (!text && !HasValue(name))
        return false;
    block = Core::CTextDecoder::Base64DecodeAlloc(text, size);
    return true;
}

bool CXmlBaseDataObject::ReadDataInto(const char* name, void* destination, unsigned& size) const {
    const char* text = GetValueText(name);
    if (!text)
        return HasValue(name);
    const unsigned length = Core::CTextDecoder::Base64DecodedSize(text, static_cast<unsigned>(std::strlen(text)));
    const bool fits = !destination || size >= length;
    if (destination && fits)
        Core::CTextDecoder::Base64Decode(static_cast<char*>(destination), text);
    size = length;
    return fits;
}

bool CXmlBaseDataObject::ReadObject(const char* name, IDeSerialize& target) const {
    XMLElement* child = FindChild(name);
    if (!child)
        return false;
    CXmlBaseDataObject stream(child, m_mode, m_version);
    return target.DeSerialize(stream);
}

XMLElement* CXmlBaseDataObject::AppendChild(const char* name, const char* kind) {
    const bool typed = m_mode == kXmlTypedElements;
    XMLElement* child = m_element->InsertNewChildElement(typed ? kind : name);
    if (typed)
        child->SetAttribute(kNameAttribute, name);
    return child;
}

bool CXmlBaseDataObject::WriteText(const char* name, const char* kind, const char* text) {
    if (!CanStoreName(name, m_mode) || !RemoveValue(name))
        return false;
    if (m_mode == kXmlAttributes)
        m_element->SetAttribute(name, text);
    else
        AppendChild(name, kind)->InsertNewText(text);
    return true;
}

bool CXmlBaseDataObject::WriteBool(const char* name, const bool& value) {
    return WriteText(name, "BOOL", value ? "1" : "0");
}

bool CXmlBaseDataObject::WriteInt(const char* name, const std::int32_t& value) {
    return WriteText(name, "INTEGER", CNumberText(value).Get());
}

bool CXmlBaseDataObject::WriteInt64(const char* name, const std::int64_t& value) {
    return WriteText(name, "INTEGER64", CNumberText(value).Get());
}

bool CXmlBaseDataObject::WriteFloat(const char* name, const float& value) {
    return WriteText(name, "FLOAT", CNumberText(value, kFloatDigits).Get());
}

bool CXmlBaseDataObject::WriteDouble(const char* name, const double& value) {
    return WriteText(name, "DOUBLE", CNumberText(value, kDoubleDigits).Get());
}

bool CXmlBaseDataObject::WriteString(const char* name, const char* text) {
    return WriteText(name, "STRING", text ? text : "");
}

bool CXmlBaseDataObject::WriteData(const char* name, const void* block, unsigned size) {
    const std::unique_ptr<char[]> text(Core::CTextEncoder::Base64Encode(block, size));
    return WriteText(name, "DATA", text.get());
}

bool CXmlBaseDataObject::WriteObject(const char* name, const ISerialize& source) {
    if (!CanStoreName(name, m_mode) || !RemoveValue(name))
        return false;
    CXmlBaseDataObject stream(AppendChild(name, kObjectKind), m_mode, m_version);
    return source.Serialize(stream);
}

bool CXmlBaseDataObject::RemoveValue(const char* name) {
    if (!m_element)
        return false;
    if (m_mode == kXmlAttributes && m_element->FindAttribute(name))
        m_element->DeleteAttribute(name);
    if (XMLElement* child = FindChild(name))
        m_element->DeleteChild(child);
    return true;
}

void CXmlBaseDataObject::Clear() {
    if (!m_element)
        return;
    m_element->DeleteChildren();
    if (m_mode == kXmlAttributes) {
        while (const XMLAttribute* attribute = m_element->FirstAttribute())
            m_element->DeleteAttribute(attribute->Name());
    }
}

CXmlDocHolder::CXmlDocHolder(const char* rootName) : m_document(std::make_unique<XMLDocument>(true, PRESERVE_WHITESPACE)) {
    AppendRoot(rootName);
}

CXmlDocHolder::~CXmlDocHolder() = default;

void CXmlDocHolder::AppendRoot(const char* rootName) {
    m_document->InsertEndChild(m_document->NewDeclaration());
    m_document->InsertEndChild(m_document->NewElement(rootName));
}

CXmlDataObject::CXmlDataObject(const char* rootName, EXmlStorageMode mode)
    : CXmlDocHolder(rootName), CXmlBaseDataObject(m_document->RootElement(), mode, 0) {}

bool CXmlDataObject::LoadFile(const char* path) {
    std::string content;
    System::ReadFileContent(path, content);
    return Load(content);
}

bool CXmlDataObject::LoadFromMemory(const char* text, int length) {
    if (!text || length < -1)
        return Load({});
    return Load(length == -1 ? std::string_view(text) : std::string_view(text, static_cast<std::size_t>(length)));
}

bool CXmlDataObject::Load(std::string_view text) {
    SetElement(nullptr);
    m_document->Clear();
    if (ParseXml(text, *m_document))
        SetElement(m_document->RootElement());
    return m_document->RootElement() != nullptr;
}

bool CXmlDataObject::SaveFile(const char* path) const {
    // A document without elements could not be loaded again.
    if (!m_document->RootElement())
        return false;
    XMLPrinter printer;
    m_document->Print(&printer);
    return System::WriteFileContent(path, printer.CStr(), static_cast<std::size_t>(printer.CStrSize() - 1));
}

bool CXmlDataObject::SaveToMemory(char*& text) const {
    XMLPrinter printer(nullptr, true);
    m_document->Print(&printer);
    text = Core::DuplicateText(printer.CStr());
    return true;
}

void CXmlDataObject::CreateDocument(const char* rootName) {
    AppendRoot(rootName);
    SetElement(m_document->RootElement());
}

}
