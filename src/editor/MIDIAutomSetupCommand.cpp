#include "editor/MIDIAutomSetupCommand.h"

#include "audio/IMIDICCSetting.h"
#include "audio/MIDILearner.h"
#include "datamodel/ChangeCause.h"
#include "editor/ControlSetupDialog.h"
#include "gui/AskUser.h"
#include "gui/osx/Menu.h"
#include "gui/osx/NativeCursor.h"

namespace Nexel::Audio::Plugin {

using CCommand = CAudioPluginSkinGUI::CMIDIAutomSetupCommand;

CCommand::CMIDIAutomSetupCommand(GUI::IWidget& owner, const SParameter& parameter, const IConstMIDICCMessage& lastMessage,
                                 Core::ICapture& gesture, Core::ICommand& modelChangeRelay)
    : m_owner(owner), m_parameter(parameter), m_lastMessage(lastMessage), m_gesture(gesture), m_modelChangeRelay(modelChangeRelay) {
    m_parameter.setting.GetChangeEvent().AddListener(m_modelChangeRelay);
    if (m_parameter.followDefaults)
        m_parameter.followDefaults->GetValueChangedEvent().AddListener(m_modelChangeRelay);
}

CCommand::~CMIDIAutomSetupCommand() {
    CCommand::Disconnect();
    // One registration: other parameters have theirs.
    Core::ICommand* relay = &m_modelChangeRelay;
    m_parameter.setting.GetChangeEvent().RemoveListener(relay, false);
    if (m_parameter.followDefaults)
        m_parameter.followDefaults->GetValueChangedEvent().RemoveListener(relay, false);
}

void CCommand::Disconnect() {
    m_learner.reset();
    m_dialog.reset();
}

void CCommand::Execute() {
    GUI::AskUser(m_life, [this] { OpenMenu(); });
}

void CCommand::OpenMenu() {
    GUI::CPopupMenu menu;
    const Core::C2DPoint position = GUI::OSX::GetCursorPosition();
    const int learn = menu.AddItem("MIDI Learn");
    const int unlearn = menu.AddItem("MIDI Unlearn");
    const int automation = menu.AddItem("Enable Automation");
    const int settings = menu.AddItem("Settings...");
    menu.SetItemChecked(learn, m_learner != nullptr);
    menu.SetItemChecked(automation, m_parameter.setting.IsAutomationEnabled());
    // The host decides about inputs.
    menu.SetItemEnabled(automation, m_parameter.direction == EMIDIDirection::Output);

    const int chosen = menu.Show(m_owner, position);
    m_gesture.BeginCapture();
    DataModel::CChangeCause::BeginWrite();
    if (chosen == learn)
        ToggleLearning();
    else if (chosen == unlearn)
        Unlearn();
    else if (chosen == automation)
        ToggleAutomation();
    else if (chosen == settings)
        OpenDialog(position);
    m_gesture.EndCapture();
}

void CCommand::StopFollowingDefaults() {
    if (m_parameter.followDefaults)
        m_parameter.followDefaults->SetValue(false);
}

void CCommand::ToggleLearning() {
    if (m_learner) {
        m_learner.reset();
        return;
    }
    m_learner = std::make_unique<CMIDILearner>(m_lastMessage, m_parameter.setting, true, &m_gesture, &m_onEdit);
    StopFollowingDefaults();
    m_parameter.setting.SetMIDIEnabled(true);
}

void CCommand::Unlearn() {
    m_learner.reset();
    if (!m_parameter.setting.IsMIDIEnabled())
        return;
    StopFollowingDefaults();
    m_parameter.setting.SetMIDIEnabled(false);
}

void CCommand::ToggleAutomation() {
    StopFollowingDefaults();
    m_parameter.setting.SetAutomationEnabled(!m_parameter.setting.IsAutomationEnabled());
}

void CCommand::OpenDialog(const Core::C2DPoint& position) {
    if (!m_dialog) {
        m_dialog = std::make_unique<CGUIControlSetupDialog>(m_parameter.setting, m_lastMessage, m_parameter.info, m_gesture,
                                                            m_parameter.direction);
        m_dialog->GetEditBegunEvent().AddListener(m_onEdit);
    }
    if (!m_dialog->IsSystemObjectCreated()) {
        m_dialog->Show(false);
        m_dialog->Create(m_owner);
    }
    m_dialog->BringToFront();
    m_dialog->SetPosition(position);
    m_dialog->Show(true);
}

void CCommand::OnEdit() {
    if (!m_parameter.followDefaults)
        return;
    m_gesture.BeginCapture();
    DataModel::CChangeCause::BeginWrite();
    StopFollowingDefaults();
    m_gesture.EndCapture();
}

}
