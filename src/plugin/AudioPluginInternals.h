#pragma once

#include "plugin/AudioPluginInternalsBase.h"

namespace Nexel::Audio::Plugin {

/// An instance of the plug-in that this bundle holds. All of them share one configuration, which the first one makes.
class CAudioPluginInternals : public CAudioPluginInternalsBase {
public:
    explicit CAudioPluginInternals(const CAudioPluginDescription& description);
};

}
