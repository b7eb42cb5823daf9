#pragma once

#include "audio/Forward.h"
#include "core/ICommand.h"
#include "core/IDisconnect.h"

namespace Nexel::Runtime {
class IDynamicObject;
class INamedObjectsFactory;
}

namespace Nexel::Audio::DSP {
struct AudioProcessingContext;
}

namespace Nexel::Audio::Plugin {

/// Makes a new object at home in the plug-in, through those of IMetadataConnect, IPreferencesConnect, ISampleRate and
/// IAudioInit that it offers. `info` describes the property that the object belongs to. `preferences` and `context`
/// may be null.
void ConnectObjectToPlugin(Runtime::IDynamicObject& object, const DataModel::Objects::IConstCustomPropertyInfo& info,
                           Runtime::INamedObjectsFactory* preferences, const DSP::AudioProcessingContext* context);

/// Only the part about sound. False when the object had nothing to be told.
bool TellAudioContext(Runtime::IDynamicObject& object, const DSP::AudioProcessingContext& context);

}

/// Told of every object that a reader creates, and before it of the description that the object is for.
template <class Object, class Info>
class IPostCreateCallBack : public virtual Nexel::Core::TIArgCommand<Object>, public virtual Nexel::Core::TIConnect<const Info> {};

/// Connects the values of custom properties to the plug-in while a saved state is read.
class CCustomPropertyValuePostCreateCallback
    : public virtual IPostCreateCallBack<Nexel::DataModel::Objects::IDynamicPropertyValue*,
                                         Nexel::DataModel::Objects::IConstCustomPropertyInfo> {
public:
    /// Both must outlive the callback. Either may be null.
    CCustomPropertyValuePostCreateCallback(Nexel::Runtime::INamedObjectsFactory* preferences,
                                           const Nexel::Audio::DSP::AudioProcessingContext* context)
        : m_preferences(preferences), m_context(context) {}

    void Connect(const Nexel::DataModel::Objects::IConstCustomPropertyInfo* info) override { m_info = info; }
    void Execute(Nexel::DataModel::Objects::IDynamicPropertyValue* value) override;

private:
    Nexel::Runtime::INamedObjectsFactory* m_preferences;
    const Nexel::Audio::DSP::AudioProcessingContext* m_context;
    const Nexel::DataModel::Objects::IConstCustomPropertyInfo* m_info = nullptr;
};
