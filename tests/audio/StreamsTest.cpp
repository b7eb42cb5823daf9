#include "audio/AudioStream.h"
#include "audio/DynamicAudioStream.h"
#include "audio/EmptyStream.h"
#include "audio/StreamFunctions.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <vector>

using namespace Nexel::Audio::DSP;

namespace {

CAudioStream View(std::vector<float>& samples, int stride = 1) {
    return CAudioStream(samples.data(), static_cast<int>(samples.size()), 0, stride, false);
}

}

TEST(AudioStream, SilenceIsAPromiseAboutTheSamples) {
    std::vector<float> samples(8, 1.0f);
    CAudioStream stream = View(samples, 2);
    EXPECT_EQ(stream.GetLength(), 4);
    stream.SetSilent(true);
    EXPECT_EQ(samples, (std::vector<float>{0, 1, 0, 1, 0, 1, 0, 1}));

    stream.GetSamples();
    EXPECT_TRUE(stream.IsSilent());
    stream.GetSamplesForWrite()[0] = 0.5f;
    EXPECT_FALSE(stream.IsSilent());
}

TEST(AudioStream, CopiesOfOwnedSamplesHoldEverySample) {
    for (const int stride : {0, 1, 2}) {
        // The array ends with the last sample, as that of the second of two interleaved channels does.
        CAudioStream source(new float[8]{9, 1, 2, 3, 4, 5, 6, 7}, stride == 1 ? 7 : 8, 1, stride, true);
        const CAudioStream copy(source);
        ASSERT_EQ(copy.GetLength(), source.GetLength());
        EXPECT_NE(copy.GetSamples(), source.GetSamples());
        for (int i = 0; i < copy.GetLength(); ++i)
            EXPECT_EQ(copy.GetSamples()[i * stride], source.GetSamples()[i * stride]) << "stride " << stride;
    }
}

TEST(DynamicAudioStream, SamplesThatComeIntoUseAreSilent) {
    CDynamicAudioStream stream;
    stream.SetLength(4);
    for (int i = 0; i < 4; ++i)
        stream.GetSamplesForWrite()[i] = 1.0f;
    stream.SetLength(2);
    stream.SetLength(4);
    EXPECT_EQ(std::vector<float>(stream.GetSamples(), stream.GetSamples() + 4), (std::vector<float>{1, 1, 0, 0}));
}

TEST(StreamFunctions, SilentSourcesAreCopiedAsAFlagOnlyWhenTheyFillTheDestination) {
    std::vector<float> zeros(64, 1.0f), same(64, 1.0f), longer(128, 1.0f);
    CAudioStream source = View(zeros), sameLength = View(same), longerStream = View(longer);
    source.SetSilent(true);
    CopyStream(source, sameLength, 64);
    CopyStream(source, longerStream, 64);
    EXPECT_TRUE(sameLength.IsSilent());
    EXPECT_EQ(same, zeros);
    EXPECT_FALSE(longerStream.IsSilent());
    EXPECT_EQ(longer[63], 0.0f);
    EXPECT_EQ(longer[64], 1.0f);
}

TEST(StreamFunctions, CopiesAndAddsHonourStrides) {
    std::vector<float> from{1, 2, 3, 4}, to(8, 10.0f), single{0};
    CAudioStream source = View(from), destination = View(to, 2), one(single.data(), 4, 0, 0, false);
    CopyStream(source, destination, 4);
    AddStream(source, destination, 4);
    EXPECT_EQ(to, (std::vector<float>{2, 10, 4, 10, 6, 10, 8, 10}));
    CopyStream(source, one, 4);
    EXPECT_EQ(single[0], 1.0f);
}

TEST(StreamFunctions, DestinationsWithoutASourceGetTheLastOneOrSilence) {
    float samples[5] = {1, 0, 0, 9, 9};
    CAudioStream source(samples, 1, 0, 1, false);
    CAudioStream destinations[2] = {CAudioStream(samples + 1, 1, 0, 1, false), CAudioStream(samples + 2, 1, 0, 1, false)};
    CAudioStream others[2] = {CAudioStream(samples + 3, 1, 0, 1, false), CAudioStream(samples + 4, 1, 0, 1, false)};
    CAudioStreamToStreams sources(&source);
    CAudioStreams copies(destinations, 2), silenced(others, 2);
    CopyStreams(sources, copies, 1);
    CopyStreamsOrSilence(sources, silenced, 1);
    EXPECT_EQ(std::vector<float>(samples, samples + 5), (std::vector<float>{1, 1, 1, 1, 0}));
}

TEST(StreamFunctions, OnlyAttenuationFlushesTinyResults) {
    std::vector<float> samples{FLT_MIN, -FLT_MIN, 1.0f};
    CAudioStream stream = View(samples);
    ApplyGain(stream, 1.0f, 3);
    EXPECT_EQ(samples[0], FLT_MIN);
    ApplyGain(stream, 0.5f, 3);
    EXPECT_EQ(samples, (std::vector<float>{0.0f, 0.0f, 0.5f}));
    EXPECT_FALSE(std::signbit(samples[1]));
}

TEST(StreamFunctions, SilenceTestFindsOneLoudSampleAnywhere) {
    const float threshold = 1e-10f;
    for (const int length : {1, 63, 64, 65, 200}) {
        std::vector<float> samples(static_cast<std::size_t>(length), -threshold);
        EXPECT_TRUE(IsStreamSilent(View(samples), threshold));
        for (float& sample : samples) {
            sample = -2e-10f;
            EXPECT_FALSE(IsStreamSilent(View(samples), threshold));
            sample = threshold;
        }
    }
    float sample = threshold;
    EXPECT_FALSE(IsStreamSilent(CAudioStream(&sample, 4, 0, 0, false), threshold));
    EXPECT_TRUE(IsStreamSilent(CAudioStream(nullptr, 0, 0, 1, false), threshold));
}

TEST(StreamFunctions, OverlapFollowsTheSamples) {
    float samples[16] = {};
    const auto overlap = [&](CAudioStream a, CAudioStream b) { return StreamsOverlap(a, b) && StreamsOverlap(b, a); };
    EXPECT_FALSE(overlap({samples, 8, 0, 1, false}, {samples + 8, 8, 0, 1, false}));
    EXPECT_TRUE(overlap({samples, 8, 0, 1, false}, {samples + 7, 8, 0, 1, false}));
    EXPECT_TRUE(overlap({samples, -8, 7, -1, false}, {samples, 1, 0, 1, false}));
    EXPECT_FALSE(overlap({samples, 0, 0, 1, false}, {samples, 8, 0, 1, false}));
}

TEST(StreamFunctions, CrossfadeMovesOnceForAllChannelsAndStopsAtTheEnd) {
    std::vector<float> first(8), second(8);
    CAudioStream outputs[2] = {View(first), View(second)};
    CAudioStreams output(outputs, 2);
    float one = 1.0f;
    CAudioStream oneStream(&one, 8, 0, 0, false);
    CAudioStreamToStreams ones(&oneStream);
    CEmptyStreams zeros(1, 8);
    float position = 0.0f;
    EXPECT_TRUE(CrossfadeStreams(zeros, ones, output, 2, position, 0.25f));
    EXPECT_EQ(position, 0.5f);
    position = 0.0f;
    EXPECT_FALSE(CrossfadeStreams(zeros, ones, output, 8, position, 0.25f));
    EXPECT_EQ(first, (std::vector<float>{0, 0.25f, 0.5f, 0.75f, 1, 1, 1, 1}));
    EXPECT_EQ(second, first);
    EXPECT_EQ(position, 1.0f);
}
