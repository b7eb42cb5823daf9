#include "audio/MIDIEvent.h"
#include "audio/MIDIEventFunctions.h"
#include "tests/audio/AllocationCounter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

using namespace Nexel::Audio::MIDI;

namespace {

CMIDIEvent MakeEvent(std::initializer_list<int> bytes) {
    CMIDIEvent event;
    std::copy(bytes.begin(), bytes.end(), event.GetData());
    event.SetLength(static_cast<int>(bytes.size()));
    return event;
}

}

TEST(MIDIEvent, SortIsStableAndNeverTouchesTheHeap) {
    std::mt19937 random(1);
    for (const int count : {0, 1, 2, 3, 7, 8, 9, 63, 64, 65, 255, 256, 1023, 1024, 1025, 5000, 40000}) {
        // Few different times make many equal ones; the length numbers the events.
        for (const int times : {1, 5, 1000000}) {
            std::vector<CMIDIEvent> events(static_cast<std::size_t>(count));
            for (int i = 0; i < count; ++i) {
                events[static_cast<std::size_t>(i)].SetTime(static_cast<double>(random() % static_cast<unsigned>(times)));
                events[static_cast<std::size_t>(i)].SetLength(i);
            }
            const auto isBefore = [](const CMIDIEvent& a, const CMIDIEvent& b) { return a.GetTime() < b.GetTime(); };
            for (const bool falling : {false, true}) {
                if (falling)
                    std::stable_sort(events.begin(), events.end(), [&](auto& a, auto& b) { return isBefore(b, a); });
                std::vector<CMIDIEvent> expected = events;
                std::stable_sort(expected.begin(), expected.end(), isBefore);

                const long allocations = Nexel::Tests::GetAllocationCount();
                SortEventsByTime(events.data(), count);
                EXPECT_EQ(Nexel::Tests::GetAllocationCount(), allocations);
                EXPECT_TRUE(std::equal(events.begin(), events.end(), expected.begin(),
                                       [](auto& a, auto& b) { return a.GetTime() == b.GetTime() && a.GetLength() == b.GetLength(); }))
                    << count << " events at " << times << " times";
            }
        }
    }
    SortEventsByTime(nullptr, 3);
}

TEST(MIDIEvent, MessageTypeAndChannelShareTheStatusByte) {
    CMIDIEvent event = MakeEvent({0x93, 60, 100});
    for (int type = 0; type < OtherMessage; ++type) {
        SetMessageType(event, type);
        EXPECT_EQ(GetMessageType(event), type);
        EXPECT_EQ(GetChannel(event), 4);
    }
    SetMessageType(event, PolyphonicKeyPressure);
    EXPECT_EQ(event.GetData()[0], 0xA3);
    SetMessageType(event, 9);
    SetChannel(event, 0);
    EXPECT_EQ(event.GetData()[0], 0xA3);
    SetChannel(event, 17);
    EXPECT_EQ(event.GetData()[0], 0xA0);
    for (const int status : {0xF8, 0x00, 0x7F})
        EXPECT_EQ(GetMessageType(MakeEvent({status})), OtherMessage);
}

TEST(MIDIEvent, BytesBeyondTheLengthAreNeitherReadNorWritten) {
    CMIDIEvent event = MakeEvent({0x90, 0xFF});
    SetNoteVelocity(event, 5);
    SetPitchBend(event, 100);
    EXPECT_EQ(GetNoteNumber(event), 127);
    EXPECT_EQ(GetNoteVelocity(event), -1);
    EXPECT_EQ(GetPitchBend(event), 0);
    EXPECT_EQ(event.GetData()[1], 0xFF);
    EXPECT_EQ(event.GetData()[2], 0);
    event.SetLength(1);
    EXPECT_EQ(GetControllerNumber(event), -1);
}

TEST(MIDIEvent, PitchBendIsCentredAtZero) {
    CMIDIEvent event = MakeEvent({0xE0, 0, 0});
    for (const int value : {-8192, -1, 0, 1, 8191}) {
        SetPitchBend(event, value);
        EXPECT_EQ(GetPitchBend(event), value);
    }
    SetPitchBend(event, 0);
    EXPECT_EQ(event.GetData()[1], 0x00);
    EXPECT_EQ(event.GetData()[2], 0x40);
}
