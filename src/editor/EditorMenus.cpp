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

constexpr int kLastMIDIChannel = 16;
/// MIDI has no more in a bank.
constexpr int kProgramsInBank = 128;

void OpenWebPage(const char* host, const char* path) {
    CCharString address;
    address.Format("https://%s%s?plugin", host, path);
    System::OpenWithApplication(address.GetString());
}

int AddDisabledText(GUI::IMenu& menu, const char* title) {
    const int index = menu.AddItem(title);
    menu.SetItemEnabled(index, false);
    return index;
}

using CSkinFolder = CAudioPluginSkinGUI::CSkinFolder;
using ISkinFolder = Containers::IFolder<SkinFile>;

int AddSkinFolderItems(GUI::IMenu& menu, const ISkinFolder& folder, const std::function<void(GUI::IMenu&, const SkinFile&)>& addItem) {
    int count = 0;
    for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i) {
        const ISkinFolder& inner = folder.GetSubFolders().Get(i);
        auto* const subMenu = new GUI::CMenu(inner.GetName());
        count += AddSkinFolderItems(*subMenu, inner, addItem);
        menu.AddSubMenu(subMenu, true);
    }
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        addItem(menu, folder.GetItems().Get(i));
        ++count;
    }
    return count;
}

/// Fills menus with a tree of presets. With numbers, each has those by which a MIDI program change selects it.
class CPresetsMenu {
public:
    using IPresetsFolder = IPresetsManager::IPresetsFolder;
    using CAddItem = std::function<void(GUI::IMenu&, const char* title, IPreset&)>;

    CPresetsMenu(IPresetsManager::IPresets& presets, bool numbered, CAddItem addItem)
        : m_presets(presets), m_numbered(numbered), m_addItem(std::move(addItem)) {}

    /// As a menu of its own. Answers how many presets there are in it and below it.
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
    int AddContent(GUI::IMenu& menu, const IPresetsFolder& folder, int bank, int firstProgram) const {
        int count = 0;
        for (int i = 0; i < folder.GetSubFolders().GetCount(); ++i)
            count += AddFolder(menu, folder.GetSubFolders().Get(i), bank, firstProgram + count);
        return count + AddPresets(menu, folder, bank, firstProgram + count);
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
            m_addItem(menu, title.GetString(), preset);
            ++count;
            ++program;
        }
        return count;
    }

    IPresetsManager::IPresets& m_presets;
    bool m_numbered;
    CAddItem m_addItem;
};

}

int CAudioPluginSkinGUI::AddMenuItem(GUI::IMenu& menu, const char* title, std::function<void()> run) {
    const auto runIfThere = [instance = CLife(m_instanceLife), run = std::move(run)] {
        if (!instance.expired())
            run();
    };
    auto* const action = new DataModel::Objects::CAction(new Core::CFunctionCommand(runIfThere), true);
    action->GetWritableInfo().SetName(title);
    return menu.AddItem(action, true);
}

void CAudioPluginSkinGUI::AddMenuItem(GUI::IMenu& menu, IConstAction& action) {
    // The menu itself must not hold on to the action, which it may outlive.
    menu.SetItemEnabled(AddMenuItem(menu, action.GetInfo().GetName(), [&action] { action.Execute(); }), action.IsEnabled());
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
        AddMenuItem(menu, *m_undo);
    if (m_redo)
        AddMenuItem(menu, *m_redo);
    menu.AddSeparator();

    AddMenuItem(menu, "Preset Settings...", [this] { OpenPresetSettings(); });
    AddMenuItem(menu, "Global Settings...", [this] { OpenGlobalSettings(); });
    menu.AddSeparator();

    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (dataPath && System::CFilePath::Exists(dataPath->GetManualFilePath()))
        AddMenuItem(menu, m_manual);
    AddMenuItem(menu, m_website);
    AddMenuItem(menu, "Get More Skins", [this] { OpenSkinsWebPage(); });
    menu.AddSeparator();
    if (dataPath && System::CFilePath::Exists(dataPath->GetLegalFolder()))
        AddMenuItem(menu, m_legalInformation);
    AddMenuItem(menu, m_about);

    menu.Show(m_host, GUI::OS::GetCursorPosition());
}

void CAudioPluginSkinGUI::FillSkinsMenu(GUI::IMenu& menu) {
    const auto addSkin = [this](GUI::IMenu& to, const SkinFile& skin) {
        AddMenuItem(to, skin.name.GetString(), [this, path = skin.path] { SelectSkinFile(path.GetString()); });
    };
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath()) {
        CSkinFolder factorySkins, userSkins;
        ScanSkinFolder(factorySkins, dataPath->GetFactorySkinsFolder(), false);
        ScanSkinFolder(userSkins, dataPath->GetUserSkinsFolder(), true);
        for (const CSkinFolder* folder : {&factorySkins, &userSkins})
            if (AddSkinFolderItems(menu, *folder, addSkin) > 0)
                menu.AddSeparator();
    }

    const bool global = UsesGlobalSkin();
    const int use = AddMenuItem(menu, "Use Global Skin", [this] { UseGlobalSkin(); });
    menu.SetItemChecked(use, global);
    menu.SetItemEnabled(use, !global);
    AddMenuItem(menu, "Load...", [this] { LoadSkinFromFile(); });
    menu.AddSeparator();
    menu.SetItemEnabled(AddMenuItem(menu, "Save As Global Skin", [this] { SaveAsGlobalSkin(); }), !global);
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
    const auto addPreset = [this](GUI::IMenu& to, const char* title, IPreset& preset) {
        AddMenuItem(to, title, [this, &preset] { SelectPreset(preset); });
    };

    manager->RescanPresets();
    if (manager->GetFactoryPresets().GetCount() == 0 && manager->GetUserPresets().GetCount() == 0)
        AddDisabledText(menu, "(None)");
    if (manager->GetFactoryPresets().GetCount() > 0)
        CPresetsMenu(manager->GetFactoryPresets(), numbered, addPreset).AddFolder(menu, manager->GetFactoryPresetsFolder(), 0, 0);
    CPresetsMenu(manager->GetUserPresets(), numbered, addPreset).AddBanks(menu, manager->GetUserPresetsFolder(), 1);
    menu.AddSeparator();

    if (settings) {
        auto* const channels = new GUI::CMenu("MIDI Program Change");
        for (int each = -1; each <= kLastMIDIChannel; ++each) {
            CCharString title(each < 0 ? "Disabled" : "All Channels");
            if (each > 0)
                title.Format("Channel %d", each);
            const int index = AddMenuItem(*channels, title.GetString(), [this, each] { SetProgramChangeChannel(each); });
            channels->SetItemChecked(index, each == channel);
        }
        menu.AddSubMenu(channels, true);
        menu.AddSeparator();
    }

    if (!m_connections.GetState())
        return;
    AddMenuItem(menu, m_loadPreset);
    AddMenuItem(menu, m_save);
    AddMenuItem(menu, m_saveAs);
    menu.AddSeparator();
    AddMenuItem(menu, m_copy);
    AddMenuItem(menu, m_paste);
    menu.AddSeparator();
    AddMenuItem(menu, m_saveUserDefault);
    AddMenuItem(menu, m_clearUserDefault);
}

void CAudioPluginSkinGUI::SetProgramChangeChannel(int channel) {
    m_connections.GetDefaultSettings()->SetProgramChangeChannel(channel);
    SaveDefaultSettings();
}

void CAudioPluginSkinGUI::OpenSkinsWebPage() {
    OpenWebPage(kWebHost, "/Skins/");
}

void CAudioPluginSkinGUI::OpenWebsite() {
    OpenWebPage(kWebHost, "/");
}

void CAudioPluginSkinGUI::OpenManual() {
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetManualFilePath());
}

void CAudioPluginSkinGUI::OpenLegalInformation() {
    if (const IAudioPluginDataPath* dataPath = m_connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetLegalFolder());
}

}
