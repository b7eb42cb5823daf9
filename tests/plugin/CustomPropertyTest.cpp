#include <gtest/gtest.h>

#include <thread>

#include "SkinEngine/model/IModelFileReader.h"
#include "SkinEngine/model/ISkinModel.h"
#include "audio/IAudioInit.h"
#include "core/NamedAttributes.h"
#include "core/ObjectFactory.h"
#include "core/StringFunctions.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CustomPropertyInfo.h"
#include "plugin/IPluginConnect.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"
#include "tests/plugin/UserHome.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::DataModel::Objects;
using namespace Nexel::Tests;

namespace {

/// Ways to the text "folder" of a model that values keep.
int g_connections = 0;

/// A value of the user's that depends on the sound's set-up.
class CTunedValue : public IDynamicPropertyValue,
                    public Audio::DSP::IAudioInit,
                    public Audio::DSP::ISampleRate,
                    public IPreferencesConnect {
public:
    static constexpr const char* kTypeName = "CTunedValue";
    static constexpr const char* kTypeId = "{5C1E6F0A-6D0E-4B0A-8B32-0C8F3D0B7E11}";

    explicit CTunedValue(int number = 0) : number(number) {}

    void* GetObject(const char* name) override {
        if (Core::StrEquals(name, Audio::DSP::IAudioInit::kTypeId))
            return static_cast<Audio::DSP::IAudioInit*>(this);
        if (Core::StrEquals(name, Audio::DSP::ISampleRate::kTypeId))
            return static_cast<Audio::DSP::ISampleRate*>(this);
        if (Core::StrEquals(name, IPreferencesConnect::kTypeId))
            return static_cast<IPreferencesConnect*>(this);
        return Core::StrEquals(name, kTypeId) ? this : nullptr;
    }
    const void* GetObject(const char* name) const override { return const_cast<CTunedValue*>(this)->GetObject(name); }
    IDynamicPropertyValue* Clone() const override { return new CTunedValue(*this); }
    bool IsEqual(const IDynamicPropertyValue&) const override { return false; }
    const char* GetTypeId() const override { return kTypeId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override { return stream.WriteInt("number", number); }
    bool DeSerialize(Serialization::IReadDataStream& stream) override { return stream.ReadInt("number", number); }

    void AudioInit(const Audio::DSP::AudioProcessingContext& context) override { blockSize = context.maxBlockSize; }
    double GetSampleRate() const override { return sampleRate; }
    void SetSampleRate(double rate) override { sampleRate = rate; }
    void ConnectPreferences(Runtime::INamedObjectsFactory& directory) override {
        void* text = directory.Create("folder", Runtime::TypeIdOf<DataModel::ICaptureString>());
        ++g_connections;
        folder = std::shared_ptr<DataModel::ICaptureString>(static_cast<DataModel::ICaptureString*>(text), [](auto* proxy) {
            delete proxy;
            --g_connections;
        });
    }
    void DisconnectPreferences() override { folder.reset(); }

    std::int32_t number;
    double sampleRate = 0.0;
    int blockSize = 0;
    // Shared with copies.
    std::shared_ptr<int> token;
    std::shared_ptr<DataModel::ICaptureString> folder;
};

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CTunedValue, IDynamicPropertyValue>::Register();

class CPropertyProcessor : public CTestProcessor {
public:
    CPropertyProcessor() {
        const CTunedValue defaultValue(1);
        CoreUtilities::TDynamicCollection<CCustomPropertyInfo, IConstCustomPropertyInfo> infos(1);
        infos.GetItem(0) = CCustomPropertyInfo(&defaultValue);
        SetInputCustomPropertiesInfo(infos);
    }
};

/// Must outlive all that leads to it.
struct CFolder : CCaptureString {
    ~CFolder() override { EXPECT_EQ(g_connections, 0); }
};

/// Every model file has one text, "folder".
struct CFolderReader : AppEngine::IModelFileReader {
    explicit CFolderReader(AppEngine::ISkinModel& model) : model(model) {}
    Containers::INamedAttributes& GetVariables() override { return variables; }
    bool PreParse(const char*) override { return true; }
    bool Parse(const char*) override {
        auto* folder = new CFolder;
        folder->SetValue("/plug-ins");
        return model.AddString("folder", folder, nullptr, true);
    }

    AppEngine::ISkinModel& model;
    Containers::CNamedAttributes variables;
};

struct CFolderReaderFactory : AppEngine::IModelFileReaderFactory {
    CFolderReaderFactory() : replaced(AppEngine::GetModelFileReaderFactory()) { AppEngine::SetModelFileReaderFactory(this); }
    ~CFolderReaderFactory() override { AppEngine::SetModelFileReaderFactory(replaced); }
    std::unique_ptr<AppEngine::IModelFileReader> Create(AppEngine::ISkinModel& model, Core::IMessageLog&) override {
        return std::make_unique<CFolderReader>(model);
    }
    AppEngine::IModelFileReaderFactory* replaced;
};

CTunedValue Read(const CInstanceHost& host) {
    const std::unique_ptr<IDynamicPropertyValue> value(host.instance.GetConnections().GetInputCustomProperties()->Get(0).GetValue());
    return *static_cast<CTunedValue*>(value->GetObject(CTunedValue::kTypeId));
}

}

TEST(CustomProperty, KnowsHowSoundRunsWhereverItComesFrom) {
    CInstanceHost host(new CPropertyProcessor);
    host.AudioInit(48000.0, 128);
    EXPECT_EQ(Read(host).number, 1);
    EXPECT_EQ(Read(host).sampleRate, 48000.0);
    EXPECT_EQ(Read(host).blockSize, 128);

    host.instance.GetConnections().GetInputCustomProperties()->Get(0).SetValue(CTunedValue(7));
    const std::string saved = host.Save();
    host.Load("<Preset version=\"4\"><inputCustomProperties count=\"1\"/></Preset>");
    EXPECT_EQ(Read(host).number, 1);
    EXPECT_EQ(Read(host).blockSize, 128);
    host.Load(saved);
    EXPECT_EQ(Read(host).number, 7);
    EXPECT_EQ(Read(host).sampleRate, 48000.0);
    EXPECT_EQ(Read(host).blockSize, 128);
}

TEST(CustomProperty, BoundToAThreadIsFreedByTheIdleCommand) {
    CInstanceHost host(new CPropertyProcessor, nullptr, nullptr, nullptr, {.threadBoundCustomProperties = true});
    IInputCustomProperty& property = host.instance.GetConnections().GetInputCustomProperties()->Get(0);
    CTunedValue value;
    value.token = std::make_shared<int>();
    property.SetValue(value);
    std::thread([&] { property.SetValue(CTunedValue()); }).join();
    EXPECT_EQ(value.token.use_count(), 2);
    host.instance.GetConnections().GetIdleCommand()->Execute();
    EXPECT_EQ(value.token.use_count(), 1);
}

TEST(CustomProperty, FindsThePreferencesInTheModelUntilThatGoes) {
    const CFolderReaderFactory readers;
    const CUserHome home;
    home.Write("global.model", "");
    CInstanceHost host(new CPropertyProcessor, nullptr, nullptr, nullptr, {}, "", home / "global.model");
    host.AudioInit();
    const std::string state = "<Preset version=\"4\"><inputCustomProperties count=\"1\"/></Preset>";
    host.Load(state);
    ASSERT_TRUE(Read(host).folder);
    EXPECT_STREQ(Read(host).folder->GetValue(), "/plug-ins");

    // The processor still holds the value that this one replaces.
    host.Process();
    host.Load(state);
    host.instance.Shutdown();
}
