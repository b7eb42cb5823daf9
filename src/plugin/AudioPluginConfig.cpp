#include "plugin/AudioPluginConfig.h"

#include "core/EventProvider.h"
#include "core/NeverDestroyed.h"
#include "core/TextMap.h"
#include "plugin/IPackageInfo.h"

namespace Nexel::Audio::Plugin {

namespace {

using CConfig = TAudioPluginConfig<CAudioPluginDummyFilePaths>;

struct SEntry {
    CConfig config;
    int holders = 0;
};

Core::TTextMap<SEntry*>& GetRegistry() {
    // Never destroyed: holders in static objects may go later than any static of this file.
    static Core::TNeverDestroyed<Core::TTextMap<SEntry*>> registry;
    return registry.Get();
}

}

TAudioPluginConfig<CAudioPluginDllFilePaths>& GetAudioPluginConfig(const IPackageInfo* package) {
    static TAudioPluginConfig<CAudioPluginDllFilePaths> config(package);
    return config;
}

CAudioPluginConfigHolder::CAudioPluginConfigHolder(const char* pluginName, const IPackageInfo* package) : m_key(pluginName) {
    if (package)
        m_key.Append(package->GetVariantName());

    SEntry*& entry = GetRegistry()[m_key];
    if (!entry) {
        entry = new SEntry;
        entry->config.GetFilePaths().Initialize(pluginName, package);
    }
    ++entry->holders;
    m_config = &entry->config;
}

CAudioPluginConfigHolder::~CAudioPluginConfigHolder() {
    const auto found = GetRegistry().find(m_key);
    SEntry* entry = found->second;
    if (--entry->holders > 0)
        return;
    GetRegistry().erase(found);
    delete entry;
}

}
