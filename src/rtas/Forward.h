#pragma once

namespace NexelExt::RTASPlugin {

class CConstRTASParamsAdapter;
class CMyRTASWindow;
class CRTASEffectProcess;
class CRTASMIDITarget;
class CRTASParamAdapter;
class CRTASParamsAdapter;
class CRTASPluginControl;
class CRTASPluginView;
class CRTASPluginViewHelper;
class CRTASProcessGroup;
class CRTASTransportInfo;

}
