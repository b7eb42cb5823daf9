#include "hosting/au/AUComponents.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include <tinyxml2.h>

#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "hosting/PluginTurn.h"

namespace Nexel::Audio::AUHost {

using AudioUnits::Component;
using AudioUnits::ComponentList;
using Core::CCharString;
using System::CModuleLoader;

namespace {

constexpr std::uint32_t kHostableTypes[] = {AudioUnits::FourCharCode("aufx"), AudioUnits::FourCharCode("aumf"),
                                            AudioUnits::FourCharCode("augn"), AudioUnits::FourCharCode("aumi"),
                                            AudioUnits::FourCharCode("aumu"), AudioUnits::FourCharCode("aupn")};
/// More than any module has.
constexpr int kMaxComponents = 4096;

CCharString& GetFolder() {
    static CCharString folder(GetDefaultAUPluginsFolder());
    return folder;
}

/// A module that is loaded to look at its components.
class CComponentModule {
public:
    explicit CComponentModule(const char* path) : m_bundle(CModuleLoader::LoadBundle(path)) {
        const auto getComponents = reinterpret_cast<AudioUnits::GetComponentsFunction>(
            CModuleLoader::GetBundleFunction(m_bundle, AudioUnits::kGetComponents));
        const ComponentList* list = getComponents ? getComponents() : nullptr;
        if (list && list->layout == ComponentList::kLayout && list->components)
            m_list = list;
    }
    ~CComponentModule() { CModuleLoader::ReleaseBundle(m_bundle); }
    CComponentModule(const CComponentModule&) = delete;
    CComponentModule& operator=(const CComponentModule&) = delete;

    const Component* begin() const { return m_list ? m_list->components : nullptr; }
    const Component* end() const { return begin() + (m_list ? std::clamp(m_list->count, 0, kMaxComponents) : 0); }
    /// The caller releases it.
    CModuleLoader::Bundle Detach() { return std::exchange(m_bundle, nullptr); }

private:
    CModuleLoader::Bundle m_bundle;
    const ComponentList* m_list = nullptr;
};

/// The bundles in the folder, always in the same order.
std::vector<CCharString> FindBundles() {
    std::vector<CCharString> paths;
    System::CDirectoryWalker file(GetFolder().GetString());
    for (file.First(); !file.IsEnd(); file.Next()) {
        if (!std::string_view(file.GetValue()).ends_with(".component"))
            continue;
        System::CFilePath path(GetFolder().GetString());
        path.Append(file.GetValue());
        paths.emplace_back(path.GetPath());
    }
    std::sort(paths.begin(), paths.end());
    return paths;
}

/// What the bundle calls itself in its property list, or else its file's name.
CCharString GetBundleName(const char* path) {
    System::CFilePath list(path);
    list.Append("Contents/Info.plist");
    tinyxml2::XMLDocument document;
    document.LoadFile(list.GetPath());
    const tinyxml2::XMLElement* key =
        tinyxml2::XMLConstHandle(document).FirstChildElement("plist").FirstChildElement("dict").FirstChildElement("key").ToElement();
    for (; key; key = key->NextSiblingElement("key")) {
        const tinyxml2::XMLElement* value = key->NextSiblingElement();
        if (CCharString(key->GetText()) == "CFBundleName" && value && value->Name() == std::string_view("string") && value->GetText())
            return value->GetText();
    }
    return CCharString(System::CFilePath(path).GetFileNameWithoutExtension(), true);
}

/// Units are named after their maker first.
void SplitName(const char* text, CCharString& manufacturer, CCharString& name) {
    const CCharString whole(text);
    const int colon = whole.Find(':');
    if (colon < 1) {
        name = whole;
        return;
    }
    int end = colon, begin = colon + 1;
    while (end > 0 && *whole.GetAt(end - 1) == ' ')
        --end;
    while (*whole.GetAt(begin) == ' ')
        ++begin;
    manufacturer.SetLeft(whole, end);
    name = whole.GetAt(begin);
}

}

void SetAUPluginsFolder(const char* folder) {
    GetFolder() = folder ? folder : GetDefaultAUPluginsFolder();
}

bool IsHostable(const AUPluginID& id) {
    return std::find(std::begin(kHostableTypes), std::end(kHostableTypes), id.type) != std::end(kHostableTypes);
}

std::vector<AUPluginComponent> GetPluginComponents(const char* path) {
    std::vector<AUPluginComponent> components;
    // Documents name a unit by its codes alone: one from elsewhere would not be found again.
    if (!path || !System::CFilePath(path).MakeRelative(GetFolder().GetString()))
        return components;
    const PluginHost::CPluginTurn turn;
    const CComponentModule module(path);
    for (const Component& component : module) {
        if (!IsHostable(component.description))
            continue;
        CCharString manufacturer, name;
        SplitName(component.name, manufacturer, name);
        components.push_back({component.description, name.IsEmpty() ? GetBundleName(path) : name});
    }
    return components;
}

std::unique_ptr<CAUInstance> CAUInstance::Open(const AUPluginID& id) {
    if (id == AUPluginID{})
        return nullptr;
    const auto fits = [](std::uint32_t wanted, std::uint32_t code) { return wanted == 0 || wanted == code; };
    for (const CCharString& path : FindBundles()) {
        CComponentModule module(path.GetString());
        for (const Component& component : module) {
            const AUPluginID& found = component.description;
            if (!IsHostable(found) || !fits(id.type, found.type) || !fits(id.subType, found.subType) ||
                !fits(id.manufacturer, found.manufacturer) || !component.open)
                continue;
            std::unique_ptr<AudioUnits::IAudioUnit> unit(component.open());
            if (!unit)
                return nullptr;
            std::unique_ptr<CAUInstance> instance(new CAUInstance);
            instance->m_unit = std::move(unit);
            instance->m_id = found;
            SplitName(component.name, instance->m_manufacturer, instance->m_name);
            instance->m_bundle = module.Detach();
            return instance;
        }
    }
    return nullptr;
}

CAUInstance::~CAUInstance() {
    m_unit.reset();
    CModuleLoader::ReleaseBundle(m_bundle);
}

}
