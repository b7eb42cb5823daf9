#pragma once

namespace NexelExt::RTASPlugin {

class CConstRTASParamsAdapter;
class CRTASEffectProcess;
class CRTASMIDITarget;
class CRTASParamAdapter;
class CRTASParamsAdapter;
class CRTASPluginControl;
class CRTASProcessGroup;
class CRTASTransportInfo;

}
