#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::MIDI {

/// Takes the MIDI that a processor sends.
class IMIDITarget {
public:
    /// False when the event was not taken.
    virtual bool SendEvent(const IConstMIDIEvent& event) = 0;
    /// Takes the events in order; false when not all could be taken.
    virtual bool SendEvents(const Containers::IConstVector<IConstMIDIEvent>& events) = 0;
    virtual ~IMIDITarget() = default;
};

}
