#include "core/Event.h"

#include <gtest/gtest.h>

#include "core/CriticalSection.h"
#include "core/PreciseCPUWatch.h"
#include "tests/core/BlockedThread.h"

using namespace Nexel::System;
using Nexel::Tests::CBlockedThread;

namespace {

bool CanOtherThreadLock(CCriticalSection& lock) {
    bool locked = false;
    std::thread([&] {
        locked = lock.TryLock();
        if (locked)
            lock.Unlock();
    }).join();
    return locked;
}

TEST(CriticalSection, IsFreeAfterAsManyUnlocksAsLocks) {
    CCriticalSection lock;
    {
        Nexel::Core::CAutoLock outer(lock);
        EXPECT_TRUE(lock.TryLock());
        EXPECT_FALSE(CanOtherThreadLock(lock));
        lock.Unlock();
        EXPECT_FALSE(CanOtherThreadLock(lock));
    }
    EXPECT_TRUE(CanOtherThreadLock(lock));
}

TEST(Event, StaysSetUntilReset) {
    CEvent event(false);
    EXPECT_TRUE(event.Set());
    EXPECT_TRUE(event.Wait(-1));
    EXPECT_TRUE(event.Wait(-1));
    EXPECT_TRUE(event.Reset());
    CPreciseCPUWatch watch;
    watch.Start();
    EXPECT_TRUE(event.Wait(15));
    EXPECT_GE(watch.GetElapsedTime(), 15.0);
}

TEST(Event, SetAndResetFreesAllWaiters) {
    CEvent event(false);
    CBlockedThread first([&] { event.Wait(-1); });
    CBlockedThread second([&] { event.Wait(1'000'000); });
    first.WaitUntilBlocked();
    second.WaitUntilBlocked();
    event.Set();
    event.Reset();
}

TEST(WaitableEvent, LetsOnePassForEachSignal) {
    CWaitableEvent event(false);
    CPreciseCPUWatch watch;
    event.Signal();
    event.Signal();
    EXPECT_TRUE(event.Wait(1'000'000));
    watch.Start();
    EXPECT_TRUE(event.Wait(15));
    EXPECT_GE(watch.GetElapsedTime(), 15.0);
    EXPECT_TRUE(event.Wait(0));

    CBlockedThread waiter([&] { event.Wait(-1); });
    waiter.WaitUntilBlocked();
    EXPECT_FALSE(waiter.HasEnded());
    event.Signal();
}

TEST(WaitableEvent, SignalThatEndsALimitedWaitCountsForTheNextWaitToo) {
    CWaitableEvent event(false);
    {
        CBlockedThread waiter([&] { event.Wait(1'000'000); });
        waiter.WaitUntilBlocked();
        event.Signal();
    }
    EXPECT_TRUE(event.Wait(-1));
}

}
