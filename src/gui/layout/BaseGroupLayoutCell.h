#pragma once

#include <list>

#include "core/Command.h"
#include "gui/layout/LayoutCell.h"

namespace Nexel::Layout {

/// What groups and tables have in common.
class CBaseGroupLayoutCell : public CLayoutCell, public virtual IGroupLayoutCell {
public:
    CBaseGroupLayoutCell(const Core::C2DSize& explicitSize, int hMargin, int vMargin)
        : m_margins(hMargin, vMargin), m_explicitSize(explicitSize) {}

    void UpdateSize() override;

    void SetAutoWidth(bool automatic) override { ChangeLayout(m_autoWidth, automatic); }
    void SetAutoHeight(bool automatic) override { ChangeLayout(m_autoHeight, automatic); }
    void SetAutoSize(bool automatic) override;
    void SetExplicitSize(const Core::C2DSize& size) override { ChangeLayout(m_explicitSize, size); }
    void SetContentAlign(EHAlign hAlign, EVAlign vAlign) override;
    void SetHContentAlign(EHAlign align) override { ChangeLayout(m_hContentAlign, align); }
    EHAlign GetHContentAlign() const override { return m_hContentAlign; }
    void SetVContentAlign(EVAlign align) override { ChangeLayout(m_vContentAlign, align); }
    EVAlign GetVContentAlign() const override { return m_vContentAlign; }
    void SetHMargin(int margin) override { ChangeLayout(m_margins.width, margin); }
    int GetHMargin() const override { return m_margins.width; }
    void SetVMargin(int margin) override { ChangeLayout(m_margins.height, margin); }
    int GetVMargin() const override { return m_margins.height; }

protected:
    /// A cell with the group's own copy of its options. Its address stays the same.
    struct SEntry {
        ILayoutCell* cell;
        CLayoutOptions options;
        bool owned;
    };
    using Entries = std::list<SEntry>;

    /// Works out m_contentSize. `measure`: from what the cells need; otherwise from the sizes that they have.
    virtual void ComputeContentSize(bool measure) = 0;
    /// What the group needs beside its content and margins.
    virtual Core::C2DSize GetDecorationSize() const { return {}; }

    Core::C2DSize GetChildLayoutSize(const SEntry& entry, bool measure) const;
    /// Takes a cell in and lays the group out.
    ILayoutOptions* Adopt(Entries& entries, Entries::iterator before, ILayoutCell& cell, const CLayoutOptions& options, bool owned);
    static Entries::iterator Find(Entries& entries, const ILayoutCell* cell);
    /// `destroy`: deletes the cell when it is owned.
    static void Release(Entries& entries, Entries::iterator entry, bool destroy);
    /// `emptied`: cells that aren't owned lose what is in them, too.
    static void ReleaseAll(Entries& entries, bool emptied);

    /// Where the content starts in this much more room than it needs.
    int GetHShift(int room) const;
    int GetVShift(int room) const;

    /// The fraction is dropped.
    static int GetShare(int length, float share);
    static int RoundHalfAway(float value) { return static_cast<int>(value < 0.0f ? value - 0.5f : value + 0.5f); }
    /// Shares of pixels: the whole ones of what is wanted now. `carry` takes the rest to the next cell, so that nothing is left over.
    static int TakeWhole(float& carry, float wanted) {
        carry += wanted;
        const int pixels = RoundHalfAway(carry);
        carry -= static_cast<float>(pixels);
        return pixels;
    }

    Core::C2DSize m_contentSize;
    Core::C2DSize m_margins;
    Core::C2DSize m_explicitSize;
    bool m_autoWidth = true;
    bool m_autoHeight = true;

private:
    EHAlign m_hContentAlign = EHAlign::Left;
    EVAlign m_vContentAlign = EVAlign::Top;
    Core::TCommand<CBaseGroupLayoutCell> m_onOptionsChanged{this, &CBaseGroupLayoutCell::UpdateLayout};
};

}
