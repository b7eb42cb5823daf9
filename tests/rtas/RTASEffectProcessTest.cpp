#include "rtas/RTASEffectProcess.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "audio/FilterProductInfo.h"
#include "platform/rtas/Bundle.h"
#include "tests/audio/AllocationCounter.h"
#include "tests/plugin/TestProcessor.h"
#include "tests/plugin/UserHome.h"
#include "tests/rtas/TestDefinition.h"

using namespace NexelExt::RTASPlugin;
using Nexel::Tests::CToyFilter;

namespace {

constexpr std::uint32_t kStateCode = FourCharCode("tkvr");
constexpr int kFrames = 64;

/// A host that plays through one process, all on the test's thread, and echoes nothing by itself.
class Host {
public:
    Host(int inputs, int outputs) {
        m_services.setControlValue = [](void* host, std::int32_t control, std::int32_t value) {
            static_cast<Host*>(host)->set.push_back({control, value});
        };
        m_services.touchControl = m_services.releaseControl = [](void*, std::int32_t) {};
        m_services.controlChanged = [](void*, std::int32_t, std::int32_t) {};
        SRTASConnection connection{};
        connection.host = this;
        connection.inputChannels = inputs;
        connection.outputChannels = outputs;
        connection.maximumBlockSize = kFrames;
        connection.hasMIDI = 1;
        process.Connect(&m_services, connection);
        EXPECT_EQ(process.InitializeEffect(), kRTASSuccess);
        process.SetHostSampleRate(48000);
        EXPECT_EQ(process.ReinitializeForHost(), kRTASSuccess);
        set.clear();
    }

    /// Every channel holds its own number, times `level`; outputs are 99 before. Answers the outputs' last samples.
    std::vector<float> Render(int inputs, int outputs, std::vector<SRTASMIDIPacket> midi = {}) {
        std::vector<std::vector<float>> buffers;
        std::vector<float*> in, out;
        buffers.reserve(inputs + outputs);
        for (int i = 0; i < inputs; ++i)
            in.push_back(buffers.emplace_back(kFrames, level * static_cast<float>(i + 1)).data());
        for (int i = 0; i < outputs; ++i)
            out.push_back(buffers.emplace_back(kFrames, 99.0f).data());
        const SRTASMIDITiming timing{0, 0};
        SRTASBlock block{};
        block.midiTiming = &timing;
        block.midiInput = midi.data();
        block.midiInputCount = static_cast<std::int32_t>(midi.size());
        process.GetMIDINodes()->BeginBlock(block, 48000);
        const long allocations = Nexel::Tests::GetAllocationCount(), releases = Nexel::Tests::GetReleaseCount();
        process.RenderBlock(in.data(), out.data(), kFrames);
        EXPECT_EQ(Nexel::Tests::GetAllocationCount(), allocations);
        EXPECT_EQ(Nexel::Tests::GetReleaseCount(), releases);
        process.GetMIDINodes()->EndBlock();
        std::vector<float> last;
        for (float* samples : out)
            last.push_back(samples[kFrames - 1]);
        return last;
    }

    CRTASEffectProcess process;
    float level = 1.0f;
    std::vector<std::pair<std::int32_t, std::int32_t>> set;

private:
    SRTASHostServices m_services{};
};

class RTASEffectProcess : public testing::Test {
protected:
    ~RTASEffectProcess() override { Nexel::Tests::createTestFilter = nullptr; }

    /// The filter that the next process gets.
    void UseFilter(int inputs, int outputs) {
        Nexel::Tests::createTestFilter = [=, this] { return m_filter = new CToyFilter(0, inputs, outputs); };
    }

    Nexel::Tests::CUserHome m_home;
    CToyFilter* m_filter = nullptr;
};

std::vector<std::int64_t> GetChunk(CRTASEffectProcess& process) {
    std::int32_t size = 0;
    EXPECT_EQ(process.GetStateChunkSize(kStateCode, size), kRTASSuccess);
    std::vector<std::int64_t> buffer(size / 8 + 1);
    auto* const chunk = reinterpret_cast<SFicPlugInChunk*>(buffer.data());
    chunk->code = kStateCode;
    EXPECT_EQ(process.GetStateChunk(kStateCode, chunk), kRTASSuccess);
    EXPECT_EQ(chunk->totalSize, size);
    return buffer;
}

}

TEST_F(RTASEffectProcess, ReadsSilenceWhereTheHostHasNoChannels) {
    UseFilter(4, 4);
    Host host(2, 4);
    EXPECT_EQ(host.Render(2, 4), (std::vector<float>{1, 2, 0, 0}));
}

TEST_F(RTASEffectProcess, WritesNoMoreOutputsThanTheHostTakes) {
    UseFilter(4, 4);
    Host host(4, 2);
    EXPECT_EQ(host.Render(4, 2), (std::vector<float>{1, 2}));
}

TEST_F(RTASEffectProcess, LetsTheProcessorRestInSilence) {
    UseFilter(2, 2);
    Host host(2, 2);
    host.Render(2, 2);
    for (const auto& [level, call] : {std::pair(0.4e-10f, 's'), {1e-10f, 'b'}, {0.0f, 's'}, {1.0f, 'b'}}) {
        host.level = level;
        host.Render(2, 2);
        EXPECT_EQ(m_filter->calls.back(), call) << level;
    }
}

TEST_F(RTASEffectProcess, SetsUpItsSoundForAnotherRateOnly) {
    UseFilter(2, 2);
    Host host(2, 2);
    const std::string calls = m_filter->calls;
    EXPECT_EQ(host.process.SetHostSampleRate(48000), kRTASSuccess);
    EXPECT_EQ(m_filter->calls, calls);
    EXPECT_EQ(host.process.SetHostSampleRate(96000), kRTASSuccess);
    EXPECT_NE(m_filter->calls, calls);
    EXPECT_NE(host.process.SetHostSampleRate(768001), kRTASSuccess);
    host.process.ReinitializeForHost();
    EXPECT_EQ(m_filter->GetSampleRate(), 96000);
}

TEST_F(RTASEffectProcess, PassesSoundThroughAProcessorWithoutOutputs) {
    UseFilter(2, 0);
    Host host(2, 3);
    EXPECT_EQ(host.Render(2, 3), (std::vector<float>{1, 2, 0}));
}

TEST_F(RTASEffectProcess, GivesTheProcessorAsMuchMIDIAsThereIsRoomFor) {
    UseFilter(2, 2);
    Host host(2, 2);
    std::vector<SRTASMIDIPacket> midi(9000, {1, 3, {0x90, 60, 100}, 0});
    midi[0].length = INT32_MAX;
    midi[1].length = -1;
    host.Render(2, 2, midi);
    EXPECT_EQ(m_filter->midiEvents, 2048);
    host.Render(2, 2, {midi[5]});
    EXPECT_EQ(m_filter->midiEvents, 2049);
}

TEST_F(RTASEffectProcess, KeepsARestoredStateWhenTheHostStartsAgain) {
    UseFilter(2, 2);
    Host host(2, 2);
    host.process.OnControlValueChanged(2, INT32_MAX);
    EXPECT_LT(host.Render(2, 2)[0], 2) << "a change takes one block";
    EXPECT_EQ(host.Render(2, 2), (std::vector<float>{2, 4}));
    const auto chunk = GetChunk(host.process);

    Host other(2, 2);
    auto copy = chunk;
    EXPECT_EQ(other.process.SetStateChunk(kStateCode, reinterpret_cast<SFicPlugInChunk*>(copy.data())), kRTASSuccess);
    EXPECT_EQ(other.set, (std::vector{std::pair(2, INT32_MAX)}));
    for (int rate : {44100, 96000, 96000}) {
        other.process.SetHostSampleRate(rate);
        other.process.ReinitializeForHost();
        EXPECT_EQ(other.Render(2, 2), (std::vector<float>{2, 4}));
    }
}

TEST_F(RTASEffectProcess, HandsOutTheStateThatItAnnounced) {
    UseFilter(2, 2);
    Host host(2, 2);
    std::int32_t size = 0;
    const auto before = GetChunk(host.process);
    ASSERT_EQ(host.process.GetStateChunkSize(kStateCode, size), kRTASSuccess);
    host.process.OnControlValueChanged(2, 12345);
    auto after = before;
    EXPECT_EQ(host.process.GetStateChunk(kStateCode, reinterpret_cast<SFicPlugInChunk*>(after.data())), kRTASSuccess);
    EXPECT_EQ(before, after);

    bool equal = true;
    EXPECT_EQ(host.process.CompareStateChunk(reinterpret_cast<const SFicPlugInChunk*>(before.data()), &equal), kRTASSuccess);
    EXPECT_FALSE(equal);
    host.process.OnControlValueChanged(2, 0);
    host.process.SetStateChunk(kStateCode, reinterpret_cast<SFicPlugInChunk*>(after.data()));
    host.process.CompareStateChunk(reinterpret_cast<const SFicPlugInChunk*>(before.data()), &equal);
    EXPECT_TRUE(equal);

    EXPECT_NE(host.process.GetStateChunkSize(FourCharCode("else"), size), kRTASSuccess) << "a chunk of somebody else";
}

TEST_F(RTASEffectProcess, ReportsAStateThatCannotBeSaved) {
    struct CLostState : Nexel::Serialization::ISerializable {
        bool Serialize(Nexel::Serialization::IWriteDataStream&) const override { return false; }
        bool DeSerialize(Nexel::Serialization::IReadDataStream&) override { return false; }
    } lost;
    Nexel::Tests::createTestFilter = [&lost] {
        auto* const filter = new Nexel::Tests::CTestProcessor;
        filter->internalState = &lost;
        return filter;
    };
    Host host(2, 2);
    std::int32_t size = 1;
    EXPECT_EQ(host.process.GetStateChunkSize(kStateCode, size), kRTASFailure);
    EXPECT_EQ(size, 0);
    SFicPlugInChunk chunk{}, before{};
    EXPECT_EQ(host.process.GetStateChunk(kStateCode, &chunk), kRTASFailure);
    EXPECT_EQ(std::memcmp(&chunk, &before, sizeof chunk), 0);
}

TEST_F(RTASEffectProcess, ReadsAChunkWithoutAnEndOnlyToItsSize) {
    UseFilter(2, 2);
    Host host(2, 2);
    const auto chunk = GetChunk(host.process);
    host.process.OnControlValueChanged(2, 12345);
    const auto state = GetChunk(host.process);
    const std::int32_t size = reinterpret_cast<const SFicPlugInChunk*>(chunk.data())->totalSize;
    for (std::int32_t cut = kRTASChunkHeaderSize; cut < size - 1; cut += 7) {
        // Exactly as large as it says, so that reading on is an error of its own.
        const std::unique_ptr<char[]> bytes(new char[cut]);
        std::memcpy(bytes.get(), chunk.data(), cut);
        std::memcpy(bytes.get(), &cut, sizeof cut);
        EXPECT_EQ(host.process.SetStateChunk(kStateCode, reinterpret_cast<SFicPlugInChunk*>(bytes.get())), kRTASFailure) << cut;
        bool equal = true;
        host.process.CompareStateChunk(reinterpret_cast<SFicPlugInChunk*>(bytes.get()), &equal);
        EXPECT_FALSE(equal) << cut;
    }
    EXPECT_EQ(GetChunk(host.process), state);
}

TEST_F(RTASEffectProcess, BypassesWithItsFirstControl) {
    UseFilter(2, 2);
    Host host(2, 2);
    host.process.OnControlValueChanged(2, INT32_MAX);
    host.process.OnControlValueChanged(1, INT32_MAX);
    EXPECT_TRUE(host.process.IsMasterBypassed());
    EXPECT_EQ(host.Render(2, 2), (std::vector<float>{1, 2}));
    host.process.OnControlValueChanged(1, INT32_MIN);
    EXPECT_EQ(host.Render(2, 2), (std::vector<float>{2, 4}));
}

TEST_F(RTASEffectProcess, TellsControlSurfacesItsPages) {
    UseFilter(2, 2);
    Host host(2, 2);
    const auto* const table = static_cast<const std::int16_t*>(host.process.GetProcessResource(FourCharCode("PcTL")));
    ASSERT_TRUE(table);
    const std::vector<std::int16_t> expected = {16, 1, 16, 1, 2, 3, 4, 5, 6, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(std::vector<std::int16_t>(table, table + expected.size()), expected);
    EXPECT_EQ(host.process.GetProcessResource(FourCharCode("else")), nullptr);
}
