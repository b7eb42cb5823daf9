#include "plugin/AudioPluginInternals.h"

#include "plugin/AudioPluginConfig.h"

namespace Nexel::Audio::Plugin {

CAudioPluginInternals::CAudioPluginInternals(const CAudioPluginDescription& description)
    : CAudioPluginInternalsBase(description, GetAudioPluginConfig(description.packageInfo)) {}

}
