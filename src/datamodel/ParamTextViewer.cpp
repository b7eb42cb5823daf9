#include "datamodel/ParamTextViewer.h"

#include <utility>

#include "datamodel/CaptureParam.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Controls {

CBaseParamTextViewer::CBaseParamTextViewer(IConstCaptureParam& param)
    : m_converter("%.1f", false, "{text_value} {unit}"),
      m_param(&param),
      m_updateCommand(this, &CBaseParamTextViewer::Update),
      m_infoCommand(this, &CBaseParamTextViewer::OnInfoChanged),
      m_beginCommand(&m_beginCaptureEvent, &Core::CEventProvider::Notify),
      m_endCommand(&m_endCaptureEvent, &Core::CEventProvider::Notify),
      m_converterListener(m_converter.GetChangeEvent(), &m_updateCommand) {
    const int valueType = param.GetInfo().GetValueType();
    if (valueType == Objects::kTwoState || valueType == Objects::kInteger || valueType == Objects::kTrigger)
        m_converter.SetValueFormat("%.0f");
    Follow(param);
}

void CBaseParamTextViewer::Follow(IConstCaptureParam& param) {
    m_param = &param;
    m_valueListener.emplace(param.GetValueChangedEvent(), &m_updateCommand);
    m_beginListener.emplace(param.GetBeginCaptureEvent(), &m_beginCommand);
    m_endListener.emplace(param.GetEndCaptureEvent(), &m_endCommand);
    m_infoListener.emplace(param.GetInfo().GetChangeEvent(), &m_infoCommand);
    OnInfoChanged();
}

void CBaseParamTextViewer::OnInfoChanged() {
    // Fires the converter's change event, which updates the text.
    m_converter.SetParamInfo(m_param->GetInfo());
}

void CBaseParamTextViewer::Update() {
    Core::CCharString text = GetValueText(m_converter, m_param->GetValue());
    if (m_text == text)
        return;
    m_text = std::move(text);
    NotifyValueChanged();
}

void CParamTextControl::Connect(ICaptureParam* param) {
    EndCapture();
    m_param = param;
    Follow(*param);
}

void CParamTextControl::BeginCapture() {
    if (IsCaptured())
        return;
    m_gesture.BeginCapture();
    m_param->BeginCapture();
}

void CParamTextControl::EndCapture() {
    if (!IsCaptured())
        return;
    m_gesture.EndCapture();
    m_param->EndCapture();
}

void CParamTextControl::SetValue(const char* text) {
    m_text = text;
    double value = 0.0;
    if (m_converter.TextToValue(m_text.GetString(), value))
        m_param->SetValue(Objects::ClampToRange(value, m_param->GetInfo()));
    NotifyValueChanged();
    Update();
}

}
