#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "gui/osx/ThreadInvoker.h"
#include "gui/osx/TimerProvider.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/Thread.h"
#include "tests/core/LambdaCommand.h"

namespace Nexel::GUI {
namespace {

using Foundation::RunLoop;
using Tests::CLambdaCommand;

/// Notes its run and its end.
struct COwned : CLambdaCommand {
    COwned(std::string& log, std::string name) : CLambdaCommand([&log, name] { log += name; }), m_log(log) {}
    ~COwned() override { m_log += "~"; }

private:
    std::string& m_log;
};

void RunLoopUntilIdle() {
    while (RunLoop::GetCurrent().RunPass(Foundation::kDefaultMode)) {}
}

TEST(OSXThreadInvoker, RunsCommandsOnItsThread) {
    COSXThreadInvoker invoker(Foundation::Thread::GetCurrent());
    std::string log;
    invoker.Invoke(new COwned(log, "a"), true);
    EXPECT_EQ(log, "a~") << "at once on its own thread";
    invoker.InvokeAsync(new COwned(log, "b"), true);
    EXPECT_EQ(log, "a~");
    RunLoopUntilIdle();
    EXPECT_EQ(log, "a~b~");

    std::atomic<bool> done = false;
    std::thread other([&] {
        EXPECT_FALSE(invoker.IsInvokerThread());
        invoker.Invoke(new COwned(log, "c"), true);
        EXPECT_EQ(log, "a~b~c~") << "it waits for the run";
        done = true;
    });
    while (!done)
        RunLoop::GetCurrent().RunPass(Foundation::kModalPanelMode, 0.01);
    other.join();
}

TEST(OSXThreadInvoker, DropsWhatWaits) {
    std::string log;
    COSXThreadInvoker unbound;
    unbound.InvokeAsync(new COwned(log, "a"), true);
    EXPECT_EQ(log, "~");

    COSXThreadInvoker invoker(Foundation::Thread::GetCurrent());
    COwned kept(log, "b");
    invoker.InvokeAsync(new COwned(log, "a"), true);
    invoker.InvokeAsync(&kept, false);
    invoker.DropPending();
    EXPECT_EQ(log, "~~");
    RunLoopUntilIdle();
    EXPECT_EQ(log, "~~");
}

/// As the main thread does at the program's end, before the last widgets go.
TEST(OSXThreadInvoker, OutlivesAThreadThatLeftCommandsWaiting) {
    std::string log;
    COSXThreadInvoker invoker;
    std::thread([&] {
        invoker.SetThread(Foundation::Thread::GetCurrent());
        invoker.InvokeAsync(new COwned(log, "a"), true);
    }).join();
    invoker.Invoke(new COwned(log, "b"), true);
    invoker.DropPending();
    EXPECT_EQ(log, "~~");
}

TEST(OSXThreadInvoker, TakesNothingOnceItHasLostItsThread) {
    COSXThreadInvoker invoker;
    bool isBound = false;
    CLambdaCommand command([&] { EXPECT_TRUE(isBound); });
    std::atomic<bool> done = false;
    std::thread other([&] {
        while (!done)
            invoker.InvokeAsync(&command, false);
    });
    for (int i = 0; i < 2000; ++i) {
        isBound = !isBound;
        invoker.SetThread(isBound ? Foundation::Thread::GetCurrent() : nullptr);
        if (!isBound)
            invoker.DropPending();
        if (!isBound)
            RunLoopUntilIdle();
    }
    done = true;
    other.join();
}

TEST(OSXThreadInvoker, MayBeDestroyedByItsOwnCommand) {
    auto* invoker = new COSXThreadInvoker(Foundation::Thread::GetCurrent());
    std::string log;
    invoker->InvokeAsync(new CLambdaCommand([&] {
                             delete invoker;
                             log += "a";
                         }),
                         true);
    invoker->InvokeAsync(new COwned(log, "b"), true);
    RunLoopUntilIdle();
    EXPECT_EQ(log, "~a");
}

TEST(OSXTimerProvider, RunsCommandsWhileItHasALoop) {
    Foundation::SetTimeManual(true);
    int ticks = 0;
    CLambdaCommand tick([&] { ++ticks; });
    const auto wait = [](double seconds) {
        for (int i = 0; i < 10; ++i) {
            Foundation::AdvanceTime(seconds / 10);
            RunLoopUntilIdle();
        }
    };
    COSXTimerProvider timers;
    timers.StartTimer(100, &tick);
    wait(0.5);
    EXPECT_EQ(ticks, 0);
    timers.SetRunLoop(&RunLoop::GetCurrent());
    wait(0.5);
    EXPECT_NEAR(ticks, 5, 1);
    ticks = 0;
    timers.StartTimer(200, &tick);
    wait(1.05);
    EXPECT_EQ(ticks, 5) << "it has one timer";
    timers.SetRunLoop(nullptr);
    wait(0.5);
    EXPECT_EQ(ticks, 5);
    timers.SetRunLoop(&RunLoop::GetCurrent());

    CLambdaCommand stopsItself([&] {
        timers.StopTimer(&tick, false);
        timers.StopTimer(&stopsItself, false);
    });
    timers.StartTimer(1, &stopsItself);
    ticks = 0;
    wait(0.05);
    wait(1);
    EXPECT_LE(ticks, 1);

    std::string log;
    timers.StopTimer(new COwned(log, ""), true);
    EXPECT_EQ(log, "~") << "though it never had a timer";
    Foundation::SetTimeManual(false);
}

}
}
