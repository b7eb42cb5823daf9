#pragma once

namespace Nexel::Audio::Plugin {

class IPreset {
public:
    /// Never null; good until the next call.
    virtual const char* GetName() const = 0;
    /// Makes it the plug-in's current program and loads it; false when loading failed.
    virtual bool Apply() = 0;
    virtual ~IPreset() = default;
};

}
