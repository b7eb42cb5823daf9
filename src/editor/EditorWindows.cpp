// The windows that the editor's menu opens: settings and About.

#include "audio/MIDICCMessage.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "audio/MIDICCSetting.h"
#include "core/CallbackHelper.h"
#include "core/DynamicCollection.h"
#include "core/FilePath.h"
#include "core/FunctionCommand.h"
#include "core/Value.h"
#include "datamodel/CaptureText.h"
#include "datamodel/IProductInfo.h"
#include "editor/AudioPluginSkinGUI.h"
#include "editor/GUISkinAboutDialog.h"
#include "editor/PluginSettingsDialog.h"
#include "gui/OS.h"
#include "plugin/CopyMIDICCSettings.h"
#include "plugin/IAudioPluginDataPath.h"
#include "plugin/IAudioPluginDefaultSettings.h"
#include "plugin/IMIDIController.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

using CSettings = CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting>;
using IConstParams = Containers::IConstVector<DataModel::IConstCaptureParam>;

/// The parameters as the settings dialog lists them. There may be none.
template <class Params>
class TParams : public IConstParams {
public:
    explicit TParams(const Params* params) : m_params(params) {}
    int GetCount() const override { return m_params ? m_params->GetCount() : 0; }
    const DataModel::IConstCaptureParam& Get(int index) const override { return m_params->Get(index); }

private:
    const Params* m_params;
};

bool GetFlag(const Core::TIValue<bool>* value) {
    return value && value->GetValue();
}

}

void CAudioPluginSkinGUI::RunWindow(GUI::CWindow& window, const std::function<void()>& run) {
    const std::shared_ptr<Core::CEventProvider> closeEvent = m_closeEvent;
    Core::CFunctionCommand close([&window] { window.DestroySystemObject(); });
    const CoreUtilities::CCallbackHelper listener(*closeEvent, &close);
    GUI::CenterWindow(window);
    window.Show(true);
    run();
}

bool CAudioPluginSkinGUI::RunSettingsDialog(CPluginSettingsDialog& dialog, const char* title, Serialization::CMemDataObject& state) {
    CCharString fullTitle(title);
    if (const DataModel::Objects::IConstProductInfo* product = m_connections.GetProductInfo())
        fullTitle.Format("%s %s", product->GetName(), title);
    dialog.Show(false);
    if (!IsOpen() || !dialog.Create(m_host))
        return false;
    dialog.SetTitle(fullTitle.GetString());
    dialog.DeSerialize(state);
    const CLife instance = m_instanceLife;
    bool accepted = false;
    RunWindow(dialog, [&] { accepted = dialog.RunModal(); });
    if (instance.expired())
        return false;
    state.Clear();
    dialog.Serialize(state);
    return accepted;
}

void CAudioPluginSkinGUI::OpenPresetSettings() {
    IMIDIController* controller = m_connections.GetMIDIController();
    if (!controller)
        return;
    const TParams inputs(m_connections.GetInputParams());
    const TParams outputs(m_connections.GetOutputParams());

    DataModel::CCaptureText skinFile(GetSkinFile().GetString());
    CSettings inputSettings(controller->GetInputSettings());
    CSettings outputSettings(controller->GetOutputSettings());
    Core::TValue<bool> useGlobalSkin(UsesGlobalSkin());
    Core::TValue<bool> inputDefault(GetFlag(m_connections.GetMIDIInputDefault()));
    Core::TValue<bool> outputDefault(GetFlag(m_connections.GetMIDIOutputDefault()));
    CPluginSettingsDialog dialog({.general = {skinFile, &useGlobalSkin, nullptr},
                                  .inputs = {inputs, inputSettings, *m_lastMIDIMessage, &inputDefault},
                                  .outputs = {outputs, outputSettings, *m_lastMIDIMessage, &outputDefault}});
    if (!RunSettingsDialog(dialog, "Current Preset Settings", m_presetSettingsState))
        return;

    const IAudioPluginDefaultSettings* defaults = m_connections.GetDefaultSettings();
    if (inputDefault.GetValue() && defaults)
        defaults->GetInputCCSettings(controller->GetInputSettings());
    else
        CopyMIDICCSettings(inputSettings, controller->GetInputSettings());
    if (outputDefault.GetValue() && defaults)
        defaults->GetOutputCCSettings(controller->GetOutputSettings());
    else
        CopyMIDICCSettings(outputSettings, controller->GetOutputSettings());
    // Only now: a change of a setting ends that it follows the defaults.
    if (Core::TIValue<bool>* follows = m_connections.GetMIDIInputDefault())
        follows->SetValue(inputDefault.GetValue());
    if (Core::TIValue<bool>* follows = m_connections.GetMIDIOutputDefault())
        follows->SetValue(outputDefault.GetValue());

    const bool global = useGlobalSkin.GetValue();
    ChangeSkin(global ? GetGlobalSkinFile().GetString() : skinFile.GetValue(), global);
}

void CAudioPluginSkinGUI::OpenGlobalSettings() {
    IAudioPluginDefaultSettings* defaults = m_connections.GetDefaultSettings();
    if (!defaults)
        return;
    const CMIDICCMessage noMessage;
    const IConstMIDICCMessage& lastMessage = m_lastMIDIMessage ? static_cast<const IConstMIDICCMessage&>(*m_lastMIDIMessage)
                                                               : noMessage;
    const TParams inputs(m_connections.GetInputParams());
    const TParams outputs(m_connections.GetOutputParams());

    DataModel::CCaptureText skinFile(GetGlobalSkinFile().GetString());
    CSettings inputSettings(inputs.GetCount());
    CSettings outputSettings(outputs.GetCount());
    defaults->GetInputCCSettings(inputSettings);
    defaults->GetOutputCCSettings(outputSettings);
    Core::TValue<double> refreshRate(defaults->GetOutputRefreshRate());
    CPluginSettingsDialog dialog({.general = {skinFile, nullptr, &refreshRate},
                                  .inputs = {inputs, inputSettings, lastMessage, nullptr},
                                  .outputs = {outputs, outputSettings, lastMessage, nullptr}});
    if (!RunSettingsDialog(dialog, "Global Settings", m_globalSettingsState))
        return;

    defaults->SetInputCCSettings(inputSettings);
    defaults->SetOutputCCSettings(outputSettings);
    defaults->SetSkinFile(skinFile.GetValue());
    defaults->SetOutputRefreshRate(refreshRate.GetValue());
    const CLife instance = m_instanceLife;
    SaveDefaultSettings();
    if (!instance.expired() && UsesGlobalSkin() && !(GetSkinFile() == skinFile.GetValue()))
        ChangeSkin(skinFile.GetValue(), true);
}

void CAudioPluginSkinGUI::DisplayAbout() {
    const DataModel::Objects::IConstProductInfo* product = m_connections.GetProductInfo();
    const IAudioPluginDataPath* dataPath = m_connections.GetDataPath();
    if (dataPath && System::CFilePath::Exists(dataPath->GetAboutFilePath())) {
        AppEngine::CGUISkinAboutDialog dialog(dataPath->GetAboutFilePath());
        dialog.Show(false);
        if (product)
            dialog.SetProductInfo(*product);
        dialog.SetSkinVariable("SKIN_NAME", *m_window.GetName() ? m_window.GetName() : "No Name");
        dialog.SetSkinVariable("SKIN_AUTHOR", *m_window.GetAuthor() ? m_window.GetAuthor() : "Unknown");
        dialog.SetSkinVariable("SKIN_ENGINE_VERSION", m_window.GetEngineLanguageVersion());
        const CLife instance = m_instanceLife;
        if (dialog.Create(m_host))
            return RunWindow(dialog, [&dialog] { dialog.RunModal(); });
        if (instance.expired())
            return;
    }

    CCharString title("About This Plug-in"), text(kWebHost);
    if (product) {
        title.Format("About %s", product->GetName());
        text.Format("%s\nVersion %s\n%s\n%s", product->GetName(), product->GetVersion(), product->GetCopyright(), kWebHost);
    }
    GUI::OS::ShowInformationMessage(GetView(), text.GetString(), title.GetString());
}

}
