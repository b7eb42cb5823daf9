#pragma once

#include <atomic>
#include <thread>

#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/EventProvider.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ICaptureObjectProxy.h"

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::DataModel::Objects {

/// Follows a parameter that changes on other threads and fires its own events on the thread of the timer provider, to
/// which the proxy belongs: at each tick first the beginning of a gesture, then the value, then the end of a gesture.
/// What happened in between and was undone again is not seen.
///
/// Source and timer provider must outlive the proxy. The description is the source's own.
class CConstCaptureParamTimerProxy : public virtual TIConstCaptureObjectTimerProxy<IConstCaptureParam> {
public:
    CConstCaptureParamTimerProxy(IConstCaptureParam& source, System::ITimerProvider& timerProvider);
    ~CConstCaptureParamTimerProxy() override;
    CConstCaptureParamTimerProxy(const CConstCaptureParamTimerProxy&) = delete;
    CConstCaptureParamTimerProxy& operator=(const CConstCaptureParamTimerProxy&) = delete;

    double GetValue() const override;
    const IConstParamInfo& GetInfo() const override;
    Core::IEventProvider& GetValueChangedEvent() const override;
    Core::IEventProvider& GetBeginCaptureEvent() const override;
    Core::IEventProvider& GetEndCaptureEvent() const override;
    bool IsCaptured() const override;

    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override;

    /// These two may be called from any thread.
    void UpdateFromSource() override;
    void EnableUpdates(bool enable) override;

    /// One tick.
    virtual void OnTimer();

    /// A paused proxy ignores its ticks and catches up afterwards.
    void SetPaused(bool paused);
    bool IsPaused() const;

    /// Off at first: the proxy trusts the source's value-changed event and fires after it even when the value is back
    /// where it was. On: it reads the source at every tick and fires when the value differs.
    void SetPolling(bool polling);

protected:
    void NotifyValueChanged() const;
    /// Changes the published state without an event. Returns whether it was different.
    bool SetCaptured(bool captured);
    void NotifyCaptured(bool captured) const;

    std::atomic<double> m_value;
    /// The source has changed since its value was last copied.
    std::atomic<bool> m_valuePending{false};
    /// The thread that writes to the source for the proxy at the moment. What the source tells it is no news.
    std::atomic<std::thread::id> m_writer{};

private:
    enum class EGesture { Unknown, Idle, Captured };

    void OnSourceValueChanged();
    void OnSourceBeginCapture();
    void OnSourceEndCapture();

    IConstCaptureParam& m_source;
    System::ITimerProvider& m_timerProvider;
    mutable Core::CEventProvider m_valueChangedEvent;
    mutable Core::CEventProvider m_beginCaptureEvent;
    mutable Core::CEventProvider m_endCaptureEvent;
    Core::TCommand<CConstCaptureParamTimerProxy> m_valueListener;
    Core::TCommand<CConstCaptureParamTimerProxy> m_beginListener;
    Core::TCommand<CConstCaptureParamTimerProxy> m_endListener;
    Core::TCommand<CConstCaptureParamTimerProxy> m_timerCommand;

    bool m_captured = false;
    /// As the source's events told it.
    std::atomic<EGesture> m_sourceGesture{EGesture::Unknown};
    bool m_enabled = true;
    int m_refreshTime = 50;
    /// Guards UpdateFromSource and m_updatesEnabled. Held while the value-changed event fires.
    System::CCriticalSection m_lock;
    bool m_updatesEnabled = true;
    std::atomic<bool> m_polling{false};
};

/// Writes and gestures go straight to the source, on the calling thread, and fire the proxy's events at once.
class CCaptureParamTimerProxy : public virtual TICaptureObjectTimerProxy<IConstCaptureParam, ICaptureParam>,
                                public CConstCaptureParamTimerProxy {
public:
    CCaptureParamTimerProxy(ICaptureParam& source, System::ITimerProvider& timerProvider);

    /// Until the source changes again, the proxy shows the value as written, even when the source clamped it.
    void SetValue(double value) override;

    /// These reach the source even when the proxy's own state does not change.
    void BeginCapture() override;
    void EndCapture() override;

private:
    ICaptureParam& m_writableSource;
};

}
