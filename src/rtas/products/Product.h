#pragma once

#include <cstdint>

#include "audio/Forward.h"

namespace Nexel::Audio::Plugin {

/// In what the products differ. Each has a source file of its own with its `kProduct`; the rest of its definition is
/// Definition.cpp, which is compiled into every bundle.
struct SProduct {
    const char* name;
    const char* shortName;
    const char* variant;
    std::uint32_t groupCode;
    unsigned char uid[16];
    DSP::IFilter* (*createProcessor)();
};

extern const SProduct kProduct;

}
