#pragma once

#include <memory>
#include <vector>

#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/Geometry.h"
#include "core/Life.h"
#include "gui/IMenu.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI {

class CMenuBase : public virtual IMenu {
public:
    ~CMenuBase() override;
    CMenuBase(const CMenuBase&) = delete;
    CMenuBase& operator=(const CMenuBase&) = delete;

    const char* GetTitle() const override;
    int AddItem(DataModel::Objects::IConstAction* action, bool owned, const char* keyEquivalent = nullptr) override;
    int AddItem(const char* title, const char* keyEquivalent = nullptr) override;
    int AddSeparator() override;
    int AddSubMenu(IMenu* menu, bool owned) override;
    void Clear(bool recursive) override;
    void DetachItems(bool recursive) override;
    void SetItemChecked(int index, bool checked) override;
    void SetItemEnabled(int index, bool enabled) override;
    Core::IEventProvider& GetSelectEventProvider() const override { return m_selectEvent; }
    NativeObject* GetNativeMenu() const override { return m_menu; }

protected:
    explicit CMenuBase(const char* title);

    /// Runs the item's action, if it has one.
    virtual void ExecuteItem(int index);

    /// An item's action may delete the menu.
    Core::CLife m_life;

private:
    class CItemData;

    void OnItemSelected(int index);
    void NotifySelect() { m_selectEvent.Notify(); }
    NativeObject* AddNativeItem(const char* title, Foundation::Selector action, const char* keyEquivalent);
    int AddItemData(std::unique_ptr<CItemData> data);

    mutable Core::CEventProvider m_selectEvent;
    Core::TArgCommand<CMenuBase, int> m_onItemSelected{this, &CMenuBase::OnItemSelected};
    Core::TCommand<CMenuBase> m_onSubMenuSelect{this, &CMenuBase::NotifySelect};
    Foundation::Ref<> m_menu;
    Foundation::Ref<> m_itemTarget;
    /// One for each native item; none for texts and separators.
    std::vector<std::unique_ptr<CItemData>> m_items;
};

/// A menu in another one.
class CMenu : public CMenuBase {
public:
    explicit CMenu(const char* title) : CMenuBase(title) {}
};

/// A menu that opens anywhere.
class CPopupMenu : public CMenuBase {
public:
    CPopupMenu() : CMenuBase("") {}

    /// Opens the menu at a point of the screen and returns when it is closed: with the place of the chosen item, or -1 when nothing
    /// was chosen or something in a menu within this one.
    int Show(const IWidget& widget, const Core::C2DPoint& position);
    int ShowInView(NativeObject* view, const Core::C2DPoint& position);

protected:
    void ExecuteItem(int index) override;

private:
    /// Where the choice is noted while the menu is open.
    int* m_chosen = nullptr;
};

}
