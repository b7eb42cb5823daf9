#include "SkinEngine/elements/SkinOrder.h"

#include <iterator>

#include "core/FunctionCommand.h"
#include "gui/IWidget.h"
#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::AppEngine {
namespace {

template <class Things>
typename Things::mapped_type GetBefore(const Things& things, const CSkinOrder::CPosition& position, const void* parent) {
    const auto next = things.lower_bound({parent, position});
    return next != things.begin() && std::prev(next)->first.first == parent ? std::prev(next)->second : nullptr;
}

}

template <class T>
T* CSkinOrder::Add(TThings<T>& things, ISkinUI& owner, const CPosition& position, const void* parent, T& thing) {
    const auto [entry, added] = things.try_emplace({parent, position}, &thing);
    if (added)
        owner.AddDisconnectCommand(
            std::make_unique<Core::CFunctionCommand>([self = shared_from_this(), &things, entry = entry] { things.erase(entry); }));
    const auto next = std::next(entry);
    return next != things.end() && next->first.first == parent ? next->second : nullptr;
}

void CSkinOrder::AddRow(ISkinUI& owner, const CPosition& position, const Layout::ILayoutCell& table, Layout::ITableLayoutRow& row) {
    Add(m_rows, owner, position, &table, row);
}

Layout::ITableLayoutRow* CSkinOrder::GetRowBefore(const CPosition& position, const Layout::ILayoutCell& table) const {
    return GetBefore(m_rows, position, &table);
}

void CSkinOrder::AddCell(ISkinUI& owner, const CPosition& position, const void* group, Layout::ILayoutCell& cell) {
    Add(m_cells, owner, position, group, cell);
}

Layout::ILayoutCell* CSkinOrder::GetCellBefore(const CPosition& position, const void* group) const {
    return GetBefore(m_cells, position, group);
}

void CSkinOrder::AddLightWidget(ISkinUI& owner, const CPosition& position, GUI::ILightWidget& widget) {
    if (GUI::ILightWidget* next = Add(m_lightWidgets, owner, position, widget.GetParent(), widget))
        widget.GetParent()->LowerChild(widget, *next);
}

void CSkinOrder::AddNativeWidget(ISkinUI& owner, const CPosition& position, GUI::IWidget& widget) {
    if (GUI::IWidget* next = Add(m_nativeWidgets, owner, position, widget.GetParent(), widget)) {
        widget.PlaceAbove(*next);
        next->PlaceAbove(widget);
    }
}

}
