#include <gtest/gtest.h>

#include "gui/CustomWidget.h"
#include "gui/osx/NativeWindow.h"
#include "gui/osx/Window.h"
#include "gui/osx/WindowAdapter.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Window.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Foundation::Rect;
using Foundation::Send;
using Tests::CLambdaCommand;

constexpr int kTitleHeight = 22;

class WindowTest : public testing::Test {
protected:
    /// A framework window over the host's.
    void Open(CWindow& dialog) {
        dialog.SetPosition({200, 100});
        dialog.SetSize({120, 100});
        ASSERT_TRUE(dialog.CreateIn(hostWindow));
    }
    /// Presses the close button.
    void Close(const CWindow& dialog) { driver.Click(dialog.GetNativeHandle(), 14, kTitleHeight / 2); }

    AppKit::Driver driver;
    Foundation::Ref<> hostWindow = AppKit::Testing::OpenWindow({100, 100, 300, 200});
};

TEST_F(WindowTest, TakesWhatWasSetBeforeItExists) {
    CFrameWindow dialog;
    dialog.SetTitle("Title");
    dialog.SetAlpha(0.5f);
    Open(dialog);
    NativeObject* window = dialog.GetNativeHandle();
    EXPECT_STREQ(dialog.GetTitle(), "Title");
    EXPECT_EQ(Send<Rect>(window, "frame"_sel), Rect(200, 600, 120, 100));
    EXPECT_EQ(dialog.GetPosition(), C2DPoint(200, 100));
    EXPECT_EQ(dialog.GetClientRect(), C2DRectangle(200, 100 + kTitleHeight, 120, 100 - kTitleHeight));
    EXPECT_TRUE(dialog.IsVisible());
    EXPECT_TRUE(dialog.IsTransparent());
    EXPECT_EQ(dialog.GetOwningWindow(), hostWindow.Get());
    dialog.SetTitle(nullptr);
    EXPECT_STREQ(dialog.GetTitle(), "");

    CFrameWindow hidden;
    hidden.Show(false);
    hidden.CreateIn(nullptr);
    EXPECT_FALSE(hidden.IsVisible());
}

TEST_F(WindowTest, TellsWhoClosedIt) {
    CFrameWindow dialog;
    CEventCounter closed(dialog.GetCloseEventProvider()), destroyed(dialog.GetDestroyEventProvider());
    Open(dialog);
    Close(dialog);
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
    EXPECT_EQ(closed.Take(), 1);
    EXPECT_EQ(destroyed.Take(), 1);

    Open(dialog);
    dialog.DestroySystemObject();
    EXPECT_EQ(closed.Take(), 0);
    EXPECT_EQ(destroyed.Take(), 1);

    Open(dialog);
    Send(hostWindow.Get(), "close"_sel);
    EXPECT_FALSE(dialog.IsSystemObjectCreated()) << "it closes with its owner";
    EXPECT_EQ(destroyed.Take(), 1);
}

TEST_F(WindowTest, FollowsItsContent) {
    CFrameWindow dialog;
    Open(dialog);
    CEventCounter frame(dialog.GetFrameChangeEventProvider()), size(dialog.GetSizeEvent());
    {
        CIsolationWidget content;
        content.SetSize({50, 60});
        ASSERT_TRUE(content.Create(dialog));
        EXPECT_EQ(dialog.GetSize(), C2DSize(50, 60 + kTitleHeight));
        content.SetSize({60, 80});
        EXPECT_EQ(dialog.GetSize(), C2DSize(60, 80 + kTitleHeight));
        EXPECT_EQ(dialog.GetPosition(), C2DPoint(200, 100)) << "the upper edge stays";
        EXPECT_EQ(size.Take(), 2);
        dialog.Move({10, 20});
        EXPECT_EQ(dialog.GetPosition(), C2DPoint(210, 120));
        EXPECT_EQ(size.Take(), 0);
        EXPECT_GE(frame.Take(), 3);
    }
    // The content was destroyed first.
    dialog.SetSize({100, 100});

    bool deleted = false;
    CLambdaCommand onDeleted([&] { deleted = true; });
    auto* owned = new CIsolationWidget;
    owned->GetDeleteEventProvider().AddListener(onDeleted);
    dialog.SetContentWidget(owned, true);
    dialog.SetContentWidget(owned, true);
    EXPECT_FALSE(deleted);
    dialog.SetContentWidget(nullptr, false);
    EXPECT_TRUE(deleted);
}

TEST_F(WindowTest, RunsModallyUntilItCloses) {
    CFrameWindow dialog;
    Open(dialog);
    int ticks = 0;
    CLambdaCommand tick([&] { ++ticks; });
    dialog.GetTimerProvider()->StartTimer(10, &tick);
    driver.Then([&] { driver.Wait(0.055); });
    driver.Then([&] { Close(dialog); });
    dialog.RunModal();
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
    EXPECT_GE(ticks, 5) << "timers go on meanwhile";
    dialog.GetTimerProvider()->StopTimer(&tick, false);

    dialog.SetCloseOnEscape(true);
    Open(dialog);
    driver.Then([&] { driver.Type(AppKit::kEscape); });
    dialog.RunModal();
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
}

TEST_F(WindowTest, LeavesKeysToItsOwner) {
    CFrameWindow owner, dialog;
    Open(owner);
    owner.SetFocus(true);
    dialog.CreateIn(owner.GetNativeHandle());
    dialog.SetFocus(true);
    // The host's window sees the key in the end, once.
    NativeObject* field = AppKit::Testing::AddView("NSTextField", Send<NativeObject*>(hostWindow.Get(), "contentView"_sel),
                                                   {0, 0, 100, 20});
    Send<bool>(hostWindow.Get(), "makeFirstResponder:"_sel, field);
    driver.Type("k");
    EXPECT_STREQ(Send<const char*>(Send<NativeObject*>(field, "stringValue"_sel), "UTF8String"_sel), "k");
    driver.Type(AppKit::kEscape);
    EXPECT_TRUE(dialog.IsSystemObjectCreated());
}

TEST_F(WindowTest, HasTheButtonsOfItsKind) {
    struct CPanelWindow : CWindow {
        bool CreateIn(NativeObject* owner) override { return tool ? CreateToolPanel(owner) : CreatePanel(owner); }
        bool tool = true;
    };
    for (const bool tool : {true, false}) {
        CPanelWindow panel;
        panel.tool = tool;
        Open(panel);
        for (const int button : {1, 2})
            EXPECT_TRUE(Send<bool>(Send<NativeObject*>(panel.GetNativeHandle(), "standardWindowButton:"_sel, button), "isHidden"_sel));
        Close(panel);
        EXPECT_EQ(panel.IsSystemObjectCreated(), !tool);
    }
}

TEST_F(WindowTest, LiesNoLowerThanItsOwner) {
    Send(hostWindow.Get(), "setLevel:"_sel, 5);
    CFrameWindow dialog;
    Open(dialog);
    EXPECT_EQ(Send<int>(dialog.GetNativeHandle(), "level"_sel), 5);
    dialog.ShowTopmost();
    dialog.SetOwnerWindow(hostWindow);
    EXPECT_GT(Send<int>(dialog.GetNativeHandle(), "level"_sel), 5);
}

TEST_F(WindowTest, StaysInFrontOfItsOwner) {
    CFrameWindow owner, tool, other;
    owner.CreateIn(nullptr);
    tool.Create(owner);
    other.CreateIn(nullptr);
    owner.BringToFront();
    const std::vector<AppKit::Window*>& order = AppKit::Application::Get().GetOrder();
    EXPECT_EQ(order.at(0), tool.GetNativeHandle());
    EXPECT_EQ(order.at(1), owner.GetNativeHandle());
    tool.SetOwnerWindow(other.GetNativeHandle());
    owner.BringToFront();
    EXPECT_EQ(order.at(0), owner.GetNativeHandle());
}

TEST_F(WindowTest, CanBeRefusedByItsTarget) {
    struct CRefused : CFrameWindow, CWidgetEventsTarget {
        CRefused() : CWidgetEventsTarget(m_nativeEventsHandler) {}
        IWidgetEventsTarget* GetEventsTarget() override { return this; }
        bool OnCreate(const IEvent&) override { return false; }
    } dialog;
    EXPECT_FALSE(dialog.CreateIn(hostWindow));
    EXPECT_FALSE(dialog.IsSystemObjectCreated());
}

/// Best run with the address sanitizer.
TEST_F(WindowTest, MayBeDeletedByWhoeverHearsOfItsEnd) {
    std::unique_ptr<CFrameWindow> dialog;
    CLambdaCommand remove([&] { dialog.reset(); });
    const auto open = [&](bool onClose) {
        dialog = std::make_unique<CFrameWindow>();
        Open(*dialog);
        (onClose ? dialog->GetCloseEventProvider() : dialog->GetDestroyEventProvider()).AddListener(remove);
    };
    for (const bool onClose : {true, false}) {
        open(onClose);
        driver.Then([&] { Close(*dialog); });
        dialog->RunModal();
        EXPECT_FALSE(dialog);
    }
    open(false);
    dialog->DestroySystemObject();
    EXPECT_FALSE(dialog);

    // An adapter deletes itself.
    GetOrCreateWindowOfNSWindow(hostWindow)->DestroySystemObject();
    EXPECT_EQ(OSX::GetWindowBaseOfWindow(hostWindow), nullptr);
    EXPECT_TRUE(AppKit::Application::Get().GetOrder().empty());
}

TEST_F(WindowTest, PresentsWindowsOfOthers) {
    Foundation::Class* own = Foundation::GetClass(hostWindow);
    IWindow* adapter = GetOrCreateWindowOfNSWindow(hostWindow);
    EXPECT_EQ(GetOrCreateWindowOfNSWindow(hostWindow), adapter);
    {
        CEventCounter focus(adapter->GetFocusEventProvider()), size(adapter->GetSizeEvent());
        CFrameWindow dialog;
        Open(dialog);
        dialog.SetFocus(true);
        EXPECT_EQ(focus.Take(), 1);
        adapter->SetSize({400, 300});
        EXPECT_EQ(size.Take(), 1);
    }
    bool deleted = false;
    CLambdaCommand onDeleted([&] { deleted = true; });
    adapter->GetDeleteEventProvider().AddListener(onDeleted);
    Send(hostWindow.Get(), "close"_sel);
    EXPECT_TRUE(deleted);
    EXPECT_EQ(Foundation::GetClass(hostWindow), own);
}

}
}
