#include "editor/AudioPluginSkinGUI.h"

#include <utility>

#include "audio/MIDICCMessage.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "core/DynamicObject.h"
#include "core/FilePath.h"
#include "core/FunctionCommand.h"
#include "gui/OS.h"
#include "platform/foundation/Thread.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IAudioPluginModel.h"
#include "plugin/IMIDIController.h"
#include "plugin/PluginFolders.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr int kIdleMilliseconds = 100;

}

ICustomPluginGUI* CreatePluginSkinGUI() {
    return new CAudioPluginSkinGUI;
}

CAudioPluginSkinGUI::CAudioPluginSkinGUI()
    : m_dataFolder(GetPluginDataPath(), true),
      m_openMenu(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::OpenMenu),
      m_openPresetsMenu(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::OpenPresetsMenu),
      m_loadPreset(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::LoadPresetFile),
      m_nextPreset(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::LoadNextPreset),
      m_previousPreset(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::LoadPreviousPreset),
      m_about(m_host.GetThreadInvoker(), this, &CAudioPluginSkinGUI::DisplayAbout),
      m_presetInfoRefresher(m_host.GetTimerProvider(), new Core::TCommand(this, &CAudioPluginSkinGUI::RefreshPresetInfo), true) {
    m_window.GetModelChangedEvent().AddListener(m_onSkinModelChanged);
    m_window.GetGestureCommittedEvent().AddListener(m_onGestureCommitted);
    m_window.SetDefaultRightClickAction(&m_openMenu);

    m_openPresetsMenu.GetWritableInfo().SetName("Presets");
    m_loadPreset.GetWritableInfo().SetName("Load...");
    m_save.GetWritableInfo().SetName("Save");
    m_saveAs.GetWritableInfo().SetName("Save As...");
    m_copy.GetWritableInfo().SetName("Copy");
    m_paste.GetWritableInfo().SetName("Paste");
    m_saveUserDefault.GetWritableInfo().SetName("Save As User Default");
    m_clearUserDefault.GetWritableInfo().SetName("Clear User Default");
    m_nextPreset.GetWritableInfo().SetName("Next Preset");
    m_previousPreset.GetWritableInfo().SetName("Previous Preset");
    m_manual.GetWritableInfo().SetName("User Manual");
    m_website.GetWritableInfo().SetName("Check for Updates");
    m_legalInformation.GetWritableInfo().SetName("Legal Information");
    m_about.GetWritableInfo().SetName("About");
}

CAudioPluginSkinGUI::~CAudioPluginSkinGUI() {
    m_window.GetModelChangedEvent().RemoveListener(&m_onSkinModelChanged);
    m_window.GetGestureCommittedEvent().RemoveListener(&m_onGestureCommitted);
    SetConnections(nullptr);
}

void CAudioPluginSkinGUI::RunOnEditorThread(std::function<void()> work) {
    System::IThreadInvoker& invoker = *m_host.GetThreadInvoker();
    if (invoker.IsInvokerThread())
        work();
    else
        invoker.InvokeAsync(new Core::CFunctionCommand(std::move(work)), true);
}

// The plug-in instance.

void CAudioPluginSkinGUI::SetConnections(const IPluginGUIConnections* connections) {
    if (IPresetsManager* presets = m_connections.GetPresetsManager())
        presets->GetPresetChangeEvent().RemoveListener(&m_presetInfoRefresher);
    if (IAudioPluginModel* model = m_connections.GetAudioPluginModel()) {
        model->GetStateChangeEvent().RemoveListener(&m_window.GetModelChangeListener());
        model->GetModificationEvent().RemoveListener(&m_window.GetTrackedChangeListener());
    }
    Close();
    m_instanceLife = std::make_shared<char>();
    m_redo.reset();
    m_undo.reset();
    m_lastMIDIMessage.reset();
    if (Core::ICommand* idle = m_connections.GetIdleCommand())
        m_idleTimer.StopTimer(idle, false);

    m_connections.Assign(connections);
    m_window.SetHistoryManager(m_connections.GetHistoryManager());
    RegisterPluginLoader();
    if (!connections)
        return;

    if (IAudioPluginModel* model = m_connections.GetAudioPluginModel()) {
        model->GetStateChangeEvent().AddListener(m_window.GetModelChangeListener());
        model->GetModificationEvent().AddListener(m_window.GetTrackedChangeListener());
    }
    CreateHistoryActions();
    if (IMIDIController* controller = m_connections.GetMIDIController())
        m_lastMIDIMessage = std::make_unique<CConstMIDICCMessageTimerProxy>(controller->GetLastCCMessage(),
                                                                            *m_window.GetTimerProvider());
    if (IPresetsManager* presets = m_connections.GetPresetsManager()) {
        presets->GetPresetChangeEvent().AddListener(m_presetInfoRefresher);
        RefreshPresetInfo();
    }
    ApplySavingOptions();
    if (Core::ICommand* idle = m_connections.GetIdleCommand()) {
        m_idleTimer.SetRunLoop(&Foundation::Thread::GetCurrent()->GetLoop());
        m_idleTimer.StartTimer(kIdleMilliseconds, idle);
    }
    FollowGlobalSkin();
}

void CAudioPluginSkinGUI::CreateHistoryActions() {
    using Serialization::IHistoryManager;
    IHistoryManager* history = m_connections.GetHistoryManager();
    if (!history)
        return;
    m_undo = std::make_unique<CHistoryAction>(m_host.GetThreadInvoker(), history, &IHistoryManager::Undo, &IHistoryManager::CanUndo,
                                              &IHistoryManager::GetCanUndoChangeEvent);
    m_undo->GetWritableInfo().SetName("Undo");
    m_redo = std::make_unique<CHistoryAction>(m_host.GetThreadInvoker(), history, &IHistoryManager::Redo, &IHistoryManager::CanRedo,
                                              &IHistoryManager::GetCanRedoChangeEvent);
    m_redo->GetWritableInfo().SetName("Redo");
}

void CAudioPluginSkinGUI::ApplySavingOptions() {
    const bool canSave = m_connections.GetPluginSettings().saveState;
    m_save.SetEnabled(canSave && !m_presetPath.IsEmpty());
    m_saveAs.SetEnabled(canSave);
    m_saveUserDefault.SetEnabled(canSave);
}

void CAudioPluginSkinGUI::RefreshPresetInfo() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (!presets)
        return;
    // The factory's presets stay as they are.
    CCharString path(presets->GetCurrentPresetPath(), true);
    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (!path.IsEmpty() && dataPath && *dataPath->GetFactoryPresetsFolder() &&
        System::CFilePath(path.GetString()).MakeRelative(dataPath->GetFactoryPresetsFolder()))
        path.Clear();
    m_presetPath = path;
    ApplySavingOptions();

    CCharString name(presets->GetCurrentPresetName(), true);
    if (name == m_presetName)
        return;
    m_presetName = std::move(name);
    m_presetNameEvent.Notify();
}

// The host's window.

bool CAudioPluginSkinGUI::Open(void* parentView) {
    auto* const parent = static_cast<GUI::NativeObject*>(parentView);
    if (!parent)
        return false;
    if (IsOpen() && m_window.IsSystemObjectCreated()) {
        GUI::OS::SetViewParent(GetView(), parent);
        m_host.SetSize(m_window.GetSize());
        m_window.ReapplyOpacity();
        return true;
    }

    Close();
    RefreshPresetInfo();
    m_host.SetPosition({});
    m_host.Show(false);
    if (!m_host.CreateNativeView(parent))
        return false;
    m_window.GetSizeEvent().AddListener(m_onSkinResized);
    const CLife instance = m_instanceLife;
    LoadSkinOrReport();
    if (instance.expired() || !IsOpen())
        return false;
    m_host.SetSize(m_window.GetSize());
    m_host.BringToFront();
    // What undo goes back to includes the editor's state.
    if (Serialization::IHistoryManager* history = m_connections.GetHistoryManager())
        history->UpdateState();
    return true;
}

void CAudioPluginSkinGUI::Close() {
    m_skinLoad.reset();
    m_closeEvent->Notify();
    m_window.GetSizeEvent().RemoveListener(&m_onSkinResized);
    m_window.Close();
    m_controlSetups.clear();
    m_host.DestroySystemObject();
    // What was posted to end these has gone with the view.
    m_resizePending = false;
    m_modelUpdates = 0;
}

void CAudioPluginSkinGUI::Show(bool visible) {
    m_host.Show(visible);
}

void CAudioPluginSkinGUI::SetBounds(const Core::C2DRectangle& bounds) {
    m_host.SetPosition(bounds.position);
    m_host.SetSize(bounds.size);
    m_window.SetSize(bounds.size);
}

void CAudioPluginSkinGUI::Redraw() {
    m_host.Invalidate();
}

Core::C2DSize CAudioPluginSkinGUI::GetSize() const {
    return m_window.GetSize();
}

void* CAudioPluginSkinGUI::GetNativeView() const {
    return GetView();
}

void CAudioPluginSkinGUI::OnSkinResized() {
    if (!m_window.IsSystemObjectCreated() || std::exchange(m_resizePending, true))
        return;
    // A skin that is being laid out may take several sizes one after the other.
    m_host.GetThreadInvoker()->InvokeAsync(&m_onApplySize, false);
}

void CAudioPluginSkinGUI::ApplySkinSize() {
    m_resizePending = false;
    m_host.SetSize(m_window.GetSize());
    m_sizeChangeEvent.Notify();
}

// What has changed.

void CAudioPluginSkinGUI::NotifyModelChanged() {
    m_window.GetModelChangeListener().Execute();
    m_window.GetTrackedChangeListener().Execute();
}

void CAudioPluginSkinGUI::OnSkinModelChanged() {
    if (m_window.GetSkinUI().IsCaptured())
        SetModified(true);
    m_stateChangeEvent.Notify();
}

void CAudioPluginSkinGUI::SetModified(bool modified) {
    if (m_modified.exchange(modified) != modified)
        RunOnEditorThread([this] { m_modifiedEvent.Notify(); });
}

void CAudioPluginSkinGUI::ClearInputFollowDefaults() {
    if (Core::TIValue<bool>* follows = m_connections.GetMIDIInputDefault())
        follows->SetValue(false);
}

void CAudioPluginSkinGUI::ClearOutputFollowDefaults() {
    if (Core::TIValue<bool>* follows = m_connections.GetMIDIOutputDefault())
        follows->SetValue(false);
}

void CAudioPluginSkinGUI::RecordHistoryState() {
    if (!m_window.IsSystemObjectCreated())
        return;
    // Later, when what the change has set off is over.
    const auto record = [this] {
        Serialization::IHistoryManager* history = m_connections.GetHistoryManager();
        if (history && !history->IsRestoring())
            history->AddState();
    };
    m_host.GetThreadInvoker()->InvokeAsync(new Core::CFunctionCommand(record), true);
}

}
