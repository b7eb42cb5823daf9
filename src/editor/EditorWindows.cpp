#include "editor/EditorWindows.h"

#include "audio/MIDICCMessage.h"
#include "audio/MIDICCSetting.h"
#include "core/CallbackHelper.h"
#include "core/DynamicCollection.h"
#include "core/FilePath.h"
#include "core/FunctionCommand.h"
#include "core/Value.h"
#include "datamodel/CaptureText.h"
#include "datamodel/IProductInfo.h"
#include "editor/GUISkinAboutDialog.h"
#include "editor/PluginSettingsDialog.h"
#include "editor/SkinBuilder.h"
#include "editor/SkinChoice.h"
#include "editor/SkinLoader.h"
#include "editor/WebHost.h"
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

CEditorWindows::CEditorWindows(SEditorFrame& frame, const CSkinChoice& choice, const CSkinBuilder& builder, CSkinLoader& loader)
    : m_frame(frame),
      m_choice(choice),
      m_builder(builder),
      m_loader(loader),
      m_about(frame.host.GetThreadInvoker(), this, &CEditorWindows::DisplayAbout) {
    m_about.GetWritableInfo().SetName("About");
}

void CEditorWindows::RunWindow(GUI::CWindow& window, const std::function<void()>& run) {
    if (!m_frame.IsOpen())
        return;
    Core::CFunctionCommand close([&window] { window.DestroySystemObject(); });
    const CoreUtilities::CCallbackHelper listener(m_closeEvent, &close);
    GUI::CenterWindow(window);
    window.Show(true);
    run();
}

bool CEditorWindows::RunSettingsDialog(CPluginSettingsDialog& dialog, const char* title, Serialization::CMemDataObject& state) {
    CCharString fullTitle(title);
    if (const DataModel::Objects::IConstProductInfo* product = m_frame.connections.GetProductInfo())
        fullTitle.Format("%s %s", product->GetName(), title);
    dialog.Show(false);
    if (!m_frame.IsOpen() || !dialog.Create(m_frame.host))
        return false;
    dialog.SetTitle(fullTitle.GetString());
    dialog.DeSerialize(state);
    bool accepted = false;
    RunWindow(dialog, [&] { accepted = dialog.RunModal(); });
    state.Clear();
    dialog.Serialize(state);
    return accepted;
}

void CEditorWindows::OpenPresetSettings() {
    IMIDIController* controller = m_frame.connections.GetMIDIController();
    if (!controller)
        return;
    const IConstMIDICCMessage& lastMessage = *m_builder.GetLastMIDIMessage();
    const TParams inputs(m_frame.connections.GetInputParams());
    const TParams outputs(m_frame.connections.GetOutputParams());

    DataModel::CCaptureText skinFile(m_choice.GetSkinFile().GetString());
    CSettings inputSettings(controller->GetInputSettings());
    CSettings outputSettings(controller->GetOutputSettings());
    Core::TValue<bool> useGlobalSkin(m_choice.UsesGlobalSkin());
    Core::TValue<bool> inputDefault(GetFlag(m_frame.connections.GetMIDIInputDefault()));
    Core::TValue<bool> outputDefault(GetFlag(m_frame.connections.GetMIDIOutputDefault()));
    CPluginSettingsDialog dialog({.general = {skinFile, &useGlobalSkin, nullptr},
                                  .inputs = {inputs, inputSettings, lastMessage, &inputDefault},
                                  .outputs = {outputs, outputSettings, lastMessage, &outputDefault}});
    if (!RunSettingsDialog(dialog, "Current Preset Settings", m_presetSettingsState))
        return;

    m_frame.UpdateHistoryState();
    const IAudioPluginDefaultSettings* defaults = m_frame.connections.GetDefaultSettings();
    if (inputDefault.GetValue() && defaults)
        defaults->GetInputCCSettings(controller->GetInputSettings());
    else
        CopyMIDICCSettings(inputSettings, controller->GetInputSettings());
    if (outputDefault.GetValue() && defaults)
        defaults->GetOutputCCSettings(controller->GetOutputSettings());
    else
        CopyMIDICCSettings(outputSettings, controller->GetOutputSettings());
    if (Core::TIValue<bool>* follows = m_frame.connections.GetMIDIInputDefault())
        follows->SetValue(inputDefault.GetValue());
    if (Core::TIValue<bool>* follows = m_frame.connections.GetMIDIOutputDefault())
        follows->SetValue(outputDefault.GetValue());

    const bool global = useGlobalSkin.GetValue();
    m_loader.ChangeSkin(global ? m_choice.GetGlobalSkinFile().GetString() : skinFile.GetValue(), global);
}

void CEditorWindows::OpenGlobalSettings() {
    IAudioPluginDefaultSettings* defaults = m_frame.connections.GetDefaultSettings();
    if (!defaults)
        return;
    const CMIDICCMessage noMessage;
    const IConstMIDICCMessage* received = m_builder.GetLastMIDIMessage();
    const IConstMIDICCMessage& lastMessage = received ? *received : noMessage;
    const TParams inputs(m_frame.connections.GetInputParams());
    const TParams outputs(m_frame.connections.GetOutputParams());

    DataModel::CCaptureText skinFile(m_choice.GetGlobalSkinFile().GetString());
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

    m_frame.UpdateHistoryState();
    defaults->SetInputCCSettings(inputSettings);
    defaults->SetOutputCCSettings(outputSettings);
    defaults->SetSkinFile(skinFile.GetValue());
    defaults->SetOutputRefreshRate(refreshRate.GetValue());
    m_frame.SaveDefaultSettings();
    if (m_choice.UsesGlobalSkin() && !(m_choice.GetSkinFile() == skinFile.GetValue()))
        m_loader.ChangeSkin(skinFile.GetValue(), true);
}

void CEditorWindows::DisplayAbout() {
    const DataModel::Objects::IConstProductInfo* product = m_frame.connections.GetProductInfo();
    const IAudioPluginDataPath* dataPath = m_frame.connections.GetDataPath();
    if (dataPath && System::CFilePath::Exists(dataPath->GetAboutFilePath())) {
        AppEngine::CGUISkinAboutDialog dialog(dataPath->GetAboutFilePath());
        dialog.Show(false);
        if (product)
            dialog.SetProductInfo(*product);
        dialog.SetSkinVariable("SKIN_NAME", *m_frame.window.GetName() ? m_frame.window.GetName() : "No Name");
        dialog.SetSkinVariable("SKIN_AUTHOR", *m_frame.window.GetAuthor() ? m_frame.window.GetAuthor() : "Unknown");
        dialog.SetSkinVariable("SKIN_ENGINE_VERSION", m_frame.window.GetEngineLanguageVersion());
        if (dialog.Create(m_frame.host))
            return RunWindow(dialog, [&dialog] { dialog.RunModal(); });
        if (!m_frame.IsOpen())
            return;
    }

    CCharString title("About This Plug-in"), text(GetWebHost());
    if (product) {
        title.Format("About %s", product->GetName());
        text.Format("%s\nVersion %s\n%s\n%s", product->GetName(), product->GetVersion(), product->GetCopyright(), GetWebHost());
    }
    GUI::OS::ShowInformationMessage(m_frame.GetView(), text.GetString(), title.GetString());
}

}
