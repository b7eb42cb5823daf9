#include "datamodel/ActionControl.h"

namespace Nexel::DataModel::Controls {

CActionControl::CActionControl(Objects::IConstAction& action) : m_relay(this, &CActionControl::OnEnableChanged) {
    CActionControl::Connect(&action);
}

CActionControl::~CActionControl() {
    m_action->GetEnableChangeEvent().RemoveListener(&m_relay);
}

void CActionControl::Connect(Objects::IConstAction* action) {
    const bool wasEnabled = !m_action || IsEnabled();
    if (m_action)
        m_action->GetEnableChangeEvent().RemoveListener(&m_relay);

    m_action = action;
    m_action->GetEnableChangeEvent().AddListener(m_relay);
    m_actionChangeEvent.Notify();
    if (IsEnabled() != wasEnabled)
        m_enableChangeEvent.Notify();
}

bool CActionControl::IsEnabled() const {
    return m_action->IsEnabled();
}
Core::IEventProvider& CActionControl::GetEnableChangeEvent() const {
    return m_enableChangeEvent;
}
Objects::IConstAction& CActionControl::GetAction() const {
    return *m_action;
}
Core::IEventProvider& CActionControl::GetActionChangeEvent() const {
    return m_actionChangeEvent;
}

void CActionControl::OnEnableChanged() {
    m_enableChangeEvent.Notify();
}

}
