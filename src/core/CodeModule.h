#pragma once

#include "core/CharString.h"

namespace Nexel::System {

/// The file and load address of a piece of loaded code: this plug-in, the host's program.
class CCodeModule {
public:
    /// The module that holds the address; the process's main program when none does.
    explicit CCodeModule(const void* address);

    /// Null: the module that holds this framework, which is the plug-in's own.
    static CCodeModule GetModuleOf(const void* address = nullptr);
    static CCodeModule GetMainExecutable();

    /// Never null.
    const char* GetPath() const { return m_path.GetString(); }
    const char* GetFileName() const;
    const void* GetBaseAddress() const { return m_baseAddress; }

private:
    const void* m_baseAddress;
    Core::CCharString m_path;
};

/// Loads code while the program runs: bundles, which are folders with a library inside, and plain libraries.
class CModuleLoader {
public:
    using Bundle = void*;
    using Library = void*;

    CModuleLoader() = delete;

    /// A path to a bundle or to the library itself. Loading the same one again gives the same module.
    /// Null on failure; every success is released once.
    static Bundle LoadBundle(const char* path);
    static void* GetBundleFunction(Bundle bundle, const char* name);
    static void ReleaseBundle(Bundle bundle);

    static Library LoadLibrary(const char* path);
    static void* GetLibraryFunction(Library library, const char* name);
    static void UnloadLibrary(Library library);
    /// Gives away a copy of the loader's last message on this thread, null when there is none.
    static void GetLastError(char** message);
};

}
