#pragma once

#include "audio/Forward.h"
#include "core/Forward.h"

namespace Nexel::AppEngine {

class ISkinModel;
class ICustomActionFactory;
class ICustomWidgetFactory;

}

namespace Nexel::Serialization {

class IHistoryManager;

}

namespace Nexel::Audio::Plugin {

struct CAudioPluginDescription;
struct CPluginSettingsRecord;
class IPackageInfo;
class CPackageInfo;

// The instance.
class IPluginInstance;
class CAudioPluginInternalsBase;
class CAudioPluginInternals;

// What belongs to all instances of a plug-in.
class IStaticSettings;
class IAudioPluginDataPath;
class IAudioPluginDefaultSettings;
class CAudioPluginDefaultSettings;

class IPreset;
class IPresetsManager;
class CPresetsManager;
class IMIDIController;
class CMIDIController;
class CMIDIControl;

class IAudioPluginModel;
class CAudioPluginModel;

// The editor and what it is connected to.
class IPluginGUI;
class ICustomPluginGUI;
class IPluginGUIConnections;
class CGUIConnections;

// A plug-in of any make, as a host within the plug-in sees it.
class IAudioPlugin;
class IAudioProcessor;
class IPluginEditor;

}
