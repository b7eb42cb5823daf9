#include "platform/rtas/EffectType.h"

CEffectTypeRTAS::CEffectTypeRTAS(uint32_t code, uint32_t groupCode, int32_t category)
    : m_code(code), m_groupCode(groupCode), m_category(category) {}

void CEffectTypeRTAS::SetNames(const char* names) {
    m_names = names;
}

void CEffectTypeRTAS::SetKind(int32_t kind) {
    m_kind = kind;
}

void CEffectTypeRTAS::AddProperty(int32_t property) {
    m_properties.push_back(property);
}

void CEffectTypeRTAS::SetCreationFunction(CreationFunction create) {
    m_create = create;
}

void CEffectTypeRTAS::SetStemFormats(int32_t input, int32_t output, int32_t option) {
    m_inputStem = input;
    m_outputStem = output;
    m_stemOption = option;
}
