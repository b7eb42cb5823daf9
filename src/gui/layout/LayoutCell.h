#pragma once

#include "core/Dirty.h"
#include "gui/layout/IGroupLayoutCell.h"

namespace Nexel::Layout {

/// What all cells have in common. A cell that is deleted leaves its group.
class CLayoutCell : public virtual ILayoutCell {
public:
    CLayoutCell() = default;
    ~CLayoutCell() override;
    CLayoutCell(const CLayoutCell&) = delete;
    CLayoutCell& operator=(const CLayoutCell&) = delete;

    Core::C2DSize GetSize() const override { return m_size; }
    Core::IEventProvider& GetSizeEvent() const override { return m_sizeEvent; }
    void SetSize(const Core::C2DSize& size) override;

    void Place(const Core::C2DPoint& position) override;
    void Relayout() override { Place(m_requestedPosition); }
    bool HasParent() const override { return m_parent != nullptr; }
    void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) override;
    void Detach() override;
    void SetVisible(bool visible) override;
    bool GetVisible() const override { return m_visible; }
    bool IsVisible() const override;
    void SetLayoutActive(bool active) override;
    bool IsLayoutActive() const override { return m_layoutActive; }
    void UpdateLayout() override;
    void RequestNextPass() override;
    void MakeRoom(const Core::C2DRectangle& before, const Core::C2DRectangle& now) override;
    bool EnableEvents(bool enable) override;
    Core::C2DPoint GetPosition() const override { return m_position; }
    Core::IEventProvider& GetPositionChangeEvent() const override { return m_positionEvent; }
    void SetFixedSize(const Core::C2DSize& size) override;
    void SetFixedHeight(const Core::C2DSize& size) override;
    void SetFixedWidth(const Core::C2DSize& size) override;
    void SetMaximumSize(const Core::C2DSize& size) override { ChangeLayout(m_maximumSize, size); }
    Core::C2DSize GetMaximumSize() const override { return m_maximumSize; }
    void SetMinimumSize(const Core::C2DSize& size) override { ChangeLayout(m_minimumSize, size); }
    Core::C2DSize GetMinimumSize() const override { return m_minimumSize; }
    Core::C2DVector GetOffset() const override { return m_offset; }
    void SetOffset(const Core::C2DVector& offset) override;

protected:
    /// Ends the setters of what the layout depends on.
    template <class T>
    void ChangeLayout(T& member, const T& value) {
        if (member == value)
            return;
        member = value;
        UpdateLayout();
    }
    /// How every `Layout` begins.
    void StorePosition(const Core::C2DPoint& position, const Core::C2DPoint& localPosition);
    virtual void OnFixedSizeChanged();
    /// None without a parent.
    const ILayoutOptions* GetOptions() const { return m_options; }

    /// The size must be worked out again.
    Core::CDirty m_dirty{true};
    /// Where the cell was placed last, before its offset.
    Core::C2DPoint m_requestedPosition;
    bool m_fixedWidth = false;
    bool m_fixedHeight = false;

private:
    void Fix(const Core::C2DSize& size);
    /// Lays the cell out where it is.
    void RunPass();

    Core::C2DVector m_offset;
    Core::C2DPoint m_position;
    Core::C2DSize m_size;
    // What they were when the events were disabled.
    Core::C2DPoint m_savedPosition;
    Core::C2DSize m_savedSize;
    IGroupLayoutCell* m_parent = nullptr;
    ILayoutOptions* m_options = nullptr;
    mutable Core::CEventProvider m_sizeEvent;
    mutable Core::CEventProvider m_positionEvent;
    bool m_eventsEnabled = true;
    bool m_layoutActive = false;
    bool m_visible = true;
    bool m_visibilityChanged = false;
    bool m_nextPassWanted = false;
    /// Those before the present one.
    int m_passes = 0;
    Core::C2DSize m_maximumSize{-1, -1};
    Core::C2DSize m_minimumSize{-1, -1};
};

}
