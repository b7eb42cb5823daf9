#pragma once

#include "platform/appkit/Control.h"
#include "platform/appkit/Menu.h"

namespace AppKit {

/// A button that shows one item of its menu and opens it to choose another; NSPopUpButton.
///
/// | message | |
/// |---|---|
/// | `menu`, `int numberOfItems`, `removeItemAtIndex: int`, `removeAllItems` | the first item of an empty menu is selected |
/// | `selectItemAtIndex: int`, `int indexOfSelectedItem` | -1 for none; sends no action |
/// | `setObjectValue: NSNumber`, `synchronizeTitleAndSelectedItem` | another way to select |
/// | `setPullsDown: bool`, `setAutoenablesItems: bool` | accepted: it always shows what is selected |
class PopUpButton final : public Control {
public:
    static constexpr const char* kClassName = "NSPopUpButton";

    PopUpButton();
    ~PopUpButton();

    Object* GetMenu() const;
    int GetCount() const { return m_menu->GetCount(); }
    void RemoveItem(int index) { m_menu->RemoveItem(index); }
    void RemoveAllItems();
    void Select(int index);
    int GetSelected() const;
    void SetValue(Object* number);
    void Open();

    /// Called by the menu when an item has come or gone.
    void OnMenuChanged();

    void Draw(Rect rect);
    void MouseDown(Object* event);
    void KeyDown(Object* event);

private:
    Ref<Menu> m_menu;
    Ref<MenuItem> m_selected;
};

/// Opens a menu anywhere in a view; NSPopUpButtonCell.
///
/// `initTextCell:pullsDown:`, `setMenu:`, `selectItemAtIndex: int`, then `performClickWithFrame:inView:` (Rect, view), which returns
/// when an item was chosen and its action sent, or the menu closed. The selected item lies over the frame.
/// `setAltersStateOfSelectedItem:` and `setAutoenablesItems:` are accepted: items stay as they are.
class PopUpButtonCell final : public Cell {
public:
    static constexpr const char* kClassName = "NSPopUpButtonCell";

    void SetMenu(Object* menu);
    void Select(int index) { m_selected = index; }
    void PerformClickAt(Rect frame, Object* view);

private:
    Ref<Menu> m_menu;
    int m_selected = 0;
};

}
