#pragma once

#include <memory>
#include <ostream>
#include <string>

#include "datamodel/IParamInfo.h"
#include "hosting/AudioPluginPropertyValue.h"
#include "hosting/PluginFormat.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"

// Plug-ins that nobody here has written: those of the packages zam-plugins, dpf-plugins-vst and amsynth.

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

/// Null when it has none of that name.
inline DataModel::ICaptureParam* FindParam(Plugin::IAudioPlugin& plugin, const std::string& name) {
    auto& params = plugin.GetAudioProcessor().GetParameters();
    for (int i = 0; i < params.GetCount(); ++i)
        if (params.Get(i).GetInfo().GetName() == name)
            return &params.Get(i);
    return nullptr;
}

}
