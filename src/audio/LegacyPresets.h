#pragma once

#include "audio/ILegacyPresets.h"
#include "audio/ParamsValues.h"

#include <optional>
#include <string>
#include <vector>

namespace Nexel::Audio::DSP {

class CLegacyPreset : public ILegacyPreset {
public:
    CLegacyPreset(int kind, const CParamsValues& values, const char* name, const char* comment);
    CLegacyPreset(const CLegacyPreset& source) = default;
    CLegacyPreset(const ILegacyPreset& source);

    int GetKind() const override;
    const char* GetName() const override;
    const char* GetComment() const override;
    const CParamsValues& GetValues() const override;

    void SetKind(int kind);
    void SetName(const char* name);
    void SetComment(const char* comment);

private:
    int m_kind;
    std::optional<std::string> m_name;
    std::optional<std::string> m_comment;
    CParamsValues m_values;
};

/// Keeps copies of the presets it is made from.
class CLegacyPresets : public ILegacyPresets {
public:
    /// An empty table without `presets`.
    explicit CLegacyPresets(int count = 0, const CLegacyPreset* presets = nullptr);
    CLegacyPresets(const ILegacyPresets& source);

    int GetCount() const override;
    int GetStandardPresetCount() const override;
    const ILegacyPreset& GetPreset(int index) const override;

private:
    std::vector<CLegacyPreset> m_presets;
};

}
