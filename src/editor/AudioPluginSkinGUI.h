#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/CriticalSection.h"
#include "core/EventProvider.h"
#include "core/Folder.h"
#include "core/MemDataObject.h"
#include "core/NamedAttributes.h"
#include "core/TimerCommandAdapter.h"
#include "datamodel/ActionWrapper.h"
#include "datamodel/IHistoryManager.h"
#include "editor/Forward.h"
#include "editor/GUISkinWindow.h"
#include "gui/CustomWidget.h"
#include "gui/osx/TimerProvider.h"
#include "plugin/GUIConnections.h"
#include "plugin/ICustomPluginGUI.h"
#include "plugin/IPresetsManager.h"

namespace Nexel::GUI {
class CWindow;
class IMenu;
}

namespace Nexel::GUI::Dialogs {
class CFileDialog;
}

namespace Nexel::Runtime {
class INamedObjectsFactory;
}

namespace Nexel::Audio::Plugin {

class CConstMIDICCMessageTimerProxy;

/// A skin as menus list it.
struct SkinFile {
    Core::CCharString name;
    Core::CCharString path;
};

/// The editor of a plug-in instance: a skin in the host's view, which gets to see the instance, its model and the editor's own
/// commands.
///
/// A skin refers to what it wants by name. Besides what `ExposePluginObjects` and the plug-in's model give, there are the actions
/// "OpenMenu", "OpenPresetsMenu", "DisplayAbout", "OpenManual", "OpenWebsite", "Undo", "Redo", "LoadPreset", "SavePreset",
/// "SaveCurrentPreset", "SaveAsDefaultPreset", "NextPreset", "PreviousPreset" and "ResetPresetMIDISettings",
/// "Show_dsp.input0_ControlSetup" and its likes for every parameter, and the values "current_preset.name" and
/// "current_preset.modified".
///
/// A preset either has a skin of its own or shows the global one, which is the same for all instances of the plug-in.
///
/// See IPluginGUI for the threads. While a menu, a message or a dialog waits for the user, the host goes on: it may restore another
/// state, close the editor, or delete it with its instance.
class CAudioPluginSkinGUI : public virtual ICustomPluginGUI {
public:
    /// The popup menu that binds one parameter to MIDI.
    class CMIDIAutomSetupCommand;

    CAudioPluginSkinGUI();
    ~CAudioPluginSkinGUI() override;
    CAudioPluginSkinGUI(const CAudioPluginSkinGUI&) = delete;
    CAudioPluginSkinGUI& operator=(const CAudioPluginSkinGUI&) = delete;

    void SetConnections(const IPluginGUIConnections* connections) override;
    bool Open(void* parentView) override;
    void Close() override;
    void Show(bool visible) override;
    void SetBounds(const Core::C2DRectangle& bounds) override;
    void Redraw() override;
    Core::C2DSize GetSize() const override;
    const char* GetInfoText() const override { return ""; }
    void* GetNativeView() const override;
    Core::IEventProvider& GetSizeChangeEvent() const override { return m_sizeChangeEvent; }
    Core::IEventProvider& GetStateChangeEvent() const override { return m_stateChangeEvent; }
    double GetOpacity() const override { return m_window.GetOpacity(); }
    Core::IEventProvider& GetOpacityChangeEvent() const override { return m_window.GetOpacityChangeEvent(); }
    void BeginModelUpdate() override;
    void EndModelUpdate() override;
    bool AddActionFactory(const char* name, AppEngine::ICustomActionFactory* factory, bool owned) override;
    bool AddCustomWidgetFactory(const char* name, AppEngine::ICustomWidgetFactory* factory, bool owned) override;
    void SetSkinConstant(const char* name, const char* value) override;

    /// The skin's choice and its values.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// What concerns the screen follows on the editor's thread; another skin comes only after this has returned.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    // For a plug-in within a plug-in, before the editor opens.

    void SetSkinFile(const char* path);
    /// The skin looks at the parameters all the time: they change without telling.
    void SetHostedMode(bool hosted) { m_hosted = hosted; }

    /// The skin files below a folder, in the system's order. Folders in it count when that is wanted; one with a single skin is listed
    /// as that skin. Answers how many there are.
    using CSkinFolder = Containers::Folder<SkinFile>;
    static int ScanSkinFolder(CSkinFolder& folder, const char* path, bool withSubFolders);

private:
    static constexpr const char* kWebHost = "www.tarvelaudio.com";

    /// Tells whoever has waited for the user whether there is still something to go on with.
    using CLife = std::weak_ptr<const void>;
    using CSyncAction = DataModel::Objects::TActionWrapper<CAudioPluginSkinGUI>;
    using CAsyncAction = DataModel::Objects::TConstAsyncActionWrapper<CAudioPluginSkinGUI>;
    using CHistoryAction = DataModel::Objects::TConstAsyncActionWrapper<Serialization::IHistoryManager>;
    using IConstAction = DataModel::Objects::IConstAction;

    GUI::NativeObject* GetView() const { return m_host.GetNativeHandle(); }
    /// Runs `work()` on the editor's thread: at once when the caller is there, else later, or never when the editor closes before.
    void RunOnEditorThread(std::function<void()> work);
    bool IsOpen() const { return m_host.IsSystemObjectCreated(); }

    // Life in the host's window.
    void OnSkinResized();
    void ApplySkinSize();
    void CreateHistoryActions();
    void ApplySavingOptions();
    void RefreshPresetInfo();

    // What has changed.
    /// Something that is saved and that others change, such as a MIDI binding.
    void NotifyModelChanged();
    void OnSkinModelChanged();
    void OnGestureCommitted() { SetModified(true); }
    bool IsModified() const { return m_modified; }
    void SetModified(bool modified);
    void ClearInputFollowDefaults();
    void ClearOutputFollowDefaults();
    /// A step for undo.
    void RecordHistoryState();

    // Building the skin.
    bool BuildSkin(const Core::CCharString& path);
    void ExposeEditor(const AppEngine::ISkinModelExposure& usedNames);
    void ExposeControlSetups(const AppEngine::ISkinModelExposure& usedNames);
    /// Lets skins load plug-ins of other makers. Again whenever the instance is another one.
    void RegisterPluginLoader();
    /// Ends with the next one, or when the editor closes.
    CLife BeginSkinLoad();
    /// Falls back to other skins, and asks the user, when the chosen one can't be loaded. After false, the editor may be gone.
    bool LoadSkinOrReport();
    /// Until one loads, which is the chosen skin then, or the user gives up.
    bool ChooseSkinFile(const CLife& load, bool global);
    const char* GetCurrentPresetName() const { return m_presetName.GetString(); }

    // The choice of the skin.
    bool ReadSkinSettings(Serialization::IReadDataStream& stream);
    void ApplyRestoredState();
    Core::CCharString GetSkinFile() const;
    bool UsesGlobalSkin() const;
    void SetSkin(const char* path, bool global);
    Core::CCharString GetGlobalSkinFile() const;
    /// Takes the global skin as it is now, unless the preset has one of its own.
    void FollowGlobalSkin();
    Core::CCharString EncodeSkinPath(const Core::CCharString& path) const;
    Core::CCharString DecodeSkinPath(const char* text) const;
    void SelectSkinFile(const char* path);
    void LoadSkinFromFile();
    void UseGlobalSkin();
    void SaveAsGlobalSkin();
    /// As the user's choice. The skin is loaded when it is another one.
    void ChangeSkin(const char* path, bool global);
    void OnSkinChosen();
    /// Tells the user when that fails; the editor may be gone afterwards.
    void SaveDefaultSettings();

    // Menus.
    /// Answers its place in the menu. It does nothing once the instance is gone.
    int AddMenuItem(GUI::IMenu& menu, const char* title, std::function<void()> run);
    void AddMenuItem(GUI::IMenu& menu, IConstAction& action);
    void OpenMenu();
    void OpenPresetsMenu();
    void FillPresetsMenu(GUI::IMenu& menu);
    void FillSkinsMenu(GUI::IMenu& menu);
    void SetProgramChangeChannel(int channel);
    void OpenSkinsWebPage();
    void OpenWebsite();
    void OpenManual();
    void OpenLegalInformation();

    // Presets.
    void SelectPreset(IPreset& preset);
    /// Tells the user when `load` fails.
    void LoadPreset(const std::function<bool()>& load);
    /// Empty when the user has chosen none, or the instance is gone.
    Core::CCharString AskForFile(GUI::Dialogs::CFileDialog& dialog);
    Core::CCharString ProposePresetFile(const char* name) const;
    void LoadPresetFile();
    void LoadNextPreset();
    void LoadPreviousPreset();
    void SavePresetFile();
    void SavePresetFileAs();
    void SaveUserDefaultPreset();
    void ClearUserDefaultPreset();
    void ResetPresetMIDISettings();
    void CopyPreset();
    void PastePreset();
    bool CanPastePreset() const;
    Core::CCharString GetPresetClipboardType() const;
    /// Tells the user when `save` fails; the editor may be gone after false.
    bool SavePreset(const std::function<bool()>& save);

    // Windows.
    void OpenPresetSettings();
    void OpenGlobalSettings();
    void DisplayAbout();
    /// Runs `run`, which waits for the window; that closes with the editor.
    void RunWindow(GUI::CWindow& window, const std::function<void()>& run);
    /// True when the user has accepted, and the instance is still there.
    bool RunSettingsDialog(CPluginSettingsDialog& dialog, const char* title, Serialization::CMemDataObject& state);

    /// Guards the two below. Nothing else is called while it is held.
    mutable System::CCriticalSection m_settingsLock;
    bool m_useGlobalSkin = true;
    Core::CCharString m_skinFile;

    /// A restored state has chosen another skin than the one that is shown.
    std::atomic<bool> m_skinChanged{false};
    /// Lives as long as what `m_connections` refers to.
    std::shared_ptr<const void> m_instanceLife = std::make_shared<char>();
    std::shared_ptr<const void> m_skinLoad;
    /// Shared with the windows that listen, which may outlive the editor.
    const std::shared_ptr<Core::CEventProvider> m_closeEvent = std::make_shared<Core::CEventProvider>();

    /// Whether the user has changed anything since the preset was loaded or saved.
    std::atomic<bool> m_modified{false};
    Core::CCharString m_dataFolder;
    Containers::CNamedAttributes m_skinConstants;
    bool m_hosted = false;
    bool m_resizePending = false;
    int m_modelUpdates = 0;

    mutable Core::CEventProvider m_sizeChangeEvent;
    mutable System::CMTEventProvider m_stateChangeEvent;
    mutable Core::CEventProvider m_modifiedEvent;
    mutable Core::CEventProvider m_presetNameEvent;
    Core::CCharString m_presetName;
    /// Where the current preset can be saved again; empty when that is nowhere.
    Core::CCharString m_presetPath;

    Core::TCommand<CAudioPluginSkinGUI> m_modelChangeRelay{this, &CAudioPluginSkinGUI::NotifyModelChanged};
    Core::TCommand<CAudioPluginSkinGUI> m_onSkinResized{this, &CAudioPluginSkinGUI::OnSkinResized};
    Core::TCommand<CAudioPluginSkinGUI> m_onApplySize{this, &CAudioPluginSkinGUI::ApplySkinSize};
    Core::TCommand<CAudioPluginSkinGUI> m_onSkinModelChanged{this, &CAudioPluginSkinGUI::OnSkinModelChanged};
    Core::TCommand<CAudioPluginSkinGUI> m_onGestureCommitted{this, &CAudioPluginSkinGUI::OnGestureCommitted};
    Core::TCommand<CAudioPluginSkinGUI> m_inputDefaultsOff{this, &CAudioPluginSkinGUI::ClearInputFollowDefaults};
    Core::TCommand<CAudioPluginSkinGUI> m_outputDefaultsOff{this, &CAudioPluginSkinGUI::ClearOutputFollowDefaults};

    /// All of the editor lies in this one, which the host's view holds.
    GUI::CIsolationWidget m_host;
    AppEngine::CGUISkinWindow m_window;
    CGUIConnections m_connections;
    /// Where plug-ins that the skin loads find what the user prefers; null without a model.
    std::unique_ptr<Runtime::INamedObjectsFactory> m_hostedPreferences;
    /// Also goes while the editor is closed.
    GUI::COSXTimerProvider m_idleTimer;

    CAsyncAction m_openMenu;
    CAsyncAction m_openPresetsMenu;
    CAsyncAction m_loadPreset;
    CAsyncAction m_nextPreset;
    CAsyncAction m_previousPreset;
    CAsyncAction m_about;
    CSyncAction m_save{this, &CAudioPluginSkinGUI::SavePresetFile};
    CSyncAction m_saveAs{this, &CAudioPluginSkinGUI::SavePresetFileAs};
    CSyncAction m_saveUserDefault{this, &CAudioPluginSkinGUI::SaveUserDefaultPreset};
    CSyncAction m_clearUserDefault{this, &CAudioPluginSkinGUI::ClearUserDefaultPreset};
    CSyncAction m_manual{this, &CAudioPluginSkinGUI::OpenManual};
    CSyncAction m_website{this, &CAudioPluginSkinGUI::OpenWebsite};
    CSyncAction m_resetMIDISettings{this, &CAudioPluginSkinGUI::ResetPresetMIDISettings};
    CSyncAction m_legalInformation{this, &CAudioPluginSkinGUI::OpenLegalInformation};
    CSyncAction m_copy{this, &CAudioPluginSkinGUI::CopyPreset};
    CSyncAction m_paste{this, &CAudioPluginSkinGUI::PastePreset, &CAudioPluginSkinGUI::CanPastePreset};
    std::unique_ptr<CHistoryAction> m_undo;
    std::unique_ptr<CHistoryAction> m_redo;

    /// Which page each settings window showed last.
    Serialization::CMemDataObject m_presetSettingsState;
    Serialization::CMemDataObject m_globalSettingsState;

    std::unique_ptr<CConstMIDICCMessageTimerProxy> m_lastMIDIMessage;
    /// Made for the present skin. The action doesn't own the command, which it would keep for as long as it runs.
    struct SControlSetup {
        std::unique_ptr<Core::ICommand> command;
        std::unique_ptr<IConstAction> action;
    };
    std::vector<SControlSetup> m_controlSetups;
    System::CTimerCommandAdapter m_presetInfoRefresher;
};

/// A new editor, for the caller to delete.
ICustomPluginGUI* CreatePluginSkinGUI();

}
