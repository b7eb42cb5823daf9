#pragma once

#include <functional>

#include "tests/audio/ToyFilter.h"

namespace Nexel::Tests {

/// What `CreateFilter` of the product under test makes; a plain toy filter when it is empty.
extern std::function<Audio::DSP::IFilter*()> createTestFilter;

}
