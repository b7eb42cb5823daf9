#include "editor/PresetCommands.h"

#include <utility>

#include "core/FilePath.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/IProductInfo.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"
#include "gui/ObjectClipboard.h"
#include "gui/OS.h"
#include "gui/osx/FileDialog.h"
#include "math/ValueType.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IMIDIController.h"
#include "plugin/IPackageInfo.h"
#include "plugin/IPresetsManager.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kFilterName = "Presets Files (*.preset)";
constexpr const char* kFilter = "*.preset";
constexpr const char* kExtension = "preset";

}

CPresetCommands::SActions::SActions(CPresetCommands* owner, System::IThreadInvoker* invoker)
    : load(invoker, owner, &CPresetCommands::LoadPresetFile),
      next(invoker, owner, &CPresetCommands::LoadNextPreset),
      previous(invoker, owner, &CPresetCommands::LoadPreviousPreset),
      save(owner, &CPresetCommands::SavePresetFile),
      saveAs(owner, &CPresetCommands::SavePresetFileAs),
      saveUserDefault(owner, &CPresetCommands::SaveUserDefaultPreset),
      clearUserDefault(owner, &CPresetCommands::ClearUserDefaultPreset),
      resetMIDISettings(owner, &CPresetCommands::ResetPresetMIDISettings),
      copy(owner, &CPresetCommands::CopyPreset),
      paste(owner, &CPresetCommands::PastePreset, &CPresetCommands::CanPastePreset) {
    load.GetWritableInfo().SetName("Load...");
    next.GetWritableInfo().SetName("Next Preset");
    previous.GetWritableInfo().SetName("Previous Preset");
    save.GetWritableInfo().SetName("Save");
    saveAs.GetWritableInfo().SetName("Save As...");
    saveUserDefault.GetWritableInfo().SetName("Save As User Default");
    clearUserDefault.GetWritableInfo().SetName("Clear User Default");
    copy.GetWritableInfo().SetName("Copy");
    paste.GetWritableInfo().SetName("Paste");
}

CPresetCommands::CPresetCommands(SEditorFrame& frame)
    : m_frame(frame),
      m_actions(this, frame.host.GetThreadInvoker()),
      m_presetInfoRefresher(frame.host.GetTimerProvider(), new Core::TCommand(this, &CPresetCommands::RefreshPresetInfo), true) {}

void CPresetCommands::Connect() {
    if (IPresetsManager* presets = m_frame.connections.GetPresetsManager()) {
        presets->GetPresetChangeEvent().AddListener(m_presetInfoRefresher);
        RefreshPresetInfo();
    }
    ApplySavingOptions();
}

void CPresetCommands::Disconnect() {
    if (IPresetsManager* presets = m_frame.connections.GetPresetsManager())
        presets->GetPresetChangeEvent().RemoveListener(&m_presetInfoRefresher);
}

// The current preset.

void CPresetCommands::ExposeValues(AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames) {
    if (usedNames.IsExposed("current_preset.name")) {
        auto* const name = new DataModel::TConstCaptureValueWrapper(this, &CPresetCommands::GetCurrentPresetName, &m_presetNameEvent);
        name->GetWritableInfo().SetName("Preset Name");
        name->GetWritableInfo().SetDefaultValue("No Name");
        model.AddConstStringLink("current_preset.name", name, &usedNames, true);
    }
    if (usedNames.IsExposed("current_preset.modified")) {
        auto* const modified = new DataModel::TConstCaptureValueWrapper(this, &CPresetCommands::IsCurrentPresetModified,
                                                                        &m_modifiedEvent);
        modified->GetWritableInfo() = DataModel::Objects::CParamInfo(DataModel::Objects::kTwoState, 0.0, 1.0, 0.0, "Preset Modified",
                                                                     "", "");
        model.AddConstParamLink("current_preset.modified", modified, &usedNames, true);
    }
}

void CPresetCommands::ApplySavingOptions() {
    const bool canSave = m_frame.connections.GetPluginSettings().saveState;
    m_actions.save.SetEnabled(canSave && !m_presetPath.IsEmpty());
    m_actions.saveAs.SetEnabled(canSave);
    m_actions.saveUserDefault.SetEnabled(canSave);
}

void CPresetCommands::RefreshPresetInfo() {
    IPresetsManager* presets = m_frame.connections.GetPresetsManager();
    if (!presets)
        return;
    // The factory's presets stay as they are.
    CCharString path(presets->GetCurrentPresetPath(), true);
    const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath();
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

void CPresetCommands::SetModified(bool modified) {
    if (m_modified.exchange(modified) != modified)
        m_frame.RunOnEditorThread([this] { m_modifiedEvent.Notify(); });
}

// Files.

void CPresetCommands::LoadPreset(const std::function<bool()>& load) {
    m_frame.UpdateHistoryState();
    if (!load()) {
        GUI::OS::ShowErrorMessage(m_frame.GetView(), "Could not load preset file. Invalid preset file.", "Load Preset Error");
        return;
    }
    SetModified(false);
    m_frame.RecordHistoryState();
}

void CPresetCommands::SelectPreset(IPreset& preset) {
    LoadPreset([&preset] { return preset.Apply(); });
}

/// Begins where the current preset lies, else in the user's folder.
CCharString CPresetCommands::ProposePresetFile(const char* name) const {
    const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath();
    if (!m_presetPath.IsEmpty() || !dataPath)
        return m_presetPath;
    System::CFilePath path(dataPath->GetUserPresetsFolder());
    path.Append(name);
    return path.GetPath();
}

CCharString CPresetCommands::AskForFile(GUI::Dialogs::CFileDialog& dialog) {
    char* chosen = nullptr;
    const bool confirmed = dialog.Show(&m_frame.host, chosen);
    const CCharString path(chosen, true);
    return confirmed ? path : CCharString();
}

void CPresetCommands::LoadPresetFile() {
    IPresetsManager* presets = m_frame.connections.GetPresetsManager();
    if (!presets)
        return;
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle("Load Preset");
    dialog.SetInitialFileName(ProposePresetFile("Preset File").GetString());
    dialog.SetFilter(kFilterName, kFilter);
    const CCharString path = AskForFile(dialog);
    if (!path.IsEmpty())
        LoadPreset([&] { return presets->LoadPreset(path.GetString()); });
}

void CPresetCommands::LoadNextPreset() {
    if (IPresetsManager* presets = m_frame.connections.GetPresetsManager())
        LoadPreset([presets] { return presets->SelectNextPreset(); });
}

void CPresetCommands::LoadPreviousPreset() {
    if (IPresetsManager* presets = m_frame.connections.GetPresetsManager())
        LoadPreset([presets] { return presets->SelectPreviousPreset(); });
}

bool CPresetCommands::SavePreset(const std::function<bool()>& save) {
    m_frame.UpdateHistoryState();
    // The file has it that nothing has changed since.
    const bool wasModified = m_modified;
    SetModified(false);
    if (save())
        return true;
    SetModified(wasModified);
    GUI::OS::ShowErrorMessage(m_frame.GetView(), "Could not save preset file.", "Save Preset Error");
    return false;
}

void CPresetCommands::SavePresetFile() {
    // Another preset may have come a moment ago, which must not replace the file of the last one.
    RefreshPresetInfo();
    IPresetsManager* presets = m_frame.connections.GetPresetsManager();
    if (presets && !m_presetPath.IsEmpty())
        SavePreset([presets, path = m_presetPath] { return presets->SavePreset(path.GetString()); });
}

void CPresetCommands::SavePresetFileAs() {
    IPresetsManager* presets = m_frame.connections.GetPresetsManager();
    if (!presets)
        return;
    GUI::Dialogs::CFileSaveDialog dialog;
    dialog.SetTitle("Save Preset As");
    dialog.SetInitialFileName(ProposePresetFile(m_presetName.GetString()).GetString());
    dialog.SetFilter(kFilterName, kFilter);
    dialog.SetDefaultExtension(kExtension);
    const CCharString path = AskForFile(dialog);
    if (!path.IsEmpty() && SavePreset([&] { return presets->SavePreset(path.GetString()); }))
        m_frame.RecordHistoryState();
}

void CPresetCommands::SaveUserDefaultPreset() {
    IPresetsManager* presets = m_frame.connections.GetPresetsManager();
    if (presets && SavePreset([presets] { return presets->SaveDefaultPreset(); }))
        m_frame.RecordHistoryState();
}

void CPresetCommands::ClearUserDefaultPreset() {
    if (IPresetsManager* presets = m_frame.connections.GetPresetsManager())
        presets->DeleteDefaultPreset();
}

void CPresetCommands::ResetPresetMIDISettings() {
    IMIDIController* controller = m_frame.connections.GetMIDIController();
    const IAudioPluginDefaultSettings* settings = m_frame.connections.GetDefaultSettings();
    if (!controller || !settings || DataModel::CChangeCause::IsCatchingUp())
        return;
    m_frame.UpdateHistoryState();
    settings->GetInputCCSettings(controller->GetInputSettings());
    settings->GetOutputCCSettings(controller->GetOutputSettings());
    for (Core::TIValue<bool>* follows : {m_frame.connections.GetMIDIInputDefault(), m_frame.connections.GetMIDIOutputDefault()})
        if (follows)
            follows->SetValue(true);
    m_frame.RecordHistoryState();
}

// The clipboard.

/// Presets of other plug-ins, and those of the product's other variants, are not taken.
CCharString CPresetCommands::GetPresetClipboardType() const {
    CCharString type("Preset_");
    const auto append = [&type](const char* maker, const char* name, const char* variant) {
        for (const char* text : {maker, "_", name, "_", variant})
            type.Append(text);
    };
    if (const IPackageInfo* package = m_frame.connections.GetPackageInfo())
        append(package->GetManufacturer(), package->GetPackageName(), package->GetVariantName());
    else if (const DataModel::Objects::IConstProductInfo* product = m_frame.connections.GetProductInfo())
        append(product->GetManufacturer(), product->GetShortName(), "");
    return type;
}

void CPresetCommands::CopyPreset() {
    const Serialization::ISerialize* state = m_frame.connections.GetState();
    if (!state)
        return;
    Serialization::CObjectClipboard clipboard(System::GetClipboard());
    clipboard.Clear();
    if (!clipboard.Copy(*state, nullptr, GetPresetClipboardType().GetString()))
        GUI::OS::ShowErrorMessage(m_frame.GetView(), "Failed to copy preset to clipboard.", "Copy Preset Error");
}

void CPresetCommands::PastePreset() {
    Serialization::IDeSerialize* state = m_frame.connections.GetState();
    if (!state)
        return;
    m_frame.UpdateHistoryState();
    Serialization::CObjectClipboard clipboard(System::GetClipboard());
    if (clipboard.Paste(*state, nullptr, GetPresetClipboardType().GetString()))
        m_frame.RecordHistoryState();
    else
        GUI::OS::ShowErrorMessage(m_frame.GetView(), "Could not paste preset from clipboard.", "Paste Preset Error");
}

bool CPresetCommands::CanPastePreset() const {
    return m_frame.connections.GetState() &&
           Serialization::CObjectClipboard(System::GetClipboard()).CanPaste(nullptr, GetPresetClipboardType().GetString());
}

}
