#include "core/CodeModule.h"

#include <dlfcn.h>
#include <link.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>

#include "core/FilePath.h"
#include "core/StringFunctions.h"

namespace Nexel::System {

using Core::CCharString;

namespace {

const char ThisModule = 0;

/// The loader knows the main program only by the name it was called with.
CCharString GetMainExecutablePath() {
    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    CCharString result;
    if (length > 0)
        result.Append(path, static_cast<int>(length));
    return result;
}

CCharString MakeFullPath(const char* path) {
    char buffer[PATH_MAX];
    const char* full = *path == '/' ? nullptr : realpath(path, buffer);
    return full ? full : path;
}

}

CCodeModule::CCodeModule(const void* address) : m_baseAddress(address) {
    Dl_info info;
    link_map* module = nullptr;
    if (address && dladdr1(address, &info, reinterpret_cast<void**>(&module), RTLD_DL_LINKMAP)) {
        m_baseAddress = info.dli_fbase;
        if (module && *module->l_name)
            m_path = MakeFullPath(module->l_name);
    }
    if (m_path.IsEmpty())
        m_path = GetMainExecutablePath();
}

CCodeModule CCodeModule::GetModuleOf(const void* address) {
    Dl_info info;
    return CCodeModule(dladdr(address ? address : &ThisModule, &info) ? info.dli_fbase : nullptr);
}

CCodeModule CCodeModule::GetMainExecutable() {
    return CCodeModule(nullptr);
}

const char* CCodeModule::GetFileName() const {
    return GetPath() + Core::StrReverseFindChar(GetPath(), '/') + 1;
}

CModuleLoader::Bundle CModuleLoader::LoadBundle(const char* path) {
    if (!path || !*path)
        return nullptr;
    CFilePath library(path);
    // Without a slash the loader would search its own folders.
    library.MakeAbsolute(".");
    if (!CFilePath::IsFolder(path))
        return LoadLibrary(library.GetPath());

    library.RemoveTrailingSlashes();
    const CCharString name(library.GetFileNameWithoutExtension(), true);
    for (const char* folder : {"Contents/MacOS", "Contents/x86_64-linux", ""}) {
        for (const char* extension : {"", ".so"}) {
            CFilePath candidate(library);
            candidate.Append(folder);
            candidate.Append(name.GetString());
            CCharString file(candidate.Detach(), true);
            file.Append(extension);
            if (CFilePath::Exists(file.GetString()) && !CFilePath::IsFolder(file.GetString()))
                return LoadLibrary(file.GetString());
        }
    }
    return nullptr;
}

void* CModuleLoader::GetBundleFunction(Bundle bundle, const char* name) {
    return GetLibraryFunction(bundle, name);
}

void CModuleLoader::ReleaseBundle(Bundle bundle) {
    UnloadLibrary(bundle);
}

CModuleLoader::Library CModuleLoader::LoadLibrary(const char* path) {
    return path && *path ? dlopen(path, RTLD_LAZY | RTLD_LOCAL) : nullptr;
}

void* CModuleLoader::GetLibraryFunction(Library library, const char* name) {
    return library && name ? dlsym(library, name) : nullptr;
}

void CModuleLoader::UnloadLibrary(Library library) {
    if (library)
        dlclose(library);
}

void CModuleLoader::GetLastError(char** message) {
    const char* error = dlerror();
    *message = error ? CCharString(error).Duplicate() : nullptr;
}

}
