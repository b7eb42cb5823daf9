#include "core/MessageLoop.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include "core/AsyncCommand.h"
#include "core/MessageLoopThread.h"
#include "core/PreciseCPUWatch.h"
#include "core/TimerCommandAdapter.h"
#include "tests/core/BlockedThread.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"

using namespace Nexel::System;
using namespace Nexel::Tests;

namespace {

/// Returns when the loop has run everything that was posted before.
void WaitForPosted(CMessageLoop& loop) {
    CEvent reached(false);
    loop.InvokeAsync(new CLambdaCommand([&] { reached.Set(); }), true);
    reached.Wait(-1);
}

TEST(MessageLoop, InvokeOvertakesWhatIsPosted) {
    CMessageLoopThread loop;
    std::string order;
    CEvent blocked(false);
    loop.InvokeAsync(new CLambdaCommand([&] { blocked.Wait(-1); }), true);
    loop.InvokeAsync(new CLambdaCommand([&] { order += 'A'; }), true);
    loop.InvokeAsync(new CLambdaCommand([&] { order += 'B'; }), true);
    {
        CBlockedThread caller([&] { loop.Invoke(new CLambdaCommand([&] { order += 'C'; }), true); });
        caller.WaitUntilBlocked();
        blocked.Set();
    }
    WaitForPosted(loop);
    EXPECT_EQ(order, "CAB");
}

TEST(MessageLoop, InvokeOnItsOwnThreadRunsAtOnce) {
    CMessageLoopThread loop;
    std::string order;
    CLambdaCommand inner([&] { order += loop.IsInvokerThread() ? "inner " : "elsewhere "; });
    CLambdaCommand outer([&] {
        loop.Invoke(&inner, false);
        order += "outer";
    });
    loop.Invoke(&outer, false);
    EXPECT_EQ(order, "inner outer");
    EXPECT_FALSE(loop.IsInvokerThread());
}

TEST(MessageLoop, AsyncCommandPostsACall) {
    struct STarget {
        void Call() { called = true; }
        bool called = false;
    } target;
    CManualInvoker invoker;
    TAsyncCommand<STarget> command(&target, &STarget::Call, &invoker);
    command.Execute();
    EXPECT_FALSE(target.called);
    invoker.RunPosted();
    EXPECT_TRUE(target.called);
}

/// Runs a loop on the test's own thread and clock, and notes when things happen, in milliseconds.
class MessageLoopTimers : public testing::Test {
protected:
    void RunUntil(double milliseconds) {
        CLambdaCommand stop([&] { m_loop.PostStop(); });
        m_loop.StartTimer(static_cast<int>(milliseconds - m_clock.GetMilliseconds()), &stop);
        m_loop.RunOnCallingThread();
        m_loop.StopTimer(&stop, false);
    }

    CManualClock m_clock;
    CMessageLoop m_loop;
    std::vector<double> m_times;
    CLambdaCommand m_note{[this] { m_times.push_back(m_clock.GetMilliseconds()); }};
};

TEST_F(MessageLoopTimers, PeriodsRunFromStartToStart) {
    CLambdaCommand slow([&] {
        m_note.Execute();
        m_clock.Advance(10);
    });
    m_loop.StartTimer(50, &slow);
    RunUntil(210);
    EXPECT_EQ(m_times, (std::vector<double>{50, 100, 150, 200}));
}

TEST_F(MessageLoopTimers, DueTimersRunInTheOrderTheyFellDue) {
    std::string order;
    CLambdaCommand busy([&] {
        if (order.empty())
            m_clock.Advance(100);
    });
    CLambdaCommand later([&] { order += 'L'; });
    CLambdaCommand sooner([&] { order += 'S'; });
    m_loop.StartTimer(10, &busy);
    m_loop.StartTimer(60, &later);
    m_loop.StartTimer(40, &sooner);
    RunUntil(115);
    EXPECT_EQ(order, "SL");
}

TEST_F(MessageLoopTimers, StartingAgainReplacesThePeriod) {
    m_loop.StartTimer(100, &m_note);
    RunUntil(90);
    m_loop.StartTimer(20, &m_note);
    RunUntil(135);
    EXPECT_EQ(m_times, (std::vector<double>{110, 130}));
}

TEST_F(MessageLoopTimers, CommandsStopAndRestartTheirOwnTimer) {
    CLambdaCommand* self = nullptr;
    CLambdaCommand restarting([&] {
        m_note.Execute();
        m_loop.StopTimer(self, false);
        if (m_times.size() < 3)
            m_loop.StartTimer(20 * static_cast<int>(m_times.size()), self);
    });
    self = &restarting;
    m_loop.StartTimer(10, self);
    RunUntil(500);
    EXPECT_EQ(m_times, (std::vector<double>{10, 30, 70}));
}

TEST_F(MessageLoopTimers, ATimerStopsAnotherThatIsDueAlready) {
    CLambdaCommand* other[2];
    int runs = 0;
    CLambdaCommand first([&] { ++runs, m_loop.StopTimer(other[1], false); });
    CLambdaCommand second([&] { ++runs, m_loop.StopTimer(other[0], false); });
    other[0] = &first;
    other[1] = &second;
    m_loop.StartTimer(10, &first);
    m_loop.StartTimer(10, &second);
    RunUntil(15);
    EXPECT_EQ(runs, 1);
}

TEST_F(MessageLoopTimers, StopTimerDeletesCommandsWithoutTimerToo) {
    auto alive = std::make_shared<int>();
    m_loop.StopTimer(new CLambdaCommand([alive] {}), true);
    EXPECT_EQ(alive.use_count(), 1);
    m_loop.StopTimer(nullptr, true);
}

TEST(MessageLoop, StopTimerWaitsForARunThatRestartsItsTimer) {
    CMessageLoopThread loop;
    CEvent entered(false);
    CEvent mayEnd(false);
    std::atomic<bool> ended = false;
    CLambdaCommand* command = nullptr;
    command = new CLambdaCommand([&] {
        entered.Set();
        mayEnd.Wait(-1);
        loop.StopTimer(command, false);
        loop.StartTimer(1, command);
        ended = true;
    });
    loop.StartTimer(1, command);
    entered.Wait(-1);
    {
        CBlockedThread stopper([&] {
            loop.StopTimer(command, true);
            EXPECT_TRUE(ended);
        });
        stopper.WaitUntilBlocked();
        EXPECT_FALSE(stopper.HasEnded());
        mayEnd.Set();
    }
    // Would run the deleted command if the restart had outlived the stop.
    CEvent later(false);
    CLambdaCommand tick([&] { later.Set(); });
    loop.StartTimer(5, &tick);
    later.Wait(-1);
    loop.StopTimer(&tick, false);
}

TEST(MessageLoop, KeepsTimersAndPostedCommandsWhileStopped) {
    CMessageLoop loop;
    CEvent ticked(false);
    CEvent ran(false);
    CLambdaCommand tick([&] { ticked.Set(); });
    loop.StartTimer(1, &tick);
    ASSERT_TRUE(loop.Start());
    ticked.Wait(-1);
    loop.Stop();
    ticked.Reset();
    loop.InvokeAsync(new CLambdaCommand([&] { ran.Set(); }), true);
    ASSERT_TRUE(loop.Start());
    ran.Wait(-1);
    ticked.Wait(-1);
    loop.StopTimer(&tick, false);
}

TEST(MessageLoop, StopsFromItsOwnThread) {
    CMessageLoop loop;
    for (int round = 0; round < 3; ++round) {
        ASSERT_TRUE(loop.Start());
        loop.InvokeAsync(new CLambdaCommand([&] { loop.Stop(); }), true);
    }
}

TEST(MessageLoop, DestructionFreesCallersAndDeletesCommandsUnrun) {
    auto alive = std::make_shared<int>();
    bool ran = false;
    auto loop = std::make_unique<CMessageLoop>();
    loop->InvokeAsync(new CLambdaCommand([alive, &ran] { ran = true; }), true);
    CBlockedThread caller([&, pointer = loop.get()] {
        CLambdaCommand command([&] { ran = true; });
        pointer->Invoke(&command, false);
    });
    caller.WaitUntilBlocked();
    loop.reset();
    EXPECT_FALSE(ran);
    EXPECT_EQ(alive.use_count(), 1);
}

TEST(MessageLoop, StartReportsThatThereIsNoThread) {
    pthread_attr_t usual;
    pthread_attr_t impossible;
    ASSERT_EQ(pthread_getattr_default_np(&usual), 0);
    pthread_attr_init(&impossible);
    pthread_attr_setstacksize(&impossible, std::size_t(1) << 46);
    ASSERT_EQ(pthread_setattr_default_np(&impossible), 0);
    CMessageLoop loop;
    EXPECT_FALSE(loop.Start());
    pthread_setattr_default_np(&usual);
    EXPECT_TRUE(loop.Start());
}

/// Commands and timers that start, stop, restart and destroy each other, driven from several threads at once.
/// The sanitizers are the judges; STRESS_SECONDS makes it longer.
TEST(MessageLoop, SurvivesThreadsThatChangeEverythingAtOnce) {
    constexpr int kThreads = 4;
    constexpr int kTimers = 12;
    const char* seconds = std::getenv("STRESS_SECONDS");
    const double milliseconds = seconds ? std::atof(seconds) * 1000 : 300;

    struct SWork {
        CMessageLoopThread loop;
        std::vector<std::unique_ptr<CLambdaCommand>> timers;
        std::atomic<int> runningTimers{0};
        std::atomic<long> ticks{0};
        std::atomic<long> posted{0};
        std::atomic<long> ran{0};
        std::mt19937 loopRandom{1};
        /// Runs on the loop's timer serializer and takes part like the others.
        CLambdaCommand shared{[this] { Act(loopRandom); }};

        void Act(std::mt19937& random) {
            Nexel::Core::ICommand* timer = timers[random() % timers.size()].get();
            switch (random() % 8) {
            case 0:
            case 1: loop.StartTimer(static_cast<int>(random() % 4), timer); break;
            case 2: loop.StopTimer(timer, false); break;
            case 3:
                ++posted;
                loop.InvokeAsync(new CLambdaCommand([this] { ++ran; }), true);
                break;
            case 4: {
                ++posted;
                int local = 0;
                CLambdaCommand command([&] { local = 1, ++ran; });
                loop.Invoke(&command, false);
                EXPECT_EQ(local, 1);
                break;
            }
            case 5: {
                auto* shortLived = new CLambdaCommand([this] { ++ticks; });
                loop.StartTimer(static_cast<int>(random() % 2), shortLived);
                if (random() % 2)
                    sched_yield();
                loop.StopTimer(shortLived, true);
                break;
            }
            case 6: {
                CTimerCommandAdapter adapter(&loop, new CLambdaCommand([this] { ++ticks; }), true);
                adapter.Execute();
                adapter.SetRefreshTime(static_cast<int>(random() % 2));
                break;
            }
            case 7:
                if (!loop.IsInvokerThread())
                    break;
                if (random() % 2)
                    loop.GetTimerSerializer().StartTimer(static_cast<int>(random() % 30), &shared);
                else
                    loop.GetTimerSerializer().StopTimer(&shared, false);
                break;
            }
        }
    } work;
    for (int i = 0; i < kTimers; ++i)
        work.timers.push_back(std::make_unique<CLambdaCommand>([&work] {
            EXPECT_EQ(++work.runningTimers, 1);
            ++work.ticks;
            work.Act(work.loopRandom);
            --work.runningTimers;
        }));

    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i)
        threads.emplace_back([&work, i, milliseconds] {
            std::mt19937 random(i + 2);
            CPreciseCPUWatch watch;
            watch.Start();
            while (watch.GetElapsedTime() < milliseconds)
                work.Act(random);
        });
    for (std::thread& thread : threads)
        thread.join();
    // From the loop's thread nothing else can restart them meanwhile.
    CLambdaCommand stopAll([&] {
        for (const auto& timer : work.timers)
            work.loop.StopTimer(timer.get(), false);
        work.loop.GetTimerSerializer().SetEnabled(false);
    });
    work.loop.Invoke(&stopAll, false);
    WaitForPosted(work.loop);
    EXPECT_EQ(work.ran, work.posted);
    EXPECT_GT(work.ticks, 0);
}

}
