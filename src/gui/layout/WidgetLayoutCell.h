#pragma once

#include "graphics/Forward.h"
#include "gui/layout/GroupLayoutCell.h"

namespace Nexel::GUI {

/// What cells that place a widget have in common: other cells in them lie within the widget. Such a cell keeps the widget's size
/// unless automatic sizing is turned on or a size is set. It doesn't own the widget.
class CObjectLayoutCell : public Layout::CGroupLayoutCell {
public:
    ~CObjectLayoutCell() override;

    void SetExplicitSize(const Core::C2DSize& size) override;
    void UpdateSize() override;
    void Layout(const Core::C2DPoint& position, const Core::C2DPoint& localPosition) override;

    /// Whether the widget is to be seen, as far as its cell and the groups around that are visible.
    virtual void SetObjectShown(bool shown);
    virtual bool IsObjectShown() const { return m_shown; }

    /// For a widget that is drawn by this. Its automatic size then keeps to the cell's limits and gives way where the group stretches
    /// the cell, which otherwise takes that size with each layout; and with an automatic height, a text that wraps gets the height
    /// that it needs in the cell's width. The text outlives the cell.
    void SetText(Graphics::CTextDrawer& text);

protected:
    CObjectLayoutCell(IWidgetBase& object, const Core::C2DSize& size, int hMargin, int vMargin, int spacing, int layoutType);

    /// Puts the widget in place; `position` counts in the widget around it.
    virtual void PlaceObject(const Core::C2DPoint& position, const Core::C2DSize& size) = 0;
    virtual Core::C2DSize GetObjectSize() const = 0;

private:
    /// The size that the text takes.
    Core::C2DSize FitText();
    void OnTextSize();

    IWidgetBase& m_object;
    bool m_sizeSet = false;
    bool m_shown;
    Graphics::CTextDrawer* m_text = nullptr;
    // As the text had them by itself.
    bool m_textAutoWidth = false;
    bool m_textAutoHeight = false;
    bool m_inLayout = false;
    Core::TCommand<CObjectLayoutCell> m_onTextSize{this, &CObjectLayoutCell::OnTextSize};
};

/// Places a native widget.
class CWidgetLayoutCell : public CObjectLayoutCell {
public:
    CWidgetLayoutCell(IWidget& widget, int hMargin, int vMargin, int spacing, int layoutType);

    /// The light widget around the widget, when it lies among light widgets.
    void SetParentWidget(const IWidgetBase* parent) { m_parentWidget = parent; }

protected:
    void PlaceObject(const Core::C2DPoint& position, const Core::C2DSize& size) override;
    Core::C2DSize GetObjectSize() const override;
    /// The widget's own frame and bars.
    Core::C2DSize GetDecorationSize() const override;

private:
    IWidget& m_widget;
    const IWidgetBase* m_parentWidget = nullptr;
};

/// Places a light widget.
class CLightWidgetLayoutCell : public CObjectLayoutCell {
public:
    CLightWidgetLayoutCell(ILightWidget& widget, int hMargin, int vMargin, int spacing, int layoutType);

    void MakeRoom(const Core::C2DRectangle& before, const Core::C2DRectangle& now) override;

protected:
    void PlaceObject(const Core::C2DPoint& position, const Core::C2DSize& size) override;
    Core::C2DSize GetObjectSize() const override;

private:
    ILightWidget& m_widget;
};

}
