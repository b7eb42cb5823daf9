#include "gui/layout/GroupLayoutCell.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace Nexel::Layout {

using Core::C2DPoint;
using Core::C2DSize;
using Core::C2DVector;

namespace {

/// Where something of this size lies in the group: at its own position or by its alignment.
int AlignAcross(bool positionSet, int position, int alignment, int origin, int room, int size, int margin) {
    if (positionSet)
        return position + origin;
    switch (alignment) {
    case 0: return margin + origin;
    case 1: return (room - size) / 2 + origin;
    case 2: return origin + room - size - margin;
    default: return 0;
    }
}

int AlignX(const CLayoutOptions& options, int origin, int room, int size, int margin) {
    return AlignAcross(options.IsHPositionSet(), options.GetHPosition(), static_cast<int>(options.GetHAlign()), origin, room, size,
                       margin);
}

int AlignY(const CLayoutOptions& options, int origin, int room, int size, int margin) {
    return AlignAcross(options.IsVPositionSet(), options.GetVPosition(), static_cast<int>(options.GetVAlign()), origin, room, size,
                       margin);
}

void LayoutAt(ILayoutCell& cell, C2DPoint position, const C2DVector& toLocal) {
    C2DPoint localPosition = position;
    cell.Layout(position, localPosition += toLocal);
}

void Hide(ILayoutCell& cell) {
    cell.Layout(C2DPoint(), C2DPoint());
}

}

/// Rows and columns are the same with the axes exchanged: `Along` the line of cells, and `Across` it.
struct CGroupLayoutCell::SAxis {
    bool horizontal;

    int Along(const C2DSize& size) const { return horizontal ? size.width : size.height; }
    int Across(const C2DSize& size) const { return horizontal ? size.height : size.width; }
    int Along(const C2DPoint& point) const { return horizontal ? point.x : point.y; }
    int Across(const C2DPoint& point) const { return horizontal ? point.y : point.x; }
    C2DSize Size(int along, int across) const { return horizontal ? C2DSize(along, across) : C2DSize(across, along); }
    C2DPoint Point(int along, int across) const { return horizontal ? C2DPoint(along, across) : C2DPoint(across, along); }

    /// Where a cell starts when the ones before it end at `next`.
    int Start(const CLayoutOptions& options, int next) const {
        if (horizontal)
            return options.IsHPositionSet() ? options.GetHPosition() : next;
        return options.IsVPositionSet() ? options.GetVPosition() : next;
    }
    /// What a cell needs beside its own size across the line.
    int Beside(const CLayoutOptions& options, int margin, int otherwise) const {
        if (horizontal)
            return options.IsVPositionSet() ? options.GetVPosition() + margin : otherwise;
        return options.IsHPositionSet() ? options.GetHPosition() + margin : otherwise;
    }
};

CGroupLayoutCell::CGroupLayoutCell(const C2DSize& explicitSize, int hMargin, int vMargin, int spacing, int layoutType)
    : CBaseGroupLayoutCell(explicitSize, hMargin, vMargin), m_spacing(spacing), m_layoutType(layoutType) {}

CGroupLayoutCell::~CGroupLayoutCell() {
    ReleaseAll(m_children, false);
}

void CGroupLayoutCell::RemoveAllCells() {
    ReleaseAll(m_children, true);
    m_insertionPoint = m_children.end();
    UpdateLayout();
}

void CGroupLayoutCell::SetLayoutActive(bool active) {
    for (SEntry& child : m_children)
        child.cell->SetLayoutActive(active);
    CBaseGroupLayoutCell::SetLayoutActive(active);
}

bool CGroupLayoutCell::EnableEvents(bool enable) {
    for (SEntry& child : m_children)
        child.cell->EnableEvents(enable);
    return CBaseGroupLayoutCell::EnableEvents(enable);
}

ILayoutOptions* CGroupLayoutCell::AddCell(ILayoutCell* cell, const CLayoutOptions& options, bool owned) {
    if (!cell)
        return nullptr;
    const CLayoutOptions copy = options; // they may be those that the cell has until now
    cell->Detach();
    return Adopt(m_children, m_insertionPoint, *cell, copy, owned);
}

void CGroupLayoutCell::RemoveCell(ILayoutCell* cell, bool destroy) {
    const auto found = Find(m_children, cell);
    m_insertionPoint = m_children.end();
    if (found == m_children.end())
        return;
    Release(m_children, found, destroy);
    UpdateLayout();
}

void CGroupLayoutCell::SetInsertAfter(ILayoutCell* cell) {
    if (!cell) {
        m_insertionPoint = m_children.begin();
        return;
    }
    const auto found = Find(m_children, cell);
    m_insertionPoint = found == m_children.end() ? found : std::next(found);
}

ILayoutCell* CGroupLayoutCell::GetInsertAfter() const {
    const Entries::const_iterator insertionPoint = m_insertionPoint;
    return insertionPoint == m_children.begin() ? nullptr : std::prev(insertionPoint)->cell;
}

void CGroupLayoutCell::ComputeContentSize(bool measure) {
    switch (m_layoutType) {
    case Horizontal:
    case Vertical: {
        const SAxis axis{m_layoutType == Horizontal};
        m_reflow ? ComputeReflowedSize(axis, measure) : ComputeLineSize(axis, measure);
        break;
    }
    case Stack: ComputeStackSize(measure); break;
    }
}

void CGroupLayoutCell::ComputeLineSize(const SAxis& axis, bool measure) {
    int along = axis.Along(m_margins);
    int across = 0;
    bool any = false;
    for (const SEntry& child : m_children) {
        if (!child.cell->GetVisible())
            continue;
        const C2DSize size = GetChildLayoutSize(child, measure);
        along = axis.Start(child.options, along) + axis.Along(size) + m_spacing;
        across = std::max(across, axis.Across(size) + axis.Beside(child.options, axis.Across(m_margins), 2 * axis.Across(m_margins)));
        any = true;
    }
    m_contentSize = axis.Size(along - (any ? m_spacing : 0) + axis.Along(m_margins), across);
}

void CGroupLayoutCell::ComputeReflowedSize(const SAxis& axis, bool measure) {
    const int available = GetReflowRoom(axis) - 2 * axis.Along(m_margins);
    int longest = 0;
    int height = 0;
    int lineLength = 0;
    int lineHeight = 0;
    bool lineHasCells = false;
    for (const SEntry& child : m_children) {
        if (!child.cell->GetVisible())
            continue;
        const C2DSize size = GetChildLayoutSize(child, measure);
        if (lineHasCells && lineLength + axis.Along(size) > available) {
            longest = std::max(longest, lineLength);
            height += lineHeight + axis.Across(m_margins);
            lineLength = lineHeight = 0;
        }
        lineLength = axis.Start(child.options, lineLength) + axis.Along(size) + m_spacing;
        lineHeight = std::max(lineHeight, axis.Across(size) + axis.Beside(child.options, axis.Across(m_margins), 0));
        lineHasCells = true;
    }
    if (lineHasCells)
        lineLength -= m_spacing;
    m_contentSize = axis.Size(std::max(longest, lineLength) + 2 * axis.Along(m_margins),
                              height + lineHeight + 2 * axis.Across(m_margins));
}

int CGroupLayoutCell::GetReflowRoom(const SAxis& axis) const {
    const bool followsContent = axis.horizontal ? m_autoWidth || m_fixedWidth : m_autoHeight || m_fixedHeight;
    if (!followsContent)
        return axis.Along(m_explicitSize);
    const int maximum = axis.Along(GetMaximumSize());
    return maximum >= 0 ? maximum : axis.Along(GetSize());
}

void CGroupLayoutCell::ComputeStackSize(bool measure) {
    m_contentSize = C2DSize();
    for (const SEntry& child : m_children) {
        if (!child.cell->GetVisible())
            continue;
        const C2DSize size = GetChildLayoutSize(child, measure);
        const CLayoutOptions& options = child.options;
        const int beside = options.IsHPositionSet() ? options.GetHPosition() + m_margins.width : 2 * m_margins.width;
        const int above = options.IsVPositionSet() ? options.GetVPosition() + m_margins.height : 2 * m_margins.height;
        m_contentSize = {std::max(m_contentSize.width, size.width + beside), std::max(m_contentSize.height, size.height + above)};
    }
}

void CGroupLayoutCell::Layout(const C2DPoint& position, const C2DPoint& localPosition) {
    StorePosition(position, localPosition);
    C2DPoint origin = position;
    origin += GetOffset();
    const C2DVector toLocal(-origin.x - m_margins.width, -origin.y - m_margins.height);

    // Each cell reports at most one change of its size and one of its position for the whole pass.
    std::vector<ILayoutCell*> silenced;
    for (SEntry& child : m_children)
        if (child.cell->EnableEvents(false))
            silenced.push_back(child.cell);

    ApplyRelativeSizes();
    ComputeContentSize(false);
    ApplyFlex();

    switch (m_layoutType) {
    case Horizontal:
    case Vertical: {
        const SAxis axis{m_layoutType == Horizontal};
        m_reflow ? PlaceReflowed(axis, origin, toLocal) : PlaceLine(axis, origin, toLocal);
        break;
    }
    case Stack: PlaceStack(origin, toLocal); break;
    }

    for (ILayoutCell* cell : silenced)
        cell->EnableEvents(true);
}

void CGroupLayoutCell::ApplyRelativeSizes() {
    const C2DSize inner(GetSize().width - 2 * m_margins.width, GetSize().height - 2 * m_margins.height);
    for (SEntry& child : m_children) {
        if (!child.cell->GetVisible())
            continue;
        C2DSize size = child.cell->GetSize();
        if (child.options.GetWidth() >= 0.0f)
            size.width = GetShare(inner.width, child.options.GetWidth());
        if (child.options.GetHeight() >= 0.0f)
            size.height = GetShare(inner.height, child.options.GetHeight());
        child.cell->SetSize(size);
    }
}

void CGroupLayoutCell::ApplyFlex() {
    float total = 0.0f;
    for (const SEntry& child : m_children)
        if (child.cell->GetVisible())
            total = m_layoutType == Stack ? std::max(total, child.options.GetFlex()) : total + child.options.GetFlex();
    if (total == 0.0f || m_reflow)
        return;

    const C2DSize group = GetSize();
    const float freeWidth = static_cast<float>(group.width - m_contentSize.width) / total;
    const float freeHeight = static_cast<float>(group.height - m_contentSize.height) / total;
    float carry = 0.0f;
    for (SEntry& child : m_children) {
        const float flex = child.options.GetFlex();
        if (!child.cell->GetVisible() || flex == 0.0f)
            continue;
        C2DSize size = child.cell->GetSize();
        if (m_layoutType == Horizontal)
            size.width += TakeWhole(carry, flex * freeWidth);
        else if (m_layoutType == Vertical)
            size.height += TakeWhole(carry, flex * freeHeight);
        else {
            const float ratio = flex / total;
            size.width += RoundHalfAway(static_cast<float>(group.width - 2 * m_margins.width - size.width) * ratio);
            size.height += RoundHalfAway(static_cast<float>(group.height - 2 * m_margins.height - size.height) * ratio);
        }
        child.cell->SetSize(size);
    }
    ComputeContentSize(false);
}

void CGroupLayoutCell::PlaceLine(const SAxis& axis, const C2DPoint& origin, const C2DVector& toLocal) {
    const C2DSize group = GetSize();
    const int room = axis.Along(group) - axis.Along(m_contentSize);
    int next = axis.Along(origin) + axis.Along(m_margins) + (axis.horizontal ? GetHShift(room) : GetVShift(room));
    for (SEntry& child : m_children) {
        if (!child.cell->GetVisible()) {
            Hide(*child.cell);
            continue;
        }
        const C2DSize size = child.cell->GetSize();
        next = axis.Start(child.options, next - axis.Along(origin)) + axis.Along(origin);
        const int across = (axis.horizontal ? AlignY : AlignX)(child.options, axis.Across(origin), axis.Across(group),
                                                               axis.Across(size), axis.Across(m_margins));
        LayoutAt(*child.cell, axis.Point(next, across), toLocal);
        next += axis.Along(size) + m_spacing;
    }
}

void CGroupLayoutCell::PlaceReflowed(const SAxis& axis, const C2DPoint& origin, const C2DVector& toLocal) {
    // How long the lines are has only now become known when that is a share of the parent.
    const bool isShare = GetOptions() && (axis.horizontal ? GetOptions()->GetWidth() : GetOptions()->GetHeight()) >= 0.0f;
    if (isShare && std::exchange(m_reflowedLength, axis.Along(GetSize())) != axis.Along(GetSize()))
        RequestNextPass();

    // A group of lines with a stand-in for each cell finds out where they go.
    CGroupLayoutCell lines(GetSize(), m_margins.width, m_margins.height, axis.Across(m_margins),
                           axis.horizontal ? Vertical : Horizontal);
    lines.SetAutoSize(false);
    lines.SetSize(GetSize());
    lines.SetContentAlign(GetHContentAlign(), GetVContentAlign());

    struct SPlaced {
        ILayoutCell* cell;
        CGroupLayoutCell* line;
        CGroupLayoutCell* standIn;
    };
    std::vector<SPlaced> placed;
    const int available = axis.Along(GetSize()) - 2 * axis.Along(m_margins);
    CGroupLayoutCell* line = nullptr;
    int lineLength = 0;
    for (SEntry& child : m_children) {
        if (!child.cell->GetVisible()) {
            Hide(*child.cell);
            continue;
        }
        const C2DSize size = child.cell->GetSize();
        if (!line || lineLength + axis.Along(size) > available) {
            line = new CGroupLayoutCell(axis.Size(available, 0), 0, 0, m_spacing, m_layoutType);
            axis.horizontal ? line->SetAutoWidth(false) : line->SetAutoHeight(false);
            line->SetContentAlign(GetHContentAlign(), GetVContentAlign());
            lines.AddCell(line, CLayoutOptions(), true);
            lineLength = 0;
        }
        auto* standIn = new CGroupLayoutCell(size, 0, 0, 0, Horizontal);
        standIn->SetAutoSize(false);
        line->AddCell(standIn, child.options, true);
        placed.push_back({child.cell, line, standIn});
        lineLength = axis.Start(child.options, lineLength) + axis.Along(size) + m_spacing;
    }
    lines.Relayout();

    for (const SPlaced& place : placed) {
        C2DPoint position = place.standIn->GetPosition();
        position += C2DVector(place.line->GetPosition());
        position += C2DVector(origin);
        position += C2DVector(m_margins.width, m_margins.height);
        place.cell->SetSize(place.standIn->GetSize());
        LayoutAt(*place.cell, position, toLocal);
    }
}

void CGroupLayoutCell::PlaceStack(const C2DPoint& origin, const C2DVector& toLocal) {
    const C2DSize group = GetSize();
    for (SEntry& child : m_children) {
        const C2DSize size = child.cell->GetSize();
        LayoutAt(*child.cell,
                 {AlignX(child.options, origin.x, group.width, size.width, m_margins.width),
                  AlignY(child.options, origin.y, group.height, size.height, m_margins.height)},
                 toLocal);
    }
}

}
