#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "core/DynamicObject.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/IHistoryManager.h"
#include "editor/AudioPluginSkinGUI.h"
#include "hosting/IAudioPluginPropertyValue.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/Teardown.h"
#include "platform/foundation/Values.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "tests/platform/appkit/Windows.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

namespace Nexel::Audio::Plugin {

/// Its first property can hold a plug-in.
class CHostingProcessor : public Tests::CTestProcessor {
public:
    CHostingProcessor() {
        CoreUtilities::TDynamicCollection<DataModel::Objects::CCustomPropertyInfo, DataModel::Objects::IConstCustomPropertyInfo> infos(
            1);
        SetInputCustomPropertiesInfo(infos);
    }
};

/// Null when the instance holds none.
inline IAudioPlugin* GetHostedPlugin(Tests::CInstanceHost& host) {
    const std::unique_ptr<const DataModel::Objects::IDynamicPropertyValue> value(
        host.instance.GetConnections().GetInputCustomProperties()->Get(0).GetValue());
    const auto* hosted = Runtime::QueryObject<PluginHost::IAudioPluginPropertyValue>(*value);
    return hosted && hosted->GetPluginItem() ? hosted->GetPluginItem()->Get() : nullptr;
}

/// What a bundle does last.
struct SBundleEnd {
    ~SBundleEnd() { AppKit::Teardown::RunPending(); }
};

/// An instance whose open skin is a button for the loader and, in its last 10 of 100 lines, a switch for the bypass. Whatever shows
/// the windows must be there before it.
class CHostingEditor {
protected:
    CHostingEditor() {
        std::ofstream(folder + "/main.xml")
            << "<SKIN><MODEL><PARAM id='bypass' min='0' max='1' default='0'/><PROPERTY id='map' persistent='true'/>"
               "<ACTION type='load_plugin_action' id='load' plugin_property_id='dsp.input_property0' display_prefix='Slot: '"
               " plugin_bypass_param_id='bypass' param_mapping_property_id='map' mapping_parameters_ids='dsp.input1'"
               " generic_editor_skin_path='"
            << folder
            << "/generic.xml'/></MODEL><COLUMN spacing='0' margin='0'>"
               "<INVISIBLE_ACTION_BUTTON action_id='load' width='200' height='90'/>"
               "<INVISIBLE_PARAM_TOGGLE_SWITCH param_id='bypass' width='200' height='10'/></COLUMN></SKIN>";
        std::ofstream(folder + "/generic.xml")
            << "<SKIN><LAYER_STACK width='150' height='80'><TEXT value='$PLUGIN_NAME$'/></LAYER_STACK></SKIN>";
        editor.SetConnections(&host.instance.GetConnections());
        editor.SetSkinFile((folder + "/main.xml").c_str());
        EXPECT_TRUE(editor.Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
        editor.Show(true);
    }
    ~CHostingEditor() { std::filesystem::remove_all(folder); }

    /// With the user's preferences, which say where the VST plug-ins are.
    std::unique_ptr<Tests::CInstanceHost> CreateInstance() const {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/global.xml") << "<MODEL><STRING id='vst_plugins_path' default='" TEST_PLUGINS
                                                 "' exposed='true'/></MODEL>";
        auto created = std::make_unique<Tests::CInstanceHost>(new CHostingProcessor, nullptr, nullptr, nullptr,
                                                              CPluginSettingsRecord(), "", folder + "/global.xml");
        created->AudioInit();
        return created;
    }
    /// The editor's window; none while it is closed.
    static AppKit::Window* FindWindow(const std::string& title) {
        const auto* windows = Foundation::Cast<Foundation::Array>(AppKit::Application::Get().GetWindows());
        for (int i = 0; i < windows->GetCount(); ++i)
            if (auto* shown = Foundation::Cast<AppKit::Window>(windows->Get(i));
                shown->IsVisible() && Foundation::GetText(shown->GetTitle()) == title)
                return shown;
        return nullptr;
    }
    Serialization::IHistoryManager& GetHistory() { return *host.instance.GetConnections().GetHistoryManager(); }

    const SBundleEnd end;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({20, 20, 300, 200});
    std::string folder = testing::TempDir() + "hosted-" + std::to_string(getpid());
    std::unique_ptr<Tests::CInstanceHost> instance = CreateInstance();
    Tests::CInstanceHost& host = *instance;
    CAudioPluginSkinGUI editor;
};

}
