#pragma once

#include "platform/rtas/ProcessGroup.h"

namespace Nexel::Audio::Plugin {

/// Supplied by every plug-in: makes the bundle's process group, which the library then owns.
CProcessGroup* CreateRTASProcessGroup();

}
