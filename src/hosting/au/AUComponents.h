#pragma once

#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/CodeModule.h"
#include "platform/audiounit/AudioUnit.h"

namespace Nexel::Audio::AUHost {

/// What an Audio Unit is known by, on every machine.
using AUPluginID = AudioUnits::ComponentDescription;

struct AUPluginComponent {
    AUPluginID id{};
    Core::CCharString name;
};

constexpr const char* GetAUPluginExtension() {
    return "component";
}
constexpr const char* GetDefaultAUPluginsFolder() {
    return "/Library/Audio/Plug-ins/Components";
}
/// Units are only found in this folder. Null brings the default one back.
void SetAUPluginsFolder(const char* folder);

/// Whether it is of a type that can be hosted.
bool IsHostable(const AUPluginID& id);

/// The hostable units in a bundle, in its order. Empty for one that isn't installed.
std::vector<AUPluginComponent> GetPluginComponents(const char* path);

/// An open unit with its module.
class CAUInstance {
public:
    /// Null when no installed unit fits. A code of 0 fits any.
    static std::unique_ptr<CAUInstance> Open(const AUPluginID& id);
    ~CAUInstance();
    CAUInstance(const CAUInstance&) = delete;
    CAUInstance& operator=(const CAUInstance&) = delete;

    AudioUnits::IAudioUnit& GetUnit() const { return *m_unit; }
    const AUPluginID& GetID() const { return m_id; }
    const Core::CCharString& GetManufacturer() const { return m_manufacturer; }
    const Core::CCharString& GetName() const { return m_name; }
    /// The module, for good.
    void KeepLoaded() { m_bundle = nullptr; }

private:
    CAUInstance() = default;

    std::unique_ptr<AudioUnits::IAudioUnit> m_unit;
    System::CModuleLoader::Bundle m_bundle = nullptr;
    AUPluginID m_id{};
    Core::CCharString m_manufacturer;
    Core::CCharString m_name;
};

}
