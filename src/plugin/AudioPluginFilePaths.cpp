#include "plugin/AudioPluginFilePaths.h"

#include <initializer_list>

#include "core/FilePath.h"
#include "plugin/IPackageInfo.h"
#include "plugin/PluginFolders.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;
using System::CFilePath;

namespace {

CCharString Join(const CCharString& folder, std::initializer_list<const char*> elements) {
    CFilePath path(folder.GetString());
    for (const char* element : elements)
        path.Append(element);
    return CCharString(path.Detach(), true);
}

CCharString AsFolder(const CCharString& path) {
    CFilePath folder(path.GetString());
    folder.Normalize();
    folder.AddTrailingSlash();
    return CCharString(folder.Detach(), true);
}

CCharString GetMaker(const IPackageInfo* package) {
    return package ? package->GetManufacturer() : "Tarvel Audio";
}

}

void CAudioPluginFilePathsBase::SetUserDataFolder(const char* folder) {
    const auto create = [](CCharString& member, const CCharString& path) {
        member = AsFolder(path);
        CFilePath::CreateFolder(member.GetString());
    };
    create(m_userDataFolder, folder);
    create(m_userSkinsFolder, Join(m_userDataFolder, {"Skins"}));
    create(m_userPresetsFolder, Join(m_userDataFolder, {"Presets"}));
}

CAudioPluginDllFilePaths::CAudioPluginDllFilePaths(const IPackageInfo* package) {
    const CCharString maker = GetMaker(package);
    const CCharString data(GetPluginDataPath(), true);
    m_modelFile = Join(data, {"Model", "model.model"});
    m_sharedModelFile = Join(data, {"Model", "shared.model"});
    m_globalModelFile = Join(data, {"Model", "global.model"});
    m_manualFile = Join(data, {"manual.pdf"});
    m_aboutFile = Join(data, {"About", "about.xml"});
    m_legalFolder = AsFolder(Join(data, {"Legal"}));
    m_factorySkinsFolder = AsFolder(Join(data, {"Skins"}));
    m_defaultSkinFile = Join(m_factorySkinsFolder, {"default.xml"});
    m_factoryPresetsFolder = AsFolder(Join(data, {"Presets"}));

    CCharString documents;
    if (!package)
        documents.Attach(GetPluginUserDocumentsFolder(maker.GetString()));
    else if (*package->GetPackageName())
        documents.Attach(GetUserDocumentsFolder(maker.GetString(), package->GetPackageName()));
    if (!documents.IsEmpty())
        SetUserDataFolder(Join(documents, {package ? package->GetVariantName() : ""}).GetString());

    const CCharString preferences(GetPluginUserPreferencesFolder(maker.GetString()), true);
    if (!preferences.IsEmpty()) {
        m_globalSettingsFile = Join(preferences, {"global.pref"});
        m_globalDataFolder = AsFolder(preferences);
    }
}

void CAudioPluginDummyFilePaths::Initialize(const char* pluginName, const IPackageInfo* package) {
    const CCharString maker = GetMaker(package);
    CFilePath program;
    program.Attach(GetHostApplicationDataPath());
    for (int i = 0; i < 10; ++i)
        program.SetToParent();
    const CCharString root = Join(program.GetPath(), {"Plugins"});

    // What lies under the plug-in's name, or else under the package's.
    const auto find = [&](const char* kind, std::initializer_list<const char*> rest) {
        const auto join = [&](const char* name) { return Join(Join(root, {kind, name}), rest); };
        CCharString path = join(pluginName);
        return package && !CFilePath::Exists(path.GetString()) ? join(package->GetPackageName()) : path;
    };
    m_modelFile = find("Models", {"model.model"});
    m_sharedModelFile = find("Models", {"shared.model"});
    m_globalModelFile = find("Models", {"global.model"});
    m_manualFile = Join(root, {"Doc", pluginName, "manual.pdf"});
    m_aboutFile = Join(root, {"Skins", "Generic", "About", "about.xml"});
    m_legalFolder = AsFolder(Join(root, {"Install", "CommonFiles", "ThirdPartyLicenses"}));
    const CCharString skins = find("Skins", {});
    const CCharString defaultSkins = Join(skins, {"Default"});
    m_factorySkinsFolder = AsFolder(CFilePath::Exists(defaultSkins.GetString()) ? defaultSkins : skins);
    m_defaultSkinFile = Join(m_factorySkinsFolder, {"default.xml"});
    m_factoryPresetsFolder = AsFolder(find("Presets", {}));

    const char* variant = package ? package->GetVariantName() : "";
    const CCharString preferences(GetHostUserPreferencesFolder(maker.GetString()), true);
    if (!preferences.IsEmpty()) {
        CCharString data(pluginName);
        data.Append(variant);
        CCharString settings = data;
        data.Append("-global-data");
        settings.Append("-globalSettings.xml");
        m_globalDataFolder = AsFolder(Join(preferences, {data.GetString()}));
        m_globalSettingsFile = Join(preferences, {settings.GetString()});
    }

    const CCharString documents(GetHostUserDocumentsFolder(maker.GetString()), true);
    if (!documents.IsEmpty()) {
        const char* name = package && *package->GetPackageName() ? package->GetPackageName() : pluginName;
        const CCharString family = Join(documents, {name});
        CFilePath::CreateFolder(family.GetString());
        SetUserDataFolder(Join(family, {variant}).GetString());
    }
}

}
