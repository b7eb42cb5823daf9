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

void CAudioPluginSkinGUI::LoadPreset(const std::function<bool()>& load) {
    if (!load()) {
        GUI::OS::ShowErrorMessage(GetView(), "Could not load preset file. Invalid preset file.", "Load Preset Error");
        return;
    }
    SetModified(false);
    RecordHistoryState();
}

void CAudioPluginSkinGUI::SelectPreset(IPreset& preset) {
    LoadPreset([&preset] { return preset.Apply(); });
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

CCharString CAudioPluginSkinGUI::AskForFile(GUI::Dialogs::CFileDialog& dialog) {
    const CLife instance = m_instanceLife;
    char* chosen = nullptr;
    const bool confirmed = dialog.Show(&m_host, chosen);
    const CCharString path(chosen, true);
    return confirmed && !instance.expired() ? path : CCharString();
}

void CAudioPluginSkinGUI::LoadPresetFile() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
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

void CAudioPluginSkinGUI::LoadNextPreset() {
    if (IPresetsManager* presets = m_connections.GetPresetsManager())
        LoadPreset([presets] { return presets->SelectNextPreset(); });
}

void CAudioPluginSkinGUI::LoadPreviousPreset() {
    if (IPresetsManager* presets = m_connections.GetPresetsManager())
        LoadPreset([presets] { return presets->SelectPreviousPreset(); });
}

bool CAudioPluginSkinGUI::SavePreset(const std::function<bool()>& save) {
    // The file has it that nothing has changed since.
    const bool wasModified = m_modified;
    SetModified(false);
    if (save())
        return true;
    SetModified(wasModified);
    GUI::OS::ShowErrorMessage(GetView(), "Could not save preset file.", "Save Preset Error");
    return false;
}

void CAudioPluginSkinGUI::SavePresetFile() {
    // Another preset may have come a moment ago, which must not replace the file of the last one.
    RefreshPresetInfo();
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (presets && !m_presetPath.IsEmpty())
        SavePreset([presets, path = m_presetPath] { return presets->SavePreset(path.GetString()); });
}

void CAudioPluginSkinGUI::SavePresetFileAs() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (!presets)
        return;
    GUI::Dialogs::CFileSaveDialog dialog;
    dialog.SetTitle("Save Preset As");
    dialog.SetInitialFileName(ProposePresetFile(m_presetName.GetString()).GetString());
    dialog.SetFilter(kFilterName, kFilter);
    dialog.SetDefaultExtension(kExtension);
    const CCharString path = AskForFile(dialog);
    if (!path.IsEmpty() && SavePreset([&] { return presets->SavePreset(path.GetString()); }))
        RecordHistoryState();
}

void CAudioPluginSkinGUI::SaveUserDefaultPreset() {
    IPresetsManager* presets = m_connections.GetPresetsManager();
    if (presets && SavePreset([presets] { return presets->SaveDefaultPreset(); }))
        RecordHistoryState();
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
