#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::Plugin {

/// Copies setting by setting, as far as the shorter list goes, through the target's setters, so that listeners hear of it.
void CopyMIDICCSettings(const Containers::IConstVector<IMIDICCSetting>& source, Containers::IVector<IMIDICCSetting>& target);

}
