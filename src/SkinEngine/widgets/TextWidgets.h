#pragma once

#include <array>
#include <memory>
#include <optional>

#include "datamodel/ParamTextViewer.h"
#include "datamodel/StringViewer.h"
#include "graphics/TextDrawer.h"
#include "SkinEngine/widgets/ParamKnob.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

class CTextEntry;

/// Shows a text of the model. Font, format and colours are the drawing object's.
template <class TViewer>
class TTextWidget : public TDrawnWidget<TViewerWidget<TViewer>, Graphics::CTextDrawer> {
public:
    /// `transparent`: without a background.
    template <class TSource>
    explicit TTextWidget(TSource& source, bool transparent = true)
        : TDrawnWidget<TViewerWidget<TViewer>, Graphics::CTextDrawer>(source) {
        this->GetGraphics().SetTransparent(transparent);
    }
};

using CGUIStringViewer = TTextWidget<Controls::CStringViewer>;
/// The viewer's converter says how the value is written.
using CGUIParamTextWidget = TTextWidget<Controls::CParamTextViewer>;

/// A text that can be clicked and edited in its place.
class CGUIStringEditableViewer : public TTextWidget<Controls::CStringControl>, private GUI::CMouseTarget {
public:
    explicit CGUIStringEditableViewer(ICaptureString& string, bool transparent = true);
    ~CGUIStringEditableViewer() override;

protected:
    GUI::IMouseTarget* GetMouseDelegate() override { return this; }

private:
    void OnLeftClick(const GUI::IMouseEvent& event) override;

    std::unique_ptr<CTextEntry> m_entry;
};

/// A text with a colour for each state.
class CTextControlGraphics : public Graphics::CTextDrawer {
public:
    CTextControlGraphics(const TIConstCaptureValue<const char*>& text, const CPushableWidgetState& state);

    using CTextDrawer::SetTextColor;
    /// States without one keep the drawing's own colour.
    void SetTextColor(PushableWidget::EStateValue state, const Graphics::CRGBColor& color);

private:
    void OnStateChanged();

    const CPushableWidgetState& m_state;
    std::array<std::optional<Graphics::CRGBColor>, PushableWidget::Pushed + 1> m_colors;
    Core::TCommand<CTextControlGraphics> m_onState{this, &CTextControlGraphics::OnStateChanged};
    CoreUtilities::CCallbackHelper m_stateListener;
};

/// A parameter's value as a text that is dragged like a knob.
class CGUIParamTextControl : public CParamKnob {
public:
    /// `editable`: a double click lets the user type a value, in place of bringing back the default.
    CGUIParamTextControl(ICaptureParam& param, bool editable);
    ~CGUIParamTextControl() override;

    /// To be connected with the same parameter. Its converter says how the value is written, and how a typed one is read.
    Controls::CParamTextViewer& GetTextViewer() { return m_textViewer; }
    CTextControlGraphics& GetGraphics() override { return m_graphics; }

private:
    class CTypedValue;

    Controls::CParamTextViewer m_textViewer;
    CTextControlGraphics m_graphics;
    std::unique_ptr<CTypedValue> m_typedValue;
    std::unique_ptr<CTextEntry> m_entry;
};

}
