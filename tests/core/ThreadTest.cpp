#include "core/Thread.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <memory>

#include "core/Event.h"
#include "tests/core/LambdaCommand.h"

using namespace Nexel::System;
using Nexel::Tests::CLambdaCommand;

namespace {

TEST(Thread, RunsItsCommandOnceForEachStart) {
    int runs = 0;
    bool sawItself = false;
    CCommandThread* self = nullptr;
    CLambdaCommand command([&] {
        ++runs;
        sawItself = self->IsCurrentThread();
    });
    CCommandThread thread(&command, false, false);
    self = &thread;
    EXPECT_FALSE(thread.IsCurrentThread());
    thread.WaitForEnd(-1);

    EXPECT_EQ(thread.Start(), 0);
    EXPECT_FALSE(thread.IsCurrentThread());
    thread.WaitForEnd(-1);
    thread.WaitForEnd(-1);
    EXPECT_EQ(runs, 1);
    EXPECT_TRUE(sawItself);

    EXPECT_EQ(thread.Start(), 0);
    thread.WaitForEnd(-1);
    EXPECT_EQ(runs, 2);
}

TEST(Thread, OnlyMinusOneWaitsForTheEnd) {
    CEvent mayEnd(false);
    std::atomic<bool> ended = false;
    CLambdaCommand command([&] {
        mayEnd.Wait(-1);
        ended = true;
    });
    CCommandThread thread(&command, false, true);
    thread.WaitForEnd(0);
    thread.WaitForEnd(1'000'000);
    EXPECT_FALSE(ended);
    mayEnd.Set();
    thread.WaitForEnd(-1);
    EXPECT_TRUE(ended);
}

TEST(Thread, OwnedCommandGoesWithTheThread) {
    auto alive = std::make_shared<int>();
    {
        CCommandThread thread(new CLambdaCommand([alive] {}), true, true);
        thread.WaitForEnd(-1);
        EXPECT_EQ(alive.use_count(), 2);
    }
    EXPECT_EQ(alive.use_count(), 1);
}

TEST(Thread, KillEndsAWaitingThread) {
    CEvent running(false);
    CThread thread(
        [](void* event) {
            static_cast<CEvent*>(event)->Set();
            for (;;)
                pause();
            return 0;
        },
        &running, true);
    running.Wait(-1);
    thread.Kill();
    thread.WaitForEnd(-1);
}

TEST(Thread, PriorityStaysWithinThePolicy) {
    // The normal policy knows one priority only.
    EXPECT_TRUE(CThread::SetPriority(CThread::GetCurrentThreadHandle(), 0.5f));
    EXPECT_FALSE(CThread::SetPriority(0, 0.5f));
}

}
