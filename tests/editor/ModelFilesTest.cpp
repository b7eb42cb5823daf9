// The models of an instance with the real reader of the skin language, which the tests of the instance itself don't have.

#include <gtest/gtest.h>

#include <thread>

#include "SkinEngine/model/ISkinModel.h"
#include "plugin/AudioPluginFromCore.h"
#include "tests/core/LambdaCommand.h"
#include "tests/editor/EditorFixture.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/UserHome.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

struct CModelPaths : CAudioPluginFilePathsBase {
    explicit CModelPaths(const CUserHome& home) {
        m_modelFile = (home / "model.model").c_str();
        m_sharedModelFile = (home / "shared.model").c_str();
        m_globalModelFile = (home / "global.model").c_str();
        m_globalDataFolder = (home / "values/").c_str();
    }
};

struct SPluginWithModels {
    explicit SPluginWithModels(IStaticSettings& config)
        : internals(new CAudioPluginInternalsBase({.processor = new PluginsFilters::CMSLRDynamics, .settings = {}}, config)),
          plugin("", {}, internals) {}

    DataModel::ICaptureParam& GetInput(int index) { return plugin.GetAudioProcessor().GetParameters().Get(1 + index); }

    /// `function(param)` on the model thread.
    template <class Function>
    void With(const char* name, Function function) {
        AppEngine::ISkinModel* model = internals->GetConnections().GetAudioPluginModel()->GetPluginModel();
        ASSERT_TRUE(model);
        CLambdaCommand run([&] { function(*AppEngine::GetDynamicObject<DataModel::ICaptureParam>(model->GetObjects(), name)); });
        model->GetThreadInvoker().Invoke(&run, false);
    }
    void Set(const char* name, double value) {
        With(name, [&](DataModel::ICaptureParam& param) { param.SetValue(value); });
    }
    double Get(const char* name) {
        double value = 0;
        With(name, [&](DataModel::ICaptureParam& param) { value = param.GetValue(); });
        return value;
    }

    CAudioPluginInternalsBase* internals;
    CAudioPluginFromCore plugin;
};

}

TEST(ModelFiles, DriveThePluginAndKeepTheirValues) {
    using PluginsFilters::PostGain, PluginsFilters::PreGain;
    const CUserHome home;
    home.Write("global.model", "<MODEL id='prefs'><PARAM id='trim' max='10' exposed='true' persistent='true'/></MODEL>");
    home.Write("shared.model", "<MODEL id='all'><PARAM id='trim' max='10' exposed='true'/></MODEL>");
    home.Write("model.model",
               "<MODEL id='own'><PARAM id='drive' max='$PLUGIN_INPUT_PARAMS_COUNT$' persistent='true'/>"
               "<FORMULA_PARAM id='sum' formula='drive+all.trim+prefs.trim'/><PARAM_LINK from='sum' to='dsp.input1'/>"
               "<PARAM id='seen' min='-20' max='20' exposed='true'/><PARAM_LINK from='dsp.input34' to='seen'/></MODEL>");
    TAudioPluginConfig<CModelPaths> config(home);
    Serialization::CXmlDataObject session("Preset", Serialization::kXmlAttributes);
    {
        SPluginWithModels first(config), second(config);
        first.Set("drive", 1);
        first.Set("all.trim", 2);
        first.Set("prefs.trim", 4);
        EXPECT_EQ(first.GetInput(PreGain).GetValue(), 7);
        EXPECT_EQ(second.GetInput(PreGain).GetValue(), 6);

        // The other way takes a tick of the model's timer.
        first.GetInput(PostGain).SetValue(-3);
        while (!HasFailure() && first.Get("seen") != -3)
            std::this_thread::yield();
        EXPECT_TRUE(first.plugin.Serialize(session));
    }

    SPluginWithModels later(config);
    EXPECT_EQ(later.Get("prefs.trim"), 4);
    EXPECT_EQ(later.Get("all.trim"), 0);
    EXPECT_TRUE(later.plugin.DeSerialize(session));
    EXPECT_EQ(later.Get("drive"), 1);
    EXPECT_EQ(later.Get("seen"), -3);
    EXPECT_EQ(later.GetInput(PreGain).GetValue(), 7) << "the link follows what has been restored, but doesn't change it";
    later.Set("drive", 2);
    EXPECT_EQ(later.GetInput(PreGain).GetValue(), 6) << "the shared trim is gone";
}

/// The items of a model's collection come and go on the model thread, whatever the editor does meanwhile. Their links listen
/// to the description of the gain, and so does the editor's knob.
TEST_F(EditorTest, ListensToDescriptionsBesideTheModelThread) {
    home.Write("model.model", "<MODEL id='own'><COLLECTION id='rows' exposed='true'><PARAM id='$item_id$.gain'/>"
                              "<PARAM_LINK from='$item_id$.gain' to='dsp.input1'/></COLLECTION></MODEL>");
    Create();
    AppEngine::ISkinModel* model = instance->internals.GetConnections().GetAudioPluginModel()->GetPluginModel();
    ASSERT_TRUE(model);
    const auto find = [&](const char* name) {
        return AppEngine::GetDynamicObject<DataModel::ICaptureParam>(model->GetObjects(), name);
    };

    const DataModel::Objects::IConstParamInfo* modelsInfo = nullptr;
    CLambdaCommand changeItems([&] {
        modelsInfo = &find("dsp.input1")->GetInfo();
        for (const int count : {10, 0})
            find("rows.count")->SetValue(count);
    });
    {
        const std::jthread driving([&](std::stop_token stop) {
            do
                model->GetThreadInvoker().Invoke(&changeItems, false);
            while (!stop.stop_requested());
        });
        for (int i = 0; i < 20; ++i) {
            ASSERT_TRUE(Open());
            editor->Close();
        }
    }

    ASSERT_TRUE(Open());
    const auto& editorsInfo = FindObject<DataModel::IConstCaptureParam>("dsp.input1")->GetInfo();
    EXPECT_NE(&editorsInfo.GetChangeEvent(), &modelsInfo->GetChangeEvent()) << "such an event is for one thread";
    EXPECT_STREQ(editorsInfo.GetName(), "Pre-Gain");
}
