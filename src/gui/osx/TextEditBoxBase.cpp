#include "gui/osx/TextEditBoxBase.h"

#include <cstring>

#include "datamodel/ChangeCause.h"
#include "gui/Cursor.h"
#include "gui/osx/NativeCursor.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Application.h"
#include "platform/foundation/Values.h"
#include "platform/quartz/Font.h"

namespace Nexel::GUI::Widgets {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using Foundation::String;
using Private::COSXNativeNotificationEvent;
using Private::COSXNativeNSEvent;

namespace {

bool IsSameText(const char* a, const char* b) {
    return a && b ? std::strcmp(a, b) == 0 : a == b;
}

}

struct CTextEditBoxBase::SMethods {
    static CTextEditBoxBase* GetBox(NativeObject* self) { return static_cast<CTextEditBoxBase*>(OSX::GetWidgetBaseOfView(self)); }

    static void BeginEditing(NativeObject* self, Selector selector, NativeObject* notification) {
        CTextEditBoxBase* box = GetBox(self);
        if (!box)
            return;
        COSXNativeNotificationEvent event(self, selector, notification);
        box->DefaultProc(event);
        box->m_hasGesture = true;
        box->m_value.BeginCapture();
    }

    static void Change(NativeObject* self, Selector selector, NativeObject* notification) {
        CTextEditBoxBase* box = GetBox(self);
        if (!box)
            return;
        DataModel::CChangeCause::BeginWrite();
        box->m_modified = true;
        COSXNativeNotificationEvent event(self, selector, notification);
        box->DefaultProc(event);
        if (box->m_changeOnType)
            box->WriteTypedText();
    }

    static void EndEditing(NativeObject* self, Selector selector, NativeObject* notification) {
        CTextEditBoxBase* box = GetBox(self);
        if (!box)
            return;
        const Ref<> keep(self);
        const Core::CLifeWatch life(box->m_linkLife);
        box->EndEdit();
        if (life.IsOver())
            return;
        COSXNativeNotificationEvent event(self, selector, notification);
        box->DefaultProc(event);
    }

    static bool PerformKeyEquivalent(NativeObject* self, Selector selector, NativeObject* argument) {
        CTextEditBoxBase* box = GetBox(self);
        COSXNativeNSEvent event(self, selector, argument);
        return box && box->PerformKeyEquivalent(event);
    }
};

CTextEditBoxBase::CTextEditBoxBase(DataModel::TICaptureValue<const char*>& value)
    : m_value(value),
      m_textColor(OSX::GetSystemColor(OSX::ESystemColor::Text)),
      m_backgroundColor(OSX::GetSystemColor(OSX::ESystemColor::TextBackground)),
      m_editBackgroundColor(m_backgroundColor) {
    m_value.GetValueChangedEvent().AddListener(m_onValueChanged);
    SetCursor(std::unique_ptr<ICursor>(CCursor::CreateSystemCursor(ESystemCursor::Text)).get());
    SetSize({75, 23});
    SetCanBecomeKeyView(true);
}

CTextEditBoxBase::~CTextEditBoxBase() {
    RemoveView();
    m_value.GetValueChangedEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onValueChanged));
}

void CTextEditBoxBase::EndEdit() {
    const DataModel::CChangeCause typed(DataModel::ECause::User);
    const Core::CLifeWatch life(m_life);
    if (std::exchange(m_modified, false))
        m_value.SetValue(GetText());
    if (!life.IsOver() && std::exchange(m_hasGesture, false))
        m_value.EndCapture();
}

Class* CTextEditBoxBase::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = CWidget::CreateNativeClass(baseClass, role);
    if (!created)
        return nullptr;
    created->AddMethod("textDidBeginEditing:"_sel, &SMethods::BeginEditing);
    created->AddMethod("textDidChange:"_sel, &SMethods::Change);
    created->AddMethod("textDidEndEditing:"_sel, &SMethods::EndEditing);
    created->AddMethod("performKeyEquivalent:"_sel, &SMethods::PerformKeyEquivalent);
    return created;
}

bool CTextEditBoxBase::Create(IWidget& parent) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Class::Find("NSTextField"), "CTextEditBoxBase"))
        return false;
    if (m_font)
        Send(m_native, "setFont:"_sel, static_cast<void*>(m_font->GetNativeFont()));
    ApplyColor("setTextColor:"_sel, m_textColor);
    ApplyColor("setBackgroundColor:"_sel, m_backgroundColor);
    Send(m_native, "setBordered:"_sel, m_bordered);
    SetText(m_value.GetValue());
    return true;
}

void CTextEditBoxBase::SetText(const char* text) {
    Send(m_native, "setStringValue:"_sel, String::Create(text));
}

const char* CTextEditBoxBase::GetText() const {
    return Send<const char*>(Send<NativeObject*>(m_native, "stringValue"_sel), "UTF8String"_sel);
}

void CTextEditBoxBase::SelectText() {
    Send(m_native, "selectText:"_sel, nullptr);
}

void CTextEditBoxBase::SetEditable(bool editable) {
    Send(m_native, "setEditable:"_sel, editable);
}

void CTextEditBoxBase::SetBordered(bool bordered) {
    m_bordered = bordered;
    Send(m_native, "setBordered:"_sel, bordered);
}

void CTextEditBoxBase::ApplyColor(Selector setter, const Graphics::CRGBColor& color) {
    Send(m_native, setter, Ref<>::Adopt(OSX::ColorToNative(color)));
}

void CTextEditBoxBase::SetTextColor(const Graphics::CRGBColor& color) {
    m_textColor = color;
    ApplyColor("setTextColor:"_sel, color);
}

void CTextEditBoxBase::SetBackgroundColor(const Graphics::CRGBColor& color) {
    m_backgroundColor = color;
    ApplyColor("setBackgroundColor:"_sel, color);
}

void CTextEditBoxBase::SetFont(const Graphics::IFont& font) {
    m_font.reset(font.Clone());
    Send(m_native, "setFont:"_sel, static_cast<void*>(m_font->GetNativeFont()));
}

void CTextEditBoxBase::WriteTypedText() {
    const Core::CLifeWatch life(m_life);
    const bool wasUpdating = std::exchange(m_updating, true);
    m_value.SetValue(GetText());
    if (life.IsOver())
        return;
    m_updating = wasUpdating;
    m_valueOfTypedText = m_value.GetValue();
}

void CTextEditBoxBase::Invalidate() {
    CWidget::Invalidate();
    if (m_updating || !m_native)
        return;
    // The value may write what is typed in its own way; that is shown when the edit ends.
    if (m_modified && m_changeOnType && m_valueOfTypedText == m_value.GetValue())
        return;
    m_updating = true;
    // A field that is being typed into must not be set to what it says already.
    if (!IsSameText(GetText(), m_value.GetValue()))
        SetText(m_value.GetValue());
    m_updating = false;
}

void CTextEditBoxBase::OnNSEvent(COSXNativeNSEvent& event) {
    const Core::CLifeWatch life(m_linkLife);
    CWidget::OnNSEvent(event);
    if (!life.IsOver() && Send<int>(event.GetNSEvent(), "type"_sel) == AppKit::kKeyUp &&
        OSXGUIUtils::TranslateKeyCode(event.GetNSEvent()) == EKey::Return)
        m_returnEvent.Notify();
}

bool CTextEditBoxBase::PerformKeyEquivalent(COSXNativeNSEvent& event) {
    constexpr unsigned modifiers = 0xffff0000u;
    if (HasFocus() && (Send<unsigned>(event.GetNSEvent(), "modifierFlags"_sel) & modifiers) == AppKit::kCommandKey) {
        const std::string& key = Foundation::GetText(Send<NativeObject*>(event.GetNSEvent(), "charactersIgnoringModifiers"_sel));
        struct SShortcut {
            const char* key;
            Selector action;
        };
        for (const SShortcut& shortcut :
             {SShortcut{"x", "cut:"_sel}, {"c", "copy:"_sel}, {"v", "paste:"_sel}, {"a", "selectAll:"_sel}})
            if (key == shortcut.key)
                return Send<bool>(&AppKit::Application::Get(), "sendAction:to:from:"_sel, shortcut.action, nullptr, m_native);
    }
    Private::TOSXNativeEvent<bool, NativeObject*> fallback(event.GetObject(), event.GetSelector(), event.GetNSEvent());
    DefaultProc(fallback);
    return fallback.result;
}

}
