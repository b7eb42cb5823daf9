#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "platform/foundation/Clock.h"
#include "platform/foundation/Fault.h"
#include "platform/foundation/Module.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/RunLoop.h"
#include "platform/foundation/Thread.h"
#include "platform/foundation/Values.h"

using namespace Foundation;

namespace {

/// Writes down what it is told.
class Recorder : public Object {
public:
    static constexpr const char* kClassName = "TestRecorder";

    void Note(Object* what) { notes += GetText(what); }
    void Tick() { notes += '.'; }
    void OnNotification(Object* notification) {
        notes += GetText(Send<Object*>(notification, "name"_sel));
        if (action)
            action();
    }

    std::string notes;
    std::function<void()> action;
};

const NativeClass<Recorder> recorderClass("NSObject", {
                                                          Method<&Recorder::Note>("note:"),
                                                          Method<&Recorder::Tick>("tick"),
                                                          Method<&Recorder::OnNotification>("onNotification:"),
                                                      });

struct RunLoopTest : testing::Test {
    RunLoopTest() {
        SetStopOnFault(true);
        SetTimeManual(true);
    }
    ~RunLoopTest() { SetTimeManual(false); }

    Ref<Timer> MakeTimer(double delay, double interval, std::function<void(Timer&)>& callback) {
        return Timer::Create(
            GetTime() + delay, interval, [](Timer& timer, void* info) { (*static_cast<std::function<void(Timer&)>*>(info))(timer); },
            &callback);
    }

    RunLoop& loop = RunLoop::GetCurrent();
};

}

TEST_F(RunLoopTest, TimersFireInTheirModesAndSkipWhatTheyMissed) {
    int count = 0;
    std::function<void(Timer&)> callback = [&](Timer&) { ++count; };
    const Ref<Timer> timer = MakeTimer(1, 1, callback);
    loop.AddTimer(*timer, kDefaultMode | kModalPanelMode);

    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    AdvanceTime(1);
    EXPECT_FALSE(loop.RunPass(kEventTrackingMode));
    EXPECT_TRUE(loop.RunPass(kModalPanelMode));
    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    AdvanceTime(3.5);
    EXPECT_TRUE(loop.RunPass(kDefaultMode));
    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    EXPECT_EQ(count, 2);

    const double before = GetTime();
    EXPECT_TRUE(loop.RunPass(kDefaultMode, 10)) << "goes on to the next one";
    EXPECT_NEAR(GetTime() - before, 0.5, 1e-6);

    loop.RemoveTimer(*timer, kDefaultMode);
    AdvanceTime(1);
    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    EXPECT_TRUE(loop.RunPass(kModalPanelMode));
    loop.RemoveTimer(*timer);
    AdvanceTime(1);
    EXPECT_FALSE(loop.RunPass(kModalPanelMode));
    loop.AddTimer(*timer, kDefaultMode);
    EXPECT_TRUE(loop.RunPass(kDefaultMode)) << "can be used again";
    loop.RemoveTimer(*timer);
}

TEST_F(RunLoopTest, TimerMayEndItselfAndRunALoop) {
    int count = 0;
    Ref<Timer> timer;
    std::function<void(Timer&)> callback = [&](Timer& self) {
        ++count;
        AdvanceTime(5);
        EXPECT_FALSE(loop.RunPass(kDefaultMode)) << "not within itself";
        if (count == 2) {
            loop.RemoveTimer(self);
            timer = nullptr;
        }
    };
    timer = MakeTimer(0, 1, callback);
    loop.AddTimer(*timer, kDefaultMode);
    while (loop.RunPass(kDefaultMode)) {}
    AdvanceTime(5);
    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    EXPECT_EQ(count, 2);

    std::function<void(Timer&)> once = [&](Timer&) { ++count; };
    loop.AddTimer(*MakeTimer(0, 0, once), kAllModes);
    EXPECT_TRUE(loop.RunPass(kDefaultMode));
    EXPECT_FALSE(loop.RunPass(kDefaultMode));
    EXPECT_EQ(count, 3);
}

TEST_F(RunLoopTest, CallsComeInOrderAndKeepTheirObjects) {
    const Ref<Recorder> recorder = Make<Recorder>();
    Thread* const here = Thread::GetCurrent();
    EXPECT_EQ(Send<Object*>(Class::Find("NSThread"), "currentThread"_sel), here);

    Send(recorder.Get(), "performSelector:onThread:withObject:waitUntilDone:"_sel, "note:"_sel, here, String::Create("b"), false);
    PerformOnThread(recorder, "tick"_sel, here, nullptr, false);
    PerformOnThread(recorder, "note:"_sel, here, String::Create("a"), true);
    EXPECT_EQ(recorder->notes, "a") << "waiting on the own thread runs it at once";
    EXPECT_GT(recorder->GetReferenceCount(), 1);
    EXPECT_TRUE(loop.RunPass(kEventTrackingMode));
    EXPECT_EQ(recorder->notes, "ab.");
    EXPECT_EQ(recorder->GetReferenceCount(), 1);
    EXPECT_FALSE(PerformOnThread(recorder, "tick"_sel, nullptr, nullptr, false));
}

TEST_F(RunLoopTest, OtherThreadsWakeTheLoopAndWait) {
    SetTimeManual(false);
    const Ref<Recorder> recorder = Make<Recorder>();
    Thread* const here = Thread::GetCurrent();
    std::thread other([&] {
        EXPECT_NE(Thread::GetCurrent(), here);
        EXPECT_EQ(Thread::GetCurrent(), Thread::GetCurrent());
        for (int i = 0; i < 100; ++i)
            EXPECT_TRUE(PerformOnThread(recorder, "tick"_sel, here, nullptr, i % 10 == 0));
        EXPECT_TRUE(PerformOnThread(recorder, "note:"_sel, here, String::Create("!"), true));
    });
    const double begin = GetTime();
    while (recorder->notes.size() < 101)
        loop.RunPass(kDefaultMode, 60);
    other.join();
    EXPECT_EQ(recorder->notes, std::string(100, '.') + "!");
    EXPECT_LT(GetTime() - begin, 30);
}

TEST_F(RunLoopTest, CallsToAThreadThatEndsFail) {
    const Ref<Recorder> recorder = Make<Recorder>();
    std::promise<Ref<Thread>> started;
    std::promise<void> mayEnd;
    std::thread other([&] {
        RunLoop::GetCurrent();
        started.set_value(Thread::GetCurrent());
        mayEnd.get_future().wait();
    });
    const Ref<Thread> thread = started.get_future().get();
    auto waiting = std::async(std::launch::async, [&] { return PerformOnThread(recorder, "tick"_sel, thread, nullptr, true); });
    mayEnd.set_value();
    EXPECT_FALSE(waiting.get());
    other.join();
    EXPECT_FALSE(PerformOnThread(recorder, "tick"_sel, thread, nullptr, false));
    EXPECT_EQ(recorder->notes, "");
}

TEST(NotificationTest, ObserversAreChosenByNameAndObject) {
    const Ref<Recorder> any = Make<Recorder>(), one = Make<Recorder>();
    const Ref<> subject = Ref<>::Adopt(Create("NSObject")), other = Ref<>::Adopt(Create("NSObject"));
    AddObserver(any, "onNotification:"_sel, "A", nullptr);
    AddObserver(one, "onNotification:"_sel, "A", subject);
    AddObserver(one, "onNotification:"_sel, "B", subject);
    PostNotification("A", subject);
    PostNotification("A", other);
    PostNotification("B", subject);
    PostNotification("C", subject);
    EXPECT_EQ(any->notes, "AA");
    EXPECT_EQ(one->notes, "AB");
    RemoveObserver(one, "A", subject);
    RemoveObserver(one, "B", other);
    PostNotification("A", subject);
    PostNotification("B", subject);
    EXPECT_EQ(one->notes, "ABB");
    RemoveObserver(one);
    RemoveObserver(any);
    PostNotification("A", subject);
    EXPECT_EQ(any->notes, "AAA");
}

TEST(NotificationTest, ObserverMayGoInsideTheCall) {
    Recorder* first = Make<Recorder>().Detach();
    Recorder* second = Make<Recorder>().Detach();
    bool secondCalled = false;
    first->action = [&] {
        RemoveObserver(first);
        RemoveObserver(second);
        Release(first);
        Release(second);
    };
    second->action = [&] { secondCalled = true; };
    AddObserver(first, "onNotification:"_sel, "A", nullptr);
    AddObserver(second, "onNotification:"_sel, "A", nullptr);
    PostNotification("A", nullptr);
    EXPECT_FALSE(secondCalled);
}

TEST(ModuleTest, AddressIsTheModules) {
    const void* const here = GetModuleAddress(reinterpret_cast<const void*>(&GetModuleAddress));
    EXPECT_TRUE(here);
    EXPECT_EQ(GetModuleAddress(reinterpret_cast<const void*>(&PostNotification)), here);
    EXPECT_NE(GetModuleAddress(reinterpret_cast<const void*>(&std::strtol)), here);
}
