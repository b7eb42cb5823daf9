#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <sndfile.h>
#include <sstream>
#include <sys/stat.h>
#include <unistd.h>

#include "host/Error.h"
#include "host/Player.h"
#include "host/SoundFile.h"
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

void WriteBytes(const std::string& path, const std::string& bytes) {
    std::ofstream(path) << bytes;
}

/// Changes what follows a text in a file.
void Patch(const std::string& path, const std::string& text, size_t distance, const std::string& bytes) {
    std::string file = ReadBytes(path);
    const size_t place = file.find(text);
    ASSERT_NE(place, file.npos) << path;
    WriteBytes(path, file.replace(place + distance, bytes.size(), bytes));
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

TEST_F(Player, PlaysFilesThatTellNoLengthToTheirEnd) {
    // Loud, then quiet: so the first frames of an MP3 are much larger than the others.
    constexpr size_t length = 120000;
    Sound sound{1, 44100, MakeNoise(length)};
    for (size_t i = length / 4; i < length - 10000; ++i)
        sound.samples[i] = 0.01f * std::sin(0.05f * static_cast<float>(i));
    const std::string in = m_folder / "in.wav", flac = m_folder / "a.flac", wav = m_folder / "b.wav", mp3 = m_folder / "c.mp3";
    WriteSound(in, sound);
    WriteSound(flac, sound, SF_FORMAT_FLAC | SF_FORMAT_PCM_24);
    Patch(flac, "fLaC", 22, std::string(4, 0));
    WriteSound(wav, sound, SF_FORMAT_WAV | SF_FORMAT_PCM_24);
    Patch(wav, "data", 4, "\xff\xff\xff\xff");
    // As recorders leave it, and as players write into pipes.
    WriteBytes(m_folder / "recorder.wav", ReadBytes(wav));
    Patch(m_folder / "recorder.wav", "data", 4, std::string("\0\0\0\x80", 4));
    WriteBytes(m_folder / "pipe.wav", ReadBytes(wav));
    Patch(m_folder / "pipe.wav", "RIFF", 4, std::string("\x24\0\0\0", 4));
    Patch(m_folder / "pipe.wav", "data", 4, std::string(4, 0));
    // Ended after it had told of the first two seconds.
    WriteBytes(m_folder / "seconds.wav", ReadBytes(wav));
    Patch(m_folder / "seconds.wav", "RIFF", 4, std::string("\xbc\x09\x04\0", 4));
    Patch(m_folder / "seconds.wav", "data", 4, std::string("\x98\x09\x04\0", 4));
    // ADPCM: two samples in a byte, whole blocks.
    WriteSound(m_folder / "adpcm.wav", sound, SF_FORMAT_WAV | SF_FORMAT_MS_ADPCM);
    Patch(m_folder / "adpcm.wav", "RIFF", 4, std::string(4, 0));
    Patch(m_folder / "adpcm.wav", "data", 4, std::string(4, 0));
    WriteSound(m_folder / "pipe.aiff", sound, SF_FORMAT_AIFF | SF_FORMAT_PCM_24);
    Patch(m_folder / "pipe.aiff", "COMM", 10, std::string(4, 0));
    Patch(m_folder / "pipe.aiff", "SSND", 4, std::string(4, 0));
    WriteSound(m_folder / "pipe.caf", sound, SF_FORMAT_CAF | SF_FORMAT_PCM_24);
    Patch(m_folder / "pipe.caf", "data", 4, std::string(8, '\xff'));
    WriteSound(m_folder / "pipe.rf64", sound, SF_FORMAT_RF64 | SF_FORMAT_PCM_24);
    Patch(m_folder / "pipe.rf64", "ds64", 8, std::string(24, 0));
    // Its header comes three times: to begin with, before the sound and behind it.
    WriteSound(m_folder / "pipe.w64", sound, SF_FORMAT_W64 | SF_FORMAT_FLOAT);
    std::string whole = ReadBytes(m_folder / "pipe.w64");
    // It tells its format in the extensible form, which has 24 bytes more.
    const size_t chunk = whole.find("fmt ");
    whole.replace(chunk + 16, 10, std::string("\x40\0\0\0\0\0\0\0\xfe\xff", 10))
        .insert(chunk + 40, std::string("\x16\0\x20\0\0\0\0\0\3\0\0\0\0\0\x10\0\x80\0\0\xaa\0\x38\x9b\x71", 24));
    const std::string head = whole.substr(0, whole.find("data") + 24);
    WriteBytes(m_folder / "pipe.w64", head + whole + head);
    WriteSound(mp3, sound, SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III);
    const std::string song = ReadBytes(mp3);
    Patch(mp3, song.find("Xing") == song.npos ? "Info" : "Xing", 0, std::string(4, 0));
    WriteBytes(m_folder / "twice.mp3", song + song);
    const auto number = [](size_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    // A WAV file with MP3 in it: one channel, 44100 Hz, 16000 bytes a second.
    const std::string format("\x55\0\1\0\x44\xac\0\0\x80\x3e\0\0\1\0\0\0\x0c\0\1\0\2\0\0\0\xa1\1\1\0\0\0", 30);
    const std::string start = "WAVEfmt " + number(format.size()) + format + "data" + number(song.size());
    WriteBytes(m_folder / "mp3.wav", "RIFF" + number(start.size() + song.size()) + start + song);
    // With two tags in front, the second of which has a footer, with a cover behind the sound that breaks off, and with more bytes
    // told than there are.
    const std::string plain = ReadBytes(in), tag = "ID3\3" + std::string("\0\0\0\0\7\x68", 6) + std::string(1000, 0);
    WriteBytes(m_folder / "tag.wav", tag + "ID3\4" + std::string("\0\x10\0\0\0\0", 6) + std::string(10, 0) + plain);
    WriteBytes(m_folder / "cover.wav", plain + "id3 " + number(1000000) + std::string(500000, '\xfe'));
    WriteBytes(m_folder / "more.wav", plain);
    Patch(m_folder / "more.wav", "data", 4, number(4 * length + 44));

    for (const auto& [file, least, most] : {std::tuple("a.flac", length, length),
                                            {"b.wav", length, length},
                                            {"recorder.wav", length, length},
                                            {"pipe.wav", length, length},
                                            {"seconds.wav", length, length},
                                            {"adpcm.wav", length, length + 3500},
                                            {"pipe.aiff", length, length},
                                            {"pipe.caf", length, length},
                                            {"pipe.rf64", length, length},
                                            {"pipe.w64", length, length},
                                            {"tag.wav", length, length},
                                            {"cover.wav", length, length},
                                            {"more.wav", length, length},
                                            {"mp3.wav", length, length + 3500},
                                            {"c.mp3", length, length + 3500},
                                            {"twice.mp3", 2 * length, 2 * length + 3500}}) {
        const std::string pipe = "cat " + m_folder / file + " | '" PLUGIN_HOST "' '" TEST_PLUGIN "' /dev/stdin ";
        for (bool isPipe : {false, true}) {
            if (isPipe)
                EXPECT_EQ(std::system((pipe + m_folder / "out.wav" + " > /dev/null").c_str()), 0) << file;
            else
                Run({}, m_folder / file, m_folder / "out.wav");
            const std::vector<float> played = ReadSound(m_folder / "out.wav").samples;
            ASSERT_GE(played.size(), least) << file;
            EXPECT_LE(played.size(), most) << file;
            EXPECT_LT(std::abs(played[length / 2]), 0.1f) << file;
            // The noise at the end.
            EXPECT_GT(*std::max_element(played.end() - 5000, played.end()), 0.3f) << file;
        }
    }
    EXPECT_NE(Run({"--sidechain", mp3}, in, m_folder / "out.wav").find("largest gain reduction -"), std::string::npos);
    EXPECT_LT(std::abs(ReadSound(m_folder / "out.wav").samples[length - 3000] / sound.samples[length - 3000]), 0.7f)
        << "the side chain's last noise turns it down";
}

TEST_F(Player, KnowsTheLengthOfFilesAboveFourGigabytes) {
    // The sound is a hole in the file, which takes no room.
    constexpr uint64_t frames = 1400000000;
    const std::string file = m_folder / "long.wav";
    const auto number = [](uint64_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    for (const uint64_t length : {UINT64_C(0xffffffff), UINT64_C(0x7ffff000), UINT64_C(0), 4 * frames}) {
        WriteSound(file, {2, 44100, {}}, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
        Patch(file, "RIFF", 4, number(length + 36));
        Patch(file, "data", 4, number(length));
        std::filesystem::resize_file(file, std::filesystem::file_size(file) + 4 * frames);
        EXPECT_EQ(SoundReader(file).GetFrameCount(), frames) << length;
    }
    // Finished files that are as long as some programs tell when they don't know it: with a chunk behind the sound, and with something
    // that was appended later.
    const std::vector<float> noise = MakeNoise(10000);
    for (const auto& [rest, told] :
         {std::pair("LIST" + number(4) + "INFO", 12), {std::string(reinterpret_cast<const char*>(noise.data()), 40000), 0}}) {
        WriteSound(file, {2, 44100, {}}, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
        Patch(file, "RIFF", 4, number(0x7ffff000 + 36 + told));
        Patch(file, "data", 4, number(0x7ffff000));
        std::filesystem::resize_file(file, std::filesystem::file_size(file) + 0x7ffff000);
        std::ofstream(file, std::ios::app) << rest;
        EXPECT_EQ(SoundReader(file).GetFrameCount(), 0x7ffff000 / 4) << told;
    }
}

TEST_F(Player, PlaysAnUnfinishedRecordingThatBeginsLikeAChunk) {
    // The bytes of its first frame are "Xp/>" and a length of 2.
    Sound sound{2, 44100, {0x1.5ee0bp-3f, 0x1p-148f, 0.1f, 0}};
    const std::string wav = m_folder / "in.wav", rf64 = m_folder / "in.rf64";
    WriteSound(wav, sound);
    Patch(wav, "RIFF", 4, std::string("\x08\0\0\0", 4));
    Patch(wav, "data", 4, std::string(4, 0));
    EXPECT_EQ(SoundReader(wav).GetFrameCount(), 2);
    // The same with one silent channel.
    sound.samples[1] = 0;
    WriteSound(rf64, sound, SF_FORMAT_RF64 | SF_FORMAT_FLOAT);
    Patch(rf64, "ds64", 8, std::string(24, 0));
    EXPECT_EQ(SoundReader(rf64).GetFrameCount(), 2);
}

TEST_F(Player, PlaysNothingThatFollowsTheSound) {
    const Sound sound{1, 44100, MakeNoise(40001)};
    const std::string other(reinterpret_cast<const char*>(sound.samples.data()), 100000);
    for (const int format : {SF_FORMAT_WAV, SF_FORMAT_W64, SF_FORMAT_RF64, SF_FORMAT_AU, SF_FORMAT_AIFF, SF_FORMAT_CAF}) {
        for (const std::string& rest : {std::string("TAG") + std::string(125, 'x'), "ID3\3" + std::string(100000, 'x'),
                                        std::string(70000, '\xfe'), other, "JUNK" + std::string(4, 0) + other}) {
            WriteSound(m_folder / "in", sound, format | SF_FORMAT_PCM_16);
            WriteBytes(m_folder / "in", ReadBytes(m_folder / "in") + rest);
            EXPECT_EQ(SoundReader(m_folder / "in").GetFrameCount(), 40001) << std::hex << format << " " << rest.size();
        }
    }
    WriteSound(m_folder / "in", sound, SF_FORMAT_WAV | SF_FORMAT_GSM610);
    const int64_t frames = SoundReader(m_folder / "in").GetFrameCount();
    WriteBytes(m_folder / "in", ReadBytes(m_folder / "in") + other);
    EXPECT_EQ(SoundReader(m_folder / "in").GetFrameCount(), frames);
}

TEST_F(Player, PlaysAnAIFFFileWithRoomBeforeItsSound) {
    const Sound sound{1, 44100, MakeNoise(1000)};
    const std::string in = m_folder / "in.aiff";
    WriteSound(in, sound, SF_FORMAT_AIFF | SF_FORMAT_FLOAT);
    std::string file = ReadBytes(in);
    const size_t chunk = file.find("SSND");
    // 4000 bytes of sound, 512 of room and the two numbers that tell of that.
    file.replace(chunk + 4, 12, std::string("\0\0\x11\xa8\0\0\2\0\0\0\0\0", 12)).insert(chunk + 16, 512, 'x');
    WriteBytes(in, file);
    Run({"--set", "Bypass=On"}, in, m_folder / "out.wav");
    EXPECT_EQ(ReadSound(m_folder / "out.wav").samples, sound.samples);
}

TEST_F(Player, RefusesFilesThatBreakOff) {
    const Sound sound{2, 44100, MakeNoise(40000)};
    const struct {
        const char* name;
        int format;
    } files[] = {{"a.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16},   {"adpcm.wav", SF_FORMAT_WAV | SF_FORMAT_IMA_ADPCM},
                 {"b.aiff", SF_FORMAT_AIFF | SF_FORMAT_PCM_24}, {"b.au", SF_FORMAT_AU | SF_FORMAT_PCM_16},
                 {"b.avr", SF_FORMAT_AVR | SF_FORMAT_PCM_16},   {"b.nist", SF_FORMAT_NIST | SF_FORMAT_PCM_16},
                 {"b.voc", SF_FORMAT_VOC | SF_FORMAT_PCM_16},   {"b.caf", SF_FORMAT_CAF | SF_FORMAT_PCM_16},
                 {"b.rf64", SF_FORMAT_RF64 | SF_FORMAT_PCM_16}, {"b.w64", SF_FORMAT_W64 | SF_FORMAT_PCM_16},
                 {"c.flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_16}};
    WriteSound(m_folder / "in.wav", sound);
    for (const auto& [name, format] : files) {
        const std::string file = m_folder / name;
        WriteSound(file, sound, format);
        std::filesystem::resize_file(file, std::filesystem::file_size(file) - 100);
        for (bool isSideChain : {false, true}) {
            const std::string error = isSideChain ? GetError({"--sidechain", file}, m_folder / "in.wav", m_folder / "out.wav")
                                                  : GetError({}, file, m_folder / "out.wav");
            EXPECT_NE(error.find(name + std::string(" is damaged")), error.npos) << error;
        }
    }
    WriteSound(m_folder / "d.ogg", sound, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
    WriteBytes(m_folder / "e.ogg", ReadBytes(m_folder / "d.ogg").substr(0, 5000));
    WriteBytes(m_folder / "d.ogg", ReadBytes(m_folder / "d.ogg") + ReadBytes(m_folder / "d.ogg"));
    EXPECT_NE(GetError({}, m_folder / "e.ogg", m_folder / "out.wav").find("never finished"), std::string::npos);
    EXPECT_NE(GetError({}, m_folder / "d.ogg", m_folder / "out.wav").find("several songs"), std::string::npos);
    // A VOC file's block of 1000 bytes, and the next one.
    WriteSound(m_folder / "b.voc", sound, SF_FORMAT_VOC | SF_FORMAT_PCM_16);
    WriteBytes(m_folder / "b.voc", ReadBytes(m_folder / "b.voc").replace(27, 3, {'\xe8', 3, 0}).replace(1030, 4, {2, '\xe8', 3, 0}));
    EXPECT_NE(GetError({}, m_folder / "b.voc", m_folder / "out.wav").find("several blocks"), std::string::npos);
    EXPECT_FALSE(std::filesystem::exists(m_folder / "out.wav"));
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
    WriteBytes(m_folder / "video.mp3", std::string(5000, 'x'));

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
        {{}, m_folder / "video.mp3", "Format not recognised"},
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
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder.Get()), {}), 8) << "an unfinished file is left";
}

TEST_F(Player, WritesNoFileThatIsNamedAfterSomethingElse) {
    const std::string in = m_folder / "in.wav";
    WriteSound(in, {1, 44100, MakeNoise(100)});
    std::filesystem::create_symlink("song.aiff", m_folder / "link.wav");
    for (const char* name : {"a.flac", "A.B.MP3", "link.wav", "Gain=-20"}) {
        const std::string output = std::strchr(name, '=') ? name : m_folder / name, error = GetError({}, in, output);
        EXPECT_TRUE(error.find("another format") != error.npos || error.find("output file is missing") != error.npos) << error;
        EXPECT_FALSE(std::filesystem::exists(output));
    }
    EXPECT_NE(GetError({"--editor-picture", m_folder / "a.jpg"}, in, m_folder / "out.wav").find("than PNG"), std::string::npos);
    for (const char* name : {"a=b.wav", "no extension", "a.new"})
        Run({}, in, m_folder / name);
}

TEST_F(Player, KeepsThePermissionsOfWhatItReplaces) {
    using std::filesystem::perms;
    const std::string in = m_folder / "in.wav", out = m_folder / "out.wav", state = m_folder / "state";
    WriteSound(in, {1, 44100, MakeNoise(100)});
    for (const std::string& file : {out, state}) {
        for (const perms mode : {perms(0640), perms(0604)}) {
            WriteBytes(file, "old");
            std::filesystem::permissions(file, mode);
            Run({"--save-state", state}, in, out);
            EXPECT_EQ(std::filesystem::status(file).permissions(), mode);
            EXPECT_NE(ReadBytes(file), "old");
        }
        std::filesystem::permissions(file, perms(0444));
        const std::string before = ReadBytes(file), error = GetError({"--save-state", state, "--set", "Gain=1"}, in, out);
        EXPECT_NE(error.find(file + " is write-protected"), error.npos) << error;
        EXPECT_EQ(ReadBytes(file), before);
        std::filesystem::remove(file);
    }
}

TEST_F(Player, EndsOnASignalWhateverItWaitsFor) {
    const std::string in = m_folder / "in.wav", out = m_folder / "out.wav", pipe = m_folder / "pipe";
    WriteSound(in, {1, 44100, MakeNoise(100)});
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    for (const std::string& files : {in + " " + pipe, pipe + " " + out, in + " " + out + " --sidechain " + pipe,
                                     in + " " + out + " --load-state " + pipe, in + " " + out + " --save-state " + pipe}) {
        for (const char* signal : {"INT", "TERM", "HUP"}) {
            // 124: the time was over, and the program has ended by itself.
            const std::string command = std::string("timeout -k 20 -s ") + signal + " 0.2 '" PLUGIN_HOST "' '" TEST_PLUGIN "' " +
                                        files;
            EXPECT_EQ(WEXITSTATUS(std::system((command + " 2> /dev/null").c_str())), 124) << files;
        }
    }
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder.Get()), {}), 2) << "more than the sound and the pipe is left";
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

TEST_F(Player, ListsAllThatAPluginHas) {
    EXPECT_EQ(std::system(("'" PLUGIN_HOST "' '" TEST_PLUGIN "' --set Gain=-6 --list > " + m_folder / "list").c_str()), 0);
    EXPECT_EQ(ReadBytes(m_folder / "list"), R"(Test Gain by Test Makers

Channels
  1 in, 1 out, side chain
  2 in, 2 out, side chain

Controls, their values now and what they take
  Bypass    Off           Off or On
  Gain      -6.0 dB       -60.0 dB to 20.0 dB
  Polarity  Normal        Normal or Inverted

Meters
  GR        -60.0 dB to 0.0 dB
)");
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
    EXPECT_EQ(ParseOptions({"a.dpm", "in.wav", "Mix=2.WAV"}).output, "Mix=2.WAV");
}
