#include "hosting/vst/VSTState.h"

#include "core/SerializationTemplates.h"

namespace Nexel::Audio::VSTHost {

namespace {

using EKind = PluginHost::CPluginStateData::EKind;

constexpr PluginHost::CPluginStateData::SKey kKeys[] = {
    {"version", EKind::Int}, {"bypassed", EKind::Bool}, {"uniqueID", EKind::Int}, {"chunk", EKind::Block, false}};

/// The first version doesn't have them.
constexpr PluginHost::CPluginStateData::SKey kProgramKeys[] = {{"programNumber", EKind::Int}, {"programName", EKind::Text}};

}

CVSTStateData::CVSTStateData() : CPluginStateData(kKeys) {}

bool CVSTStateData::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 2;
    m_values.ReadInt("version", version);
    stream.ReadInt("version", version);
    bool ok = CPluginStateData::DeSerialize(stream);
    if (version >= 2)
        for (const SKey& key : kProgramKeys)
            ok = ReadValue(stream, key) && ok;

    // Plug-ins without a chunk are saved parameter by parameter.
    if (!stream.HasValue("chunk")) {
        Serialization::CItemKeys keys("p");
        // An undo step has only those that changed.
        for (int i = 0; ReadValue(stream, {keys.Item(i), EKind::Double}) || m_values.HasValue(keys.Item(i)); ++i) {}
    }
    return ok || stream.IsIncremental();
}

void CVSTPreset::Bind(const CEffectLink& effect, int program) {
    m_effect = effect;
    m_program = program;
}

const char* CVSTPreset::GetName() const {
    m_name = m_effect && *m_effect ? AskText(**m_effect, effGetProgramNameIndexed, m_program) : Core::CCharString();
    return m_name.GetString();
}

bool CVSTPreset::Apply() {
    AEffect* effect = m_effect ? *m_effect : nullptr;
    if (!effect || m_program >= effect->numPrograms)
        return false;
    Ask(*effect, effSetProgram, 0, m_program);
    return true;
}

}
