#pragma once

#include "gui/layout/BaseGroupLayoutCell.h"

namespace Nexel::Layout {

/// Arranges its cells in a row, in a column or on top of each other.
class CGroupLayoutCell : public CBaseGroupLayoutCell {
public:
    enum ELayoutType { Horizontal = 0, Vertical = 1, Stack = 2 };

    /// The size counts where automatic sizing is turned off.
    CGroupLayoutCell(const Core::C2DSize& explicitSize, int hMargin, int vMargin, int spacing, int layoutType);
    CGroupLayoutCell(int width, int height, int hMargin, int vMargin, int spacing, int layoutType)
        : CGroupLayoutCell(Core::C2DSize(width, height), hMargin, vMargin, spacing, layoutType) {}
    ~CGroupLayoutCell() override;

    void RemoveAllCells() override;
    void Layout(const Core::C2DPoint& position, const Core::C2DPoint& localPosition) override;
    void SetLayoutActive(bool active) override;
    bool EnableEvents(bool enable) override;
    ILayoutOptions* AddCell(ILayoutCell* cell, const CLayoutOptions& options, bool owned) override;
    void RemoveCell(ILayoutCell* cell, bool destroy) override;
    void SetInsertAfter(ILayoutCell* cell) override;
    ILayoutCell* GetInsertAfter() const override;

    /// Pixels between neighbours.
    void SetSpacing(int spacing) { ChangeLayout(m_spacing, spacing); }
    int GetSpacing() const { return m_spacing; }
    /// Any value but those of ELayoutType lays nothing out.
    void SetLayoutType(int type) { ChangeLayout(m_layoutType, type); }
    int GetLayoutType() const { return m_layoutType; }
    /// Whether cells that don't fit go on in another row or column.
    void SetReflow(bool reflow) { ChangeLayout(m_reflow, reflow); }
    bool GetReflow() const { return m_reflow; }

protected:
    void ComputeContentSize(bool measure) override;

private:
    struct SAxis;

    int GetReflowRoom(const SAxis& axis) const;
    void ComputeLineSize(const SAxis& axis, bool measure);
    void ComputeReflowedSize(const SAxis& axis, bool measure);
    void ComputeStackSize(bool measure);
    void ApplyRelativeSizes();
    void ApplyFlex();
    void PlaceLine(const SAxis& axis, const Core::C2DPoint& origin, const Core::C2DVector& toLocal);
    void PlaceReflowed(const SAxis& axis, const Core::C2DPoint& origin, const Core::C2DVector& toLocal);
    void PlaceStack(const Core::C2DPoint& origin, const Core::C2DVector& toLocal);

    Entries m_children;
    Entries::iterator m_insertionPoint = m_children.end();
    int m_spacing;
    int m_layoutType;
    bool m_reflow = false;
    int m_reflowedLength = 0;
};

}
