#pragma once

#include <memory>
#include <optional>

#include "hosting/au/AUEventListener.h"
#include "hosting/HostedParam.h"
#include "platform/audiounit/AudioUnit.h"

namespace Nexel::Audio::AUHost {

/// The way to a unit, shared by all that may outlive it: null once it is closed.
using CUnitLink = std::shared_ptr<AudioUnits::IAudioUnit*>;

/// Its events fire on the main thread, whoever has changed or held it: at most one of each kind in `CAUEventListener::kInterval`.
class CAUHostParamAdapter : public PluginHost::CHostedParam {
public:
    /// A parameter that the unit can't describe keeps its place without a name.
    void Bind(const CUnitLink& unit, int index);

    bool HasID(std::uint32_t id) const { return m_unit && m_id == id; }
    double GetValue() const override;
    void SetValue(double value) override;
    void BeginCapture() override { OnEvent(AudioUnits::kBeginGesture); }
    void EndCapture() override { OnEvent(AudioUnits::kEndGesture); }
    bool IsCaptured() const override { return m_isHeld; }

    /// Only notes it down. Any thread.
    void OnEvent(AudioUnits::EParameterEvent event);
    /// Tells what has been noted down since the last time.
    void DeliverEvents();

private:
    void StoreValue(double value) override;

    CUnitLink m_unit;
    std::uint32_t m_id = 0;
    std::atomic<bool> m_isHeld{false}, m_wasTaken{false}, m_hasChanged{false};
};

class CAUHostParamsAdapter : public PluginHost::THostedParams<CAUHostParamAdapter> {
public:
    explicit CAUHostParamsAdapter(const CUnitLink& unit);

    void OnEvent(std::uint32_t parameter, AudioUnits::EParameterEvent event);
    /// Before the unit goes.
    void StopEvents() { m_listener.reset(); }

private:
    std::optional<CAUEventListener> m_listener;
};

}
