#include "editor/SkinBuilder.h"

#include <utility>

#include "audio/IMIDICCSetting.h"
#include "audio/MIDICCMessage.h"
#include "audio/MIDICCMessageTimerProxy.h"
#include "datamodel/Action.h"
#include "datamodel/AppNamedObjectsMTProxyFactory.h"
#include "editor/AudioPluginSkinGUI.h"
#include "editor/MIDIAutomSetupCommand.h"
#include "hosting/LoadAudioPluginAction.h"
#include "platform/appkit/Teardown.h"
#include "plugin/ExposePluginObjects.h"
#include "plugin/IAudioPluginModel.h"
#include "plugin/IMIDIController.h"
#include "SkinEngine/model/ModelMerging.h"
#include "SkinEngine/model/SkinModel.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kLoadPluginAction = "load_plugin_action";

}

CSkinBuilder::CSkinBuilder(SEditorFrame& frame, CExpose exposeEditor) : m_frame(frame), m_exposeEditor(std::move(exposeEditor)) {}

CSkinBuilder::~CSkinBuilder() = default;

void CSkinBuilder::Connect() {
    RegisterPluginLoader();
    if (IMIDIController* controller = m_frame.connections.GetMIDIController())
        m_lastMIDIMessage = std::make_unique<CConstMIDICCMessageTimerProxy>(controller->GetLastCCMessage(),
                                                                            *m_frame.window.GetTimerProvider());
}

void CSkinBuilder::Disconnect() {
    m_lastMIDIMessage.reset();
    m_frame.window.GetModelFactory().RemoveActionFactory(kLoadPluginAction);
    m_hostedPreferences.reset();
}

const IConstMIDICCMessage* CSkinBuilder::GetLastMIDIMessage() const {
    return m_lastMIDIMessage.get();
}

bool CSkinBuilder::BuildSkin(const CCharString& path) {
    RemoveSkin();
    // A skin runs commands as soon as it is there.
    const AppKit::Teardown::Hold hold;

    Containers::CNamedAttributes& variables = m_frame.window.GetPresetVariables();
    DefinePluginConstants(m_frame.connections, variables);
    variables.CopyFrom(m_skinConstants);

    const AppEngine::ISkinModelExposure* usedNames = m_frame.window.PreParseModel(path.GetString());
    if (!usedNames)
        return false;

    AppEngine::ISkinModel& model = m_frame.window.GetSkinUI().GetSkinModel();
    m_exposeEditor(model, *usedNames);
    ExposeControlSetups(*usedNames);
    ExposePluginObjects(m_frame.connections, model, usedNames, &m_frame.window.GetModelChangeListener(),
                        &m_frame.window.GetEdits().GetChangeListener(), &m_inputDefaultsOff, &m_outputDefaultsOff, m_hosted);
    if (const IAudioPluginModel* plugin = m_frame.connections.GetAudioPluginModel())
        for (AppEngine::ISkinModel* source : {plugin->GetPluginModel(), plugin->GetSharedModel(), plugin->GetGlobalModel()})
            if (source)
                AppEngine::ExposeModelObjects(model, *source, usedNames);

    return m_frame.window.Open(m_frame.host, path.GetString(), true);
}

void CSkinBuilder::RemoveSkin() {
    // What is edited there is a gesture of the skin.
    for (Core::IDisconnect* setup : std::exchange(m_openSetups, {}))
        setup->Disconnect();
    m_frame.window.Close();
    m_controlSetups.clear();
}

void CSkinBuilder::ExposeControlSetups(const AppEngine::ISkinModelExposure& usedNames) {
    using CSetupCommand = CAudioPluginSkinGUI::CMIDIAutomSetupCommand;
    IMIDIController* controller = m_frame.connections.GetMIDIController();
    if (!controller || !m_lastMIDIMessage)
        return;
    AppEngine::CGUISkinData& skinUI = m_frame.window.GetSkinUI();
    const auto expose = [&](auto* params, Containers::IVector<IMIDICCSetting>& settings, const char* kind, EMIDIDirection direction,
                            Core::TIValue<bool>* followDefaults) {
        for (int i = 0; params && i < settings.GetCount() && i < params->GetCount(); ++i) {
            CCharString name;
            name.Format("Show_dsp.%s%d_ControlSetup", kind, i);
            if (!usedNames.IsExposed(name.GetString()))
                continue;
            const CSetupCommand::SParameter parameter{settings.Get(i), params->Get(i).GetInfo(), direction, followDefaults};
            auto* const command = new CSetupCommand(m_frame.window, parameter, *m_lastMIDIMessage, skinUI, m_modelChangeRelay);
            m_controlSetups.push_back(std::make_unique<DataModel::Objects::CAction>(command, true));
            m_openSetups.push_back(command);
            skinUI.GetSkinModel().AddAction(name.GetString(), m_controlSetups.back().get(), &usedNames, false);
        }
    };
    expose(m_frame.connections.GetInputParams(), controller->GetInputSettings(), "input", EMIDIDirection::Input,
           m_frame.connections.GetMIDIInputDefault());
    expose(m_frame.connections.GetOutputParams(), controller->GetOutputSettings(), "output", EMIDIDirection::Output,
           m_frame.connections.GetMIDIOutputDefault());
}

void CSkinBuilder::RegisterPluginLoader() {
    const IAudioPluginModel* model = m_frame.connections.GetAudioPluginModel();
    if (AppEngine::ISkinModel* objects = model ? model->GetGlobalModel() : nullptr)
        m_hostedPreferences = std::make_unique<AppEngine::CAppNamedObjectsMTProxyFactory>(objects->GetObjects(),
                                                                                          objects->GetThreadInvoker(), nullptr);
    const auto createGenericEditor = [](const char* skinFile) {
        auto editor = std::make_unique<CAudioPluginSkinGUI>();
        editor->SetHostedMode(true);
        editor->SetSkinFile(skinFile);
        return std::unique_ptr<ICustomPluginGUI>(std::move(editor));
    };
    m_frame.window.GetModelFactory().AddActionFactory(
        kLoadPluginAction,
        new PluginHost::CLoadAudioPluginActionFactory(
            {&m_frame.window.GetSkinUI(), &m_modelChangeRelay, m_hostedPreferences.get(), createGenericEditor}),
        true);
}

void CSkinBuilder::NotifyModelChanged() {
    m_frame.window.GetModelChangeListener().Execute();
    m_frame.window.GetEdits().GetChangeListener().Execute();
}

void CSkinBuilder::ClearInputFollowDefaults() {
    if (Core::TIValue<bool>* follows = m_frame.connections.GetMIDIInputDefault())
        follows->SetValue(false);
}

void CSkinBuilder::ClearOutputFollowDefaults() {
    if (Core::TIValue<bool>* follows = m_frame.connections.GetMIDIOutputDefault())
        follows->SetValue(false);
}

}
