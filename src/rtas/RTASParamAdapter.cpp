#include "rtas/RTASParamAdapter.h"

#include <cmath>

#include "datamodel/CaptureParam.h"
#include "platform/rtas/Codes.h"
#include "platform/rtas/Process.h"
#include "plugin/ControlPosition.h"

namespace NexelExt::RTASPlugin {

void CRTASParamAdapter::Bind(CProcess& process, int control, const Nexel::DataModel::Objects::IConstParamInfo& info,
                             const Nexel::Audio::Plugin::IMIDICCSetting& setting) {
    m_process = &process;
    m_control = control;
    m_setting = &setting;
    m_info.Copy(info);
    m_value.store(info.GetDefaultValue(), std::memory_order_relaxed);
}

double CRTASParamAdapter::GetValue() const {
    return m_value.load(std::memory_order_relaxed);
}

void CRTASParamAdapter::SetValue(double value) {
    if (!ChangeValue(value))
        return;
    if (m_process)
        m_process->SetControlValue(m_control, ValueToHostValue(GetValue()));
    NotifyValueChanged();
}

void CRTASParamAdapter::SetValueFromProcessor(double value) {
    if (!ChangeValue(value))
        return;
    if (m_process)
        m_process->OnControlValueChanged(m_control, ValueToHostValue(GetValue()));
    NotifyValueChanged();
}

void CRTASParamAdapter::SetHostValue(std::int32_t hostValue) {
    if (hostValue == ValueToHostValue(GetValue()))
        return;
    const double value = HostValueToValue(hostValue);
    // The setting's range comes from documents: it may mean no number.
    if (std::isnan(value))
        return;
    m_value.store(Nexel::DataModel::Objects::ClampToRange(value, m_info), std::memory_order_relaxed);
    NotifyValueChanged();
}

void CRTASParamAdapter::BeginCapture() {
    if (IsCaptured())
        return;
    if (m_process)
        m_process->TouchControl(m_control);
    SetCaptured(true);
}

void CRTASParamAdapter::EndCapture() {
    if (!IsCaptured())
        return;
    if (m_process)
        m_process->ReleaseControl(m_control);
    SetCaptured(false);
}

std::int32_t CRTASParamAdapter::ValueToHostValue(double value) const {
    return m_setting ? PositionToControlValue(Nexel::Audio::Plugin::ParamValueToControlPosition(m_info, *m_setting, value)) : 0;
}

double CRTASParamAdapter::HostValueToValue(std::int32_t hostValue) const {
    return m_setting ? Nexel::Audio::Plugin::ControlPositionToParamValue(m_info, *m_setting, ControlValueToPosition(hostValue))
                     : GetValue();
}

bool CRTASParamAdapter::ChangeValue(double value) {
    // Neither is true for what is no number.
    if (!(value < GetValue() || value > GetValue()))
        return false;
    const double clamped = Nexel::DataModel::Objects::ClampToRange(value, m_info);
    return m_value.exchange(clamped, std::memory_order_relaxed) != clamped;
}

}
