#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::Plugin {

// Between a parameter's value and the position of whatever moves it from outside, a host's control or a MIDI controller:
// 0 to 1 cover the setting's part of the parameter's range, bent by its response curve.

/// The position is not clamped.
double ControlPositionToParamValue(const DataModel::Objects::IConstParamInfo& info, const IMIDICCSetting& setting, double position);

/// Values outside the setting's part of the range give its ends.
double ParamValueToControlPosition(const DataModel::Objects::IConstParamInfo& info, const IMIDICCSetting& setting, double value);

}
