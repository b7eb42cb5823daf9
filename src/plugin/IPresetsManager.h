#pragma once

#include "core/Folder.h"
#include "core/IVector.h"
#include "plugin/IPreset.h"

namespace Nexel::Core {
class IEventProvider;
}

namespace Nexel::Audio::Plugin {

/// The programs of a plug-in instance: the factory's first, then the user's. Any thread may use it, except that nothing
/// may load a preset on a thread that the loading itself waits for, such as that of the plug-in's model.
///
/// Lists and folders are never changed once they are out. `RescanPresets` puts new ones in their place when files came or
/// went, and the old ones stay readable as long as the instance lives.
class IPresetsManager {
public:
    using IPresets = Containers::IVector<IPreset>;
    /// Its items are positions in the list of presets.
    using IPresetsFolder = Containers::IFolder<int>;

    virtual IPresets& GetFactoryPresets() = 0;
    virtual const IPresetsFolder& GetFactoryPresetsFolder() const = 0;
    virtual IPresets& GetUserPresets() = 0;
    virtual const IPresetsFolder& GetUserPresetsFolder() const = 0;
    /// Looks for the user's preset files again. Saving and deleting through this object does it too.
    virtual void RescanPresets() = 0;

    // New texts, to be released with `delete[]`. The path is empty when the state is that of no file.
    [[nodiscard]] virtual char* GetCurrentPresetName() const = 0;
    [[nodiscard]] virtual char* GetCurrentPresetPath() const = 0;

    // They go round: the last program comes before the first. False when its file can't be loaded: nothing has changed then,
    // but the same step again leads past it.
    virtual bool SelectPreviousPreset() = 0;
    virtual bool SelectNextPreset() = 0;

    /// Fires on the thread that made the change, when the name, the path or the program may be another.
    virtual Core::IEventProvider& GetPresetChangeEvent() const = 0;

    /// The state is called like the file from then on, even if writing it failed.
    virtual bool SavePreset(const char* path) = 0;
    /// When the file can't be read, everything stays as it was.
    virtual bool LoadPreset(const char* path) = 0;

    /// Makes the present state the one that new instances start with.
    virtual bool SaveDefaultPreset() = 0;
    /// The user's default, else the factory's, else the defaults of all inputs.
    virtual bool LoadDefaultPreset() = 0;
    virtual void DeleteDefaultPreset() = 0;

    virtual ~IPresetsManager() = default;
};

}
