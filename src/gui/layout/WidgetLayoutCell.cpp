#include "gui/layout/WidgetLayoutCell.h"

#include <algorithm>
#include <utility>

#include "graphics/TextDrawer.h"
#include "gui/IWidget.h"
#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

CObjectLayoutCell::CObjectLayoutCell(IObject& object, const C2DSize& size, int hMargin, int vMargin, int spacing, int layoutType)
    : CGroupLayoutCell(size, hMargin, vMargin, spacing, layoutType), m_object(object), m_shown(object.IsShown()) {
    SetAutoSize(false);
}

void CObjectLayoutCell::SetExplicitSize(const C2DSize& size) {
    CGroupLayoutCell::SetExplicitSize(size);
    m_sizeSet = true;
}

void CObjectLayoutCell::UpdateSize() {
    if (!m_sizeSet) {
        m_sizeSet = true;
        m_explicitSize = GetObjectSize();
    }
    CGroupLayoutCell::UpdateSize();
}

void CObjectLayoutCell::SetObjectShown(bool shown) {
    m_shown = shown;
    m_object.Show(shown && IsVisible());
}

void CObjectLayoutCell::SetText(Graphics::CTextDrawer& text) {
    m_text = &text;
    m_textAutoWidth = text.HasAutoWidth();
    m_textAutoHeight = text.HasAutoHeight();
}

void CObjectLayoutCell::FitText() {
    const C2DSize own = Graphics::LimitSize(m_explicitSize, GetMinimumSize(), GetMaximumSize());
    m_text->SetAutoSizeLimits(GetMinimumSize(), GetMaximumSize());
    m_text->SetAutoSize(m_textAutoWidth && GetSize().width == own.width, m_textAutoHeight && GetSize().height == own.height);
    if (!m_textAutoHeight || !m_text->GetTextFormat().Wraps())
        return;
    const int height = m_text->MeasureText(GetSize().width).height;
    if (std::exchange(m_explicitSize.height, height) != height)
        RequestSecondPass();
}

void CObjectLayoutCell::Layout(const C2DPoint& position, const C2DPoint& localPosition) {
    m_object.Show(m_shown && IsVisible());
    if (m_text)
        FitText();
    // `position` may be the member itself, which the group overwrites below.
    const C2DPoint requested = position;
    C2DPoint place = position;
    PlaceObject(place += GetOffset());

    // What is in the cell starts at the widget's own corner.
    C2DPoint inside;
    CGroupLayoutCell::Layout(inside += C2DVector(GetOffset()).Negate(), localPosition);
    m_requestedPosition = requested;
}

CWidgetLayoutCell::CWidgetLayoutCell(IWidget& widget, int hMargin, int vMargin, int spacing, int layoutType)
    : CObjectLayoutCell(widget, widget.GetSize(), hMargin, vMargin, spacing, layoutType), m_widget(widget) {}

C2DSize CWidgetLayoutCell::GetObjectSize() const {
    return m_widget.GetSize();
}

C2DSize CWidgetLayoutCell::GetDecorationSize() const {
    const C2DSize whole = m_widget.GetSize();
    const C2DRectangle client = m_widget.GetClientRect();
    return {whole.width - client.GetRight(), whole.height - client.GetBottom()};
}

void CWidgetLayoutCell::PlaceObject(const C2DPoint& position) {
    C2DPoint place = position;
    if (m_widget.GetNativeHandle() && m_parentWidget)
        place += C2DVector(m_parentWidget->GetHostPosition());
    if (const IWidget* parent = m_widget.GetParent())
        place += C2DVector(parent->GetClientRect().position).Negate();
    m_widget.SetPosition(place);
    m_widget.SetSize({std::max(GetSize().width, 0), std::max(GetSize().height, 0)});
}

CLightWidgetLayoutCell::CLightWidgetLayoutCell(ILightWidget& widget, int hMargin, int vMargin, int spacing, int layoutType)
    : CObjectLayoutCell(widget, widget.GetGraphics().GetSize(), hMargin, vMargin, spacing, layoutType), m_widget(widget) {}

C2DSize CLightWidgetLayoutCell::GetObjectSize() const {
    return m_widget.GetGraphics().GetSize();
}

void CLightWidgetLayoutCell::PlaceObject(const C2DPoint& position) {
    m_widget.SetPosition(position);
    m_widget.GetGraphics().SetSize({std::max(GetSize().width, 0), std::max(GetSize().height, 0)});
}

}
