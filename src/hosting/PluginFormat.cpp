#include "hosting/PluginFormat.h"

namespace Nexel::Audio::PluginHost {

std::vector<const SPluginFormat*> GetPluginFormats() {
    return {&VSTHost::GetPluginFormat(), &VST3Host::GetPluginFormat(), &AUHost::GetPluginFormat()};
}

}
