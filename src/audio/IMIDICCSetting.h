#pragma once

#include "core/IEventProvider.h"

namespace Nexel::Audio::Plugin {

/// What kind of message drives a parameter.
enum EMIDICCType : int { CCType = 0, NoteOnOffType = 1, NoteType = 2 };

/// How MIDI and host automation are bound to one parameter. Setters fire the change event when the value
/// differs and check no range: settings come from documents, so whoever uses a channel or a controller number
/// as an index has to test it.
class IMIDICCSetting {
public:
    virtual void SetMIDIEnabled(bool enabled) = 0;
    virtual bool IsMIDIEnabled() const = 0;
    /// One of EMIDICCType.
    virtual int GetType() const = 0;
    virtual void SetType(int type) = 0;
    /// 1 to 16, or 0 for any channel.
    virtual int GetChannel() const = 0;
    virtual void SetChannel(int channel) = 0;
    virtual int GetNumber() const = 0;
    virtual void SetNumber(int number) = 0;
    virtual void SetAutomationEnabled(bool enabled) = 0;
    virtual bool IsAutomationEnabled() const = 0;
    /// The response curve between the controller and the range: a code for Math::GetCurveFunctions.
    virtual int GetCurve() const = 0;
    virtual void SetCurve(int curve) = 0;
    /// The part of the parameter's range that the controller covers.
    virtual double GetMin() const = 0;
    virtual void SetMin(double min) = 0;
    virtual double GetMax() const = 0;
    virtual void SetMax(double max) = 0;
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
    virtual ~IMIDICCSetting() = default;
};

}
