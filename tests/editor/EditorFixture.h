#pragma once

#include <thread>

#include "core/Clock.h"
#include "core/DynamicObject.h"
#include "core/Event.h"
#include "datamodel/IAction.h"
#include "editor/AudioPluginSkinGUI.h"
#include "platform/appkit/Menu.h"
#include "platform/appkit/Teardown.h"
#include "platform/foundation/Clock.h"
#include "plugin/IMIDIController.h"
#include "tests/editor/DialogFixture.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/UserHome.h"

namespace Nexel::Audio::Plugin {

/// The stereo processor with its editor in a host's window. All its files lie in a folder of the test.
///
/// The skins have a knob for the gain at (10, 10), and one for their own saved value "zoom" at (10, 40). Their widths tell them apart.
class EditorTest : public DialogTest {
protected:
    static constexpr int kDefaultWidth = 200;
    static constexpr int kWideWidth = 260;

    struct CFiles : CAudioPluginFilePathsBase {
        explicit CFiles(const Tests::CUserHome& home) {
            m_manualFile = (home / "manual.pdf").c_str();
            m_aboutFile = (home / "about.xml").c_str();
            m_legalFolder = (home / "Legal/").c_str();
            m_factorySkinsFolder = (home / "Skins/").c_str();
            m_defaultSkinFile = (home / "Skins/default.xml").c_str();
            m_factoryPresetsFolder = (home / "Presets/").c_str();
            m_modelFile = (home / "model.model").c_str();
            m_globalSettingsFile = (home / "global.pref").c_str();
            SetUserDataFolder((home / "User").c_str());
        }
    };

    struct SInstance {
        SInstance(const Tests::CUserHome& home, const CPluginSettingsRecord& settings)
            : config(home),
              internals(Describe(settings), config),
              params(internals.GetInputParamsInfo().GetCount()),
              outputs(internals.GetOutputParamsInfo().GetCount()) {
            for (int i = 0; i < params.GetCount(); ++i) {
                params.GetItem(i).GetWritableInfo() = internals.GetInputParamsInfo().Get(i);
                params.GetItem(i).SetValue(params.Get(i).GetInfo().GetDefaultValue());
            }
            for (int i = 0; i < outputs.GetCount(); ++i)
                outputs.GetItem(i).GetWritableInfo() = internals.GetOutputParamsInfo().Get(i);
            internals.Initialize(&params, &outputs, nullptr, nullptr);
        }
        ~SInstance() { internals.Shutdown(); }

        static CAudioPluginDescription Describe(const CPluginSettingsRecord& settings) {
            CAudioPluginDescription description;
            description.processor = new PluginsFilters::CMSLRDynamics;
            description.editor = new CAudioPluginSkinGUI;
            description.settings = settings;
            return description;
        }

        TAudioPluginConfig<CFiles> config;
        CAudioPluginInternalsBase internals;
        Tests::CInstanceHost::CParams params;
        CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::IConstCaptureParam,
                                          Containers::IVector<DataModel::IConstCaptureParam>,
                                          Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>
            outputs;
    };

    /// As the host adapter does it.
    struct SRemove {
        void operator()(SInstance* removed) const {
            removed->internals.GetEditor()->Close();
            AppKit::Teardown::Request([removed] { delete removed; });
        }
    };

    EditorTest() {
        // Glides take as long as the driver waits.
        static CDriverClock clock;
        System::SetClock(&clock);
        WriteSkin("Skins/default.xml", kDefaultWidth);
        WriteSkin("Skins/wide.xml", kWideWidth);
    }
    ~EditorTest() override {
        instance.reset();
        System::SetClock(nullptr);
    }

    void WriteSkin(const std::string& name, int width, const std::string& model = "", const std::string& content = "") {
        std::string widgets;
        for (const char* action : {"OpenMenu", "OpenPresetsMenu", "DisplayAbout", "Undo", "Redo", "LoadPreset", "SavePreset",
                                   "SaveCurrentPreset", "SaveAsDefaultPreset", "NextPreset", "PreviousPreset",
                                   "ResetPresetMIDISettings", "Show_dsp.input0_ControlSetup", "Show_dsp.output0_ControlSetup"})
            widgets += std::string("<INVISIBLE_ACTION_BUTTON display='false' action_id='") + action + "'/>";
        home.Write(
            name,
            "<SKIN layout_type='layer_stack' height='100' width='" + std::to_string(width) +
                "'><MODEL><PARAM id='zoom' min='0' max='10' default='1' persistent='true'/>" + model + "</MODEL>" + widgets +
                "<TEXT display='false' string_id='current_preset.name'/>"
                "<PARAM_TEXT display='false' param_id='current_preset.modified'/>"
                "<XYZ_PARAM_SCRATCH_PAD x_param_id='dsp.input1' x_pixel_range='100' width='80' height='20' h_position='0' v_position='0'/>"
                "<XYZ_PARAM_SCRATCH_PAD x_param_id='zoom' x_pixel_range='100' width='80' height='20' h_position='0' v_position='30'/>" +
                content + "</SKIN>");
    }
    void WritePreset(const std::string& name, double gain) {
        home.Write(name, "<Preset version='4' progName='" + std::filesystem::path(name).stem().string() + "'><inputParams p1='" +
                             std::to_string(gain) + "'/></Preset>");
    }

    void Create(const CPluginSettingsRecord& settings = {}) {
        instance.reset();
        instance.reset(new SInstance(home, settings));
        editor = dynamic_cast<CAudioPluginSkinGUI*>(instance->internals.GetEditor());
    }
    bool Open() {
        if (!instance)
            Create();
        const bool opened = editor->Open(content);
        if (opened)
            editor->Show(true);
        Settle();
        return opened;
    }
    /// Long enough for everything that goes by timers.
    void Settle() { driver.Wait(0.15); }

    Foundation::Object* GetView() { return static_cast<Foundation::Object*>(editor->GetNativeView()); }
    AppEngine::CGUISkinWindow* GetSkin() {
        const std::vector<AppKit::View*> views = Find<AppKit::View>(GetView());
        return views.empty() ? nullptr : dynamic_cast<AppEngine::CGUISkinWindow*>(GUI::GetWidgetOfView(views[0]));
    }
    /// That of the skin that is shown; 0 without one.
    int GetWidth() { return GetSkin() ? GetSkin()->GetSize().width : 0; }
    template <class I>
    I* FindObject(const char* name) {
        Runtime::IDynamicObject* object = GetSkin()->GetSkinUI().GetSkinModel().GetObjects().GetObject(name);
        return object ? Runtime::QueryObject<I>(*object) : nullptr;
    }
    double GetNumber(const char* name) { return FindObject<DataModel::IConstCaptureParam>(name)->GetValue(); }
    std::string GetPresetName() { return FindObject<DataModel::IConstCaptureString>("current_preset.name")->GetValue(); }
    bool IsModified() { return GetNumber("current_preset.modified") != 0; }
    bool IsEnabled(const char* action) { return FindObject<DataModel::Objects::IConstAction>(action)->IsEnabled(); }
    double GetGain() { return instance->params.Get(1).GetValue(); }
    IMIDICCSetting& GetBinding() { return instance->internals.GetConnections().GetMIDIController()->GetInputSettings().Get(0); }

    void Run(const char* action) {
        FindObject<DataModel::Objects::IConstAction>(action)->Execute();
        Settle();
    }
    void TurnGain() { Turn(10); }
    void TurnZoom() { Turn(40); }
    /// `then`: what the user does afterwards.
    void ChooseFromMainMenu(
        const std::string& path, const std::function<void()>& then = [] {}) {
        driver.ChooseFromMenu(path);
        then();
        Run("OpenMenu");
    }
    /// What alerts and file panels have shown, one line each.
    std::string TakeShown() {
        std::string shown;
        for (const std::string& line : std::exchange(driver.GetShown(), {}))
            if (line.find('|') == line.npos)
                shown += line + "\n";
        return shown;
    }
    static Foundation::Object* GetDialog() { return AppKit::Application::Get().GetKeyWindow(); }

    std::string Save() {
        Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
        char* text = nullptr;
        EXPECT_TRUE(instance->internals.SerializeState(document) && document.SaveToMemory(text));
        return Tests::Take(text);
    }
    void Restore(const std::string& text) {
        Serialization::CXmlDataObject document("Preset", Serialization::kXmlAttributes);
        EXPECT_TRUE(document.LoadFromMemory(text.c_str(), -1) && instance->internals.DeSerializeState(document));
    }
    void RestoreOnAnotherThread(const std::string& text) {
        std::thread([&] { Restore(text); }).join();
    }
    /// Cancels the question for another skin that comes next.
    void GiveUpSkin() {
        driver.AnswerAlert("OK");
        driver.AnswerAlert("OK");
        driver.ChooseFile("");
        driver.AnswerAlert("OK");
    }
    /// A state with a skin of its own.
    static std::string WithSkin(const std::string& path) {
        return "<Preset version='4'><GUI version='1' useDefault='0' skinFile='" + path + "'/></Preset>";
    }

    Tests::CUserHome home;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    Foundation::Object* content = Foundation::Cast<AppKit::Window>(window)->GetContentView();
    std::unique_ptr<SInstance, SRemove> instance;
    CAudioPluginSkinGUI* editor = nullptr;

private:
    struct CDriverClock : System::IClock {
        std::uint64_t GetTicks() override { return static_cast<std::uint64_t>(Foundation::GetTime() * 1e9); }
        void Wait(System::CWaitableEvent& event, std::int64_t ticks) override { event.WaitNanoseconds(ticks); }
    };

    void Turn(int y) {
        // Not so soon that it is a double click.
        driver.Wait(0.6);
        driver.Drag(GetView(), 10, y, 30, y);
        Settle();
    }
};

}
