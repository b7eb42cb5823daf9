#pragma once

#include "core/EventProvider.h"

namespace Nexel::Core {

class IConstEnable {
public:
    virtual bool IsEnabled() const = 0;
    /// Notified after every change of the switch.
    virtual IEventProvider& GetEnableChangeEvent() const = 0;
    virtual ~IConstEnable() = default;
};

class IEnable : public virtual IConstEnable {
public:
    virtual void SetEnabled(bool enabled) = 0;
};

/// The ready switch. Belongs to one thread.
class CEnable : public virtual IEnable {
public:
    explicit CEnable(bool enabled = true) : m_enabled(enabled) {}

    bool IsEnabled() const override { return m_enabled; }
    IEventProvider& GetEnableChangeEvent() const override { return m_changed; }
    void SetEnabled(bool enabled) override {
        if (enabled == m_enabled)
            return;
        m_enabled = enabled;
        m_changed.Notify();
    }

private:
    bool m_enabled;
    mutable CEventProvider m_changed;
};

}
