#include "plugin/SharedAudioPluginInternals.h"

namespace Nexel::Audio::Plugin {

CSharedAudioPluginInternals::CSharedAudioPluginInternals(const char* pluginName, const CAudioPluginDescription& description)
    : CAudioPluginConfigHolder(pluginName, description.packageInfo),
      CAudioPluginInternalsBase(description, CAudioPluginConfigHolder::GetStaticSettings()) {}

CAudioPluginInternalsBase* CreateSharedAudioPluginInternals(const char* pluginName, const CAudioPluginDescription& description,
                                                            CAudioPluginInternalsBase* existing) {
    return existing ? existing : new CSharedAudioPluginInternals(pluginName, description);
}

}
