#pragma once

#include "plugin/Forward.h"

namespace Nexel::Audio::PluginHost {

class IAudioPluginPropertyValue;
class CAudioPluginPropertyValue;
class CPluginStateData;
struct SPluginFormat;
class CParamsMappingTable;
class CMIDIRoutingTable;
class CBypassDelayLine;
class CHostedEditor;
class CHostedParam;
class CParameterListener;
class CPluginEditorWindow;
class CAudioPluginIOWindow;
class CLoadAudioPluginAction;
class CLoadAudioPluginActionFactory;

}
