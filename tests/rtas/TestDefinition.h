#pragma once

#include <functional>

#include "plugin/Forward.h"
#include "tests/audio/ToyFilter.h"

namespace Nexel::Tests {

/// What `CreateFilter` of the product under test makes; a plain toy filter when it is empty.
extern std::function<Audio::DSP::IFilter*()> createTestFilter;
/// What `CreateCustomGUI` makes; no editor when it is empty.
extern std::function<Audio::Plugin::ICustomPluginGUI*()> createTestEditor;

}
