#pragma once

#include <cstdint>

#include "audio/Forward.h"

namespace Nexel::Audio::Plugin {

class ICustomPluginGUI;
class IPackageInfo;

/// How a product wants its plug-in instances to behave.
struct CPluginSettingsRecord {
    /// False: neither the host's sessions nor presets hold the instance's state.
    bool saveState = true;
    std::int32_t maxUndoStates = 128;
    /// These four only travel to the editor.
    bool guiFlag1 = false;
    bool guiFlag2 = true;
    bool guiFlag3 = false;
    bool guiFlag4 = false;
    /// Custom property values belong to the thread that runs the idle command.
    bool threadBoundCustomProperties = false;
    /// A MIDI program change waits for the idle command instead of a timer.
    bool idleDrivenProgramChange = false;
};

/// What a host adapter hands to a new plug-in instance.
struct CAudioPluginDescription {
    /// The instance takes over both, the editor may be null.
    DSP::IFilter* processor = nullptr;
    ICustomPluginGUI* editor = nullptr;
    /// In Hz: how often output values are published.
    double outputRefreshRate = 50.0;
    /// Copied by the instance; may be null.
    const DSP::IConstFilterProductInfo* productInfo = nullptr;
    const IPackageInfo* packageInfo = nullptr;
    CPluginSettingsRecord settings;
};

}
