#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <numbers>

#include "tests/data/Product.h"

namespace Nexel::Tests {
namespace {

double ToDecibels(double level) {
    return 20 * std::log10(level);
}

double GetPeak(const std::vector<float>& samples) {
    return ToDecibels(std::abs(std::ranges::max(samples, {}, [](float sample) { return std::abs(sample); })));
}

double GetLoudness(const std::vector<float>& samples, std::size_t from = 0) {
    double sum = 0;
    for (std::size_t i = from; i < samples.size(); ++i)
        sum += double(samples[i]) * samples[i];
    return ToDecibels(std::sqrt(sum / (samples.size() - from)));
}

/// A second of it.
std::vector<float> MakeTone(double frequency, double decibels) {
    std::vector<float> samples(kSampleRate);
    for (int i = 0; i < kSampleRate; ++i)
        samples[i] = static_cast<float>(std::pow(10, decibels / 20) * std::sin(2 * std::numbers::pi * frequency * i / kSampleRate));
    return samples;
}

/// At the level that the presets are made for.
CSound ReadDrums(int channels) {
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> file(sf_open(SOURCE_FOLDER "/examples/drums.flac", SFM_READ, &info), sf_close);
    if (!file)
        throw std::runtime_error(sf_strerror(nullptr));
    CSound sound(channels);
    for (std::vector<float> frame(info.channels); sf_readf_float(file.get(), frame.data(), 1) == 1;)
        for (int i = 0; i < channels; ++i)
            sound[i].push_back(frame[i % info.channels]);
    const auto gain = static_cast<float>(std::pow(10, (-6 - GetPeak(sound[0])) / 20));
    for (std::vector<float>& channel : sound)
        for (float& sample : channel)
            sample *= gain;
    return sound;
}

class FactoryPresets : public testing::TestWithParam<int> {
protected:
    Audio::Plugin::IPresetsManager& GetPresets() { return product.instance.GetPresetsManager(); }

    /// With nothing left of the sound before: the limiter forgets its gain only when it is switched off.
    void Load(const std::string& name) {
        product["Limiter On"].SetValue(0);
        product.Restart();
        ASSERT_TRUE(GetPresets().LoadPreset((product.folder + "Presets/" + name + ".preset").c_str()));
        product.Restart();
    }

    /// What becomes of a steady sound, in dB.
    double GetGain(const CSound& sound, const std::vector<float>& sideChain = {}) {
        return GetLoudness(product.Process(sound, sideChain)[0], kSampleRate / 2) - GetLoudness(sound[0], kSampleRate / 2);
    }

    CProduct product{GetParam()};
};

TEST_P(FactoryPresets, LoadAndKeepDrumsNearTheirLoudness) {
    const CSound drums = ReadDrums(product.channels);
    auto& presets = GetPresets().GetFactoryPresets();
    ASSERT_GT(presets.GetCount(), 0);
    for (int i = 0; i < presets.GetCount(); ++i) {
        const std::string name = presets.Get(i).GetName();
        SCOPED_TRACE(name);
        product["SC Listen"].SetValue(1);
        ASSERT_TRUE(presets.Get(i).Apply());
        EXPECT_EQ(Take(GetPresets().GetCurrentPresetName()), name);
        EXPECT_EQ(product["SC Listen"].GetValue(), 0);

        product.Restart();
        const CSound played = product.Process(drums);
        for (int channel = 0; channel < product.channels; ++channel) {
            EXPECT_TRUE(std::ranges::all_of(played[channel], [](float sample) { return std::isfinite(sample); }));
            EXPECT_LT(GetPeak(played[channel]), 0.001);
            EXPECT_NEAR(GetLoudness(played[channel]), GetLoudness(drums[channel]), name == "Louder" ? 8.0 : 2.5);
        }
    }
}

TEST_P(FactoryPresets, FollowEachOtherWithoutABang) {
    const struct {
        double frequency;
        int blockSize;
        bool isSilentBefore;
    } cases[] = {{60, 512, false}, {1000, 64, false}, {1000, 512, true}, {8000, 512, false}};
    auto& presets = GetPresets().GetFactoryPresets();
    const auto load = [&](int preset) -> std::string {
        if (preset >= 0)
            return presets.Get(preset).Apply() ? presets.Get(preset).GetName() : "an error";
        for (int i = 0; i < product.inputs.GetCount(); ++i)
            product.inputs.Get(i).SetValue(product.inputs.Get(i).GetInfo().GetDefaultValue());
        return "a new instance";
    };
    for (const auto& [frequency, blockSize, isSilentBefore] : cases) {
        CSound tone(product.channels, MakeTone(frequency, -6)), silence(product.channels);
        for (int i = 0; i < product.channels; ++i) {
            tone[i].resize(kSampleRate / 10);
            silence[i].resize(blockSize);
        }
        for (int first = -1; first < presets.GetCount(); ++first)
            for (int second = -1; second < presets.GetCount(); ++second) {
                const std::string before = load(first);
                product.Restart();
                product.Process(isSilentBefore ? silence : tone, {}, blockSize);
                const std::string after = load(second);
                if (isSilentBefore)
                    product.Process(silence, {}, blockSize);
                EXPECT_LT(GetPeak(product.Process(tone, {}, blockSize)[0]), 3) << before << " to " << after << " at " << frequency;
            }
    }
}

TEST_P(FactoryPresets, TreatQuietAndLoudTonesAsTheirNamesSay) {
    const struct {
        const char* name;
        double frequency;
        double quiet, quietGain;
        double loud, loudGain;
    } cases[] = {
        {"Neutral", 1000, -70, 0, -1, 0},
        {"Drums/Parallel Crush", 1000, -50, 14, -6, -3},
        {"Drums/Tight Gate", 1000, -36, -40, -18, 0},
        {"Drums/Bigger Accents", 1000, -30, -4, -6, 2},
        {"Voice/Gentle Leveler", 1000, -40, 5, -8, -4},
        {"Voice/Up Front", 1000, -66, 1, -6, -5.5},
        {"Voice/De-Esser", 500, -40, 0, -6, 0},
        {"Voice/De-Esser", 8000, -40, 0, -12, -9},
        {"Instruments/Even Bass", 55, -30, 5, -6, -4.5},
        {"Instruments/Long Sustain", 440, -36, 18, -6, -8},
        {"Mix/Bus Glue", 1000, -30, 2, -6, -4},
        {"Mix/Lift Quiet Passages", 1000, -46, 8, -12, 0},
        {"Mix/Ceiling at -1 dB", 1000, -2, 0, 6, -7},
        {"Mix/Louder", 1000, -20, 7.5, -1, 0.5},
        {"Tools/Quieter Pauses", 1000, -60, -15, -30, 0},
    };
    for (const auto& each : cases)
        for (const auto& [level, gain] : {std::pair(each.quiet, each.quietGain), std::pair(each.loud, each.loudGain)}) {
            Load(each.name);
            EXPECT_NEAR(GetGain(CSound(product.channels, MakeTone(each.frequency, level))), gain, 1.0) << each.name << " at " << level;
        }
}

TEST_P(FactoryPresets, PunchMakesTheHitsStandOut) {
    const CSound drums = ReadDrums(product.channels);
    Load("Drums/Punch");
    const std::vector<float> played = product.Process(drums)[0];
    EXPECT_GT(GetPeak(played) - GetLoudness(played), GetPeak(drums[0]) - GetLoudness(drums[0]) + 2);
}

TEST_P(FactoryPresets, DuckingFollowsOnlyTheSideChain) {
    const CSound music(product.channels, MakeTone(440, -6));
    Load("Tools/Duck Under Side Chain");
    EXPECT_NEAR(GetGain(music), 0, 0.01);
    EXPECT_NEAR(GetGain(music, MakeTone(200, -12)), -12, 0.5);
}

TEST_P(FactoryPresets, MidAndSideAreForStereoOnly) {
    const CSound mid(2, MakeTone(1000, -6));
    CSound side = mid;
    for (float& sample : side[1])
        sample = -sample;
    for (const auto& [name, pressed, spared] :
         {std::tuple("Mix/Steady Center", mid, side), std::tuple("Mix/Tame the Sides", side, mid)}) {
        if (product.channels == 1) {
            EXPECT_FALSE(std::filesystem::exists(product.folder + "Presets/" + name + ".preset"));
            continue;
        }
        Load(name);
        EXPECT_LT(GetGain(pressed), -5) << name;
        EXPECT_NEAR(GetGain(spared), 0, 0.01) << name;
    }
}

INSTANTIATE_TEST_SUITE_P(, FactoryPresets, testing::Values(1, 2), NameProduct);

}
}
