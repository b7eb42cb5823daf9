#pragma once

#include <memory>

#include "hosting/HostedParam.h"
#include "platform/audiounit/AudioUnit.h"

namespace Nexel::Audio::AUHost {

/// The way to a unit, shared by all that may outlive it: null once it is closed.
using CUnitLink = std::shared_ptr<AudioUnits::IAudioUnit*>;

class CAUHostParamAdapter : public PluginHost::CHostedParam {
public:
    /// A parameter that the unit can't describe keeps its place without a name.
    void Bind(const CUnitLink& unit, int index);

    bool HasID(std::uint32_t id) const { return m_unit && m_id == id; }
    double GetValue() const override;
    void SetValue(double value) override;
    /// From the unit.
    void OnEvent(AudioUnits::EParameterEvent event);

private:
    CUnitLink m_unit;
    std::uint32_t m_id = 0;
    /// While a value is being set, the unit's own news of it says nothing new.
    std::atomic<bool> m_isSetting{false};
};

class CAUHostParamsAdapter : public PluginHost::THostedParams<CAUHostParamAdapter> {
public:
    explicit CAUHostParamsAdapter(const CUnitLink& unit);

    void OnEvent(std::uint32_t parameter, AudioUnits::EParameterEvent event);
};

}
