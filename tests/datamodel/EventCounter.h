#pragma once

#include <functional>
#include <utility>

#include "core/ICommand.h"
#include "core/IEventProvider.h"

namespace Nexel {

/// Listens to an event for its own lifetime, counts how often it fires and may do something each time.
class CEventCounter : private Core::ICommand {
public:
    explicit CEventCounter(Core::IEventProvider& event, std::function<void()> action = nullptr)
        : m_event(event), m_action(std::move(action)) {
        m_event.AddListener(this);
    }
    ~CEventCounter() override { m_event.RemoveListener(static_cast<const Core::ICommand*>(this)); }

    /// How often since the last call.
    int Take() { return std::exchange(m_count, 0); }

private:
    void Execute() override {
        ++m_count;
        if (m_action)
            m_action();
    }

    Core::IEventProvider& m_event;
    std::function<void()> m_action;
    int m_count = 0;
};

}
