// Plug-ins of other makers with their own editors, on a display without a window manager, used with the mouse.

#include <dlfcn.h>

#include <chrono>
#include <deque>

#include "hosting/vst/VSTPluginAdapter.h"
#include "platform/appkit/FilePanel.h"
#include "platform/appkit/Menu.h"
#include "platform/appkit/OffscreenBackend.h"
#include "platform/appkit/X11Backend.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Clock.h"
#include "tests/core/CommaLocale.h"
#include "tests/editor/HostingFixture.h"
#include "tests/hosting/RealPlugins.h"
#include "tests/platform/appkit/VirtualDisplay.h"

// Last, since their macros get in the way of others.
#include <X11/Xlib.h>
#include <X11/keysym.h>

#include "tests/platform/appkit/FakeInput.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
using CUnreportedLeaks = __lsan::ScopedDisabler;
#else
struct CUnreportedLeaks {
    CUnreportedLeaks() {}
};
#endif

namespace Nexel::Audio::Plugin {
namespace {

using AppKit::Application;

/// A new display for the whole process, and a person in front of it.
class CDesktop {
protected:
    CDesktop() {
        setenv("DISPLAY", m_display.GetName().c_str(), true);
        person = XOpenDisplay(nullptr);
        if (!person)
            throw std::runtime_error("Xvfb doesn't start");
        Application::Get().SetBackend(AppKit::X11Backend::Open(nullptr));
        Application::Get().SetIdleHandler([this] {
            if (m_answers.empty() || !m_answers.front()())
                return false;
            m_answers.pop_front();
            return true;
        });
    }
    ~CDesktop() {
        Application::Get().SetIdleHandler(nullptr);
        Application::Get().SetBackend(std::make_unique<AppKit::OffscreenBackend>());
        XCloseDisplay(person);
        setenv("DISPLAY", m_displayBefore.c_str(), true);
    }

    /// False when it isn't so after a minute.
    static bool RunUntil(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!condition() && std::chrono::steady_clock::now() < end)
            Application::Get().RunPass(AppKit::kDefaultMode, 0.01);
        return condition();
    }

    void MoveTo(int x, int y) { FakeInput(person, MotionNotify, 0, x, y); }
    /// From the window's top left corner.
    void Click(const AppKit::Window& window, int x, int y) {
        Application::Get().GetBackend().Synchronize();
        MoveTo(window.GetScreenFrame().x + x, window.GetScreenFrame().y + y);
        FakeInput(person, ButtonPress, 1);
        FakeInput(person, ButtonRelease, 1);
    }
    /// Straight into the window, which may not have the keyboard yet.
    void Type(const AppKit::Window& window, KeySym key) {
        XEvent event{};
        event.xkey.display = person;
        event.xkey.window = window.GetBackendWindow()->GetNumber();
        event.xkey.keycode = XKeysymToKeycode(person, key);
        event.xkey.state = XLookupKeysym(&event.xkey, 0) == key ? 0 : ShiftMask;
        for (const int type : {KeyPress, KeyRelease}) {
            event.type = type;
            XSendEvent(person, event.xkey.window, False, 0, &event);
        }
        XFlush(person);
    }

    // For the menu or the panel that opens next.

    void ChooseFromMenu(const std::string& title) {
        m_answers.push_back([this, title] {
            AppKit::Window* window = nullptr;
            int x = 0, y = 0;
            for (AppKit::Menu* menu : AppKit::GetOpenMenus())
                for (const auto& item : menu->GetItems())
                    if (item->GetTitleText() == title && AppKit::FindMenuItem(*item, &window, &x, &y))
                        Click(*window, x, y);
            return window != nullptr;
        });
    }
    void ChooseFile(const std::string& path) {
        m_answers.push_back([this, path] {
            const auto* panel = Foundation::Cast<AppKit::SavePanel>(Application::Get().GetModalWindow());
            if (!panel)
                return false;
            Application::Get().GetBackend().Synchronize();
            for (const char character : path)
                Type(*panel, character);
            Type(*panel, XK_Return);
            return true;
        });
    }

    /// The top left corner of the plug-in's window on the screen. It lies in one of ours, and that in the one with the title.
    std::optional<AppKit::ScreenPoint> FindGuestWindow(const AppKit::Window* titled) {
        if (!titled)
            return std::nullopt;
        Application::Get().GetBackend().Synchronize();
        for (const ::Window ours : GetChildren(titled->GetBackendWindow()->GetNumber()))
            for (const ::Window guest : GetChildren(ours)) {
                XWindowAttributes attributes;
                AppKit::ScreenPoint corner;
                ::Window child;
                if (XGetWindowAttributes(person, guest, &attributes) && attributes.map_state == IsViewable &&
                    XTranslateCoordinates(person, guest, attributes.root, 0, 0, &corner.x, &corner.y, &child))
                    return corner;
            }
        return std::nullopt;
    }

    Display* person;

private:
    std::vector<::Window> GetChildren(::Window window) {
        ::Window root, parent, *children = nullptr;
        unsigned count = 0;
        XQueryTree(person, window, &root, &parent, &children, &count);
        std::vector<::Window> result(children, children + count);
        XFree(children);
        return result;
    }

    const Foundation::AutoreleasePool m_pool;
    const std::string m_displayBefore = getenv("DISPLAY") ? getenv("DISPLAY") : "";
    const VirtualDisplay m_display;
    /// Each says whether its turn had come.
    std::deque<std::function<bool()>> m_answers;
};

struct SKnob {
    SRealModule module;
    const char* pluginName;
    const char* paramName;
    /// In the editor.
    int x, y;
};

void PrintTo(const SKnob& knob, std::ostream* stream) {
    PrintTo(knob.module, stream);
}

class CLoaderOnDesktop : protected CDesktop, protected CHostingEditor {
protected:
    void UseLoader(const std::string& command) {
        ChooseFromMenu(command);
        Click(*Foundation::Cast<AppKit::Window>(window.Get()), 50, 70);
    }
    bool IsShown(const std::string& title) { return FindGuestWindow(FindWindow(title)).has_value(); }
};

class RealEditors : public testing::TestWithParam<SKnob>, protected CLoaderOnDesktop {
protected:
    static DataModel::ICaptureParam& GetKnob(Tests::CInstanceHost& holder) {
        return *FindParam(*GetHostedPlugin(holder), GetParam().paramName);
    }

private:
    /// As on many a desktop. Some plug-ins save numbers as text.
    const CCommaLocale m_locale;
};

TEST_P(RealEditors, AreLoadedEditedSavedAndUnloaded) {
    const SKnob& knob = GetParam();
    const std::string title = std::string("Slot: ") + knob.pluginName;
    ASSERT_TRUE(std::filesystem::exists(knob.module.GetPath())) << "tests/packages.txt names its package";
    UseLoader(knob.module.format.get().commandName);
    ChooseFile(knob.module.GetPath());
    ASSERT_TRUE(RunUntil([&] { return IsShown(title); }));
    // The driver of OpenGL goes with the last window. What it has kept until then can only be passed over by its name.
    dlopen("libgallium_dri.so", RTLD_LAZY | RTLD_NOLOAD);
    ASSERT_TRUE(FindParam(*GetHostedPlugin(host), knob.paramName));
    const double before = GetKnob(host).GetValue();

    const AppKit::ScreenPoint corner = *FindGuestWindow(FindWindow(title));
    const Quartz::IntRectangle frame = FindWindow(title)->GetScreenFrame();
    EXPECT_GE(frame.y, 0) << "its title bar can be reached";
    EXPECT_EQ(corner.x, frame.x);
    MoveTo(corner.x + knob.x, corner.y + knob.y);
    FakeInput(person, ButtonPress, 1);
    ASSERT_TRUE(RunUntil([&] { return GetKnob(host).IsCaptured(); }));
    MoveTo(corner.x + knob.x, corner.y + knob.y - 30);
    ASSERT_TRUE(RunUntil([&] { return GetKnob(host).GetValue() > before; }));
    FakeInput(person, ButtonRelease, 1);
    ASSERT_TRUE(RunUntil([&] { return !GetKnob(host).IsCaptured(); }));
    const double edited = GetKnob(host).GetValue();

    UseLoader("Hide Editor");
    ASSERT_TRUE(RunUntil([&] { return !FindWindow(title); }));
    UseLoader("Show Editor");
    ASSERT_TRUE(RunUntil([&] { return IsShown(title); }));
    const std::string session = host.Save();
    GetHistory().Undo();
    EXPECT_NEAR(GetKnob(host).GetValue(), before, 1e-4) << "the drag was one step";

    UseLoader("No Plug-in");
    ASSERT_TRUE(RunUntil([&] { return !FindWindow(title) && !GetHostedPlugin(host); }));

    const auto restored = CreateInstance();
    ASSERT_TRUE(restored->Load(session));
    ASSERT_TRUE(GetHostedPlugin(*restored));
    EXPECT_NEAR(GetKnob(*restored).GetValue(), edited, 1e-4);
}

INSTANTIATE_TEST_SUITE_P(, RealEditors,
                         testing::Values(SKnob{{kRealVST, "ZamComp"}, "ZamComp", "Attack", 45, 66},
                                         SKnob{{kRealVST, "Nekobi"}, "Nekobi", "Cutoff", 212, 70},
                                         SKnob{{kRealVST3, "ZamComp"}, "ZamComp", "Attack", 45, 66},
                                         SKnob{{kRealVST3, "ZamCompX2"}, "ZamCompX2", "Release", 128, 66},
                                         // A switch, of whose gesture the plug-in doesn't tell.
                                         SKnob{{kRealVST3, "ZamGate"}, "ZamGate", "Sidechain", 361, 66}),
                         [](const auto& info) { return info.param.module.GetTestName(); });

class ToolkitEditor : public testing::Test, protected CLoaderOnDesktop {};

/// GTK keeps the first display that it sees, and would have to register its types a second time.
TEST_F(ToolkitEditor, GoesThroughUndo) {
    // The module goes after a first look at it. What it leaves behind then can't be passed over by its name.
    const CUnreportedLeaks leaks;
    const std::string title = "Slot: amsynth";
    UseLoader("Load VST...");
    ChooseFile("/usr/lib/vst/amsynth_vst.so");
    ASSERT_TRUE(RunUntil([&] { return IsShown(title); })) << "tests/packages.txt names its package";

    // The plug-in tells of its values, but not of gestures.
    DataModel::ICaptureParam& volume = *FindParam(*GetHostedPlugin(host), "master_vol");
    const double before = volume.GetValue();
    const AppKit::ScreenPoint corner = *FindGuestWindow(FindWindow(title));
    MoveTo(corner.x + 555, corner.y + 45);
    FakeInput(person, ButtonPress, 1);
    // It may not have drawn the knob yet.
    ASSERT_TRUE(RunUntil([&, y = 0]() mutable {
        MoveTo(corner.x + 555, corner.y + 45 + ++y % 100);
        return volume.IsCaptured();
    }));
    FakeInput(person, ButtonRelease, 1);
    ASSERT_TRUE(RunUntil([&] { return !volume.IsCaptured(); }));
    EXPECT_NE(volume.GetValue(), before);
    GetHistory().Undo();
    ASSERT_TRUE(GetHostedPlugin(host)) << "the drag was a step";
    EXPECT_EQ(volume.GetValue(), before);

    UseLoader("No Plug-in");
    ASSERT_TRUE(RunUntil([&] { return !GetHostedPlugin(host); }));
    const auto wait = [] { RunUntil([end = Foundation::GetTime() + 0.5] { return Foundation::GetTime() > end; }); };
    wait();
    GetHistory().Undo();
    // The loader looks for changes now and then.
    wait();
    ASSERT_TRUE(GetHostedPlugin(host));
    UseLoader("Show Editor");
    EXPECT_TRUE(RunUntil([&] { return IsShown(title); }));
}

class BareDisplay : public testing::Test, protected CDesktop {};

/// Some look them up when they are loaded, with a session and long before any window of ours, and use them unchecked in their editors.
TEST_F(BareDisplay, HasTheNamesOfAWindowManagerForPlugins) {
    EXPECT_FALSE(XInternAtom(person, "_NET_WM_STATE", True));
    EXPECT_TRUE(VSTHost::CVSTPluginAdapter::Create(TEST_PLUGINS "/Tools.vst", 0));
    for (const char* name : {"WM_PROTOCOLS", "_NET_WM_STATE", "_NET_WM_WINDOW_TYPE"})
        EXPECT_TRUE(XInternAtom(person, name, True)) << name;
}

}
}
