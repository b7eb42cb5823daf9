#pragma once

#include "core/DynamicCollection.h"
#include "plugin/Forward.h"
#include "plugin/IPreset.h"

namespace Nexel::Audio::Plugin {

/// A preset out of the processor's own table. It sets parameters as an edit of the user would, and switches the bypass off.
class CAudioPluginLegacyPreset : public virtual IPreset {
public:
    /// Both must outlive the preset.
    void Attach(IPluginInstance& instance, CPresetsManager& presets, int index);

    /// Empty for an index that the table doesn't have.
    const char* GetName() const override;
    /// Changes nothing for an index that the table doesn't have.
    bool Apply() override;

private:
    const DSP::ILegacyPreset* GetLegacyPreset() const;

    IPluginInstance* m_instance = nullptr;
    CPresetsManager* m_presets = nullptr;
    int m_index = 0;
};

/// The whole table.
class CAudioPluginLegacyPresets : public CoreUtilities::TDynamicCollection<CAudioPluginLegacyPreset, IPreset> {
public:
    CAudioPluginLegacyPresets(IPluginInstance& instance, CPresetsManager& presets);
};

}
