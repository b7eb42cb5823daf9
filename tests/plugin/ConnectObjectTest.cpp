#include <string>

#include <gtest/gtest.h>

#include "audio/IAudioInit.h"
#include "core/DynamicObject.h"
#include "datamodel/CustomPropertyInfo.h"
#include "datamodel/EmptyDynamicPropertyValue.h"
#include "plugin/ConnectObjectToPlugin.h"
#include "plugin/IPluginConnect.h"

using namespace Nexel;
using namespace Nexel::Audio;

namespace {

/// A value that notes whatever it is told.
class CTalkativeValue : public DataModel::Objects::CEmptyDynamicPropertyValue,
                        public Plugin::IPreferencesConnect,
                        public Plugin::IMetadataConnect,
                        public DSP::IAudioInit,
                        public DSP::ISampleRate {
public:
    void* GetObject(const char* id) override {
        if (id == std::string(Plugin::IPreferencesConnect::kTypeId))
            return static_cast<Plugin::IPreferencesConnect*>(this);
        if (id == std::string(Plugin::IMetadataConnect::kTypeId))
            return static_cast<Plugin::IMetadataConnect*>(this);
        if (id == std::string(DSP::IAudioInit::kTypeId))
            return static_cast<DSP::IAudioInit*>(this);
        if (id == std::string(DSP::ISampleRate::kTypeId))
            return static_cast<DSP::ISampleRate*>(this);
        return nullptr;
    }

    void ConnectPreferences(Runtime::INamedObjectsFactory& directory) override { Ask("preferences", directory); }
    void DisconnectPreferences() override {}
    void ConnectMetadata(Runtime::INamedObjectsFactory& directory) override { Ask("metadata", directory); }
    void DisconnectMetadata() override {}
    void AudioInit(const DSP::AudioProcessingContext& context) override {
        heard += "audio " + std::to_string(context.maxBlockSize) + " ";
    }
    double GetSampleRate() const override { return m_sampleRate; }
    void SetSampleRate(double rate) override {
        m_sampleRate = rate;
        heard += "rate ";
    }

    std::string heard;

private:
    void Ask(const char* name, Runtime::INamedObjectsFactory& directory) {
        heard += name + std::string(directory.Create(name, "") ? " " : "? ");
    }

    double m_sampleRate = 0.0;
};

struct CDirectory : Runtime::INamedObjectsFactory {
    explicit CDirectory(std::string known) : m_known(std::move(known)) {}
    void* Create(const char* name, const char*) override { return name == m_known ? this : nullptr; }
    std::string m_known;
};

}

TEST(ConnectObjectToPlugin, TellsAnObjectWhatItAsksFor) {
    CDirectory preferences("preferences"), metadata("metadata");
    DSP::AudioProcessingContext context;
    context.sampleRate = 48000;
    context.maxBlockSize = 64;
    DataModel::Objects::CCustomPropertyInfo plainInfo, info;
    info.SetMetadata(&metadata);

    CTalkativeValue value;
    Plugin::ConnectObjectToPlugin(value, plainInfo, nullptr, nullptr);
    EXPECT_EQ(value.heard, "");

    CCustomPropertyValuePostCreateCallback callback(&preferences, &context);
    const DataModel::Objects::CCustomPropertyInfo copy(info);
    callback.Connect(&copy);
    callback.Execute(&value);
    EXPECT_EQ(value.heard, "metadata preferences rate audio 64 ");
    value.heard.clear();
    callback.Connect(&plainInfo);
    callback.Execute(&value);
    EXPECT_EQ(value.heard, "preferences audio 64 ");
    callback.Execute(nullptr);

    DataModel::Objects::CEmptyDynamicPropertyValue silent;
    callback.Execute(&silent);
}
