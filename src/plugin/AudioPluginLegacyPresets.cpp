#include "plugin/AudioPluginLegacyPresets.h"

#include <algorithm>

#include "audio/IFilter.h"
#include "audio/ILegacyPresets.h"
#include "audio/ParamsValues.h"
#include "core/RandomGenerator.h"
#include "datamodel/IParamInfo.h"
#include "plugin/IPluginInstance.h"
#include "plugin/PresetsManager.h"

namespace Nexel::Audio::Plugin {

void CAudioPluginLegacyPreset::Attach(IPluginInstance& instance, CPresetsManager& presets, int index) {
    m_instance = &instance;
    m_presets = &presets;
    m_index = index;
}

const DSP::ILegacyPreset* CAudioPluginLegacyPreset::GetLegacyPreset() const {
    if (!m_instance)
        return nullptr;
    const DSP::ILegacyPresets& table = m_instance->GetProcessor().GetLegacyPresets();
    return m_index < table.GetCount() ? &table.GetPreset(m_index) : nullptr;
}

const char* CAudioPluginLegacyPreset::GetName() const {
    const DSP::ILegacyPreset* preset = GetLegacyPreset();
    return preset && preset->GetName() ? preset->GetName() : "";
}

bool CAudioPluginLegacyPreset::Apply() {
    const DSP::ILegacyPreset* preset = GetLegacyPreset();
    if (!preset)
        return false;
    m_presets->SetCurrentProgram(m_index);
    Containers::IVector<DataModel::ICaptureParam>* params = m_instance->GetInputParams();
    if (!params || params->GetCount() == 0)
        return false;

    params->Get(0).SetValue(0.0);
    const int kind = preset->GetKind();
    if (kind != DSP::StoredValuesPreset && kind != DSP::RandomValuesPreset)
        return true;
    static thread_local Core::CRandomGenerator random;
    const DSP::CParamsValues& values = preset->GetValues();
    // A table may know fewer parameters than the processor has by now.
    const int count = std::min(params->GetCount(), values.GetCount() + 1);
    for (int i = 1; i < count; ++i) {
        DataModel::ICaptureParam& param = params->Get(i);
        double value = values.Get(i - 1);
        if (kind == DSP::RandomValuesPreset) {
            if (value == 0.0)
                continue;
            value = random.GetDouble(param.GetInfo().GetMin(), param.GetInfo().GetMax());
        }
        param.BeginCapture();
        param.SetValue(value);
        param.EndCapture();
    }
    return true;
}

CAudioPluginLegacyPresets::CAudioPluginLegacyPresets(IPluginInstance& instance, CPresetsManager& presets)
    : TDynamicCollection(instance.GetProcessor().GetLegacyPresets().GetCount()) {
    for (int i = 0; i < GetCount(); ++i)
        GetItem(i).Attach(instance, presets, i);
}

}
