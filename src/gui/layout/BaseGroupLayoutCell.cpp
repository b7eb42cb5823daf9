#include "gui/layout/BaseGroupLayoutCell.h"

#include <algorithm>
#include <cmath>

namespace Nexel::Layout {

using Core::C2DSize;

void CBaseGroupLayoutCell::UpdateSize() {
    if (!m_dirty.IsDirty())
        return;
    ComputeContentSize(true);
    const C2DSize decoration = GetDecorationSize();
    SetSize({m_autoWidth ? m_contentSize.width + decoration.width : m_explicitSize.width,
             m_autoHeight ? m_contentSize.height + decoration.height : m_explicitSize.height});
    m_dirty.ClearDirty();
}

void CBaseGroupLayoutCell::SetAutoSize(bool automatic) {
    if (m_autoWidth == automatic && m_autoHeight == automatic)
        return;
    m_autoWidth = m_autoHeight = automatic;
    UpdateLayout();
}

void CBaseGroupLayoutCell::SetContentAlign(EHAlign hAlign, EVAlign vAlign) {
    if (m_hContentAlign == hAlign && m_vContentAlign == vAlign)
        return;
    m_hContentAlign = hAlign;
    m_vContentAlign = vAlign;
    UpdateLayout();
}

C2DSize CBaseGroupLayoutCell::GetChildLayoutSize(const SEntry& entry, bool measure) const {
    if (measure)
        entry.cell->UpdateSize();
    C2DSize size = entry.cell->GetSize();
    if (measure) {
        // What will be a share of the group's size must not make the group larger.
        const C2DSize minimum = entry.cell->GetMinimumSize();
        if (entry.options.GetWidth() >= 0.0f)
            size.width = std::max(minimum.width, 0);
        if (entry.options.GetHeight() >= 0.0f)
            size.height = std::max(minimum.height, 0);
    }
    return size;
}

ILayoutOptions* CBaseGroupLayoutCell::Adopt(Entries& entries, Entries::iterator before, ILayoutCell& cell,
                                            const CLayoutOptions& options, bool owned) {
    CLayoutOptions& stored = entries.insert(before, SEntry{&cell, options, owned})->options;
    cell.SetParent(this, &stored);
    UpdateLayout();
    stored.GetChangeEvent().AddListener(m_onOptionsChanged);
    return &stored;
}

CBaseGroupLayoutCell::Entries::iterator CBaseGroupLayoutCell::Find(Entries& entries, const ILayoutCell* cell) {
    return std::find_if(entries.begin(), entries.end(), [cell](const SEntry& entry) { return entry.cell == cell; });
}

void CBaseGroupLayoutCell::Release(Entries& entries, Entries::iterator entry, bool destroy) {
    ILayoutCell* cell = entry->cell;
    const bool deleted = destroy && entry->owned;
    cell->SetParent(nullptr, nullptr);
    entries.erase(entry);
    if (deleted)
        delete cell;
}

void CBaseGroupLayoutCell::ReleaseAll(Entries& entries, bool emptied) {
    while (!entries.empty()) {
        ILayoutCell* cell = entries.front().cell;
        const bool owned = entries.front().owned;
        Release(entries, entries.begin(), false);
        if (emptied)
            cell->RemoveAllCells();
        if (owned)
            delete cell;
    }
}

int CBaseGroupLayoutCell::GetShare(int length, float share) {
    // Shares above 1 within each other would multiply without end. No picture can be larger than this.
    const float largest = std::max(std::fabs(static_cast<float>(length)), 32767.0f);
    return static_cast<int>(std::clamp(static_cast<float>(length) * share, -largest, largest));
}

int CBaseGroupLayoutCell::GetHShift(int room) const {
    return m_hContentAlign == EHAlign::Right ? room : m_hContentAlign == EHAlign::Center ? room / 2 : 0;
}

int CBaseGroupLayoutCell::GetVShift(int room) const {
    return m_vContentAlign == EVAlign::Bottom ? room : m_vContentAlign == EVAlign::Center ? room / 2 : 0;
}

}
