#include "datamodel/FunctionViewer.h"

#include "datamodel/ICurveInfo.h"
#include "datamodel/ISurfaceInfo.h"
#include "math/IFunction.h"

namespace Nexel::DataModel::Controls {

namespace {

std::array<const Objects::IConstParamInfo*, 2> GetAxisInfos(const Objects::IConstCurveInfo& info) {
    return {&info.GetXInfo(), &info.GetYInfo()};
}

std::array<const Objects::IConstParamInfo*, 3> GetAxisInfos(const Objects::IConstSurfaceInfo& info) {
    return {&info.GetXInfo(), &info.GetYInfo(), &info.GetZInfo()};
}

}

template <class TInterface, class TSource, int AxesCount>
struct TFunctionViewer<TInterface, TSource, AxesCount>::CAxis {
    CAxis(TFunctionViewer& viewer, const Objects::IConstParamInfo& info)
        : config(info),
          changeCommand(&viewer, &TFunctionViewer::OnConfigChanged),
          zoomCommand(&viewer.m_zoomChangeEvent, &Core::CEventProvider::Notify),
          changeListener(config.GetChangeEvent(), &changeCommand),
          zoomListener(config.GetZoomChangeEvent(), &zoomCommand) {}

    CParamViewerConfig config;
    Core::TCommand<TFunctionViewer> changeCommand;
    Core::TConstCommand<Core::CEventProvider> zoomCommand;
    CoreUtilities::CCallbackHelper changeListener;
    CoreUtilities::CCallbackHelper zoomListener;
};

template <class TInterface, class TSource, int AxesCount>
TFunctionViewer<TInterface, TSource, AxesCount>::TFunctionViewer(TSource& source)
    : m_source(&source),
      m_updateCommand(&m_updateEvent, &Core::CEventProvider::Notify),
      m_beginCommand(&m_beginCaptureEvent, &Core::CEventProvider::Notify),
      m_endCommand(&m_endCaptureEvent, &Core::CEventProvider::Notify) {
    const auto infos = GetAxisInfos(source.GetInfo());
    for (int i = 0; i < AxesCount; ++i)
        m_axes[i] = std::make_unique<CAxis>(*this, *infos[i]);
    Listen();
}

template <class TInterface, class TSource, int AxesCount>
TFunctionViewer<TInterface, TSource, AxesCount>::~TFunctionViewer() = default;

template <class TInterface, class TSource, int AxesCount>
void TFunctionViewer<TInterface, TSource, AxesCount>::Listen() {
    m_valueListener.emplace(m_source->GetValueChangedEvent(), &m_updateCommand);
    m_beginListener.emplace(m_source->GetBeginCaptureEvent(), &m_beginCommand);
    m_endListener.emplace(m_source->GetEndCaptureEvent(), &m_endCommand);
}

template <class TInterface, class TSource, int AxesCount>
void TFunctionViewer<TInterface, TSource, AxesCount>::Connect(TSource* source) {
    m_source = source;
    Listen();
    // Each of these fires the update event.
    const auto infos = GetAxisInfos(source->GetInfo());
    for (int i = 0; i < AxesCount; ++i)
        m_axes[i]->config.SetParamInfo(*infos[i]);
}

template <class TInterface, class TSource, int AxesCount>
void TFunctionViewer<TInterface, TSource, AxesCount>::ResetPositionsCounts() {
    for (const auto& axis : m_axes)
        axis->config.ResetPositionsCount();
}

template <class TInterface, class TSource, int AxesCount>
CParamViewerConfig& TFunctionViewer<TInterface, TSource, AxesCount>::GetAxis(int index) const {
    return m_axes[index]->config;
}

template <class TInterface, class TSource, int AxesCount>
void TFunctionViewer<TInterface, TSource, AxesCount>::OnConfigChanged() {
    m_configChangeEvent.Notify();
    m_updateEvent.Notify();
}

template class TFunctionViewer<ICurveViewer, IConstCaptureCurve, 2>;
template class TFunctionViewer<ISurfaceViewer, IConstCaptureSurface, 3>;

void CCurveViewer::SetVertical(bool vertical) {
    if (std::exchange(m_vertical, vertical) != vertical)
        OnConfigChanged();
}

double CCurveViewer::GetValuePosition(double xPosition, bool clamp) const {
    const double x = GetXConfig().PositionToValue(xPosition);
    return GetYConfig().ValueToPosition(GetSource().GetValue().GetValue(x), clamp);
}

double CSurfaceViewer::GetValuePosition(double xPosition, double yPosition, bool clamp) const {
    const double x = GetXConfig().PositionToValue(xPosition);
    const double y = GetYConfig().PositionToValue(yPosition);
    return GetZConfig().ValueToPosition(GetSource().GetValue().GetValue(x, y), clamp);
}

}
