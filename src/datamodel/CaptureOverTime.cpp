#include "datamodel/CaptureOverTime.h"

#include <algorithm>

#include "core/ITimerProvider.h"
#include "math/Constant.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

namespace {

// What differs between the two: the axes that the source gives, the default, and the record.

void Follow(const IConstCaptureParam* source, Math::CSweptValues& history, CCurveInfo& info) {
    if (source)
        info.SetYInfo(source->GetInfo());
    history.SetDefaultValue(source ? source->GetInfo().GetDefaultValue() : 0.0);
}

void Follow(const IConstCaptureCurve* source, Math::CSweptCurvesFunction& history, CSurfaceInfo& info) {
    double defaultValue = 0.0;
    if (source) {
        defaultValue = source->GetInfo().GetYInfo().GetDefaultValue();
        info.SetYInfo(source->GetInfo().GetXInfo());
        info.SetZInfo(source->GetInfo().GetYInfo());
    }
    history.SetDefaultFunction(Math::CConstantFunction(defaultValue));
}

void Record(Math::CSweptValues& history, double time, double value) {
    history.AddPoint(time, value);
}
void Record(Math::CSweptCurvesFunction& history, double time, const Math::IFunction& curve) {
    history.AddCurve(time, curve);
}

}

template <class TWrapper, class TInfo, class TSource, class THistory>
TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::TCaptureOverTime(TSource* source, System::ITimerProvider& timerProvider,
                                                                       int refreshTime)
    : m_timerProvider(timerProvider),
      m_timerCommand(this, &TCaptureOverTime::OnTimer),
      m_sourceInfoListener(this, &TCaptureOverTime::OnSourceInfoChanged) {
    m_stopwatch.Start();
    TCaptureOverTime::Connect(source);
    TCaptureOverTime::SetRefreshTime(refreshTime);
    SetDuration(10000);
}

template <class TWrapper, class TInfo, class TSource, class THistory>
TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::~TCaptureOverTime() {
    m_timerProvider.StopTimer(&m_timerCommand, false);
    if (m_source)
        m_source->GetInfo().GetChangeEvent().RemoveListener(&m_sourceInfoListener);
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::Connect(TSource* source) {
    if (m_source)
        m_source->GetInfo().GetChangeEvent().RemoveListener(&m_sourceInfoListener);
    m_source = source;
    if (m_source)
        m_source->GetInfo().GetChangeEvent().AddListener(m_sourceInfoListener);
    OnSourceInfoChanged();
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::OnSourceInfoChanged() {
    Follow(m_source, m_history, this->m_info);
    this->NotifyValueChanged();
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::SetRefreshTime(int milliseconds) {
    m_refreshTime = std::max(milliseconds, 1);
    m_timerProvider.StopTimer(&m_timerCommand, false);
    m_timerProvider.StartTimer(milliseconds, &m_timerCommand);
    ResizeHistory();
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::SetDuration(int milliseconds) {
    m_duration = milliseconds;
    m_history.SetDuration(milliseconds * 0.001);
    ResizeHistory();
    this->m_info.SetXInfo(CParamInfo(kReal, milliseconds * -0.001, 0.0, 0.0, "time", "s", ""));
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::ResizeHistory() {
    // Skins choose both times; this is enough for half a day at the default rate.
    constexpr int kMostPoints = 1 << 20;
    m_history.SetPointsCount(std::clamp(m_duration / m_refreshTime, 0, kMostPoints));
    this->NotifyValueChanged();
}

template <class TWrapper, class TInfo, class TSource, class THistory>
void TCaptureOverTime<TWrapper, TInfo, TSource, THistory>::OnTimer() {
    if (m_paused || !m_source)
        return;
    Record(m_history, static_cast<float>(m_stopwatch.GetElapsedTime() * 0.001), m_source->GetValue());
    this->NotifyValueChanged();
}

template class TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IFunction&, IConstCurveInfo>, CCurveInfo, IConstCaptureParam,
                                Math::CSweptValues>;
template class TCaptureOverTime<TIConstCaptureObjectWrapper<const Math::IBinaryFunction&, IConstSurfaceInfo>, CSurfaceInfo,
                                IConstCaptureCurve, Math::CSweptCurvesFunction>;

}
