#include "platform/appkit/Pasteboard.h"

#include <algorithm>

#include "platform/appkit/Application.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace AppKit {

namespace {

__attribute__((init_priority(103))) Ref<Pasteboard> generalPasteboard;

// clang-format off
const NativeClass<Pasteboard> pasteboardClass("NSObject", {
    Method<&Pasteboard::DeclareTypes>("declareTypes:owner:"),
    Method<&Pasteboard::AddTypes>("addTypes:owner:"),
    Method<&Pasteboard::GetTypes>("types"),
    Method<&Pasteboard::SetData>("setData:forType:"),
    Method<&Pasteboard::GetData>("dataForType:"),
    Method<&Pasteboard::GetChangeCount>("changeCount"),
}, {Method("generalPasteboard", +[](Object*, Selector) -> Object* { return &Pasteboard::GetGeneral(); })});
// clang-format on

}

Pasteboard& Pasteboard::GetGeneral() {
    if (!generalPasteboard)
        generalPasteboard = Make<Pasteboard>();
    return *generalPasteboard;
}

void Pasteboard::Refresh() {
    const std::optional<IBackend::Clipboard> foreign = Application::Get().GetBackend().GetClipboard();
    if (!foreign)
        return;
    m_entries.clear();
    for (const auto& [type, data] : *foreign)
        m_entries.push_back({type, data, true});
    ++m_changeCount;
}

int Pasteboard::DeclareTypes(Object* types, Object* owner) {
    Refresh();
    m_entries.clear();
    ++m_changeCount;
    AddTypes(types, owner);
    Application::Get().GetBackend().SetClipboard({});
    return m_changeCount;
}

int Pasteboard::AddTypes(Object* object, Object*) {
    const Array* const types = Cast<Array>(object);
    for (int i = 0; types && i < types->GetCount(); ++i) {
        const std::string& type = GetText(types->Get(i));
        if (std::none_of(m_entries.begin(), m_entries.end(), [&](const Entry& each) { return each.type == type; }))
            m_entries.push_back({type, "", false});
    }
    return m_changeCount;
}

Object* Pasteboard::GetTypes() {
    Refresh();
    const Ref<Array> types = Array::Create();
    for (const Entry& entry : m_entries)
        types->Add(String::Create(entry.type.c_str()));
    return Autorelease(Retain(types.Get()));
}

bool Pasteboard::SetData(Object* object, Object* type) {
    const Data* const data = Cast<Data>(object);
    const auto entry = std::find_if(m_entries.begin(), m_entries.end(), [&](const Entry& each) { return each.type == GetText(type); });
    if (!data || entry == m_entries.end())
        return false;
    entry->data.assign(static_cast<const char*>(data->GetBytes()), data->GetBytes() ? data->GetLength() : 0);
    entry->isSet = true;
    IBackend::Clipboard content;
    for (const Entry& each : m_entries)
        if (each.isSet)
            content.emplace_back(each.type, each.data);
    Application::Get().GetBackend().SetClipboard(content);
    return true;
}

Object* Pasteboard::GetData(Object* type) {
    Refresh();
    for (const Entry& entry : m_entries)
        if (entry.isSet && entry.type == GetText(type))
            return Autorelease(Data::Create(entry.data.data(), entry.data.size()).Detach());
    return nullptr;
}

int Pasteboard::GetChangeCount() {
    Refresh();
    return m_changeCount;
}

std::string Pasteboard::GetPlainText() {
    const Data* const data = Cast<Data>(GetData(String::Create(kTextPasteboardType)));
    return data && data->GetBytes() ? std::string(static_cast<const char*>(data->GetBytes()), data->GetLength()) : "";
}

void Pasteboard::SetPlainText(const std::string& text) {
    DeclareTypes(Array::Create({String::Create(kTextPasteboardType)}), nullptr);
    SetData(Data::Create(text.data(), text.size()), String::Create(kTextPasteboardType));
}

}
