#include <gtest/gtest.h>

#include <vector>

#include "audio/BufferMIDITarget.h"

namespace Nexel::Audio::MIDI {
namespace {

CMIDIEvent At(double time) {
    CMIDIEvent event;
    event.SetTime(time);
    return event;
}

std::vector<double> GetTimes(const CBufferMIDITarget& buffer) {
    std::vector<double> times;
    for (int i = 0; i < buffer.GetEvents().GetCount(); ++i)
        times.push_back(buffer.GetEvents().Get(i).GetTime());
    return times;
}

TEST(BufferMIDITargetTest, RefusesWhatDoesNotFit) {
    CBufferMIDITarget source(3), target(4);
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(source.SendEvent(At(i)));
    EXPECT_TRUE(target.SendEvents(source.GetEvents()));
    EXPECT_FALSE(target.SendEvents(source.GetEvents()));
    EXPECT_EQ(GetTimes(target), (std::vector<double>{0, 1, 2, 0}));
    EXPECT_FALSE(target.SendEvent(At(0)));
    target.Clear();
    EXPECT_TRUE(target.SendEvents(target.GetEvents()));
    EXPECT_TRUE(target.SendEvent(At(5)));
}

TEST(BufferMIDITargetTest, MovesOnInTime) {
    CBufferMIDITarget buffer(8);
    for (const double time : {100.0, 600.0, 512.0})
        buffer.SendEvent(At(time));
    buffer.RemoveBefore(512);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{0, 88}));
    buffer.LimitTo(0);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{}));
    buffer.LimitTo(88);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{0}));
    buffer.LimitTo(-1);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{0, 88}));
    buffer.GetWritableEvents().Get(1).SetTime(3);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{0, 3}));

    // A limit counts events, and must not show those that have gone.
    buffer.LimitTo(3);
    buffer.RemoveBefore(4);
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{}));
    for (const double time : {1.0, 2.0})
        buffer.SendEvent(At(time));
    buffer.LimitTo(2);
    buffer.Clear();
    EXPECT_EQ(GetTimes(buffer), (std::vector<double>{}));
}

}
}
