#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/CharString.h"

namespace Nexel::Core {

/// The hash of the maps keyed by text: 32-bit FNV-1a over the bytes before the terminating zero.
struct CCharStringHash {
    using is_transparent = void;

    std::size_t operator()(const char* text) const {
        std::uint32_t hash = 2166136261u;
        for (; *text; ++text)
            hash = (hash ^ static_cast<unsigned char>(*text)) * 16777619u;
        return hash;
    }
    std::size_t operator()(const CCharString& text) const { return (*this)(text.GetString()); }
};

}

namespace Nexel::CoreUtilities {

/// The equality of the maps keyed by text. Both must be texts, never null.
struct CCharEquals {
    using is_transparent = void;

    bool Equals(const char* first, const char* second) const { return std::strcmp(first, second) == 0; }

    bool operator()(const char* first, const char* second) const { return Equals(first, second); }
    bool operator()(const Core::CCharString& first, const Core::CCharString& second) const {
        return Equals(first.GetString(), second.GetString());
    }
    bool operator()(const char* first, const Core::CCharString& second) const { return Equals(first, second.GetString()); }
    bool operator()(const Core::CCharString& first, const char* second) const { return Equals(first.GetString(), second); }
};

}
