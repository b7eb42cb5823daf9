#include "datamodel/CaptureParamToStringLink.h"

namespace Nexel::DataModel::Objects {

CCaptureParamToStringLink::CCaptureParamToStringLink(IConstCaptureParam* source, ICaptureString* target)
    : TBaseCaptureObjectLink(source, target),
      m_converter("%.1f", false, "{text_value} {unit}"),
      m_converterListener(this, &CCaptureParamToStringLink::OnConverterChanged),
      m_sourceInfoListener(this, &CCaptureParamToStringLink::OnSourceInfoChanged) {
    m_converter.GetChangeEvent().AddListener(m_converterListener);
    CCaptureParamToStringLink::OnSourceAttached();
}

CCaptureParamToStringLink::~CCaptureParamToStringLink() {
    CCaptureParamToStringLink::OnSourceDetaching();
}

void CCaptureParamToStringLink::Update() {
    if (m_source && m_target)
        m_target->SetValue(GetValueText(m_converter, m_source->GetValue()).GetString());
}

void CCaptureParamToStringLink::OnSourceDetaching() {
    if (m_source)
        m_source->GetInfo().GetChangeEvent().RemoveListener(&m_sourceInfoListener);
}

void CCaptureParamToStringLink::OnSourceAttached() {
    if (m_source)
        m_source->GetInfo().GetChangeEvent().AddListener(m_sourceInfoListener);
    OnSourceInfoChanged();
}

void CCaptureParamToStringLink::OnSourceInfoChanged() {
    // Raises the converter's change event, which writes the text.
    if (m_source)
        m_converter.SetParamInfo(m_source->GetInfo());
    else
        m_converter.SetParamInfo(CParamInfo());
}

void CCaptureParamToStringLink::OnConverterChanged() {
    if (!IsHeld())
        Update();
}

}
