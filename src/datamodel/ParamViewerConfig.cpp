#include "datamodel/ParamViewerConfig.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "datamodel/IParamInfo.h"
#include "math/IFunction.h"
#include "math/IParamPositionMapper.h"
#include "math/ResponseCurves.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Controls {

namespace {

constexpr int kContinuous = -1;

/// Ranges are any doubles, so that a count may lie beyond an int. NaN is no count.
int ToCount(double count) {
    constexpr int most = std::numeric_limits<int>::max();
    return count >= most ? most : count > kContinuous ? static_cast<int>(count) : kContinuous;
}

/// The nearest of `steps` + 1 positions.
double Quantize(double position, double steps) {
    if (steps < 0.0)
        return position;
    const double index = std::trunc(position * steps + 0.5);
    return steps >= 1.0 ? index / steps : 0.0;
}

}

CParamViewerConfig::CParamViewerConfig(const Objects::IConstParamInfo& info)
    : m_info(&info), m_infoCommand(this, &CParamViewerConfig::UpdateFromParamInfo) {
    Math::GetCurveFunctions(Math::kLinearCurve, m_function, m_inverse);
    SetParamInfo(info);
}

void CParamViewerConfig::SetParamInfo(const Objects::IConstParamInfo& info) {
    m_info = &info;
    m_infoListener.emplace(info.GetChangeEvent(), &m_infoCommand);
    UpdateFromParamInfo();
    m_paramInfoChangeEvent.Notify();
}

void CParamViewerConfig::UpdateFromParamInfo() {
    const int defaultCount = GetDefaultPositionsCount();
    StorePositionsCount(defaultCount == kContinuous ? m_positionsCount : defaultCount);

    m_min = m_info->GetMin();
    m_max = m_info->GetMax();
    m_inverseRange = m_max - m_min != 0.0 ? 1.0 / (m_max - m_min) : 0.0;
    // A minimum of 0 has no logarithm: then a log scale stays at the minimum.
    m_rangeRatio = m_min != 0.0 ? m_max / m_min : 1.0;
    m_inverseLogRatio = m_rangeRatio != 1.0 ? 1.0 / std::log(m_rangeRatio) : 0.0;
    m_changeEvent.Notify();
}

template <class T>
void CParamViewerConfig::Change(T& setting, T value) {
    if (std::exchange(setting, value) != value)
        m_changeEvent.Notify();
}

void CParamViewerConfig::SetReverse(bool reverse) {
    if (std::exchange(m_reverse, reverse) == reverse)
        return;
    m_reverseChangeEvent.Notify();
    m_changeEvent.Notify();
}

void CParamViewerConfig::SetResponseCurve(int code) {
    Math::GetCurveFunctions(code, m_function, m_inverse);
    m_changeEvent.Notify();
}

void CParamViewerConfig::SetCurveFunctions(const Math::IFunction* function, const Math::IFunction* inverse) {
    m_function = function;
    m_inverse = inverse;
    m_changeEvent.Notify();
}

void CParamViewerConfig::SetLogScale(bool logScale) {
    Change(m_logScale, logScale);
}
void CParamViewerConfig::SetUseParameterCurve(bool use) {
    Change(m_useParameterCurve, use);
}
void CParamViewerConfig::EnablePositionsZoom(bool enable) {
    Change(m_positionsZoomEnabled, enable);
}
void CParamViewerConfig::SetPositionsZoomBaseFactor(int factor) {
    Change<double>(m_positionsZoomBaseFactor, factor);
}
void CParamViewerConfig::SetMaxPositionsZoom(int zoom) {
    Change<double>(m_maxPositionsZoom, zoom);
}

void CParamViewerConfig::SetZoom(double zoom) {
    if (!(zoom < m_zoom || zoom > m_zoom))
        return;
    m_zoom = std::max(zoom, 1.0);
    m_zoomChangeEvent.Notify();
    m_changeEvent.Notify();
}

void CParamViewerConfig::SetOffset(double offset) {
    if (!(offset < m_offset || offset > m_offset))
        return;
    m_offset = offset;
    m_offsetChangeEvent.Notify();
    m_changeEvent.Notify();
}

int CParamViewerConfig::GetDefaultPositionsCount() const {
    switch (m_info->GetValueType()) {
    case Objects::kTwoState:
    case Objects::kTrigger: return 2;
    case Objects::kInteger: return ToCount(m_info->GetMax() - m_info->GetMin() + 1.0);
    default: return kContinuous;
    }
}

void CParamViewerConfig::SetPositionsCount(int count) {
    const int before = m_positionsCount;
    StorePositionsCount(count);
    if (m_positionsCount != before)
        m_changeEvent.Notify();
}

void CParamViewerConfig::StorePositionsCount(int count) {
    const int defaultCount = GetDefaultPositionsCount();
    if (defaultCount != kContinuous && (count < 0 || count > defaultCount))
        count = defaultCount;
    m_positionsCount = count == 0 ? 1 : std::max(count, kContinuous);
}

void CParamViewerConfig::ResetPositionsCount() {
    SetPositionsCount(GetDefaultPositionsCount());
}

double CParamViewerConfig::GetPositionsZoomFactor() const {
    if (!m_positionsZoomEnabled)
        return 1.0;
    const double base = m_positionsZoomBaseFactor;
    double factor = std::floor(m_zoom);
    if (base > 1.0) {
        // The logarithms of an exact power may miss it by a rounding.
        factor = std::pow(base, std::floor(std::log(m_zoom) / std::log(base)));
        if (factor * base <= m_zoom)
            factor *= base;
    }
    if (m_maxPositionsZoom != -1.0)
        factor = std::min(factor, m_maxPositionsZoom);
    return std::max(factor, 1.0);
}

double CParamViewerConfig::GetStepsCount() const {
    return m_positionsCount < 0 ? -1.0 : (m_positionsCount - 1.0) * std::trunc(GetPositionsZoomFactor());
}

int CParamViewerConfig::GetZoomedPositionsCount() const {
    return m_positionsCount < 0 ? m_positionsCount : ToCount(GetStepsCount() + 1.0);
}

double CParamViewerConfig::GetVisiblePositionsCount() const {
    return m_positionsCount < 0 ? m_positionsCount : (m_positionsCount - 1.0) * GetPositionsZoomFactor() / m_zoom + 1.0;
}

double CParamViewerConfig::GetDefaultPosition(bool clamp) const {
    return ValueToPosition(m_info->GetDefaultValue(), clamp);
}

double CParamViewerConfig::GetRangeStartPosition(bool clamp) const {
    return ValueToPosition(m_reverse ? m_info->GetMax() : m_info->GetMin(), clamp);
}

double CParamViewerConfig::GetRangeEndPosition(bool clamp) const {
    return ValueToPosition(m_reverse ? m_info->GetMin() : m_info->GetMax(), clamp);
}

double CParamViewerConfig::ValueToNormalized(double value) const {
    if (m_logScale)
        return m_min != 0.0 ? std::log(value / m_min) * m_inverseLogRatio : 0.0;
    if (m_useParameterCurve)
        return m_info->GetPositionMapper().ValueToPosition(value);
    return (value - m_min) * m_inverseRange;
}

double CParamViewerConfig::NormalizedToValue(double normalized) const {
    if (m_logScale)
        return m_min * std::pow(m_rangeRatio, normalized);
    if (m_useParameterCurve)
        return m_info->GetPositionMapper().PositionToValue(normalized);
    return m_min + normalized * (m_max - m_min);
}

double CParamViewerConfig::ValueToPosition(double value, double stepsCount) const {
    double position = m_inverse->GetValue(ValueToNormalized(value));
    if (m_reverse)
        position = 1.0 - position;
    return Quantize(position, stepsCount) * m_zoom - (m_zoom - 1.0) * m_offset;
}

double CParamViewerConfig::ValueToPosition(double value, bool clamp) const {
    double position = ValueToPosition(value, GetStepsCount());
    if (!clamp)
        return position;
    // Logarithms have no answer for some values below the range, which must not show at its top for that.
    if (std::isnan(position) && (value - m_min) * m_inverseRange < 0.0)
        position = ValueToPosition(m_min, GetStepsCount());
    return std::max(0.0, std::min(1.0, position));
}

double CParamViewerConfig::ValueToExactPosition(double value) const {
    return ValueToPosition(value, -1.0);
}

double CParamViewerConfig::PositionToValue(double position) const {
    position = Quantize((position + (m_zoom - 1.0) * m_offset) / m_zoom, GetStepsCount());
    const double value = NormalizedToValue(m_function->GetValue(m_reverse ? 1.0 - position : position));
    return Objects::ApplyValueType(value, m_info->GetMin(), m_info->GetMax(), m_info->GetValueType());
}

}
