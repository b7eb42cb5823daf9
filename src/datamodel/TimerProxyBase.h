#pragma once

#include <atomic>
#include <thread>

#include "core/Command.h"
#include "core/CriticalSection.h"
#include "datamodel/CaptureFollower.h"
#include "datamodel/ICaptureObjectProxy.h"

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::DataModel {

/// What timer proxies have in common, whatever their value is.
///
/// A timer proxy follows an object that changes on other threads. There its changes only set flags. The proxy belongs to
/// the thread of its timer provider and fires its own events at each tick: first the beginning of a gesture, then the
/// value, then the end of a gesture. What happened between two ticks and was undone again is not seen.
///
/// Source and timer provider must outlive the proxy.
class CTimerProxyBase : public TCaptureFollower<>, public virtual IProxyValueUpdate, public virtual Core::IRefreshTime {
public:
    ~CTimerProxyBase() override;
    CTimerProxyBase(const CTimerProxyBase&) = delete;
    CTimerProxyBase& operator=(const CTimerProxyBase&) = delete;

    /// In milliseconds; 50 at first.
    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override;

    void UpdateFromSource() override;
    void EnableUpdates(bool enable) override;

    /// One tick.
    virtual void OnTimer();

    /// A paused proxy ignores its ticks and catches up afterwards.
    void SetPaused(bool paused);
    bool IsPaused() const;

protected:
    template <class TSource>
    CTimerProxyBase(const TSource& source, System::ITimerProvider& timerProvider) : CTimerProxyBase(source, source, timerProvider) {}

    /// Brings what `GetValue` returns up to date. `pending`: the source has changed since the last call.
    /// Returns whether the value-changed event is due.
    virtual bool RefreshValue(bool pending) = 0;

    /// Passes a gesture on to the source, also when the proxy's own state does not change.
    void ForwardCapture(Core::ICapture& source, bool captured);

    /// The source has changed since its value was last looked at.
    std::atomic<bool> m_valuePending{false};
    /// The thread that writes to the source for the proxy at the moment. What the source tells it is no news.
    std::atomic<std::thread::id> m_writer{};

private:
    CTimerProxyBase(const Core::IValueChangedEventProvider& value, const Core::IConstCapture& gesture,
                    System::ITimerProvider& timerProvider);

    void OnSourceValueChanged();
    void OnSourceCaptureChanged();

    const Core::IValueChangedEventProvider& m_sourceValue;
    const Core::IConstCapture& m_sourceCapture;
    System::ITimerProvider& m_timerProvider;
    Core::TCommand<CTimerProxyBase> m_valueListener;
    Core::TCommand<CTimerProxyBase> m_captureListener;
    Core::TCommand<CTimerProxyBase> m_timerCommand;

    /// A gesture on the source has begun or ended since the last tick. Its present state is asked for then, because the
    /// events of two writing threads may come in the wrong order.
    std::atomic<bool> m_capturePending{false};
    bool m_enabled = true;
    int m_refreshTime = 50;
    /// Guards m_updatesEnabled. Held during the whole of an update, so that none runs on after EnableUpdates.
    System::CCriticalSection m_updateLock;
    bool m_updatesEnabled = true;
};

}
