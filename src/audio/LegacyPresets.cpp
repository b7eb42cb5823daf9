#include "audio/LegacyPresets.h"

#include <algorithm>

namespace Nexel::Audio::DSP {

namespace {

std::optional<std::string> ToOptional(const char* text) {
    return text ? std::optional<std::string>(text) : std::nullopt;
}

const char* ToText(const std::optional<std::string>& text) {
    return text ? text->c_str() : nullptr;
}

}

CLegacyPreset::CLegacyPreset(int kind, const CParamsValues& values, const char* name, const char* comment)
    : m_kind(kind), m_name(ToOptional(name)), m_comment(ToOptional(comment)), m_values(values) {}

CLegacyPreset::CLegacyPreset(const ILegacyPreset& source)
    : CLegacyPreset(source.GetKind(), source.GetValues(), source.GetName(), source.GetComment()) {}

int CLegacyPreset::GetKind() const {
    return m_kind;
}
const char* CLegacyPreset::GetName() const {
    return ToText(m_name);
}
const char* CLegacyPreset::GetComment() const {
    return ToText(m_comment);
}
const CParamsValues& CLegacyPreset::GetValues() const {
    return m_values;
}
void CLegacyPreset::SetKind(int kind) {
    m_kind = kind;
}
void CLegacyPreset::SetName(const char* name) {
    m_name = ToOptional(name);
}
void CLegacyPreset::SetComment(const char* comment) {
    m_comment = ToOptional(comment);
}

CLegacyPresets::CLegacyPresets(int count, const CLegacyPreset* presets) : m_presets(presets, presets ? presets + count : presets) {}

CLegacyPresets::CLegacyPresets(const ILegacyPresets& source) {
    for (int i = 0; i < source.GetCount(); ++i)
        m_presets.emplace_back(source.GetPreset(i));
}

int CLegacyPresets::GetCount() const {
    return static_cast<int>(m_presets.size());
}

int CLegacyPresets::GetStandardPresetCount() const {
    return static_cast<int>(std::count_if(m_presets.begin(), m_presets.end(),
                                          [](const CLegacyPreset& preset) { return preset.GetKind() == StoredValuesPreset; }));
}

const ILegacyPreset& CLegacyPresets::GetPreset(int index) const {
    return m_presets[static_cast<std::size_t>(index)];
}

}
