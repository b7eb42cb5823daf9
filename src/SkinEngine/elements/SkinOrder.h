#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "gui/Forward.h"
#include "SkinEngine/elements/ISkinUI.h"

namespace Nexel::AppEngine {

/// Where the rows, cells and widgets of one skin would stand in its file if all items of its collections were written out. Items
/// come at any time, and find their place among the others here.
///
/// Each thing is known until its `owner`, the skin or an item, is disconnected.
class CSkinOrder : public std::enable_shared_from_this<CSkinOrder> {
public:
    /// The number of an element in the skin. Within a collection, the number of the item and that of the element in it follow.
    using CPosition = std::vector<int>;

    void AddRow(ISkinUI& owner, const CPosition& position, const Layout::ILayoutCell& table, Layout::ITableLayoutRow& row);
    /// Null at the beginning.
    Layout::ITableLayoutRow* GetRowBefore(const CPosition& position, const Layout::ILayoutCell& table) const;

    /// `group`: the cell that it lies in, or the row if that is a table.
    void AddCell(ISkinUI& owner, const CPosition& position, const void* group, Layout::ILayoutCell& cell);
    Layout::ILayoutCell* GetCellBefore(const CPosition& position, const void* group) const;

    // For a widget that has just been put on top of the others in its parent: moves it below those that come later.
    void AddLightWidget(ISkinUI& owner, const CPosition& position, GUI::ILightWidget& widget);
    void AddNativeWidget(ISkinUI& owner, const CPosition& position, GUI::IWidget& widget);

private:
    /// By what they lie in.
    template <class T>
    using TThings = std::map<std::pair<const void*, CPosition>, T*>;

    /// Answers the next one in the same parent, or null.
    template <class T>
    T* Add(TThings<T>& things, ISkinUI& owner, const CPosition& position, const void* parent, T& thing);

    TThings<Layout::ITableLayoutRow> m_rows;
    TThings<Layout::ILayoutCell> m_cells;
    TThings<GUI::ILightWidget> m_lightWidgets;
    TThings<GUI::IWidget> m_nativeWidgets;
};

}
