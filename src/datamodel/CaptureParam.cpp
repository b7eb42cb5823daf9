#include "datamodel/CaptureParam.h"

namespace Nexel::DataModel::Objects {

double ClampToRange(double value, const IConstParamInfo& info) {
    if (info.GetMin() > value)
        value = info.GetMin();
    return value < info.GetMax() ? value : info.GetMax();
}

CCaptureParam::CCaptureParam() : m_infoListener(this, &CCaptureParam::OnInfoChanged) {
    m_info.GetChangeEvent().AddListener(m_infoListener);
}

CCaptureParam::~CCaptureParam() {
    m_info.GetChangeEvent().RemoveListener(&m_infoListener);
}

double CCaptureParam::GetValue() const {
    return m_value;
}

void CCaptureParam::SetValue(double value) {
    if (!CanBeWritten())
        return;
    ChangeValue(value);
    m_valueSetEvent.Notify();
}

Core::IEventProvider& CCaptureParam::GetValueSetEvent() const {
    return m_valueSetEvent;
}

void CCaptureParam::OnInfoChanged() {
    ChangeValue(m_value);
}

void CCaptureParam::ChangeValue(double value) {
    value = ClampToRange(value, m_info);
    if (!(value < m_value) && !(value > m_value))
        return;
    m_value = value;
    NotifyValueChanged();
}

}
