#include "gui/osx/Clipboard.h"

#include <limits>
#include <string>

#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Message.h"
#include "platform/foundation/Values.h"

namespace Nexel::System {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Send;
using Foundation::String;
using GUI::NativeObject;

namespace {

class CNSDataBuffer : public Core::IConstBuffer {
public:
    explicit CNSDataBuffer(NativeObject* data) : m_data(data) {}

    const void* GetData() const override { return Send<const void*>(m_data.Get(), "bytes"_sel); }
    std::size_t GetSize() const override { return static_cast<std::size_t>(Send<int>(m_data.Get(), "length"_sel)); }

private:
    Ref<> m_data;
};

class COSXClipboardFormatsIter : public Containers::IConstValueIterator<const char*> {
public:
    explicit COSXClipboardFormatsIter(NativeObject* types) : m_types(types) {}

    bool IsEnd() const override { return m_index < 0; }
    void Close() override { m_index = -1; }
    void First() override { GoTo(0); }
    void Next() override {
        if (!IsEnd())
            GoTo(m_index + 1);
    }
    const char* GetValue() const override { return m_name.c_str(); }

private:
    void GoTo(int index) {
        const bool exists = index < Send<int>(m_types.Get(), "count"_sel);
        m_index = exists ? index : -1;
        m_name = exists ? Foundation::GetText(Send<NativeObject*>(m_types.Get(), "objectAtIndex:"_sel, index)) : "";
    }

    Ref<> m_types;
    std::string m_name;
    int m_index = -1;
};

}

IClipboard& GetClipboard() {
    static CClipboard clipboard;
    return clipboard;
}

CClipboard::CClipboard(NativeObject* pasteboard) : m_pasteboard(pasteboard) {
    const GUI::OSX::CAutoreleasePool pool;
    if (!m_pasteboard)
        m_pasteboard = Send<NativeObject*>(Class::Find("NSPasteboard"), "generalPasteboard"_sel);
}

bool CClipboard::Clear() {
    Send<int>(m_pasteboard.Get(), "declareTypes:owner:"_sel, nullptr, nullptr);
    return m_pasteboard != nullptr;
}

bool CClipboard::SetData(const void* data, std::size_t size, const char* format) {
    if (!m_pasteboard || !format || size > static_cast<std::size_t>(std::numeric_limits<int>::max()))
        return false;
    const GUI::OSX::CAutoreleasePool pool;
    const Ref<> type = String::Create(format);
    if (!HasFormat(format))
        Send<int>(m_pasteboard.Get(), "addTypes:owner:"_sel, Foundation::Array::Create({type}), nullptr);
    return Send<bool>(m_pasteboard.Get(), "setData:forType:"_sel, Foundation::Data::Create(data, size), type);
}

bool CClipboard::HasFormat(const char* format) const {
    if (!m_pasteboard || !format)
        return false;
    const GUI::OSX::CAutoreleasePool pool;
    NativeObject* types = Send<NativeObject*>(m_pasteboard.Get(), "types"_sel);
    return types && Send<int>(types, "indexOfObject:"_sel, String::Create(format)) != Foundation::kNotFound;
}

int CClipboard::GetChangeCount() const {
    return m_pasteboard ? Send<int>(m_pasteboard.Get(), "changeCount"_sel) : -1;
}

Core::IConstBuffer* CClipboard::GetData(const char* format) const {
    if (!format)
        return nullptr;
    const GUI::OSX::CAutoreleasePool pool;
    NativeObject* data = Send<NativeObject*>(m_pasteboard.Get(), "dataForType:"_sel, String::Create(format));
    return data ? new CNSDataBuffer(data) : nullptr;
}

Containers::IConstValueIterator<const char*>* CClipboard::GetFormats() const {
    const GUI::OSX::CAutoreleasePool pool;
    return m_pasteboard ? new COSXClipboardFormatsIter(Send<NativeObject*>(m_pasteboard.Get(), "types"_sel)) : nullptr;
}

}
