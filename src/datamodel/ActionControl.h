#pragma once

#include "core/Capture.h"
#include "core/Command.h"
#include "core/EventProvider.h"
#include "core/IDisconnect.h"
#include "datamodel/IAction.h"

namespace Nexel::DataModel::Controls {

/// Binds a button to an action: it relays whether the action is enabled, and carries the run as a gesture. The button
/// itself runs the action.
class CActionControl : public Core::CCapture,
                       public virtual Core::TIConnect<Objects::IConstAction>,
                       public virtual Core::IConstEnable {
public:
    /// The action must outlive the control, or its connection to it.
    explicit CActionControl(Objects::IConstAction& action);
    ~CActionControl() override;
    CActionControl(const CActionControl&) = delete;
    CActionControl& operator=(const CActionControl&) = delete;

    /// Fires the action change event, and the enable change event when the new action differs in that.
    void Connect(Objects::IConstAction* action) override;

    bool IsEnabled() const override;
    Core::IEventProvider& GetEnableChangeEvent() const override;

    Objects::IConstAction& GetAction() const;
    Core::IEventProvider& GetActionChangeEvent() const;

private:
    void OnEnableChanged();

    Core::TCommand<CActionControl> m_relay;
    Objects::IConstAction* m_action = nullptr;
    mutable Core::CEventProvider m_actionChangeEvent;
    mutable Core::CEventProvider m_enableChangeEvent;
};

}
