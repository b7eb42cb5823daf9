#include "editor/SkinLoader.h"

#include <utility>

#include "core/FilePath.h"
#include "editor/PresetCommands.h"
#include "editor/SkinBuilder.h"
#include "editor/SkinChoice.h"
#include "gui/OS.h"
#include "gui/osx/FileDialog.h"
#include "platform/appkit/Teardown.h"
#include "plugin/IAudioPluginDefaultSettings.h"

namespace Nexel::Audio::Plugin {

using Core::CCharString;

namespace {

constexpr const char* kChooseAnother = "Could not load skin. Please choose a valid skin file or cancel.";

}

CSkinLoader::CSkinLoader(SEditorFrame& frame, CSkinChoice& choice, CSkinBuilder& builder, CPresetCommands& presets,
                         Core::INotify& stateChange)
    : m_frame(frame), m_choice(choice), m_builder(builder), m_presets(presets), m_stateChange(stateChange) {}

void CSkinLoader::WhenNoCommandRuns(std::function<void()> work) {
    AppKit::Teardown::Request([life = Core::CLifeWatch(m_life), work = std::move(work)] {
        if (!life.IsOver())
            work();
    });
}

void CSkinLoader::OnOpened() {
    if (m_frame.window.IsSystemObjectCreated())
        m_frame.window.SetParent(m_frame.host);
    // A view that has been without a parent has lost its place.
    m_frame.window.SetPosition({});
    if (!std::exchange(m_hasSkin, true)) {
        LoadSkinOrReport();
        return;
    }
    // The last one has not been able to go yet, and fills the place until it can.
    SetOutdated();
    Update(nullptr);
}

void CSkinLoader::OnClosed() {
    WhenNoCommandRuns([this] {
        if (!m_frame.IsOpen())
            Unload();
    });
}

void CSkinLoader::Unload() {
    m_builder.RemoveSkin();
    m_hasSkin = m_frame.IsOpen();
}

void CSkinLoader::Update(std::function<void()> then) {
    if (then)
        m_afterUpdate = std::move(then);
    // States may come quicker than skins load: with a load for each of them, the editor would fall further and further behind.
    if (std::exchange(m_updateWaits, true))
        return;
    WhenNoCommandRuns([this] {
        m_updateWaits = false;
        const std::function<void()> then = std::exchange(m_afterUpdate, nullptr);
        if ((!m_outdated || LoadSkinOrReport()) && then)
            then();
    });
}

// Loading.

bool CSkinLoader::LoadSkinOrReport(const CCharString& before, bool wasGlobal) {
    if (!m_frame.IsOpen())
        return false;
    m_outdated = false;
    m_choice.FollowGlobalSkin();
    bool global = m_choice.UsesGlobalSkin();
    // The user has been told that this one can't be loaded, but it may have been mended.
    const bool isKnown = before.IsEmpty() && !global && m_choice.GetSkinFile() == m_missing;
    m_frame.window.SetReportErrors(!isKnown);
    m_builder.RemoveSkin();
    m_frame.window.GetState().StandInFor({});
    bool loaded = m_builder.BuildSkin(m_choice.GetSkinFile());
    m_frame.window.SetReportErrors(true);
    if (loaded)
        m_missing = "";
    else if (isKnown)
        loaded = TrySkin(m_choice.GetGlobalSkinFile(), global = true);
    if (loaded)
        return IsLoadWanted();

    const auto tell = [this](auto* show, const char* text, const char* title) {
        if (IsLoadWanted())
            show(m_frame.GetView(), text, title);
    };
    tell(GUI::OS::ShowErrorMessage, kChooseAnother, "Error");
    loaded = ChooseSkinFile(global);
    if (!loaded && !std::exchange(global, true)) {
        tell(GUI::OS::ShowInformationMessage, "Loading global skin.", "Information");
        if (!before.IsEmpty() && IsLoadWanted()) {
            m_choice.SetSkin(before.GetString(), wasGlobal);
            // The old skin may have recorded a last edit with the one that is not there.
            m_frame.UpdateHistoryState();
        }
        loaded = TrySkin(m_choice.GetGlobalSkinFile(), global);
        if (!loaded)
            tell(GUI::OS::ShowErrorMessage, "Could not load global skin. Loading factory default skin instead.", "Error");
    }
    if (!loaded && !TrySkin(m_choice.GetFactorySkinFile(), global)) {
        tell(GUI::OS::ShowErrorMessage, "Could not load factory default skin. Please reinstall the software.", "Error");
        return false;
    }
    return IsLoadWanted();
}

bool CSkinLoader::TrySkin(const CCharString& path, bool global) {
    if (!IsLoadWanted())
        return false;
    CCharString missing;
    if (global && !m_choice.UsesGlobalSkin() && !(m_choice.GetSkinFile() == path))
        missing = m_choice.GetSkinFile();
    m_builder.RemoveSkin();
    m_frame.window.GetState().StandInFor(missing);
    if (!m_builder.BuildSkin(path) || !IsLoadWanted())
        return false;
    m_missing = missing;
    if (missing.IsEmpty())
        m_choice.SetSkin(path.GetString(), global);
    // What has worked is the global skin from now on.
    IAudioPluginDefaultSettings* settings = m_frame.connections.GetDefaultSettings();
    if (settings && global && !(path == m_choice.GetGlobalSkinFile())) {
        settings->SetSkinFile(path.GetString());
        m_frame.SaveDefaultSettings();
    }
    return true;
}

bool CSkinLoader::ChooseSkinFile(bool global) {
    const CCharString proposed = m_choice.GetSkinFile();
    while (IsLoadWanted()) {
        GUI::Dialogs::CFileOpenDialog dialog;
        dialog.SetTitle(global ? "Choose global skin" : "Choose skin for current preset");
        dialog.SetFilter("Skin Files (*.xml)", "*.xml");
        if (System::CFilePath::Exists(proposed.GetString()))
            dialog.SetInitialFileName(proposed.GetString());
        char* chosen = nullptr;
        if (!dialog.Show(&m_frame.host, chosen))
            break;
        if (TrySkin(CCharString(chosen, true), global))
            return true;
        if (IsLoadWanted())
            GUI::OS::ShowErrorMessage(m_frame.GetView(), kChooseAnother, "Error");
    }
    return false;
}

// Choosing another skin.

void CSkinLoader::OnSkinChosen() {
    // Settings may be confirmed as they were.
    if (!m_frame.RecordHistoryState())
        return;
    m_presets.SetModified(true);
    m_frame.UpdateHistoryState();
    m_stateChange.Notify();
}

void CSkinLoader::SelectSkinFile(const char* path) {
    WhenNoCommandRuns([this, path = CCharString(path)] {
        const Core::C2DPoint position = m_frame.window.GetPosition();
        m_frame.UpdateHistoryState();
        const CCharString before = m_choice.GetSkinFile();
        const bool wasGlobal = m_choice.UsesGlobalSkin();
        m_choice.SetSkin(path.GetString(), false);
        if (!LoadSkinOrReport(before, wasGlobal))
            return;
        m_frame.window.SetPosition(position);
        OnSkinChosen();
    });
}

void CSkinLoader::LoadSkinFromFile() {
    WhenNoCommandRuns([this] {
        const Core::C2DPoint position = m_frame.window.GetPosition();
        m_frame.UpdateHistoryState();
        if (ChooseSkinFile(false)) {
            m_frame.window.SetPosition(position);
            OnSkinChosen();
        } else if (IsLoadWanted() && !m_frame.window.IsLoaded()) {
            LoadSkinOrReport();
        }
    });
}

void CSkinLoader::ChangeSkin(const char* path, bool global) {
    WhenNoCommandRuns([this, path = CCharString(path), global] {
        const CCharString before = m_choice.GetSkinFile();
        const bool wasGlobal = m_choice.UsesGlobalSkin();
        m_choice.SetSkin(path.GetString(), global);
        if (!(before == path))
            LoadSkinOrReport(before, wasGlobal);
        OnSkinChosen();
    });
}

void CSkinLoader::UseGlobalSkin() {
    if (m_choice.UsesGlobalSkin())
        return;
    const CCharString path = m_choice.GetGlobalSkinFile();
    if (m_choice.GetSkinFile() == path) {
        // The session is another one, but not the preset as the user sees it.
        m_choice.SetSkin(path.GetString(), true);
        m_stateChange.Notify();
    } else {
        m_frame.UpdateHistoryState();
        ChangeSkin(path.GetString(), true);
    }
}

void CSkinLoader::SaveAsGlobalSkin() {
    IAudioPluginDefaultSettings* settings = m_frame.connections.GetDefaultSettings();
    if (!settings)
        return;
    // What stands in is that already.
    if (!m_missing.IsEmpty())
        return UseGlobalSkin();
    m_presets.SetModified(!m_choice.UsesGlobalSkin());
    const CCharString skinFile = m_choice.GetSkinFile();
    const bool isNew = !(skinFile == m_choice.GetGlobalSkinFile());
    settings->SetSkinFile(skinFile.GetString());
    m_choice.SetSkin(skinFile.GetString(), true);
    m_stateChange.Notify();
    if (isNew)
        m_frame.SaveDefaultSettings();
}

void CSkinLoader::SetSkinFile(const char* path) {
    System::CFilePath normalized(path);
    normalized.Normalize();
    if (m_choice.GetSkinFile() == normalized.GetPath())
        return;
    m_choice.SetSkin(path, false);
    OnSkinChosen();
}

}
