#include "SkinEngine/widgets/TextWidgets.h"

#include <algorithm>

#include "datamodel/IParamInfo.h"
#include "gui/Cursor.h"
#include "SkinEngine/widgets/TextEntry.h"

namespace Nexel::DataModel::GUIWidgets {

CGUIStringEditableViewer::CGUIStringEditableViewer(ICaptureString& string, bool transparent)
    : TTextWidget(string, transparent), m_entry(std::make_unique<CTextEntry>(*this, GetGraphics(), GetViewer())) {
    SetCursor(std::unique_ptr<GUI::ICursor>(GUI::CCursor::CreateSystemCursor(GUI::ESystemCursor::Text)).get());
}

CGUIStringEditableViewer::~CGUIStringEditableViewer() = default;

void CGUIStringEditableViewer::OnLeftClick(const GUI::IMouseEvent& event) {
    if (HitTest(event.GetPosition()))
        m_entry->Open();
}

CTextControlGraphics::CTextControlGraphics(const TIConstCaptureValue<const char*>& text, const CPushableWidgetState& state)
    : CTextDrawer(text), m_state(state), m_stateListener(state.GetValueChangedEvent(), &m_onState) {
    SetTransparent(true);
}

void CTextControlGraphics::SetTextColor(PushableWidget::EStateValue state, const Graphics::CRGBColor& color) {
    m_colors[state] = color;
    OnStateChanged();
}

void CTextControlGraphics::OnStateChanged() {
    if (const auto& color = m_colors[m_state.GetValue()])
        SetTextColor(*color);
}

/// What is typed, as the value of the parameter.
class CGUIParamTextControl::CTypedValue : public TICaptureValue<const char*> {
public:
    CTypedValue(Controls::CParamControl& control, Controls::CParamTextViewer& viewer) : m_control(control), m_viewer(viewer) {}

    const char* GetValue() const override { return m_viewer.GetValue(); }
    Core::IEventProvider& GetValueChangedEvent() const override { return m_viewer.GetValueChangedEvent(); }
    void SetValue(const char* text) override {
        double value;
        if (!m_control.IsEnabled() || !m_viewer.GetConverter().TextToValue(text, value))
            return;
        const Objects::IConstParamInfo& info = m_control.GetParam().GetInfo();
        m_control.GetParam().SetValue(std::min(std::max(value, info.GetMin()), info.GetMax()));
    }

    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_control.GetBeginCaptureEvent(); }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_control.GetEndCaptureEvent(); }
    bool IsCaptured() const override { return m_control.IsCaptured(); }
    void BeginCapture() override { m_control.BeginCapture(); }
    void EndCapture() override { m_control.EndCapture(); }

private:
    Controls::CParamControl& m_control;
    Controls::CParamTextViewer& m_viewer;
};

CGUIParamTextControl::CGUIParamTextControl(ICaptureParam& param, bool editable)
    : CParamKnob(param), m_textViewer(param), m_graphics(m_textViewer, GetPushedState()) {
    if (editable) {
        m_typedValue = std::make_unique<CTypedValue>(GetViewer(), m_textViewer);
        m_entry = std::make_unique<CTextEntry>(*this, m_graphics, *m_typedValue);
        m_mouseControl.SetDoubleClick([this] { m_entry->Open(); });
    }
    ConnectGraphics();
}

CGUIParamTextControl::~CGUIParamTextControl() {
    DisconnectGraphics();
}

}
