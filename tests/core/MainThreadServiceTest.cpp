#include "core/MainThreadService.h"

#include <gtest/gtest.h>

#include "core/MessageLoopThread.h"
#include "tests/core/LambdaCommand.h"

using namespace Nexel;
using namespace Nexel::System;

namespace {

CEvent served(false);

/// What only goes on once the main thread has served it.
class MainThreadService : public testing::Test {
protected:
    /// Without another thread.
    struct SService {
        SService() {
            CMainThreadService::Set([] { served.Set(); });
        }
        ~SService() {
            CMainThreadService::Set(nullptr);
            served.Reset();
        }
    };

    void AskMainThread() {
        started.Set();
        served.Wait(5000);
        answered = served.IsSet();
    }

    const SService service;
    CEvent started{false};
    bool answered = false;
    Tests::CLambdaCommand ask{[this] { AskMainThread(); }};
    CMessageLoopThread loop;
};

TEST_F(MainThreadService, GoesOnWhileTheMainThreadWaitsForALock) {
    CServingCriticalSection lock;
    loop.InvokeAsync(new Tests::CLambdaCommand([&] {
                         const Core::CAutoLock hold(lock);
                         AskMainThread();
                     }),
                     true);
    started.Wait(-1);
    const Core::CAutoLock hold(lock);
    EXPECT_TRUE(answered);
}

TEST_F(MainThreadService, GoesOnWhileTheMainThreadWaitsForACommand) {
    loop.Invoke(&ask, false);
    EXPECT_TRUE(answered);
}

TEST_F(MainThreadService, GoesOnWhileTheMainThreadWaitsForATimer) {
    loop.StartTimer(1, &ask);
    started.Wait(-1);
    loop.StopTimer(&ask, false);
    EXPECT_TRUE(answered);
}

}
