#pragma once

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

}
