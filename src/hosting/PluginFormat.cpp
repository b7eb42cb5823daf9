#include "hosting/PluginFormat.h"

namespace Nexel::Audio::PluginHost {

std::vector<const CPluginFormat*> GetPluginFormats() { return {&VSTHost::GetPluginFormat(), &VST3Host::GetPluginFormat(), &AUHost::GetPluginFormat()}; }

}
