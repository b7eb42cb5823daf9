#include "gui/layout/LayoutCell.h"

#include "graphics/2DGraphicsBase.h"

namespace Nexel::Layout {

using Core::C2DPoint;
using Core::C2DSize;

CLayoutCell::~CLayoutCell() {
    if (m_parent)
        m_parent->RemoveCell(this, false);
}

void CLayoutCell::SetSize(const C2DSize& requested) {
    const C2DSize wanted(m_fixedWidth ? m_size.width : requested.width, m_fixedHeight ? m_size.height : requested.height);
    const C2DSize size = Graphics::LimitSize(wanted, m_minimumSize, m_maximumSize);
    if (size == m_size)
        return;
    m_size = size;
    m_dirty.SetDirty();
    m_sizeEvent.Notify();
}

void CLayoutCell::Place(const C2DPoint& position) {
    UpdateSize();
    Layout(position, C2DPoint());
}

void CLayoutCell::SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) {
    m_parent = parent;
    m_options = options;
}

void CLayoutCell::Detach() {
    if (m_parent)
        m_parent->RemoveCell(this, false);
}

void CLayoutCell::SetVisible(bool visible) {
    if (visible == m_visible)
        return;
    m_visible = visible;
    m_visibilityChanged = true;
    UpdateLayout();
}

bool CLayoutCell::IsVisible() const {
    return m_visible && (!m_parent || m_parent->IsVisible());
}

void CLayoutCell::SetLayoutActive(bool active) {
    m_layoutActive = active;
    if (active && m_dirty.IsDirty())
        UpdateLayout();
}

void CLayoutCell::UpdateLayout() {
    m_dirty.SetDirty();
    if (!m_layoutActive)
        return;

    const bool eventsWereEnabled = EnableEvents(false);
    const C2DSize oldSize = GetSize();
    UpdateSize();
    if (m_options && m_options->GetFlex() == 0.0f) {
        // A dimension that is relative belongs to the group.
        C2DSize size = GetSize();
        if (m_options->GetWidth() >= 0.0f)
            size.width = oldSize.width;
        if (m_options->GetHeight() >= 0.0f)
            size.height = oldSize.height;
        SetSize(size);
    }

    const bool groupMustFollow = m_visibilityChanged || (m_visible && GetSize() != oldSize);
    m_visibilityChanged = false;
    if (m_parent && groupMustFollow)
        m_parent->UpdateLayout();
    else
        RunPass();
    if (eventsWereEnabled)
        EnableEvents(true);
}

void CLayoutCell::RunPass() {
    m_nextPassWanted = false;
    Layout(m_requestedPosition, m_position);
    // Texts get their widths, then the lines wrap in what is left. But both may depend on each other, and never come to rest.
    constexpr int kMostPasses = 3;
    if (!m_nextPassWanted || m_passes + 1 == kMostPasses)
        return;
    ++m_passes;
    UpdateLayout();
    --m_passes;
}

void CLayoutCell::RequestNextPass() {
    m_dirty.SetDirty();
    m_nextPassWanted = true;
    if (m_parent)
        m_parent->RequestNextPass();
}

void CLayoutCell::MakeRoom(const Core::C2DRectangle& before, const Core::C2DRectangle& now) {
    if (m_parent)
        m_parent->MakeRoom(before, now);
}

bool CLayoutCell::EnableEvents(bool enable) {
    if (enable == m_eventsEnabled)
        return enable;
    m_eventsEnabled = enable;
    m_sizeEvent.EnableNotifications(enable);
    m_positionEvent.EnableNotifications(enable);
    if (!enable) {
        m_savedSize = m_size;
        m_savedPosition = m_position;
        return true;
    }
    if (m_size != m_savedSize)
        m_sizeEvent.Notify();
    if (m_position != m_savedPosition)
        m_positionEvent.Notify();
    return false;
}

void CLayoutCell::SetFixedSize(const C2DSize& size) {
    m_fixedWidth = m_fixedHeight = true;
    Fix(size);
}

void CLayoutCell::SetFixedHeight(const C2DSize& size) {
    m_fixedHeight = true;
    Fix({m_size.width, size.height});
}

void CLayoutCell::SetFixedWidth(const C2DSize& size) {
    m_fixedWidth = true;
    Fix({size.width, m_size.height});
}

void CLayoutCell::Fix(const C2DSize& size) {
    if (size == m_size)
        return;
    m_size = size;
    OnFixedSizeChanged();
}

void CLayoutCell::OnFixedSizeChanged() {
    m_dirty.SetDirty();
    m_sizeEvent.Notify();
    if (!m_layoutActive)
        return;
    if (m_parent)
        m_parent->UpdateLayout();
    else
        RunPass();
}

void CLayoutCell::SetOffset(const Core::C2DVector& offset) {
    if (offset == m_offset)
        return;
    m_offset = offset;
    if (m_layoutActive)
        RunPass();
}

void CLayoutCell::StorePosition(const C2DPoint& position, const C2DPoint& localPosition) {
    m_requestedPosition = position;
    if (localPosition == m_position)
        return;
    m_position = localPosition;
    m_positionEvent.Notify();
}

}
