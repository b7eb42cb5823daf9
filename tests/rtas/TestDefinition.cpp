#include "plugin/PluginDefinition.h"

// What a product tells about itself, as far as the adapter's tests need it.

namespace Nexel::Audio::Plugin {

std::uint32_t GetPluginCode() { return 0x746b7672; }

}
