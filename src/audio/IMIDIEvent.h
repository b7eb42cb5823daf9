#pragma once

namespace Nexel::Audio::MIDI {

/// One MIDI channel message and its time within the current block.
class IConstMIDIEvent {
public:
    /// The number of valid bytes as the event claims it. Only four bytes exist, whatever it says.
    virtual int GetLength() const = 0;
    /// Four bytes: the status byte and up to three data bytes.
    virtual const unsigned char* GetData() const = 0;
    /// In samples from the first sample of the block; fractions are allowed.
    virtual double GetTime() const = 0;
    virtual ~IConstMIDIEvent() = default;
};

class IMIDIEvent : public virtual IConstMIDIEvent {
public:
    using IConstMIDIEvent::GetData;

    virtual void SetLength(int length) = 0;
    virtual unsigned char* GetData() = 0;
    virtual void SetTime(double time) = 0;
};

}
