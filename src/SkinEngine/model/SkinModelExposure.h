#pragma once

#include <cstddef>
#include <set>

#include "core/TextMap.h"
#include "SkinEngine/model/ISkinModelExposure.h"

namespace Nexel::AppEngine {

/// It takes no more names once it is larger than any skin needs.
class CSkinModelExposure : public ISkinModelExposure {
public:
    void Expose(const char* name) override;
    bool IsExposed(const char* name) const override;
    void Clear();

private:
    Core::TTextMap<bool> m_names;
    std::set<Core::CCharString> m_patterns;
    std::size_t m_size = 0;
};

}
