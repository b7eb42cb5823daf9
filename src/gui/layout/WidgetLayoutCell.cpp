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

CObjectLayoutCell::CObjectLayoutCell(IWidgetBase& object, const C2DSize& size, int hMargin, int vMargin, int spacing, int layoutType)
    : CGroupLayoutCell(size, hMargin, vMargin, spacing, layoutType), m_object(object), m_shown(object.IsShown()) {
    SetAutoSize(false);
}

CObjectLayoutCell::~CObjectLayoutCell() {
    if (m_text)
        m_text->GetSizeEvent().RemoveListener(&m_onTextSize);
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
    text.GetSizeEvent().AddListener(m_onTextSize);
}

void CObjectLayoutCell::OnTextSize() {
    if (!IsLayoutActive() || m_inLayout)
        return;
    const C2DPoint position = m_object.GetHostPosition();
    CGroupLayoutCell::MakeRoom({position, GetSize()}, {position, m_text->GetSize()});
}

C2DSize CObjectLayoutCell::FitText() {
    C2DSize size = GetSize();
    const auto limit = [this](const C2DSize& wanted) { return Graphics::LimitSize(wanted, GetMinimumSize(), GetMaximumSize()); };
    const C2DSize own = limit(m_explicitSize);
    const bool followsWidth = m_textAutoWidth && size.width == own.width;
    const bool followsHeight = m_textAutoHeight && size.height == own.height;
    m_text->SetAutoSizeLimits(GetMinimumSize(), GetMaximumSize());
    m_text->SetAutoSize(followsWidth, followsHeight);

    // The text may have changed since the cell was measured, and lines wrap in the width that it has got.
    const bool knowsSize = followsWidth == m_textAutoWidth && followsHeight == m_textAutoHeight && !m_text->GetTextFormat().Wraps();
    const C2DSize needed = knowsSize ? m_text->GetSize() : limit(m_text->MeasureText(m_textAutoWidth ? 0 : size.width));
    const auto fit = [&](bool automatic, bool follows, auto length) {
        if (!automatic || needed.*length == own.*length)
            return;
        m_explicitSize.*length = needed.*length;
        if (follows)
            size.*length = needed.*length;
        RequestNextPass();
    };
    fit(m_textAutoWidth, followsWidth, &C2DSize::width);
    fit(m_textAutoHeight, followsHeight, &C2DSize::height);
    return size;
}

void CObjectLayoutCell::Layout(const C2DPoint& position, const C2DPoint& localPosition) {
    m_object.Show(m_shown && IsVisible());
    m_inLayout = true;
    const C2DSize size = m_text ? FitText() : GetSize();
    // `position` may be the member itself, which the group overwrites below.
    const C2DPoint requested = position;
    C2DPoint place = position;
    PlaceObject(place += GetOffset(), {std::max(size.width, 0), std::max(size.height, 0)});
    m_inLayout = false;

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

void CWidgetLayoutCell::PlaceObject(const C2DPoint& position, const C2DSize& size) {
    C2DPoint place = position;
    if (m_widget.GetNativeHandle() && m_parentWidget)
        place += C2DVector(m_parentWidget->GetHostPosition());
    if (const IWidget* parent = m_widget.GetParent())
        place += C2DVector(parent->GetClientRect().position).Negate();
    m_widget.SetPosition(place);
    m_widget.SetSize(size);
}

CLightWidgetLayoutCell::CLightWidgetLayoutCell(ILightWidget& widget, int hMargin, int vMargin, int spacing, int layoutType)
    : CObjectLayoutCell(widget, widget.GetGraphics().GetSize(), hMargin, vMargin, spacing, layoutType), m_widget(widget) {}

C2DSize CLightWidgetLayoutCell::GetObjectSize() const {
    return m_widget.GetGraphics().GetSize();
}

void CLightWidgetLayoutCell::PlaceObject(const C2DPoint& position, const C2DSize& size) {
    m_widget.SetPosition(position);
    m_widget.GetGraphics().SetSize(size);
}

void CLightWidgetLayoutCell::MakeRoom(const C2DRectangle& before, const C2DRectangle& now) {
    const C2DRectangle area(m_widget.GetHostPosition(), GetSize());
    const Layout::ILayoutOptions* options = GetOptions();
    // Where a group says how large the widget is, or the limits do, it may be to show only a part.
    if (options && options->GetFlex() == 0.0f) {
        C2DSize size = m_widget.GetGraphics().GetSize();
        if (m_autoWidth && options->GetWidth() < 0.0f && before.GetRight() <= area.GetRight())
            size.width = std::max(size.width, now.GetRight() - area.position.x + m_margins.width);
        if (m_autoHeight && options->GetHeight() < 0.0f && before.GetBottom() <= area.GetBottom())
            size.height = std::max(size.height, now.GetBottom() - area.position.y + m_margins.height);
        m_widget.GetGraphics().SetSize(Graphics::LimitSize(size, {-1, -1}, GetMaximumSize()));
    }
    CObjectLayoutCell::MakeRoom(before, now);
}

}
