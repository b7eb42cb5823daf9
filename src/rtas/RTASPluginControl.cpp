#include "rtas/RTASPluginControl.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/Abbreviation.h"
#include "math/ValueType.h"
#include "platform/rtas/Codes.h"
#include "rtas/RTASParamAdapter.h"

namespace NexelExt::RTASPlugin {

using namespace Nexel::DataModel::Objects;
using Nexel::Core::CCharString;

namespace {

constexpr std::int32_t kRealStepCount = 1024;
/// Shorter names have no room for the mark of an output.
constexpr std::int32_t kShortestMarkedName = 13;

void CopyAbbreviated(const CCharString& text, char* buffer, std::int32_t maximumLength) {
    if (!buffer || maximumLength <= 0)
        return;
    const CCharString result = Nexel::CoreUtilities::AbbreviateString(text, maximumLength, nullptr, false);
    std::memcpy(buffer, result.GetString(), static_cast<std::size_t>(result.GetLength()) + 1);
}

}

CRTASPluginControl::CRTASPluginControl(const CRTASParamAdapter& adapter, bool isOutput)
    : m_adapter(adapter), m_isOutput(isOutput), m_value(adapter.GetInfo().GetDefaultValue()) {
    SetCurrentValue(GetControlValue());
}

void CRTASPluginControl::RefreshFromParameter() {
    m_value.store(m_adapter.GetValue(), std::memory_order_relaxed);
    SetCurrentValue(GetControlValue());
}

std::int32_t CRTASPluginControl::GetControlID() const {
    return m_adapter.GetControl();
}

std::int32_t CRTASPluginControl::GetControlValue() const {
    return m_adapter.ValueToHostValue(m_value.load(std::memory_order_relaxed));
}

void CRTASPluginControl::SetControlValue(std::int32_t value) {
    m_value.store(m_adapter.HostValueToValue(value), std::memory_order_relaxed);
}

std::int32_t CRTASPluginControl::GetStepCount() const {
    const IConstParamInfo& info = m_adapter.GetInfo();
    switch (info.GetValueType()) {
    case kTwoState:
    case kTrigger: return 2;
    case kInteger: return static_cast<std::int32_t>(std::abs(info.GetMax() - info.GetMin()) + 1.0);
    default: return kRealStepCount;
    }
}

std::int32_t CRTASPluginControl::ParseValueText(const char* text, std::int32_t& value) const {
    double wanted = 0.0;
    if (!text || !m_adapter.GetInfo().GetValueToText().TextToValue(text, wanted) || std::isnan(wanted))
        return kRTASTextNotUnderstood;
    value = m_adapter.ValueToHostValue(wanted);

    const auto [lowest, highest] = std::minmax({m_adapter.HostValueToValue(INT32_MIN), m_adapter.HostValueToValue(INT32_MAX)});
    const double tolerance = (highest - lowest) * 1e-9;
    return wanted < lowest - tolerance || wanted > highest + tolerance ? kRTASValueOutsideRange : kRTASSuccess;
}

void CRTASPluginControl::GetControlName(char* name, std::int32_t maximumLength) const {
    CCharString text(m_isOutput && maximumLength >= kShortestMarkedName ? "OUT:" : "");
    text.Append(m_adapter.GetInfo().GetName());
    CopyAbbreviated(text, name, maximumLength);
}

std::int32_t CRTASPluginControl::IsRealValued() const {
    const int type = m_adapter.GetInfo().GetValueType();
    return type != kTwoState && type != kInteger && type != kTrigger;
}

void CRTASPluginControl::GetValueText(char* text, std::int32_t maximumLength, std::int32_t value) const {
    const IConstParamInfo& info = m_adapter.GetInfo();
    CCharString result = Nexel::DataModel::Objects::GetValueText(info.GetValueToText(), m_adapter.HostValueToValue(value));
    if (const char* unit = info.GetUnit(); unit && *unit) {
        result.Append(" ");
        result.Append(unit);
    }
    CopyAbbreviated(result, text, maximumLength);
}

}
