// The editor's menus, which are made anew each time they open.

#include "core/FilePath.h"
#include "core/FunctionCommand.h"
#include "core/OpenWithApplication.h"
#include "datamodel/Action.h"
#include "editor/AudioPluginSkinGUI.h"
#include "gui/OS.h"
#include "gui/osx/Menu.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kWebsite = "https://www.tarvelaudio.com/?plugin";
constexpr const char* kSkinsWebPage = "https://www.tarvelaudio.com/Skins/?plugin";
constexpr int kLastMIDIChannel = 16;
/// MIDI has no more in a bank.
constexpr int kProgramsInBank = 128;

/// An item that runs a function. Answers its place in the menu.
int AddItem(GUI::IMenu& menu, const char* title, std::function<void()> run) {
    auto* const action = new DataModel::Objects::CAction(new Core::CFunctionCommand(std::move(run)), true);
    action->GetWritableInfo().SetName(title);
    return menu.AddItem(action, true);
}

int AddDisabledText(GUI::IMenu& menu, const char* title) {
    const int index = menu.AddItem(title);
    menu.SetItemEnabled(index, false);
    return index;
}

using CSkinFolder = CAudioPluginSkinGUI::CSkinFolder;
using ISkinFolder = Containers::IFolder<SkinFile>;

int AddSkinFolderItems(GUI::IMenu& menu, const ISkinFolder& folder, const std::function<void(const CCharString&)>& select) {
    int count = 0;
    for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i) {
        const ISkinFolder& inner = folder.GetSubFolders().Get(i);
        auto* const subMenu = new GUI::CMenu(inner.GetName());
        count += AddSkinFolderItems(*subMenu, inner, select);
        menu.AddSubMenu(subMenu, true);
    }
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        const SkinFile& skin = folder.GetItems().Get(i);
        AddItem(menu, skin.name.GetString(), [select, path = skin.path] { select(path); });
        ++count;
    }
    return count;
}

/// Fills menus with a tree of presets. With numbers, each has those by which a MIDI program change selects it.
class CPresetsMenu {
public:
    using IPresetsFolder = IPresetsManager::IPresetsFolder;

    CPresetsMenu(IPresetsManager::IPresets& presets, bool numbered, std::function<void(IPreset&)> select)
        : m_presets(presets), m_numbered(numbered), m_select(std::move(select)) {}

    /// As a menu of its own. Answers how many presets it has itself.
    int AddFolder(GUI::IMenu& menu, const IPresetsFolder& folder, int bank, int firstProgram) const {
        CCharString title(folder.GetName());
        if (m_numbered)
            title.Format("%.3d - %s", bank, folder.GetName());
        auto* const subMenu = new GUI::CMenu(title.GetString());
        int count = 0;
        if (folder.GetSubFolders().GetCount() == 0 && folder.GetItems().GetCount() == 0)
            AddDisabledText(*subMenu, "(None)");
        else
            count = AddContent(*subMenu, folder, bank, firstProgram);
        menu.AddSubMenu(subMenu, true);
        return count;
    }

    /// Each folder in it is a bank, and so are its own presets, after those.
    void AddBanks(GUI::IMenu& menu, const IPresetsFolder& folder, int firstBank) const {
        int bank = firstBank;
        for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i)
            AddFolder(menu, folder.GetSubFolders().Get(i), bank++, 0);
        AddPresets(menu, folder, bank, 0);
    }

private:
    int AddContent(GUI::IMenu& menu, const IPresetsFolder& folder, int bank, int program) const {
        for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i)
            program += AddFolder(menu, folder.GetSubFolders().Get(i), bank, program);
        return AddPresets(menu, folder, bank, program);
    }

    int AddPresets(GUI::IMenu& menu, const IPresetsFolder& folder, int bank, int program) const {
        int count = 0;
        for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
            const int index = folder.GetItems().Get(i);
            if (index >= m_presets.GetCount())
                continue;
            IPreset& preset = m_presets.Get(index);
            CCharString title(preset.GetName());
            if (m_numbered && program < kProgramsInBank)
                title.Format("%.3d/%.3d - %s", bank, program, preset.GetName());
            AddItem(menu, title.GetString(), [select = m_select, &preset] { select(preset); });
            ++count;
            ++program;
        }
        return count;
    }

    IPresetsManager::IPresets& m_presets;
    bool m_numbered;
    std::function<void(IPreset&)> m_select;
};

}

void CAudioPluginSkinGUI::OpenMenu() {
    GUI::CPopupMenu menu;
    if (m_connections.GetPresetsManager()) {
        auto* const presets = new GUI::CMenu("Presets");
        FillPresetsMenu(*presets);
        menu.AddSubMenu(presets, true);
        menu.AddSeparator();
    }

    auto* const skins = new GUI::CMenu("Preset Skin");
    FillSkinsMenu(*skins);
    menu.AddSubMenu(skins, true);
    menu.AddSeparator();

    if (m_undo)
        menu.AddItem(m_undo.get(), false);
    if (m_redo)
        menu.AddItem(m_redo.get(), false);
    menu.AddSeparator();

    AddItem(menu, "Preset Settings...", [this] { OpenPresetSettings(); });
    AddItem(menu, "Global Settings...", [this] { OpenGlobalSettings(); });
    menu.AddSeparator();

    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (dataPath && System::CFilePath::Exists(dataPath->GetManualFilePath()))
        menu.AddItem(&m_manual, false);
    menu.AddItem(&m_website, false);
    AddItem(menu, "Get More Skins", [this] { OpenSkinsWebPage(); });
    menu.AddSeparator();
    if (dataPath && System::CFilePath::Exists(dataPath->GetLegalFolder()))
        menu.AddItem(&m_legalInformation, false);
    menu.AddItem(&m_about, false);

    menu.Show(m_host, GUI::OS::GetCursorPosition());
}

void CAudioPluginSkinGUI::FillSkinsMenu(GUI::IMenu& menu) {
    const auto select = [this](const CCharString& path) { SelectSkinFile(path.GetString()); };
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath()) {
        CSkinFolder factorySkins, userSkins;
        ScanSkinFolder(factorySkins, dataPath->GetFactorySkinsFolder(), false);
        ScanSkinFolder(userSkins, dataPath->GetUserSkinsFolder(), true);
        for (const CSkinFolder* folder : {&factorySkins, &userSkins})
            if (AddSkinFolderItems(menu, *folder, select) > 0)
                menu.AddSeparator();
    }

    const bool global = UsesGlobalSkin();
    const int use = AddItem(menu, "Use Global Skin", [this] { UseGlobalSkin(); });
    menu.SetItemChecked(use, global);
    menu.SetItemEnabled(use, !global);
    AddItem(menu, "Load...", [this] { LoadSkinFromFile(); });
    menu.AddSeparator();
    menu.SetItemEnabled(AddItem(menu, "Save As Global Skin", [this] { SaveAsGlobalSkin(); }), !global);
}

void CAudioPluginSkinGUI::OpenPresetsMenu() {
    GUI::CPopupMenu menu;
    FillPresetsMenu(menu);
    menu.Show(m_host, GUI::OS::GetCursorPosition());
}

void CAudioPluginSkinGUI::FillPresetsMenu(GUI::IMenu& menu) {
    IPresetsManager* manager = m_connections.GetPresetsManager();
    if (!manager)
        return;
    const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    const int channel = settings ? settings->GetProgramChangeChannel() : -1;
    const bool numbered = channel >= 0;
    const auto select = [this](IPreset& preset) { SelectPreset(preset); };

    manager->RescanPresets();
    if (manager->GetFactoryPresets().GetCount() == 0 && manager->GetUserPresets().GetCount() == 0)
        AddDisabledText(menu, "(None)");
    if (manager->GetFactoryPresets().GetCount() > 0)
        CPresetsMenu(manager->GetFactoryPresets(), numbered, select).AddFolder(menu, manager->GetFactoryPresetsFolder(), 0, 0);
    CPresetsMenu(manager->GetUserPresets(), numbered, select).AddBanks(menu, manager->GetUserPresetsFolder(), 1);
    menu.AddSeparator();

    if (settings) {
        auto* const channels = new GUI::CMenu("MIDI Program Change");
        for (int each = -1; each <= kLastMIDIChannel; ++each) {
            CCharString title(each < 0 ? "Disabled" : "All Channels");
            if (each > 0)
                title.Format("Channel %d", each);
            const int index = AddItem(*channels, title.GetString(), [this, each] { SetProgramChangeChannel(each); });
            channels->SetItemChecked(index, each == channel);
        }
        menu.AddSubMenu(channels, true);
        menu.AddSeparator();
    }

    if (!m_connections.GetState())
        return;
    menu.AddItem(&m_loadPreset, false);
    menu.AddItem(&m_save, false);
    menu.AddItem(&m_saveAs, false);
    menu.AddSeparator();
    menu.AddItem(&m_copy, false);
    menu.AddItem(&m_paste, false);
    menu.AddSeparator();
    menu.AddItem(&m_saveUserDefault, false);
    menu.AddItem(&m_clearUserDefault, false);
}

void CAudioPluginSkinGUI::SetProgramChangeChannel(int channel) {
    IAudioPluginDefaultSettings& settings = *m_connections.GetDefaultSettings();
    settings.SetProgramChangeChannel(channel);
    settings.Save();
}

void CAudioPluginSkinGUI::OpenSkinsWebPage() { System::OpenWithApplication(kSkinsWebPage); }

void CAudioPluginSkinGUI::OpenWebsite() { System::OpenWithApplication(kWebsite); }

void CAudioPluginSkinGUI::OpenManual() {
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetManualFilePath());
}

void CAudioPluginSkinGUI::OpenLegalInformation() {
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetLegalFolder());
}

}
