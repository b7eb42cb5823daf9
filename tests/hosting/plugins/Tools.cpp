// A shell with two small VST 2.x plug-ins that have one of everything between them: a gain that is saved by its parameters, has
// programs, a latency and MIDI, and an instrument's worth of the rest: a state in chunks, a bypass and an editor. A copy of the
// module that is named "Refusing.so", "WrongMagic.so" or "NeedsMainThread.so" does what its name says.

#include <dlfcn.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "platform/vst/VSTPlugin.h"

namespace {

constexpr std::int32_t kGainID = 5, kSynthID = 9;
/// Gains that the shell doesn't list: one that claims nonsense once it is open, and one that it gives in place of a plug-in that is
/// gone.
constexpr std::int32_t kMadID = 13, kReplacedID = 21;

/// What the host has asked for, one word each.
std::string calls;

void Note(const char* call, long value) {
    calls += std::string(call) + ":" + std::to_string(value) + " ";
}

struct Plugin {
    AEffect effect;
    audioMasterCallback host;
    float values[2] = {0.5f, 0.0f};
    int program = 0;
    bool bypassed = false;
    std::string chunk;
    std::string programName = "Soft";
    ERect rect{0, 0, 100, 200};
    bool isGain;
    int listed = 0;
};

constexpr const char* kPrograms[] = {"Soft", "Loud"};

bool IsNamed(const char* name) {
    Dl_info module;
    return dladdr(&calls, &module) && std::string(module.dli_fname).ends_with(name);
}

std::intptr_t CallHost(Plugin& plugin, std::int32_t opcode, std::int32_t index = 0, std::intptr_t value = 0, void* ptr = nullptr) {
    return plugin.host(&plugin.effect, opcode, index, value, ptr, 0.0f);
}

std::intptr_t Dispatch(AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr, float opt) {
    Plugin& plugin = *static_cast<Plugin*>(effect->object);
    char* text = static_cast<char*>(ptr);
    switch (opcode) {
    case effOpen:
        Note("open", CallHost(plugin, audioMasterGetSampleRate));
        if (effect->uniqueID == kMadID)
            effect->numParams = effect->numInputs = -1;
        return 0;
    case effClose:
        Note("close", 0);
        delete &plugin;
        return 0;
    case effSetSampleRate: Note("rate", static_cast<long>(opt)); return 0;
    case effSetBlockSize: Note("size", value); return 0;
    case effMainsChanged: Note("on", value); return 0;
    case effGetPlugCategory: return plugin.effect.uniqueID == 0 ? kPlugCategShell : kPlugCategEffect;
    case effShellGetNextPlugin:
        if (plugin.listed == 2)
            return 0;
        std::strcpy(text, plugin.listed == 0 ? "Gain" : "Synth");
        return plugin.listed++ == 0 ? kGainID : kSynthID;
    case effGetEffectName: std::strcpy(text, plugin.isGain ? "Test Gain" : ""); return 1;
    case effGetVendorString: std::strcpy(text, "Makers"); return 1;
    case effGetParamName: std::strcpy(text, index == 0 ? "Gain" : "Other"); return 0;
    case effGetParamLabel: std::strcpy(text, "x"); return 0;
    case effGetParamDisplay: std::snprintf(text, 32, "%.1f times", static_cast<double>(plugin.values[index] * 2.0f)); return 0;
    case effGetProgramNameIndexed: std::strcpy(text, kPrograms[index]); return 1;
    case effGetProgram: return plugin.program;
    case effGetProgramName: std::strcpy(text, plugin.programName.c_str()); return 0;
    case effSetProgramName: plugin.programName = text; return 0;
    case effSetProgram:
        Note("program", value);
        plugin.program = static_cast<int>(value);
        plugin.programName = kPrograms[value];
        plugin.values[0] = value == 0 ? 0.25f : 1.0f;
        plugin.values[1] = 0.0f;
        return 0;
    case effGetChunk:
        // As with some real ones, it doesn't say which program was edited.
        plugin.chunk = std::to_string(plugin.values[0]);
        *static_cast<void**>(ptr) = plugin.chunk.data();
        return static_cast<std::intptr_t>(plugin.chunk.size());
    case effSetChunk:
        Note("chunk", index);
        std::sscanf(std::string(text, static_cast<std::size_t>(value)).c_str(), "%f", &plugin.values[0]);
        return 0;
    // These two write more than they should.
    case effGetProductString: std::strcpy(text, std::string(600, 'x').c_str()); return 1;
    case effGetInputProperties: std::strncpy(text, index == 0 ? "Left" : "Right", 200); return 1;
    case effProcessEvents: {
        // Everything comes back.
        const auto* events = static_cast<VstEvents*>(ptr);
        Note("events", events->numEvents);
        return CallHost(plugin, audioMasterProcessEvents, 0, 0, ptr);
    }
    case effSetSpeakerArrangement: return reinterpret_cast<const VstSpeakerArrangement*>(value)->numChannels <= 2;
    case effCanDo: return !plugin.isGain && std::strcmp(text, "bypass") == 0;
    case effSetBypass: plugin.bypassed = value != 0; return 0;
    case effGetTailSize: return plugin.isGain ? 1 : 0;
    case effEditGetRect: *static_cast<ERect**>(ptr) = &plugin.rect; return 1;
    case effEditOpen: Note("edit", ptr != nullptr); return 1;
    case effEditClose: Note("editclose", 0); return 0;
    case effEditIdle:
        // The user turns the knob.
        plugin.values[0] = 0.75f;
        CallHost(plugin, audioMasterBeginEdit, 0);
        CallHost(plugin, audioMasterAutomate, 0);
        CallHost(plugin, audioMasterEndEdit, 0);
        CallHost(plugin, audioMasterSizeWindow, 300, 150);
        return 0;
    default: return 0;
    }
}

void Process(AEffect* effect, float** inputs, float** outputs, std::int32_t frameCount) {
    const Plugin& plugin = *static_cast<Plugin*>(effect->object);
    Note("process", frameCount);
    for (int channel = 0; channel < effect->numOutputs; ++channel)
        for (int i = 0; i < frameCount; ++i)
            outputs[channel][i] = inputs[channel][i] * (plugin.bypassed ? 1.0f : plugin.values[0] * 2.0f);
}

}

#define EXPORT extern "C" __attribute__((visibility("default")))

EXPORT AEffect* VSTPluginMain(audioMasterCallback host) {
    if (IsNamed("Refusing.so") || (IsNamed("NeedsMainThread.so") && gettid() != getpid()))
        return nullptr;
    if (IsNamed("WrongMagic.so")) {
        static AEffect other{.magic = 0x12345678, .dispatcher = Dispatch, .resvd1 = -1};
        host(&other, audioMasterAutomate, 0, 0, nullptr, 0.0f);
        return &other;
    }
    const auto id = static_cast<std::int32_t>(host(nullptr, audioMasterCurrentId, 0, 0, nullptr, 0.0f));
    if (id != 0 && id != kGainID && id != kSynthID && id != kMadID && id != kReplacedID)
        return nullptr;
    auto* plugin = new Plugin;
    plugin->host = host;
    plugin->isGain = id != kSynthID;
    AEffect& effect = plugin->effect;
    effect.uniqueID = id == kReplacedID ? kGainID : id;
    effect.dispatcher = Dispatch;
    effect.getParameter = [](AEffect* effect, std::int32_t index) { return static_cast<Plugin*>(effect->object)->values[index]; };
    effect.setParameter = [](AEffect* effect, std::int32_t index, float value) {
        static_cast<Plugin*>(effect->object)->values[index] = value;
    };
    effect.processReplacing = Process;
    effect.numParams = effect.numInputs = effect.numOutputs = 2;
    effect.numPrograms = 2;
    effect.flags = plugin->isGain ? 0 : effFlagsHasEditor | effFlagsProgramChunks | effFlagsIsSynth;
    effect.initialDelay = 3;
    effect.object = plugin;
    // Not all of them clear what is the host's before they call it.
    effect.resvd1 = -1;
    CallHost(*plugin, audioMasterVersion);
    return &effect;
}

/// For the tests.
EXPORT std::string* GetCalls() {
    return &calls;
}
