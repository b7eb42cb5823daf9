#include <functional>
#include <memory>
#include <string>
#include <thread>

#include <gtest/gtest.h>

#include "core/ArgEventProvider.h"
#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/EventProvider.h"

using namespace Nexel;
using namespace Nexel::Core;

namespace {

/// Writes its letter into the common record, then does what the test wants.
class CListener : public ICommand {
public:
    CListener(std::string& record, char letter) : m_record(record), m_letter(letter) {}
    void Execute() override {
        m_record += m_letter;
        if (action)
            action();
    }

    std::function<void()> action;

private:
    std::string& m_record;
    char m_letter;
};

class EventProviderTest : public testing::Test {
protected:
    EventProviderTest() {
        for (CListener* listener : {a.get(), b.get(), c.get()})
            event.AddListener(listener);
    }

    std::string Notify() {
        record.clear();
        event.Notify();
        return record;
    }

    /// Once, so that the listener acts in the first notification only.
    static std::function<void()> Once(std::function<void()> action) {
        return [action, done = false]() mutable {
            if (!done) {
                done = true;
                action();
            }
        };
    }

    std::string record;
    CEventProvider event;
    std::unique_ptr<CListener> a = std::make_unique<CListener>(record, 'a');
    std::unique_ptr<CListener> b = std::make_unique<CListener>(record, 'b');
    std::unique_ptr<CListener> c = std::make_unique<CListener>(record, 'c');
    CListener d{record, 'd'};
};

}

TEST_F(EventProviderTest, RunsEveryRegistrationInOrder) {
    event.AddListener(*a);
    EXPECT_EQ(Notify(), "abca");

    ICommand* first = a.get();
    event.RemoveListener(first, false);
    EXPECT_EQ(Notify(), "bca");
    event.AddListener(a.get());
    event.RemoveListener(a.get());
    EXPECT_EQ(Notify(), "bc");
    EXPECT_TRUE(event.HasListeners());
}

TEST_F(EventProviderTest, DropsNotificationsWhileDisabled) {
    event.EnableNotifications(false);
    EXPECT_EQ(Notify(), "");
    event.EnableNotifications(true);
    EXPECT_EQ(record, "");
    EXPECT_EQ(Notify(), "abc");
}

TEST_F(EventProviderTest, DestroysTheCommandWithAllItsRegistrations) {
    event.AddListener(*b);
    ICommand* command = b.release();
    event.RemoveListener(command, true);
    EXPECT_EQ(command, nullptr);
    EXPECT_EQ(Notify(), "ac");

    event.RemoveListener(command, true);
    command = new CListener(record, 'x');
    event.RemoveListener(command, true);
    EXPECT_EQ(command, nullptr);
}

TEST_F(EventProviderTest, ListenersMayRemoveListeners) {
    struct SCase {
        char actor;
        char removed;
        const char* now;
        const char* next;
    };
    const SCase cases[] = {{'b', 'b', "abc", "ac"}, {'a', 'b', "ac", "ac"}, {'b', 'a', "abc", "bc"},
                           {'a', 'c', "ab", "ab"},  {'b', 'c', "ab", "ab"}, {'c', 'c', "abc", "ab"}};
    for (const SCase& each : cases) {
        CEventProvider ownEvent;
        CListener listeners[] = {{record, 'a'}, {record, 'b'}, {record, 'c'}};
        for (CListener& listener : listeners)
            ownEvent.AddListener(listener);
        listeners[each.actor - 'a'].action = [&] { ownEvent.RemoveListener(&listeners[each.removed - 'a']); };
        record.clear();
        ownEvent.Notify();
        EXPECT_EQ(record, each.now) << each.actor << " removes " << each.removed;
        record.clear();
        ownEvent.Notify();
        EXPECT_EQ(record, each.next) << each.actor << " removes " << each.removed;
    }
}

TEST_F(EventProviderTest, AnAddedListenerRunsAtOnceUnlessTheLastOneAddsIt) {
    a->action = Once([&] { event.AddListener(d); });
    EXPECT_EQ(Notify(), "abcd");
    event.RemoveListener(&d);
    c->action = Once([&] { event.AddListener(d); });
    EXPECT_EQ(Notify(), "abc");
    EXPECT_EQ(Notify(), "abcd");
}

TEST_F(EventProviderTest, AnInnerNotificationRunsTheOthersAndEndsTheOuterOne) {
    b->action = [&] { event.Notify(); };
    EXPECT_EQ(Notify(), "abac");
    EXPECT_EQ(Notify(), "abac") << "the running marks must be gone";
}

TEST_F(EventProviderTest, AnInnerListenerMayDeleteTheListenersOfOuterNotifications) {
    // a runs in the first notification, b in the second, and c, in the third, deletes them both.
    a->action = Once([&] { event.Notify(); });
    b->action = Once([&] { event.Notify(); });
    c->action = Once([&] {
        for (auto* listener : {&a, &b}) {
            ICommand* command = listener->release();
            event.RemoveListener(command, true);
        }
        event.AddListener(d);
    });
    EXPECT_EQ(Notify(), "abc");
    EXPECT_EQ(Notify(), "cd");
}

TEST_F(EventProviderTest, AListenerMayDestroyTheEvent) {
    auto owned = std::make_unique<CEventProvider>();
    owned->AddListener(*a);
    owned->AddListener(*b);
    owned->AddListener(*c);
    a->action = Once([&] { owned->Notify(); });
    b->action = [&] { owned.reset(); };
    owned->Notify();
    EXPECT_EQ(record, "ab");
}

TEST_F(EventProviderTest, ListenersStayWithTheirOwnEvent) {
    CEventProvider copy(event);
    EXPECT_FALSE(copy.HasListeners());
    event = copy;
    EXPECT_EQ(Notify(), "abc");
}

TEST_F(EventProviderTest, CallbackHelperListensWhileItLives) {
    {
        const CoreUtilities::CCallbackHelper callback(event, &d);
        EXPECT_EQ(Notify(), "abcd");
    }
    EXPECT_EQ(Notify(), "abc");
}

TEST_F(EventProviderTest, ChainsOneEventToAnother) {
    CEventProvider source;
    TConstCommand<INotify> chain(&event, &INotify::Notify);
    source.AddListener(chain);
    source.Notify();
    EXPECT_EQ(record, "abc");
}

TEST(ArgEventProvider, PassesItsArgumentAndLetsOuterNotificationsGoOn) {
    struct STarget {
        void First(const std::string& text) { record += "1" + text; }
        void Second(const std::string& text) {
            record += "2" + text;
            event.Notify("'");
            event.RemoveListener(&first);
        }
        void Third(const std::string& text) { record += "3" + text; }

        std::string record;
        TArgEventProvider<const std::string&> event;
        TArgCommand<STarget, const std::string&> first{this, &STarget::First};
    } target;
    TArgCommand second(&target, &STarget::Second);
    TIArgCommand<const std::string&>* third = new TArgCommand(&target, &STarget::Third);
    target.event.AddListener(target.first);
    target.event.AddListener(second);
    target.event.AddListener(third);
    target.event.Notify("");
    EXPECT_EQ(target.record, "121'3'3");

    target.event.RemoveListener(third, true);
    EXPECT_EQ(third, nullptr);
    target.record.clear();
    target.event.Notify("");
    EXPECT_EQ(target.record, "2");
}

TEST(MTEventProvider, ARemovedListenerNoLongerRunsOnAnotherThread) {
    System::CMTEventProvider event;
    std::atomic<bool> stopped = false;
    std::thread notifier([&] {
        while (!stopped)
            event.Notify();
    });
    for (int i = 0; i < 2000; ++i) {
        // The record is not atomic on purpose: the event's lock orders everything.
        std::string record;
        CListener listener(record, 'x');
        // From inside the notification, the same lock again.
        listener.action = [&] {
            event.RemoveListener(&listener);
            event.AddListener(listener);
            record.clear();
        };
        event.AddListener(listener);
        event.Notify();
        event.RemoveListener(&listener);
    }
    stopped = true;
    notifier.join();
    EXPECT_FALSE(event.HasListeners());
}
