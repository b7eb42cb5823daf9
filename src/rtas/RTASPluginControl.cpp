#include "rtas/RTASPluginControl.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string>
#include <string_view>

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

/// As a converter has written it.
std::string WithoutUnit(std::string_view text, const char* unit) {
    const auto trim = [&text] { text = text.substr(0, text.find_last_not_of(' ') + 1); };
    trim();
    if (unit && text.ends_with(std::string(" ") + unit))
        text.remove_suffix(std::strlen(unit));
    trim();
    return std::string(text);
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
    const std::string written = WithoutUnit(text ? text : "", m_adapter.GetInfo().GetUnit());
    if (!m_adapter.GetInfo().GetValueToText().TextToValue(written.c_str(), wanted) || std::isnan(wanted))
        return kRTASTextNotUnderstood;
    value = m_adapter.ValueToHostValue(wanted);
    if (MoveToText(written, value))
        return kRTASSuccess;

    const auto [lowest, highest] = std::minmax({m_adapter.HostValueToValue(INT32_MIN), m_adapter.HostValueToValue(INT32_MAX)});
    const double tolerance = (highest - lowest) * 1e-9;
    return wanted < lowest - tolerance || wanted > highest + tolerance ? kRTASValueOutsideRange : kRTASSuccess;
}

// The number in a text is rounded, and may itself show as something else: "22.0 k" is a cut that is on, 22000 one that is off.
bool CRTASPluginControl::MoveToText(const std::string& text, std::int32_t& value) const {
    const IParamValueToText& converter = m_adapter.GetInfo().GetValueToText();
    for (const std::int64_t step : {0, -1, 1, -(1 << 8), 1 << 8, -(1 << 16), 1 << 16, -(1 << 22), 1 << 22}) {
        const auto near = static_cast<std::int32_t>(std::clamp<std::int64_t>(value + step, INT32_MIN, INT32_MAX));
        const CCharString shown = Nexel::DataModel::Objects::GetValueText(converter, m_adapter.HostValueToValue(near));
        if (WithoutUnit(shown.GetString(), nullptr) == text) {
            value = near;
            return true;
        }
    }
    return false;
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
