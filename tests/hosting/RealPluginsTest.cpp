#include "tests/hosting/RealPlugins.h"

#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "audio/BufferMIDITarget.h"
#include "audio/IFilterProductInfo.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/Teardown.h"
#include "plugin/IPluginEditor.h"
#include "tests/core/CommaLocale.h"
#include "tests/core/Streams.h"
#include "tests/hosting/Streams.h"
#include "tests/hosting/TestModule.h"

namespace Nexel::Audio {
namespace {

using PluginHost::CAudioPluginPropertyValue;
using Serialization::FromXml;
using Serialization::ToXml;

/// The formats that zam-plugins comes in.
constexpr SRealFormat kFormats[] = {kRealVST, kRealVST3};

std::vector<SRealModule> GetModules() {
    std::vector<SRealModule> modules;
    for (const SRealFormat& format : kFormats)
        for (const char* name :
             {"ZaMaximX2", "ZaMultiComp", "ZaMultiCompX2", "ZamAutoSat", "ZamComp", "ZamCompX2", "ZamDelay", "ZamDynamicEQ", "ZamEQ2",
              "ZamGEQ31", "ZamGate", "ZamGateX2", "ZamGrains", "ZamHeadX2", "ZamPhono", "ZamTube", "ZamVerb"})
            modules.push_back({format, name});
    for (const char* name : {"3BandEQ", "3BandSplitter", "AmplitudeImposer", "CycleShifter", "MVerb", "MaBitcrush", "MaFreeverb",
                             "MaGigaverb", "MaPitchshift", "PingPongPan", "SoulForce", "glBars"})
        modules.push_back({kRealVST, name});
    modules.push_back({kRealVST, "ProM", SRealModule::Effect, ".vst"});
    for (const char* name : {"Kars", "Nekobi"})
        modules.push_back({kRealVST, name, SRealModule::Synth});
    return modules;
}

constexpr int kSampleRate = 48000, kBlockSize = 256;

/// A value as the loader makes it, with a plug-in once it is loaded or restored.
class CSlot {
public:
    explicit CSlot(const SRealModule& module) : m_module(module), m_value(module.format.get().createValue()) {
        m_value->AudioInit({kSampleRate, kBlockSize, 2, 2, 1, 1});
    }

    bool Load() {
        const auto choices = m_module.format.get().listPlugins(m_module.GetPath().c_str());
        return choices.size() == 1 && choices[0].load(*m_value);
    }
    std::string Save() const { return ToXml(*m_value); }
    bool Restore(const std::string& document) { return FromXml(document.c_str(), *m_value) && m_value->GetPluginItem(); }

    Plugin::IAudioPlugin& GetPlugin() const { return *m_value->GetPluginItem()->Get(); }
    std::vector<double> GetValues() const {
        std::vector<double> values;
        const auto& params = GetPlugin().GetAudioProcessor().GetParameters();
        for (int i = 0; i < params.GetCount(); ++i)
            values.push_back(params.Get(i).GetValue());
        return values;
    }

    /// Plays a tone of this level, and the MIDI message with its first block. Answers the peak of the last fifth of what comes out,
    /// which is no number when any of it is none, or was not written.
    float Play(double seconds, float level, std::initializer_list<std::uint8_t> message = {}) {
        MIDI::CBufferMIDITarget midi(1);
        if (message.size() > 0) {
            MIDI::CMIDIEvent event;
            std::copy(message.begin(), message.end(), event.GetData());
            midi.SendEvent(event);
        }
        const int blocks = static_cast<int>(seconds * kSampleRate / kBlockSize);
        float peak = 0.0f;
        for (int block = 0; block < blocks; ++block) {
            std::vector<float> tone(kBlockSize);
            for (int i = 0; i < kBlockSize; ++i)
                tone[i] = level * static_cast<float>(std::sin(2 * M_PI * 440 * (block * kBlockSize + i) / kSampleRate));
            // Some have a side chain, or work on two signals.
            CTestStreams in({tone, tone, tone, tone}), out(2, kBlockSize, NAN);
            GetPlugin().GetAudioProcessor().Process({&in, &out, kBlockSize, nullptr, &midi.GetEvents()});
            midi.Clear();
            for (const std::vector<float>& channel : out.GetSamples())
                for (const float sample : channel) {
                    if (!std::isfinite(sample))
                        return NAN;
                    if (block >= blocks * 4 / 5)
                        peak = std::max(peak, std::abs(sample));
                }
        }
        return peak;
    }

private:
    SRealModule m_module;
    std::unique_ptr<CAudioPluginPropertyValue> m_value;
};

class RealPlugins : public testing::TestWithParam<SRealModule> {};

TEST_P(RealPlugins, LoadSoundComeBackAndGo) {
    const SRealModule& module = GetParam();
    std::string document;
    std::vector<double> edited;
    {
        CSlot slot(module);
        ASSERT_TRUE(slot.Load()) << "tests/packages.txt names its package";
        EXPECT_TRUE(IsInMemory(module.GetPath()));
        EXPECT_STRNE(slot.GetPlugin().GetProductInfo().GetManufacturer(), "");
        if (module.kind == SRealModule::Synth) {
            EXPECT_EQ(slot.Play(0.1, 0.0f), 0.0f);
            EXPECT_GT(slot.Play(0.1, 0.0f, {0x90, 57, 100}), 0.001f);
            EXPECT_LT(slot.Play(2.0, 0.0f, {0x80, 57, 0}), 0.001f);
        } else {
            EXPECT_GT(slot.Play(0.5, 0.25f), 0.001f);
        }

        const std::vector<double> before = slot.GetValues();
        auto& params = slot.GetPlugin().GetAudioProcessor().GetParameters();
        for (int i = 0; i < params.GetCount(); ++i) {
            const DataModel::Objects::IConstParamInfo& info = params.Get(i).GetInfo();
            EXPECT_STRNE(info.GetName(), "");
            params.Get(i).SetValue(before[i] == info.GetMax() ? info.GetMin() : info.GetMax());
        }
        edited = slot.GetValues();
        EXPECT_TRUE(before.empty() || edited != before);

        // Some crash already when they are asked for the size of their editor while nobody could see it.
        AppKit::Application::Get().SetHostCheck([] { return false; });
        Plugin::IPluginEditor* editor = slot.GetPlugin().GetEditor();
        EXPECT_FALSE(editor && editor->Open(editor));
        AppKit::Application::Get().SetHostCheck(nullptr);
        document = slot.Save();
    }
    EXPECT_FALSE(IsInMemory(module.GetPath()));

    CSlot restored(module);
    ASSERT_TRUE(restored.Restore(document));
    const std::vector<double> values = restored.GetValues();
    ASSERT_EQ(values.size(), edited.size());
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::string name = restored.GetPlugin().GetAudioProcessor().GetParameters().Get(i).GetInfo().GetName();
        // Faults of the modules: as VST3 they don't save their program's number, and one takes a switch that is on for off.
        if (name == "Current Program" || (name == "Peak" && module.GetTestName() == "VST3_ZamDynamicEQ"))
            continue;
        EXPECT_NEAR(values[i], edited[i], 1e-4) << name;
    }
    EXPECT_GE(restored.Play(0.1, 0.25f), 0.0f);
}

INSTANTIATE_TEST_SUITE_P(, RealPlugins, testing::ValuesIn(GetModules()), [](const auto& info) { return info.param.GetTestName(); });

TEST(RealPluginsSound, FollowsAParameterAndItsDocument) {
    for (const SRealFormat& format : kFormats) {
        SCOPED_TRACE(format.name);
        const SRealModule compressor{format, "ZamComp"};
        CSlot slot(compressor), restored(compressor);
        ASSERT_TRUE(slot.Load());
        // Far below its threshold.
        EXPECT_NEAR(slot.Play(0.1, 0.001f), 0.001, 1e-5);
        DataModel::ICaptureParam* makeup = FindParam(slot.GetPlugin(), "Makeup");
        ASSERT_TRUE(makeup);
        makeup->SetValue(makeup->GetInfo().GetMax());
        const double with30dB = 0.001 * std::pow(10.0, 1.5);
        EXPECT_NEAR(slot.Play(0.1, 0.001f), with30dB, 1e-4);
        ASSERT_TRUE(restored.Restore(slot.Save()));
        EXPECT_NEAR(restored.Play(0.1, 0.001f), with30dB, 1e-4);
    }
}

/// Its controls begin with what its other half saves, which is text.
TEST(RealPluginsControls, ShowTheSoundWhereNumbersHaveCommas) {
    const CCommaLocale locale;
    CSlot slot({kRealVST3, "ZamDelay"});
    ASSERT_TRUE(slot.Load());
    const DataModel::ICaptureParam* mix = FindParam(slot.GetPlugin(), "Dry/Wet");
    ASSERT_TRUE(mix);
    EXPECT_EQ(mix->GetValue(), 0.5);
}

/// Each instance loads its presets on a thread of its own. What the plug-ins of a module share begins with the first of them.
TEST(RealPluginsThreads, BringPluginsOfOneModuleAtTheSameMoment) {
    for (const SRealFormat& format : {kRealVST, kRealVST3}) {
        const SRealModule module{format, "ZamTube"};
        SCOPED_TRACE(module.GetPath());
        std::string document;
        {
            CSlot slot(module);
            ASSERT_TRUE(slot.Load());
            document = slot.Save();
        }
        for (int round = 0; round < 200; ++round) {
            std::vector<std::jthread> threads;
            for (int i = 0; i < 4; ++i)
                threads.emplace_back([&] { EXPECT_TRUE(CSlot(module).Restore(document)); });
            threads.clear();
            AppKit::Teardown::RunPending();
        }
        EXPECT_FALSE(IsInMemory(module.GetPath()));
    }
}

}
}
