#include "audio/BufferMIDITarget.h"

#include <algorithm>

namespace Nexel::Audio::MIDI {

CBufferMIDITarget::CBufferMIDITarget(int capacity) : m_events(capacity) {
    m_events.Resize(0);
}

bool CBufferMIDITarget::SendEvent(const IConstMIDIEvent& event) {
    const int count = m_events.GetCount();
    if (count >= m_events.GetAllocated())
        return false;
    m_events.Resize(count + 1);
    m_events[count] = CMIDIEvent(event);
    m_sorted = false;
    return true;
}

bool CBufferMIDITarget::SendEvents(const Containers::IConstVector<IConstMIDIEvent>& events) {
    for (int i = 0; i < events.GetCount(); ++i)
        if (!SendEvent(events.Get(i)))
            return false;
    return true;
}

void CBufferMIDITarget::Sort() {
    if (!m_sorted)
        SortEventsByTime(m_events.GetData(), m_events.GetCount());
    m_sorted = true;
}

void CBufferMIDITarget::Clear() {
    m_events.Resize(0);
    m_sorted = true;
    m_readView.Set(m_events, 0, -1);
}

void CBufferMIDITarget::RemoveBefore(double time) {
    LimitTo(-1.0);
    CMIDIEvent* first = std::find_if(m_events.begin(), m_events.end(),
                                     [time](const CMIDIEvent& event) { return !(event.GetTime() < time); });
    m_events.Resize(static_cast<int>(std::copy(first, m_events.end(), m_events.begin()) - m_events.begin()));
    for (CMIDIEvent& event : m_events)
        event.SetTime(event.GetTime() - time);
}

void CBufferMIDITarget::LimitTo(double time) {
    Sort();
    int visible = -1;
    if (time >= 0.0) {
        const CMIDIEvent* end = std::find_if(m_events.begin(), m_events.end(),
                                             [time](const CMIDIEvent& event) { return !(event.GetTime() < time); });
        if (end != m_events.end())
            visible = static_cast<int>(end - m_events.begin());
    }
    m_readView.Set(m_events, 0, visible);
}

}
