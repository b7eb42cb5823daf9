#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <deque>
#include <functional>
#include <gtest/gtest.h>
#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "host/EditorWindow.h"
#include "tests/bundles/Insert.h"
#include "tests/bundles/Track.h"
#include "tests/host/TemporaryFolder.h"
#include "tests/platform/appkit/VirtualDisplay.h"

// Last, since their macros get in the way of others.
#include <X11/Xlib.h>
#include <X11/keysym.h>

#include "tests/platform/appkit/FakeInput.h"

using namespace Host;

namespace {

/// In pixels of the screen. The host's window is in its corner.
struct SPlace {
    int x, y;
    constexpr SPlace operator+(const SPlace& other) const { return {x + other.x, y + other.y}; }
};

constexpr SPlace kUp{0, -40}, kDown{0, 40}, kLeft{-40, 0};

// In the factory editor.
constexpr SPlace kPreviousPreset{348, 22}, kPresets{490, 22}, kNextPreset{640, 22};
constexpr SPlace kBypass{848, 22}, kUndo{902, 22}, kRedo{934, 22}, kMainMenu{966, 22};
/// The handle of the first preset.
constexpr SPlace kUpThreshold{538, 315};
constexpr SPlace kHistory{731, 325}, kNothing{494, 350};
constexpr SPlace kAttack{46, 415}, kHold{166, 415}, kRelease{231, 415}, kSource{709, 415};
constexpr SPlace kReleaseName{231, 385}, kReleaseValue{231, 444};
constexpr SPlace kOversampling{141, 604}, kStereoMode{552, 604}, kLink{693, 604};

// In the settings of a control, which open at the pointer and are then moved below the editor.
constexpr SPlace kTitle{100, 10}, kBelow{0, 300}, kSettings = kReleaseName + kBelow;
constexpr SPlace kCloseBox = kSettings + SPlace{14, 10}, kMIDI = kSettings + SPlace{30, 75}, kChannel = kSettings + SPlace{80, 75},
                 kController = kSettings + SPlace{132, 75}, kLearn = kSettings + SPlace{195, 75},
                 kResponse = kSettings + SPlace{293, 75}, kMin = kSettings + SPlace{387, 75}, kMax = kSettings + SPlace{460, 75};

// In those of the preset.
constexpr SPlace kInputPage{439, 247}, kUseGlobal{315, 269}, kOk{862, 783};

// From the end of the presets' menu, which passes over what can't be chosen. So the first thing to be copied is where Paste is later.
constexpr int kCopy = -3, kPaste = -3, kSaveAs = -5, kLoad = -6;

/// What is saved, by the names of controls and attributes.
using CState = std::map<std::string, std::string>;
using CNames = std::set<std::string>;

constexpr const char* kPreset = "progName";
constexpr const char* kMark = "changedSincePresetLoaded";
constexpr const char* kFollowsGlobal = "MIDIInputDefault";

CNames Compare(const CState& before, const CState& after) {
    std::vector<CState::value_type> different;
    std::ranges::set_symmetric_difference(before, after, std::back_inserter(different));
    CNames names;
    for (const auto& [name, value] : different)
        names.insert(name);
    // Another preset brings whatever values it likes.
    if (names.contains(kPreset))
        std::erase_if(names, [](const std::string& name) { return name != kPreset && name != kMark; });
    return names;
}

/// Has a mouse and a keyboard, and sits in front of a host that plays.
class CUser {
public:
    CUser() {
        XSelectInput(m_display, DefaultRootWindow(m_display), SubstructureNotifyMask);
        m_bundle.SetMayWaitForUser([this] {
            if (!m_next.empty() && SeesNewWindow()) {
                const std::function<void()> act = std::move(m_next.front());
                m_next.pop_front();
                act();
            }
            // A menu that the test doesn't close must not stay for ever.
            return ++m_patience < 1000;
        });
        Rest();
    }
    ~CUser() { XCloseDisplay(m_display); }

    CUser& Click(const SPlace& place, int button = Button1) {
        return Use(MotionNotify, 0, place).Use(ButtonPress, button).Use(ButtonRelease, button);
    }
    CUser& DoubleClick(const SPlace& place) {
        Use(MotionNotify, 0, place);
        // In time, however long the editor takes over the first one.
        for (const int type : {ButtonPress, ButtonRelease, ButtonPress})
            FakeInput(m_display, type, Button1);
        return Use(ButtonRelease, Button1);
    }
    CUser& ControlClick(const SPlace& place) {
        const int control = XKeysymToKeycode(m_display, XK_Control_L);
        return Use(KeyPress, control).Click(place).Use(KeyRelease, control);
    }
    CUser& Drag(const SPlace& place, const SPlace& distance) {
        Use(MotionNotify, 0, place).Use(ButtonPress, Button1);
        Use(MotionNotify, 0, place + SPlace{distance.x / 2, distance.y / 2}).Use(MotionNotify, 0, place + distance);
        return Use(ButtonRelease, Button1);
    }
    CUser& Press(KeySym key) {
        const int code = XKeysymToKeycode(m_display, key);
        return Use(KeyPress, code).Use(KeyRelease, code);
    }
    CUser& Type(const std::string& text) {
        for (const char character : text)
            Press(static_cast<KeySym>(character));
        return *this;
    }
    /// In place of what the field says. It is still being edited then.
    CUser& TypeInto(const SPlace& field, const std::string& text) { return DoubleClick(field).Type(text); }
    /// What to do in the menu or dialog that the next click opens.
    CUser& Then(std::function<void()> act) {
        m_next.push_back(std::move(act));
        return *this;
    }
    /// From a menu and its submenus: so many items down, or up from the end.
    CUser& Choose(const SPlace& menu, std::vector<int> path) {
        m_next.push_front([this, path = std::move(path)] {
            for (const int steps : path) {
                for (int i = 0; i < std::abs(steps); ++i)
                    Press(steps < 0 ? XK_Up : XK_Down);
                Press(XK_Return);
            }
        });
        return Click(menu);
    }
    CUser& ChoosePreset(int number) { return Choose(kPresets, {1, 0, number}); }
    CUser& OpenSettings() {
        Choose(kReleaseName, {-1}).WaitForWindow(kReleaseName + kTitle);
        return Drag(kReleaseName + kTitle, kBelow).WaitForWindow(kSettings + kTitle).Rest();
    }
    CUser& MoveController() {
        m_track.midi.push_back({0, 3, {0xb2, 30, 64}, 0});
        Run();
        return Rest();
    }
    /// Long enough for the editor's timers.
    CUser& Rest() {
        for (int i = 0; i < 3; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            Run();
        }
        return *this;
    }

    std::vector<char> Save() const { return m_insert.SaveState(); }
    void Load(const std::vector<char>& session) { m_insert.LoadState(session); }
    /// What the host saves, but for what the skin keeps for itself.
    CState GetState() const {
        CState values = m_globalSettings;
        const std::vector<char> session = Save();
        std::istringstream text({std::ranges::search(session, std::string_view("<Preset")).begin(), session.end()});
        std::string element;
        for (std::string name, value; std::getline(text, name, '"') && std::getline(text, value, '"');) {
            if (const size_t begin = name.rfind('<'); begin != name.npos)
                element = name.substr(begin + 1, name.find(' ', begin) - begin - 1);
            if (element == "skin")
                break;
            name = name.substr(name.rfind(' ') + 1);
            name.pop_back(); // the equals sign
            if (element == "inputParams" && name != "count")
                name = GetControl(name.substr(1));
            else if (element.starts_with("setting"))
                name = GetControl(element.substr(7)) + "." + name;
            values[name] = value;
        }
        return values;
    }
    /// While an instance follows the global settings, it doesn't save them. From now on the state has those of this moment then.
    void KeepGlobalSettings() { m_globalSettings = GetState(); }

private:
    static constexpr int32_t kBlock = 512;

    CUser& Use(int type, int detail, const SPlace& place = {}) {
        FakeInput(m_display, type, detail, place.x, place.y);
        // A menu or a dialog does it itself.
        if (!m_isRunning)
            Run();
        return *this;
    }
    /// Until another than the editor is there.
    CUser& WaitForWindow(const SPlace& place) {
        const auto isThere = [&] {
            Window root = 0, found = 0;
            int x = 0, y = 0;
            unsigned buttons = 0;
            XQueryPointer(m_display, DefaultRootWindow(m_display), &root, &found, &x, &y, &x, &y, &buttons);
            return found && found != m_editor.GetNumber();
        };
        Use(MotionNotify, 0, place);
        for (int i = 0; i < 100 && !isThere(); ++i)
            Rest();
        return *this;
    }
    void Run() {
        m_isRunning = true;
        m_patience = 0;
        SeesNewWindow();
        // The first answer of the window system may overtake its last events.
        XSync(m_display, False);
        m_bundle.RunMainLoop();
        m_track.Render(kBlock);
        m_insert.EchoValues();
        m_isRunning = false;
    }
    /// Since it was last asked.
    bool SeesNewWindow() {
        bool result = false;
        for (XEvent event; XCheckTypedEvent(m_display, MapNotify, &event);)
            result = true;
        return result;
    }
    /// The inputs come first, and are saved by their numbers from 0 on.
    std::string GetControl(const std::string& number) const { return m_insert.GetControls()[std::stoi(number)].name; }

    Display* const m_display = XOpenDisplay(nullptr);
    Bundle m_bundle{STEREO_PLUGIN};
    Insert m_insert{m_bundle};
    Track m_track{m_insert, kBlock};
    const std::atomic<bool> m_stop{false};
    const EditorWindow m_editor{m_bundle, m_insert, m_stop};
    CState m_globalSettings;
    std::deque<std::function<void()>> m_next;
    bool m_isRunning = false;
    int m_patience = 0;
};

}

/// Each after another edit, with one that has been undone.
TEST(Edits, AreOneStepEachHoweverTheyAreMade) {
    const VirtualDisplay display("1280x1000x24");
    ASSERT_FALSE(display.GetName().empty()) << "Xvfb doesn't start";
    setenv("DISPLAY", display.GetName().c_str(), 1);
    const TemporaryFolder home;
    setenv("HOME", home.Get().c_str(), 1);
    CUser user;

    const auto type = [&]() -> CUser& { return user.TypeInto(kReleaseValue, "250"); };
    const auto typeController = [&]() -> CUser& { return user.OpenSettings().TypeInto(kController, "77"); };
    const auto answer = [&](const char* fileName) -> CUser& {
        return user.Then([&user, fileName] { user.Type(fileName).Press(XK_Return); });
    };
    enum EKind { Control, Preset, Setting };
    const struct {
        EKind kind;
        const char* name;
        std::function<void()> make;
        /// What each of them changes. Besides, the first one sets the mark at the preset's name, unless it brings another preset, and
        /// that of a setting ends that the instance follows the global ones.
        std::vector<CNames> steps;
    } edits[] = {
        {Control, "drag a knob", [&] { user.Drag(kRelease, kUp); }, {{"Release"}}},
        {Control, "drag a value", [&] { user.Drag(kReleaseValue, kUp); }, {{"Release"}}},
        {Control, "drag a handle", [&] { user.Drag(kUpThreshold, kLeft); }, {{"Up Threshold"}}},
        {Control, "turn the wheel", [&] { user.Click(kRelease).Click(kRelease, Button4); }, {{"Release"}}},
        {Control, "press an arrow", [&] { user.Click(kRelease).Press(XK_Up); }, {{"Release"}}},
        {Control, "double-click a knob", [&] { user.DoubleClick(kRelease); }, {{"Release"}}},
        {Control, "control-click a knob", [&] { user.ControlClick(kRelease); }, {{"Release"}}},
        {Control, "control-click a value", [&] { user.ControlClick(kReleaseValue); }, {{"Release"}}},
        {Control, "control-click a handle", [&] { user.ControlClick(kUpThreshold); }, {{"Up Threshold"}}},
        {Control, "control-click a switch", [&] { user.ControlClick(kHistory); }, {{"Enable History"}}},
        {Control, "type, Return", [&] { type().Press(XK_Return); }, {{"Release"}}},
        {Control, "type, Tab", [&] { type().Press(XK_Tab); }, {{"Release"}}},
        {Control, "type, click beside it", [&] { type().Click(kNothing); }, {{"Release"}}},
        {Control, "type, right-click", [&] { type().Then([&] { user.Press(XK_Escape); }).Click(kNothing, Button3); }, {{"Release"}}},
        {Control, "type, click a knob", [&] { type().Click(kHold); }, {{"Release"}}},
        {Control, "type, drag a knob", [&] { type().Drag(kHold, kUp); }, {{"Release"}, {"Hold"}}},
        {Control, "type, switch", [&] { type().Click(kSource); }, {{"Release"}, {"SC Input"}}},
        {Control, "switch", [&] { user.Click(kSource); }, {{"SC Input"}}},
        {Control, "bypass", [&] { user.Click(kBypass); }, {{"Bypass"}}},
        {Control, "choose the oversampling", [&] { user.Choose(kOversampling, {2}); }, {{"Oversample"}}},
        {Control, "choose the stereo mode", [&] { user.Choose(kStereoMode, {2}); }, {{"Stereo Mode"}}},
        {Control, "choose the link", [&] { user.Choose(kLink, {2}); }, {{"Stereo Link"}}},
        {Control,
         "settings of the preset",
         [&] { user.Then([&] { user.Click(kInputPage).Click(kUseGlobal).Click(kOk); }).Choose(kMainMenu, {-7}); },
         {{kFollowsGlobal}}},

        {Preset, "next preset", [&] { user.Click(kNextPreset); }, {{kPreset}}},
        {Preset, "previous preset", [&] { user.Click(kPreviousPreset); }, {{kPreset}}},
        {Preset, "preset from the menu", [&] { user.ChoosePreset(1); }, {{kPreset}}},
        {Preset, "preset from a file", [&] { answer("own.preset").Choose(kPresets, {kLoad}); }, {{kPreset}}},
        {Preset, "paste a changed preset", [&] { user.Choose(kPresets, {kPaste}); }, {{kPreset, kMark}}},

        {Setting,
         "MIDI Learn",
         [&] { user.Choose(kReleaseName, {1}).MoveController().Choose(kReleaseName, {1}); },
         {{"Release.midiEnabled"}, {"Release.channel", "Release.number"}}},
        {Setting, "Enable MIDI", [&] { user.OpenSettings().Click(kMIDI); }, {{"Release.midiEnabled"}}},
        {Setting, "Channel", [&] { user.OpenSettings().TypeInto(kChannel, "7").Press(XK_Return); }, {{"Release.channel"}}},
        {Setting, "CC, Return", [&] { typeController().Press(XK_Return); }, {{"Release.number"}}},
        {Setting, "CC, drag a knob", [&] { typeController().Drag(kHold, kUp); }, {{"Release.number"}, {"Hold"}}},
        {Setting, "CC, close the window", [&] { typeController().Click(kCloseBox); }, {{"Release.number"}}},
        {Setting,
         "Learn",
         [&] { user.OpenSettings().Click(kLearn).MoveController().Click(kLearn); },
         {{}, {"Release.channel", "Release.number"}}},
        {Setting, "Control Response", [&] { user.OpenSettings().Choose(kResponse, {1}); }, {{"Release.curve"}}},
        {Setting, "Control Min", [&] { user.OpenSettings().Drag(kMin, kUp); }, {{"Release.min"}}},
        {Setting, "Control Max", [&] { user.OpenSettings().Drag(kMax, kDown); }, {{"Release.max"}}},
    };

    user.Drag(kAttack, kUp).Choose(kPresets, {kCopy});
    answer("own").Choose(kPresets, {kSaveAs});
    const std::vector<char> following = user.Save();
    // The same, but for that.
    std::vector<char> own = following;
    std::ranges::search(own, std::string_view(R"(MIDIInputDefault="1)")).back() = '0';
    user.Load(own);
    user.KeepGlobalSettings();
    own = user.Save();

    for (const bool follows : {true, false})
        for (const auto& [kind, name, make, steps] : edits) {
            if (!follows && kind != Setting)
                continue;
            SCOPED_TRACE(std::string(name) + (follows ? "" : ", with settings of its own"));
            user.Load(follows ? following : own);
            user.ChoosePreset(0).Drag(kAttack, kUp).Click(kUndo);
            const CState before = user.GetState();

            make();
            const CState after = user.Rest().GetState();
            user.Click(kRedo);
            EXPECT_EQ(Compare(after, user.GetState()), CNames()) << "what had been undone can still be redone";

            std::vector<CNames> expected = steps, made;
            if (kind == Setting && follows)
                expected[0].insert(kFollowsGlobal);
            std::erase(expected, CNames());
            if (kind != Preset)
                expected[0].insert(kMark);
            CState state = after;
            for (size_t i = 0; i < expected.size(); ++i) {
                const CState last = std::exchange(state, user.Click(kUndo).GetState());
                made.insert(made.begin(), Compare(state, last));
            }
            EXPECT_EQ(made, expected);
            EXPECT_EQ(Compare(before, state), CNames());
            for (size_t i = 0; i < expected.size(); ++i)
                user.Click(kRedo);
            EXPECT_EQ(Compare(after, user.GetState()), CNames());
        }
    setenv("DISPLAY", "", 1);
}
