#include "hosting/vst3/VST3State.h"

namespace Nexel::Audio::VST3Host {

namespace {

using EKind = PluginHost::CPluginStateData::EKind;

constexpr PluginHost::CPluginStateData::SKey kKeys[] = {
    {"version", EKind::Int}, {"bypassed", EKind::Bool}, {"chunk", EKind::Block}, {"controllerChunk", EKind::Block, false}};

}

CVST3StateData::CVST3StateData() : CPluginStateData(kKeys) {}

bool CVST3Preset::Apply() {
    Vst::IEditController* controller = m_controller ? m_controller->load() : nullptr;
    if (!controller)
        return false;
    controller->setParamNormalized(m_param, m_value);
    // The audio side hears of it in this way.
    m_handler->performEdit(m_param, m_value);
    return true;
}

}
