#pragma once

namespace Nexel::Core {

class IEventProvider;

/// The edit gesture on a value: it begins when somebody grabs a control and ends when they let go.
class IConstCapture {
public:
    /// Both events fire after the state has changed.
    virtual IEventProvider& GetBeginCaptureEvent() const = 0;
    virtual IEventProvider& GetEndCaptureEvent() const = 0;

    virtual bool IsCaptured() const = 0;
    virtual ~IConstCapture() = default;
};

/// A call that does not change the state does nothing.
class ICapture : public virtual IConstCapture {
public:
    virtual void BeginCapture() = 0;
    virtual void EndCapture() = 0;
};

}
