#pragma once

#include <cstring>

#include "core/TypeInfo.h"

namespace Nexel::Audio::PluginHost {

/// Whether an object is asked for its part T. The name may be null.
template <class T>
bool IsTypeName(const char* name) {
    return name && std::strcmp(name, Runtime::TypeIdOf<T>()) == 0;
}

}
