#include "audio/AudioStream.h"
#include "audio/ProcessInfo.h"
#include "audio/ProcessorIOMap.h"
#include "core/MemDataObject.h"
#include "tests/audio/AllocationCounter.h"

#include <gtest/gtest.h>

#include <vector>

using namespace Nexel;
using namespace Nexel::Audio::DSP;

namespace {

/// The channels of one side of a map.
std::vector<int> GetInputs(const CProcessorIOMap& map) {
    std::vector<int> channels;
    for (int i = 0; i < map.GetInputsCount(); ++i)
        channels.push_back(map.GetInputMap(i));
    return channels;
}

/// Reads a nested document's int values by name.
class CReader : public Serialization::IDeSerialize {
public:
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        for (const char* name : {"inCount", "in0", "in1"}) {
            int value = -99;
            stream.ReadInt(name, value);
            values.push_back(value);
        }
        return true;
    }
    std::vector<int> values;
};

/// Processor output i is the sum of inputs 0 to i times 10 to the power of i. Outputs are written one after the other,
/// so that an input that shares a buffer with an earlier output must not be read later.
class CSummingProcess : public CProcessorIOMap::IProcess {
public:
    void Execute(const CProcessContext& context) override {
        inputs = context.inputs->GetCount();
        outputs = context.outputs->GetCount();
        float factor = 1.0f;
        for (int output = 0; output < outputs; ++output, factor *= 10.0f) {
            float sum = 0.0f;
            for (int input = 0; input <= output && input < inputs; ++input)
                sum += *std::as_const(*context.inputs).Get(input).GetSamples();
            *context.outputs->Get(output).GetSamplesForWrite() = sum * factor;
        }
    }
    int inputs = 0;
    int outputs = 0;
};

/// One sample for each channel, processed in place.
std::vector<float> Process(CProcessorIOMap& map, const CIOConfiguration& processor, std::vector<float> samples,
                           CSummingProcess* process = nullptr) {
    std::vector<float> inPlace(samples.size());
    std::vector<CAudioStream> inputs(samples.size()), outputs(samples.size()), extra(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) {
        inputs[i].PointAt(&samples[i], 1);
        outputs[i].PointAt(&samples[i], 1);
        extra[i].PointAt(&inPlace[i], 1);
    }
    const int count = static_cast<int>(samples.size());
    CAudioStreams inputStreams(inputs.data(), count), outputStreams(outputs.data(), count), extraStreams(extra.data(), count);
    CProcessContext context;
    context.inputs = &inputStreams;
    context.outputs = &outputStreams;
    context.frameCount = 1;
    CSummingProcess summing;
    const long allocations = Tests::GetAllocationCount();
    map.Process(processor, process ? *process : summing, context, extraStreams);
    EXPECT_EQ(Tests::GetAllocationCount(), allocations);
    return samples;
}

}

TEST(ProcessorIOMap, FirstCountGivesIdentityAndLaterInputsNoChannel) {
    CProcessorIOMap map;
    EXPECT_FALSE(map.IsSet());
    EXPECT_EQ(map.GetInputMap(0), -1);
    map.SetInputsCount(2);
    map.SetInputsCount(3);
    EXPECT_EQ(GetInputs(map), (std::vector<int>{0, 1, -1}));
    map.SetInputMap(1, 5);
    map.SetInputMap(3, 5);
    EXPECT_EQ(map.GetInputForChannel(5), 1);
    EXPECT_EQ(map.GetInputForChannel(1), -1);
    EXPECT_EQ(map.GetInputForChannel(-1), -1);
    map.SetInputMap(2, 5);
    EXPECT_EQ(map.GetInputForChannel(5), 2);
}

TEST(ProcessorIOMap, DocumentHoldsOnlyTheSidesThatAreSet) {
    CProcessorIOMap map;
    map.SetInputsCount(2);
    map.SetInputMap(0, 1);
    map.SetInputMap(1, 0);
    Serialization::CMemDataObject document;
    EXPECT_TRUE(map.Serialize(document));
    int count = 0;
    EXPECT_TRUE(document.ReadInt("outputsCount", count));
    EXPECT_EQ(count, -1);
    EXPECT_FALSE(document.HasValue("outputsMap"));
    CReader reader;
    document.ReadObject("inputsMap", reader);
    EXPECT_EQ(reader.values, (std::vector<int>{2, 1, 0}));

    CProcessorIOMap other;
    other.SetOutputsCount(4);
    EXPECT_TRUE(other.Differs(map));
    EXPECT_TRUE(other.DeSerialize(document));
    EXPECT_TRUE(other == map);
    EXPECT_EQ(other.GetInputForChannel(1), 0);
}

TEST(ProcessorIOMap, DamagedDocumentsAskForNoMemory) {
    struct CMap : Serialization::ISerialize {
        bool Serialize(Serialization::IWriteDataStream& stream) const override {
            return stream.WriteInt("inCount", count) && stream.WriteInt("in0", 2147483647) && stream.WriteInt("in1", 1);
        }
        int count = 2;
    } channels;
    const auto read = [&](CProcessorIOMap& map, int inputs) {
        Serialization::CMemDataObject document;
        document.WriteInt("inputsCount", inputs);
        document.WriteInt("outputsCount", -5);
        document.WriteObject("inputsMap", channels);
        return map.DeSerialize(document);
    };
    CProcessorIOMap map;
    map.SetInputsCount(3);
    EXPECT_FALSE(read(map, 2000000000));
    channels.count = 2000000000;
    EXPECT_FALSE(read(map, 2));
    EXPECT_EQ(GetInputs(map), (std::vector<int>{0, 1, 2}));
    EXPECT_EQ(map.GetOutputsCount(), -1);

    // More inputs than channels, and a channel that no host has.
    channels.count = 2;
    EXPECT_TRUE(read(map, 4));
    EXPECT_EQ(GetInputs(map), (std::vector<int>{-1, 1, -1, -1}));
    EXPECT_EQ(Process(map, CIOConfiguration(4, 1), {1, 2}), (std::vector<float>{0, 2}));
}

TEST(ProcessorIOMap, ProcessorSeesItsOwnChannels) {
    const CIOConfiguration processor(2, 2);
    CProcessorIOMap map;
    CSummingProcess process;
    // Nothing set: as many channels as both have; the others pass through.
    EXPECT_EQ(Process(map, processor, {1, 2, 3}, &process), (std::vector<float>{1, 30, 3}));
    EXPECT_EQ(process.inputs, 2);

    // Crossed inputs: output 0 must not destroy what input 1 still reads.
    map.SetInputsCount(2);
    map.SetInputMap(0, 1);
    map.SetInputMap(1, 0);
    EXPECT_EQ(Process(map, processor, {1, 2, 3}, &process), (std::vector<float>{2, 30, 3}));
    map.SetOutputsCount(2);
    EXPECT_EQ(Process(map, processor, {1, 2, 3}, &process), (std::vector<float>{2, 30, 3}));

    // One channel for both inputs, written by output 1 in place.
    map.SetInputMap(0, 1);
    map.SetInputMap(1, 1);
    map.SetOutputMap(0, 1);
    map.SetOutputMap(1, 0);
    EXPECT_EQ(Process(map, processor, {1, 2}), (std::vector<float>{40, 2}));

    // An input and an output without a channel.
    map.SetInputMap(0, -1);
    map.SetOutputMap(1, 7);
    EXPECT_EQ(Process(map, processor, {1, 2}), (std::vector<float>{1, 0}));
}
