#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "core/DynamicObject.h"
#include "datamodel/CustomPropertyInfo.h"
#include "editor/AudioPluginSkinGUI.h"
#include "hosting/vst/VSTPluginPropertyValue.h"
#include "platform/appkit/Driver.h"
#include "plugin/IAudioPlugin.h"
#include "plugin/IAudioProcessor.h"
#include "tests/editor/DialogFixture.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

namespace Nexel::Audio::Plugin {
namespace {

using namespace DataModel::Objects;

/// Its first property can hold a plug-in.
class CHostingProcessor : public Tests::CTestProcessor {
public:
    CHostingProcessor() {
        CoreUtilities::TDynamicCollection<CCustomPropertyInfo, IConstCustomPropertyInfo> infos(1);
        SetInputCustomPropertiesInfo(infos);
    }
};

TEST(HostedPlugins, ShowAGenericEditorWhenTheyHaveNone) {
    AppKit::Driver driver;
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    const std::string folder = testing::TempDir() + "hosted-" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/main.xml")
        << "<SKIN><MODEL><PARAM id='show' min='0' max='1' default='1'/>"
           "<ACTION type='load_plugin_action' id='load' plugin_property_id='dsp.input_property0' plugin_show_editor_param_id='show'"
           " generic_editor_skin_path='"
        << folder << "/generic.xml'/></MODEL><LAYER_STACK width='200' height='100'>"
                     "<INVISIBLE_ACTION_BUTTON action_id='load' width='50' height='20' h_align='left' v_align='top'/></LAYER_STACK></SKIN>";
    std::ofstream(folder + "/generic.xml") << "<SKIN><LAYER_STACK width='150' height='80'><TEXT value='$PLUGIN_NAME$'/></LAYER_STACK></SKIN>";

    Tests::CInstanceHost host(new CHostingProcessor);
    host.AudioInit();
    {
        CAudioPluginSkinGUI editor;
        editor.SetConnections(&host.instance.GetConnections());
        editor.SetSkinFile((folder + "/main.xml").c_str());
        ASSERT_TRUE(editor.Open(Foundation::Send<Foundation::Object*>(window.Get(), "contentView"_sel)));
        driver.Wait(0.5);

        VSTHost::CVSTPluginPropertyValue value;
        ASSERT_TRUE(value.LoadPlugin(TEST_PLUGINS "/Tools.vst", 5));
        host.instance.GetConnections().GetInputCustomProperties()->Get(0).SetValue(value);
        driver.Wait(0.5);
        const auto* windows = Foundation::Cast<Foundation::Array>(AppKit::Application::Get().GetWindows());
        bool found = false;
        for (int i = 0; i < windows->GetCount(); ++i)
            if (auto* shown = Foundation::Cast<AppKit::Window>(windows->Get(i)); Foundation::GetText(shown->GetTitle()) == "Test Gain") {
                found = shown->IsVisible();
                EXPECT_EQ(Foundation::Cast<AppKit::View>(shown->GetContentView())->GetFrame().size, Foundation::Size(150, 80));
            }
        EXPECT_TRUE(found);
    }
    std::filesystem::remove_all(folder);
}

}
}
