#include "datamodel/CaptureParamTimerProxy.h"

#include "core/ITimerProvider.h"

namespace Nexel::DataModel::Objects {

CConstCaptureParamTimerProxy::CConstCaptureParamTimerProxy(IConstCaptureParam& source,
                                                           System::ITimerProvider& timerProvider)
    : m_source(source), m_timerProvider(timerProvider),
      m_valueListener(this, &CConstCaptureParamTimerProxy::OnSourceValueChanged),
      m_beginListener(this, &CConstCaptureParamTimerProxy::OnSourceBeginCapture),
      m_endListener(this, &CConstCaptureParamTimerProxy::OnSourceEndCapture),
      m_timerCommand(this, &CConstCaptureParamTimerProxy::OnTimer) {
    m_source.GetBeginCaptureEvent().AddListener(m_beginListener);
    m_source.GetEndCaptureEvent().AddListener(m_endListener);
    m_source.GetValueChangedEvent().AddListener(m_valueListener);

    // Read after listening, so that no change falls in between. An event that has come in already knows better.
    m_value = m_source.GetValue();
    EGesture unknown = EGesture::Unknown;
    m_sourceGesture.compare_exchange_strong(unknown, m_source.IsCaptured() ? EGesture::Captured : EGesture::Idle);
    m_captured = m_sourceGesture == EGesture::Captured;

    m_timerProvider.StartTimer(m_refreshTime, &m_timerCommand);
}

CConstCaptureParamTimerProxy::~CConstCaptureParamTimerProxy() {
    m_source.GetBeginCaptureEvent().RemoveListener(&m_beginListener);
    m_source.GetEndCaptureEvent().RemoveListener(&m_endListener);
    m_source.GetValueChangedEvent().RemoveListener(&m_valueListener);
    m_timerProvider.StopTimer(&m_timerCommand, false);
}

double CConstCaptureParamTimerProxy::GetValue() const { return m_value; }
const IConstParamInfo& CConstCaptureParamTimerProxy::GetInfo() const { return m_source.GetInfo(); }
Core::IEventProvider& CConstCaptureParamTimerProxy::GetValueChangedEvent() const { return m_valueChangedEvent; }
Core::IEventProvider& CConstCaptureParamTimerProxy::GetBeginCaptureEvent() const { return m_beginCaptureEvent; }
Core::IEventProvider& CConstCaptureParamTimerProxy::GetEndCaptureEvent() const { return m_endCaptureEvent; }
bool CConstCaptureParamTimerProxy::IsCaptured() const { return m_captured; }

void CConstCaptureParamTimerProxy::SetRefreshTime(int milliseconds) {
    m_timerProvider.StopTimer(&m_timerCommand, false);
    m_timerProvider.StartTimer(milliseconds, &m_timerCommand);
    m_refreshTime = milliseconds;
}

int CConstCaptureParamTimerProxy::GetRefreshTime() const { return m_refreshTime; }

void CConstCaptureParamTimerProxy::UpdateFromSource() {
    Core::CAutoLock lock(m_lock);
    if (!m_updatesEnabled) return;

    // The flag falls before the value is read: a change after that raises it again.
    const bool polling = m_polling;
    if (!m_valuePending.exchange(false) && !polling) return;

    const double value = m_source.GetValue();
    const double shown = m_value.exchange(value);
    if (!polling || value < shown || value > shown) NotifyValueChanged();
}

void CConstCaptureParamTimerProxy::EnableUpdates(bool enable) {
    Core::CAutoLock lock(m_lock);
    m_updatesEnabled = enable;
}

void CConstCaptureParamTimerProxy::OnTimer() {
    if (!m_enabled) return;

    const bool captured = m_sourceGesture == EGesture::Captured;
    const bool changed = SetCaptured(captured);
    if (changed && captured) NotifyCaptured(true);
    UpdateFromSource();
    if (changed && !m_captured) NotifyCaptured(false);
}

void CConstCaptureParamTimerProxy::SetPaused(bool paused) { m_enabled = !paused; }
bool CConstCaptureParamTimerProxy::IsPaused() const { return !m_enabled; }
void CConstCaptureParamTimerProxy::SetPolling(bool polling) { m_polling = polling; }

void CConstCaptureParamTimerProxy::NotifyValueChanged() const { m_valueChangedEvent.Notify(); }

bool CConstCaptureParamTimerProxy::SetCaptured(bool captured) { return std::exchange(m_captured, captured) != captured; }

void CConstCaptureParamTimerProxy::NotifyCaptured(bool captured) const {
    (captured ? m_beginCaptureEvent : m_endCaptureEvent).Notify();
}

void CConstCaptureParamTimerProxy::OnSourceValueChanged() {
    if (m_writer != std::this_thread::get_id()) m_valuePending = true;
}

void CConstCaptureParamTimerProxy::OnSourceBeginCapture() { m_sourceGesture = EGesture::Captured; }
void CConstCaptureParamTimerProxy::OnSourceEndCapture() { m_sourceGesture = EGesture::Idle; }

CCaptureParamTimerProxy::CCaptureParamTimerProxy(ICaptureParam& source, System::ITimerProvider& timerProvider)
    : CConstCaptureParamTimerProxy(source, timerProvider), m_writableSource(source) {}

void CCaptureParamTimerProxy::SetValue(double value) {
    // Falls before the write: what others change from now on is pending again, even when it comes in between.
    const bool pending = m_valuePending.exchange(false);
    const double shown = m_value.exchange(value);

    const std::thread::id writer = m_writer.exchange(std::this_thread::get_id());
    m_writableSource.SetValue(value);
    m_writer = writer;

    if (pending || value < shown || value > shown) NotifyValueChanged();
}

void CCaptureParamTimerProxy::BeginCapture() {
    const bool changed = SetCaptured(true);
    m_writableSource.BeginCapture();
    if (changed) NotifyCaptured(true);
}

void CCaptureParamTimerProxy::EndCapture() {
    const bool changed = SetCaptured(false);
    m_writableSource.EndCapture();
    if (changed) NotifyCaptured(false);
}

}
