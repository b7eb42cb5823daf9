// What the skins of this editor need to load plug-ins of other makers.

#include "datamodel/AppNamedObjectsMTProxyFactory.h"
#include "editor/AudioPluginSkinGUI.h"
#include "hosting/LoadAudioPluginAction.h"
#include "plugin/IAudioPluginModel.h"

namespace Nexel::Audio::Plugin {

void CAudioPluginSkinGUI::RegisterPluginLoader() {
    constexpr const char* kLoadPluginAction = "load_plugin_action";
    AppEngine::CSkinModelFactory& factory = m_window.GetModelFactory();
    factory.RemoveActionFactory(kLoadPluginAction);
    m_hostedPreferences.reset();

    const IAudioPluginModel* model = m_connections.GetAudioPluginModel();
    if (AppEngine::ISkinModel* objects = model ? model->GetGlobalModel() : nullptr)
        m_hostedPreferences = std::make_unique<AppEngine::CAppNamedObjectsMTProxyFactory>(objects->GetObjects(),
                                                                                          objects->GetThreadInvoker(), nullptr);
    const auto createGenericEditor = [](const char* skinFile) {
        auto editor = std::make_unique<CAudioPluginSkinGUI>();
        editor->SetHostedMode(true);
        editor->SetSkinFile(skinFile);
        return std::unique_ptr<ICustomPluginGUI>(std::move(editor));
    };
    factory.AddActionFactory(kLoadPluginAction,
                             new PluginHost::CLoadAudioPluginActionFactory(
                                 {&m_window.GetSkinUI(), &m_modelChangeRelay, m_hostedPreferences.get(), createGenericEditor}),
                             true);
}

}
