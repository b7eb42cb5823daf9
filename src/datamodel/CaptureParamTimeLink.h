#pragma once

#include <functional>
#include <vector>

#include "core/IRefreshTime.h"
#include "core/PreciseCPUWatch.h"
#include "datamodel/CaptureObjectLink.h"
#include "datamodel/ChangeCause.h"

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::DataModel::Objects {

class CCaptureParamTimeLink;

/// The links of a skin or of a model file whose targets glide.
class CGlides {
public:
    /// Lets each glide that is going on end at once, by `move()`. One for which `isWanted(move)` then answers false goes on from where
    /// it was, unless that has done something that must not come twice.
    void End(const std::function<bool(const std::function<void()>& move)>& isWanted);

private:
    friend class CCaptureParamTimeLink;

    std::vector<CCaptureParamTimeLink*> m_links;
    /// What one leads to doesn't glide, either.
    bool m_areEnding = false;
};

/// A parameter link whose target glides to the source's value, in a straight line. A change during a glide starts a new
/// one from where the target is. A gesture on the target lasts until the glide is over. What a restored state leads to doesn't glide.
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

    /// They must outlive the link.
    void JoinGlides(CGlides& glides);

    void Update() override;

    /// Resuming doesn't glide.
    void Pause(bool paused) override;

    /// True while the link itself writes to the target.
    bool IsStepping() const { return m_stepping; }

protected:
    void OnSourceBeginCapture() override;
    void OnSourceEndCapture() override;

private:
    friend class CGlides;

    bool StartTransition();
    /// Answers whether the target has still to move.
    bool Step(double progress);
    void SetTargetValue(double value);
    void OnTimer();
    void MoveOn(double progress);
    /// Continues a glide that has been ended.
    void GoBack(double value);
    void EndPendingCapture();

    System::ITimerProvider& m_timerProvider;
    CGlides* m_glides = nullptr;
    Core::TCommand<CCaptureParamTimeLink> m_timerCommand;
    System::CPreciseCPUWatch m_stopwatch;
    bool m_transitioning = false;
    /// Of what the glide follows.
    ECause m_cause = ECause::Later;
    bool m_stepping = false;
    /// The source let go during a glide.
    bool m_endPending = false;
    double m_duration = 250.0;
    int m_refreshTime = 0;
    double m_startValue = 0.0;
    double m_endValue = 0.0;
};

}
