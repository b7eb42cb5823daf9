#pragma once

#include "core/Ownership.h"
#include "gui/osx/Widget.h"

namespace Nexel::GUI::Widgets {

/// Shows a part of a larger widget, with bars to scroll it where that is needed. Derived classes may bring targets of their own.
class CScrollablePane : public CWidget, public CMouseTarget, public CKeyboardTarget {
public:
    ~CScrollablePane() override;

    using CWidget::Create;
    bool Create(IWidget& parent) override;

    /// Needs the native pane; what is set before isn't shown.
    void SetContent(IWidget* content, bool owned);

    /// How far a step leads, in pixels.
    void SetVerticalLineScroll(int pixels);
    void SetHorizontalLineScroll(int pixels);
    void SetHasVerticalScroller(bool has);
    bool HasVerticalScroller() const;
    void SetHasHorizontalScroller(bool has);
    bool HasHorizontalScroller() const;

private:
    int m_verticalLineScroll = 1;
    int m_horizontalLineScroll = 1;
    Core::TOwnership<IWidget> m_content;
};

}
