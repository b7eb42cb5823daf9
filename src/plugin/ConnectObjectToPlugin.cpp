#include "plugin/ConnectObjectToPlugin.h"

#include "audio/IAudioInit.h"
#include "core/IDynamicPropertyValue.h"
#include "datamodel/ICustomPropertyInfo.h"
#include "plugin/IPluginConnect.h"

namespace Nexel::Audio::Plugin {

void ConnectObjectToPlugin(Runtime::IDynamicObject& object, const DataModel::Objects::IConstCustomPropertyInfo& info,
                           Runtime::INamedObjectsFactory* preferences, const DSP::AudioProcessingContext* context) {
    if (Runtime::INamedObjectsFactory* metadata = info.GetMetadata())
        if (auto* connect = Runtime::QueryObject<IMetadataConnect>(object))
            connect->ConnectMetadata(*metadata);
    if (preferences)
        if (auto* connect = Runtime::QueryObject<IPreferencesConnect>(object))
            connect->ConnectPreferences(*preferences);
    if (context)
        TellAudioContext(object, *context);
}

bool TellAudioContext(Runtime::IDynamicObject& object, const DSP::AudioProcessingContext& context) {
    bool told = false;
    if (auto* sampleRate = Runtime::QueryObject<DSP::ISampleRate>(object);
        sampleRate && sampleRate->GetSampleRate() != context.sampleRate) {
        sampleRate->SetSampleRate(context.sampleRate);
        told = true;
    }
    if (auto* audioInit = Runtime::QueryObject<DSP::IAudioInit>(object)) {
        audioInit->AudioInit(context);
        told = true;
    }
    return told;
}

}

void CCustomPropertyValuePostCreateCallback::Execute(Nexel::DataModel::Objects::IDynamicPropertyValue* value) {
    if (value && m_info)
        Nexel::Audio::Plugin::ConnectObjectToPlugin(*value, *m_info, m_preferences, m_context);
}
