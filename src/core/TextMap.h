#pragma once

#include "core/StringHash.h"

#include <boost/unordered_map.hpp>

namespace Nexel::Core {

/// A hash map keyed by owned texts. It has no order that anybody may rely on.
template <class V>
using TTextMap = boost::unordered_map<CCharString, V, CCharStringHash, CoreUtilities::CCharEquals>;

/// Finds an entry without making a string of the name.
template <class Map>
auto FindText(Map& map, const char* name) {
    return map.find(name, CCharStringHash(), CoreUtilities::CCharEquals());
}

}
