#pragma once

#include <dlfcn.h>
#include <link.h>

#include <memory>
#include <ostream>
#include <string>
#include <vector>

#include "core/CodeModule.h"
#include "datamodel/IParamInfo.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/PluginFormat.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"

// Plug-ins that nobody here has written: those of the packages zam-plugins and dpf-plugins-vst.

namespace Nexel::Audio {

/// How the packages' modules of one format are installed.
struct SRealFormat {
    const char* name;
    const PluginHost::SPluginFormat& (*get)();
    const char* folder;
    /// Follows the name of a module.
    const char* ending;
};

constexpr SRealFormat kRealVST{"VST", VSTHost::GetPluginFormat, "/usr/lib/vst/", "-vst.so"};
constexpr SRealFormat kRealVST3{"VST3", VST3Host::GetPluginFormat, "/usr/lib/vst3/", ".vst3"};

struct SRealModule {
    enum EKind { Effect, Synth };

    SRealFormat format;
    const char* name;
    EKind kind = Effect;
    /// Where it is not the format's.
    const char* ending = nullptr;

    std::string GetPath() const { return std::string(format.folder) + name + (ending ? ending : format.ending); }
    std::string GetTestName() const { return std::string(format.name) + "_" + name; }
};

inline void PrintTo(const SRealModule& module, std::ostream* stream) {
    *stream << module.GetPath();
}

/// The libraries that the module needs, and all that are loaded now, stay for good; the module itself doesn't. What a library keeps
/// for itself would be reported as leaked once it is unloaded, and under no name that could be passed over.
inline void KeepLibraries(const SRealModule& module) {
    const auto bundle = System::CModuleLoader::LoadBundle(module.GetPath().c_str());
    std::vector<std::string> paths;
    dl_iterate_phdr(
        [](dl_phdr_info* info, std::size_t, void* list) {
            static_cast<std::vector<std::string>*>(list)->push_back(info->dlpi_name);
            return 0;
        },
        &paths);
    for (const std::string& path : paths)
        if (!path.starts_with(module.format.folder) && !path.starts_with(TEST_PLUGINS))
            dlopen(path.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    System::CModuleLoader::ReleaseBundle(bundle);
}

/// Null when it has none of that name.
inline DataModel::ICaptureParam* FindParam(Plugin::IAudioPlugin& plugin, const std::string& name) {
    auto& params = plugin.GetAudioProcessor().GetParameters();
    for (int i = 0; i < params.GetCount(); ++i)
        if (params.Get(i).GetInfo().GetName() == name)
            return &params.Get(i);
    return nullptr;
}

}
