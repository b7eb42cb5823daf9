#pragma once

#include <atomic>
#include <iosfwd>

#include "host/Options.h"

namespace Host {

/// Plays a file through a plug-in as the options say, and tells `report` at the end what happened. `progress` hears every now
/// and then how far it is; it may be none. A `stop` that becomes true ends it with an Error, as every mistake does; then
/// no output file appears.
void Play(const Options& options, std::ostream& report, std::ostream* progress, const std::atomic<bool>& stop);

}
