#include "hosting/vst3/VST3Module.h"

#include <map>
#include <mutex>
#include <utility>

#include "hosting/vst3/VST3HostObjects.h"

namespace Nexel::Audio::VST3Host {

using System::CModuleLoader;

namespace {

/// Guards the list, and is held while a module is entered or left.
std::recursive_mutex modulesLock;
std::map<CModuleLoader::Bundle, std::weak_ptr<CVST3Module>> modules;

}

tresult CVST3HostApplication::getName(Vst::String128 name) {
    ToUTF16("Tarvel's VST3 Host", name);
    return kResultOk;
}

std::shared_ptr<CVST3Module> CVST3Module::Load(const char* path) {
    const std::lock_guard lock(modulesLock);
    const CModuleLoader::Bundle bundle = CModuleLoader::LoadBundle(path);
    if (!bundle)
        return nullptr;
    std::erase_if(modules, [](const auto& known) { return known.second.expired(); });
    std::shared_ptr<CVST3Module> module = modules[bundle].lock();
    if (module) {
        CModuleLoader::ReleaseBundle(bundle);
    } else {
        module.reset(new CVST3Module(bundle));
        module->m_host->Open(module);
        modules[bundle] = module;
    }
    return module->Enter() ? module : nullptr;
}

CVST3Module::CVST3Module(CModuleLoader::Bundle bundle) : m_bundle(bundle) {
    const bool hasBundlePair = Find<void()>("bundleEntry");
    m_entry = Find<bool(void*)>(hasBundlePair ? "bundleEntry" : "ModuleEntry");
    m_exit = Find<bool()>(hasBundlePair ? "bundleExit" : "ModuleExit");
}

CVST3Module::~CVST3Module() {
    const std::lock_guard lock(modulesLock);
    m_factory = nullptr;
    m_host->Close();
    if (m_staysLoaded)
        return;
    // Another thread may have entered it again since the last plug-in went. It leaves for both.
    if (const std::shared_ptr<CVST3Module> next = modules[m_bundle].lock())
        next->m_entries += std::exchange(m_entries, 0);
    if (Leave() && !m_staysInMemory)
        CModuleLoader::ReleaseBundle(m_bundle);
}

// Some modules don't count, and take everything down at the first exit. So all exits wait for the last plug-in; and since another host
// in this process may have left meanwhile, every use enters again.
bool CVST3Module::Enter() {
    const auto getFactory = Find<Steinberg::IPluginFactory*()>("GetPluginFactory");
    if (!getFactory)
        return false;
    if (m_entry) {
        if (!m_entry(m_bundle)) {
            // Nobody knows how far it got.
            KeepLoaded();
            return false;
        }
        ++m_entries;
    }
    if (!m_factory) {
        m_factory = Steinberg::owned(getFactory());
        if (const auto factory3 = Query<Steinberg::IPluginFactory3>(m_factory))
            factory3->setHostContext(m_host->AsContext());
    }
    return m_factory;
}

bool CVST3Module::Leave() {
    bool left = true;
    for (; m_entries > 0; --m_entries)
        left = m_exit && m_exit() && left;
    return left;
}

}
