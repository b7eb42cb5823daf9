#pragma once

#include <pluginterfaces/base/ipluginbase.h>
#include <public.sdk/source/vst/hosting/hostclasses.h>

#include <memory>

#include "core/CodeModule.h"
#include "hosting/vst3/VST3RunLoop.h"

namespace Nexel::Audio::VST3Host {

/// What a module or a plug-in knows of the host. The SDK's part makes the messages between a plug-in's halves.
class CVST3HostApplication : public TVST3Object<Vst::HostApplication, CVST3RunLoop> {
public:
    Vst::IHostApplication* AsContext() { return this; }
    tresult getName(Vst::String128 name) override;
};

/// A module that is ready for use, shared by all of its plug-ins. It is left and unloaded after the last of them.
class CVST3Module {
public:
    /// Null when the file is no such module, or refuses.
    static std::shared_ptr<CVST3Module> Load(const char* path);

    ~CVST3Module();
    CVST3Module(const CVST3Module&) = delete;
    CVST3Module& operator=(const CVST3Module&) = delete;

    Steinberg::IPluginFactory& GetFactory() const { return *m_factory; }
    /// For good: something in it could not be ended, and may still run.
    void KeepLoaded() { m_staysLoaded = true; }
    /// For good, too, but it is left after its last plug-in.
    void KeepInMemory() { m_staysInMemory = true; }

private:
    explicit CVST3Module(System::CModuleLoader::Bundle bundle);

    template <class Function>
    Function* Find(const char* name) const {
        return reinterpret_cast<Function*>(System::CModuleLoader::GetBundleFunction(m_bundle, name));
    }
    bool Enter();
    bool Leave();

    System::CModuleLoader::Bundle m_bundle;
    bool (*m_entry)(void* bundle);
    bool (*m_exit)();
    /// How often the entry function has agreed.
    int m_entries = 0;
    std::atomic<bool> m_staysLoaded{false};
    std::atomic<bool> m_staysInMemory{false};
    /// For the factory.
    IPtr<CVST3HostApplication> m_host = Make<CVST3HostApplication>();
    IPtr<Steinberg::IPluginFactory> m_factory;
};

}
