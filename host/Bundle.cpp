#include "host/Bundle.h"

#include <dlfcn.h>
#include <utility>

#include "host/Error.h"
#include "host/Instance.h"

namespace Host {

Bundle::Bundle(const std::filesystem::path& folder) {
    // A path that ends with a slash has no file name of its own.
    const std::filesystem::path bundle = folder.has_filename() ? folder : folder.parent_path();
    m_name = bundle.stem().string();
    const std::filesystem::path module = std::filesystem::absolute(bundle) / "Contents" / "MacOS" / m_name;
    std::error_code ignored;
    if (!std::filesystem::exists(bundle, ignored))
        throw Error("there is no plug-in " + folder.string());
    if (!std::filesystem::is_regular_file(module, ignored))
        throw Error(folder.string() + " is not a plug-in bundle: it has no Contents/MacOS/" + m_name);

    // Local scope keeps the module's symbols from those of other bundles.
    m_module = dlopen(module.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!m_module)
        throw Error(std::string("the plug-in can't be loaded: ") + dlerror());

    const auto* descriptor = static_cast<const SRTASRoutineDescriptor*>(FindSymbol("_PI_GetRoutineDescriptor"));
    const auto open = reinterpret_cast<RTASNewPlugIn>(FindSymbol("NewMachOPlugIn"));
    m_close = reinterpret_cast<RTASClosePlugIn>(FindSymbol("CloseMachOPlugIn"));
    int32_t status = kRTASFailure;
    if (descriptor && descriptor->layout == kRTASInterfaceLayout && open && m_close) {
        SRTASHostServices services = Instance::GetServices();
        services.context = this;
        services.hostCommand = [](void* context, const SRTASHostCommand* command) -> int32_t {
            static_cast<Bundle*>(context)->m_commands.push_back(*command);
            return kRTASSuccess;
        };
        services.mayWaitForUser = [](void* context) -> int32_t {
            const std::function<bool()>& mayWait = static_cast<Bundle*>(context)->m_mayWait;
            return !mayWait || mayWait();
        };
        m_dispatcher = descriptor->dispatcher;
        status = open(&services);
    }
    if (status != kRTASSuccess) {
        dlclose(m_module);
        throw Error(m_name + (m_dispatcher ? " refuses to start, status " + std::to_string(status)
                                           : " speaks another version of the plug-in interface"));
    }

    Call(kRTASGetGroup, nullptr, &m_group);
    for (int32_t i = 0; i < m_group.typeCount; ++i) {
        SRTASTypeInfo type{};
        type.index = i;
        Call(kRTASGetType, nullptr, &type);
        m_types.push_back(type);
    }
}

Bundle::~Bundle() {
    m_close();
    dlclose(m_module);
}

std::vector<SRTASHostCommand> Bundle::TakeHostCommands() {
    return std::exchange(m_commands, {});
}

void* Bundle::FindSymbol(const char* name) const {
    return dlsym(m_module, name);
}

}
