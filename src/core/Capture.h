#pragma once

#include "core/EventProvider.h"
#include "core/ICapture.h"

namespace Nexel::Core {

/// Implements the reading side of a gesture for any interface that has one. `TFlag` holds the state: bool, or
/// std::atomic<bool> when other threads read it.
template <class TInterface, class TEventProvider = CEventProvider, class TFlag = bool>
class TConstCapture : public virtual TInterface {
public:
    IEventProvider& GetBeginCaptureEvent() const override { return m_beginCaptureEvent; }
    IEventProvider& GetEndCaptureEvent() const override { return m_endCaptureEvent; }
    bool IsCaptured() const override { return m_captured; }

protected:
    void SetCaptured(bool captured) {
        if (m_captured == captured)
            return;
        m_captured = captured;
        (captured ? m_beginCaptureEvent : m_endCaptureEvent).Notify();
    }

private:
    mutable TEventProvider m_beginCaptureEvent;
    mutable TEventProvider m_endCaptureEvent;
    TFlag m_captured{false};
};

/// Adds the writing side of `TInterface` to a class that has a TConstCapture in it.
template <class TInterface, class TConstBase>
class TCapture : public TConstBase, public virtual TInterface {
public:
    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }
};

/// A gesture on its own, as a base class or a member.
class CCapture : public TCapture<ICapture, TConstCapture<IConstCapture>> {};

}
