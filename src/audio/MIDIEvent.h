#pragma once

#include "audio/IMIDIEvent.h"

#include <array>

namespace Nexel::Audio::MIDI {

/// The event as a value. Lists keep them one after the other and sort them with `SortEventsByTime`.
class CMIDIEvent : public virtual IMIDIEvent {
public:
    CMIDIEvent() = default;
    CMIDIEvent(const CMIDIEvent& source);
    CMIDIEvent(const IConstMIDIEvent& source);
    CMIDIEvent& operator=(const CMIDIEvent& source);

    int GetLength() const override { return m_length; }
    const unsigned char* GetData() const override { return m_data.data(); }
    double GetTime() const override { return m_time; }
    void SetLength(int length) override { m_length = length; }
    unsigned char* GetData() override { return m_data.data(); }
    void SetTime(double time) override { m_time = time; }

private:
    std::array<unsigned char, 4> m_data{};
    int m_length = 3;
    double m_time = 0.0;
};

/// Sorts `count` events in place by time. Events of equal time keep their order. Never touches the heap,
/// so it may run on the audio thread.
void SortEventsByTime(CMIDIEvent* events, int count);

}
