#include <gtest/gtest.h>

#include "hosting/BypassDelayLine.h"
#include "tests/hosting/Streams.h"

namespace Nexel::Audio::PluginHost {
namespace {

using Channels = CTestStreams::Channels;

Channels Play(CBypassDelayLine& line, const Channels& input, int outputs) {
    CTestStreams in(input), out(outputs, static_cast<int>(input[0].size()), 9.0f);
    line.ProcessBypassed({&in, &out, static_cast<int>(input[0].size())});
    return out.GetSamples();
}

TEST(BypassDelayLineTest, DelaysByExactlyTheLatency) {
    for (const int delay : {3, 4}) {
        CBypassDelayLine line(1);
        line.Init(delay, 1);
        line.SetDelayAll(delay);
        const Channels expected = delay == 3 ? Channels{{0, 0, 0, 1, 2}} : Channels{{0, 0, 0, 0, 1}};
        EXPECT_EQ(Play(line, {{1, 2, 3, 4, 5}}, 1), expected);
        EXPECT_EQ(Play(line, {{6, 7}}, 1), (delay == 3 ? Channels{{3, 4}} : Channels{{2, 3}}));
    }
}

TEST(BypassDelayLineTest, GoesOnWithWhatThePluginHasHeard) {
    CBypassDelayLine line(1);
    line.Init(2, 2);
    line.SetDelayAll(2);
    CTestStreams in(Channels{{1, 2, 3}, {4, 5, 6}}), out(2, 3);
    line.FeedHistory({&in, &out, 3});
    EXPECT_EQ(Play(line, {{7, 8, 9}, {7, 8, 9}}, 3), (Channels{{2, 3, 7}, {5, 6, 7}, {9, 9, 9}}))
        << "the third is none of its channels";
    line.SetDelayAll(0);
    EXPECT_EQ(Play(line, {{1}, {2}}, 2), (Channels{{1}, {2}}));
    EXPECT_EQ(Play(line, {{1}}, 3), (Channels{{1}, {0}, {9}})) << "the second has no input";
}

TEST(BypassDelayLineTest, PlaysTheRestWhenTheInputsAreGone) {
    CBypassDelayLine line(1);
    line.Init(256, 1);
    line.SetDelayAll(256);
    Play(line, {std::vector<float>(100, 1.0f)}, 1);
    CTestStreams out(2, 100, 9.0f);
    for (const bool sounds : {true, true, true, false})
        EXPECT_EQ(line.ProcessBypassed({nullptr, &out, 100}), sounds);
    EXPECT_EQ(out.GetSamples()[1][0], 9.0f);
}

/// A latency comes from the plug-in, which may answer anything.
TEST(BypassDelayLineTest, DoesNotBelieveEveryLatency) {
    CBypassDelayLine line(1);
    for (const int delay : {-1, -2147483647 - 1, 2147483647}) {
        line.Init(delay, 1);
        line.SetDelayAll(delay);
        EXPECT_EQ(Play(line, {{1, 2}}, 1), (delay < 0 ? Channels{{1, 2}} : Channels{{0, 0}}));
    }
}

}
}
