#pragma once

#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginInternalsBase.h"

namespace Nexel::Audio::Plugin {

/// An instance of a plug-in that is one of several in a program. It shares its configuration with the other instances of
/// the same name and variant.
class CSharedAudioPluginInternals : private CAudioPluginConfigHolder, public CAudioPluginInternalsBase {
public:
    CSharedAudioPluginInternals(const char* pluginName, const CAudioPluginDescription& description);

    using CAudioPluginInternalsBase::GetStaticSettings;
};

/// The given instance, or a new one, for the caller to delete.
CAudioPluginInternalsBase* CreateSharedAudioPluginInternals(const char* pluginName, const CAudioPluginDescription& description,
                                                            CAudioPluginInternalsBase* existing);

}
