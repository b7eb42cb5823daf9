#include <gtest/gtest.h>

#include "platform/appkit/Application.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/Menu.h"
#include "platform/appkit/OffscreenBackend.h"
#include "platform/appkit/Pasteboard.h"
#include "platform/appkit/X11Backend.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Clock.h"
#include "platform/foundation/Values.h"
#include "tests/platform/appkit/VirtualDisplay.h"
#include "tests/platform/appkit/Windows.h"

// Last, since their macros get in the way of others.
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/keysym.h>

#include "tests/platform/appkit/FakeInput.h"

using namespace AppKit;
using Testing::AddView;
using Testing::OpenWindow;

namespace {

struct X11Test : testing::Test {
    static inline std::unique_ptr<VirtualDisplay> display;
    static void SetUpTestSuite() { display = std::make_unique<VirtualDisplay>(); }
    static void TearDownTestSuite() { display = nullptr; }

    AutoreleasePool pool;
    Display* person = nullptr; ///< another connection, as a person's hands and eyes

    void SetUp() override {
        if (display->GetName().empty())
            GTEST_SKIP() << "There is no Xvfb on this machine";
        person = XOpenDisplay(display->GetName().c_str());
        auto backend = X11Backend::Open(display->GetName().c_str());
        ASSERT_TRUE(person && backend);
        Application::Get().SetBackend(std::move(backend));
    }
    void TearDown() override {
        Application::Get().SetBackend(std::make_unique<OffscreenBackend>());
        if (person)
            XCloseDisplay(person);
    }

    /// Until it is so, but no longer than some seconds.
    template <class Condition>
    bool RunUntil(Condition condition) {
        for (int i = 0; i < 500; ++i) {
            if (condition())
                return true;
            Application::Get().RunPass(kDefaultMode, 0.01);
        }
        return false;
    }

    static ::Window GetNumber(Object* window) { return static_cast<AppKit::Window*>(window)->GetBackendWindow()->GetNumber(); }

    void SendButton(Object* window, int type, int x, int y) {
        XEvent event{};
        event.xbutton.type = type;
        event.xbutton.window = GetNumber(window);
        event.xbutton.root = DefaultRootWindow(person);
        event.xbutton.same_screen = True;
        event.xbutton.button = 1;
        const Quartz::IntRectangle frame = static_cast<AppKit::Window*>(window)->GetScreenFrame();
        event.xbutton.x_root = frame.x + x;
        event.xbutton.y_root = frame.y + y;
        XSendEvent(person, event.xbutton.window, False, 0, &event);
        XFlush(person);
    }

    void SendKey(Object* window, KeySym key, unsigned state = 0) {
        for (const int type : {KeyPress, KeyRelease}) {
            XEvent event{};
            event.xkey.type = type;
            event.xkey.display = person;
            event.xkey.window = GetNumber(window);
            event.xkey.root = DefaultRootWindow(person);
            event.xkey.same_screen = True;
            event.xkey.keycode = XKeysymToKeycode(person, key);
            event.xkey.state = state;
            XSendEvent(person, event.xkey.window, False, 0, &event);
        }
        XFlush(person);
    }

    void Use(int type, int detail, int x = 0, int y = 0) { FakeInput(person, type, detail, x, y); }
    void MovePointer(int x, int y) { Use(MotionNotify, 0, x, y); }
    void ClickAt(int x, int y) {
        MovePointer(x, y);
        Use(ButtonPress, 1);
        Use(ButtonRelease, 1);
    }

    /// Runs a menu, in which `action` is what a person does. False when that hasn't closed it.
    bool OpenMenu(const std::function<void()>& action) {
        const Ref<Menu> menu = Make<Menu>();
        menu->AddNewItem(MakeString("Item"), {}, nullptr);
        bool acted = false, gaveUp = false;
        const Ref<Timer> patience = Timer::Create(
            GetTime() + 10, 0,
            [](Timer&, void* flag) {
                *static_cast<bool*>(flag) = true;
                RawInput escape;
                escape.charactersIgnoringModifiers = EncodeCharacter(kEscape);
                Application::ITracker* const tracker = Application::Get().SetTracker(nullptr);
                Application::Get().SetTracker(tracker);
                tracker->OnKey(*Event::Create(kKeyDown, nullptr, {}, escape));
            },
            &gaveUp);
        RunLoop::GetCurrent().AddTimer(*patience, kAllModes);
        Application::Get().SetIdleHandler([&] { return !std::exchange(acted, true) && (action(), true); });
        RunMenu(*menu, {400, 300});
        Application::Get().SetIdleHandler(nullptr);
        RunLoop::GetCurrent().RemoveTimer(*patience);
        return !gaveUp;
    }

    static Object* AddBox(Object* window) {
        Object* const box = AddView("NSButton", Send<Object*>(window, "contentView"_sel), Rect(0, 0, 200, 100));
        Send(box, "setButtonType:"_sel, kSwitchButton);
        return box;
    }

    bool IsOnScreen(Object* window) {
        XWindowAttributes attributes;
        return XGetWindowAttributes(person, GetNumber(window), &attributes) && attributes.map_state == IsViewable;
    }

    ::Window GetFocus() {
        ::Window focus = None;
        int revert = 0;
        XGetInputFocus(person, &focus, &revert);
        return focus;
    }

    unsigned long GetScreenPixel(int x, int y) {
        XImage* const image = XGetImage(person, DefaultRootWindow(person), x, y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long pixel = image ? XGetPixel(image, 0, 0) & 0xffffff : 0;
        if (image)
            XDestroyImage(image);
        return pixel;
    }
};

}

TEST_F(X11Test, WindowsShowOnTheDisplayAndAreUsed) {
    const Ref<> window = OpenWindow(Rect(100, 200, 200, 100));
    Object* const content = Send<Object*>(window.Get(), "contentView"_sel);
    Object* const box = AddView("NSButton", content, Rect(10, 10, 80, 25));
    Send(box, "setButtonType:"_sel, kSwitchButton);
    Object* const field = AddView("NSTextField", content, Rect(10, 50, 100, 23));
    const Quartz::IntRectangle frame = static_cast<AppKit::Window*>(window.Get())->GetScreenFrame();
    EXPECT_EQ(frame, (Quartz::IntRectangle{100, 600 - 200 - 122, 200, 122}));
    EXPECT_TRUE(RunUntil([&] { return GetScreenPixel(frame.x + 105, frame.y + 60) == 0xffffff; })) << "the text field is white";
    EXPECT_TRUE(RunUntil([&] { return Send<bool>(window.Get(), "isKeyWindow"_sel); }));

    SendButton(window, ButtonPress, 20, 100);
    SendButton(window, ButtonRelease, 20, 100);
    EXPECT_TRUE(RunUntil([&] { return Send<int>(box, "state"_sel) == 1; }));

    SendButton(window, ButtonPress, 20, 60);
    SendButton(window, ButtonRelease, 20, 60);
    SendKey(window, XK_h);
    SendKey(window, XK_i, ShiftMask);
    SendKey(window, XK_x);
    SendKey(window, XK_BackSpace);
    EXPECT_TRUE(RunUntil([&] { return GetText(Send<Object*>(field, "stringValue"_sel)) == "hI"; }))
        << GetText(Send<Object*>(field, "stringValue"_sel));

    Send(window.Get(), "setFrameOrigin:"_sel, Point{300, 200});
    EXPECT_TRUE(RunUntil([&] { return GetScreenPixel(frame.x + 200 + 105, frame.y + 60) == 0xffffff; }));
    Send(window.Get(), "orderOut:"_sel, nullptr);
    EXPECT_TRUE(RunUntil([&] { return GetScreenPixel(frame.x + 200 + 105, frame.y + 60) != 0xffffff; }));
}

TEST_F(X11Test, WindowManagersMayMoveAndCloseWindows) {
    const Ref<> window = OpenWindow(Rect(100, 200, 200, 100));
    ASSERT_TRUE(RunUntil([&] { return Send<bool>(window.Get(), "isKeyWindow"_sel); }));
    XMoveWindow(person, GetNumber(window), 50, 60);
    XFlush(person);
    EXPECT_TRUE(RunUntil([&] { return Send<Rect>(window.Get(), "frame"_sel).origin == Point{50, 600 - 60 - 122}; }));

    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = GetNumber(window);
    event.xclient.message_type = XInternAtom(person, "WM_PROTOCOLS", False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = static_cast<long>(XInternAtom(person, "WM_DELETE_WINDOW", False));
    XSendEvent(person, event.xclient.window, False, 0, &event);
    XFlush(person);
    EXPECT_TRUE(RunUntil([&] { return !Send<bool>(window.Get(), "isVisible"_sel); }));
}

TEST_F(X11Test, MenuClosesByWhatIsDoneBesideOurWindows) {
    const Ref<> window = OpenWindow(Rect(0, 500, 200, 100), kBorderless);
    Object* const box = AddBox(window);
    MovePointer(700, 500);
    EXPECT_TRUE(OpenMenu([&] {
        Use(KeyPress, XKeysymToKeycode(person, XK_Escape));
        Use(KeyRelease, XKeysymToKeycode(person, XK_Escape));
    }));
    EXPECT_TRUE(OpenMenu([&] { Use(ButtonPress, 3); }));

    // That button is let go when the menu is gone, and nobody tells us.
    Application::Get().RunDue();
    ASSERT_TRUE(RunUntil([&] {
        return XGrabPointer(person, DefaultRootWindow(person), False, 0, GrabModeAsync, GrabModeAsync, None, None, CurrentTime) ==
               GrabSuccess;
    }));
    Use(ButtonRelease, 3);
    XUngrabPointer(person, CurrentTime);
    ClickAt(50, 50);
    EXPECT_TRUE(RunUntil([&] { return Send<int>(box, "state"_sel) == 1; }));
}

TEST_F(X11Test, PressThatClosesAMenuReachesTheWindowsOfOthers) {
    const ::Window other = XCreateSimpleWindow(person, DefaultRootWindow(person), 0, 0, 50, 50, 0, 0, 0);
    XSelectInput(person, other, ButtonPressMask);
    XMapWindow(person, other);
    EXPECT_TRUE(OpenMenu([&] { ClickAt(20, 20); }));
    XEvent event;
    EXPECT_TRUE(RunUntil([&] { return XCheckTypedWindowEvent(person, other, ButtonPress, &event) != 0; }));
}

TEST_F(X11Test, MenuLetsGoOfAllInputForWhatOpensOverIt) {
    struct SHand {
        X11Test& test;
        Ref<> dialog = OpenWindow(Rect(0, 500, 200, 100), kBorderless);
        Object* box = AddBox(dialog);
        double end = GetTime() + 5;
        bool hasClicked = false;

        void Act() {
            if (Send<int>(box, "state"_sel) == 1 || GetTime() > end) {
                Application::Get().StopModal();
            } else if (!hasClicked && test.IsOnScreen(dialog)) {
                hasClicked = true;
                EXPECT_EQ(XGrabKeyboard(test.person, GetNumber(dialog), False, GrabModeAsync, GrabModeAsync, CurrentTime),
                          GrabSuccess);
                XUngrabKeyboard(test.person, CurrentTime);
                test.ClickAt(50, 50);
            }
        }
    } hand{*this};
    const Ref<Timer> timer = Timer::Create(
        GetTime(), 0.01, [](Timer&, void* info) { static_cast<SHand*>(info)->Act(); }, &hand);
    EXPECT_TRUE(OpenMenu([&] {
        RunLoop::GetCurrent().AddTimer(*timer, kAllModes);
        Application::Get().RunModal(hand.dialog);
        RunLoop::GetCurrent().RemoveTimer(*timer);
    }));
    EXPECT_EQ(Send<int>(hand.box, "state"_sel), 1);
}

TEST_F(X11Test, WindowThatOthersHaveRaisedGetsTheClick) {
    const Ref<> back = OpenWindow(Rect(0, 500, 200, 100), kBorderless), front = OpenWindow(Rect(0, 500, 200, 100), kBorderless);
    Object* const box = AddBox(back);
    ASSERT_TRUE(RunUntil([&] { return IsOnScreen(front); }));
    XRaiseWindow(person, GetNumber(back));
    ClickAt(50, 50);
    EXPECT_TRUE(RunUntil([&] { return Send<int>(box, "state"_sel) == 1; }));
}

/// The button is let go over something else, and nobody tells us.
TEST_F(X11Test, DragIsOverWhenItsWindowIsMinimised) {
    static std::string log;
    Class* const noting = Class::Allocate("DragNotingView", Class::Find("NSView"));
    for (const char* event : {"mouseDown:", "mouseDragged:", "mouseUp:", "mouseCancelled:"})
        noting->AddMethod(
            Selector(event), +[](Object*, Selector selector, Object*) { log += selector.GetText(); });
    noting->Register();
    const ::Window host = XCreateSimpleWindow(person, DefaultRootWindow(person), 0, 0, 200, 100, 0, 0, 0);
    XMapWindow(person, host);
    XSync(person, False);
    const auto wrapper = Make<AppKit::Window>();
    wrapper->InitWithHostWindow(HostWindow::Adopt(host));

    for (const bool liesInHost : {false, true}) {
        SCOPED_TRACE(liesInHost);
        const Ref<> window = OpenWindow(Rect(0, 500, 200, 100), kBorderless);
        AddView("DragNotingView", Send<Object*>(window.Get(), "contentView"_sel), Rect(0, 0, 200, 100));
        if (liesInHost)
            wrapper->AddChild(window, kAbove);
        ASSERT_TRUE(RunUntil([&] { return IsOnScreen(window); }));
        log.clear();
        MovePointer(50, 50);
        Use(ButtonPress, 1);
        MovePointer(50, 40);
        ASSERT_TRUE(RunUntil([&] { return log == "mouseDown:mouseDragged:"; })) << log;

        const ::Window minimised = liesInHost ? host : GetNumber(window);
        XUnmapWindow(person, minimised);
        XSync(person, False);
        // A host can tell that the user has let go of a control, even if the window never comes back.
        EXPECT_TRUE(!liesInHost || RunUntil([&] { return log.ends_with("mouseCancelled:"); }));
        Use(ButtonRelease, 1);
        MovePointer(50, 90);
        XMapWindow(person, minimised);
        ASSERT_TRUE(RunUntil([&] { return IsOnScreen(window); }));
        MovePointer(50, 80);
        int passes = 0;
        RunUntil([&] { return ++passes > 30; });
        EXPECT_EQ(log, "mouseDown:mouseDragged:mouseCancelled:");
        wrapper->RemoveChild(window);
    }
}

TEST_F(X11Test, KeyboardComesToRestAfterQuickChanges) {
    static int changes;
    Class* const counting = Class::Allocate("KeyCountingWindow", Class::Find("NSWindow"));
    counting->AddMethod(
        "becomeKeyWindow"_sel, +[](Object*, Selector) { ++changes; });
    counting->Register();
    const Ref<> first = OpenWindow(Rect(0, 0, 100, 100)), second = OpenWindow(Rect(200, 0, 100, 100));
    ASSERT_TRUE(RunUntil([&] { return GetFocus() == GetNumber(second); }));
    SetClass(first, counting);
    SetClass(second, counting);
    changes = 0;
    for (Object* const window : {first.Get(), second.Get(), first.Get()})
        Send(window, "makeKeyWindow"_sel);
    int passes = 0;
    EXPECT_TRUE(RunUntil([&] { return ++passes > 30 && GetFocus() == GetNumber(first); }));
    EXPECT_EQ(changes, 3);

    // It isn't fetched back from where a person has put it.
    XSetInputFocus(person, GetNumber(second), RevertToParent, CurrentTime);
    XSetInputFocus(person, DefaultRootWindow(person), RevertToParent, CurrentTime);
    XSync(person, False);
    passes = 0;
    EXPECT_TRUE(RunUntil([&] { return changes == 4 && ++passes > 30; }));
    EXPECT_EQ(Application::Get().GetKey(), nullptr);
    EXPECT_EQ(GetFocus(), DefaultRootWindow(person));
}

/// Several plug-ins have a connection each, and go in any order. The host has a handler of its own.
TEST_F(X11Test, ErrorsStayWithTheirConnection) {
    static int hostErrors;
    hostErrors = 0;
    const XErrorHandler before = XSetErrorHandler([](Display*, XErrorEvent*) { return ++hostErrors, 0; });
    auto first = X11Backend::Open(display->GetName().c_str());
    const auto second = X11Backend::Open(display->GetName().c_str());
    first = nullptr;
    const ::Window gone = XCreateSimpleWindow(person, DefaultRootWindow(person), 0, 0, 1, 1, 0, 0, 0);
    XDestroyWindow(person, gone);
    XSync(person, False);
    EXPECT_FALSE(second->AdoptWindow(gone));
    EXPECT_EQ(hostErrors, 0);
    XMapWindow(person, gone);
    XSync(person, False);
    EXPECT_EQ(hostErrors, 1);
    XSetErrorHandler(before);
}

TEST_F(X11Test, ClipboardIsSharedWithOtherPrograms) {
    Object* const board = Send<Object*>(Class::Find("NSPasteboard"), "generalPasteboard"_sel);
    Send<int>(board, "declareTypes:owner:"_sel, Array::Create({String::Create("preset")}), nullptr);
    const std::string large(300000, 'x');
    Send<bool>(board, "setData:forType:"_sel, Data::Create(large.data(), large.size()), String::Create("preset"));

    // Another plug-in's copy of this layer, on the same thread.
    const auto other = X11Backend::Open(display->GetName().c_str());
    std::optional<IBackend::Clipboard> content = other->GetClipboard();
    ASSERT_TRUE(content && content->size() == 1);
    EXPECT_EQ(content->front().first, "preset");
    EXPECT_EQ(content->front().second, large);
    EXPECT_FALSE(other->GetClipboard()) << "nothing new";

    const int before = Send<int>(board, "changeCount"_sel);
    other->SetClipboard({{kTextPasteboardType, "from elsewhere"}});
    EXPECT_EQ(Send<int>(board, "changeCount"_sel), before + 1);
    EXPECT_EQ(Pasteboard::GetGeneral().GetPlainText(), "from elsewhere");

    // A program that knows nothing of this layer asks for the text.
    Pasteboard::GetGeneral().SetPlainText("to elsewhere");
    const ::Window asker = XCreateSimpleWindow(person, DefaultRootWindow(person), 0, 0, 1, 1, 0, 0, 0);
    const Atom property = XInternAtom(person, "ANSWER", False);
    XConvertSelection(person, XInternAtom(person, "CLIPBOARD", False), XInternAtom(person, "UTF8_STRING", False), property, asker,
                      CurrentTime);
    XFlush(person);
    XEvent event;
    ASSERT_TRUE(RunUntil([&] { return XCheckTypedWindowEvent(person, asker, SelectionNotify, &event) != 0; }));
    XTextProperty text;
    ASSERT_TRUE(XGetTextProperty(person, asker, &text, property));
    EXPECT_STREQ(reinterpret_cast<char*>(text.value), "to elsewhere");
    XFree(text.value);
}

TEST_F(X11Test, WindowManagersLearnWhatAnEditorsWindowsStayInFrontOf) {
    const ::Window managed = XCreateSimpleWindow(person, DefaultRootWindow(person), 40, 50, 300, 200, 0, 0, 0);
    const Atom state = XInternAtom(person, "WM_STATE", False);
    const long normal[] = {1, 0};
    XChangeProperty(person, managed, state, state, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(normal), 2);
    const ::Window place = XCreateSimpleWindow(person, managed, 0, 0, 300, 200, 0, 0, 0);
    XSync(person, False);

    const Ref<> editor = OpenWindow(Rect(40, 350, 300, 200), kBorderless), tool = OpenWindow(Rect(0, 0, 50, 50));
    Send(tool.Get(), "setOwnerWindow:"_sel, editor);
    const auto staysInFrontOf = [&](::Window expected) {
        ::Window owner = 0;
        return RunUntil([&] { return XGetTransientForHint(person, GetNumber(tool), &owner) && owner == expected; });
    };
    EXPECT_TRUE(staysInFrontOf(GetNumber(editor)));
    const auto wrapper = Make<AppKit::Window>();
    wrapper->InitWithHostWindow(HostWindow::Adopt(place));
    wrapper->AddChild(editor, kAbove);
    EXPECT_TRUE(staysInFrontOf(managed));
    wrapper->RemoveChild(editor);
}

/// As an editor lives in a host's window, which the host moves, hides and types into.
TEST_F(X11Test, ChildFollowsTheWindowOfAHost) {
    const ::Window host = XCreateSimpleWindow(person, DefaultRootWindow(person), 40, 50, 300, 200, 0, 0, 0);
    XSelectInput(person, host, KeyPressMask);
    XMapWindow(person, host);
    XSync(person, False);

    const Ref<HostWindow> reference = HostWindow::Adopt(host);
    const Ref<> wrapper =
        Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSWindow"), "alloc"_sel), "initWithWindowRef:"_sel, reference));
    Send(wrapper.Get(), "setReleasedWhenClosed:"_sel, false);
    EXPECT_EQ(Send<Rect>(wrapper.Get(), "frame"_sel), Rect(40, 600 - 50 - 200, 300, 200));
    EXPECT_EQ(Send<Object*>(wrapper.Get(), "windowRef"_sel), reference);
    const Ref<> editor = OpenWindow(Rect(40, 350, 300, 200), kBorderless);
    Send(wrapper.Get(), "addChildWindow:ordered:"_sel, editor, kAbove);
    const auto liesInHost = [&] {
        ::Window child = 0;
        int x = 0, y = 0;
        XTranslateCoordinates(person, GetNumber(editor), host, 0, 0, &x, &y, &child);
        return child == GetNumber(editor) && x == 0 && y == 0;
    };
    EXPECT_TRUE(RunUntil(liesInHost));

    XMoveWindow(person, host, 100, 80);
    XFlush(person);
    EXPECT_TRUE(RunUntil([&] { return Send<Rect>(editor.Get(), "frame"_sel) == Rect(100, 600 - 80 - 200, 300, 200); }));
    EXPECT_TRUE(liesInHost());
    XUnmapWindow(person, host);
    XFlush(person);
    EXPECT_TRUE(RunUntil([&] { return !Send<bool>(editor.Get(), "isVisible"_sel); }));
    XMapWindow(person, host);
    XFlush(person);
    EXPECT_TRUE(RunUntil([&] { return Send<bool>(editor.Get(), "isVisible"_sel); }));

    RawInput key;
    key.type = EInput::KeyPressed;
    key.systemKey = XKeysymToKeycode(person, XK_space);
    Send(wrapper.Get(), "sendEvent:"_sel, Event::Create(kKeyDown, nullptr, {}, key));
    XEvent event;
    EXPECT_TRUE(
        RunUntil([&] { return XCheckTypedWindowEvent(person, host, KeyPress, &event) && event.xkey.keycode == key.systemKey; }));

    const ::Window document = XCreateSimpleWindow(person, DefaultRootWindow(person), 0, 0, 30, 30, 0, 0, 0);
    XSelectInput(person, document, KeyPressMask);
    EXPECT_FALSE(reference->PassKeyToDocumentWindow(Event::Create(kKeyDown, nullptr, {}, key)));
    XSetTransientForHint(person, host, document);
    XSync(person, False);
    EXPECT_TRUE(reference->PassKeyToDocumentWindow(Event::Create(kKeyDown, nullptr, {}, key)));
    EXPECT_TRUE(RunUntil([&] { return XCheckTypedWindowEvent(person, document, KeyPress, &event) != 0; }));

    XDestroyWindow(person, host);
    XFlush(person);
    Send(wrapper.Get(), "removeChildWindow:"_sel, editor);
}
