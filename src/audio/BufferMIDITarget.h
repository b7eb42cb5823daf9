#pragma once

#include "audio/IMIDITarget.h"
#include "audio/MIDIEvent.h"
#include "core/Array.h"
#include "core/VectorAdapters.h"

namespace Nexel::Audio::MIDI {

/// Collects events until somebody passes them on. It has room for a fixed number of them, so that taking one never allocates; further
/// ones are refused. No lock: whoever shares a buffer between threads guards it.
class CBufferMIDITarget : public virtual IMIDITarget {
public:
    explicit CBufferMIDITarget(int capacity);
    CBufferMIDITarget(const CBufferMIDITarget&) = delete;
    CBufferMIDITarget& operator=(const CBufferMIDITarget&) = delete;

    bool SendEvent(const IConstMIDIEvent& event) override;
    /// Takes what fits.
    bool SendEvents(const Containers::IConstVector<IConstMIDIEvent>& events) override;

    const Containers::IConstVector<IConstMIDIEvent>& GetEvents() const { return m_readView; }
    Containers::IVector<IMIDIEvent>& GetWritableEvents() { return m_writeView; }

    void Sort();
    void Clear();
    /// Drops what comes before the time, in samples, from which the rest counts afterwards.
    void RemoveBefore(double time);
    /// Lets readers see only what comes before the time; all of it again for a negative one, and once events are
    /// dropped.
    void LimitTo(double time);

private:
    struct SAsEvent {
        const CMIDIEvent& operator()(const CMIDIEvent& event) const { return event; }
        CMIDIEvent& operator()(CMIDIEvent& event) const { return event; }
    };
    using CEvents = Core::Array<CMIDIEvent>;

    /// Every place holds an event all the time; the count says how many of them mean something.
    CEvents m_events;
    bool m_sorted = true;
    Containers::TConstVectorAdapter<CMIDIEvent, IConstMIDIEvent, const CEvents, SAsEvent> m_readView{m_events};
    Containers::TVectorAdapter<CMIDIEvent, IMIDIEvent, CEvents, SAsEvent> m_writeView{m_events};
};

}
