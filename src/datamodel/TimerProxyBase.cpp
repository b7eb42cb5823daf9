#include "datamodel/TimerProxyBase.h"

#include "core/ITimerProvider.h"
#include "datamodel/ChangeCause.h"

namespace Nexel::DataModel {

CTimerProxyBase::CTimerProxyBase(const Core::IValueChangedEventProvider& value, const Core::IConstCapture& gesture,
                                 System::ITimerProvider& timerProvider)
    : m_sourceValue(value),
      m_sourceCapture(gesture),
      m_timerProvider(timerProvider),
      m_valueListener(this, &CTimerProxyBase::OnSourceValueChanged),
      m_captureListener(this, &CTimerProxyBase::OnSourceCaptureChanged),
      m_timerCommand(this, &CTimerProxyBase::OnTimer) {
    m_sourceCapture.GetBeginCaptureEvent().AddListener(m_captureListener);
    m_sourceCapture.GetEndCaptureEvent().AddListener(m_captureListener);
    m_sourceValue.GetValueChangedEvent().AddListener(m_valueListener);

    // Read after listening, so that no change falls in between.
    SetCaptured(m_sourceCapture.IsCaptured());
    m_timerProvider.StartTimer(m_refreshTime, &m_timerCommand);
}

CTimerProxyBase::~CTimerProxyBase() {
    m_sourceCapture.GetBeginCaptureEvent().RemoveListener(&m_captureListener);
    m_sourceCapture.GetEndCaptureEvent().RemoveListener(&m_captureListener);
    m_sourceValue.GetValueChangedEvent().RemoveListener(&m_valueListener);
    m_timerProvider.StopTimer(&m_timerCommand, false);
}

void CTimerProxyBase::SetRefreshTime(int milliseconds) {
    m_timerProvider.StopTimer(&m_timerCommand, false);
    m_timerProvider.StartTimer(milliseconds, &m_timerCommand);
    m_refreshTime = milliseconds;
}

int CTimerProxyBase::GetRefreshTime() const {
    return m_refreshTime;
}

void CTimerProxyBase::UpdateFromSource() {
    const CChangeCause foreign(ECause::Foreign);
    Core::CAutoLock lock(m_updateLock);
    // The flag falls before the value is read: a change after that raises it again.
    if (m_updatesEnabled && RefreshValue(m_valuePending.exchange(false)))
        NotifyValueChanged();
}

void CTimerProxyBase::EnableUpdates(bool enable) {
    Core::CAutoLock lock(m_updateLock);
    m_updatesEnabled = enable;
}

void CTimerProxyBase::OnTimer() {
    if (!m_enabled)
        return;

    const CChangeCause foreign(ECause::Foreign);
    const bool captured = m_capturePending.exchange(false) ? m_sourceCapture.IsCaptured() : m_captured;
    const bool changed = SetCaptured(captured);
    if (changed && captured)
        NotifyCaptured(true);
    UpdateFromSource();
    if (changed && !m_captured)
        NotifyCaptured(false);
}

void CTimerProxyBase::SetPaused(bool paused) {
    m_enabled = !paused;
}
bool CTimerProxyBase::IsPaused() const {
    return !m_enabled;
}

void CTimerProxyBase::ForwardCapture(Core::ICapture& source, bool captured) {
    const bool changed = SetCaptured(captured);
    if (captured)
        source.BeginCapture();
    else
        source.EndCapture();
    if (changed)
        NotifyCaptured(captured);
}

void CTimerProxyBase::OnSourceValueChanged() {
    if (m_writer.load(std::memory_order_relaxed) != std::this_thread::get_id())
        m_valuePending.store(true, std::memory_order_release);
}

void CTimerProxyBase::OnSourceCaptureChanged() {
    m_capturePending = true;
}

}
