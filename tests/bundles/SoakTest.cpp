#include <atomic>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <random>
#include <thread>
#include <unistd.h>

#include "host/Bundle.h"
#include "host/Error.h"
#include "host/Instance.h"
#include "tests/bundles/Track.h"

using namespace Host;

namespace {

constexpr int32_t kLargestBlock = 1024;
constexpr int kRounds = 40;
constexpr int kBlocksInRound = 60;
constexpr int kStepsInRound = 120;

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr int kInstances = 200;
constexpr bool kMeasuresMemory = false; // the sanitizers hold freed memory back
#else
constexpr int kInstances = 2000;
constexpr bool kMeasuresMemory = true;
#endif

/// What a session does to a plug-in while sound runs: automation, MIDI, saving and restoring, good states and damaged ones.
class Session {
public:
    Session(const Bundle& bundle, unsigned seed)
        : m_random(seed),
          m_instance(bundle, {.maximumBlockSize = kLargestBlock, .hasSideChain = seed % 2 == 0}),
          m_track(m_instance, kLargestBlock) {
        m_instance.SetSampleRate(44100);
        m_instance.Reinitialize();
        m_states.push_back(m_instance.SaveState());
    }

    void Run() {
        constexpr int32_t rates[] = {44100, 48000, 96000, 192000, 8000};
        if (Pick(2) == 0)
            m_instance.SetSampleRate(rates[Pick(5)]);
        m_instance.Reinitialize();

        std::atomic<bool> isPlaying{true};
        std::thread sound([&, seed = m_random()] {
            PlaySound(seed);
            isPlaying = false;
        });
        for (int i = 0; i < kStepsInRound || isPlaying; ++i)
            DoSomething();
        sound.join();
    }

private:
    int32_t Pick(int32_t count) { return static_cast<int32_t>(m_random() % count); }

    void DoSomething() {
        m_instance.EchoValues();
        std::vector<char> state = m_states[Pick(static_cast<int32_t>(m_states.size()))];
        switch (Pick(20)) {
        case 0: m_states.push_back(m_instance.SaveState()); break;
        case 1: m_instance.LoadState(state); break;
        case 2:
            for (int i = 0; i < 4; ++i)
                state[kRTASChunkHeaderSize + Pick(static_cast<int32_t>(state.size()) - kRTASChunkHeaderSize)] =
                    static_cast<char>(m_random());
            [[fallthrough]];
        case 3:
            state.resize(Pick(static_cast<int32_t>(state.size())) + 1);
            try {
                m_instance.LoadState(state);
            } catch (const Error&) {}
            break;
        case 4: m_instance.GetText(Pick(60), static_cast<int32_t>(m_random())); break;
        default: m_instance.ChangeControl(Pick(60) - 5, static_cast<int32_t>(m_random() * 2));
        }
    }

    void PlaySound(unsigned seed) {
        std::minstd_rand random(seed);
        for (int block = 0; block < kBlocksInRound; ++block) {
            const auto frames = static_cast<int32_t>(1 + random() % kLargestBlock);
            const float level = block % 8 == 0 ? 0.0f : std::pow(10.0f, -static_cast<float>(random() % 5));
            for (int32_t channel = 0; channel <= m_instance.GetInputChannelCount(); ++channel)
                for (int32_t i = 0; i < frames; ++i)
                    m_track.GetInput(channel)[i] = level * (static_cast<float>(random() % 2001) / 1000.0f - 1.0f);
            for (uint32_t i = 0; i < random() % 5; ++i)
                m_track.midi.push_back({static_cast<uint32_t>(random() % frames),
                                        static_cast<int32_t>(random() % 5),
                                        {static_cast<uint8_t>(0xb0 + random() % 0x40), static_cast<uint8_t>(random() % 128),
                                         static_cast<uint8_t>(random() % 128)},
                                        0});
            m_track.Render(frames);
            for (int32_t channel = 0; channel < m_instance.GetOutputChannelCount(); ++channel)
                for (int32_t i = 0; i < frames; ++i)
                    ASSERT_TRUE(std::isfinite(m_track.GetOutput(channel)[i])) << "block " << block;
        }
    }

    std::minstd_rand m_random;
    Instance m_instance;
    Track m_track;
    std::vector<std::vector<char>> m_states;
};

/// In bytes, of the whole program.
int64_t GetMemory() {
    std::ifstream file("/proc/self/statm");
    int64_t size = 0, resident = 0;
    file >> size >> resident;
    return resident * sysconf(_SC_PAGESIZE);
}

}

TEST(Soak, SurvivesASessionWithBothProducts) {
    const Bundle stereo(STEREO_PLUGIN), mono(MONO_PLUGIN);
    Session sessions[] = {{stereo, 1}, {mono, 2}};
    for (int round = 0; round < kRounds && !HasFailure(); ++round)
        for (Session& session : sessions)
            session.Run();
}

TEST(Soak, InstancesLeaveNothingBehind) {
    const Bundle bundle(STEREO_PLUGIN);
    const auto insert = [&](int count) {
        for (int i = 0; i < count; ++i) {
            Instance instance(bundle, {});
            instance.SetSampleRate(44100);
            instance.Reinitialize();
            Track track(instance, 16);
            track.Render(16);
        }
    };
    insert(kInstances / 10);
    const int64_t before = GetMemory();
    insert(kInstances);
    if (kMeasuresMemory) {
        EXPECT_LT(GetMemory() - before, kInstances * 1000) << "bytes grown";
    }
}
