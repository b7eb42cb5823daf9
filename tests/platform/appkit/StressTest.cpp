#include <gtest/gtest.h>

#include <random>

#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/AutoreleasePool.h"
#include "tests/platform/appkit/Windows.h"

using namespace AppKit;

namespace {

/// Windows full of views that, whenever they are told something, may remove, move, hide or close anything, themselves too.
class Chaos {
public:
    explicit Chaos(unsigned seed) : m_random(seed) {
        s_current = this;
        for (int i = 0; i < 3; ++i)
            m_windows.push_back(OpenWindow());
    }
    ~Chaos() { s_current = nullptr; }

    static bool Happens(int oneIn) { return s_current && s_current->Pick(oneIn) == 0 && (s_current->Act(), true); }
    int Pick(int count) { return static_cast<int>(m_random() % static_cast<unsigned>(count)); }

    void Act() {
        std::vector<Ref<View>> views;
        for (const Ref<Window>& window : m_windows)
            if (View* const content = Cast<View>(window->GetContentView()))
                for (const Ref<View>& view : content->GetTree(false))
                    views.push_back(view);
        const Ref<Window> window = m_windows[Pick(3)];
        if (views.empty() || views.size() > 60) {
            Send(window.Get(), "setContentView:"_sel, Ref<>::Adopt(Create("ChaosView")));
            return;
        }
        const Ref<View> view = views[Pick(static_cast<int>(views.size()))];
        switch (Pick(12)) {
        case 0: Send(view.Get(), "removeFromSuperview"_sel); break;
        case 1: Send(view.Get(), "setHidden:"_sel, Pick(2) == 0); break;
        case 2: Send(view.Get(), "setFrame:"_sel, PickRect()); break;
        case 3: Send(view.Get(), "addSubview:"_sel, views[Pick(static_cast<int>(views.size()))]); break;
        case 4: {
            constexpr const char* classes[] = {"ChaosView", "NSButton", "NSTextField", "NSTabView"};
            Testing::AddView(classes[Pick(4)], view, PickRect());
            break;
        }
        case 5: Send(view.Get(), "displayIfNeeded"_sel); break;
        case 6: Send(window.Get(), Pick(2) ? "orderOut:"_sel : "makeKeyAndOrderFront:"_sel, nullptr); break;
        case 7: Send<bool>(window.Get(), "makeFirstResponder:"_sel, view); break;
        case 8: Send(window.Get(), "setContentView:"_sel, view); break;
        case 9: Send(window.Get(), "addChildWindow:ordered:"_sel, m_windows[Pick(3)], kAbove); break;
        case 10:
            Send(window.Get(), "close"_sel);
            m_windows[Pick(3)] = OpenWindow();
            break;
        case 11: Send(view.Get(), "setAlphaValue:"_sel, static_cast<float>(Pick(5)) / 4); break;
        }
    }

private:
    Rect PickRect() {
        return Rect(static_cast<float>(Pick(100)), static_cast<float>(Pick(100)), static_cast<float>(Pick(150)),
                    static_cast<float>(Pick(150)));
    }
    Ref<Window> OpenWindow() {
        return Ref<Window>(
            Cast<Window>(Testing::OpenWindow(Rect(static_cast<float>(Pick(300)), static_cast<float>(Pick(200)), 200, 150))));
    }

    static inline Chaos* s_current = nullptr;
    std::mt19937 m_random;
    std::vector<Ref<Window>> m_windows;
};

}

/// Whatever goes while it is spoken to must not be touched afterwards. Best run with the address sanitizer.
TEST(StressTest, NothingIsUsedAfterItsEnd) {
    Class* const made = Class::Allocate("ChaosView", Class::Find("NSView"));
    for (const char* event : {"mouseDown:", "mouseUp:", "mouseDragged:", "keyDown:"})
        made->AddMethod(
            Selector(event), +[](Object*, Selector, Object*) { Chaos::Happens(3); });
    for (const char* change : {"viewDidHide", "viewDidMoveToWindow"})
        made->AddMethod(
            Selector(change), +[](Object*, Selector) { Chaos::Happens(10); });
    for (const char* question : {"acceptsFirstResponder", "becomeFirstResponder", "resignFirstResponder"})
        made->AddMethod(
            Selector(question), +[](Object*, Selector) { return !Chaos::Happens(8); });
    made->AddMethod(
        "drawRect:"_sel, +[](Object*, Selector, Rect) { Chaos::Happens(50); });
    made->Register();

    Driver driver(500, 400);
    for (unsigned seed = 1; seed <= 8; ++seed) {
        SCOPED_TRACE(seed);
        AutoreleasePool pool;
        Chaos chaos(seed);
        for (int i = 0; i < 1000; ++i) {
            switch (chaos.Pick(6)) {
            case 0: chaos.Act(); break;
            case 1: driver.MoveTo(nullptr, chaos.Pick(500), chaos.Pick(400)); break;
            case 2: driver.Press(chaos.Pick(3)); break;
            case 3: driver.Release(chaos.Pick(3)); break;
            case 4: driver.Type(chaos.Pick(2) ? char32_t('a') : char32_t(kTab)); break;
            case 5: driver.Wheel(1); break;
            }
        }
    }
}
