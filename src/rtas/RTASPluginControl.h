#pragma once

#include <atomic>
#include <string>

#include "platform/rtas/PluginControl.h"
#include "rtas/Forward.h"

namespace NexelExt::RTASPlugin {

/// Answers the host's questions about one parameter.
class CRTASPluginControl : public CPluginControl {
public:
    /// The adapter must outlive the control.
    CRTASPluginControl(const CRTASParamAdapter& adapter, bool isOutput);

    /// Shows the host the parameter's value as it is now.
    void RefreshFromParameter();

    std::int32_t GetControlID() const override;
    std::int32_t GetControlValue() const override;
    void SetControlValue(std::int32_t value) override;
    std::int32_t GetStepCount() const override;
    std::int32_t ParseValueText(const char* text, std::int32_t& value) const override;
    void GetControlName(char* name, std::int32_t maximumLength) const override;
    std::int32_t IsRealValued() const override;
    void GetValueText(char* text, std::int32_t maximumLength, std::int32_t value) const override;

private:
    /// Looks for a value close to this one that shows the text.
    bool MoveToText(const std::string& text, std::int32_t& value) const;

    const CRTASParamAdapter& m_adapter;
    bool m_isOutput;
    std::atomic<double> m_value;
};

}
