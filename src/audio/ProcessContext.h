#pragma once

#include "audio/Forward.h"

namespace Nexel::Audio::DSP {

/// One block. Everything it points to lives until the call returns, and no longer.
struct CProcessContext {
    /// May be null.
    Containers::IVector<IAudioStream>* inputs = nullptr;
    Containers::IVector<IAudioStream>* outputs = nullptr;
    /// Samples in each stream.
    int frameCount = 0;
    /// Null when no input value changes in this block.
    const IConstFilterPropertiesVariations* paramsChanges = nullptr;
    /// Sorted by time; may be null.
    const Containers::IConstVector<MIDI::IConstMIDIEvent>* midiInput = nullptr;
    /// Where the processor sends its own MIDI; null when there is no MIDI output.
    MIDI::IMIDITarget* midiOutput = nullptr;
    /// Null when the host gives none.
    const ITransportInfo* transportInfo = nullptr;
};

}
