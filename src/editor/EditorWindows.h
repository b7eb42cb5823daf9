#pragma once

#include <functional>

#include "core/EventProvider.h"
#include "core/MemDataObject.h"
#include "datamodel/ActionWrapper.h"
#include "editor/EditorFrame.h"
#include "editor/Forward.h"

namespace Nexel::GUI {
class CWindow;
}

namespace Nexel::Audio::Plugin {

/// The windows that the editor's menu opens, and waits for: settings and About.
class CEditorWindows {
public:
    CEditorWindows(SEditorFrame& frame, const CSkinChoice& choice, const CSkinBuilder& builder, CSkinLoader& loader);

    void OpenPresetSettings();
    void OpenGlobalSettings();
    DataModel::Objects::IConstAction& GetAboutAction() { return m_about; }
    /// Closes the one that is open, as if the user had cancelled it.
    void Close() { m_closeEvent.Notify(); }

private:
    void DisplayAbout();
    /// Runs `run`, which waits for the window; not when the editor has closed.
    void RunWindow(GUI::CWindow& window, const std::function<void()>& run);
    /// True when the user has accepted.
    bool RunSettingsDialog(CPluginSettingsDialog& dialog, const char* title, Serialization::CMemDataObject& state);

    SEditorFrame& m_frame;
    const CSkinChoice& m_choice;
    const CSkinBuilder& m_builder;
    CSkinLoader& m_loader;
    Core::CEventProvider m_closeEvent;
    /// Which page each settings window showed last.
    Serialization::CMemDataObject m_presetSettingsState;
    Serialization::CMemDataObject m_globalSettingsState;
    DataModel::Objects::TConstAsyncActionWrapper<CEditorWindows> m_about;
};

}
