#include <gtest/gtest.h>

#include <sstream>

#include "SkinEngine/model/IModelFileReader.h"
#include "SkinEngine/model/SkinModel.h"
#include "core/IMessageLog.h"
#include "core/IThreadInvoker.h"
#include "core/NamedAttributes.h"
#include "plugin/AudioPluginFilePaths.h"
#include "plugin/AudioPluginModel.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/Streams.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/UserHome.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::DataModel;
using namespace Nexel::Tests;

namespace {

/// Reads files such as "id a b dsp.input1": the model's id, then parameters that are saved and public. Names with a dot are
/// only used. "$NAME" is a parameter named by a variable, "!" an error.
class CWordsReader : public AppEngine::IModelFileReader {
public:
    CWordsReader(AppEngine::ISkinModel& model, Core::IMessageLog& log) : m_model(model), m_log(log) {}

    Containers::INamedAttributes& GetVariables() override { return m_variables; }
    bool PreParse(const char* path) override {
        return ForEachWord(path, [this](const std::string& word) { m_model.GetUsedNames().Expose(word.c_str()); });
    }
    bool Parse(const char* path) override {
        return ForEachWord(path, [this](const std::string& word) {
            if (word == "!")
                m_log.Log(Core::IMessageLog::Error, "wrong", 0);
            if (word.find('.') != word.npos)
                return;
            auto* param = new Objects::CCaptureParam;
            param->GetWritableInfo().SetMax(100);
            m_model.AddEditableParam(word.c_str(), param, nullptr, true);
            m_model.AddStateObject(word.c_str(), nullptr, true);
            m_model.AddPublicObject(word.c_str(), nullptr);
        });
    }

private:
    template <class Function>
    bool ForEachWord(const char* path, Function function) {
        std::ifstream file(path);
        std::string word;
        file >> word;
        m_model.SetName(word == "-" ? "" : word.c_str());
        while (file >> word)
            function(word[0] == '$' ? m_variables.GetAttribute(word.c_str() + 1) : word);
        return true;
    }

    AppEngine::ISkinModel& m_model;
    Core::IMessageLog& m_log;
    Containers::CNamedAttributes m_variables;
};

struct CWordsReaderFactory : AppEngine::IModelFileReaderFactory {
    CWordsReaderFactory() : replaced(AppEngine::GetModelFileReaderFactory()) { AppEngine::SetModelFileReaderFactory(this); }
    ~CWordsReaderFactory() override { AppEngine::SetModelFileReaderFactory(replaced); }
    std::unique_ptr<AppEngine::IModelFileReader> Create(AppEngine::ISkinModel& model, Core::IMessageLog& log) override {
        return std::make_unique<CWordsReader>(model, log);
    }
    AppEngine::IModelFileReaderFactory* replaced;
};

class PluginModel : public testing::Test {
protected:
    struct CPaths : CAudioPluginFilePathsBase {
        explicit CPaths(const CUserHome& home) {
            m_modelFile = (home / "model.model").c_str();
            m_sharedModelFile = (home / "shared.model").c_str();
            m_globalModelFile = (home / "global.model").c_str();
            m_globalDataFolder = (home / "data/values/").c_str();
        }
    };

    /// Runs on the model thread, where the parameters live.
    static double Change(AppEngine::ISkinModel* model, const char* name, double value = -1) {
        double result = -1;
        CLambdaCommand change([&] {
            auto* param = AppEngine::GetDynamicObject<ICaptureParam>(model->GetObjects(), name);
            if (value >= 0)
                param->SetValue(value);
            result = param->GetValue();
        });
        model->GetThreadInvoker().Invoke(&change, false);
        return result;
    }

    CWordsReaderFactory readers;
    CUserHome home;
    CPaths paths{home};
    CInstanceHost host;
    CGUIConnections connections{{.inputParams = &host.params, .dataPath = &paths, .pluginSettings = {}}};
    CAudioPluginModel first, second;
};

TEST_F(PluginModel, SharesWhatIsForAll) {
    home.Write("model.model", "own a all.s dsp.input1 $PLUGIN_INPUT_PARAMS_COUNT");
    home.Write("shared.model", "all s");
    home.Write("global.model", "prefs g");
    first.Connect(&connections);
    second.Connect(&connections);
    ASSERT_TRUE(first.GetPluginModel() && first.GetSharedModel() && first.GetGlobalModel());
    EXPECT_NE(first.GetPluginModel(), second.GetPluginModel());
    EXPECT_EQ(first.GetSharedModel(), second.GetSharedModel());
    EXPECT_EQ(first.GetGlobalModel(), second.GetGlobalModel());
    EXPECT_EQ(Change(first.GetPluginModel(), std::to_string(host.params.GetCount()).c_str()), 0);

    // The instances' own models see the shared one and the plug-in.
    Change(first.GetPluginModel(), "all.s", 5);
    EXPECT_EQ(Change(second.GetPluginModel(), "all.s"), 5);
    const double max = host.params.Get(1).GetInfo().GetMax();
    Change(first.GetPluginModel(), "dsp.input1", max);
    EXPECT_EQ(host.params.Get(1).GetValue(), max);

    first.Connect(nullptr);
    EXPECT_EQ(first.GetSharedModel(), nullptr);
    EXPECT_EQ(Change(second.GetSharedModel(), "s"), 5);

    // Its own model is loaded anew, the shared one stays.
    AppEngine::ISkinModel* shared = second.GetSharedModel();
    Change(second.GetPluginModel(), "a", 7);
    second.Connect(&connections);
    EXPECT_EQ(second.GetSharedModel(), shared);
    EXPECT_EQ(Change(second.GetPluginModel(), "a"), 0);
}

TEST_F(PluginModel, KeepsGlobalValuesInAFile) {
    const std::pair<const char*, const char*> cases[] = {
        {"prefs g", "data/values/prefs.xml"}, {"- g", "data/values/global.model.xml"}, {"../out g", "data/values/global.model.xml"}};
    for (const auto& [model, file] : cases) {
        home.Write("global.model", model);
        first.Connect(&connections);
        Change(first.GetGlobalModel(), "g", 42);
        EXPECT_NE(home.Read(file).find("value=\"42\""), std::string::npos) << home.Read(file);
        first.Connect(nullptr);
        first.Connect(&connections);
        EXPECT_EQ(Change(first.GetGlobalModel(), "g"), 42) << model;
        first.Connect(nullptr);
        std::filesystem::remove_all(home / "data");
    }
}

TEST_F(PluginModel, IsSavedWithTheInstance) {
    home.Write("model.model", "own a");
    first.Connect(&connections);
    int changes = 0, modifications = 0, switches = 0;
    CLambdaCommand onChange([&] { ++changes; }), onModification([&] { ++modifications; }), onSwitch([&] { ++switches; });
    first.GetStateChangeEvent().AddListener(onChange);
    first.GetModificationEvent().AddListener(onModification);
    first.GetEnableChangeEvent().AddListener(onSwitch);

    Change(first.GetPluginModel(), "a", 3);
    EXPECT_EQ(changes + modifications, 2);
    const std::string document = Serialization::ToXml(first);
    EXPECT_EQ(document.find("<r><own><state "), 0u) << document;
    Change(first.GetPluginModel(), "a", 4);
    EXPECT_TRUE(Serialization::FromXml(document.c_str(), first));
    EXPECT_EQ(Change(first.GetPluginModel(), "a"), 3);

    // An undo that concerns other things than the model.
    Serialization::CIncrementalDocument nothing;
    EXPECT_TRUE(first.DeSerialize(nothing));
    EXPECT_EQ(Change(first.GetPluginModel(), "a"), 3);
    EXPECT_TRUE(Serialization::FromXml("<r/>", first));
    EXPECT_EQ(Change(first.GetPluginModel(), "a"), 0);

    first.SetEnabled(true);
    EXPECT_TRUE(first.IsEnabled());
    first.SetEnabled(false);
    EXPECT_FALSE(first.IsEnabled());
    EXPECT_EQ(switches, 2);
}

TEST_F(PluginModel, LeavesOutWhatHasErrors) {
    home.Write("model.model", "own a !");
    home.Write("shared.model", "all !");
    first.Connect(&connections);
    EXPECT_EQ(first.GetPluginModel(), nullptr);
    EXPECT_EQ(first.GetSharedModel(), nullptr);
    EXPECT_EQ(first.GetGlobalModel(), nullptr);
    EXPECT_TRUE(first.IsEnabled());
    EXPECT_EQ(Serialization::ToXml(first), "<r/>");
    home.Write("shared.model", "all s");
    first.Connect(&connections);
    EXPECT_TRUE(first.GetSharedModel());
}

}
