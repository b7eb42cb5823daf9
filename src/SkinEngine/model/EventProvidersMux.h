#pragma once

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/EventProvider.h"

namespace Nexel::AppEngine {

/// One event for two: fires whenever either of them does. Both must outlive it.
class CEventProvidersMux : public Core::CEventProvider {
public:
    CEventProvidersMux(Core::IEventProvider& first, Core::IEventProvider& second)
        : m_notify(this, &Core::INotify::Notify), m_first(first, &m_notify), m_second(second, &m_notify) {}

private:
    Core::TConstCommand<Core::INotify> m_notify;
    CoreUtilities::CCallbackHelper m_first;
    CoreUtilities::CCallbackHelper m_second;
};

}
