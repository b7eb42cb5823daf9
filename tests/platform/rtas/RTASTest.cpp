#include <gtest/gtest.h>

#include "platform/rtas/Bundle.h"
#include "platform/rtas/Exception.h"
#include "platform/rtas/HostTransport.h"
#include "platform/rtas/MIDINodes.h"
#include "platform/rtas/PluginControl.h"

TEST(ControlValue, CoversTheWholeRange) {
    EXPECT_EQ(PositionToControlValue(0.0), INT32_MIN);
    EXPECT_EQ(PositionToControlValue(0.5), 0);
    EXPECT_EQ(PositionToControlValue(1.0), INT32_MAX);
    EXPECT_EQ(PositionToControlValue(-3.0), INT32_MIN);
    EXPECT_EQ(PositionToControlValue(7.0), INT32_MAX);
    EXPECT_EQ(PositionToControlValue(std::nan("")), INT32_MIN);
    for (int32_t value : {INT32_MIN, INT32_MIN + 1, -5, 0, 644245094, INT32_MAX - 1, INT32_MAX})
        EXPECT_EQ(PositionToControlValue(ControlValueToPosition(value)), value);
}

TEST(PluginControl, TakesTheLongestNameThatFits) {
    const CPluginControl_OnOff bypass(FourCharCode("bypa"), "Bypass\nByp", 0, 1, 0, 0);
    char name[8];
    for (const auto& [length, expected] : {std::pair(7, "Bypass"), {6, "Bypass"}, {5, "Byp"}, {2, "By"}}) {
        std::fill(std::begin(name), std::end(name), 'x');
        bypass.GetControlName(name, length);
        EXPECT_STREQ(name, expected);
    }
    EXPECT_EQ(bypass.GetCurrentValue(), INT32_MIN);
}

TEST(MIDINodes, HandOutTheBlocksPacketsWithTheirTimesInIt) {
    CMIDINodeList nodes;
    SRTASMIDIPacket buffer[2]{};
    CEffectMIDIOtherBufferedNode input(&nodes, 2, 0, "In", buffer);
    CEffectMIDIRTASBufferedOutputNode output(&nodes, "Out", 1);
    ASSERT_EQ(input.Register(0x0001, 1), kRTASSuccess);
    ASSERT_EQ(output.Register(0xffff), kRTASSuccess);
    EXPECT_EQ(input.RequestPackets(0, 100), kRTASHostTooOld) << "outside of a block";

    // clang-format off
    const SRTASMIDIPacket packets[] = {
        { 99, 3, { 0x90, 1, 1 }, 0 },  // before the block
        { 100, 3, { 0x91, 2, 2 }, 0 }, // another channel
        { 103, 3, { 0x90, 3, 3 }, 0 },
        { 104, 1, { 0xf8 }, 0 },       // no channel
        { 105, 3, { 0x90, 5, 5 }, 0 }, // no room
    };
    // clang-format on
    SRTASMIDIPacket sent[4];
    SRTASBlock block{};
    block.midiInput = packets;
    block.midiInputCount = 5;
    block.midiOutput = sent;
    block.midiOutputCapacity = 4;
    nodes.BeginBlock(block, 44100);
    input.SetTimeBase(1000);
    ASSERT_EQ(input.RequestPackets(1100, 10), kRTASSuccess);
    ASSERT_EQ(input.GetPacketCount(), 2);
    EXPECT_EQ(buffer[0].time, 3u);
    EXPECT_EQ(buffer[1].time, 4u);
    EXPECT_EQ(output.Send(buffer[0]), kRTASSuccess);
    EXPECT_EQ(output.Send(buffer[1]), kRTASHostTooOld) << "its buffer is full";
    EXPECT_EQ(block.midiOutputCount, 1);
    nodes.EndBlock();
    EXPECT_EQ(output.Send(buffer[0]), kRTASHostTooOld);
}

TEST(HostTransport, CountsBeatsInQuarterNotes) {
    constexpr int64_t kQuarter = kRTASTicksPerQuarterNote;
    CMIDINodeList nodes;
    CHostTransport query(&nodes);
    double tempo = -1;
    EXPECT_EQ(query.GetTempo(tempo), kRTASHostTooOld);
    EXPECT_EQ(tempo, -1);

    // 120 quarter notes a minute at 48000 Hz: 24000 samples each.
    const SRTASTransport transport{120, 3, 4, 1, 0, 96000, 4 * kQuarter, 0, 0};
    SRTASBlock block{};
    block.transport = &transport;
    nodes.BeginBlock(block, 48000);
    const struct {
        int64_t sample;
        int32_t bar, beat;
        int64_t ticks;
    } cases[] = {{96000, 2, 2, 0}, {108000, 2, 2, kQuarter / 2}, {144000, 3, 1, 0}, {0, 1, 1, 0}, {-24000, 0, 3, 0}};
    for (const auto& expected : cases) {
        int32_t bar = 0, beat = 0;
        int64_t ticks = 0, position = 0;
        ASSERT_EQ(query.GetBarAndBeat(expected.sample, bar, beat, ticks), kRTASSuccess);
        EXPECT_EQ(std::tuple(bar, beat, ticks), std::tuple(expected.bar, expected.beat, expected.ticks)) << expected.sample;
        EXPECT_EQ(query.GetStoppedSamplePosition(position), kRTASHostTooOld);
        EXPECT_EQ(query.GetPlayingSamplePosition(position), kRTASSuccess);
        EXPECT_EQ(position, 96000);
    }
}

TEST(OpenBundle, AnswersWithTheCodeOfWhatWentWrong) {
    struct FailingGroup : CEffectGroupMIDI {
        void DeclareEffectTypes() override { throw CPlugInException(-1234); }
    };
    struct EmptyGroup : CEffectGroupMIDI {
        void DeclareEffectTypes() override {}
    };
    SRTASHostServices services{};
    services.layout = kRTASInterfaceLayout;
    EXPECT_EQ(OpenBundle(&services, []() -> CProcessGroup* { return nullptr; }), kRTASNoGroup);
    EXPECT_EQ(OpenBundle(&services, []() -> CProcessGroup* { return new FailingGroup; }), -1234);
    EXPECT_EQ(OpenBundle(&services, []() -> CProcessGroup* { throw 1; }), kRTASFailure);
    EXPECT_EQ(CloseBundle(), kRTASFailure) << "nothing is left of a failed start";

    EXPECT_EQ(OpenBundle(&services, []() -> CProcessGroup* { return new EmptyGroup; }), kRTASSuccess);
    SRTASNewProcess request{};
    EXPECT_EQ(CallBundle(kRTASCreateProcess, nullptr, &request), kRTASFailure) << "it has no types";
    EXPECT_EQ(CloseBundle(), kRTASSuccess);
}
