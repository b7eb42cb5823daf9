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
    m_hostValue = ValueToHostValue(GetValue());
}

double CRTASParamAdapter::GetValue() const {
    return m_value.load(std::memory_order_relaxed);
}

void CRTASParamAdapter::SetValue(double value) {
    const bool isChanged = ChangeValue(value);
    const std::int32_t hostValue = ValueToHostValue(GetValue());
    if ((m_hostValue.exchange(hostValue) != hostValue || isChanged) && m_process) {
        m_echoes.Add(hostValue);
        m_process->SetControlValue(m_control, hostValue);
    }
    if (isChanged)
        NotifyValueChanged();
}

void CRTASParamAdapter::SetValueFromProcessor(double value) {
    if (!ChangeValue(value))
        return;
    m_hostValue = ValueToHostValue(GetValue());
    if (m_process)
        m_process->OnControlValueChanged(m_control, m_hostValue);
    NotifyValueChanged();
}

std::int32_t CRTASParamAdapter::SetHostValue(std::int32_t hostValue) {
    const std::int32_t present = ValueToHostValue(GetValue());
    if (m_echoes.Take(hostValue) || hostValue == present)
        return present;
    // The host has taken the control over: from here on its order counts, and no automation is lost to an echo that never came.
    m_echoes.Clear();
    const double value = HostValueToValue(hostValue);
    // The setting's range comes from documents: it may mean no number.
    if (std::isnan(value))
        return present;
    m_value.store(Nexel::DataModel::Objects::ClampToRange(value, m_info), std::memory_order_relaxed);
    m_hostValue = ValueToHostValue(GetValue());
    NotifyValueChanged();
    return hostValue;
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
    if (!m_setting)
        return GetValue();
    // No host value lies exactly in the middle, where 0 dB and "1:1" are. The ends stand for all that is beyond them too.
    if (hostValue != INT32_MIN && hostValue != INT32_MAX && hostValue == ValueToHostValue(m_info.GetDefaultValue()))
        return m_info.GetDefaultValue();
    return Nexel::Audio::Plugin::ControlPositionToParamValue(m_info, *m_setting, ControlValueToPosition(hostValue));
}

bool CRTASParamAdapter::ChangeValue(double value) {
    // Neither is true for what is no number.
    if (!(value < GetValue() || value > GetValue()))
        return false;
    const double clamped = Nexel::DataModel::Objects::ClampToRange(value, m_info);
    return m_value.exchange(clamped, std::memory_order_relaxed) != clamped;
}

}
