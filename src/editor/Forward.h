#pragma once

#include "plugin/Forward.h"
#include "SkinEngine/elements/Forward.h"

namespace Nexel::AppEngine {

class CGUISkinWindow;
class CGUISkinAboutDialog;

}

namespace Nexel::Audio::Plugin {

class CAudioPluginSkinGUI;
class CConstMIDICCMessageTimerProxy;
class CEditorWindows;
class CPluginSettingsDialog;
class CPresetCommands;
class CSkinBuilder;
class CSkinChoice;
class CSkinLoader;

}
