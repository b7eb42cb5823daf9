#pragma once

#include <string>
#include <vector>

#include "platform/appkit/Forward.h"
#include "platform/foundation/Geometry.h"
#include "platform/foundation/Object.h"
#include "platform/foundation/Selector.h"

namespace AppKit {

/// One line of a menu; NSMenuItem.
///
/// `initWithTitle:action:keyEquivalent:` (string, selector, string), `setTarget:` (not retained), `setState: int` (1 checked),
/// `setEnabled: bool`, `isEnabled`, `setTitle:`, `title`, `submenu`, `menu`; class: `separatorItem`. When it is chosen, the action is
/// sent with the item as its sender. The key equivalent is shown, and isn't acted on.
class MenuItem final : public Object {
public:
    static constexpr const char* kClassName = "NSMenuItem";

    ~MenuItem();

    Object* Init(Object* title, Selector action, Object* keyEquivalent);
    static Object* MakeSeparator();

    void SetTarget(Object* target) { m_target = target; }
    void SetState(int state) { m_state = state; }
    int GetState() const { return m_state; }
    void SetEnabled(bool enabled) { m_enabled = enabled; }
    bool IsEnabled() const { return m_enabled && !m_isSeparator; }
    void SetTitle(Object* title);
    Object* GetTitle() const;
    Object* GetSubmenu() const;
    Object* GetMenu() const;

    const std::string& GetTitleText() const { return m_title; }
    const std::string& GetKeyText() const { return m_key; }
    Menu* GetSubmenuOrNull() const { return m_submenu; }
    bool IsSeparator() const { return m_isSeparator; }
    /// Sends the action.
    void Choose();

private:
    friend class Menu;

    std::string m_title;
    std::string m_key;
    Selector m_action;
    Object* m_target = nullptr;
    int m_state = 0;
    bool m_enabled = true;
    bool m_isSeparator = false;
    Ref<Menu> m_submenu;
    Menu* m_menu = nullptr;
};

/// A list of things to choose from; NSMenu.
///
/// | message | |
/// |---|---|
/// | `initWithTitle:`, `setTitle:`, `title` | |
/// | `addItemWithTitle:action:keyEquivalent:`, `addItem:`, `insertItem:atIndex:`, `removeItemAtIndex:` | retained; bad places are
/// ignored | | `itemAtIndex: int`, `int numberOfItems`, `int indexOfItem:` | null outside; -1 for a foreign item | |
/// `setSubmenu:forItem:` | | | `setAutoenablesItems: bool` | accepted: items are enabled as they were told |
class Menu final : public Object {
public:
    static constexpr const char* kClassName = "NSMenu";

    ~Menu();

    Object* Init(Object* title);
    void SetTitle(Object* title);
    Object* GetTitle() const;
    Object* AddNewItem(Object* title, Selector action, Object* keyEquivalent);
    void AddItem(Object* item) { InsertItem(item, GetCount()); }
    void InsertItem(Object* item, int index);
    void RemoveItem(int index);
    Object* GetItem(int index) const;
    int GetCount() const { return static_cast<int>(m_items.size()); }
    int IndexOf(Object* item) const;
    void SetSubmenu(Object* submenu, Object* item);

    const std::vector<Ref<MenuItem>>& GetItems() const { return m_items; }
    /// The button that shows one of the items, and follows their coming and going.
    void SetPopUpButton(PopUpButton* button) { m_button = button; }

private:
    std::string m_title;
    std::vector<Ref<MenuItem>> m_items;
    PopUpButton* m_button = nullptr;
};

/// Opens a menu and returns when a person has chosen an item, or closed it: then null. The item's action is left to the caller.
/// It also closes when it loses its last item, or nobody attends.
/// `topLeft`: where the upper left corner of one of its items lies, in screen coordinates. It is moved where it doesn't fit on the
/// screen, and scrolls when it is longer than that.
Ref<MenuItem> RunMenu(Menu& menu, Point topLeft, int item = 0, float width = 0);

/// The menu that is open now with its open submenus, for those who test. Empty when none is.
std::vector<Menu*> GetOpenMenus();
/// Scrolls to an item of an open menu and tells where it is: its window and the middle of it, from the window's top left corner.
bool FindMenuItem(const MenuItem& item, Window** window, int* x, int* y);

}
