#pragma once

#include "core/IDisconnect.h"
#include "core/IRefreshTime.h"
#include "core/PreciseCPUWatch.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/SurfaceInfo.h"
#include "math/SweptCurvesFunction.h"
#include "math/SweptValues.h"

namespace Nexel::System {
class ITimerProvider;
}

namespace Nexel::DataModel::Objects {

/// Records a source at a period and presents its recent history as a function of time: 0 is the newest record, -2 two
/// seconds before it. The x axis is the time.
///
/// Neither the source nor the timer provider is owned. The timers must run on the thread that owns the source.
template <class TWrapper, class TInfo, class TSource, class THistory>
class TCaptureOverTime : public TConstCaptureObjectBase<TWrapper, TInfo>,
                         public virtual Core::TIConnect<TSource>,
                         public virtual Core::IRefreshTime {
public:
    ~TCaptureOverTime() override;

    /// The history of the last source stays until the time settings change.
    void Connect(TSource* source) override;
    void Disconnect() override { Connect(nullptr); }

    const THistory& GetValue() const override { return m_history; }

    /// Both empty the history. The defaults are 10 seconds and the class's own refresh time.
    void SetRefreshTime(int milliseconds) override;
    void SetDuration(int milliseconds);
    int GetRefreshTime() const override { return m_refreshTime; }
    int GetDuration() const { return m_duration; }

    /// Time runs on meanwhile.
    void SetPaused(bool paused) { m_paused = paused; }
    bool IsPaused() const { return m_paused; }

protected:
    TCaptureOverTime(TSource* source, System::ITimerProvider& timerProvider, int refreshTime);

    THistory m_history;

private:
    void OnSourceInfoChanged();
    void OnTimer();
    void ResizeHistory();

    TSource* m_source = nullptr;
    System::ITimerProvider& m_timerProvider;
    Core::TCommand<TCaptureOverTime> m_timerCommand;
    Core::TCommand<TCaptureOverTime> m_sourceInfoListener;
    System::CPreciseCPUWatch m_stopwatch;
    int m_refreshTime = 1;
    int m_duration = 0;
    bool m_paused = false;
};

using TCurveOverTimeBase = TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IFunction&, IConstCurveInfo>, CCurveInfo,
                                            IConstCaptureParam, Math::CSweptValues>;
using TSurfaceOverTimeBase = TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IBinaryFunction&, IConstSurfaceInfo>,
                                              CSurfaceInfo, IConstCaptureCurve, Math::CSweptCurvesFunction>;

/// The history of a parameter as a curve, recorded every 50 ms.
class CCurveFromParamOverTime : public TCurveOverTimeBase {
public:
    CCurveFromParamOverTime(IConstCaptureParam* source, System::ITimerProvider& timerProvider)
        : TCaptureOverTime(source, timerProvider, 50) {}
};

/// The history of a curve as a surface, recorded every 100 ms; its y axis is the curve's x axis.
class CCaptureSurfaceFromCurveOverTime : public TSurfaceOverTimeBase {
public:
    CCaptureSurfaceFromCurveOverTime(IConstCaptureCurve* source, System::ITimerProvider& timerProvider)
        : TCaptureOverTime(source, timerProvider, 100) {}
};

extern template class TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IFunction&, IConstCurveInfo>, CCurveInfo,
                                       IConstCaptureParam, Math::CSweptValues>;
extern template class TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IBinaryFunction&, IConstSurfaceInfo>, CSurfaceInfo,
                                       IConstCaptureCurve, Math::CSweptCurvesFunction>;

}
