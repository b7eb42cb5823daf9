#include "datamodel/CaptureParamAnimation.h"

namespace Nexel::DataModel::Objects {

CCaptureParamAnimation::CCaptureParamAnimation(System::ITimerProvider& timerProvider, ICaptureParam* target)
    : m_targetValueListener(this, &CCaptureParamAnimation::OnTargetValueChanged),
      m_targetInfoListener(this, &CCaptureParamAnimation::OnTargetInfoChanged),
      m_link(timerProvider) {
    m_link.SetEnabled(true);
    CCaptureParamAnimation::Connect(target);
}

CCaptureParamAnimation::~CCaptureParamAnimation() {
    CCaptureParamAnimation::Disconnect();
}

void CCaptureParamAnimation::Connect(ICaptureParam* target) {
    Disconnect();
    if (!target)
        return;
    m_target = target;
    m_info.Copy(target->GetInfo());
    m_link.SetTarget(target);
    SetValue(target->GetValue());
    m_link.SetSource(this);
    target->GetValueChangedEvent().AddListener(m_targetValueListener);
    target->GetInfo().GetChangeEvent().AddListener(m_targetInfoListener);
}

void CCaptureParamAnimation::Disconnect() {
    if (m_target) {
        m_target->GetValueChangedEvent().RemoveListener(&m_targetValueListener);
        m_target->GetInfo().GetChangeEvent().RemoveListener(&m_targetInfoListener);
        m_target = nullptr;
    }
    m_link.Disconnect();
}

void CCaptureParamAnimation::SetValue(double value) {
    if (!CanBeWritten())
        return;
    const bool setting = std::exchange(m_setting, true);
    if (value != m_value) {
        m_value = value;
        NotifyValueChanged();
    }
    m_setting = setting;
    FollowRefusal();
}

void CCaptureParamAnimation::FollowRefusal() {
    if (!CChangeCause::IsCatchingUp() || !m_link.IsAtRest() || m_target->GetValue() == m_value)
        return;
    Release(*this);
    SetValue(m_target->GetValue());
}

void CCaptureParamAnimation::SetEnabled(bool enabled) {
    if (enabled == IsEnabled())
        return;
    m_link.SetDuration(enabled ? m_duration : 0);
    CEnable::SetEnabled(enabled);
}

void CCaptureParamAnimation::SetDuration(int milliseconds) {
    m_duration = milliseconds;
    if (IsEnabled())
        m_link.SetDuration(milliseconds);
}

void CCaptureParamAnimation::OnTargetValueChanged() {
    if (!m_setting && !m_link.IsStepping())
        SetValue(m_target->GetValue());
}

void CCaptureParamAnimation::OnTargetInfoChanged() {
    m_info.Copy(m_target->GetInfo());
}

}
