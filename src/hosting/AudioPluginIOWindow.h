#pragma once

#include <memory>
#include <vector>

#include "datamodel/CaptureValueWrapper.h"
#include "gui/DropDownList.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/lightwidgets/TextLightWidget.h"
#include "gui/osx/Button.h"
#include "gui/osx/Window.h"
#include "gui/WidgetEventsTarget.h"
#include "hosting/Forward.h"
#include "SkinEngine/widgets/SystemControls.h"

namespace Nexel::Audio::PluginHost {

/// Lets the user choose how many inputs and outputs of a hosted plug-in are used, and on which of our channels each of them lies.
class CAudioPluginIOWindow : public GUI::CWindow, public GUI::CWidgetEventsTarget {
public:
    /// Edits the map in place, at once: give it a copy. `inputChannels` and `outputChannels` are what can be chosen for each side.
    CAudioPluginIOWindow(DSP::CProcessorIOMap& map, const Plugin::IAudioProcessor& processor, int inputChannels, int outputChannels);
    ~CAudioPluginIOWindow() override;

    /// True when the user has pressed "Ok".
    bool ShowModal(GUI::IWidget* parent);

    bool CreateIn(GUI::NativeObject* owner) override { return CreateDialogWindow(owner); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }
    bool OnCreate(const GUI::IEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

private:
    class CSide;

    void CreateButtons(GUI::IWidget& content);
    /// Shows what the numbers of inputs and outputs leave of the rows.
    void Refresh();
    void Accept() { Close(true); }
    void Cancel() { Close(false); }
    void Close(bool accepted);

    std::unique_ptr<CSide> m_sides[2];
    std::unique_ptr<Layout::CGroupLayoutCell> m_root;
    GUI::Widgets::CButton m_okButton;
    GUI::Widgets::CButton m_cancelButton;
    Core::TCommand<CAudioPluginIOWindow> m_onOk{this, &CAudioPluginIOWindow::Accept};
    Core::TCommand<CAudioPluginIOWindow> m_onCancel{this, &CAudioPluginIOWindow::Cancel};
    Core::TCommand<CAudioPluginIOWindow> m_onCount{this, &CAudioPluginIOWindow::Refresh};
    bool m_accepted = false;
};

}
