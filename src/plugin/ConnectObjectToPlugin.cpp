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
    if (!context)
        return;
    if (auto* sampleRate = Runtime::QueryObject<DSP::ISampleRate>(object))
        if (sampleRate->GetSampleRate() != context->sampleRate)
            sampleRate->SetSampleRate(context->sampleRate);
    if (auto* audioInit = Runtime::QueryObject<DSP::IAudioInit>(object))
        audioInit->AudioInit(*context);
}

}

void CCustomPropertyValuePostCreateCallback::Execute(Nexel::DataModel::Objects::IDynamicPropertyValue* value) {
    if (value && m_info)
        Nexel::Audio::Plugin::ConnectObjectToPlugin(*value, *m_info, m_preferences, m_context);
}
