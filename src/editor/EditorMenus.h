#pragma once

#include <memory>

#include "datamodel/ActionWrapper.h"
#include "datamodel/IHistoryManager.h"
#include "editor/EditorFrame.h"
#include "editor/Forward.h"
#include "editor/StateAction.h"

namespace Nexel::GUI {
class IMenu;
}

namespace Nexel::Audio::Plugin {

/// The editor's menus, which are made anew each time they open, and the actions that skins share with them.
class CEditorMenus {
public:
    CEditorMenus(SEditorFrame& frame, CPresetCommands& presets, const CSkinChoice& choice, CSkinLoader& loader,
                 CEditorWindows& windows);

    // After the frame has got its connections, and before it loses them.
    void Connect();
    void Disconnect();

    void ExposeActions(AppEngine::ISkinModel& model, const AppEngine::ISkinModelExposure& usedNames);

private:
    using CHistoryAction = TStateAction<Serialization::IHistoryManager>;

    void OpenMenu();
    void OpenPresetsMenu();
    void FillPresetsMenu(GUI::IMenu& menu);
    void FillSkinsMenu(GUI::IMenu& menu);
    void SetProgramChangeChannel(int channel);
    void OpenSkinsWebPage();
    void OpenWebsite();
    void OpenManual();
    void OpenLegalInformation();

    SEditorFrame& m_frame;
    CPresetCommands& m_presets;
    const CSkinChoice& m_choice;
    CSkinLoader& m_loader;
    CEditorWindows& m_windows;
    DataModel::Objects::TConstAsyncActionWrapper<CEditorMenus> m_openMenu;
    DataModel::Objects::TConstAsyncActionWrapper<CEditorMenus> m_openPresetsMenu;
    DataModel::Objects::TActionWrapper<CEditorMenus> m_manual{this, &CEditorMenus::OpenManual};
    DataModel::Objects::TActionWrapper<CEditorMenus> m_website{this, &CEditorMenus::OpenWebsite};
    /// Null without a history.
    std::unique_ptr<CHistoryAction> m_undo;
    std::unique_ptr<CHistoryAction> m_redo;
};

}
