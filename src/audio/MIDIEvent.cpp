#include "audio/MIDIEvent.h"

#include <algorithm>

namespace Nexel::Audio::MIDI {

CMIDIEvent::CMIDIEvent(const CMIDIEvent& source)
    : IConstMIDIEvent(), IMIDIEvent(), m_data(source.m_data), m_length(source.m_length), m_time(source.m_time) {}

CMIDIEvent::CMIDIEvent(const IConstMIDIEvent& source) : m_length(source.GetLength()), m_time(source.GetTime()) {
    if (const unsigned char* data = source.GetData())
        std::copy_n(data, m_data.size(), m_data.begin());
}

CMIDIEvent& CMIDIEvent::operator=(const CMIDIEvent& source) {
    m_data = source.m_data;
    m_length = source.m_length;
    m_time = source.m_time;
    return *this;
}

namespace {

/// A merge sort that has only a fixed piece of the stack to merge with. Runs too long for it are first cut and
/// rotated into shorter pairs.
template <int BufferSize>
class TEventSorter {
public:
    void Sort(CMIDIEvent* events, int count) {
        constexpr int run = 8;
        for (int start = 0; start < count; start += run)
            SortRun(events + start, events + std::min(start + run, count));
        for (int length = run; length < count; length *= 2)
            for (int start = 0; start < count - length; start += 2 * length)
                Merge(events + start, events + start + length, events + std::min(start + 2 * length, count));
    }

private:
    static bool IsBefore(const CMIDIEvent& a, const CMIDIEvent& b) {
        // Not through the table of virtual functions: this is nearly all that the sort does.
        return a.CMIDIEvent::GetTime() < b.CMIDIEvent::GetTime();
    }

    static void SortRun(CMIDIEvent* first, CMIDIEvent* last) {
        for (CMIDIEvent* next = first + 1; next < last; ++next) {
            if (!IsBefore(*next, next[-1]))
                continue;
            const CMIDIEvent moved = *next;
            CMIDIEvent* place = next;
            do {
                *place = place[-1];
                --place;
            } while (place > first && IsBefore(moved, place[-1]));
            *place = moved;
        }
    }

    void Merge(CMIDIEvent* first, CMIDIEvent* middle, CMIDIEvent* last) {
        while (first < middle && middle < last) {
            // What already stands where it belongs, at both ends, needs no merging.
            first = std::upper_bound(first, middle, *middle, IsBefore);
            if (first == middle)
                return;
            last = std::lower_bound(middle, last, middle[-1], IsBefore);

            if (middle - first <= BufferSize)
                return MergeForward(first, middle, last);
            if (last - middle <= BufferSize)
                return MergeBackward(first, middle, last);

            // Halve the longer part and find the place in the other that belongs to the cut.
            CMIDIEvent* firstCut;
            CMIDIEvent* secondCut;
            if (middle - first > last - middle) {
                firstCut = first + (middle - first) / 2;
                secondCut = std::lower_bound(middle, last, *firstCut, IsBefore);
            } else {
                secondCut = middle + (last - middle) / 2;
                firstCut = std::upper_bound(first, middle, *secondCut, IsBefore);
            }
            CMIDIEvent* newMiddle = std::rotate(firstCut, middle, secondCut);
            Merge(first, firstCut, newMiddle);
            first = newMiddle;
            middle = secondCut;
        }
    }

    void MergeForward(CMIDIEvent* first, CMIDIEvent* middle, CMIDIEvent* last) {
        const CMIDIEvent* left = m_buffer;
        const CMIDIEvent* leftEnd = std::copy(first, middle, m_buffer);
        while (left < leftEnd && middle < last)
            *first++ = IsBefore(*middle, *left) ? *middle++ : *left++;
        std::copy(left, leftEnd, first);
    }

    void MergeBackward(CMIDIEvent* first, CMIDIEvent* middle, CMIDIEvent* last) {
        const CMIDIEvent* right = std::copy(middle, last, m_buffer);
        while (right > m_buffer && middle > first)
            *--last = IsBefore(right[-1], middle[-1]) ? *--middle : *--right;
        std::copy_backward(static_cast<const CMIDIEvent*>(m_buffer), right, last);
    }

    CMIDIEvent m_buffer[BufferSize];
};

}

void SortEventsByTime(CMIDIEvent* events, int count) {
    const auto isBefore = [](const CMIDIEvent& a, const CMIDIEvent& b) { return a.GetTime() < b.GetTime(); };
    // Hosts nearly always deliver events in order.
    if (!events || count < 2 || std::is_sorted(events, events + count, isBefore))
        return;
    // Half of the events is the most that one merge wants to set aside; short lists shall not pay for long ones.
    if (count <= 64)
        TEventSorter<32>().Sort(events, count);
    else
        TEventSorter<512>().Sort(events, count);
}

}
