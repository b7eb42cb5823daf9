#include "gui/osx/DropDownListWidgetBase.h"

#include "gui/osx/ActionTarget.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Values.h"
#include "platform/quartz/Font.h"

namespace Nexel::GUI::Widgets {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Send;
using Foundation::String;

CDropDownListWidgetBase::CDropDownListWidgetBase() : m_itemTarget(OSX::CreateMenuItemTarget(&m_onItemSelected, nullptr)) {
    SetSize({80, 25});
    SetCanBecomeKeyView(true);
}

void CDropDownListWidgetBase::OnUnlink() {
    // Each has the target, and the menu may be open.
    RemoveAllItems();
    OSX::SetMenuItemTargetMenu(m_itemTarget, nullptr);
}

bool CDropDownListWidgetBase::Create(IWidget& parent) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Class::Find("NSPopUpButton"), "CDropDownListWidgetBase"))
        return false;
    Send(m_native, "setPullsDown:"_sel, false);
    Send(m_native, "setAutoenablesItems:"_sel, false);
    if (m_font)
        Send(m_native, "setFont:"_sel, static_cast<void*>(m_font->GetNativeFont()));
    OSX::SetMenuItemTargetMenu(m_itemTarget, Send<NativeObject*>(m_native, "menu"_sel));
    return true;
}

int CDropDownListWidgetBase::AddItem(const char* text) {
    const int count = GetItemCount();
    InsertItem(count, text);
    return GetItemCount() > count ? count : -1;
}

int CDropDownListWidgetBase::InsertItem(int index, const char* text) {
    const OSX::CAutoreleasePool pool;
    const Ref<> item = Ref<>::Adopt(Class::Find("NSMenuItem")->CreateInstance());
    Send<NativeObject*>(item.Get(), "initWithTitle:action:keyEquivalent:"_sel, String::Create(text), OSX::GetMenuItemSelector(),
                        String::Create(""));
    Send(item.Get(), "setTarget:"_sel, m_itemTarget);
    Send(Send<NativeObject*>(m_native, "menu"_sel), "insertItem:atIndex:"_sel, item, index);
    return index;
}

int CDropDownListWidgetBase::GetItemCount() const {
    return Send<int>(m_native, "numberOfItems"_sel);
}

void CDropDownListWidgetBase::RemoveItem(int index) {
    if (HasItem(index))
        Send(m_native, "removeItemAtIndex:"_sel, index);
}

void CDropDownListWidgetBase::RemoveAllItems() {
    Send(m_native, "removeAllItems"_sel);
}

void CDropDownListWidgetBase::SelectItem(int index) {
    if (HasItem(index))
        Send(m_native, "selectItemAtIndex:"_sel, index);
}

int CDropDownListWidgetBase::GetSelectedItem() const {
    return Send<int>(m_native, "indexOfSelectedItem"_sel);
}

void CDropDownListWidgetBase::SetFont(const Graphics::IFont& font) {
    m_font.reset(font.Clone());
    Send(m_native, "setFont:"_sel, static_cast<void*>(m_font->GetNativeFont()));
}

void CDropDownListWidgetBase::OnItemSelected(int index) {
    Send(m_native, "setObjectValue:"_sel, Foundation::Number::Create(index));
    Send(m_native, "synchronizeTitleAndSelectedItem"_sel);
    const Core::CLifeWatch life(m_linkLife);
    IDropDownListEventsHandler& handler = GetEventsHandler();
    handler.OnBeginSelect();
    if (!life.IsOver())
        handler.OnSelect(index);
    if (!life.IsOver())
        handler.OnEndSelect();
}

}
