#pragma once

#include "core/IEventProvider.h"

namespace Nexel::CoreUtilities {

/// Listens to an event for as long as it lives. The event must outlive it; the command is not owned.
class CCallbackHelper {
public:
    CCallbackHelper(Core::IEventProvider& event, Core::ICommand* command) : m_event(event), m_command(command) {
        m_event.AddListener(m_command);
    }
    virtual ~CCallbackHelper() { m_event.RemoveListener(m_command); }

    CCallbackHelper(const CCallbackHelper&) = delete;
    CCallbackHelper& operator=(const CCallbackHelper&) = delete;

private:
    Core::IEventProvider& m_event;
    Core::ICommand* m_command;
};

}
