#include "gui/osx/TabWidget.h"

#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::Widgets {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;

namespace {

constexpr const char* kCommandVariable = "m_callbackMember";

/// Tells a command which page was selected.
Ref<> CreateDelegate(Core::TIArgCommand<int>* command) {
    static Class* const delegateClass = [] {
        Class* created = OSX::AllocateClass("CTabWidget_COSXTabWidgetTarget");
        created->AddMethod(
            "tabView:didSelectTabViewItem:"_sel, +[](NativeObject* self, Selector, NativeObject* tabView, NativeObject* item) {
                auto* command = static_cast<Core::TIArgCommand<int>*>(Foundation::GetVariable(self, kCommandVariable));
                if (tabView && command)
                    command->Execute(Send<int>(tabView, "indexOfTabViewItem:"_sel, item));
            });
        OSX::AddPointerVariable(created, kCommandVariable);
        OSX::RegisterClass(created);
        return created;
    }();
    Ref<> delegate = Ref<>::Adopt(delegateClass->CreateInstance());
    Foundation::SetVariable(delegate, kCommandVariable, command);
    return delegate;
}

}

CTabWidget::CTabWidget() : m_delegate(CreateDelegate(&m_onSelected)) {
    SetSize({200, 200});
    SetCanBecomeKeyView(true);
}

void CTabWidget::OnUnlink() {
    Send(m_native, "setDelegate:"_sel, nullptr);
}

bool CTabWidget::Create(IWidget& parent) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Class::Find("NSTabView"), "CTabWidget"))
        return false;
    Send(m_native, "setDelegate:"_sel, m_delegate);
    SelectStored();
    return true;
}

void CTabWidget::AddTab(ICreatableWidget& widget, const char* label) {
    const OSX::CAutoreleasePool pool;
    const Ref<> item = Ref<>::Adopt(Class::Find("NSTabViewItem")->CreateInstance());
    Send<NativeObject*>(item.Get(), "initWithIdentifier:"_sel, nullptr);
    Send(item.Get(), "setLabel:"_sel, Foundation::String::Create(label));
    if (!widget.IsSystemObjectCreated())
        widget.Create(static_cast<IWidget&>(*this));

    const Ref<> view(widget.GetNativeHandle());
    Send(view.Get(), "removeFromSuperview"_sel);
    Send(item.Get(), "setView:"_sel, view);
    Send(m_native, "addTabViewItem:"_sel, item);
    if (Send<int>(m_native, "numberOfTabViewItems"_sel) == 1)
        Send(m_native, "selectTabViewItem:"_sel, item);
    widget.SetPosition({0, 0});
}

void CTabWidget::SelectTab(int index) {
    m_selected = index;
    SelectStored();
}

void CTabWidget::SelectStored() {
    if (m_selected >= 0 && m_selected < Send<int>(m_native, "numberOfTabViewItems"_sel))
        Send(m_native, "selectTabViewItemAtIndex:"_sel, m_selected);
}

int CTabWidget::GetSelectedTab() const {
    if (NativeObject* item = Send<NativeObject*>(m_native, "selectedTabViewItem"_sel))
        m_selected = Send<int>(m_native, "indexOfTabViewItem:"_sel, item);
    return m_selected;
}

void CTabWidget::RemoveAllTabs() {
    // The selection that is stored outlasts the pages.
    Send(m_native, "setDelegate:"_sel, nullptr);
    while (NativeObject* item = Send<NativeObject*>(m_native, "tabViewItemAtIndex:"_sel, 0))
        Send(m_native, "removeTabViewItem:"_sel, item);
    Send(m_native, "setDelegate:"_sel, m_delegate);
}

}
