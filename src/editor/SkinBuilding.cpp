// How the editor turns its skin file into a running skin, and what it does when that fails.

#include <utility>

#include "audio/IMIDICCSetting.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "core/FilePath.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"
#include "editor/AudioPluginSkinGUI.h"
#include "editor/MIDIAutomSetupCommand.h"
#include "gui/OS.h"
#include "gui/osx/FileDialog.h"
#include "math/ValueType.h"
#include "plugin/ExposePluginObjects.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IAudioPluginModel.h"
#include "plugin/IMIDIController.h"
#include "SkinEngine/model/ModelMerging.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kChooseAnother = "Could not load skin. Please choose a valid skin file or cancel.";

}

bool CAudioPluginSkinGUI::BuildSkin(const CCharString& path) {
    m_window.Close();
    m_controlSetups.clear();

    Containers::CNamedAttributes& variables = m_window.GetPresetVariables();
    DefinePluginConstants(m_connections, variables);
    variables.CopyFrom(m_skinConstants);

    const AppEngine::ISkinModelExposure* usedNames = m_window.PreParseModel(path.GetString());
    if (!usedNames)
        return false;

    ExposeEditor(*usedNames);
    ExposeControlSetups(*usedNames);
    AppEngine::ISkinModel& model = m_window.GetSkinUI().GetSkinModel();
    ExposePluginObjects(m_connections, model, usedNames, &m_window.GetModelChangeListener(), &m_window.GetTrackedChangeListener(),
                        &m_inputDefaultsOff, &m_outputDefaultsOff, m_hosted);
    if (const IAudioPluginModel* plugin = m_connections.GetAudioPluginModel())
        for (AppEngine::ISkinModel* source : {plugin->GetPluginModel(), plugin->GetSharedModel(), plugin->GetGlobalModel()})
            if (source)
                AppEngine::ExposeModelObjects(model, *source, usedNames);

    return m_window.Open(m_host, path.GetString(), true);
}

void CAudioPluginSkinGUI::ExposeEditor(const AppEngine::ISkinModelExposure& usedNames) {
    AppEngine::ISkinModel& model = m_window.GetSkinUI().GetSkinModel();
    const struct {
        const char* name;
        IConstAction* action;
    } actions[] = {
        {"OpenMenu", &m_openMenu},
        {"OpenPresetsMenu", &m_openPresetsMenu},
        {"DisplayAbout", &m_about},
        {"OpenManual", &m_manual},
        {"OpenWebsite", &m_website},
        {"Undo", m_undo.get()},
        {"Redo", m_redo.get()},
        {"LoadPreset", &m_loadPreset},
        {"SavePreset", &m_saveAs},
        {"SaveCurrentPreset", &m_save},
        {"SaveAsDefaultPreset", &m_saveUserDefault},
        {"NextPreset", &m_nextPreset},
        {"PreviousPreset", &m_previousPreset},
        {"ResetPresetMIDISettings", &m_resetMIDISettings},
    };
    for (const auto& each : actions)
        if (each.action)
            model.AddAction(each.name, each.action, &usedNames, false);

    if (usedNames.IsExposed("current_preset.name")) {
        auto* const name = new DataModel::TConstCaptureValueWrapper(this, &CAudioPluginSkinGUI::GetCurrentPresetName,
                                                                    &m_presetNameEvent);
        name->GetWritableInfo().SetName("Preset Name");
        name->GetWritableInfo().SetDefaultValue("No Name");
        model.AddConstStringLink("current_preset.name", name, &usedNames, true);
    }
    if (usedNames.IsExposed("current_preset.modified")) {
        auto* const modified = new DataModel::TConstCaptureValueWrapper(this, &CAudioPluginSkinGUI::IsModified, &m_modifiedEvent);
        modified->GetWritableInfo() = DataModel::Objects::CParamInfo(DataModel::Objects::kTwoState, 0.0, 1.0, 0.0, "Preset Modified",
                                                                     "", "");
        model.AddConstParamLink("current_preset.modified", modified, &usedNames, true);
    }
}

void CAudioPluginSkinGUI::ExposeControlSetups(const AppEngine::ISkinModelExposure& usedNames) {
    IMIDIController* controller = m_connections.GetMIDIController();
    if (!controller || !m_lastMIDIMessage)
        return;
    AppEngine::CGUISkinData& skinUI = m_window.GetSkinUI();
    const auto expose = [&](auto* params, Containers::IVector<IMIDICCSetting>& settings, const char* kind, EMIDIDirection direction,
                            Core::TIValue<bool>* followDefaults) {
        for (int i = 0; params && i < settings.GetCount() && i < params->GetCount(); ++i) {
            CCharString name;
            name.Format("Show_dsp.%s%d_ControlSetup", kind, i);
            if (!usedNames.IsExposed(name.GetString()))
                continue;
            SControlSetup& setup = m_controlSetups.emplace_back();
            const CMIDIAutomSetupCommand::SParameter parameter{settings.Get(i), params->Get(i).GetInfo(), direction, followDefaults};
            setup.command = std::make_unique<CMIDIAutomSetupCommand>(m_window, parameter, *m_lastMIDIMessage, skinUI,
                                                                     m_modelChangeRelay);
            setup.action = std::make_unique<DataModel::Objects::CAction>(setup.command.get(), false);
            skinUI.GetSkinModel().AddAction(name.GetString(), setup.action.get(), &usedNames, false);
        }
    };
    expose(m_connections.GetInputParams(), controller->GetInputSettings(), "input", EMIDIDirection::Input,
           m_connections.GetMIDIInputDefault());
    expose(m_connections.GetOutputParams(), controller->GetOutputSettings(), "output", EMIDIDirection::Output,
           m_connections.GetMIDIOutputDefault());
}

CAudioPluginSkinGUI::CLife CAudioPluginSkinGUI::BeginSkinLoad() {
    m_skinLoad = std::make_shared<char>();
    return m_skinLoad;
}

bool CAudioPluginSkinGUI::LoadSkinOrReport() {
    if (!IsOpen())
        return false;
    const CLife load = BeginSkinLoad();
    m_skinChanged = false;
    FollowGlobalSkin();
    bool global = UsesGlobalSkin();
    if (BuildSkin(GetSkinFile()))
        return !load.expired();

    // Each of these steps may wait for the user.
    const auto tell = [&](auto* show, const char* text, const char* title) {
        if (!load.expired())
            show(GetView(), text, title);
    };
    const auto fallBackTo = [&](auto getPath) {
        if (load.expired())
            return false;
        const CCharString path = getPath();
        if (!BuildSkin(path) || load.expired())
            return false;
        SetSkin(path.GetString(), global);
        return true;
    };
    const auto getFactorySkinFile = [this] {
        const IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
        return settings ? CCharString(settings->GetDefaultSkinFile(), true) : GetSkinFile();
    };

    tell(GUI::OS::ShowErrorMessage, kChooseAnother, "Error");
    bool loaded = !load.expired() && ChooseSkinFile(load, global);
    if (!loaded && !std::exchange(global, true)) {
        tell(GUI::OS::ShowInformationMessage, "Loading global skin.", "Information");
        loaded = fallBackTo([this] { return GetGlobalSkinFile(); });
        if (!loaded)
            tell(GUI::OS::ShowErrorMessage, "Could not load global skin. Loading factory default skin instead.", "Error");
    }
    if (!loaded && !fallBackTo(getFactorySkinFile)) {
        tell(GUI::OS::ShowErrorMessage, "Could not load factory default skin. Please reinstall the software.", "Error");
        return false;
    }

    // What has worked is the global skin from now on.
    IAudioPluginDefaultSettings* settings = m_connections.GetDefaultSettings();
    const CCharString path = GetSkinFile();
    if (settings && global && !(path == GetGlobalSkinFile())) {
        settings->SetSkinFile(path.GetString());
        SaveDefaultSettings();
    }
    return !load.expired();
}

bool CAudioPluginSkinGUI::ChooseSkinFile(const CLife& load, bool global) {
    const CCharString proposed = GetSkinFile();
    while (!load.expired()) {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTitle(global ? "Choose global skin" : "Choose skin for current preset");
        dialog.SetFilter("Skin Files (*.xml)", "*.xml");
        if (System::CFilePath::Exists(proposed.GetString()))
            dialog.SetInitialFileName(proposed.GetString());
        char* chosen = nullptr;
        if (!dialog.Show(&m_host, chosen))
            break;
        const CCharString path(chosen, true);
        const bool loaded = !load.expired() && BuildSkin(path);
        if (load.expired())
            break;
        if (loaded) {
            SetSkin(path.GetString(), global);
            return true;
        }
        GUI::OS::ShowErrorMessage(GetView(), kChooseAnother, "Error");
    }
    return false;
}

}
