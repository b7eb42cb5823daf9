#include <benchmark/benchmark.h>

#include <algorithm>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "core/Command.h"
#include "core/MessageLoopThread.h"
#include "core/PreciseCPUWatch.h"

using namespace Nexel::System;

namespace {

struct SNothing {
    void Run() {}
};

/// The least that handing work to another thread and waiting for it can cost.
class CPingPong {
public:
    CPingPong() : m_thread([this] { Answer(); }) {}
    ~CPingPong() {
        RoundTrip(eEnd);
        m_thread.join();
    }

    void RoundTrip() { RoundTrip(eAsked); }

private:
    enum EState { eIdle, eAsked, eEnd };

    void RoundTrip(EState question) {
        std::unique_lock hold(m_mutex);
        m_state = question;
        m_asked.notify_one();
        m_answered.wait(hold, [this] { return m_state == eIdle; });
    }
    void Answer() {
        for (bool end = false; !end;) {
            std::unique_lock hold(m_mutex);
            m_asked.wait(hold, [this] { return m_state != eIdle; });
            end = m_state == eEnd;
            m_state = eIdle;
            m_answered.notify_one();
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_asked;
    std::condition_variable m_answered;
    EState m_state = eIdle;
    std::thread m_thread;
};

double GetMedian(std::vector<double>& values) {
    const auto middle = values.begin() + values.size() / 2;
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

/// A command run on a loop by a waiting caller, beside the same by bare condition variables. Compares the medians,
/// because other programs' turns on the processor disturb single runs.
void InvokeOnLoop(benchmark::State& state) {
    CMessageLoopThread loop;
    CPingPong bare;
    SNothing nothing;
    Nexel::Core::TCommand command(&nothing, &SNothing::Run);
    std::vector<double> loopTimes;
    std::vector<double> bareTimes;
    CPreciseCPUWatch watch;
    auto measureLoop = [&] {
        watch.Start();
        loop.Invoke(&command, false);
        loopTimes.push_back(watch.GetElapsedTime());
    };
    auto measureBare = [&] {
        watch.Start();
        bare.RoundTrip();
        bareTimes.push_back(watch.GetElapsedTime());
    };
    // Whoever comes second finds the processors awake.
    bool loopFirst = false;
    for (auto _ : state) {
        loopFirst = !loopFirst;
        loopFirst ? measureLoop() : measureBare();
        loopFirst ? measureBare() : measureLoop();
    }
    state.counters["of condition variable"] = GetMedian(loopTimes) / GetMedian(bareTimes);
}
BENCHMARK(InvokeOnLoop)->UseRealTime();

/// Many commands posted without waiting; the time is that of one.
void PostToLoop(benchmark::State& state) {
    constexpr int kBatch = 1000;
    CMessageLoopThread loop;
    SNothing nothing;
    Nexel::Core::TCommand command(&nothing, &SNothing::Run);
    for (auto _ : state) {
        for (int i = 0; i < kBatch; ++i)
            loop.InvokeAsync(&command, false);
        // Goes first, so it only keeps the queue from growing without bound.
        loop.Invoke(&command, false);
    }
    state.SetItemsProcessed(state.iterations() * kBatch);
}
BENCHMARK(PostToLoop)->UseRealTime();

/// What a loop with that many timers pays for starting and stopping one more.
void StartAndStopTimer(benchmark::State& state) {
    CMessageLoopThread loop;
    SNothing nothing;
    std::vector<std::unique_ptr<Nexel::Core::ICommand>> others;
    for (int i = 0; i < state.range(0); ++i) {
        others.push_back(std::make_unique<Nexel::Core::TCommand<SNothing>>(&nothing, &SNothing::Run));
        loop.StartTimer(1'000'000, others.back().get());
    }
    Nexel::Core::TCommand command(&nothing, &SNothing::Run);
    for (auto _ : state) {
        loop.StartTimer(1'000'000, &command);
        loop.StopTimer(&command, false);
    }
}
BENCHMARK(StartAndStopTimer)->Arg(0)->Arg(100)->UseRealTime();

}
