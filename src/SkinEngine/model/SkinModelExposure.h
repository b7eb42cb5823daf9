#pragma once

#include <set>
#include <string>

#include "SkinEngine/model/ISkinModelExposure.h"

namespace Nexel::AppEngine {

class CSkinModelExposure : public ISkinModelExposure {
public:
    void Expose(const char* name) override;
    bool IsExposed(const char* name) const override;
    void Clear();

private:
    // Each with a dot at its end. It stands for its beginnings too, up to any of its dots.
    std::set<std::string> m_names;
    std::set<std::string> m_patterns;
};

}
