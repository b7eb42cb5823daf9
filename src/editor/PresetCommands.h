#pragma once

#include <atomic>
#include <functional>

#include "core/CharString.h"
#include "core/EventProvider.h"
#include "core/TimerCommandAdapter.h"
#include "datamodel/ActionWrapper.h"
#include "editor/EditorFrame.h"
#include "editor/StateAction.h"

namespace Nexel::GUI::Dialogs {
class CFileDialog;
}

namespace Nexel::Audio::Plugin {

/// What the editor shows of the current preset, and what it does with presets. The presets themselves are the manager's.
class CPresetCommands {
public:
    struct SActions {
        SActions(CPresetCommands* owner, System::IThreadInvoker* invoker);

        DataModel::Objects::TConstAsyncActionWrapper<CPresetCommands> load;
        TStateAction<CPresetCommands> next, previous;
        DataModel::Objects::TActionWrapper<CPresetCommands> save, saveAs, saveUserDefault, clearUserDefault, resetMIDISettings, copy,
            paste;
    };

    explicit CPresetCommands(SEditorFrame& frame);

    // After the frame has got its connections, and before it loses them.
    void Connect();
    void Disconnect();

    SActions& GetActions() { return m_actions; }
    /// "current_preset.name" and "current_preset.modified".
    void ExposeValues(AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames);
    void RefreshPresetInfo();
    void SelectPreset(IPreset& preset);

    // Whether the user has changed anything since the preset was loaded or saved. Any thread.
    bool IsCurrentPresetModified() const { return m_modified; }
    void SetModified(bool modified);

private:
    const char* GetCurrentPresetName() const { return m_presetName.GetString(); }
    void ApplySavingOptions();
    /// Tells the user when `load` fails.
    void LoadPreset(const std::function<bool()>& load);
    /// Tells the user when `save` fails.
    bool SavePreset(const std::function<bool()>& save);
    /// Empty when the user has chosen none.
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

    SEditorFrame& m_frame;
    std::atomic<bool> m_modified{false};
    Core::CEventProvider m_modifiedEvent;
    Core::CCharString m_presetName;
    Core::CEventProvider m_presetNameEvent;
    /// Where the current preset can be saved again; empty when that is nowhere.
    Core::CCharString m_presetPath;
    SActions m_actions;
    System::CTimerCommandAdapter m_presetInfoRefresher;
};

}
