#include "gui/osx/Menu.h"

#include "core/Ownership.h"
#include "datamodel/IAction.h"
#include "gui/IWidget.h"
#include "gui/osx/ActionTarget.h"
#include "gui/osx/NativeGeometry.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI {

using DataModel::Objects::IConstAction;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using Foundation::String;

/// What an item of the menu stands for: an action or another menu.
class CMenuBase::CItemData {
public:
    CItemData(CMenuBase& owner, int index, IConstAction* action, IMenu* subMenu, bool owned)
        : m_owner(owner), m_index(index), m_action(action, owned), m_subMenu(subMenu, owned) {
        if (action)
            action->GetEnableChangeEvent().AddListener(m_onEnableChanged);
        if (subMenu)
            subMenu->GetSelectEventProvider().AddListener(m_owner.m_onSubMenuSelect);
    }
    ~CItemData() { Disconnect(); }

    void Disconnect() {
        if (!std::exchange(m_connected, false))
            return;
        if (IConstAction* action = GetAction())
            action->GetEnableChangeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onEnableChanged));
        if (IMenu* subMenu = GetSubMenu())
            subMenu->GetSelectEventProvider().RemoveListener(static_cast<const Core::ICommand*>(&m_owner.m_onSubMenuSelect));
    }

    IConstAction* GetAction() const { return m_action.GetObject(); }
    IMenu* GetSubMenu() const { return m_subMenu.GetObject(); }

private:
    void FollowEnabled() { m_owner.SetItemEnabled(m_index, GetAction()->IsEnabled()); }

    CMenuBase& m_owner;
    int m_index;
    Core::TOwnership<IConstAction> m_action;
    Core::TOwnership<IMenu> m_subMenu;
    Core::TCommand<CItemData> m_onEnableChanged{this, &CItemData::FollowEnabled};
    bool m_connected = true;
};

CMenuBase::CMenuBase(const char* title) {
    const OSX::CAutoreleasePool pool;
    m_menu = Ref<>::Adopt(Foundation::Create("NSMenu"));
    Send(m_menu.Get(), "setAutoenablesItems:"_sel, false);
    Send(m_menu.Get(), "setTitle:"_sel, String::Create(title));
    m_itemTarget = OSX::CreateMenuItemTarget(&m_onItemSelected, m_menu);
}

CMenuBase::~CMenuBase() {
    CMenuBase::Clear(false);
}

const char* CMenuBase::GetTitle() const {
    return Send<const char*>(Send<NativeObject*>(m_menu.Get(), "title"_sel), "UTF8String"_sel);
}

NativeObject* CMenuBase::AddNativeItem(const char* title, Selector action, const char* keyEquivalent) {
    NativeObject* item = Send<NativeObject*>(m_menu.Get(), "addItemWithTitle:action:keyEquivalent:"_sel, String::Create(title), action,
                                             String::Create(keyEquivalent));
    if (action)
        Send(item, "setTarget:"_sel, m_itemTarget);
    return item;
}

int CMenuBase::AddItemData(std::unique_ptr<CItemData> data) {
    m_items.push_back(std::move(data));
    return static_cast<int>(m_items.size()) - 1;
}

int CMenuBase::AddItem(IConstAction* action, bool owned, const char* keyEquivalent) {
    const OSX::CAutoreleasePool pool;
    AddNativeItem(action->GetInfo().GetName(), OSX::GetMenuItemSelector(), keyEquivalent);
    const int index = static_cast<int>(m_items.size());
    AddItemData(std::make_unique<CItemData>(*this, index, action, nullptr, owned));
    SetItemEnabled(index, action->IsEnabled());
    return index;
}

int CMenuBase::AddItem(const char* title, const char* keyEquivalent) {
    const OSX::CAutoreleasePool pool;
    AddNativeItem(title, OSX::GetMenuItemSelector(), keyEquivalent);
    return AddItemData(nullptr);
}

int CMenuBase::AddSeparator() {
    const OSX::CAutoreleasePool pool;
    Send(m_menu.Get(), "addItem:"_sel, Send<NativeObject*>(Class::Find("NSMenuItem"), "separatorItem"_sel));
    return AddItemData(nullptr);
}

int CMenuBase::AddSubMenu(IMenu* menu, bool owned) {
    const OSX::CAutoreleasePool pool;
    NativeObject* item = AddNativeItem(menu->GetTitle(), {}, nullptr);
    Send(m_menu.Get(), "setSubmenu:forItem:"_sel, menu->GetNativeMenu(), item);
    return AddItemData(std::make_unique<CItemData>(*this, static_cast<int>(m_items.size()), nullptr, menu, owned));
}

void CMenuBase::Clear(bool recursive) {
    if (recursive)
        for (const auto& item : m_items)
            if (item && item->GetSubMenu())
                item->GetSubMenu()->Clear(true);
    m_items.clear();
    while (Send<int>(m_menu.Get(), "numberOfItems"_sel) > 0)
        Send(m_menu.Get(), "removeItemAtIndex:"_sel, 0);
}

void CMenuBase::DetachItems(bool recursive) {
    for (const auto& item : m_items) {
        if (!item)
            continue;
        if (recursive && item->GetSubMenu())
            item->GetSubMenu()->DetachItems(true);
        item->Disconnect();
    }
}

void CMenuBase::SetItemChecked(int index, bool checked) {
    Send(Send<NativeObject*>(m_menu.Get(), "itemAtIndex:"_sel, index), "setState:"_sel, checked ? 1 : 0);
}

void CMenuBase::SetItemEnabled(int index, bool enabled) {
    Send(Send<NativeObject*>(m_menu.Get(), "itemAtIndex:"_sel, index), "setEnabled:"_sel, enabled);
}

void CMenuBase::OnItemSelected(int index) {
    const Core::CLifeWatch life(m_life);
    ExecuteItem(index);
    if (!life.IsOver())
        m_selectEvent.Notify();
}

void CMenuBase::ExecuteItem(int index) {
    const bool exists = index >= 0 && index < static_cast<int>(m_items.size()) && m_items[index];
    if (IConstAction* action = exists ? m_items[index]->GetAction() : nullptr)
        action->Execute();
}

int CPopupMenu::Show(const IWidget& widget, const Core::C2DPoint& position) {
    return ShowInView(widget.GetNativeHandle(), position);
}

int CPopupMenu::ShowInView(NativeObject* view, const Core::C2DPoint& position) {
    const OSX::CAutoreleasePool pool;
    Core::C2DPoint inView = position;
    OSX::ScreenToView(view, inView);
    const Foundation::Rect frame = OSXGUIUtils::CReference::OfView(view).ToNative(Core::C2DRectangle(inView, Core::C2DSize(10, 10)));

    const Ref<> cell = Ref<>::Adopt(Class::Find("NSPopUpButtonCell")->CreateInstance());
    Send<NativeObject*>(cell.Get(), "initTextCell:pullsDown:"_sel, String::Create(""), false);
    Send(cell.Get(), "setAltersStateOfSelectedItem:"_sel, false);
    Send(cell.Get(), "setAutoenablesItems:"_sel, false);
    Send(cell.Get(), "setMenu:"_sel, GetNativeMenu());
    Send(cell.Get(), "selectItemAtIndex:"_sel, 0);

    int chosen = -1;
    m_chosen = &chosen;
    const Core::CLifeWatch life(m_life);
    Send(cell.Get(), "performClickWithFrame:inView:"_sel, frame, view);
    if (!life.IsOver())
        m_chosen = nullptr;
    return chosen;
}

void CPopupMenu::ExecuteItem(int index) {
    // First, because the action may delete the menu.
    if (m_chosen)
        *m_chosen = index;
    CMenuBase::ExecuteItem(index);
}

}
