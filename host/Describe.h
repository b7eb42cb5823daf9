#pragma once

#include <iosfwd>

#include "host/Options.h"

namespace Host {

/// Writes the input's channels, sample rate and length in frames, for scripts.
void ShowFile(const Options& options, std::ostream& report);

/// Writes the plug-in's names, channel layouts and controls.
void List(const Options& options, std::ostream& report);

}
