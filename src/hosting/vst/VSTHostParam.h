#pragma once

#include "hosting/HostedParam.h"
#include "hosting/vst/VSTEffect.h"

namespace Nexel::Audio::VSTHost {

/// From 0 to 1. The plug-in itself is asked for the value, and for the text of the value that it has at the moment.
class CVSTHostParamAdapter : public PluginHost::CHostedParam {
public:
    /// Reads name and unit, which count for good.
    void Bind(const CEffectLink& effect, int index);

    double GetValue() const override;
    void SetValue(double value) override;

private:
    void StoreValue(double value) override;

    CEffectLink m_effect;
    int m_index = 0;
};

class CVSTHostParamsAdapter : public PluginHost::THostedParams<CVSTHostParamAdapter> {
public:
    explicit CVSTHostParamsAdapter(const CEffectLink& effect);
};

}
