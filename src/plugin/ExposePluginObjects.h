#pragma once

#include "plugin/Forward.h"

namespace Nexel::AppEngine {
class ISkinModelExposure;
}

namespace Nexel::Audio::Plugin {

/// Shows an instance to a skin model, on whose thread this is called: its parameters and other values as "dsp.input0",
/// "dsp.output_curve1", "dsp.sample_rate" ..., its MIDI bindings as "midi.input0.cc" ... Only names that the filter holds
/// are registered; without one all are. What the connections lack is left out.
///
/// The model follows the instance on its own timers. "dsp.input0.paused" and its likes stop that for one object. Everything
/// must be gone from the model before the instance goes.
///
/// The commands, each of which may be null, run on the model's thread after a change of anything that can be written to:
/// `onChange` always, `onModification` except for triggers. The last two run before the model itself changes a binding of an input
/// or of an output: whoever only shows one edits nothing.
/// `pollSources`: parameters are read at every tick, not just after they have told of a change.
void ExposePluginObjects(const IPluginGUIConnections& connections, AppEngine::ISkinModel& model,
                         const AppEngine::ISkinModelExposure* filter, Core::ICommand* onChange, Core::ICommand* onModification,
                         Core::ICommand* onMIDIInputEdit, Core::ICommand* onMIDIOutputEdit, bool pollSources);

/// Sets the variables that skin and model files know the plug-in by: "PLUGIN_NAME", "PLUGIN_INPUT_PARAMS_COUNT" ...
void DefinePluginConstants(const IPluginGUIConnections& connections, Containers::INamedAttributes& variables);

}
