#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <sndfile.h>
#include <sstream>
#include <unistd.h>

#include "host/Error.h"
#include "host/Player.h"
#include "tests/host/TemporaryFolder.h"

using namespace Host;

namespace {

constexpr int kLatency = 32; // the test plug-in's

struct Sound {
    int channels = 0;
    int rate = 0;
    std::vector<float> samples;
};

std::vector<float> MakeNoise(size_t count) {
    std::minstd_rand random(7);
    std::uniform_real_distribution<float> distribution(-0.5f, 0.5f);
    std::vector<float> samples(count);
    for (float& sample : samples)
        sample = distribution(random);
    return samples;
}

void WriteSound(const std::string& path, const Sound& sound, int format = SF_FORMAT_WAV | SF_FORMAT_FLOAT) {
    SF_INFO info{};
    info.channels = sound.channels;
    info.samplerate = sound.rate;
    info.format = format;
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    ASSERT_TRUE(file) << path;
    sf_write_float(file, sound.samples.data(), static_cast<sf_count_t>(sound.samples.size()));
    sf_close(file);
}

Sound ReadSound(const std::string& path, int* format = nullptr) {
    SF_INFO info{};
    SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
    if (!file)
        return {};
    Sound sound{info.channels, info.samplerate, std::vector<float>(info.frames * info.channels)};
    sf_read_float(file, sound.samples.data(), static_cast<sf_count_t>(sound.samples.size()));
    sf_close(file);
    if (format)
        *format = info.format;
    return sound;
}

std::string ReadBytes(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

class Player : public testing::Test {
protected:
    std::string Run(std::vector<std::string> options, const std::string& input, const std::string& output) {
        options.insert(options.begin(), TEST_PLUGIN);
        options.push_back(input);
        options.push_back(output);
        std::ostringstream report;
        Play(ParseOptions(options), report, nullptr, m_stop);
        return report.str();
    }

    std::string GetError(const std::vector<std::string>& options, const std::string& input, const std::string& output) {
        try {
            Run(options, input, output);
            return "no error";
        } catch (const Error& error) {
            return error.what();
        }
    }

    TemporaryFolder m_folder;
    std::atomic<bool> m_stop{false};
};

}

TEST_F(Player, KeepsLengthRateAndChannelsOfWhateverItReads) {
    struct {
        const char* name;
        int format;
        int channels;
        int rate;
        double precision;
    } const files[] = {
        {"a.wav", SF_FORMAT_WAV | SF_FORMAT_FLOAT, 2, 44100, 0},
        {"b.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, 8000, 1.0 / 32768},
        {"c.aiff", SF_FORMAT_AIFF | SF_FORMAT_PCM_24, 2, 192000, 1.0 / 8388608},
        {"d.flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_24, 1, 48000, 1.0 / 8388608},
    };
    for (const auto& file : files) {
        const Sound sound{file.channels, file.rate, MakeNoise(1337 * file.channels)};
        WriteSound(m_folder / file.name, sound, file.format);
        Run({"--set", "Bypass=On", "--block", "100"}, m_folder / file.name, m_folder / "out.wav");

        int format = 0;
        const Sound played = ReadSound(m_folder / "out.wav", &format);
        EXPECT_EQ(format, SF_FORMAT_WAV | SF_FORMAT_FLOAT) << file.name;
        EXPECT_EQ(played.channels, file.channels) << file.name;
        EXPECT_EQ(played.rate, file.rate) << file.name;
        ASSERT_EQ(played.samples.size(), sound.samples.size()) << file.name;
        for (size_t i = 0; i < sound.samples.size(); ++i)
            ASSERT_NEAR(played.samples[i], sound.samples[i], file.precision) << file.name << " " << i;
    }
}

TEST_F(Player, MovesAnAutomatedControlBeforeEachBlock) {
    const Sound sound{1, 44100, MakeNoise(2500)};
    WriteSound(m_folder / "in.wav", sound);
    Run({"--automate", "Gain=-20:0", "--block", "500", "--outputs", m_folder / "meters.csv"}, m_folder / "in.wav",
        m_folder / "out.wav");

    // With the latency there are six blocks, the last of 32 frames.
    const Sound played = ReadSound(m_folder / "out.wav");
    ASSERT_EQ(played.samples.size(), sound.samples.size());
    for (size_t i = 0; i < sound.samples.size(); ++i) {
        const double gain = -20.0 + 20.0 * static_cast<double>((i + kLatency) / 500) / 5;
        ASSERT_NEAR(played.samples[i], sound.samples[i] * std::pow(10, gain / 20), 1e-6) << i;
    }

    EXPECT_EQ(ReadBytes(m_folder / "meters.csv"), "frames,GR\n500,0.0\n1000,0.0\n1500,0.0\n2000,0.0\n2500,0.0\n2532,0.0\n");
}

TEST_F(Player, GivesAnAutomatedSwitchTheNearestEntry) {
    WriteSound(m_folder / "in.wav", {1, 44100, std::vector<float>(1000 - kLatency, 0.5f)});
    for (const auto& [automation, first, second] : {std::tuple("Polarity=0:1", 0.25, -0.25), {"Bypass=1:0", 0.5, 0.25}}) {
        Run({"--set", "Gain=-6.0206", "--automate", automation, "--block", "100"}, m_folder / "in.wav", m_folder / "out.wav");
        const Sound played = ReadSound(m_folder / "out.wav");
        for (size_t i = 0; i < played.samples.size(); ++i)
            ASSERT_NEAR(played.samples[i], i + kLatency < 500 ? first : second, 1e-6) << automation << " " << i;
    }
}

TEST_F(Player, FeedsTheSideChainAndTellsTheLargestReduction) {
    const Sound sound{2, 44100, std::vector<float>(2000, 0.5f)};
    WriteSound(m_folder / "in.wav", sound);
    WriteSound(m_folder / "key.wav", {2, 44100, std::vector<float>(1000, 0.25f)});
    const std::string report = Run({"--sidechain", m_folder / "key.wav", "--block", "100"}, m_folder / "in.wav", m_folder / "out.wav");
    EXPECT_NE(report.find("largest gain reduction -5.0 dB"), report.npos) << report;

    const Sound played = ReadSound(m_folder / "out.wav");
    EXPECT_NEAR(played.samples[0], 0.5 * std::pow(10, -5.0 / 20), 1e-6);
    EXPECT_NEAR(played.samples[1999], 0.5, 1e-6);
}

TEST_F(Player, SavesAStateThatBringsTheSameSoundBack) {
    const Sound sound{1, 44100, MakeNoise(1000)};
    WriteSound(m_folder / "in.wav", sound);
    Run({"--set", "Gain=-6 dB", "--set", "Polarity=Inverted", "--save-state", m_folder / "state"}, m_folder / "in.wav",
        m_folder / "a.wav");
    Run({"--load-state", m_folder / "state"}, m_folder / "in.wav", m_folder / "b.wav");
    const Sound first = ReadSound(m_folder / "a.wav");
    EXPECT_NEAR(first.samples[500], sound.samples[500] * -std::pow(10, -6.0 / 20), 1e-6);
    EXPECT_EQ(first.samples, ReadSound(m_folder / "b.wav").samples);

    Run({"--load-state", m_folder / "state", "--set", "Gain=0 dB"}, m_folder / "in.wav", m_folder / "c.wav");
    EXPECT_NEAR(ReadSound(m_folder / "c.wav").samples[900], -sound.samples[900], 1e-6) << "a setting counts more than the state";
}

TEST_F(Player, TellsMistakesInOneLineAndLeavesTheOldFile) {
    const std::string in = m_folder / "in.wav", out = m_folder / "out.wav";
    WriteSound(in, {1, 44100, MakeNoise(1000)});
    WriteSound(m_folder / "six.wav", {6, 44100, MakeNoise(600)});
    WriteSound(m_folder / "fast.wav", {1, 96000, MakeNoise(600)});
    WriteSound(out, {1, 8000, {0.5f}});
    WriteSound(m_folder / "radio.wav", {1, 768001, MakeNoise(600)});
    std::filesystem::create_symlink("out.wav", m_folder / "link");
    std::filesystem::create_symlink("new", m_folder / "dangling");
    std::filesystem::resize_file(m_folder / "fast.wav", 500);

    const struct {
        std::vector<std::string> options;
        std::string input;
        const char* words;
    } cases[] = {
        {{"--set", "Volume=1"}, in, "no control \"Volume\""},
        {{"--set", "Gain=21"}, in, "takes -60.0 dB to 20.0 dB, not \"21\""},
        {{"--set", "Gain=loud"}, in, "not \"loud\""},
        {{"--set", "Gain=6 ms"}, in, "not \"6 ms\""},
        {{"--set", "GR=0"}, in, "can't be set"},
        {{"--automate", "Gain=0:30"}, in, "not \"30\""},
        {{"--automate", "Gain=0"}, in, "two numbers"},
        {{"--midi", "0=40"}, in, "no MIDI message"},
        {{"--midi", "2=B0 14 7F"}, in, "after the end"},
        {{"--load-state", in}, in, "not a state"},
        {{"--sidechain", m_folder / "fast.wav"}, in, "96000 Hz"},
        {{"--save-state", "/dev/full"}, in, "/dev/full can't be written"},
        {{"--outputs", "/dev/full"}, in, "/dev/full can't be written"},
        {{"--block", "0"}, in, "from 1 to"},
        {{"--save-state", m_folder / "./in.wav"}, in, "needs another name"},
        {{}, out, "needs another name"},
        {{"--load-state", out}, in, "needs another name"},
        {{"--save-state", out}, in, "written twice"},
        {{"--outputs", m_folder / "link"}, in, "written twice"},
        {{"--outputs", m_folder / "./new", "--save-state", m_folder / "dangling"}, in, "written twice"},
        {{"--outputs", m_folder / "new", "--save-state", "/dev/full"}, in, "/dev/full can't be written"},
        {{"--load-state", m_folder.Get()}, in, "is a folder"},
        {{"--automate", "Gain=0:1", "--automate", "gain=1:0"}, in, "automated twice"},
        {{}, m_folder / "radio.wav", "768000 Hz"},
        {{"--sidechain", m_folder / "radio.wav"}, in, "768000 Hz"},
        {{}, m_folder / "six.wav", "1 or 2 channels"},
        {{}, m_folder / "none.wav", "there is no file"},
        {{}, TEST_PLUGIN, "is a folder"},
    };
    for (const auto& [options, input, words] : cases) {
        const std::string error = GetError(options, input, out);
        EXPECT_NE(error.find(words), error.npos) << error;
        EXPECT_EQ(error.find('\n'), error.npos) << error;
    }
    m_stop = true;
    EXPECT_NE(GetError({}, in, m_folder / "link").find("stopped"), std::string::npos);

    EXPECT_EQ(ReadSound(out).samples, std::vector<float>{0.5f});
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder.Get()), {}), 7) << "an unfinished file is left";
}

TEST_F(Player, WritesThroughLinksAndIntoPipes) {
    const std::string in = m_folder / "in.wav";
    WriteSound(in, {1, 44100, MakeNoise(100)});
    std::filesystem::create_symlink("out.wav", m_folder / "link");
    Run({}, in, m_folder / "link");
    EXPECT_TRUE(std::filesystem::is_symlink(m_folder / "link"));

    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    Run({}, in, "/dev/fd/" + std::to_string(ends[1]));
    close(ends[1]);
    std::string bytes(4096, 0);
    bytes.resize(read(ends[0], bytes.data(), bytes.size()));
    close(ends[0]);
    EXPECT_EQ(bytes, ReadBytes(m_folder / "out.wav"));
}

TEST_F(Player, KeepsItsReportOutOfResultsInTheStandardOutput) {
    const std::string in = m_folder / "in.wav", out = m_folder / "out";
    WriteSound(in, {1, 44100, MakeNoise(100)});
    Run({"--outputs", m_folder / "meters"}, in, m_folder / "sound");
    const std::string sound = ReadBytes(m_folder / "sound"), meters = ReadBytes(m_folder / "meters");
    for (const auto& [rest, expected] : {std::pair("/dev/stdout 2>/dev/null >", sound),
                                         {"- 2>/dev/null | cat >", sound},
                                         {"/dev/null --outputs - 2>/dev/null >>", sound + meters}}) {
        EXPECT_EQ(std::system(("'" PLUGIN_HOST "' '" TEST_PLUGIN "' " + in + " " + rest + out).c_str()), 0) << rest;
        EXPECT_EQ(ReadBytes(out), expected) << rest;
    }
}

TEST(Options, AreNeverPassedOver) {
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{"a.dpm", "--editor", "--outputs", "a.csv"}, "--outputs needs an input"},
        {{"a.dpm", "--editor-picture", "a.png", "--midi", "0=C0 01"}, "--midi needs an input"},
        {{"a.dpm", "--list", "--save-state", "state"}, "--save-state doesn't go with --list"},
        {{"--info", "in.wav", "--set", "Gain=0"}, "--set doesn't go with --info"},
        {{"--info", "a.dpm", "in.wav", "out.wav"}, "one argument too many"},
        {{"a.dpm", "in.wav", "out.wav", "--outputs", "a.csv", "--outputs", "b.csv"}, "only once"},
        {{"a.dpm", "in.wav", "out.wav", "--save-state", ""}, "needs a value"},
        {{"a.dpm", "", "out.wav"}, "name is empty"},
    };
    for (const auto& [arguments, words] : cases) {
        try {
            ParseOptions(arguments);
            ADD_FAILURE() << words;
        } catch (const Error& error) {
            EXPECT_NE(std::string(error.what()).find(words), std::string::npos) << error.what();
        }
    }
}
