#pragma once

#include "core/IVector.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// What all instances of a plug-in in the process share. It outlives them.
class IStaticSettings {
public:
    using ParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    /// Every new instance calls this; the first call fills and loads the default settings, the others do nothing.
    virtual void Initialize(const ParamInfos& inputs, const ParamInfos& outputs) = 0;
    virtual CAudioPluginDefaultSettings& GetDefaultSettings() = 0;
    virtual const IAudioPluginDataPath& GetDataPath() const = 0;
    virtual ~IStaticSettings() = default;
};

}
