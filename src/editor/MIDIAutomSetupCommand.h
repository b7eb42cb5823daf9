#pragma once

#include <memory>

#include "audio/Forward.h"
#include "core/IDisconnect.h"
#include "core/Life.h"
#include "editor/AudioPluginSkinGUI.h"
#include "editor/MIDICCColumns.h"

namespace Nexel::Audio::Plugin {

class CGUIControlSetupDialog;

/// Opens the menu that binds one parameter to MIDI, at the pointer: learning, forgetting, host automation, and the window with all of
/// it. Each choice, each edit in the window and each controller that is learned is one gesture of the skin. Learning goes on until the
/// user ends it, or the command goes.
class CAudioPluginSkinGUI::CMIDIAutomSetupCommand : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    struct SParameter {
        IMIDICCSetting& setting;
        const DataModel::Objects::IConstParamInfo& info;
        EMIDIDirection direction;
        /// Whether the settings of that direction follow the default ones; that ends when the user changes something. May be null.
        Core::TIValue<bool>* followDefaults = nullptr;
    };

    /// The objects must outlive it. `owner`: the widget under the menu. `lastMessage`: fires on the editor's thread.
    /// `modelChangeRelay`: runs whenever the setting or the flag has changed.
    CMIDIAutomSetupCommand(GUI::IWidget& owner, const SParameter& parameter, const IConstMIDICCMessage& lastMessage,
                           Core::ICapture& gesture, Core::ICommand& modelChangeRelay);
    ~CMIDIAutomSetupCommand() override;

    void Execute() override;
    /// Ends learning and closes the window.
    void Disconnect() override;

private:
    void OpenMenu();
    void ToggleLearning();
    void Unlearn();
    void ToggleAutomation();
    void OpenDialog(const Core::C2DPoint& position);
    void StopFollowingDefaults();
    /// In the window, or by a controller that is learned.
    void OnEdit();

    GUI::IWidget& m_owner;
    SParameter m_parameter;
    const IConstMIDICCMessage& m_lastMessage;
    Core::ICapture& m_gesture;
    Core::ICommand& m_modelChangeRelay;
    /// There while the parameter learns.
    std::unique_ptr<CMIDILearner> m_learner;
    /// Made when it is opened first.
    std::unique_ptr<CGUIControlSetupDialog> m_dialog;
    Core::CLife m_life;
    Core::TCommand<CMIDIAutomSetupCommand> m_onEdit{this, &CMIDIAutomSetupCommand::OnEdit};
};

}
