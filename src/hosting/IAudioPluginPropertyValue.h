#pragma once

#include "audio/Forward.h"
#include "audio/IAudioInit.h"
#include "core/CharString.h"
#include "core/IDynamicPropertyValue.h"
#include "hosting/Forward.h"
#include "plugin/IPluginConnect.h"

namespace Nexel::Audio::PluginHost {

/// A plug-in of another format as the value of a custom property. Copies share the running plug-in, which goes with the last of them,
/// on the main thread.
///
/// Asked for IAudioPlugin, a value answers with the plug-in, or null when there is none; asked for CProcessorIOMap, with its map when
/// that says anything. Whoever plays the plug-in gets at it in this way.
///
/// No lock: loading, `AudioInit` and `SetIOMap` set the plug-in up on the caller's thread and must be kept apart from its processing.
class IAudioPluginPropertyValue : public virtual DataModel::Objects::IDynamicPropertyValue,
                                  public virtual DSP::IAudioInit,
                                  public virtual Plugin::IPreferencesConnect,
                                  public virtual Plugin::IMetadataConnect {
public:
    static constexpr const char* kTypeName = "IAudioPluginPropertyValue";
    static constexpr const char* kTypeId = "{1CB9A905-C305-400d-8779-1D74B17255AB}";

    /// Also of a plug-in that is missing.
    virtual Core::CCharString GetPluginName() const = 0;
    /// Null while no plug-in is loaded. Whoever keeps it adds a reference.
    virtual Core::IRefCountItem<Plugin::IAudioPlugin*>* GetPluginItem() const = 0;

    /// Changes to the map itself have no effect until the plug-in is set up the next time.
    virtual DSP::CProcessorIOMap& GetIOMap() = 0;
    virtual const DSP::CProcessorIOMap& GetIOMap() const = 0;
    virtual void SetIOMap(const DSP::CProcessorIOMap& map) = 0;
};

}
