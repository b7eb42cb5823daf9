#pragma once

#include "hosting/PluginStateData.h"
#include "hosting/vst/VSTEffect.h"
#include "plugin/IPreset.h"

namespace Nexel::Audio::VSTHost {

/// The state as CVSTPluginAdapter writes it.
class CVSTStateData : public PluginHost::CPluginStateData {
public:
    CVSTStateData();

    std::unique_ptr<CPluginStateData> Clone() const override { return std::make_unique<CVSTStateData>(*this); }
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
};

/// One of the programs that a plug-in has in itself.
class CVSTPreset : public virtual Plugin::IPreset {
public:
    void Bind(const CEffectLink& effect, int program);

    const char* GetName() const override;
    bool Apply() override;

private:
    CEffectLink m_effect;
    int m_program = 0;
    mutable Core::CCharString m_name;
};

}
