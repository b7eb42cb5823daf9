#include <cstring>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <thread>

#include "host/Bundle.h"
#include "host/Error.h"
#include "host/Instance.h"
#include "tests/host/TemporaryFolder.h"

using namespace Host;

namespace {

int32_t CountProcesses(const Instance& instance) {
    SRTASResource resource{FourCharCode("cnt "), nullptr};
    return instance.Call(kRTASGetResource, &resource) == kRTASSuccess ? *static_cast<const int32_t*>(resource.data) : -1;
}

bool IsLoaded(const std::filesystem::path& bundle) {
    void* module = dlopen((bundle / "Contents/MacOS" / bundle.stem()).c_str(), RTLD_NOW | RTLD_NOLOAD);
    if (module)
        dlclose(module);
    return module;
}

}

TEST(Bundle, CopiesShareNothingAndCanBeUnloadedAndLoadedAgain) {
    TemporaryFolder folder;
    const std::filesystem::path first = TEST_PLUGIN, second = folder.Get() / "TestGain.dpm";
    std::filesystem::copy(first, second, std::filesystem::copy_options::recursive);

    for (int round = 0; round < 3; ++round) {
        {
            Bundle one(first), other(second);
            EXPECT_EQ(one.GetTypes().size(), 2u);
            Instance a(one, {}), b(one, {}), c(other, {});
            EXPECT_EQ(CountProcesses(a), 2);
            EXPECT_EQ(CountProcesses(c), 1);
        }
        EXPECT_FALSE(IsLoaded(first));
        EXPECT_FALSE(IsLoaded(second));
    }
}

TEST(Instance, EchoesEveryValueThatThePluginSetsOnce) {
    Bundle bundle(TEST_PLUGIN);
    Instance instance(bundle, {});
    instance.SetSampleRate(44100);
    instance.Reinitialize();
    const int32_t gain = instance.FindControl("gain").number;
    const int32_t before = instance.GetValue(gain);

    std::vector<float> samples(64);
    float* channels[] = {samples.data()};
    const SRTASMIDIPacket message{5, 3, {0xb3, 20, 127}, 0};
    const SRTASMIDITiming timing{1000, 1000};
    SRTASBlock block{};
    block.inputs = block.outputs = channels;
    block.frames = 64;
    block.midiTiming = &timing;
    block.midiInput = &message;
    block.midiInputCount = 1;
    std::thread([&] { instance.Render(block); }).join();

    EXPECT_EQ(instance.GetValue(gain), before);
    const std::vector<ControlEvent> events = instance.EchoValues();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(events[0].control, gain);
    EXPECT_EQ(events[0].value, INT32_MAX);
    EXPECT_EQ(instance.GetValue(gain), INT32_MAX);
    EXPECT_TRUE(instance.EchoValues().empty());
}

TEST(Instance, RefusesDamagedStatesAndKeepsItsOwn) {
    Bundle bundle(TEST_PLUGIN);
    Instance instance(bundle, {});
    instance.ChangeControl(2, 12345);
    const std::vector<char> state = instance.SaveState();
    instance.ChangeControl(2, 777);
    const std::vector<char> current = instance.SaveState();
    EXPECT_FALSE(instance.IsState(state));

    int32_t size = 0;
    std::memcpy(&size, state.data(), sizeof size);
    for (int32_t length = 0; length < size; ++length) {
        std::vector<char> cut(state.begin(), state.begin() + length);
        EXPECT_THROW(instance.LoadState(cut), Error) << length;
    }
    for (int32_t wrongSize : {INT32_MIN, -1, 0, 55, 56, 1 << 30, INT32_MAX}) {
        std::vector<char> wrong = state;
        std::copy_n(reinterpret_cast<const char*>(&wrongSize), sizeof wrongSize, wrong.begin());
        EXPECT_THROW(instance.LoadState(wrong), Error) << wrongSize;
    }
    std::vector<char> otherCode = state, otherText = state;
    otherCode[20] ^= 1;
    otherText[kRTASChunkHeaderSize] = 'x';
    EXPECT_THROW(instance.LoadState(otherCode), Error);
    EXPECT_THROW(instance.LoadState(otherText), Error);
    EXPECT_TRUE(instance.IsState(current));

    instance.LoadState(state);
    EXPECT_TRUE(instance.IsState(state));
}

TEST(Instance, GivesAChunkOnlyIntoABufferOfItsAnnouncedSize) {
    Bundle bundle(TEST_PLUGIN);
    Instance instance(bundle, {});
    std::vector<int64_t> buffer(64);
    SRTASChunkAccess access{};
    access.code = FourCharCode("gain");
    access.chunk = reinterpret_cast<SFicPlugInChunk*>(buffer.data());
    access.size = 512;
    EXPECT_NE(instance.Call(kRTASGetChunk, &access), kRTASSuccess);

    EXPECT_EQ(instance.Call(kRTASGetChunkSize, &access), kRTASSuccess);
    --access.size;
    EXPECT_NE(instance.Call(kRTASGetChunk, &access), kRTASSuccess);
}

TEST(EventQueue, KeepsEveryThreadsEventsInTheirOrder) {
    constexpr int32_t kThreads = 4, kEvents = 20000;
    EventQueue queue(256);
    std::vector<std::thread> threads;
    for (int32_t thread = 0; thread < kThreads; ++thread)
        threads.emplace_back([&queue, thread] {
            for (int32_t i = 0; i < kEvents; ++i)
                while (!queue.Push({ControlEvent::Kind::Value, thread, i}))
                    std::this_thread::yield();
        });

    std::vector<int32_t> next(kThreads);
    for (int32_t received = 0; received < kThreads * kEvents;) {
        ControlEvent event;
        if (!queue.Pop(event)) {
            std::this_thread::yield();
            continue;
        }
        ++received;
        ASSERT_EQ(event.value, next[event.control]++);
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_TRUE(queue.IsEmpty());
}
