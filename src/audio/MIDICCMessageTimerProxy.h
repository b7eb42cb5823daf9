#pragma once

#include "audio/IMIDICCMessage.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/IRefreshTime.h"
#include "core/ITimerProvider.h"

#include <atomic>

namespace Nexel::Audio::Plugin {

/// Shows a message to another thread: collects the source's events and fires its own on that thread's timer,
/// every 50 ms unless told otherwise. The values are read from the source itself. The source and the timer
/// provider must outlive the proxy, which lives on the provider's thread.
class CConstMIDICCMessageTimerProxy : public virtual IConstMIDICCMessage, public virtual Core::IRefreshTime {
public:
    CConstMIDICCMessageTimerProxy(const IConstMIDICCMessage& source, System::ITimerProvider& timerProvider);
    CConstMIDICCMessageTimerProxy(const CConstMIDICCMessageTimerProxy&) = delete;
    CConstMIDICCMessageTimerProxy& operator=(const CConstMIDICCMessageTimerProxy&) = delete;
    ~CConstMIDICCMessageTimerProxy() override;

    int GetChannel() const override;
    int GetNumber() const override;
    int GetValue() const override;
    Core::IEventProvider& GetChangeEvent() const override;
    Core::IEventProvider& GetUpdateEvent() const override;
    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override;

private:
    void OnSourceUpdate();
    void OnSourceChange();
    void OnTimer();

    const IConstMIDICCMessage& m_source;
    System::ITimerProvider& m_timerProvider;
    mutable Core::CEventProvider m_changeEvent;
    mutable Core::CEventProvider m_updateEvent;
    std::atomic<bool> m_updatePending{false};
    std::atomic<bool> m_changePending{false};
    Core::TCommand<CConstMIDICCMessageTimerProxy> m_updateListener;
    Core::TCommand<CConstMIDICCMessageTimerProxy> m_changeListener;
    Core::TCommand<CConstMIDICCMessageTimerProxy> m_timerCommand;
    int m_refreshTime = 50;
};

}
