#include "audio/MIDICCMessageTimerProxy.h"

namespace Nexel::Audio::Plugin {

CConstMIDICCMessageTimerProxy::CConstMIDICCMessageTimerProxy(const IConstMIDICCMessage& source, System::ITimerProvider& timerProvider)
    : m_source(source),
      m_timerProvider(timerProvider),
      m_updateListener(this, &CConstMIDICCMessageTimerProxy::OnSourceUpdate),
      m_changeListener(this, &CConstMIDICCMessageTimerProxy::OnSourceChange),
      m_timerCommand(this, &CConstMIDICCMessageTimerProxy::OnTimer) {
    m_source.GetUpdateEvent().AddListener(m_updateListener);
    m_source.GetChangeEvent().AddListener(m_changeListener);
    m_timerProvider.StartTimer(m_refreshTime, &m_timerCommand);
}

CConstMIDICCMessageTimerProxy::~CConstMIDICCMessageTimerProxy() {
    m_source.GetUpdateEvent().RemoveListener(&m_updateListener);
    m_source.GetChangeEvent().RemoveListener(&m_changeListener);
    m_timerProvider.StopTimer(&m_timerCommand, false);
}

int CConstMIDICCMessageTimerProxy::GetChannel() const {
    return m_source.GetChannel();
}
int CConstMIDICCMessageTimerProxy::GetNumber() const {
    return m_source.GetNumber();
}
int CConstMIDICCMessageTimerProxy::GetValue() const {
    return m_source.GetValue();
}
Core::IEventProvider& CConstMIDICCMessageTimerProxy::GetChangeEvent() const {
    return m_changeEvent;
}
Core::IEventProvider& CConstMIDICCMessageTimerProxy::GetUpdateEvent() const {
    return m_updateEvent;
}

void CConstMIDICCMessageTimerProxy::SetRefreshTime(int milliseconds) {
    m_refreshTime = milliseconds;
    m_timerProvider.StopTimer(&m_timerCommand, false);
    m_timerProvider.StartTimer(m_refreshTime, &m_timerCommand);
}

int CConstMIDICCMessageTimerProxy::GetRefreshTime() const {
    return m_refreshTime;
}

void CConstMIDICCMessageTimerProxy::OnSourceUpdate() {
    m_updatePending = true;
}
void CConstMIDICCMessageTimerProxy::OnSourceChange() {
    m_changePending = true;
}

void CConstMIDICCMessageTimerProxy::OnTimer() {
    if (m_updatePending.exchange(false))
        m_updateEvent.Notify();
    if (m_changePending.exchange(false))
        m_changeEvent.Notify();
}

}
