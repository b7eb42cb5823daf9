#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>
#include <png.h>
#include <random>
#include <sstream>
#include <thread>

#include "host/Bundle.h"
#include "host/Error.h"
#include "host/Instance.h"
#include "host/Player.h"
#include "host/ShowEditor.h"
#include "host/SoundFile.h"
#include "tests/bundles/Insert.h"
#include "tests/bundles/Track.h"
#include "tests/host/TemporaryFolder.h"

using namespace Host;

namespace {

constexpr int32_t kBlock = 256;

/// The plug-ins keep files in the user's folders: here these lie in one that goes away.
class UserFolders : public testing::Environment {
public:
    void SetUp() override { setenv("HOME", m_home.emplace().Get().c_str(), 1); }
    void TearDown() override { m_home.reset(); }

private:
    std::optional<TemporaryFolder> m_home;
};

[[maybe_unused]] const auto* const g_userFolders = testing::AddGlobalTestEnvironment(new UserFolders);

/// A file in the user's folders while it lives.
class UserFile {
public:
    UserFile(const char* name, const std::string& text) : m_path(std::filesystem::path(getenv("HOME")) / name) {
        std::filesystem::create_directories(m_path.parent_path());
        std::ofstream(m_path) << text;
    }
    ~UserFile() { std::filesystem::remove(m_path); }

private:
    std::filesystem::path m_path;
};

/// A document that gives one parameter a value, and a range for its MIDI controller.
std::string MakeDocument(int parameter, const std::string& value, const std::string& range) {
    const std::string number = std::to_string(parameter);
    return "<Preset version='4' MIDIInputDefault='0'><MIDIInputSettings><setting" + number + " " + range +
           "/></MIDIInputSettings><inputParams p" + number + "='" + value + "'/></Preset>";
}

std::vector<char> MakeState(const Instance& instance, const std::string& document) {
    std::vector<char> state = instance.SaveState();
    state.resize(kRTASChunkHeaderSize);
    state.insert(state.end(), document.c_str(), document.c_str() + document.size() + 1);
    const auto size = static_cast<int32_t>(state.size());
    std::memcpy(state.data(), &size, sizeof size);
    return state;
}

double GetSavedValue(const Instance& instance, int parameter) {
    const std::string document = instance.SaveState().data() + kRTASChunkHeaderSize, key = " p" + std::to_string(parameter) + "=\"";
    return std::stod(document.substr(document.find(key) + key.size()));
}

void FillWithNoise(std::vector<float>& samples, float level) {
    static std::minstd_rand random(3);
    for (float& sample : samples)
        sample = level * std::uniform_real_distribution<float>(-1, 1)(random);
}

double GetLevel(const std::vector<float>& samples) {
    double energy = 0;
    for (float sample : samples)
        energy += sample * sample;
    return 10 * std::log10(energy / static_cast<double>(samples.size()) + 1e-30);
}

constexpr int32_t kRate = 8000;

/// One second of it in every channel.
void WriteLevel(const std::string& path, int32_t channels, float level) {
    std::vector<float> samples(kRate, level);
    const std::vector<const float*> buffers(channels, samples.data());
    NewFile file(path);
    SoundWriter sound(file, channels, kRate, kRate);
    sound.Write(buffers.data(), kRate);
    sound.Close();
    file.Finish();
}

std::vector<float> ReadFirstChannel(const std::string& path) {
    SoundReader sound(path);
    std::vector<float> samples(kRate), others(kRate);
    float* const buffers[] = {samples.data(), others.data()};
    sound.Read(buffers, kRate);
    return samples;
}

std::string PlayFile(std::vector<std::string> arguments) {
    std::ostringstream report;
    Play(ParseOptions(arguments), report, nullptr, false);
    return report.str();
}

/// The mean level of what comes out of the first channel in one second.
double PlayNoise(Insert& insert, float level, float sideChainLevel) {
    Track track(insert, kBlock);
    double sum = 0;
    constexpr int blocks = 170;
    for (int i = 0; i < blocks; ++i) {
        for (int32_t channel = 0; channel < insert.GetInputChannelCount(); ++channel)
            FillWithNoise(track.GetInput(channel), level);
        FillWithNoise(track.GetSideChain(), sideChainLevel);
        track.Render(kBlock);
        sum += i >= blocks / 2 ? GetLevel(track.GetOutput(0)) : 0;
    }
    return sum / (blocks - blocks / 2);
}

}

TEST(Products, IntroduceThemselvesToTheHost) {
    // clang-format off
    const struct {
        const char* path;
        const char* names;
        uint32_t group;
        int32_t stems[2][2];
        int32_t inputs, outputs, pageTableWords;
    } products[] = {
        { STEREO_PLUGIN, "Tarvel's Dadizedu 4\nTV Dadizedu 4\nTV Dadizedu4\nTVDadzd4\nTVD4", FourCharCode("zo8v"),
            { { 1, 1 }, { 3, 1 } }, 39, 5, 101 },
        { MONO_PLUGIN, "Tarvel's Dadizedu 4 M\nTV Dadizedu 4\nTV Dadizedu4\nTVDadzd4\nTVD4", FourCharCode("ywg5"),
            { { 0, 0 }, { 1, 0 } }, 35, 3, 85 },
    };
    // clang-format on
    for (const auto& product : products) {
        const Bundle bundle(product.path);
        EXPECT_STREQ(bundle.GetGroup().manufacturer, "Tarvel Audio");
        EXPECT_EQ(bundle.GetGroup().manufacturerCode, FourCharCode("tkvr"));
        EXPECT_STREQ(bundle.GetGroup().names, product.names);
        ASSERT_EQ(bundle.GetTypes().size(), 2u);
        for (int i = 0; i < 2; ++i) {
            const SRTASTypeInfo& type = bundle.GetTypes()[i];
            EXPECT_EQ(type.code, i == 0 ? FourCharCode("0000") : FourCharCode("0010"));
            EXPECT_EQ(type.groupCode, product.group);
            EXPECT_EQ(type.category, 2);
            EXPECT_EQ(type.kind, 6);
            EXPECT_EQ(type.inputStemFormat, product.stems[i][0]);
            EXPECT_EQ(type.outputStemFormat, product.stems[i][1]);
            std::vector<int32_t> properties = {8, 48, 55, 60};
            if (i == 0)
                properties.push_back(kRTASPropertySideChain);
            EXPECT_EQ(std::vector(type.properties, type.properties + type.propertyCount), properties);
        }

        const Insert insert(bundle);
        EXPECT_EQ(insert.GetLatency(), 0);
        const int32_t count = product.inputs + product.outputs;
        ASSERT_EQ(insert.GetControls().size(), static_cast<size_t>(count));
        EXPECT_EQ(insert.GetControls()[0].name, "Bypass");
        for (const Instance::Control& control : insert.GetControls()) {
            EXPECT_EQ(control.isOutput, control.number > product.inputs);
            EXPECT_EQ(control.isMasterBypass, control.number == 1);
        }

        SRTASResource resource{FourCharCode("PcTL"), nullptr};
        ASSERT_EQ(insert.Call(kRTASGetResource, &resource), kRTASSuccess);
        const auto* const table = static_cast<const int16_t*>(resource.data);
        EXPECT_EQ(table[2] + 5, product.pageTableWords);
        for (int32_t i = 0; i < count; ++i)
            EXPECT_EQ(table[3 + i / 8 * 16 + i % 8], i + 1);
    }
}

TEST(Products, ShareNothingAndCanBeLoadedAgain) {
    for (int round = 0; round < 3; ++round) {
        {
            const Bundle stereo(STEREO_PLUGIN), mono(MONO_PLUGIN);
            Insert one(stereo), other(mono);
            one.Set("Post Gain", "6");
            EXPECT_NEAR(PlayNoise(one, 0.1f, 0) - PlayNoise(other, 0.1f, 0), 6.0, 0.2);
        }
        EXPECT_FALSE(IsLoaded(STEREO_PLUGIN));
        EXPECT_FALSE(IsLoaded(MONO_PLUGIN));
    }
}

TEST(Products, LeaveTheSoundAloneWhenBypassed) {
    for (const char* path : {STEREO_PLUGIN, MONO_PLUGIN}) {
        const Bundle bundle(path);
        Insert insert(bundle);
        insert.Set("Pre-Gain", "12");
        insert.Set("Low Cut", "1000");
        Track track(insert, kBlock);
        for (bool bypassed : {false, true}) {
            insert.ChangeControl(1, bypassed ? INT32_MAX : INT32_MIN);
            for (int32_t channel = 0; channel < insert.GetInputChannelCount(); ++channel)
                FillWithNoise(track.GetInput(channel), 0.5f);
            track.Render(kBlock);
            EXPECT_EQ(track.GetInput(0) == track.GetOutput(0), bypassed);
        }
    }
}

TEST(Products, MoveAGainThroughOneBlock) {
    const Bundle bundle(STEREO_PLUGIN);
    Insert insert(bundle);
    EXPECT_EQ(insert.GetText(18, 0), "-30.0 dB");
    EXPECT_EQ(insert.GetText(35, 644245094), "+6.0 dB");

    Track track(insert, kBlock);
    track.GetInput(0).assign(kBlock, 0.25f);
    track.Render(kBlock);
    EXPECT_FLOAT_EQ(track.GetOutput(0).back(), 0.25f);
    insert.ChangeControl(35, 644245094);
    track.Render(kBlock);
    for (int32_t i = 1; i < kBlock; ++i)
        ASSERT_GT(track.GetOutput(0)[i], track.GetOutput(0)[i - 1]) << i;
    track.Render(kBlock);
    EXPECT_NEAR(track.GetOutput(0)[0], 0.25 * std::pow(10, 6.0 / 20), 1e-4);
    EXPECT_NEAR(track.GetOutput(0).back(), 0.25 * std::pow(10, 6.0 / 20), 1e-6);
}

TEST(Products, FollowAnExternalSideChain) {
    for (const char* path : {STEREO_PLUGIN, MONO_PLUGIN}) {
        const Bundle bundle(path);
        const auto play = [&](bool isConnected, float sideChainLevel) {
            Insert insert(bundle, {.maximumBlockSize = kBlock, .hasSideChain = isConnected});
            for (const auto& [control, value] :
                 {std::pair("Auto-Gain", "Off"), {"Up Threshold", "-40"}, {"Up Ratio", "10:1"}, {"SC Input", "External"}})
                insert.Set(control, value);
            return PlayNoise(insert, 0.001f, sideChainLevel);
        };
        const double quiet = play(true, 0.0001f);
        EXPECT_LT(play(true, 0.5f), quiet - 15);
        EXPECT_NEAR(play(false, 0.5f), quiet, 0.5);
    }
}

TEST(Products, ReachTheHostsBypassFromARestoredState) {
    const Bundle bundle(MONO_PLUGIN);
    Insert insert(bundle);
    insert.Set("Pre-Gain", "12");
    insert.Set("Bypass", "On");
    const std::vector<char> state = insert.SaveState();

    Insert other(bundle);
    other.LoadState(state);
    EXPECT_TRUE(other.IsState(state));
    // A gesture around each value, and the bypass as one of them.
    size_t values = 0;
    for (const ControlEvent& event : other.EchoValues())
        values += event.kind == ControlEvent::Kind::Value;
    EXPECT_EQ(values, 2u);
    EXPECT_NEAR(PlayNoise(other, 0.1f, 0), PlayNoise(insert, 0.1f, 0), 0.2);

    // Controls of the host stay as they are when a state can't be read.
    std::vector<char> damaged = state;
    damaged[damaged.size() / 2] = '<';
    EXPECT_THROW(other.LoadState(damaged), Error);
    EXPECT_THROW(other.LoadState(MakeState(other, "<SKIN name='Dark'/>")), Error);
    const Bundle stereo(STEREO_PLUGIN);
    EXPECT_THROW(other.LoadState(Insert(stereo).SaveState()), Error);
    EXPECT_TRUE(other.IsState(state));
}

TEST(Products, RestoreAStateExactlyWhileTheHostStillEchoesTheUsersDefault) {
    constexpr int kThreshold = 17;
    const UserFile preset("Documents/Tarvel Audio/Tarvel's Dadizedu 4/Stereo/Presets/Default.preset",
                          MakeDocument(kThreshold, "-10", ""));
    const Bundle bundle(STEREO_PLUGIN);
    for (const auto& [value, shown] : {std::pair("-10", "-10.0 dB"), {"-12.345", "-12.3 dB"}, {"-30", "-20.0 dB"}}) {
        for (bool isLate : {true, false}) {
            Instance instance(bundle, {});
            instance.SetSampleRate(44100);
            instance.Reinitialize();
            ASSERT_EQ(GetSavedValue(instance, kThreshold), -10);
            if (!isLate)
                instance.EchoValues();
            const std::vector<char> state = MakeState(instance, MakeDocument(kThreshold, value, "min='-20' max='0'"));
            instance.LoadState(state);
            instance.EchoValues();
            EXPECT_EQ(GetSavedValue(instance, kThreshold), std::stod(value));
            EXPECT_EQ(instance.GetText(kThreshold + 1, instance.GetValue(kThreshold + 1)), shown);
            EXPECT_NO_THROW(instance.LoadState(state)) << "once more, when it changes nothing";
        }
    }
}

TEST(Products, BypassAsTheirParameterSaysWhateverItsMIDIRange) {
    const Bundle bundle(MONO_PLUGIN);
    for (const char* range : {"min='1' max='0'", "min='0' max='0'"}) {
        for (bool isOn : {false, true}) {
            Insert insert(bundle);
            const auto expect = [&](bool bypassed) {
                EXPECT_EQ(GetSavedValue(insert, 0), bypassed) << range;
                EXPECT_EQ(insert.GetText(1, insert.GetValue(1)), bypassed ? "On" : "Off") << range;
                EXPECT_NEAR(PlayNoise(insert, 0.1f, 0), bypassed ? -24.8 : -12.8, 0.5) << range;
            };
            insert.LoadState(MakeState(insert, MakeDocument(0, isOn ? "1" : "0", range)));
            insert.EchoValues();
            insert.Set("Pre-Gain", "12");
            expect(isOn);
            insert.Set("Bypass", isOn ? "Off" : "On");
            expect(!isOn);
        }
    }
}

TEST(Products, ReadEveryTextThatTheyShow) {
    std::vector<int32_t> values;
    for (int i = 0; i <= 500; ++i)
        values.push_back(PositionToControlValue(i / 500.0));
    // Texts change their form close to the ends and to the middle.
    for (int32_t step = 1; step < 1 << 24; step *= 2)
        values.insert(values.end(), {INT32_MIN + step, -step, step, INT32_MAX - step});

    for (const char* path : {STEREO_PLUGIN, MONO_PLUGIN}) {
        const Bundle bundle(path);
        const Insert insert(bundle);
        for (const Instance::Control& control : insert.GetControls()) {
            for (size_t i = 0; i < values.size() && !control.isOutput; ++i) {
                const std::string text = insert.GetText(control.number, values[i]);
                ASSERT_EQ(insert.GetText(control.number, insert.ParseValue(control, text)), text) << control.name;
            }
        }
    }
}

TEST(Products, TakeATextForWhatItMeansOrNotAtAll) {
    const Bundle bundle(STEREO_PLUGIN);
    Insert insert(bundle);
    const struct {
        const char* control;
        const char* text;
        std::optional<double> value;
    } cases[] = {
        {"Low Cut", "-- Hz", 5}, {"High Cut", "--", 22000}, {"High Cut", "22 kHz", 22000}, {"Up Depth", "oo dB", 60},
        {"Up Ratio", "1:1", 1},  {"Oversample", "2X", 1},   {"Oversample", "1x", {}},      {"Limiter On", "0.9", {}},
        {"Attack", "1,5", {}},   {"Attack", "4:1", {}},
    };
    for (const auto& [name, text, value] : cases) {
        const Instance::Control& control = insert.FindControl(name);
        insert.ChangeControl(control.number, 1 << 30);
        if (!value) {
            EXPECT_THROW(insert.Set(name, text), Error) << text;
            continue;
        }
        insert.Set(name, text);
        EXPECT_NEAR(GetSavedValue(insert, control.number - 1), *value, 1e-11) << text;
    }
}

TEST(Products, ChangeTheirProgramAtItsTimeInAFile) {
    constexpr int32_t kChange = 800, kSettled = kChange + kRate / 20;
    const UserFile settings("Library/Preferences/Tarvel Audio/DynamicsMono/global.pref",
                            "<GlobalSettings version='4' programChangeChannel='0'/>");
    const UserFile preset("Documents/Tarvel Audio/Tarvel's Dadizedu 4/Mono/Presets/Quiet.preset", MakeDocument(1, "-20", ""));
    const TemporaryFolder folder;
    WriteLevel(folder / "in.wav", 1, 0.25f);
    for (const char* block : {"1", "512", "100000"}) {
        PlayFile({MONO_PLUGIN, "--block", block, "--midi", "0=B0 00 01", "--midi", "0.1=C0 00", "--midi", "0.15=B0 14 00",
                  folder / "in.wav", folder / "out.wav"});
        const std::vector<float> samples = ReadFirstChannel(folder / "out.wav");
        EXPECT_NEAR(samples[kChange - 1], 0.25, 1e-5) << block;
        EXPECT_NEAR(samples[kSettled], 0.025, 1e-5) << block;
    }
}

TEST(Products, PlayAFileWithItsSettingsFromTheFirstSample) {
    const TemporaryFolder folder;
    const std::string state = folder / "state", out = folder / "out.wav";
    for (const auto& [bundle, channels] : {std::pair(STEREO_PLUGIN, 2), {MONO_PLUGIN, 1}}) {
        const std::string in = folder / "in.wav";
        WriteLevel(in, channels, 0.25f);
        PlayFile({bundle, in, out, "--set", "Post Gain=-20", "--save-state", state});
        const std::vector<std::string> cases[] = {
            {"--set", "Post Gain=-20"},
            {"--load-state", state},
            {"--load-state", state, "--set", "Post Gain=-14", "--set", "Pre-Gain=-6"},
            {"--automate", "Post Gain=-20:-20"},
            {"--load-state", state, "--set", "Post Gain=0", "--automate", "Post Gain=-20:-20"},
        };
        for (std::vector<std::string> arguments : cases) {
            arguments.insert(arguments.begin(), {bundle, in, out});
            PlayFile(arguments);
            const std::vector<float> samples = ReadFirstChannel(out);
            const auto [lowest, highest] = std::ranges::minmax(samples);
            EXPECT_NEAR(lowest, 0.025, 1e-5) << arguments[4];
            EXPECT_NEAR(highest, 0.025, 1e-5) << arguments[4];
        }
        PlayFile({bundle, in, out, "--load-state", state, "--save-state", folder / "again"});
        std::ifstream first(state), second(folder / "again");
        EXPECT_TRUE(std::equal(std::istreambuf_iterator<char>(first), {}, std::istreambuf_iterator<char>(second), {}));
    }
}

TEST(Products, TellHowMuchCompressorAndLimiterTakeOff) {
    const TemporaryFolder folder;
    const std::vector<std::string> compressor = {"--set", "Up Threshold=-20", "--set", "Up Ratio=30:1", "--set", "Auto-Gain=Off"},
                                   limiter = {"--set", "Limiter On=On", "--set", "Makeup Gain=30"};
    for (const auto& [bundle, channels] : {std::pair(STEREO_PLUGIN, 2), {MONO_PLUGIN, 1}}) {
        WriteLevel(folder / "in.wav", channels, 0.5f);
        std::vector<std::string> both = compressor;
        both.insert(both.end(), limiter.begin(), limiter.end());
        for (const auto& [options, reduction] :
             {std::pair(compressor, " -13.5 dB"), {limiter, " -24.0 dB"}, {both, " -24."}, {{}, " 0.0 dB"}}) {
            std::vector<std::string> arguments = options;
            arguments.insert(arguments.begin(), {bundle, folder / "in.wav", folder / "out.wav"});
            const std::string report = PlayFile(arguments);
            EXPECT_NE(report.find("largest gain reduction" + std::string(reduction)), report.npos) << report;
        }
    }
}

TEST(Products, ShowTheirEditorInAPicture) {
    setenv("DISPLAY", "", 1);
    const TemporaryFolder folder;
    const std::string picture = folder / "editor.png";
    const auto read = [&] {
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        EXPECT_TRUE(png_image_begin_read_from_file(&image, picture.c_str()));
        image.format = PNG_FORMAT_RGB;
        std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(image));
        EXPECT_TRUE(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
        return pixels;
    };
    ShowEditor(ParseOptions({STEREO_PLUGIN, "--editor-picture", picture}), false);
    const std::vector<uint8_t> usual = read();
    EXPECT_GT(usual.size(), 3u * 400 * 300);
    ShowEditor(ParseOptions({STEREO_PLUGIN, "--set", "Up Threshold=-40", "--editor-picture", picture}), false);
    const std::vector<uint8_t> set = read();
    EXPECT_EQ(set.size(), usual.size());
    EXPECT_NE(set, usual);
    WriteLevel(folder / "in.wav", 2, 0.25f);
    PlayFile({STEREO_PLUGIN, "--set", "Up Threshold=-40", "--editor-picture", picture, folder / "in.wav", folder / "out.wav"});
    EXPECT_NE(read(), set) << "the meters show the sound";
}
