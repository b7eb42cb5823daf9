#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <utility>

#include "core/CodeModule.h"

namespace Nexel::Audio {

/// One of the plug-ins in tests/hosting/plugins, kept loaded, and what hosts have asked of it since.
class CTestModule {
public:
    explicit CTestModule(const char* fileName)
        : m_path(std::string(TEST_PLUGINS "/") + fileName), m_bundle(System::CModuleLoader::LoadBundle(GetPath())) {
        TakeCalls();
    }
    ~CTestModule() { System::CModuleLoader::ReleaseBundle(m_bundle); }
    CTestModule(const CTestModule&) = delete;
    CTestModule& operator=(const CTestModule&) = delete;

    const char* GetPath() const { return m_path.c_str(); }
    std::string TakeCalls() {
        void* function = System::CModuleLoader::GetBundleFunction(m_bundle, "GetCalls");
        return function ? std::exchange(*reinterpret_cast<std::string* (*)()>(function)(), "") : "no module";
    }

    /// One of the module's functions for tests.
    template <class Result = int>
    Result Call(const char* name) {
        return reinterpret_cast<Result (*)()>(System::CModuleLoader::GetBundleFunction(m_bundle, name))();
    }

private:
    std::string m_path;
    System::CModuleLoader::Bundle m_bundle;
};

/// The module of Tools.vst without its bundle.
constexpr const char* kToolsLibrary = "Tools.vst/Contents/MacOS/Tools";

/// A folder for copies of these plug-ins, which goes with them.
class CModuleFolder {
public:
    CModuleFolder() { std::filesystem::create_directories(m_path); }
    ~CModuleFolder() { std::filesystem::remove_all(m_path); }
    CModuleFolder(const CModuleFolder&) = delete;
    CModuleFolder& operator=(const CModuleFolder&) = delete;

    const char* GetPath() const { return m_path.c_str(); }
    /// Answers the copy's path.
    std::string Add(const std::string& name, const char* source) const {
        std::filesystem::copy(std::string(TEST_PLUGINS "/") + source, m_path / name, std::filesystem::copy_options::recursive);
        return m_path / name;
    }

private:
    std::filesystem::path m_path = TEST_PLUGINS "/modules-" + std::to_string(getpid());
};

inline bool IsInMemory(const std::string& path) {
    std::ifstream maps("/proc/self/maps");
    return std::string(std::istreambuf_iterator<char>(maps), {}).find(std::filesystem::weakly_canonical(path)) != std::string::npos;
}

}
