#include <climits>
#include <cstdlib>
#include <dlfcn.h>
#include <string>

#include "platform/rtas/Bundle.h"
#include "platform/rtas/PlugInEntry.h"

// What a bundle exports, besides CDSPDoHostCommand. This file is linked into bundles only, because it needs the plug-in's
// own function.

#define RTAS_EXPORT extern "C" __attribute__((visibility("default")))

RTAS_EXPORT int32_t NewMachOPlugIn(const SRTASHostServices* services) {
    return OpenBundle(services, Nexel::Audio::Plugin::CreateRTASProcessGroup);
}

RTAS_EXPORT int32_t CloseMachOPlugIn() {
    return CloseBundle();
}

RTAS_EXPORT int32_t Dispatcher(int32_t selector, void* process, void* record) {
    return CallBundle(selector, process, record);
}

extern "C" {
__attribute__((visibility("default"))) extern const SRTASRoutineDescriptor _PI_GetRoutineDescriptor;
const SRTASRoutineDescriptor _PI_GetRoutineDescriptor = {kRTASInterfaceLayout, Dispatcher};
}

/// The bundle's folder, above Contents; the folder of the module when it lies outside a bundle.
RTAS_EXPORT const char* CProcessGroupGetBundleRef() {
    static const std::string folder = [] {
        Dl_info module{};
        char path[PATH_MAX];
        if (!dladdr(&_PI_GetRoutineDescriptor, &module) || !realpath(module.dli_fname, path))
            return std::string();
        std::string found(path);
        found.resize(found.rfind('/'));
        if (const size_t contents = found.rfind("/Contents/MacOS"); contents != found.npos && contents + 15 == found.size())
            found.resize(contents);
        return found;
    }();
    return folder.c_str();
}

// Resource files are found by their paths here: the number only keeps the pairs of calls of a host together.

RTAS_EXPORT int32_t CProcessGroupUseResourceFile() {
    return 0;
}

RTAS_EXPORT int32_t CProcessGroupRestoreResourceFile(int32_t) {
    return kRTASSuccess;
}

// Long words went to separate signal processors, which no host has any more.

RTAS_EXPORT int32_t CDSPGetLoLong(void*, int32_t, int32_t*) {
    return kRTASHostTooOld;
}

RTAS_EXPORT int32_t CDSPSendLoLong(void*, int32_t, int32_t) {
    return kRTASHostTooOld;
}
