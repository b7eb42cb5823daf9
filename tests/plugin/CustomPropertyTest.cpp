#include <gtest/gtest.h>

#include "audio/IAudioInit.h"
#include "core/ObjectFactory.h"
#include "core/StringFunctions.h"
#include "datamodel/CustomPropertyInfo.h"
#include "plugin/IPluginConnect.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::DataModel::Objects;
using namespace Nexel::Tests;

namespace {

int g_disconnected = 0;

/// A value of the user's that depends on the sound's set-up.
class CTunedValue : public IDynamicPropertyValue,
                    public Audio::DSP::IAudioInit,
                    public Audio::DSP::ISampleRate,
                    public IPreferencesConnect {
public:
    static constexpr const char* kTypeName = "CTunedValue";
    static constexpr const char* kTypeId = "{5C1E6F0A-6D0E-4B0A-8B32-0C8F3D0B7E11}";

    explicit CTunedValue(int number = 0) : number(number) {}

    void* GetObject(const char* name) override
    {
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
    void ConnectPreferences(Runtime::INamedObjectsFactory&) override {}
    void DisconnectPreferences() override { ++g_disconnected; }

    std::int32_t number;
    double sampleRate = 0.0;
    int blockSize = 0;
};

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CTunedValue, IDynamicPropertyValue>::Register();

class CPropertyProcessor : public CTestProcessor {
public:
    CPropertyProcessor()
    {
        const CTunedValue defaultValue(1);
        CoreUtilities::TDynamicCollection<CCustomPropertyInfo, IConstCustomPropertyInfo> infos(1);
        infos.GetItem(0) = CCustomPropertyInfo(&defaultValue);
        SetInputCustomPropertiesInfo(infos);
    }
};

CTunedValue Read(const CInstanceHost& host)
{
    const std::unique_ptr<IDynamicPropertyValue> value(
        host.instance.GetConnections().GetInputCustomProperties()->Get(0).GetValue());
    return *static_cast<CTunedValue*>(value->GetObject(CTunedValue::kTypeId));
}

}

TEST(CustomProperty, KnowsHowSoundRunsWhereverItComesFrom)
{
    g_disconnected = 0;
    {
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
    EXPECT_EQ(g_disconnected, 1);
}
