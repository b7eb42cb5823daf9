#pragma once

#include <memory>

#include "core/ISerializable.h"
#include "editor/GeneralSettingsPane.h"
#include "editor/MIDICCSettingsPane.h"
#include "gui/osx/Button.h"
#include "gui/osx/TabWidget.h"
#include "gui/osx/Window.h"

namespace Nexel::Audio::Plugin {

/// What a settings dialog edits. It writes into these objects at once, whatever the user says in the end: so give it copies.
struct SPluginSettings {
    SGeneralSettings general;
    SMIDICCSettings inputs;
    SMIDICCSettings outputs;
};

/// The window for the settings of a preset, or for those of all presets that have none of their own. Pages without parameters are left
/// out.
///
///     CPluginSettingsDialog dialog(settings);
///     dialog.Show(false);
///     dialog.Create(editor);
///     dialog.DeSerialize(record);     // the page that was open last
///     dialog.Show(true);
///     if (dialog.RunModal()) ...      // "Ok"
class CPluginSettingsDialog : public virtual Serialization::ISerializable, public GUI::CWindow, private GUI::CWidgetEventsTarget {
public:
    /// The objects must outlive it.
    explicit CPluginSettingsDialog(const SPluginSettings& settings);
    ~CPluginSettingsDialog() override;

    bool CreateIn(GUI::NativeObject* owner) override { return CreateDialogWindow(owner); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

    /// Returns when the window is closed: true when that was by "Ok".
    bool RunModal();

    /// Which page is open. Possible after the window is closed, too.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    bool OnCreate(const GUI::IEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnOk();
    void OnCancel() { DestroySystemObject(); }

    GUI::Widgets::CTabWidget m_tabs;
    CGeneralSettingsPane m_generalPane;
    CMIDICCSettingsPane m_inputPane;
    CMIDICCSettingsPane m_outputPane;
    CControlSheet m_sheet;
    GUI::Widgets::CButton m_okButton;
    GUI::Widgets::CButton m_cancelButton;
    Core::TCommand<CPluginSettingsDialog> m_onOk{this, &CPluginSettingsDialog::OnOk};
    Core::TCommand<CPluginSettingsDialog> m_onCancel{this, &CPluginSettingsDialog::OnCancel};
    bool m_hasInputs;
    bool m_hasOutputs;
    bool m_accepted = false;
};

}
