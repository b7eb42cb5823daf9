// What the editor does with presets. The presets themselves are the manager's.

#include "core/FilePath.h"
#include "datamodel/IProductInfo.h"
#include "editor/AudioPluginSkinGUI.h"
#include "gui/ObjectClipboard.h"
#include "gui/OS.h"
#include "gui/osx/FileDialog.h"
#include "plugin/CopyMIDICCSettings.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IMIDIController.h"
#include "plugin/IPackageInfo.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kFilterName = "Presets Files (*.preset)";
constexpr const char* kFilter = "*.preset";
constexpr const char* kExtension = "preset";

}

void CAudioPluginSkinGUI::OnPresetLoaded() {
    SetModified(false);
    RecordHistoryState();
}

void CAudioPluginSkinGUI::OnPresetNotLoaded() {
    GUI::OS::ShowErrorMessage(GetView(), "Could not load preset file. Invalid preset file.", "Load Preset Error");
}

void CAudioPluginSkinGUI::SelectPreset(IPreset& preset) {
    preset.Apply() ? OnPresetLoaded() : OnPresetNotLoaded();
}

/// Begins where the current preset lies, else in the user's folder.
CCharString CAudioPluginSkinGUI::ProposePresetFile(const char* name) const {
    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (!m_presetPath.IsEmpty() || !dataPath)
        return m_presetPath;
    System::CFilePath path(dataPath->GetUserPresetsFolder());
    path.Append(name);
    return path.GetPath();
}

void CAudioPluginSkinGUI::LoadPresetFile() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (!presets)
        return;
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.SetTitle("Load Preset");
    dialog.SetInitialFileName(ProposePresetFile("Preset File").GetString());
    dialog.SetFilter(kFilterName, kFilter);
    char* path = nullptr;
    if (!dialog.Show(&m_host, path))
        return;
    presets->LoadPreset(CCharString(path, true).GetString()) ? OnPresetLoaded() : OnPresetNotLoaded();
}

void CAudioPluginSkinGUI::LoadNextPreset() {
    if (IPresetsManager* presets = m_connections.GetPresetsManager()) {
        presets->SelectNextPreset();
        OnPresetLoaded();
    }
}

void CAudioPluginSkinGUI::LoadPreviousPreset() {
    if (IPresetsManager* presets = m_connections.GetPresetsManager()) {
        presets->SelectPreviousPreset();
        OnPresetLoaded();
    }
}

bool CAudioPluginSkinGUI::SavePresetTo(const char* path) {
    // The file has it that nothing has changed since.
    const bool wasModified = m_modified;
    SetModified(false);
    if (m_connections.GetPresetsManager()->SavePreset(path))
        return true;
    SetModified(wasModified);
    GUI::OS::ShowErrorMessage(GetView(), "Could not save preset file.", "Save Preset Error");
    return false;
}

void CAudioPluginSkinGUI::SavePresetFile() {
    if (m_connections.GetPresetsManager() && !m_presetPath.IsEmpty())
        SavePresetTo(CCharString(m_presetPath).GetString());
}

void CAudioPluginSkinGUI::SavePresetFileAs() {
    if (!m_connections.GetPresetsManager())
        return;
    GUI::Dialogs::CFileSaveDialog dialog;
    dialog.SetTitle("Save Preset As");
    dialog.SetInitialFileName(ProposePresetFile(m_presetName.GetString()).GetString());
    dialog.SetFilter(kFilterName, kFilter);
    dialog.SetDefaultExtension(kExtension);
    char* path = nullptr;
    if (dialog.Show(&m_host, path) && SavePresetTo(CCharString(path, true).GetString()))
        RecordHistoryState();
}

void CAudioPluginSkinGUI::SaveUserDefaultPreset() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (!presets)
        return;
    const bool wasModified = m_modified;
    SetModified(false);
    if (presets->SaveDefaultPreset()) {
        RecordHistoryState();
        return;
    }
    SetModified(wasModified);
    GUI::OS::ShowErrorMessage(GetView(), "Could not save preset file.", "Save Preset Error");
}

void CAudioPluginSkinGUI::ClearUserDefaultPreset() {
    if (IPresetsManager* presets = m_connections.GetPresetsManager())
        presets->DeleteDefaultPreset();
}

void CAudioPluginSkinGUI::ResetPresetMIDISettings() {
    IMIDIController* controller = m_connections.GetMIDIController();
    const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    if (!controller || !settings)
        return;
    settings->GetInputCCSettings(controller->GetInputSettings());
    settings->GetOutputCCSettings(controller->GetOutputSettings());
    // Only now: a change of a setting ends that it follows the defaults.
    for (Core::TIValue<bool>* follows : {m_connections.GetMIDIInputDefault(), m_connections.GetMIDIOutputDefault()})
        if (follows)
            follows->SetValue(true);
    Serialization::IHistoryManager* history = m_connections.GetHistoryManager();
    if (history && !history->IsRestoring())
        history->AddState();
}

// The clipboard.

/// Presets of other plug-ins, and those of the product's other variants, are not taken.
CCharString CAudioPluginSkinGUI::GetPresetClipboardType() const {
    CCharString type("Preset_");
    const auto append = [&type](const char* maker, const char* name, const char* variant) {
        for (const char* text : {maker, "_", name, "_", variant})
            type.Append(text);
    };
    if (const IPackageInfo* package = m_connections.GetPackageInfo())
        append(package->GetManufacturer(), package->GetPackageName(), package->GetVariantName());
    else if (const DataModel::Objects::IConstProductInfo* product = m_connections.GetProductInfo())
        append(product->GetManufacturer(), product->GetShortName(), "");
    return type;
}

void CAudioPluginSkinGUI::CopyPreset() {
    const Serialization::ISerialize* state = m_connections.GetState();
    if (!state)
        return;
    Serialization::CObjectClipboard clipboard(System::GetClipboard());
    clipboard.Clear();
    if (!clipboard.Copy(*state, nullptr, GetPresetClipboardType().GetString()))
        GUI::OS::ShowErrorMessage(GetView(), "Failed to copy preset to clipboard.", "Copy Preset Error");
}

void CAudioPluginSkinGUI::PastePreset() {
    Serialization::IDeSerialize* state = m_connections.GetState();
    if (!state)
        return;
    Serialization::CObjectClipboard clipboard(System::GetClipboard());
    if (clipboard.Paste(*state, nullptr, GetPresetClipboardType().GetString()))
        RecordHistoryState();
    else
        GUI::OS::ShowErrorMessage(GetView(), "Could not paste preset from clipboard.", "Paste Preset Error");
}

bool CAudioPluginSkinGUI::CanPastePreset() const {
    return m_connections.GetState() &&
           Serialization::CObjectClipboard(System::GetClipboard()).CanPaste(nullptr, GetPresetClipboardType().GetString());
}

}
