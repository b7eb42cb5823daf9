#pragma once

#include "plugin/Forward.h"

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::Audio::Plugin {

/// What the user wants from every instance of the plug-in. All instances share one object, and any thread may use it;
/// events fire on the thread that made the change. Nothing is stored before `Save`.
class IAudioPluginDefaultSettings {
public:
    using ISettings = Containers::IVector<IMIDICCSetting>;
    using IConstSettings = Containers::IConstVector<IMIDICCSetting>;

    /// Starts from the factory's settings and takes over what the user's file holds. Fires nothing.
    virtual void Load() = 0;
    /// False when the user's file can't be written, or has no folder to lie in.
    virtual bool Save() = 0;

    virtual void SetSkinFile(const char* path) = 0;
    // These copy as far as the shorter list goes. Every call fires the change event.
    virtual void SetInputCCSettings(const IConstSettings& settings) = 0;
    virtual void SetOutputCCSettings(const IConstSettings& settings) = 0;
    /// In Hz.
    virtual void SetOutputRefreshRate(double rate) = 0;
    /// 1 to 16, 0 for any channel, -1 when program changes are ignored.
    virtual void SetProgramChangeChannel(int channel) = 0;

    /// A new text, to be released with `delete[]`.
    [[nodiscard]] virtual char* GetSkinFile() const = 0;
    // These copy into the caller's list, as far as the shorter one goes.
    virtual void GetInputCCSettings(ISettings& settings) const = 0;
    virtual void GetOutputCCSettings(ISettings& settings) const = 0;
    virtual double GetOutputRefreshRate() const = 0;
    virtual int GetProgramChangeChannel() const = 0;

    // What the factory chose.
    /// A new text, to be released with `delete[]`.
    [[nodiscard]] virtual char* GetDefaultSkinFile() const = 0;
    virtual void ResetInputCCSettings(ISettings& settings) const = 0;
    virtual void ResetOutputCCSettings(ISettings& settings) const = 0;
    virtual double GetDefaultOutputRefreshRate() const = 0;

    virtual Core::IEventProvider& GetInputCCSettingsChangeEvent() const = 0;
    virtual Core::IEventProvider& GetOutputCCSettingsChangeEvent() const = 0;
    /// For users of the settings; nothing here fires it.
    virtual Core::IEventProvider& GetAuxiliaryChangeEvent() const = 0;
    virtual Core::IEventProvider& GetOutputRefreshRateChangeEvent() const = 0;

    virtual ~IAudioPluginDefaultSettings() = default;
};

}
