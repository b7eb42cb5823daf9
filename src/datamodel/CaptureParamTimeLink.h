#pragma once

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
    /// Brings short glides that move something saved to their end at once. One that keeps starting itself again goes on.
    void End();

private:
    friend class CCaptureParamTimeLink;

    std::vector<CCaptureParamTimeLink*> m_links;
    /// Short glides that one of them starts end, too.
    bool m_areEnding = false;
};

/// A parameter link whose target glides to the source's value, in a straight line. A change during a glide starts a new
/// one from where the target is. A gesture on the target lasts until the glide is over. What a restored state leads to doesn't glide,
/// unless it starts itself again.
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
    /// True when no glide is going on: the target has taken what it takes of the source's value.
    bool IsAtRest() const { return m_source && m_target && IsFollowing() && !m_transitioning; }

protected:
    void OnSourceBeginCapture() override;
    void OnSourceEndCapture() override;

private:
    friend class CGlides;

    bool StartTransition();
    /// Answers whether the target has still to move.
    bool Step(double progress);
    void OnTimer();
    /// `time`: since the glide began, in milliseconds.
    void MoveTo(double time);
    void End();
    void EndPendingCapture();

    System::ITimerProvider& m_timerProvider;
    CGlides* m_glides = nullptr;
    Core::TCommand<CCaptureParamTimeLink> m_timerCommand;
    System::CPreciseCPUWatch m_stopwatch;
    bool m_transitioning = false;
    /// One of its glides has written something that is saved. The next ones are taken to do so, too.
    bool m_movesSaved = false;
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
