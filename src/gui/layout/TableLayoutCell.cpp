#include "gui/layout/TableLayoutCell.h"

#include <algorithm>
#include <iterator>
#include <numeric>

namespace Nexel::Layout {

using Core::C2DPoint;
using Core::C2DSize;
using Core::C2DVector;

class CTableLayoutCell::CRow : public ITableLayoutRow {
public:
    CRow(CTableLayoutCell& table, const SRowSettings& settings) : settings(settings), m_table(table) {}
    ~CRow() override { ReleaseAll(cells, false); }

    void Remove() override { m_table.RemoveRow(this); }

    bool IsAutomatic() const { return settings.fixedHeight < 0 && settings.relativeHeight < 0.0f; }
    bool IsRelative() const { return settings.fixedHeight < 0 && settings.relativeHeight >= 0.0f; }

    /// Calls `visit(entry, column)` for each visible cell; invisible ones take no column.
    template <class Visit>
    void ForEachVisible(Visit visit) {
        std::size_t column = 0;
        for (SEntry& entry : cells)
            if (entry.cell->GetVisible())
                visit(entry, column++);
    }

    const SRowSettings settings;
    Entries cells;

private:
    CTableLayoutCell& m_table;
};

CTableLayoutCell::CTableLayoutCell(const C2DSize& explicitSize, int hMargin, int vMargin, int hSpacing, int vSpacing)
    : CBaseGroupLayoutCell(explicitSize, hMargin, vMargin), m_hSpacing(hSpacing), m_vSpacing(vSpacing) {}

CTableLayoutCell::~CTableLayoutCell() {
    CBaseGroupLayoutCell::SetLayoutActive(false);
    m_rows.clear();
}

CTableLayoutCell::CRow* CTableLayoutCell::GetCurrentRow() const {
    const Rows::const_iterator insertionPoint = m_rowInsertionPoint;
    return insertionPoint == m_rows.begin() ? nullptr : std::prev(insertionPoint)->get();
}

void CTableLayoutCell::UpdateColumnCount() {
    m_columnCount = 0;
    for (const auto& row : m_rows)
        m_columnCount = std::max(m_columnCount, static_cast<int>(row->cells.size()));
}

void CTableLayoutCell::AddRow(const SRowSettings& settings) {
    CRow& row = **m_rows.insert(m_rowInsertionPoint, std::make_unique<CRow>(*this, settings));
    m_cellInsertionPoint = row.cells.end();
    UpdateLayout();
}

void CTableLayoutCell::RemoveRow(ITableLayoutRow* removed) {
    const auto found = std::find_if(m_rows.begin(), m_rows.end(), [removed](const auto& row) { return row.get() == removed; });
    std::unique_ptr<CRow> row;
    if (found != m_rows.end()) {
        row = std::move(*found);
        m_rows.erase(found);
        UpdateColumnCount();
    }
    m_rowInsertionPoint = m_rows.end();
    if (!m_rows.empty())
        m_cellInsertionPoint = m_rows.back()->cells.end();
    if (!row)
        return;
    row.reset();
    UpdateLayout();
}

void CTableLayoutCell::SetRowInsertAfter(ITableLayoutRow* after) {
    if (after && after == GetCurrentRow())
        return;
    m_rowInsertionPoint = m_rows.begin();
    if (!after)
        return;
    const auto found = std::find_if(m_rows.begin(), m_rows.end(), [after](const auto& row) { return row.get() == after; });
    m_rowInsertionPoint = found == m_rows.end() ? found : std::next(found);
    if (CRow* row = GetCurrentRow())
        m_cellInsertionPoint = row->cells.end();
}

ITableLayoutRow* CTableLayoutCell::GetRowInsertAfter() const {
    return GetCurrentRow();
}

ILayoutOptions* CTableLayoutCell::AddCell(ILayoutCell* cell, const CLayoutOptions& options, bool owned) {
    if (!cell || !GetCurrentRow())
        return nullptr;
    const CLayoutOptions copy = options; // they may be those that the cell has until now
    cell->Detach();
    CRow& row = *GetCurrentRow();
    m_columnCount = std::max(m_columnCount, static_cast<int>(row.cells.size()) + 1);
    return Adopt(row.cells, m_cellInsertionPoint, *cell, copy, owned);
}

void CTableLayoutCell::RemoveCell(ILayoutCell* cell, bool destroy) {
    for (const auto& row : m_rows) {
        const auto found = Find(row->cells, cell);
        if (found == row->cells.end())
            continue;
        if (row.get() == GetCurrentRow())
            m_cellInsertionPoint = row->cells.end();
        Release(row->cells, found, destroy);
        UpdateColumnCount();
        UpdateLayout();
        return;
    }
}

void CTableLayoutCell::SetInsertAfter(ILayoutCell* cell) {
    if (!cell) {
        if (CRow* row = GetCurrentRow())
            m_cellInsertionPoint = row->cells.begin();
        return;
    }
    for (auto row = m_rows.begin(); row != m_rows.end(); ++row) {
        const auto found = Find((*row)->cells, cell);
        if (found == (*row)->cells.end())
            continue;
        m_rowInsertionPoint = std::next(row);
        m_cellInsertionPoint = std::next(found);
        return;
    }
    m_rowInsertionPoint = m_rows.end();
    if (!m_rows.empty())
        m_cellInsertionPoint = m_rows.back()->cells.end();
}

ILayoutCell* CTableLayoutCell::GetInsertAfter() const {
    const CRow* row = GetCurrentRow();
    const Entries::const_iterator insertionPoint = m_cellInsertionPoint;
    return !row || insertionPoint == row->cells.begin() ? nullptr : std::prev(insertionPoint)->cell;
}

void CTableLayoutCell::RemoveAllCells() {
    // The rows go when nobody can reach them any more.
    Rows removed;
    removed.swap(m_rows);
    m_rowInsertionPoint = m_rows.end();
    m_columnCount = 0;
    m_columnWidths.clear();
    m_rowHeights.clear();
}

void CTableLayoutCell::SetLayoutActive(bool active) {
    CBaseGroupLayoutCell::SetLayoutActive(active);
    for (const auto& row : m_rows)
        for (SEntry& entry : row->cells)
            entry.cell->SetLayoutActive(active);
}

bool CTableLayoutCell::EnableEvents(bool enable) {
    const bool previous = CBaseGroupLayoutCell::EnableEvents(enable);
    for (const auto& row : m_rows)
        for (SEntry& entry : row->cells)
            entry.cell->EnableEvents(enable);
    return previous;
}

void CTableLayoutCell::ComputeContentSize(bool measure) {
    m_contentSize = C2DSize();
    if (m_columnCount == 0)
        return;
    m_columnWidths.assign(m_columnCount, 0);
    m_rowHeights.resize(m_rows.size());
    C2DSize content(2 * m_margins.width + (m_columnCount - 1) * m_hSpacing,
                    2 * m_margins.height + (static_cast<int>(m_rows.size()) - 1) * m_vSpacing);

    std::size_t i = 0;
    for (const auto& row : m_rows) {
        int& height = m_rowHeights[i++];
        // A relative height has been worked out from the table's, and must not make the table larger.
        if (row->IsAutomatic() || (measure && row->IsRelative()))
            height = 0;
        row->ForEachVisible([&](SEntry& entry, std::size_t column) {
            const C2DSize size = GetChildLayoutSize(entry, measure);
            m_columnWidths[column] = std::max(m_columnWidths[column], size.width);
            // A cell that follows the row's height doesn't make the row higher.
            if (row->IsAutomatic())
                height = std::max(height, entry.options.GetHeight() < 0.0f ? size.height : entry.cell->GetMinimumSize().height);
        });
        if (row->settings.fixedHeight >= 0)
            height = row->settings.fixedHeight;
        content.height += height;
    }
    content.width = std::accumulate(m_columnWidths.begin(), m_columnWidths.end(), content.width);
    m_contentSize = content;
}

void CTableLayoutCell::Layout(const C2DPoint& position, const C2DPoint& localPosition) {
    StorePosition(position, localPosition);
    if (m_columnCount == 0)
        return;
    C2DPoint origin = position;
    origin += GetOffset();
    const C2DSize table = GetSize();
    const C2DSize inner(table.width - 2 * m_margins.width, table.height - 2 * m_margins.height);

    // Each cell reports at most one change of its size and one of its position for the whole pass.
    std::vector<ILayoutCell*> silenced;
    for (const auto& row : m_rows)
        for (SEntry& entry : row->cells)
            if (entry.cell->EnableEvents(false))
                silenced.push_back(entry.cell);

    // Widths first: automatic heights are worked out anew each time.
    const bool measured = static_cast<int>(m_columnWidths.size()) == m_columnCount && m_rowHeights.size() == m_rows.size();
    ComputeContentSize(!measured);
    std::vector<float> columnFlex(m_columnCount, 0.0f);
    for (const auto& row : m_rows)
        row->ForEachVisible([&](SEntry& entry, std::size_t column) {
            if (entry.options.GetWidth() >= 0.0f)
                entry.cell->SetSize({GetShare(inner.width, entry.options.GetWidth()), entry.cell->GetSize().height});
            columnFlex[column] = std::max(columnFlex[column], entry.options.GetFlex());
        });
    ComputeContentSize(false);
    ApplyColumnFlex(columnFlex);
    ApplyRowHeights(inner.height);
    for (std::size_t i = 0; const auto& row : m_rows) {
        const int height = m_rowHeights[i++];
        row->ForEachVisible([&](SEntry& entry, std::size_t) {
            if (entry.options.GetHeight() >= 0.0f)
                entry.cell->SetSize({entry.cell->GetSize().width, GetShare(height, entry.options.GetHeight())});
        });
    }

    const int left = origin.x + m_margins.width + GetHShift(table.width - m_contentSize.width);
    int y = origin.y + m_margins.height + GetVShift(table.height - m_contentSize.height);
    for (std::size_t i = 0; const auto& row : m_rows) {
        const int height = m_rowHeights[i++];
        int x = left;
        std::size_t column = 0;
        for (SEntry& entry : row->cells) {
            if (!entry.cell->GetVisible()) {
                entry.cell->Layout(C2DPoint(), C2DPoint());
                continue;
            }
            const int width = m_columnWidths[column++];
            const C2DSize size = entry.cell->GetSize();
            const EHAlign hAlign = entry.options.GetHAlign();
            const EVAlign vAlign = entry.options.GetVAlign();
            const C2DPoint place(x + (hAlign == EHAlign::Right    ? width - size.width
                                      : hAlign == EHAlign::Center ? (width - size.width) / 2
                                                                  : 0),
                                 y + (vAlign == EVAlign::Bottom   ? height - size.height
                                      : vAlign == EVAlign::Center ? (height - size.height) / 2
                                                                  : 0));
            entry.cell->Layout(place, {place.x - origin.x - m_margins.width, place.y - y});
            x += width + m_hSpacing;
        }
        y += height + m_vSpacing;
    }

    for (ILayoutCell* cell : silenced)
        cell->EnableEvents(true);
}

void CTableLayoutCell::ApplyColumnFlex(const std::vector<float>& columnFlex) {
    const float total = std::accumulate(columnFlex.begin(), columnFlex.end(), 0.0f);
    if (total == 0.0f)
        return;
    const float perUnit = static_cast<float>(GetSize().width - m_contentSize.width) / total;
    for (const auto& row : m_rows) {
        float carry = 0.0f;
        row->ForEachVisible([&](SEntry& entry, std::size_t column) {
            const float flex = entry.options.GetFlex();
            if (flex == 0.0f)
                return;
            const int width = RoundHalfAway(flex * static_cast<float>(m_columnWidths[column]) / columnFlex[column]);
            entry.cell->SetSize({width + TakeWhole(carry, perUnit * flex), entry.cell->GetSize().height});
        });
    }
    ComputeContentSize(false);
}

void CTableLayoutCell::ApplyRowHeights(int innerHeight) {
    float total = 0.0f;
    for (std::size_t i = 0; const auto& row : m_rows) {
        int& height = m_rowHeights[i++];
        if (row->IsRelative()) {
            m_contentSize.height -= height;
            height = GetShare(innerHeight, row->settings.relativeHeight);
            m_contentSize.height += height;
        }
        total += row->settings.flex;
    }
    if (total == 0.0f)
        return;
    const float perUnit = static_cast<float>(GetSize().height - m_contentSize.height) / total;
    float carry = 0.0f;
    for (std::size_t i = 0; const auto& row : m_rows) {
        // Half a pixel that is carried along would be rounded into a row without flex.
        const int extra = row->settings.flex == 0.0f ? 0 : TakeWhole(carry, row->settings.flex * perUnit);
        m_rowHeights[i++] += extra;
        m_contentSize.height += extra;
    }
}

}
