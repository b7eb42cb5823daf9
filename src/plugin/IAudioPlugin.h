#pragma once

#include "core/ISerializable.h"
#include "core/IVector.h"
#include "plugin/Forward.h"

namespace Nexel::Audio::Plugin {

/// A plug-in of any make: one of another format that is hosted here, or one built from a processor of our own.
class IAudioPlugin : public virtual Serialization::ISerializable {
public:
    static constexpr const char* kTypeName = "IAudioPlugin";
    static constexpr const char* kTypeId = "{E900AD5C-B0A3-480f-A963-328411029EE6}";

    // What these hand out belongs to the plug-in.

    virtual const DSP::IConstFilterProductInfo& GetProductInfo() const = 0;
    virtual IAudioProcessor& GetAudioProcessor() = 0;
    /// Null when there is none.
    virtual IPluginEditor* GetEditor() = 0;
    virtual Containers::IVector<IPreset>& GetPresets() = 0;
};

}
