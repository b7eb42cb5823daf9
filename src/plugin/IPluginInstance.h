#pragma once

#include "core/IVector.h"
#include "datamodel/ICaptureObject.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// What the presets and the MIDI control of a plug-in instance reach of it. All of it lives as long as they do.
class IPluginInstance {
public:
    using ParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    /// The whole saved state, current preset included. Reading it calls back into the presets manager.
    virtual Serialization::ISerializable& GetState() = 0;
    virtual const CPluginSettingsRecord& GetSettingsRecord() const = 0;
    virtual IStaticSettings& GetStaticSettings() const = 0;

    /// Its values stand still except during `UpdateOutputParams`; a single one may be read at any time.
    virtual DSP::IFilter& GetProcessor() const = 0;

    /// "Bypass" first, then the processor's, so that parameter i + 1 is the processor's parameter i.
    virtual const ParamInfos& GetInputParamsInfo() const = 0;
    virtual const ParamInfos& GetOutputParamsInfo() const = 0;
    /// The parameters themselves, in the same order, which belong to the host adapter; null until it has given them.
    virtual Containers::IVector<DataModel::ICaptureParam>* GetInputParams() const = 0;

    /// Puts every parameter, the bypass included, and every other input value to its default.
    virtual void ResetInputsToDefaults() = 0;

    virtual ~IPluginInstance() = default;
};

}
