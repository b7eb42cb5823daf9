#include <algorithm>
#include <chrono>
#include <cmath>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>
#include <random>
#include <thread>

#include "host/EditorWindow.h"
#include "tests/bundles/Insert.h"
#include "tests/bundles/Track.h"
#include "tests/host/TemporaryFolder.h"
#include "tests/platform/appkit/VirtualDisplay.h"

// Last, since their macros get in the way of others.
#include <X11/Xlib.h>

#include "tests/platform/appkit/FakeInput.h"

using namespace Host;

namespace {

constexpr int32_t kBlock = 256;

/// A product with its editor open.
struct SEditing {
    explicit SEditing(const char* path) : bundle(path) {}

    /// The bundle has its own clock, so this takes real time; but no more than it needs.
    template <typename Condition>
    bool RunUntil(Condition condition) {
        for (int i = 0; i < 6000 && !condition(); ++i) {
            bundle.RunMainLoop();
            for (const ControlEvent& event : insert.EchoValues())
                events.push_back(event);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return condition();
    }

    std::vector<uint32_t> GetPixels() const {
        SRTASPicture picture{};
        EXPECT_EQ(insert.Call(kRTASGetEditorPicture, &picture), kRTASSuccess);
        return {picture.pixels, picture.pixels + picture.width * picture.height};
    }

    Bundle bundle;
    Insert insert{bundle};
    std::atomic<bool> stop{false};
    std::optional<EditorWindow> window{std::in_place, bundle, insert, stop};
    std::vector<ControlEvent> events;
};

/// Where the bundles that are loaded from now on show their windows; "" for nowhere.
void UseDisplay(const std::string& name) {
    setenv("DISPLAY", name.c_str(), 1);
}

std::vector<Window> GetChildren(Display* display, Window window) {
    Window root = 0, parent = 0, *children = nullptr;
    unsigned count = 0;
    XQueryTree(display, window, &root, &parent, &children, &count);
    const std::vector<Window> result(children, children + count);
    XFree(children);
    return result;
}

/// Once it can be clicked.
Window FindEditor(Display* person, SEditing& product) {
    std::vector<Window> children;
    const auto isShown = [&] {
        children = GetChildren(person, product.window->GetNumber());
        XWindowAttributes attributes{};
        return children.size() == 1 && XGetWindowAttributes(person, children[0], &attributes) && attributes.map_state == IsViewable;
    };
    return product.RunUntil(isShown) ? children[0] : 0;
}

/// The state of a new instance with another skin. Its length stays, since its header tells it.
std::vector<char> WithSkin(std::vector<char> state, const std::string& path) {
    constexpr std::string_view first = "<inputStrings/>", last = "changedSincePresetLoaded=\"0\"";
    const auto begin = std::ranges::search(state, first).begin();
    const auto end = std::search(begin, state.end(), last.begin(), last.end()) + last.size();
    std::string text = "<GUI version=\"1\" useDefault=\"0\" skinFile=\"" + path + "\"";
    text.resize(end - begin, ' ');
    std::ranges::copy(text, begin);
    return state;
}

}

TEST(Editor, FollowsAutomationAndGoesWithItsBundle) {
    UseDisplay("");
    for (int round = 0; round < 2; ++round) {
        {
            SEditing products[] = {SEditing(STEREO_PLUGIN), SEditing(MONO_PLUGIN)};
            for (SEditing& product : products) {
                const std::vector<uint32_t> before = product.GetPixels();
                ASSERT_GT(before.size(), 400u * 300u);
                product.insert.Set("Attack", "100");
                EXPECT_TRUE(product.RunUntil([&] { return product.GetPixels() != before; }));
                EXPECT_TRUE(product.events.empty()) << "what the host automates must not come back as the user's";
            }
        }
        EXPECT_FALSE(IsLoaded(STEREO_PLUGIN));
        EXPECT_FALSE(IsLoaded(MONO_PLUGIN));
    }
}

TEST(Editor, ComesAndGoesWhileSoundRunsAndSessionsAreRestored) {
    UseDisplay("");
    SEditing product(STEREO_PLUGIN);
    Insert& insert = product.insert;
    insert.Set("Enable History", "On");
    const std::vector<char> state = insert.SaveState();
    const std::jthread sound([&](const std::stop_token& stop) {
        Track track(insert, kBlock);
        for (int64_t frame = 0; !stop.stop_requested(); std::this_thread::yield()) {
            for (float& sample : track.GetInput(0))
                sample = std::sin(0.05f * static_cast<float>(++frame % 100000));
            track.Render(kBlock);
        }
    });

    std::minstd_rand random(5);
    for (int round = 0; round < 6; ++round) {
        int steps = 0;
        product.RunUntil([&] {
            insert.ChangeControl(2 + static_cast<int32_t>(random() % 38), static_cast<int32_t>(random() * 2));
            if (++steps % 10 == 0)
                insert.LoadState(state);
            return steps >= 30;
        });
        product.window.emplace(product.bundle, insert, product.stop);
    }
    insert.LoadState(state);
    EXPECT_EQ(insert.GetText(18, insert.GetValue(18)), "0.0 dB");
}

TEST(Editor, HandsADragOnTheScreenToTheHostAsOneGesture) {
    const VirtualDisplay display;
    ASSERT_FALSE(display.GetName().empty()) << "Xvfb doesn't start";
    UseDisplay(display.GetName());
    Display* const person = XOpenDisplay(nullptr);
    ASSERT_TRUE(person);
    {
        SEditing product(STEREO_PLUGIN);
        const Window editor = FindEditor(person, product);
        ASSERT_TRUE(editor) << "the editor lies in the host's window";

        // Down from the first knob. The host's window is in the corner of the screen.
        FakeInput(person, MotionNotify, 0, 56, 125);
        FakeInput(person, ButtonPress, Button1);
        for (const int y : {145, 185})
            FakeInput(person, MotionNotify, 0, 56, y);
        FakeInput(person, ButtonRelease, Button1);

        const std::vector<ControlEvent>& events = product.events;
        ASSERT_TRUE(product.RunUntil([&] { return !events.empty() && events.back().kind == ControlEvent::Kind::Release; }));
        ASSERT_GE(events.size(), 3u);
        const int32_t threshold = product.insert.FindControl("Up Threshold").number;
        for (size_t i = 0; i + 1 < events.size(); ++i) {
            EXPECT_EQ(events[i].control, threshold);
            EXPECT_EQ(events[i].kind, i == 0 ? ControlEvent::Kind::Touch : ControlEvent::Kind::Value);
        }
        EXPECT_LT(std::stod(product.insert.GetText(threshold, product.insert.GetValue(threshold))), -5.0);
    }
    XCloseDisplay(person);
    UseDisplay("");
}

TEST(Editor, GivesTheThreadBackFromAnOpenMenu) {
    const VirtualDisplay display;
    ASSERT_FALSE(display.GetName().empty()) << "Xvfb doesn't start";
    UseDisplay(display.GetName());
    Display* const person = XOpenDisplay(nullptr);
    ASSERT_TRUE(person);
    for (const bool byCloseBox : {false, true}) {
        SEditing product(STEREO_PLUGIN);
        const Window editor = FindEditor(person, product);
        ASSERT_TRUE(editor);
        const size_t windows = GetChildren(person, DefaultRootWindow(person)).size();
        // The name of the preset.
        FakeInput(person, MotionNotify, 0, 490, 22);
        for (const int type : {ButtonPress, ButtonRelease})
            FakeInput(person, type, Button1);
        const std::jthread user([&](const std::stop_token& over) {
            while (!over.stop_requested() && GetChildren(person, DefaultRootWindow(person)).size() <= windows)
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            XEvent close{};
            close.xclient.type = ClientMessage;
            close.xclient.format = 32;
            close.xclient.data.l[0] = static_cast<long>(XInternAtom(person, "WM_DELETE_WINDOW", False));
            if (byCloseBox)
                XSendEvent(person, product.window->GetNumber(), False, 0, &close);
            else
                product.stop = true;
            XSync(person, False);
        });
        EXPECT_TRUE(product.RunUntil([&] { return product.stop || !product.window->Update(); }));
    }
    XCloseDisplay(person);
    UseDisplay("");
}

/// Skins ask from timers and when something is automated, whatever the user is doing.
TEST(Editor, LetsTheUserAnswerAQuestionOverAMenuOrADrag) {
    const VirtualDisplay display;
    ASSERT_FALSE(display.GetName().empty()) << "Xvfb doesn't start";
    UseDisplay(display.GetName());
    Display* const person = XOpenDisplay(nullptr);
    ASSERT_TRUE(person);
    const TemporaryFolder home;
    setenv("HOME", home.Get().c_str(), 1);
    const std::string skin = home / "skin.xml";
    std::ofstream(skin) << R"(
        <SKIN layout_type="layer_stack" width="300" height="200">
            <MODEL>
                <ACTION type="DisplayMessageBox" id="ask" button0="No" button1="Yes" result_param_id="dsp.input28"/>
                <ACTION_TRIGGER event_id="dsp.input9.value_changed" action_id="ask"/>
            </MODEL>
            <INVISIBLE_ACTION_BUTTON action_id="OpenMenu" width="50" height="50" h_position="0" v_position="0"/>
            <INVISIBLE_PARAM_MENU_BUTTON param_id="dsp.input36" width="50" height="50" h_position="50" v_position="0"/>
            <XYZ_PARAM_SCRATCH_PAD x_param_id="dsp.input1" x_pixel_range="100" width="50" height="50" h_position="100" v_position="0"/>
        </SKIN>)";
    {
        SEditing product(STEREO_PLUGIN);
        product.window.reset();
        product.insert.LoadState(WithSkin(product.insert.SaveState(), skin));
        std::atomic<int> attack = 10;
        std::atomic<bool> isOver = false;
        const auto automate = [&] { product.insert.Set("Attack", std::to_string(attack).c_str()); };
        automate();
        product.window.emplace(product.bundle, product.insert, product.stop);
        ASSERT_TRUE(FindEditor(person, product));

        product.bundle.SetMayWaitForUser([&] {
            automate();
            return !isOver;
        });

        const auto getWindows = [&] { return GetChildren(person, DefaultRootWindow(person)); };
        const size_t windows = getWindows().size();
        const auto pause = [] { std::this_thread::sleep_for(std::chrono::milliseconds(100)); };
        const auto press = [&](int x, int y) {
            FakeInput(person, MotionNotify, 0, x, y);
            pause();
            FakeInput(person, ButtonPress, 1);
            pause();
        };
        for (const int x : {25, 75, 125}) {
            SCOPED_TRACE(x);
            const bool isDrag = x == 125;
            product.insert.Set("Makeup Gain", "0");
            isOver = false;
            const std::jthread user([&] {
                press(x, 25);
                if (isDrag)
                    FakeInput(person, MotionNotify, 0, x + 10, 25);
                else
                    FakeInput(person, ButtonRelease, 1);
                for (int i = 0; i < 50 && !isDrag && getWindows().size() == windows; ++i)
                    pause();
                attack = attack + 10;

                XWindowAttributes box{};
                for (int i = 0; i < 50 && box.width != 420; ++i, pause())
                    for (const Window window : getWindows())
                        if (box.width != 420)
                            XGetWindowAttributes(person, window, &box);
                if (isDrag)
                    FakeInput(person, ButtonRelease, 1);
                press(box.x + box.width - 150, box.y + box.height - 32);
                FakeInput(person, ButtonRelease, 1);
                for (int i = 0; i < 50 && getWindows().size() > windows; ++i)
                    pause();
                isOver = true;
            });
            const auto getText = [&](const char* control) {
                const int32_t number = product.insert.FindControl(control).number;
                return product.insert.GetText(number, product.insert.GetValue(number));
            };
            EXPECT_TRUE(product.RunUntil([&] { return automate(), isOver && getText("Makeup Gain") == "+1.0 dB"; }));
            EXPECT_EQ(getText("Stereo Link"), "Max");
            EXPECT_EQ(getWindows().size(), windows);
            EXPECT_EQ(XGrabKeyboard(person, DefaultRootWindow(person), False, GrabModeAsync, GrabModeAsync, CurrentTime), GrabSuccess);
            XUngrabKeyboard(person, CurrentTime);
        }
        product.bundle.SetMayWaitForUser(nullptr);
    }
    XCloseDisplay(person);
    UseDisplay("");
}

TEST(Editor, ShowsTheFactorySkinWhenNobodyCanChooseAnother) {
    UseDisplay("");
    const TemporaryFolder home;
    setenv("HOME", home.Get().c_str(), 1);
    SEditing product(STEREO_PLUGIN);
    const size_t size = product.GetPixels().size();
    product.window.reset();

    // In place of text of the same length, since the state's header has its size.
    std::vector<char> state = product.insert.SaveState();
    const std::string_view usual = R"(useDefault="1" changedSincePresetLoaded="0")",
                           gone = R"(useDefault="0" skinFile="/is/gone/skin.xml")";
    const auto place = std::ranges::search(state, usual);
    ASSERT_EQ(place.size(), gone.size());
    std::ranges::copy(gone, place.begin());
    product.insert.LoadState(state);

    testing::internal::CaptureStderr();
    product.window.emplace(product.bundle, product.insert, product.stop);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("Loading global skin."), std::string::npos);
    EXPECT_EQ(product.GetPixels().size(), size);
}
