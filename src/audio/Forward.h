#pragma once

#include "core/IVector.h"

namespace Nexel::Core {
class IDirty;
template <class T>
class IRefCountItem;
}

namespace Nexel::Math {
class IFunction;
class IBinaryFunction;
}

namespace Nexel::DataModel::Objects {
class IConstParamInfo;
class IConstStringInfo;
class IConstCurveInfo;
class IConstSurfaceInfo;
class IConstCustomPropertyInfo;
class IDynamicPropertyValue;
}

namespace Nexel::Serialization {
class ISerializable;
}

namespace Nexel::Audio::MIDI {
class IConstMIDIEvent;
class IMIDIEvent;
class IMIDITarget;
class CMIDIEvent;
}

namespace Nexel::Audio::DSP {
class IAudioStream;
class CAudioStream;
class CAudioStreams;
class CDynamicAudioStream;
class CEmptyStream;
class CEmptyStreams;

class IInputInfo;
class IOutputInfo;
class IBusInfo;
class IIOConfiguration;
class IProcessInfo;
class CInputInfo;
class COutputInfo;
class CBusInfo;
class CIOConfiguration;
class CProcessInfo;

class CParamsValues;
class CDynamicParamsValues;
class IConstFilterProductInfo;
class CFilterProductInfo;
class ILegacyPreset;
class ILegacyPresets;
class IOutputDataSync;
class COutputDataSync;
class ITransportInfo;

struct CAudioInitParams;
struct AudioProcessingContext;
struct CProcessContext;
class IAudioInit;
class ISampleRate;
class IFilter;
class IConstFilterProperties;
class IFilterProperties;
class IConstFilterPropertiesVariations;
class CFilterProperties;
class CFilterPropertiesVariations;
class CFilterPropertiesAdapter;
class CFilterPropertiesVariationsAdapter;
class CBaseCoreDSPFilter;
class CFilterBypassManager;
class CProcessorIOMap;
}

namespace Nexel::Audio::Plugin {
class IConstMIDICCMessage;
class IMIDICCMessage;
class CMIDICCMessage;
class CConstMIDICCMessageTimerProxy;
class IMIDICCSetting;
class CMIDICCSetting;
class CInputMIDICCSetting;
class CMIDILearner;
}
