#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "tests/audio/AllocationCounter.h"
#include "tests/plugin/InstanceHost.h"
#include "tests/plugin/TestProcessor.h"
#include "tests/plugin/UserHome.h"

using namespace Nexel;
using namespace Nexel::Audio::Plugin;
using namespace Nexel::Tests;

namespace {

/// Sound on a thread of its own, as a host runs it, until the test is over.
class CAudioThread {
public:
    explicit CAudioThread(CInstanceHost& host) : m_thread([this, &host] { Run(host); }) {}
    ~CAudioThread() { Stop(); }

    void Stop() {
        m_stop = true;
        if (m_thread.joinable())
            m_thread.join();
    }
    void WaitForBlocks(int count) const {
        for (const int end = m_blocks + count; m_blocks < end;)
            std::this_thread::yield();
    }

    // After Stop.
    long allocations = 0;
    long releases = 0;
    bool soundIsFinite = true;

private:
    void Run(CInstanceHost& host) {
        const long allocationsBefore = GetAllocationCount();
        const long releasesBefore = GetReleaseCount();
        while (!m_stop) {
            host.Process(64);
            for (int i = 0; i < 64; ++i)
                soundIsFinite = soundIsFinite && std::isfinite(host.left[i]) && std::isfinite(host.right[i]);
            ++m_blocks;
        }
        allocations = GetAllocationCount() - allocationsBefore;
        releases = GetReleaseCount() - releasesBefore;
    }

    std::atomic<bool> m_stop{false};
    std::atomic<int> m_blocks{0};
    std::thread m_thread;
};

/// Everything that other threads do to an instance while it plays.
void Disturb(CInstanceHost& host, CAudioThread& audio, const std::string& presetPath) {
    const IPluginGUIConnections& connections = host.instance.GetConnections();
    std::atomic<bool> stop{false};
    std::thread reader([&] {
        while (!stop) {
            for (int i = 0; i < connections.GetOutputCurves()->GetCount(); ++i)
                delete connections.GetOutputCurves()->Get(i).GetValue();
            host.Save();
        }
    });

    const std::string initial = host.Save();
    for (int round = 0; round < 30; ++round) {
        for (int i = 1; i < host.params.GetCount(); ++i) {
            const auto& info = host.params.Get(i).GetInfo();
            host.params.Get(i).SetValue(info.GetMin() + (info.GetMax() - info.GetMin()) * (round % 5) / 4.0);
        }
        if (connections.GetInputStrings()->GetCount() > 0) {
            connections.GetInputStrings()->Get(0).SetValue(std::to_string(round).c_str());
            connections.GetInputCurves()->Get(0).SetValue(Math::CAffineFunction(round, 1.0));
        }
        host.instance.GetHistoryManager().AddState();
        audio.WaitForBlocks(2);
        ASSERT_TRUE(connections.GetPresetsManager()->SavePreset(presetPath.c_str()));
        host.instance.GetHistoryManager().Undo();
        ASSERT_TRUE(connections.GetPresetsManager()->LoadPreset(presetPath.c_str()));
        audio.WaitForBlocks(2);
    }
    ASSERT_TRUE(host.Load(initial));
    stop = true;
    reader.join();
    EXPECT_EQ(host.Save(), initial);
}

}

TEST(PluginInstanceThreads, SoundGoesOnWhileTheStateIsSavedAndRestored) {
    CUserHome home;
    for (const bool dynamics : {true, false}) {
        CInstanceHost host(dynamics ? static_cast<IFilter*>(new PluginsFilters::CMSLRDynamics) : new CTestProcessor);
        host.AudioInit(44100.0, 64);
        host.Process(64);
        CAudioThread audio(host);
        Disturb(host, audio, home / "a.preset");
        audio.Stop();
        EXPECT_EQ(audio.allocations, 0) << dynamics;
        EXPECT_EQ(audio.releases, 0) << dynamics;
        EXPECT_TRUE(audio.soundIsFinite);
        EXPECT_EQ(host.instance.GetProcessor().GetTailSize() > 0, dynamics) << "a processor that skips its blocks has no tail";
    }
}
