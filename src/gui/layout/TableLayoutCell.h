#pragma once

#include <memory>
#include <vector>

#include "gui/layout/BaseGroupLayoutCell.h"

namespace Nexel::Layout {

/// A row of a table, which owns it.
class ITableLayoutRow {
public:
    virtual ~ITableLayoutRow() = default;

    /// Deletes the row with the cells that the table owns.
    virtual void Remove() = 0;
};

/// Arranges its cells in rows, with their left edges in columns: the n-th visible cell of each row belongs to column n. A column is as
/// wide as its widest cell, a row as high as its highest unless it has a height of its own.
class CTableLayoutCell : public CBaseGroupLayoutCell {
public:
    struct SRowSettings {
        float relativeHeight = -1.0f; ///< a share of the table's inner height; negative for none
        int fixedHeight = -1;         ///< counts more than all else; negative for none
        float flex = 0.0f;            ///< the row's share of height that is left over
    };

    /// The size counts where automatic sizing is turned off.
    CTableLayoutCell(const Core::C2DSize& explicitSize, int hMargin, int vMargin, int hSpacing, int vSpacing);
    CTableLayoutCell(int width, int height, int hMargin, int vMargin, int hSpacing, int vSpacing)
        : CTableLayoutCell(Core::C2DSize(width, height), hMargin, vMargin, hSpacing, vSpacing) {}
    ~CTableLayoutCell() override;

    /// New cells go to the end of this row from now on.
    void AddRow(const SRowSettings& settings);
    virtual void RemoveRow(ITableLayoutRow* row);
    /// New rows come behind this one, and new cells into it; none stands for the beginning, where no cell can be added.
    virtual void SetRowInsertAfter(ITableLayoutRow* row);
    virtual ITableLayoutRow* GetRowInsertAfter() const;

    void SetHSpacing(int spacing) { ChangeLayout(m_hSpacing, spacing); }
    void SetVSpacing(int spacing) { ChangeLayout(m_vSpacing, spacing); }

    void RemoveAllCells() override;
    void Layout(const Core::C2DPoint& position, const Core::C2DPoint& localPosition) override;
    void SetLayoutActive(bool active) override;
    bool EnableEvents(bool enable) override;
    ILayoutOptions* AddCell(ILayoutCell* cell, const CLayoutOptions& options, bool owned) override;
    void RemoveCell(ILayoutCell* cell, bool destroy) override;
    void SetInsertAfter(ILayoutCell* cell) override;
    ILayoutCell* GetInsertAfter() const override;

protected:
    void ComputeContentSize(bool measure) override;

private:
    class CRow;
    using Rows = std::list<std::unique_ptr<CRow>>;

    CRow* GetCurrentRow() const;
    void UpdateColumnCount();
    void ApplyColumnFlex(const std::vector<float>& columnFlex);
    void ApplyRowHeights(int innerHeight);

    int m_hSpacing;
    int m_vSpacing;
    int m_columnCount = 0;
    std::vector<int> m_columnWidths;
    std::vector<int> m_rowHeights;
    Rows m_rows;
    /// Rows come before this one; the row in front of it is the current one.
    Rows::iterator m_rowInsertionPoint = m_rows.end();
    /// In the current row.
    Entries::iterator m_cellInsertionPoint;
};

}
