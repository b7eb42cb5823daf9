#include "SkinEngine/model/CustomActionWrapper.h"

namespace Nexel::AppEngine {

CCustomActionWrapper::CCustomActionWrapper(std::unique_ptr<ICustomAction> action)
    : m_action(std::move(action)), m_run(this, &CCustomActionWrapper::RunCustomAction) {
    SetCommand(&m_run, false);
}

CCustomActionWrapper::~CCustomActionWrapper() = default;

void CCustomActionWrapper::Disconnect() {
    if (m_action)
        m_action->Disconnect();
}

void CCustomActionWrapper::RunCustomAction() {
    // It may load another skin and so delete this wrapper.
    const std::shared_ptr<ICustomAction> action = m_action;
    if (action)
        action->Execute();
}

}
