#pragma once

#include "core/CriticalSection.h"
#include "core/IEventProvider.h"
#include "core/ListenerList.h"

namespace Nexel::Core {

/// The event of an object that belongs to one thread (or to its owner's lock).
///
/// Notify runs the listeners in the order of their registration, on the calling thread. A listener that is still running
/// is not entered again. When a listener notifies the same event, all others run in that inner notification, and the
/// outer one ends after the listener. Listeners may add and remove listeners meanwhile: a removed one no longer runs;
/// an added one runs in the same notification, unless the last listener added it.
///
/// Copying an object doesn't copy its listeners.
class CEventProvider : public IEventProvider {
public:
    CEventProvider() = default;
    CEventProvider(const CEventProvider&) : INotify(), IEventProvider() {}
    CEventProvider& operator=(const CEventProvider&) { return *this; }

    using IEventProvider::AddListener;
    void AddListener(ICommand* command) override;
    void RemoveListener(ICommand*& command, bool destroy) override;
    void RemoveListener(const ICommand* command) override;
    void Notify() const override;

    /// While disabled, notifications are dropped; enabling doesn't make up for them.
    virtual void EnableNotifications(bool enable);
    virtual bool AreNotificationsEnabled() const;
    virtual bool HasListeners() const;

private:
    mutable TListenerList<ICommand> m_listeners;
    bool m_enabled = true;
};

}

namespace Nexel::System {

/// An event whose listeners are added, removed and notified from several threads. Every operation holds the event's own
/// recursive lock, Notify also while the listeners run: don't notify while holding a lock that a listener may wait for.
/// When RemoveListener has returned, the listener no longer runs on any other thread.
class CMTEventProvider : public Core::CEventProvider {
public:
    CMTEventProvider() = default;
    CMTEventProvider(const CMTEventProvider&) : INotify(), CEventProvider() {}
    CMTEventProvider& operator=(const CMTEventProvider&) { return *this; }

    using IEventProvider::AddListener;
    void AddListener(Core::ICommand* command) override;
    void RemoveListener(Core::ICommand*& command, bool destroy) override;
    void RemoveListener(const Core::ICommand* command) override;
    void Notify() const override;
    void EnableNotifications(bool enable) override;
    bool AreNotificationsEnabled() const override;
    bool HasListeners() const override;

private:
    mutable CCriticalSection m_lock;
};

}
