#include "platform/rtas/ProcessGroup.h"

#include "platform/rtas/EffectType.h"

CProcessGroup::CProcessGroup() = default;
CProcessGroup::~CProcessGroup() = default;

void CProcessGroup::InitializeGroup() {
    DeclareEffectTypes();
}

void CProcessGroup::SetManufacturer(const char* name, uint32_t code) {
    m_manufacturer = name;
    m_manufacturerCode = code;
}

void CProcessGroup::SetPluginNames(const char* names, int32_t version) {
    m_names = names;
    m_version = version;
}

void CProcessGroup::AddType(CEffectTypeRTAS* type) {
    m_types.emplace_back(type);
}
