#include <gtest/gtest.h>

#include "UserHome.h"
#include "core/CodeModule.h"
#include "core/FilePath.h"
#include "plugin/AudioPluginFilePaths.h"
#include "plugin/PackageInfo.h"
#include "plugin/PluginFolders.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using Tests::CUserHome;
using Tests::Take;
namespace fs = std::filesystem;

namespace {

const std::string kModule = Take(System::CFilePath(System::CCodeModule::GetModuleOf().GetPath()).GetFileNameWithoutExtension());

bool EndsWith(const std::string& text, const std::string& end) {
    return text.size() >= end.size() && text.compare(text.size() - end.size(), end.size(), end) == 0;
}

}

TEST(PluginFolders, PutTheDataFolderAmongABundlesResourcesOrBesideTheModule) {
    const std::pair<const char*, const char*> cases[] = {
        {"/t/X.dpm/Contents/MacOS/X", "/t/X.dpm/Contents/Resources/X data"},
        {"/a/b/X.so", "/a/b/X data"},
        {"/a/MacOS/X", "/a/MacOS/X data"},
        {"/t/Contents/macos/X", "/t/Contents/macos/X data"},
        {"/X", "/X data"},
    };
    for (const auto& [module, folder] : cases)
        EXPECT_EQ(Take(GetModuleDataPath(module)), folder);
    EXPECT_EQ(Take(GetPluginDataPath()), Take(GetModuleDataPath(System::CCodeModule::GetModuleOf().GetPath())));
}

TEST(PluginFolders, CreatesThemForTheMaker) {
    const CUserHome home;
    EXPECT_EQ(Take(GetUserPreferencesFolder("Maker", "Product")), home / "Library/Preferences/Maker/Product");
    EXPECT_EQ(Take(GetPluginUserDocumentsFolder(nullptr)), home / ("Documents/" + kModule));
    EXPECT_TRUE(fs::is_directory(home / "Library/Preferences/Maker/Product"));
    EXPECT_TRUE(fs::is_directory(home / ("Documents/" + kModule)));
}

TEST(FilePaths, ThoseOfAnInstalledPluginLieInItsDataAndInTheUsersFolders) {
    const CUserHome home;
    const CPackageInfo package("Tarvel Audio", "Family", "Stereo");
    const CAudioPluginDllFilePaths paths(&package);

    const std::string data = Take(GetPluginDataPath());
    const std::string user = home / "Documents/Tarvel Audio/Family/Stereo/";
    const std::string preferences = home / ("Library/Preferences/Tarvel Audio/" + kModule + "/");
    const std::pair<const char*, std::string> expected[] = {
        {paths.GetModelFilePath(), data + "/Model/model.model"},
        {paths.GetSharedModelFilePath(), data + "/Model/shared.model"},
        {paths.GetGlobalModelFilePath(), data + "/Model/global.model"},
        {paths.GetManualFilePath(), data + "/manual.pdf"},
        {paths.GetAboutFilePath(), data + "/About/about.xml"},
        {paths.GetDefaultSkinFilePath(), data + "/Skins/default.xml"},
        {paths.GetFactoryPresetsFolder(), data + "/Presets/"},
        {paths.GetFactorySkinsFolder(), data + "/Skins/"},
        {paths.GetLegalFolder(), data + "/Legal/"},
        {paths.GetGlobalSettingsFilePath(), preferences + "global.pref"},
        {paths.GetGlobalDataFolder(), preferences},
        {paths.GetUserDataFolder(), user},
        {paths.GetUserPresetsFolder(), user + "Presets/"},
        {paths.GetUserSkinsFolder(), user + "Skins/"},
    };
    for (const auto& [path, text] : expected)
        EXPECT_EQ(path, text);
    for (const char* folder : {paths.GetGlobalDataFolder(), paths.GetUserPresetsFolder(), paths.GetUserSkinsFolder()})
        EXPECT_TRUE(fs::is_directory(folder)) << folder;
}

TEST(FilePaths, NameTheUsersFoldersAfterTheModuleWithoutAPackage) {
    const CUserHome home;
    EXPECT_EQ(CAudioPluginDllFilePaths(nullptr).GetUserDataFolder(), home / ("Documents/Tarvel Audio/" + kModule + "/"));
}

TEST(FilePaths, APackageWithoutANameHasNoFolderInDocuments) {
    const CUserHome home;
    const CPackageInfo package("Maker", "", "Stereo");
    const CAudioPluginDllFilePaths paths(&package);
    EXPECT_STREQ(paths.GetUserDataFolder(), "");
    EXPECT_STREQ(paths.GetUserPresetsFolder(), "");
    EXPECT_FALSE(fs::exists(home / "Documents"));
}

TEST(FilePaths, NothingIsCreatedAnywhereForAUserWithoutAHome) {
    const CUserHome home;
    const fs::path previous = fs::current_path();
    fs::current_path(home.path);
    System::SetHomeFolder("");

    const CPackageInfo package("Maker", "Family", "Stereo");
    CAudioPluginDummyFilePaths shared;
    shared.Initialize("Toy", &package);
    const CAudioPluginDllFilePaths installed(&package);
    for (const IAudioPluginDataPath* paths :
         {static_cast<const IAudioPluginDataPath*>(&shared), static_cast<const IAudioPluginDataPath*>(&installed)}) {
        EXPECT_STREQ(paths->GetGlobalSettingsFilePath(), "");
        EXPECT_STREQ(paths->GetGlobalDataFolder(), "");
        EXPECT_STREQ(paths->GetUserPresetsFolder(), "");
    }
    EXPECT_TRUE(fs::is_empty(home.path));
    fs::current_path(previous);
}

TEST(FilePaths, ThoseOfAPluginWithinAProgramAreSharedByAllItsPlugins) {
    const CUserHome home;
    const CPackageInfo package("Maker", "Family", "Stereo");
    CAudioPluginDummyFilePaths paths, plain;
    EXPECT_STREQ(paths.GetFactorySkinsFolder(), "");
    paths.Initialize("Toy", &package);
    plain.Initialize("Toy", nullptr);

    // None of the program's files is there, so the package's name is tried where there is one.
    EXPECT_TRUE(EndsWith(paths.GetModelFilePath(), "/Plugins/Models/Family/model.model")) << paths.GetModelFilePath();
    EXPECT_TRUE(EndsWith(plain.GetModelFilePath(), "/Plugins/Models/Toy/model.model")) << plain.GetModelFilePath();
    EXPECT_TRUE(EndsWith(paths.GetManualFilePath(), "/Plugins/Doc/Toy/manual.pdf"));
    EXPECT_TRUE(EndsWith(plain.GetDefaultSkinFilePath(), "/Plugins/Skins/Toy/default.xml"));
    EXPECT_TRUE(EndsWith(plain.GetFactoryPresetsFolder(), "/Plugins/Presets/Toy/"));

    EXPECT_EQ(paths.GetGlobalSettingsFilePath(), home / ("Library/Preferences/Maker/" + kModule + "/ToyStereo-globalSettings.xml"));
    EXPECT_EQ(paths.GetGlobalDataFolder(), home / ("Library/Preferences/Maker/" + kModule + "/ToyStereo-global-data/"));
    EXPECT_EQ(paths.GetUserSkinsFolder(), home / ("Documents/Maker/" + kModule + "/Family/Stereo/Skins/"));
    EXPECT_TRUE(fs::is_directory(paths.GetUserSkinsFolder()));
    EXPECT_EQ(plain.GetUserDataFolder(), home / ("Documents/Tarvel Audio/" + kModule + "/Toy/"));
}
