#pragma once

#include <utility>

#include "core/EventProvider.h"
#include "core/ICapture.h"

namespace Nexel::DataModel {

/// The events and the gesture state of an object that stands for another one. It changes its state first and tells of it
/// when that is due, because the other object is asked in between.
template <class TEventProvider = Core::CEventProvider, class TFlag = bool>
class TCaptureFollower : public virtual Core::IValueChangedEventProvider, public virtual Core::IConstCapture {
public:
    Core::IEventProvider& GetValueChangedEvent() const override { return m_valueChangedEvent; }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return m_beginCaptureEvent; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return m_endCaptureEvent; }
    bool IsCaptured() const override { return m_captured; }

protected:
    void NotifyValueChanged() const { m_valueChangedEvent.Notify(); }

    /// Fires nothing. Returns whether the state was another one.
    bool SetCaptured(bool captured) {
        const bool changed = m_captured != captured;
        m_captured = captured;
        return changed;
    }
    void NotifyCaptured(bool captured) const { (captured ? m_beginCaptureEvent : m_endCaptureEvent).Notify(); }

    TFlag m_captured{false};

private:
    mutable TEventProvider m_valueChangedEvent;
    mutable TEventProvider m_beginCaptureEvent;
    mutable TEventProvider m_endCaptureEvent;
};

}
