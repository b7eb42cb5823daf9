#include "core/EventProvider.h"

namespace Nexel::Core {

void CEventProvider::AddListener(ICommand* command) {
    m_listeners.Add(command);
}

void CEventProvider::RemoveListener(ICommand*& command, bool destroy) {
    if (!destroy) {
        m_listeners.RemoveFirst(command);
        return;
    }
    // A second registration would be left with a deleted command.
    m_listeners.RemoveAll(command);
    ICommand* destroyed = command;
    command = nullptr;
    delete destroyed;
}

void CEventProvider::RemoveListener(const ICommand* command) {
    m_listeners.RemoveAll(command);
}

void CEventProvider::Notify() const {
    if (m_enabled)
        m_listeners.Run(TListenerList<ICommand>::ENested::EndsOuterRuns, [](ICommand& command) { command.Execute(); });
}

void CEventProvider::EnableNotifications(bool enable) {
    m_enabled = enable;
}

bool CEventProvider::AreNotificationsEnabled() const {
    return m_enabled;
}

bool CEventProvider::HasListeners() const {
    return !m_listeners.IsEmpty();
}

}

namespace Nexel::System {

using Core::CAutoLock;

void CMTEventProvider::AddListener(Core::ICommand* command) {
    CAutoLock lock(m_lock);
    CEventProvider::AddListener(command);
}

void CMTEventProvider::RemoveListener(Core::ICommand*& command, bool destroy) {
    CAutoLock lock(m_lock);
    CEventProvider::RemoveListener(command, destroy);
}

void CMTEventProvider::RemoveListener(const Core::ICommand* command) {
    CAutoLock lock(m_lock);
    CEventProvider::RemoveListener(command);
}

void CMTEventProvider::Notify() const {
    CAutoLock lock(m_lock);
    CEventProvider::Notify();
}

void CMTEventProvider::EnableNotifications(bool enable) {
    CAutoLock lock(m_lock);
    CEventProvider::EnableNotifications(enable);
}

bool CMTEventProvider::AreNotificationsEnabled() const {
    CAutoLock lock(m_lock);
    return CEventProvider::AreNotificationsEnabled();
}

bool CMTEventProvider::HasListeners() const {
    CAutoLock lock(m_lock);
    return CEventProvider::HasListeners();
}

}
