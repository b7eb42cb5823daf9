#pragma once

#include <dlfcn.h>

#include "host/Instance.h"

/// An instance that is ready to play.
struct Insert : Host::Instance {
    Insert(const Host::Bundle& bundle, Setup setup = {}) : Instance(bundle, setup) {
        SetSampleRate(44100);
        Reinitialize();
        EchoValues();
    }

    void Set(const char* control, const char* value) {
        const Control& found = FindControl(control);
        ChangeControl(found.number, ParseValue(found, value));
    }
};

inline bool IsLoaded(const std::filesystem::path& bundle) {
    void* module = dlopen((bundle / "Contents/MacOS" / bundle.stem()).c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (module)
        dlclose(module);
    return module;
}
