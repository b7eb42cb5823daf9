#pragma once

#include <atomic>
#include <functional>

#include "core/EventProvider.h"
#include "core/Life.h"
#include "editor/EditorFrame.h"
#include "editor/Forward.h"

namespace Nexel::Audio::Plugin {

/// Keeps the chosen skin in the editor while that is open, and has the user's commands for choosing another.
///
/// A skin may be in the middle of a command, which waits for the user, when it has to go. So everything here that takes one down
/// is put off until no command is running (`AppKit::Teardown`), and until then the old skin stays as it is.
class CSkinLoader {
public:
    /// `stateChange` is raised when the user has chosen.
    CSkinLoader(SEditorFrame& frame, CSkinChoice& choice, CSkinBuilder& builder, CPresetCommands& presets, Core::INotify& stateChange);

    // After the frame has got its view, and after it has lost it.
    void OnOpened();
    void OnClosed();
    /// At once, for a caller who knows that no command is running.
    void Unload();

    // The choice is no longer the skin that is shown. Any thread.
    void SetOutdated() { m_outdated = true; }
    bool IsOutdated() const { return m_outdated; }
    /// Replaces an outdated skin. `then`, which may be null, runs when the chosen one is there; of calls that come together, the last
    /// one's.
    void Update(std::function<void()> then);

    // The user's choices.

    /// Also the skin that is shown is read again: its author may have changed it.
    void SelectSkinFile(const char* path);
    void LoadSkinFromFile();
    void UseGlobalSkin();
    void SaveAsGlobalSkin();
    /// The skin is loaded when it is another one.
    void ChangeSkin(const char* path, bool global);
    /// Loads nothing.
    void SetSkinFile(const char* path);

private:
    void WhenNoCommandRuns(std::function<void()> work);
    /// False when the host has closed the editor or brought another skin while the user was being asked about this one.
    bool IsLoadWanted() const { return m_frame.IsOpen() && !m_outdated; }
    /// Falls back to other skins, and asks the user, when the chosen one can't be loaded. `before`: the choice that it was to replace.
    bool LoadSkinOrReport(const Core::CCharString& before = {}, bool wasGlobal = false);
    /// Until one loads, which is the chosen skin then, or the user gives up.
    bool ChooseSkinFile(bool global);
    /// It is the chosen skin when it loads, but a global one only stands in for a preset's own.
    bool TrySkin(const Core::CCharString& path, bool global);
    void OnSkinChosen();

    SEditorFrame& m_frame;
    CSkinChoice& m_choice;
    CSkinBuilder& m_builder;
    CPresetCommands& m_presets;
    Core::INotify& m_stateChange;
    std::atomic<bool> m_outdated{false};
    /// The preset's own skin while the global one stands in for it.
    Core::CCharString m_missing;
    /// From when the first skin begins to load until the last one has gone.
    bool m_hasSkin = false;
    bool m_updateWaits = false;
    std::function<void()> m_afterUpdate;
    /// For what is still put off when the editor goes.
    Core::CLife m_life;
};

}
