#pragma once

#include "core/Enable.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/CaptureParamTimeLink.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StateValue.h"

namespace Nexel::DataModel::Objects {

/// A parameter that stands in front of another one and moves it smoothly: the target glides to each value written here.
/// When the target is moved by others, this value follows it. The description is a copy of the target's.
///
/// Switched off, it sets the target at once. The target is not owned and must outlive the animation or its `Disconnect`.
class CCaptureParamAnimation
    : public Core::TCapture<TICaptureObjectWrapper<double, IConstParamInfo>,
                            TConstCaptureObjectBase<TIConstCaptureObjectWrapper<double, IConstParamInfo>, CParamInfo>>,
      public Core::CEnable,
      public virtual Core::TIConnect<ICaptureParam>,
      public virtual IDisconnectAndPause,
      public virtual Core::IRefreshTime,
      public CStateValue {
public:
    /// See CCaptureParamTimeLink for the timers.
    explicit CCaptureParamAnimation(System::ITimerProvider& timerProvider, ICaptureParam* target = nullptr);
    ~CCaptureParamAnimation() override;

    void Connect(ICaptureParam* target) override;
    void Disconnect() override;

    double GetValue() const override { return m_value; }
    /// Takes any value: the target clamps.
    void SetValue(double value) override;

    void SetEnabled(bool enabled) override;
    /// Of a glide; 250 ms at first.
    void SetDuration(int milliseconds);
    void JoinGlides(CGlides& glides) { m_link.JoinGlides(glides); }
    void SetRefreshTime(int milliseconds) override { m_link.SetRefreshTime(milliseconds); }
    int GetRefreshTime() const override { return m_link.GetRefreshTime(); }
    void Pause(bool paused) override { m_link.Pause(paused); }
    void Settle() override { FollowRefusal(); }

private:
    /// When the target has kept what a restored state holds, this value goes back to it.
    void FollowRefusal();
    void OnTargetValueChanged();
    void OnTargetInfoChanged();

    double m_value = 0.0;
    int m_duration = 250;
    bool m_setting = false;
    ICaptureParam* m_target = nullptr;
    Core::TCommand<CCaptureParamAnimation> m_targetValueListener;
    Core::TCommand<CCaptureParamAnimation> m_targetInfoListener;
    CCaptureParamTimeLink m_link;
};

}
