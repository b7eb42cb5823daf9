// The SDK's sources define the identifiers of all other interfaces that a host needs.

#include <pluginterfaces/gui/iplugview.h>

DEF_CLASS_IID(Steinberg::IPlugView)
DEF_CLASS_IID(Steinberg::IPlugFrame)
DEF_CLASS_IID(Steinberg::Linux::IRunLoop)
