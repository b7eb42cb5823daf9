#pragma once

#include "gui/layout/ILayoutCell.h"

namespace Nexel::Layout {

/// A cell that arranges others.
class IGroupLayoutCell : public virtual ILayoutCell {
public:
    /// Puts a cell at the insertion point, which is the end unless somebody moves it. `owned`: the group deletes it. A cell that is in
    /// a group leaves that one. Answers the group's own copy of the options, to be changed later; none when the cell wasn't added.
    virtual ILayoutOptions* AddCell(ILayoutCell* cell, const CLayoutOptions& options, bool owned) = 0;
    /// `destroy`: also deletes it, if it is owned. The insertion point goes back to the end.
    virtual void RemoveCell(ILayoutCell* cell, bool destroy) = 0;
    /// New cells come behind this one; none stands for the beginning.
    virtual void SetInsertAfter(ILayoutCell* cell) = 0;
    virtual ILayoutCell* GetInsertAfter() const = 0;

    /// Whether the size follows what is inside, as it does at first. Otherwise the explicit size counts.
    virtual void SetAutoWidth(bool automatic) = 0;
    virtual void SetAutoHeight(bool automatic) = 0;
    virtual void SetAutoSize(bool automatic) = 0;
    virtual void SetExplicitSize(const Core::C2DSize& size) = 0;

    /// Where the cells lie when there is more room than they need.
    virtual void SetContentAlign(EHAlign hAlign, EVAlign vAlign) = 0;
    virtual void SetHContentAlign(EHAlign align) = 0;
    virtual EHAlign GetHContentAlign() const = 0;
    virtual void SetVContentAlign(EVAlign align) = 0;
    virtual EVAlign GetVContentAlign() const = 0;

    /// Left and right; above and below.
    virtual void SetHMargin(int margin) = 0;
    virtual int GetHMargin() const = 0;
    virtual void SetVMargin(int margin) = 0;
    virtual int GetVMargin() const = 0;
};

}
