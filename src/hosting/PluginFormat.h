#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/CharString.h"
#include "hosting/Forward.h"

namespace Nexel::Audio::PluginHost {

/// Of the plug-ins that this process can load, as messages say it.
constexpr const char* kArchitecture = sizeof(void*) == 8 ? "64-bit" : "32-bit";

/// One of the plug-ins in a file.
struct SPluginChoice {
    Core::CCharString name;
    /// Loads it into a value of its format; false when that fails.
    std::function<bool(CAudioPluginPropertyValue&)> load;
};

/// What the loader says and does to have a plug-in of one format loaded.
struct SPluginFormat {
    const char* commandName;
    const char* kindName;
    const char* extension;
    const char* defaultFolder;
    const char* selectionTitle;
    /// Ends the message that a file can't be loaded.
    const char* failureEnding;

    std::unique_ptr<CAudioPluginPropertyValue> (*createValue)();
    /// Never empty: a file that doesn't say what is in it gives one that will probably fail.
    std::vector<SPluginChoice> (*listPlugins)(const char* path);

    /// A second one, for modules that are a plain library and no bundle; may be null.
    const char* libraryExtension = nullptr;
};

/// In the order of the loader's menu.
std::vector<const SPluginFormat*> GetPluginFormats();

}

namespace Nexel::Audio::VSTHost {

const PluginHost::SPluginFormat& GetPluginFormat();

}

namespace Nexel::Audio::VST3Host {

const PluginHost::SPluginFormat& GetPluginFormat();

}

namespace Nexel::Audio::AUHost {

const PluginHost::SPluginFormat& GetPluginFormat();

}
