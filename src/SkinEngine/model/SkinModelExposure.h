#pragma once

#include <set>

#include "core/TextMap.h"
#include "SkinEngine/model/ISkinModelExposure.h"

namespace Nexel::AppEngine {

class CSkinModelExposure : public ISkinModelExposure {
public:
    void Expose(const char* name) override;
    bool IsExposed(const char* name) const override;
    void Clear();

private:
    Core::TTextMap<bool> m_names;
    std::set<Core::CCharString> m_patterns;
};

}
