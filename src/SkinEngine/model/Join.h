#pragma once

#include <initializer_list>

#include "core/CharString.h"

namespace Nexel::AppEngine {

/// The texts one after the other. Null counts as the empty one.
inline Core::CCharString Join(std::initializer_list<const char*> texts) {
    Core::CCharString joined;
    for (const char* text : texts)
        joined.Append(text);
    return joined;
}

}
