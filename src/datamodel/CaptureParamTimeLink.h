#pragma once

#include "core/IRefreshTime.h"
#include "core/PreciseCPUWatch.h"
#include "datamodel/CaptureObjectLink.h"

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::DataModel::Objects {

/// A parameter link whose target glides to the source's value, in a straight line. A change during a glide starts a new
/// one from where the target is. A gesture on the target lasts until the glide is over.
class CCaptureParamTimeLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureParam>, public virtual Core::IRefreshTime {
public:
    /// The timers must run on the thread that fires the source's events, and outlive the link.
    explicit CCaptureParamTimeLink(System::ITimerProvider& timerProvider, IConstCaptureParam* source = nullptr,
                                   ICaptureParam* target = nullptr);
    ~CCaptureParamTimeLink() override;

    /// The time between two steps, 50 ms at first.
    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override { return m_refreshTime; }

    /// Of a glide, 250 ms at first. With 0 the target follows at once, and a running glide ends.
    void SetDuration(int milliseconds);

    void Update() override;

    /// Resuming doesn't glide.
    void Pause(bool paused) override;

    /// True while the link itself writes to the target.
    bool IsStepping() const { return m_stepping; }

protected:
    void OnSourceBeginCapture() override;
    void OnSourceEndCapture() override;

private:
    bool StartTransition();
    /// Answers whether the target has still to move.
    bool Step(double progress);
    void OnTimer();
    void MoveOn(double progress);
    void EndPendingCapture();

    System::ITimerProvider& m_timerProvider;
    Core::TCommand<CCaptureParamTimeLink> m_timerCommand;
    System::CPreciseCPUWatch m_stopwatch;
    bool m_transitioning = false;
    /// Of what the glide follows, see CForeignChange.
    bool m_isForeign = false;
    bool m_stepping = false;
    /// The source let go during a glide.
    bool m_endPending = false;
    double m_duration = 250.0;
    int m_refreshTime = 0;
    double m_startValue = 0.0;
    double m_endValue = 0.0;
};

}
