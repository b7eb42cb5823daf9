#include "editor/EditorMenus.h"

#include <cctype>
#include <functional>
#include <utility>

#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "core/Folder.h"
#include "core/FunctionCommand.h"
#include "core/OpenWithApplication.h"
#include "core/VisitedFolders.h"
#include "datamodel/Action.h"
#include "editor/EditorWindows.h"
#include "editor/PresetCommands.h"
#include "editor/SkinChoice.h"
#include "editor/SkinLoader.h"
#include "editor/WebHost.h"
#include "gui/OS.h"
#include "gui/osx/Menu.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IPresetsManager.h"
#include "SkinEngine/model/ISkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;
using DataModel::Objects::IConstAction;

namespace {

constexpr int kLastMIDIChannel = 16;
/// MIDI has no more in a bank.
constexpr int kProgramsInBank = 128;
constexpr const char* kSkinExtension = ".xml";

void OpenWebPage(const char* path) {
    CCharString address;
    address.Format("https://%s%s?plugin", GetWebHost(), path);
    System::OpenWithApplication(address.GetString());
}

/// Answers its place in the menu.
int AddMenuItem(GUI::IMenu& menu, const char* title, std::function<void()> run) {
    auto* const action = new DataModel::Objects::CAction(new Core::CFunctionCommand(std::move(run)), true);
    action->GetWritableInfo().SetName(title);
    return menu.AddItem(action, true);
}

void AddMenuItem(GUI::IMenu& menu, IConstAction& action) {
    menu.SetItemEnabled(AddMenuItem(menu, action.GetInfo().GetName(), [&action] { action.Execute(); }), action.IsEnabled());
}

int AddDisabledText(GUI::IMenu& menu, const char* title) {
    const int index = menu.AddItem(title);
    menu.SetItemEnabled(index, false);
    return index;
}

/// A skin as menus list it.
struct SkinFile {
    CCharString name;
    CCharString path;
};

using CSkinFolder = Containers::Folder<SkinFile>;
using ISkinFolder = Containers::IFolder<SkinFile>;

/// The skin files below a folder, in the system's order. Folders in it count when that is wanted; one with a single skin is listed
/// as that skin. Answers how many there are.
int ScanSkinFolder(CSkinFolder& folder, const char* path, bool withSubFolders) {
    int count = 0;
    System::CVisitedFolders visited;
    visited.Enter(path);
    System::CDirectoryWalker walker(path);
    for (walker.First(); !walker.IsEnd(); walker.Next()) {
        const CCharString entry(walker.GetValue());
        if (entry == "." || entry == "..")
            continue;
        System::CFilePath fullPath(path);
        fullPath.Append(entry.GetString());
        CCharString name(System::CFilePath(entry.GetString()).GetFileNameWithoutExtension(), true);
        if (char* first = name.GetBuffer())
            *first = static_cast<char>(std::toupper(static_cast<unsigned char>(*first)));

        if (withSubFolders && System::CFilePath::IsFolder(fullPath.GetPath())) {
            if (!visited.Enter(fullPath.GetPath()))
                continue;
            CSkinFolder inner(name.GetString());
            const int found = ScanSkinFolder(inner, fullPath.GetPath(), false);
            if (found == 1)
                folder.AddItem({name, inner.GetItems().Get(0).path});
            else if (found > 1)
                folder.AddSubFolder(name.GetString()) = inner;
            count += found;
        } else if (CCharString(System::CFilePath(entry.GetString()).GetExtension(), true) == kSkinExtension) {
            folder.AddItem({name, fullPath.GetPath()});
            ++count;
        }
    }
    return count;
}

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

CEditorMenus::CEditorMenus(SEditorFrame& frame, CPresetCommands& presets, const CSkinChoice& choice, CSkinLoader& loader,
                           CEditorWindows& windows)
    : m_frame(frame),
      m_presets(presets),
      m_choice(choice),
      m_loader(loader),
      m_windows(windows),
      m_openMenu(frame.host.GetThreadInvoker(), this, &CEditorMenus::OpenMenu),
      m_openPresetsMenu(frame.host.GetThreadInvoker(), this, &CEditorMenus::OpenPresetsMenu) {
    m_openPresetsMenu.GetWritableInfo().SetName("Presets");
    m_manual.GetWritableInfo().SetName("User Manual");
    m_website.GetWritableInfo().SetName("Check for Updates");
    frame.window.SetDefaultRightClickAction(&m_openMenu);
}

void CEditorMenus::Connect() {
    using Serialization::IHistoryManager;
    IHistoryManager* history = m_frame.connections.GetHistoryManager();
    if (!history)
        return;
    m_undo = std::make_unique<CHistoryAction>(m_frame.host.GetThreadInvoker(), history, &IHistoryManager::Undo,
                                              &IHistoryManager::CanUndo, &IHistoryManager::GetCanUndoChangeEvent);
    m_undo->GetWritableInfo().SetName("Undo");
    m_redo = std::make_unique<CHistoryAction>(m_frame.host.GetThreadInvoker(), history, &IHistoryManager::Redo,
                                              &IHistoryManager::CanRedo, &IHistoryManager::GetCanRedoChangeEvent);
    m_redo->GetWritableInfo().SetName("Redo");
}

void CEditorMenus::Disconnect() {
    m_redo.reset();
    m_undo.reset();
}

void CEditorMenus::ExposeActions(AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames) {
    CPresetCommands::SActions& presets = m_presets.GetActions();
    const struct {
        const char* name;
        IConstAction* action;
    } actions[] = {
        {"OpenMenu", &m_openMenu},
        {"OpenPresetsMenu", &m_openPresetsMenu},
        {"DisplayAbout", &m_windows.GetAboutAction()},
        {"OpenManual", &m_manual},
        {"OpenWebsite", &m_website},
        {"Undo", m_undo.get()},
        {"Redo", m_redo.get()},
        {"LoadPreset", &presets.load},
        {"SavePreset", &presets.saveAs},
        {"SaveCurrentPreset", &presets.save},
        {"SaveAsDefaultPreset", &presets.saveUserDefault},
        {"NextPreset", &presets.next},
        {"PreviousPreset", &presets.previous},
        {"ResetPresetMIDISettings", &presets.resetMIDISettings},
    };
    for (const auto& each : actions)
        if (each.action)
            model.AddAction(each.name, each.action, &usedNames, false);
}

void CEditorMenus::OpenMenu() {
    GUI::CPopupMenu menu;
    if (m_frame.connections.GetPresetsManager()) {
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

    AddMenuItem(menu, "Preset Settings...", [this] { m_windows.OpenPresetSettings(); });
    AddMenuItem(menu, "Global Settings...", [this] { m_windows.OpenGlobalSettings(); });
    menu.AddSeparator();

    const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath();
    if (dataPath && System::CFilePath::Exists(dataPath->GetManualFilePath()))
        AddMenuItem(menu, m_manual);
    AddMenuItem(menu, m_website);
    AddMenuItem(menu, "Get More Skins", [this] { OpenSkinsWebPage(); });
    menu.AddSeparator();
    if (dataPath && System::CFilePath::Exists(dataPath->GetLegalFolder()))
        AddMenuItem(menu, "Legal Information", [this] { OpenLegalInformation(); });
    AddMenuItem(menu, m_windows.GetAboutAction());

    menu.Show(m_frame.host, GUI::OS::GetCursorPosition());
}

void CEditorMenus::FillSkinsMenu(GUI::IMenu& menu) {
    const auto addSkin = [this](GUI::IMenu& to, const SkinFile& skin) {
        AddMenuItem(to, skin.name.GetString(), [this, path = skin.path] { m_loader.SelectSkinFile(path.GetString()); });
    };
    if (const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath()) {
        CSkinFolder factorySkins, userSkins;
        ScanSkinFolder(factorySkins, dataPath->GetFactorySkinsFolder(), false);
        ScanSkinFolder(userSkins, dataPath->GetUserSkinsFolder(), true);
        for (const CSkinFolder* folder : {&factorySkins, &userSkins})
            if (AddSkinFolderItems(menu, *folder, addSkin) > 0)
                menu.AddSeparator();
    }

    const bool global = m_choice.UsesGlobalSkin();
    const int use = AddMenuItem(menu, "Use Global Skin", [this] { m_loader.UseGlobalSkin(); });
    menu.SetItemChecked(use, global);
    menu.SetItemEnabled(use, !global);
    AddMenuItem(menu, "Load...", [this] { m_loader.LoadSkinFromFile(); });
    menu.AddSeparator();
    menu.SetItemEnabled(AddMenuItem(menu, "Save As Global Skin", [this] { m_loader.SaveAsGlobalSkin(); }), !global);
}

void CEditorMenus::OpenPresetsMenu() {
    GUI::CPopupMenu menu;
    FillPresetsMenu(menu);
    menu.Show(m_frame.host, GUI::OS::GetCursorPosition());
}

void CEditorMenus::FillPresetsMenu(GUI::IMenu& menu) {
    IPresetsManager* manager = m_frame.connections.GetPresetsManager();
    if (!manager)
        return;
    const IAudioPluginDefaultSettings* settings = m_frame.connections.GetDefaultSettings();
    const int channel = settings ? settings->GetProgramChangeChannel() : -1;
    const bool numbered = channel >= 0;
    const auto addPreset = [this](GUI::IMenu& to, const char* title, IPreset& preset) {
        AddMenuItem(to, title, [this, &preset] { m_presets.SelectPreset(preset); });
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

    if (!m_frame.connections.GetState())
        return;
    CPresetCommands::SActions& actions = m_presets.GetActions();
    AddMenuItem(menu, actions.load);
    AddMenuItem(menu, actions.save);
    AddMenuItem(menu, actions.saveAs);
    menu.AddSeparator();
    AddMenuItem(menu, actions.copy);
    AddMenuItem(menu, actions.paste);
    menu.AddSeparator();
    AddMenuItem(menu, actions.saveUserDefault);
    AddMenuItem(menu, actions.clearUserDefault);
}

void CEditorMenus::SetProgramChangeChannel(int channel) {
    m_frame.connections.GetDefaultSettings()->SetProgramChangeChannel(channel);
    m_frame.SaveDefaultSettings();
}

void CEditorMenus::OpenSkinsWebPage() {
    OpenWebPage("/Skins/");
}

void CEditorMenus::OpenWebsite() {
    OpenWebPage("/");
}

void CEditorMenus::OpenManual() {
    if (const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetManualFilePath());
}

void CEditorMenus::OpenLegalInformation() {
    if (const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath())
        System::OpenWithApplication(dataPath->GetLegalFolder());
}

}
