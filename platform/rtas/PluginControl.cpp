#include "platform/rtas/PluginControl.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <strings.h>

#include "platform/rtas/Codes.h"

namespace {

void CopyText(std::string_view text, char* buffer, int32_t maximumLength) {
    if (!buffer || maximumLength <= 0)
        return;
    const size_t length = std::min(text.size(), static_cast<size_t>(maximumLength));
    std::memcpy(buffer, text.data(), length);
    buffer[length] = 0;
}

}

CPluginControl_OnOff::CPluginControl_OnOff(uint32_t id, const char* names, int32_t isOn, int32_t isAutomatable, int32_t displayKind,
                                           int32_t priority)
    : m_id(id), m_names(names), m_isOn(isOn != 0), m_isAutomatable(isAutomatable), m_displayKind(displayKind), m_priority(priority) {
    SetCurrentValue(GetControlValue());
}

int32_t CPluginControl_OnOff::GetControlID() const {
    return static_cast<int32_t>(m_id);
}

int32_t CPluginControl_OnOff::GetControlValue() const {
    return PositionToControlValue(m_isOn.load(std::memory_order_relaxed) ? 1.0 : 0.0);
}

void CPluginControl_OnOff::SetControlValue(int32_t value) {
    m_isOn.store(value > 0, std::memory_order_relaxed);
}

int32_t CPluginControl_OnOff::GetStepCount() const {
    return 2;
}

int32_t CPluginControl_OnOff::ParseValueText(const char* text, int32_t& value) const {
    const bool on = strcasecmp(text, "on") == 0 || std::strcmp(text, "1") == 0;
    const bool off = strcasecmp(text, "off") == 0 || std::strcmp(text, "0") == 0;
    if (!on && !off)
        return kRTASTextNotUnderstood;
    value = PositionToControlValue(on ? 1.0 : 0.0);
    return kRTASSuccess;
}

int32_t CPluginControl_OnOff::IsAutomatable() const {
    return m_isAutomatable;
}

void CPluginControl_OnOff::GetControlName(char* name, int32_t maximumLength) const {
    std::string_view rest = m_names, line;
    do {
        const size_t end = rest.find('\n');
        line = rest.substr(0, end);
        rest = end == rest.npos ? std::string_view() : rest.substr(end + 1);
    } while (line.size() > static_cast<size_t>(std::max(maximumLength, 0)) && !rest.empty());
    CopyText(line, name, maximumLength);
}

int32_t CPluginControl_OnOff::GetDisplayKind() const {
    return m_displayKind;
}

int32_t CPluginControl_OnOff::GetPriority() const {
    return m_priority;
}

int32_t CPluginControl_OnOff::IsRealValued() const {
    return 0;
}

void CPluginControl_OnOff::GetValueText(char* text, int32_t maximumLength, int32_t value) const {
    CopyText(value > 0 ? "On" : "Off", text, maximumLength);
}
