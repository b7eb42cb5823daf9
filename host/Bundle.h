#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "platform/rtas/HostInterface.h"

namespace Host {

/// A loaded plug-in bundle. It is unloaded with this object, which must therefore outlive everything made from it.
/// Any number of bundles can be loaded side by side, but each of them only once. Main thread only.
class Bundle {
public:
    /// `folder` is the bundle itself, as NAME.dpm. Throws Error.
    explicit Bundle(const std::filesystem::path& folder);
    ~Bundle();

    Bundle(const Bundle&) = delete;
    Bundle& operator=(const Bundle&) = delete;

    const std::string& GetName() const { return m_name; }
    const SRTASGroupInfo& GetGroup() const { return m_group; }
    const std::vector<SRTASTypeInfo>& GetTypes() const { return m_types; }

    /// One of ERTASSelector; kRTASRender may come from any thread.
    int32_t Call(int32_t selector, void* process, void* record) const { return m_dispatcher(selector, process, record); }

    /// Lets the bundle do what it keeps for the main thread.
    void RunMainLoop() const { Call(kRTASRunMainLoop, nullptr, nullptr); }

    /// Is asked while the bundle keeps the main thread in a menu or a dialog, which it cancels when the answer is false.
    void SetMayWaitForUser(std::function<bool()> mayWait) { m_mayWait = std::move(mayWait); }

    /// Requests of the plug-in to its host, since the last call.
    std::vector<SRTASHostCommand> TakeHostCommands();

private:
    void* FindSymbol(const char* name) const;

    std::string m_name;
    void* m_module = nullptr;
    RTASClosePlugIn m_close = nullptr;
    int32_t (*m_dispatcher)(int32_t, void*, void*) = nullptr;
    SRTASGroupInfo m_group{};
    std::vector<SRTASTypeInfo> m_types;
    std::vector<SRTASHostCommand> m_commands;
    std::function<bool()> m_mayWait;
};

}
