#pragma once

#include <string>
#include <vector>

#include "platform/appkit/View.h"

namespace AppKit {

/// One page; NSTabViewItem: `initWithIdentifier: object`, `setLabel:`, `label`, `setView:`, `view`. It retains the view.
class TabViewItem final : public Object {
public:
    static constexpr const char* kClassName = "NSTabViewItem";

    Object* Init(Object*) { return this; }
    void SetLabel(Object* label);
    Object* GetLabel() const;
    void SetView(Object* view);
    Object* GetView() const;
    const std::string& GetLabelText() const { return m_label; }

private:
    friend class TabView;
    std::string m_label;
    Ref<View> m_view;
    TabView* m_tabView = nullptr;
};

/// Pages of which one is shown; NSTabView. Only that one's view is in the view tree, as large as the page.
///
/// | message | |
/// |---|---|
/// | `addTabViewItem:`, `removeTabViewItem:`, `int numberOfTabViewItems` | the first one is selected |
/// | `tabViewItemAtIndex: int`, `int indexOfTabViewItem:` | null outside; kNotFound |
/// | `selectTabViewItem:`, `selectTabViewItemAtIndex: int`, `selectedTabViewItem` | |
/// | `setDelegate:` | not retained; gets `tabView:didSelectTabViewItem:` after every change, whoever made it |
class TabView final : public View {
public:
    static constexpr const char* kClassName = "NSTabView";

    void SetDelegate(Object* delegate) { m_delegate = delegate; }
    void AddItem(Object* item);
    void RemoveItem(Object* item);
    int GetCount() const { return static_cast<int>(m_items.size()); }
    Object* GetItem(int index) const;
    int IndexOf(Object* item) const;
    void Select(Object* item);
    void SelectAt(int index) { Select(GetItem(index)); }
    Object* GetSelected() const;

    void Layout();
    void Draw(Rect rect);
    void MouseDown(Object* event);
    void KeyDown(Object* event);

private:
    friend class TabViewItem;
    /// Where an item's label is.
    Rect GetTab(int index) const;
    void ShowPage(bool shown);

    std::vector<Ref<TabViewItem>> m_items;
    Ref<TabViewItem> m_selected;
    Object* m_delegate = nullptr;
};

}
