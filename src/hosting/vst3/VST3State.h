#pragma once

#include "hosting/PluginStateData.h"
#include "hosting/vst3/VST3HostParam.h"
#include "plugin/IPreset.h"

namespace Nexel::Audio::VST3Host {

/// The state as CVST3PluginAdapter writes it.
class CVST3StateData : public PluginHost::CPluginStateData {
public:
    CVST3StateData();
};

/// One of the programs that a plug-in has in itself: a position of the parameter that chooses between them.
class CVST3Preset : public virtual Plugin::IPreset {
public:
    CVST3Preset() = default;
    CVST3Preset(const Core::CCharString& name, Vst::ParamID param, double value, const CControllerLink& controller,
                const IPtr<CVST3ComponentHandler>& handler)
        : m_name(name), m_param(param), m_value(value), m_controller(controller), m_handler(handler) {}

    const char* GetName() const override { return m_name.GetString(); }
    bool Apply() override;

private:
    Core::CCharString m_name;
    Vst::ParamID m_param = 0;
    double m_value = 0.0;
    CControllerLink m_controller;
    IPtr<CVST3ComponentHandler> m_handler;
};

}
