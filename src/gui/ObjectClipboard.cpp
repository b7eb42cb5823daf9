#include "gui/ObjectClipboard.h"

#include <cstring>
#include <memory>
#include <string_view>

#include "core/ObjectFactory.h"
#include "core/XmlDataObject.h"

namespace Nexel::Serialization {
namespace {

constexpr std::string_view kFormatPrefix = "_TarvelAudio_-[";
constexpr std::string_view kFormatSeparator = "]-";

/// False when the entry is gone or is no document.
bool LoadEntry(const System::IClipboard& clipboard, const Core::CCharString& format, CXmlDataObject& document) {
    const std::unique_ptr<Core::IConstBuffer> data(clipboard.GetData(format.GetString()));
    if (!data || !data->GetData())
        return false;
    // Other programs may have left out the zero at the end.
    const auto* text = static_cast<const char*>(data->GetData());
    return document.LoadFromMemory(text, static_cast<int>(strnlen(text, data->GetSize())));
}

bool FindFormat(const System::IClipboard& clipboard, const char* type, const char* applicativeType, Core::CCharString& found) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> format(clipboard.GetFormats());
    if (!format)
        return false;
    for (format->First(); !format->IsEnd(); format->Next()) {
        if (!CObjectClipboard::MatchFormat(format->GetValue(), type, applicativeType))
            continue;
        found = format->GetValue();
        return true;
    }
    return false;
}

/// The class of the object in an entry; none for an entry that doesn't tell.
std::unique_ptr<char[]> ReadClassId(const System::IClipboard& clipboard, const Core::CCharString& format) {
    CXmlDataObject document("Root", kXmlAttributes);
    char* classId = nullptr;
    if (LoadEntry(clipboard, format, document))
        document.ReadString("DataType", classId);
    return std::unique_ptr<char[]>(classId);
}

}

Core::CCharString CObjectClipboard::MakeFormatName(const char* type, const char* applicativeType) {
    Core::CCharString name(kFormatPrefix.data());
    name.Append(applicativeType);
    name.Append(kFormatSeparator.data());
    name.Append(type);
    return name;
}

const char* CObjectClipboard::GetFormatType(const char* format, const char* applicativeType) {
    const std::string_view name(format);
    if (!name.starts_with(kFormatPrefix))
        return nullptr;
    const std::size_t end = name.find(kFormatSeparator, kFormatPrefix.size());
    if (end == name.npos)
        return nullptr;
    if (applicativeType && name.substr(kFormatPrefix.size(), end - kFormatPrefix.size()) != applicativeType)
        return nullptr;
    return format + end + kFormatSeparator.size();
}

bool CObjectClipboard::MatchFormat(const char* format, const char* type, const char* applicativeType) {
    const char* formatType = GetFormatType(format, applicativeType);
    return formatType && (!type || std::strcmp(formatType, type) == 0 || Runtime::IsObjectRegistered(formatType, type));
}

bool CObjectClipboard::Copy(const ITypeSerializable& object, const char* type, const char* applicativeType) {
    const char* classId = object.GetTypeId();
    return CopyDocument(object, classId, type ? type : classId, applicativeType);
}

bool CObjectClipboard::Copy(const ISerialize& object, const char* type, const char* applicativeType) {
    return CopyDocument(object, nullptr, type, applicativeType);
}

bool CObjectClipboard::CopyDocument(const ISerialize& object, const char* classId, const char* type, const char* applicativeType) {
    CXmlDataObject document("ClipboardData", kXmlAttributes);
    if (classId && !document.WriteString("DataType", classId))
        return false;
    char* text = nullptr;
    if (!document.WriteObject("Data", object) || !document.SaveToMemory(text))
        return false;
    const std::unique_ptr<char[]> owned(text);
    return m_clipboard.SetData(text, std::strlen(text) + 1, MakeFormatName(type, applicativeType).GetString());
}

bool CObjectClipboard::CanPaste(const char* type, const char* applicativeType) const {
    Core::CCharString format;
    return FindFormat(m_clipboard, type, applicativeType, format);
}

bool CObjectClipboard::Paste(IDeSerialize& object, const char* type, const char* applicativeType) const {
    Core::CCharString format;
    CXmlDataObject document("Root", kXmlAttributes);
    return FindFormat(m_clipboard, type, applicativeType, format) && LoadEntry(m_clipboard, format, document) &&
           document.ReadObject("Data", object);
}

bool CObjectClipboard::CanCreateObject(const char* interfaceId, const char* applicativeType) const {
    Core::CCharString format;
    if (!interfaceId || !FindFormat(m_clipboard, interfaceId, applicativeType, format))
        return false;
    // The name of most entries says it already.
    if (Runtime::IsObjectRegistered(GetFormatType(format.GetString(), nullptr), interfaceId))
        return true;
    const std::unique_ptr<char[]> classId = ReadClassId(m_clipboard, format);
    return classId && Runtime::IsObjectRegistered(classId.get(), interfaceId);
}

void* CObjectClipboard::CreateObject(const char* interfaceId, const char* applicativeType) const {
    Core::CCharString format;
    if (!interfaceId || !FindFormat(m_clipboard, interfaceId, applicativeType, format))
        return nullptr;
    const std::unique_ptr<char[]> classId = ReadClassId(m_clipboard, format);
    return classId ? Runtime::CreateObject(classId.get(), interfaceId) : nullptr;
}

}
