#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "core/CharString.h"
#include "core/CriticalSection.h"
#include "core/EventProvider.h"
#include "core/MainThreadService.h"
#include "plugin/Forward.h"
#include "plugin/IPresetsManager.h"

namespace Nexel::Serialization {
class IReadDataStream;
class IWriteDataStream;
}

namespace Nexel::Audio::Plugin {

/// The presets of one instance, and which of them is the current program. Program p is factory preset p, or user preset
/// p less the number of factory presets.
///
/// Only one thread loads a preset at a time; the others wait. Names and lists can be read meanwhile.
class CPresetsManager : public virtual IPresetsManager {
public:
    /// The instance must outlive the manager, and its processor and static settings must stand. Scans for presets.
    explicit CPresetsManager(IPluginInstance& instance);
    ~CPresetsManager() override;
    CPresetsManager(const CPresetsManager&) = delete;
    CPresetsManager& operator=(const CPresetsManager&) = delete;

    /// For a preset without a file, as it is applied: takes note that this is the current program, and loads nothing.
    void SetCurrentProgram(int index);
    /// For a preset in a file. When that can't be loaded, program, name and path stay as they were.
    bool LoadProgram(int index, const char* path);
    int GetCurrentProgram() const;

    /// Loads a program as MIDI counts them: bank 0 has the factory presets, the others have the folders of the user's
    /// presets, in the order in which they were found. Nothing happens when there is no such program. Not for the audio
    /// thread.
    void SelectMIDIProgram(int bank, int program);
    /// The bank of the current program, or the one that MIDI has chosen for the next. Any thread.
    int GetCurrentBank() const { return m_currentBank; }
    void SetCurrentBank(int bank) { m_currentBank = bank; }

    /// To be held by whoever restores the instance's state, or saves all of it: otherwise two states, one of the host and one
    /// of a program change, would mix. It comes before every other lock of the instance.
    Core::ILock& GetLoadLock() const { return m_loadLock; }

    /// Writes "progName", and for the undo history "currentPresetFilePath".
    bool WriteCurrentPreset(Serialization::IWriteDataStream& stream) const;
    /// Reads them back and fires the change event. A document that is no undo step belongs to no file.
    void ReadCurrentPreset(const Serialization::IReadDataStream& stream);

    IPresets& GetFactoryPresets() override;
    const IPresetsFolder& GetFactoryPresetsFolder() const override;
    IPresets& GetUserPresets() override;
    const IPresetsFolder& GetUserPresetsFolder() const override;
    void RescanPresets() override;
    [[nodiscard]] char* GetCurrentPresetName() const override;
    [[nodiscard]] char* GetCurrentPresetPath() const override;
    bool SelectPreviousPreset() override;
    bool SelectNextPreset() override;
    Core::IEventProvider& GetPresetChangeEvent() const override;
    bool SavePreset(const char* path) override;
    bool LoadPreset(const char* path) override;
    bool SaveDefaultPreset() override;
    bool LoadDefaultPreset() override;
    void DeleteDefaultPreset() override;

private:
    struct SPresetList;

    const IAudioPluginDataPath& GetDataPath() const;
    /// Empty when the user has no folder for presets.
    Core::CCharString GetDefaultPresetPath() const;
    SPresetList& GetUserList() const;
    IPreset* FindProgram(int index) const;
    void SetProgramNumber(int index);
    bool SelectPreset(int step);

    IPluginInstance& m_instance;
    /// Hosted plug-ins are made under it.
    mutable System::CServingCriticalSection m_loadLock;
    /// Guards what follows. Held while folders are scanned, but never while a preset is loaded or an event fires.
    mutable System::CCriticalSection m_lock;
    Core::CCharString m_currentName{"Default Settings"};
    Core::CCharString m_currentPath;
    int m_currentIndex = -1;
    /// How far steps in one direction have led from the current program without one that loads. The next goes on from there.
    int m_failedSteps = 0;
    std::unique_ptr<IPresets> m_factoryPresets;
    Containers::Folder<int> m_factoryFolder{"Factory Presets"};
    IPreset* m_factoryDefault = nullptr;
    /// The last one is in force, the others may still be in somebody's hands.
    std::vector<std::unique_ptr<SPresetList>> m_userLists;

    std::atomic<int> m_currentBank{0};
    mutable System::CMTEventProvider m_presetChangeEvent;
};

}
