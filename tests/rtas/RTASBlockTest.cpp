#include <gtest/gtest.h>

#include "audio/MIDIEvent.h"
#include "core/DynamicCollection.h"
#include "platform/rtas/HostTransport.h"
#include "platform/rtas/MIDINodes.h"
#include "rtas/RTASMIDITarget.h"
#include "rtas/RTASTransportInfo.h"

using namespace Nexel::Audio;
using namespace NexelExt::RTASPlugin;

TEST(RTASTransportInfo, SpeaksInQuarterNotesAndSeconds) {
    constexpr std::int64_t kQuarter = kRTASTicksPerQuarterNote;
    SRTASTransport transport{120, 4, 4, 1, 1, 88200, 6 * kQuarter, 2 * kQuarter, 4 * kQuarter};
    SRTASBlock block{};
    block.transport = &transport;
    CMIDINodeList nodes;
    nodes.BeginBlock(block, 44100);
    const CHostTransport query(&nodes);

    const CRTASTransportInfo info(&query, 44100);
    EXPECT_EQ(info.GetTempo(), 120);
    EXPECT_EQ(info.GetSamplePosition(), 88200);
    EXPECT_EQ(info.GetPositionInSeconds(), 2.0);
    EXPECT_EQ(info.GetPositionInQuarterNotes(), 6.0);
    EXPECT_EQ(info.GetBarStartPosition(), 4.0);
    EXPECT_TRUE(info.IsLooping());
    EXPECT_EQ(info.GetLoopStart(), 2.0);
    EXPECT_EQ(info.GetLoopEnd(), 4.0);
    EXPECT_EQ(CRTASTransportInfo(&query, 0).GetPositionInSeconds(), 0.0);

    transport.playing = 0;
    transport.looping = 0;
    EXPECT_TRUE(info.IsLooping()) << "the answer holds for the whole block";
    EXPECT_EQ(info.GetSamplePosition(), 88200);

    const CRTASTransportInfo none(nullptr, 44100);
    EXPECT_EQ(none.GetTempo() + none.GetBarStartPosition() + none.GetLoopEnd() + none.GetPositionInSeconds(), 0.0);
    EXPECT_FALSE(none.IsPlaying() || none.IsLooping());
}

TEST(RTASMIDITarget, SendsUntilTheHostTakesNoMore) {
    SRTASMIDIPacket sent[2];
    SRTASBlock block{};
    block.midiOutput = sent;
    block.midiOutputCapacity = 2;
    CMIDINodeList nodes;
    nodes.BeginBlock(block, 44100);
    CEffectMIDIRTASBufferedOutputNode node(&nodes, "Out", 16);
    ASSERT_EQ(node.Register(0xffff), kRTASSuccess);

    Nexel::CoreUtilities::TDynamicCollection<MIDI::CMIDIEvent, MIDI::IConstMIDIEvent,
                                             Nexel::Containers::IConstVector<MIDI::IConstMIDIEvent>>
        events(3);
    for (int i = 0; i < 3; ++i) {
        MIDI::CMIDIEvent& event = events.GetItem(i);
        event.SetLength(6);
        event.SetTime(12.9 + i);
        for (int byte = 0; byte < 4; ++byte)
            event.GetData()[byte] = static_cast<unsigned char>(0x90 + byte);
    }
    CRTASMIDITarget target(&node);
    EXPECT_FALSE(target.SendEvents(events));
    EXPECT_EQ(block.midiOutputCount, 2);
    EXPECT_EQ(sent[0].time, 12u);
    EXPECT_EQ(sent[0].length, 4);
    EXPECT_EQ(sent[0].data[3], 0x93);
    EXPECT_FALSE(target.SendEvent(events.GetItem(0)));

    events.SetSize(0);
    EXPECT_TRUE(target.SendEvents(events));
    EXPECT_FALSE(CRTASMIDITarget(nullptr).SendEvent(MIDI::CMIDIEvent()));
}
