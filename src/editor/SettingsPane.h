#pragma once

#include <vector>

#include "core/Command.h"
#include "core/Enable.h"
#include "core/IValue.h"
#include "datamodel/ICaptureObject.h"
#include "editor/ControlSheet.h"
#include "gui/osx/ScrollablePane.h"

namespace Nexel::Audio::Plugin {

/// A page of the settings dialog: a sheet of controls, as large as they need it, to be scrolled. The controls come and go with the
/// view.
class CSettingsPane : public GUI::Widgets::CScrollablePane, private GUI::CWidgetEventsTarget {
public:
    ~CSettingsPane() override;

    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

protected:
    /// `useGlobal`: whether the plug-in's own settings count in place of those on the page; null when there is no such choice. It must
    /// outlive the pane.
    explicit CSettingsPane(Core::TIValue<bool>* useGlobal);

    /// Puts everything on the sheet, and into the column.
    virtual void CreateControls(Layout::CGroupLayoutCell& column) = 0;
    /// After the controls have gone.
    virtual void ReleaseSources() {}

    /// The box that switches to the plug-in's own settings, if there is that choice.
    void AddUseGlobalBox(const char* label, Layout::IGroupLayoutCell& column);
    /// The control is disabled while the plug-in's own settings count.
    void BindEnabledToGlobal(Core::IEnable& control);

    /// For the destructors of derived classes, whose members the controls show.
    void Close();

    CControlSheet m_sheet;

private:
    bool OnCreate(const GUI::IEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnSize(const GUI::ISizeEvent& event) override;
    void FillWithSheet();
    void ClearSheet();
    void UpdateEnabled();

    /// What the controls need.
    Core::C2DSize m_contentSize;
    Core::TIValue<bool>* m_useGlobal;
    std::unique_ptr<DataModel::ICaptureParam> m_useGlobalParam;
    std::vector<Core::IEnable*> m_boundControls;
    Core::TCommand<CSettingsPane> m_onUseGlobal{this, &CSettingsPane::UpdateEnabled};
};

}
