#pragma once

#include <vector>

#include "audio/MIDILearner.h"
#include "core/CallbackHelper.h"
#include "core/ICapture.h"
#include "editor/MIDICCColumns.h"
#include "gui/osx/Window.h"

namespace Nexel::Audio::Plugin {

/// The small window in which the user binds one parameter to MIDI. Every edit goes into the setting at once, as one gesture; closing
/// the window only ends learning. It can be created again and again.
class CGUIControlSetupDialog : public GUI::CWindow, private GUI::CWidgetEventsTarget {
public:
    /// The objects must outlive it. `lastMessage`: fires on the thread of the window. `gesture`: brackets every edit.
    CGUIControlSetupDialog(IMIDICCSetting& setting, const IConstMIDICCMessage& lastMessage,
                           const DataModel::Objects::IConstParamInfo& paramInfo, Core::ICapture& gesture, EMIDIDirection direction);
    ~CGUIControlSetupDialog() override;

    bool CreateIn(GUI::NativeObject* owner) override { return CreateToolPanel(owner); }
    GUI::IWidgetEventsTarget* GetEventsTarget() override { return this; }

    /// Fires when the user begins to edit anything, and before another controller is learned.
    Core::IEventProvider& GetEditBegunEvent() const { return m_editBegunEvent; }

private:
    bool OnCreate(const GUI::IEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnEditBegun();
    void OnSettingChanged();
    /// None for columns without a control.
    DataModel::ICaptureParam* GetParam(EMIDICCColumn column);

    IMIDICCSetting& m_setting;
    const DataModel::Objects::IConstParamInfo& m_paramInfo;
    Core::ICapture& m_gesture;
    EMIDIDirection m_direction;
    mutable Core::CEventProvider m_editBegunEvent;
    /// The setting's own, on the window's thread.
    Core::CEventProvider m_settingChangeEvent;
    Core::TConstCommand<Core::CEventProvider> m_onLearn{&m_editBegunEvent, &Core::CEventProvider::Notify};
    CMIDILearner m_learner;
    DataModel::TCaptureValueWrapper<double> m_learn;
    CMIDICCSettingParams m_params;
    Core::TCommand<CGUIControlSetupDialog> m_onEditBegun{this, &CGUIControlSetupDialog::OnEditBegun};
    Core::TCommand<CGUIControlSetupDialog> m_onSettingChanged{this, &CGUIControlSetupDialog::OnSettingChanged};
    Core::TCommand<Core::ICapture> m_onEditEnded;
    std::vector<std::unique_ptr<CoreUtilities::CCallbackHelper>> m_editListeners;
    CControlSheet m_sheet;
};

}
