#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "core/ThreadInvokerSerializer.h"
#include "core/ThreadedTimer.h"
#include "core/TimerCommandAdapter.h"
#include "core/TimerSerializer.h"
#include "core/TimerWithThreadSynchronization.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/ManualTime.h"

using namespace Nexel::System;
using namespace Nexel::Tests;

using Periods = std::vector<int>;

namespace {

class TimerSerializer : public testing::Test {
protected:
    CManualTimerProvider m_provider;
    CTimerSerializer m_timers{&m_provider};
    int m_first = 0;
    int m_second = 0;
    CLambdaCommand m_countFirst{[this] { ++m_first; }};
    CLambdaCommand m_countSecond{[this] { ++m_second; }};
};

TEST_F(TimerSerializer, RunsAllOnOneTimerOfTheirCommonPeriod) {
    m_timers.StartTimer(25, &m_countFirst);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{30});
    m_timers.StartTimer(40, &m_countSecond);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{10});
    m_provider.Advance(120);
    EXPECT_EQ(m_first, 4);
    EXPECT_EQ(m_second, 3);

    m_timers.StopTimer(&m_countFirst, false);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{40});
    m_timers.StopTimer(&m_countSecond, false);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{});
    m_timers.StartTimer(5, &m_countFirst);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{10});
}

TEST_F(TimerSerializer, RunsNothingWhileDisabledOrWithoutProvider) {
    m_timers.StartTimer(10, &m_countFirst);
    m_timers.SetEnabled(false);
    m_timers.StartTimer(10, &m_countSecond);
    EXPECT_EQ(m_provider.GetPeriods(), Periods{});
    m_timers.SetTimerProvider(nullptr);
    EXPECT_TRUE(m_timers.IsEnabled());
    m_timers.StartTimer(15, &m_countSecond);
    CManualTimerProvider other;
    m_timers.SetTimerProvider(&other);
    EXPECT_EQ(other.GetPeriods(), Periods{10});
    other.Advance(20);
    EXPECT_EQ(m_first, 2);
    EXPECT_EQ(m_second, 3);
}

TEST_F(TimerSerializer, CommandsStopAndStartTimersDuringATick) {
    CLambdaCommand* self = nullptr;
    int runs = 0;
    CLambdaCommand restarting([&] {
        ++runs;
        m_timers.StopTimer(&m_countFirst, false);
        m_timers.StopTimer(self, false);
        m_timers.StartTimer(10, self);
    });
    self = &restarting;
    m_timers.StartTimer(10, self);
    m_timers.StartTimer(10, &m_countFirst);
    m_timers.StartTimer(10, &m_countSecond);
    // A timer that restarts itself waits for its period and does not keep the tick going for ever.
    m_provider.Advance(10);
    EXPECT_EQ(runs, 1);
    m_provider.Advance(20);
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(m_first, 0);
    EXPECT_EQ(m_second, 3);
}

TEST_F(TimerSerializer, ATickEndsWhenACommandDisablesIt) {
    CLambdaCommand disable([&] { m_timers.SetEnabled(false); });
    m_timers.StartTimer(10, &disable);
    m_timers.StartTimer(10, &m_countFirst);
    m_provider.Advance(50);
    EXPECT_EQ(m_first, 0);
}

TEST(TimerCommandAdapter, MakesManyCallsOneRun) {
    CManualTimerProvider provider;
    int runs = 0;
    auto adapter = std::make_unique<CTimerCommandAdapter>(&provider, new CLambdaCommand([&] { ++runs; }), true);
    for (int i = 0; i < 5; ++i)
        adapter->Execute();
    EXPECT_EQ(runs, 0);
    provider.Advance(200);
    EXPECT_EQ(runs, 1);

    adapter->SetPaused(true);
    adapter->Execute();
    provider.Advance(50);
    EXPECT_EQ(runs, 1);
    adapter->SetPaused(false);
    adapter->SetRefreshTime(20);
    EXPECT_EQ(provider.GetPeriods(), Periods{20});
    provider.Advance(20);
    EXPECT_EQ(runs, 2);
    adapter.reset();
    EXPECT_EQ(provider.GetPeriods(), Periods{});
}

TEST(TimerCommandAdapter, ItsCommandMayChangeTheRefreshTime) {
    CManualTimerProvider provider;
    CTimerCommandAdapter* self = nullptr;
    CLambdaCommand command([&] { self->SetRefreshTime(30); });
    CTimerCommandAdapter adapter(&provider, &command, false);
    self = &adapter;
    adapter.Execute();
    provider.Advance(50);
    EXPECT_EQ(provider.GetPeriods(), Periods{30});
}

class TimerWithThreadSynchronization : public testing::Test {
protected:
    CManualTimerProvider m_provider;
    CManualInvoker m_target;
    std::unique_ptr<CTimerWithThreadSynchronization> m_timers = std::make_unique<CTimerWithThreadSynchronization>(&m_provider,
                                                                                                                  &m_target);
    int m_runs = 0;
    CLambdaCommand m_count{[this] { ++m_runs; }};
};

TEST_F(TimerWithThreadSynchronization, PostsOneTickAndAnotherAfterSixteenSkips) {
    m_timers->StartTimer(10, &m_count);
    m_provider.Advance(10);
    EXPECT_EQ(m_target.GetPostedCount(), 1u);
    m_provider.Advance(160);
    EXPECT_EQ(m_target.GetPostedCount(), 1u);
    m_provider.Advance(10);
    EXPECT_EQ(m_target.GetPostedCount(), 2u);
    m_target.RunPosted();
    EXPECT_EQ(m_runs, 2);
    m_provider.Advance(10);
    EXPECT_EQ(m_target.GetPostedCount(), 1u);
    m_timers->StopTimer(&m_count, false);
}

TEST_F(TimerWithThreadSynchronization, PostedTicksOfStoppedAndDestroyedTimersDoNothing) {
    m_timers->StartTimer(10, &m_count);
    m_provider.Advance(10);
    m_timers->StopTimer(&m_count, false);
    m_target.RunPosted();

    m_timers->StartTimer(10, &m_count);
    m_provider.Advance(10);
    m_timers.reset();
    m_target.RunPosted();
    EXPECT_EQ(m_runs, 0);
}

TEST_F(TimerWithThreadSynchronization, ACommandMayStopItselfAndDestroyTheTimers) {
    auto* last = new CLambdaCommand([&] {
        ++m_runs;
        m_timers.reset();
    });
    auto* first = new CLambdaCommand([&, last] {
        ++m_runs;
        m_timers->StartTimer(10, last);
    });
    m_timers->StartTimer(20, first);
    m_provider.Advance(20);
    m_target.RunPosted();
    m_timers->StopTimer(first, true);
    m_provider.Advance(10);
    m_target.RunPosted();
    delete last;
    EXPECT_EQ(m_runs, 2);
}

TEST(ThreadedTimer, RunsOnTheTargetWhileEnabled) {
    CMessageLoop target;
    auto timer = std::make_unique<CThreadedTimer>(&target, false);
    int ticks = 0;
    CLambdaCommand tick([&] {
        EXPECT_TRUE(target.IsInvokerThread());
        if (++ticks == 3)
            target.PostStop();
    });
    timer->StartTimer(1, &tick);
    timer->SetEnabled(true);
    EXPECT_TRUE(timer->IsEnabled());
    target.RunOnCallingThread();
    timer->SetEnabled(false);
    timer->SetEnabled(true);
    ticks = 0;
    target.RunOnCallingThread();
    // Destroyed while it ticks, with ticks posted.
    timer.reset();
}

TEST(ThreadInvokerSerializer, RunsWhatIsPostedInBatches) {
    CManualTimerProvider provider;
    CManualInvoker inner;
    CThreadInvokerSerializer invoker(&inner, &provider, 50);
    std::string order;
    auto post = [&](char name) { invoker.InvokeAsync(new CLambdaCommand([&order, name] { order += name; }), true); };
    post('A');
    invoker.InvokeAsync(new CLambdaCommand([&] { order += 'B', post('D'); }), true);
    post('C');
    provider.Advance(100);
    CLambdaCommand now([&] { order += 'N'; });
    invoker.Invoke(&now, false);
    EXPECT_EQ(order, "N");

    invoker.Activate();
    provider.Advance(50);
    EXPECT_EQ(order, "NABCD");

    post('X');
    invoker.Clear();
    post('E');
    invoker.SetRefreshTime(20);
    provider.Advance(20);
    EXPECT_EQ(order, "NABCDE");

    // The rest waits when a command deactivates it.
    invoker.InvokeAsync(new CLambdaCommand([&] { invoker.Deactivate(); }), true);
    post('F');
    provider.Advance(100);
    EXPECT_EQ(order, "NABCDE");
    EXPECT_EQ(provider.GetPeriods(), Periods{});
}

}
