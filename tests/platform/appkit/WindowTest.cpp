#include <gtest/gtest.h>

#include "platform/appkit/Alert.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/FilePanel.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/Menu.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"
#include "tests/platform/appkit/Windows.h"

using namespace AppKit;
using Testing::AddView;
using Testing::OpenWindow;

namespace {

using Log = std::vector<std::string>;
Log notes;

/// Writes down the notifications and messages that a window's owner gets.
Class* GetObserverClass() {
    if (Class* const found = Class::Find("WindowObserver"))
        return found;
    Class* const made = Class::Allocate("WindowObserver", nullptr);
    made->AddMethod(
        "onNotification:"_sel,
        +[](Object*, Selector, Object* notification) { notes.push_back(GetText(Send<Object*>(notification, "name"_sel))); });
    made->AddMethod(
        "stopModal:"_sel, +[](Object*, Selector, Object*) { Send(&Application::Get(), "stopModal"_sel); });
    made->Register();
    return made;
}

struct WindowTest : testing::Test {
    Driver driver{800, 600};
    AutoreleasePool pool;
    Ref<> observer = Ref<>::Adopt(GetObserverClass()->CreateInstance());

    WindowTest() { notes.clear(); }
    ~WindowTest() { RemoveObserver(observer); }

    void Observe(const char* name, Object* window) { AddObserver(observer, "onNotification:"_sel, name, window); }
    Log TakeNotes() { return std::exchange(notes, {}); }
};

}

TEST_F(WindowTest, FramesCountFromTheLowerLeftAndTellRealChanges) {
    const Ref<> window = OpenWindow(Rect(100, 50, 200, 100));
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(100, 50, 200, 122));
    EXPECT_EQ(Send<Rect>(window.Get(), "contentRectForFrameRect:"_sel, Rect(0, 0, 50, 50)), Rect(0, 0, 50, 28));
    EXPECT_EQ(Send<Rect>(Class::Find("NSWindow"), "contentRectForFrameRect:styleMask:"_sel, Rect(0, 0, 50, 50), kBorderless),
              Rect(0, 0, 50, 50));
    Observe(kWindowDidMove, window);
    Observe(kWindowDidResize, window);
    Send(window.Get(), "setFrameOrigin:"_sel, Point{100, 50});
    EXPECT_EQ(TakeNotes(), Log{});
    Send(window.Get(), "setFrameTopLeftPoint:"_sel, Point{10, 200});
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(10, 78, 200, 122));
    EXPECT_EQ(TakeNotes(), Log{kWindowDidMove});
    Send(window.Get(), "setFrame:display:"_sel, Rect(10, 78, 300, 222), true);
    EXPECT_EQ(TakeNotes(), Log{kWindowDidResize});
    EXPECT_EQ(Send<Rect>(Send<Object*>(window.Get(), "contentView"_sel), "frame"_sel), Rect(0, 0, 300, 200));
    Send(window.Get(), "setContentSize:"_sel, Size{100, 100});
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(10, 178, 100, 122)) << "the top stays";
    EXPECT_EQ(Send<Point>(window.Get(), "convertBaseToScreen:"_sel, Point{5, 6}), (Point{15, 184}));
    EXPECT_EQ(Send<Point>(window.Get(), "convertScreenToBase:"_sel, Point{15, 184}), (Point{5, 6}));
}

TEST_F(WindowTest, TitleBarMovesAndCloses) {
    const Ref<> window = OpenWindow(Rect(100, 50, 200, 100));
    Observe(kWindowWillClose, window);
    driver.Drag(window, 100, 10, 130, 30);
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(130, 30, 200, 122));
    driver.Press();
    driver.Release();
    EXPECT_TRUE(Send<bool>(window.Get(), "isVisible"_sel));
    driver.Click(window, 13, 10);
    EXPECT_FALSE(Send<bool>(window.Get(), "isVisible"_sel));
    EXPECT_EQ(TakeNotes(), Log{kWindowWillClose});
    EXPECT_EQ(window->GetReferenceCount(), 1);
}

TEST_F(WindowTest, ClosingReleasesOnceAndOnlyWhenAsked) {
    const Ref<> window = OpenWindow(Rect(100, 50, 200, 100));
    Send(window.Get(), "setReleasedWhenClosed:"_sel, true);
    Retain(window.Get());
    Send(window.Get(), "close"_sel);
    driver.RunUntilIdle();
    EXPECT_EQ(window->GetReferenceCount(), 1);
}

TEST_F(WindowTest, ChildrenFollowTheirParent) {
    const Ref<> parent = OpenWindow(Rect(100, 100, 200, 100));
    const Ref<> child = OpenWindow(Rect(120, 120, 50, 50), kBorderless);
    Send(parent.Get(), "addChildWindow:ordered:"_sel, child, kAbove);
    EXPECT_EQ(Send<Object*>(child.Get(), "parentWindow"_sel), parent);
    Send(parent.Get(), "setFrameOrigin:"_sel, Point{110, 90});
    EXPECT_EQ(Send<Rect>(child.Get(), "frame"_sel), Rect(130, 110, 50, 50));
    Send(parent.Get(), "setContentSize:"_sel, Size{200, 150});
    EXPECT_EQ(Send<Rect>(child.Get(), "frame"_sel), Rect(130, 110, 50, 50)) << "as far from the top as before";

    Send(parent.Get(), "orderFront:"_sel, nullptr);
    EXPECT_EQ(Application::Get().GetOrder().front(), child.Get()) << "stays above";
    Send(parent.Get(), "orderOut:"_sel, nullptr);
    EXPECT_FALSE(Send<bool>(child.Get(), "isVisible"_sel));
    Send(parent.Get(), "orderFront:"_sel, nullptr);
    EXPECT_TRUE(Send<bool>(child.Get(), "isVisible"_sel));
    Send(child.Get(), "orderOut:"_sel, nullptr);
    Send(parent.Get(), "orderOut:"_sel, nullptr);
    Send(parent.Get(), "orderFront:"_sel, nullptr);
    EXPECT_FALSE(Send<bool>(child.Get(), "isVisible"_sel)) << "it was hidden by itself";
    Send(parent.Get(), "removeChildWindow:"_sel, child);
    EXPECT_EQ(Send<Object*>(child.Get(), "parentWindow"_sel), nullptr);
    EXPECT_EQ(child->GetReferenceCount(), 1);
}

TEST_F(WindowTest, LevelsDecideWhatLiesAbove) {
    const Ref<> high = OpenWindow(Rect(100, 100, 200, 100));
    Send(high.Get(), "setLevel:"_sel, GetWindowLevel(13));
    const Ref<> low = OpenWindow(Rect(100, 100, 200, 100));
    EXPECT_EQ(Application::Get().GetOrder().front(), high.Get());
    Send(high.Get(), "setLevel:"_sel, kNormalLevel);
    EXPECT_EQ(Application::Get().GetOrder().front(), high.Get());
    Send(low.Get(), "orderFront:"_sel, nullptr);
    EXPECT_EQ(Application::Get().GetOrder().front(), low.Get());
    Send(low.Get(), "orderWindow:relativeTo:"_sel, kBelow, Send<int>(high.Get(), "windowNumber"_sel));
    EXPECT_EQ(Application::Get().GetOrder().front(), high.Get());
}

TEST_F(WindowTest, PressActivatesAWindowAndCountsOnlyWhereItMay) {
    const Ref<> first = OpenWindow(Rect(0, 0, 100, 100));
    Object* const button = AddView("NSButton", Send<Object*>(first.Get(), "contentView"_sel), Rect(10, 10, 80, 25));
    Send(button, "setButtonType:"_sel, kSwitchButton);
    const Ref<> second = OpenWindow(Rect(200, 0, 100, 100));
    EXPECT_TRUE(Send<bool>(second.Get(), "isKeyWindow"_sel));
    driver.Click(button);
    EXPECT_TRUE(Send<bool>(first.Get(), "isKeyWindow"_sel));
    EXPECT_EQ(Send<int>(button, "state"_sel), 1) << "controls take the first click, too";
    Send(first.Get(), "orderOut:"_sel, nullptr);
    EXPECT_EQ(Send<Object*>(&Application::Get(), "keyWindow"_sel), second);
}

TEST_F(WindowTest, ModalRunKeepsOthersOutAndEndsWithItsWindow) {
    const Ref<> other = OpenWindow(Rect(0, 0, 100, 100));
    Object* const outside = AddView("NSButton", Send<Object*>(other.Get(), "contentView"_sel), Rect(10, 10, 80, 25));
    Send(outside, "setButtonType:"_sel, kSwitchButton);
    const Ref<> dialog = OpenWindow(Rect(200, 0, 100, 100));
    Object* const inside = AddView("NSButton", Send<Object*>(dialog.Get(), "contentView"_sel), Rect(10, 10, 80, 25));
    Send(inside, "setTarget:"_sel, observer);
    Send(inside, "setAction:"_sel, "stopModal:"_sel);

    int ticks = 0;
    const Ref<Timer> timer = Timer::Create(
        GetTime() + 1, 1, [](Timer&, void* count) { ++*static_cast<int*>(count); }, &ticks);
    RunLoop::GetCurrent().AddTimer(*timer, kAllModes);
    driver.Then([&] { driver.Click(outside); });
    driver.Then([&] { driver.Wait(3); });
    driver.Then([&] { driver.Click(inside); });
    EXPECT_EQ(Send<int>(&Application::Get(), "runModalForWindow:"_sel, dialog), kModalStopped);
    EXPECT_EQ(Send<int>(outside, "state"_sel), 0);
    EXPECT_GE(ticks, 3);
    RunLoop::GetCurrent().RemoveTimer(*timer);
    driver.Click(outside);
    EXPECT_EQ(Send<int>(outside, "state"_sel), 1);

    driver.Then([&] { driver.Click(dialog, 13, 10); });
    EXPECT_EQ(Send<int>(&Application::Get(), "runModalForWindow:"_sel, dialog), kModalAborted);
}

/// A dialog as frameworks make them: it watches itself, forwards its keys to its owner, and goes when it is closed.
TEST_F(WindowTest, NestedRunsEndWhenTheHostWantsItsThreadBack) {
    static bool mayWait;
    mayWait = true;
    Application& application = Application::Get();
    application.SetHostCheck([] { return mayWait; });
    const Ref<> outer = OpenWindow({0, 0, 100, 100}), inner = OpenWindow({50, 50, 100, 100});
    const Ref<Menu> menu = Make<Menu>();
    menu->AddNewItem(MakeString("One"), {}, nullptr);
    driver.Then([&] { EXPECT_EQ(application.RunModal(inner), kModalAborted); });
    driver.Then([&] { EXPECT_FALSE(RunMenu(*menu, {100, 100})); });
    driver.Then([] { mayWait = false; });
    EXPECT_EQ(application.RunModal(outer), kModalAborted);
    EXPECT_FALSE(mayWait);
    application.SetHostCheck(nullptr);
}

/// Timers and scripts ask whenever they like, and what they interrupt can't return before they have.
TEST_F(WindowTest, WhatOpensLastIsTheOnlyMenuAndCanBeAnswered) {
    const Ref<Menu> menu = Make<Menu>(), submenu = Make<Menu>(), other = Make<Menu>();
    menu->SetSubmenu(submenu, menu->AddNewItem(MakeString("More"), {}, nullptr));
    submenu->AddNewItem(MakeString("Deep"), {}, nullptr);
    other->AddNewItem(MakeString("Other"), {}, nullptr);
    const Ref<Alert> alert = Make<Alert>();
    const Ref<SavePanel> panel = Make<SavePanel>();
    const std::function<void()> inner[] = {
        [&] {
            driver.AnswerAlert("OK");
            EXPECT_EQ(alert->RunModal(), Alert::kFirstButton);
        },
        [&] {
            driver.ChooseFile("/tmp/unlikely.name");
            EXPECT_EQ(panel->Run(nullptr, nullptr), 1);
        },
        [&] {
            driver.ChooseFromMenu("Other");
            EXPECT_TRUE(RunMenu(*other, {100, 100}));
        },
    };
    const std::size_t windows = Application::Get().GetOrder().size();
    for (const std::function<void()>& open : inner) {
        driver.MoveTo(nullptr, 0, 0);
        driver.Then([&] {
            driver.MoveTo(Application::Get().GetOrder().front(), 30, 10);
            ASSERT_EQ(GetOpenMenus().size(), 2u);
            open();
            EXPECT_EQ(Application::Get().GetOrder().size(), windows) << "nothing is left of the menu that was there";
        });
        EXPECT_FALSE(RunMenu(*menu, {100, 300}));
    }

    // What was chosen in the same moment counts.
    const Ref<Timer> timer = Timer::Create(
        GetTime(), 0, [](Timer&, void* box) { static_cast<Alert*>(box)->RunModal(); }, alert.Get());
    driver.Then([&] {
        driver.Type(kDownArrow);
        driver.AnswerAlert("OK");
        RunLoop::GetCurrent().AddTimer(*timer, kAllModes);
        driver.Type(kReturn);
    });
    EXPECT_EQ(RunMenu(*other, {100, 300}).Get(), other->GetItem(0));
}

TEST_F(WindowTest, DragUnderWayChoosesNothingFromAMenuThatOpens) {
    const Ref<Menu> menu = Make<Menu>();
    menu->AddNewItem(MakeString("One"), {}, nullptr);
    for (const int distance : {0, 50}) {
        driver.MoveTo(nullptr, 100 - distance, 290);
        driver.Press();
        driver.MoveTo(nullptr, 100, 290);
        driver.Then([&] {
            driver.MoveTo(Application::Get().GetOrder().front(), 30, 10);
            driver.Release();
            driver.Then([&] { driver.Type(kEscape); });
        });
        EXPECT_EQ(RunMenu(*menu, {100, 300}).Get(), distance ? nullptr : menu->GetItem(0));
    }
}

TEST_F(WindowTest, DialogForwardsKeysAndGoesWithItsModalRun) {
    static Object* owner;
    Class* const made = Class::Allocate("Dialog", Class::Find("NSWindow"));
    made->AddMethod(
        "keyDown:"_sel, +[](Object* self, Selector, Object* event) {
            if (static_cast<Event*>(event)->GetKey() == kEscape)
                Send(self, "close"_sel);
            else
                Send(owner, "sendEvent:"_sel, event);
        });
    made->AddMethod(
        "onWillClose:"_sel, +[](Object* self, Selector, Object*) {
            notes.push_back("will close");
            RemoveObserver(self);
            Send(&Application::Get(), "stopModal"_sel);
        });
    made->AddMethod(
        "dealloc"_sel, +[](Object* self, Selector selector) {
            notes.push_back("dealloc");
            SendFrom(Class::Find("NSWindow"), self, selector);
        });
    made->Register();
    const Ref<> ownerWindow = OpenWindow(Rect(0, 0, 100, 100));
    owner = ownerWindow;
    Object* const field = AddView("NSTextField", Send<Object*>(owner, "contentView"_sel), Rect(10, 10, 80, 25));
    Send<bool>(owner, "makeFirstResponder:"_sel, field);

    Object* const dialog = made->CreateInstance();
    Send<Object*>(dialog, "initWithContentRect:styleMask:backing:defer:"_sel, Rect(200, 0, 100, 100), kTitled | kClosable, 2, true);
    AddObserver(dialog, "onWillClose:"_sel, kWindowWillClose, dialog);
    driver.Then([&] { driver.Type("a"); });
    driver.Then([&] { driver.Type(kEscape); });
    EXPECT_EQ(Send<int>(&Application::Get(), "runModalForWindow:"_sel, dialog), kModalStopped);
    EXPECT_EQ(GetText(Send<Object*>(field, "stringValue"_sel)), "a") << "once";
    EXPECT_EQ(TakeNotes(), (Log{"will close", "dealloc"}));
    EXPECT_TRUE(Send<bool>(owner, "isKeyWindow"_sel));
    driver.RunUntilIdle();
    EXPECT_TRUE(Class::Dispose(made));
}

TEST_F(WindowTest, AlertAnswersWithTheButtonsNumber) {
    const auto make = [](std::initializer_list<const char*> buttons) {
        const Ref<> alert = Ref<>::Adopt(Create("NSAlert"));
        Send(alert.Get(), "setMessageText:"_sel, MakeString("Preset"));
        Send(alert.Get(), "setInformativeText:"_sel, MakeString("Save it?"));
        for (const char* button : buttons)
            Send<Object*>(alert.Get(), "addButtonWithTitle:"_sel, MakeString(button));
        return alert;
    };
    driver.AnswerAlert("No");
    EXPECT_EQ(Send<int>(make({"Yes", "No", "Cancel"}).Get(), "runModal"_sel), 1001);
    EXPECT_EQ(driver.GetShown(), Log{"Preset: Save it?"});
    driver.Then([&] { driver.Type(kReturn); });
    EXPECT_EQ(Send<int>(make({"Yes", "No", "Cancel"}).Get(), "runModal"_sel), 1000);
    driver.Then([&] { driver.Type(kEscape); });
    EXPECT_EQ(Send<int>(make({"Yes", "No", "Cancel"}).Get(), "runModal"_sel), 1002);
    driver.AnswerAlert("OK");
    EXPECT_EQ(Send<int>(make({}).Get(), "runModal"_sel), 1000);

    // As a box that closes itself after some time does it.
    const Ref<> alert = make({"Yes"});
    const Ref<Timer> timer = Timer::Create(
        GetTime() + 5, 0,
        [](Timer&, void* info) {
            Object* const window = Send<Object*>(static_cast<Object*>(info), "window"_sel);
            Send(&Application::Get(), "endSheet:returnCode:"_sel, window, -1);
            Send(window, "orderOut:"_sel, nullptr);
            Send(window, "close"_sel);
        },
        alert.Get());
    RunLoop::GetCurrent().AddTimer(*timer, kAllModes);
    EXPECT_EQ(Send<int>(alert.Get(), "runModal"_sel), -1);
}

TEST_F(WindowTest, AlertCanAlwaysBeSeenAndAnswered) {
    const Ref<> editor = OpenWindow(Rect(0, 0, 800, 570));
    Send(editor.Get(), "setLevel:"_sel, kScreenSaverLevel);
    std::string report;
    for (int line = 0; line < 100; ++line)
        report += "~/Library/Preferences/Tarvel/Dynamics/Stereo/Skins/Downloaded/default.xml, line " + std::to_string(line) +
                  ": no such element\n";
    const Ref<Alert> alert = Make<Alert>();
    alert->SetMessage(MakeString("The skin has errors"));
    alert->SetInformation(MakeString(report));
    Window* const panel = Cast<Window>(alert->GetWindow());
    driver.Then([&] {
        driver.Capture(panel, testing::TempDir() + "LongAlert.png");
        EXPECT_EQ(Application::Get().GetOrder().front(), panel);
        EXPECT_EQ(Intersect(panel->GetFrame(), Rect(0, 0, 800, 600)), panel->GetFrame());

        // The system gives the keyboard to the window behind it.
        RawInput focus;
        focus.type = EInput::FocusLost;
        focus.window = panel->GetBackendWindow();
        driver.GetBackend().Post(focus);
        driver.Type(kReturn);
    });
    EXPECT_EQ(alert->RunModal(), Alert::kFirstButton);
}

TEST_F(WindowTest, UpdatesArePostedForHiddenWindowsToo) {
    const Ref<> window = OpenWindow(Rect(0, 0, 100, 100));
    Send(window.Get(), "orderOut:"_sel, nullptr);
    Observe(kWindowDidUpdate, window);
    driver.RunUntilIdle();
    EXPECT_FALSE(TakeNotes().empty());
}

TEST_F(WindowTest, HostWindowIsPlacedFromTheTopLeft) {
    const Ref<HostWindow> reference = HostWindow::Create(6, {10, 20, 300, 200});
    const Ref<> window =
        Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSWindow"), "alloc"_sel), "initWithWindowRef:"_sel, reference));
    EXPECT_FALSE(Send<bool>(window.Get(), "isVisible"_sel));
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(10, 380, 300, 200));
    reference->SetSize(100, 50);
    reference->MoveTo(30, 40, true);
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(30, 510, 100, 50));
    reference->Show(true);
    EXPECT_TRUE(Send<bool>(window.Get(), "isVisible"_sel));
}

TEST_F(WindowTest, ColoursGiveTheirBytesBack) {
    for (int byte = 0; byte < 256; ++byte) {
        const float component = static_cast<float>(byte) * 0.003921569f;
        Object* const color = Send<Object*>(Class::Find("NSColor"), "colorWithCalibratedRed:green:blue:alpha:"_sel, component, 0.0f,
                                            1.0f, 1.0f);
        EXPECT_EQ(static_cast<int>(Send<float>(color, "redComponent"_sel) * 255), byte);
    }
}

TEST_F(WindowTest, CursorsAreSharedAndGiveWayToTheArrow) {
    const Ref<> window = OpenWindow(Rect(0, 0, 100, 100));
    Object* const hand = Send<Object*>(Class::Find("NSCursor"), "pointingHandCursor"_sel);
    EXPECT_EQ(hand, Send<Object*>(Class::Find("NSCursor"), "pointingHandCursor"_sel));
    Send(hand, "set"_sel);
    EXPECT_EQ(driver.GetBackend().GetCursor(), ECursorShape::PointingHand);
    EXPECT_EQ(Send<Object*>(Class::Find("NSCursor"), "currentCursor"_sel), hand);
    driver.MoveTo(window, 50, 50);
    EXPECT_EQ(driver.GetBackend().GetCursor(), ECursorShape::Arrow);
}
