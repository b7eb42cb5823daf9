#include <chrono>
#include <cmath>
#include <gtest/gtest.h>
#include <optional>
#include <random>
#include <thread>

#include "host/EditorWindow.h"
#include "tests/bundles/Insert.h"
#include "tests/bundles/Track.h"
#include "tests/platform/appkit/VirtualDisplay.h"

// Last, since its macros get in the way of others.
#include <X11/Xlib.h>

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
    std::optional<EditorWindow> window{std::in_place, insert, "test"};
    std::vector<ControlEvent> events;
};

/// Where the bundles that are loaded from now on show their windows; "" for nowhere.
void UseDisplay(const std::string& name) {
    setenv("DISPLAY", name.c_str(), 1);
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
        product.window.emplace(insert, "test");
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
        Window root = 0, parent = 0, *children = nullptr;
        unsigned count = 0;
        ASSERT_TRUE(product.RunUntil([&] {
            XFree(children);
            return XQueryTree(person, product.window->GetNumber(), &root, &parent, &children, &count) && count == 1;
        })) << "the editor lies in the host's window";
        const Window editor = children[0];
        XFree(children);

        // Down from the first knob. The host's window is in the corner of the screen.
        constexpr int x = 56, y = 125;
        for (const auto& [type, distance] : {std::pair(ButtonPress, 0), {MotionNotify, 20}, {MotionNotify, 60}, {ButtonRelease, 60}}) {
            XEvent event{};
            event.xbutton = {.type = type,
                             .serial = 0,
                             .send_event = True,
                             .display = person,
                             .window = editor,
                             .root = root,
                             .subwindow = 0,
                             .time = 0,
                             .x = x,
                             .y = y + distance,
                             .x_root = x,
                             .y_root = y + distance,
                             .state = type == ButtonPress ? 0u : Button1Mask,
                             .button = type == MotionNotify ? 0u : Button1,
                             .same_screen = True};
            XSendEvent(person, editor, False, 0, &event);
        }
        XFlush(person);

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
