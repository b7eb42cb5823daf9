#include <gtest/gtest.h>

#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/OS.h"
#include "gui/osx/Menu.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using EState = IWidgetBase::EWidgetState;

/// Light widgets a and b, with c in b, in a window of the host.
class LightWidgetInput : public testing::Test {
protected:
    LightWidgetInput() {
        root = new CPad(log, "root", {0, 0, 200, 100});
        a = new CPad(log, "a", {10, 10, 50, 50});
        b = new CPad(log, "b", {100, 10, 80, 80});
        c = new CPad(log, "c", {20, 20, 40, 40});
        root->AddChild(a, true);
        root->AddChild(b, true);
        b->AddChild(c, true);
        adapter = std::make_unique<CLightWidgetAdapter>(root, true);
        adapter->Create(*GetOrCreateWidgetOfView(content));
        view = adapter->GetNativeHandle();
        driver.MoveTo(window, 1, 1);
        log.Take();
    }

    std::string Do(const std::function<void()>& action) {
        action();
        driver.RunUntilIdle();
        return log.Take();
    }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    NativeObject* content = Foundation::Send<NativeObject*>(window.Get(), "contentView"_sel);
    SInputLog log;
    CPad* root;
    CPad* a;
    CPad* b;
    CPad* c;
    std::unique_ptr<CLightWidgetAdapter> adapter;
    NativeObject* view = nullptr;
};

TEST_F(LightWidgetInput, FollowsThePointer) {
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 15, 30); }), "a.Enter(5,20) a.Move(5,20)");
    EXPECT_EQ(a->GetState().GetValue(), EState::PointerOver);
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 16, 30); }), "a.Move(6,20)");
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 125, 35); }), "a.Leave c.Enter(5,5)");
    EXPECT_EQ(a->GetState().GetValue(), EState::Normal);
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 120, 35); }), "c.Leave b.Enter(20,25)") << "a left edge belongs to the parent";
    c->SetEnabled(false);
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 125, 35); }), "b.Move(25,25)");
    b->Show(false);
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 126, 35); }), "b.Leave root.Enter(126,35)");
    EXPECT_EQ(Do([&] { driver.MoveTo(window, 1, 1); }), "root.Leave");
}

TEST_F(LightWidgetInput, GivesAllOfTheMouseToWhatWasPressed) {
    driver.MoveTo(view, 20, 20);
    log.Take();
    EXPECT_EQ(Do([&] { driver.Press(); }), "a.Down(10,10) a.FocusIn");
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 80, 20); }), "a.Drag(70,10) a.Leave");
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 21, 20); }), "a.Enter(11,10) a.Drag(11,10)");
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 130, 40); }), "a.Drag(120,30) a.Leave");
    EXPECT_EQ(Do([&] { driver.Release(); }), "a.Up(120,30) a.Click(120,30)");
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 131, 40); }), "c.Enter(11,10)");
}

TEST_F(LightWidgetInput, LetsGoWhenAMenuOrAMessageHasTakenTheRelease) {
    CPopupMenu menu;
    menu.AddItem("one");
    const struct {
        const char* opensAt;
        int button;
        bool isMenu;
        bool releasedWhileOpen;
    } cases[] = {
        {"a.Down", 0, true, true},      {"a.Down", 0, true, false}, {"a.Down", 0, false, true},
        {"a.RightDown", 1, true, true}, {"a.Drag", 0, false, true},
    };
    for (const auto& entry : cases) {
        log.action = [&](const std::string& name) {
            if (name == entry.opensAt && entry.isMenu)
                menu.Show(*adapter, {600, 100});
            else if (name == entry.opensAt)
                OS::ShowInformationMessage(view, "Text", "Title");
        };
        driver.Then([&] {
            driver.MoveTo(view, 20, 21);
            if (entry.releasedWhileOpen)
                driver.Release(entry.button);
            driver.Type(AppKit::kEscape);
        });
        driver.MoveTo(view, 20, 20);
        driver.Wait(1);
        driver.Press(entry.button);
        driver.MoveTo(view, 20, 21);
        if (!entry.releasedWhileOpen)
            driver.Release(entry.button);
        const std::string heard = log.Take();
        EXPECT_EQ(heard.find("Up"), heard.npos) << heard;
        EXPECT_EQ(heard.find("Click"), heard.npos) << heard;
        EXPECT_EQ(Do([&] { driver.MoveTo(view, 125, 35); }), "a.Leave c.Enter(5,5)") << heard;
    }
}

TEST_F(LightWidgetInput, LetsGoWhenItsViewGoes) {
    for (const bool removed : {false, true}) {
        driver.Wait(1);
        driver.MoveTo(view, 20, 20);
        driver.Press();
        log.Take();
        const std::string heard = Do([&] { removed ? adapter->DestroySystemObject() : adapter->Show(false); });
        EXPECT_EQ(heard.find("a.Move"), 0u) << heard;
        EXPECT_EQ(Do([&] { driver.Release(); }).find("Up"), std::string::npos);
        adapter->Show(true);
    }
}

TEST_F(LightWidgetInput, TellsClicksFromDoubleClicks) {
    driver.MoveTo(view, 20, 20);
    log.Take();
    EXPECT_EQ(Do([&] { driver.DoubleClick(view, 20, 20); }),
              "a.Move(10,10) a.Down(10,10) a.FocusIn a.Up(10,10) a.Click(10,10) a.Up(10,10) a.DoubleClick(10,10)");
    EXPECT_EQ(Do([&] { driver.Click(view, 20, 20, 1); }),
              "a.Move(10,10) a.RightDown(10,10) a.FocusIn a.RightUp(10,10) a.RightClick(10,10)");
}

TEST_F(LightWidgetInput, SendsKeysAndTheWheelToTheFocus) {
    driver.Click(view, 20, 20);
    driver.MoveTo(view, 130, 40);
    log.Take();
    EXPECT_TRUE(a->HasFocus());
    EXPECT_EQ(a->GetState().GetValue(), EState::Focused);
    EXPECT_EQ(Do([&] { driver.Wheel(-2.9f); }), "a.Wheel(-2)");
    EXPECT_EQ(Do([&] { driver.Type("k"); }), "a.KeyDown(0,107) a.KeyUp(0,107)");
    EXPECT_EQ(Do([&] { driver.Type(AppKit::kLeftArrow); }), "a.KeyDown(9,2) a.KeyUp(9,2)");
    EXPECT_EQ(Do([&] { driver.Type("x"); }), "") << "a doesn't accept it";
    EXPECT_EQ(Do([&] { driver.Hold(AppKit::kShiftKey); }), "a.KeyDown(5,-1)");
    EXPECT_EQ(Do([&] { driver.Hold(0); }), "a.KeyUp(5,-1)");

    EXPECT_EQ(Do([&] { b->SetFocus(true); }), "a.FocusOut b.FocusIn");
    EXPECT_EQ(a->GetState().GetValue(), EState::Normal);
    EXPECT_EQ(Do([&] { b->SetFocus(false); }), "b.FocusOut");
    EXPECT_FALSE(adapter->HasFocus());
    EXPECT_EQ(Do([&] { driver.Wheel(1); }), "");
}

TEST_F(LightWidgetInput, LosesTheFocusWithItsView) {
    driver.Click(view, 20, 20);
    log.Take();
    EXPECT_EQ(Do([&] { Foundation::Send<bool>(window.Get(), "makeFirstResponder:"_sel, nullptr); }), "a.FocusOut");
    EXPECT_FALSE(a->HasFocus());
    EXPECT_FALSE(adapter->HasFocus());
    driver.Click(view, 20, 20);
    log.Take();
    EXPECT_EQ(Do([&] { adapter->DestroySystemObject(); }), "a.FocusOut a.Leave");
    EXPECT_EQ(a->GetState().GetValue(), EState::Normal);
}

TEST_F(LightWidgetInput, TakesTheFocusOnEntryWhenTold) {
    b->SetMouseFlag(true);
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 105, 15); }), "b.Enter(5,5) b.FocusIn b.Move(5,5)");
}

TEST_F(LightWidgetInput, LetsTheMouseThroughWhereThereIsNothing) {
    root->SetHitTestEnabled(false);
    EXPECT_EQ(Do([&] { driver.Click(view, 80, 20); }), "");
    EXPECT_EQ(Foundation::Send<NativeObject*>(content, "hitTest:"_sel, Foundation::Point{80, 179}), content);
    EXPECT_EQ(Foundation::Send<NativeObject*>(content, "hitTest:"_sel, Foundation::Point{20, 179}), view);
}

// Handlers may do away with anything.

class LightWidgetRemoval : public LightWidgetInput, public testing::WithParamInterface<const char*> {};

TEST_P(LightWidgetRemoval, SurvivesAWidgetThatDeletesItself) {
    log.action = [&](const std::string& entry) {
        if (entry == std::string("a.") + GetParam() && a)
            delete std::exchange(a, nullptr);
    };
    driver.MoveTo(view, 20, 20);
    driver.Press();
    driver.MoveTo(view, 80, 20);
    driver.Release();
    driver.Click(view, 20, 20, 1);
    driver.DoubleClick(view, 20, 20);
    driver.Type("a");
    driver.Wheel(1);
    driver.MoveTo(view, 130, 40);
    EXPECT_EQ(a, nullptr) << "never got " << GetParam();
    log.Take();
    EXPECT_EQ(Do([&] { driver.MoveTo(view, 131, 40); }), "c.Move(11,10)");
}

TEST_P(LightWidgetRemoval, SurvivesTheEndOfTheWholeAdapter) {
    log.action = [&](const std::string& entry) {
        if (entry == std::string("a.") + GetParam())
            adapter.reset();
    };
    driver.MoveTo(view, 20, 20);
    driver.Press();
    if (adapter)
        driver.MoveTo(view, 80, 20);
    driver.Release();
    if (adapter)
        driver.Click(view, 20, 20, 1);
    if (adapter)
        driver.DoubleClick(view, 20, 20);
    driver.Type("a");
    driver.Wheel(1);
    driver.MoveTo(window, 1, 1);
    EXPECT_EQ(adapter, nullptr) << "never got " << GetParam();
}

INSTANTIATE_TEST_SUITE_P(Events, LightWidgetRemoval,
                         testing::Values("Enter", "Move", "Down", "FocusIn", "Drag", "Leave", "Up", "Click", "RightDown", "RightUp",
                                         "RightClick", "DoubleClick", "KeyDown", "KeyUp", "Wheel"),
                         [](const auto& info) { return info.param; });

}
}
