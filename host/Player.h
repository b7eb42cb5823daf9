#pragma once

#include <atomic>
#include <iosfwd>

#include "host/Options.h"

namespace Host {

/// Plays a file through a plug-in as the options say, and tells `report` at the end what happened. `progress` hears every now
/// and then how far it is; it may be none. A `stop` that becomes true ends it with an Error, as every mistake does; then
/// no output file appears.
void Play(const Options& options, std::ostream& report, std::ostream* progress, const std::atomic<bool>& stop);

/// Opens the plug-in's editor as the options say, while it plays silence, until the user closes it or `stop` becomes true. When only
/// its picture is wanted, it closes at once.
void ShowEditor(const Options& options, const std::atomic<bool>& stop);

/// Writes the input's channels, sample rate and length in frames, for scripts.
void ShowFile(const Options& options, std::ostream& report);

/// Writes the plug-in's names, channel layouts and controls.
void List(const Options& options, std::ostream& report);

}
