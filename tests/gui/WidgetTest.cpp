#include <gtest/gtest.h>

#include "core/Command.h"
#include "gui/Cursor.h"
#include "gui/CustomWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "gui/osx/NativeCursor.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/Window.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/foundation/AutoreleasePool.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using AppKit::Testing::AddView;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Foundation::Rect;
using Foundation::Send;
using Tests::CLambdaCommand;

/// A widget of one colour with targets that write down the input.
class CBoard : public CCustomWidget {
public:
    CBoard(SInputLog& log, const C2DRectangle& place)
        : m_graphics({0, 0, 255}, true), m_mouse(log, "board"), m_keyboard(log, "board") {
        SetPosition(place.position);
        SetSize(place.size);
    }

    Graphics::I2DGraphics* GetGraphics() const override { return &m_graphics; }
    IMouseTarget* GetMouseTarget() override { return &m_mouse; }
    IKeyboardTarget* GetKeyboardTarget() override { return &m_keyboard; }

private:
    mutable Graphics::CColorDrawer m_graphics;
    CLoggingMouse m_mouse;
    CLoggingKeyboard m_keyboard;
};

class Widget : public testing::Test {
protected:
    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    NativeObject* content = Send<NativeObject*>(window.Get(), "contentView"_sel);
    IWidget& host = *GetOrCreateWidgetOfView(content);
    SInputLog log;
};

TEST_F(Widget, TakesWhatWasSetBeforeItsViewExists) {
    CIsolationWidget widget;
    CEventCounter enabled(widget.GetEnableChangeEvent()), alpha(widget.GetAlphaEventProvider());
    widget.SetEnabled(true);
    widget.SetPosition({10, 20});
    widget.Move({5, -5});
    widget.SetSize({30, 40});
    widget.SetAlpha(1.5f);
    widget.SetAlpha(0.5f);
    widget.Show(false);
    EXPECT_EQ(enabled.Take(), 0);
    EXPECT_EQ(alpha.Take(), 1);
    EXPECT_EQ(widget.GetPosition(), C2DPoint(15, 15));

    ASSERT_TRUE(widget.Create(host));
    NativeObject* view = widget.GetNativeHandle();
    EXPECT_EQ(Send<Rect>(view, "frame"_sel), Rect(15, 145, 30, 40)) << "counted from the bottom";
    EXPECT_TRUE(Send<bool>(view, "isHidden"_sel));
    EXPECT_EQ(Send<float>(view, "alphaValue"_sel), 0.5f);
    EXPECT_EQ(widget.GetScreenPosition(), C2DPoint(115, 515)) << "on a screen of 800 with the window's content from 500 on";
    EXPECT_EQ(widget.GetParent(), &host);
    EXPECT_EQ(host.GetParent(), nullptr);

    CIsolationWidget inNothing;
    CIsolationWidget inNothingElse;
    EXPECT_FALSE(inNothing.Create(inNothingElse));
}

TEST_F(Widget, StaysAtTheTopWhenItsParentGrows) {
    NativeObject* foreign = AddView("NSView", content, {0, 0, 10, 10});
    CIsolationWidget parent, child;
    parent.SetSize({100, 100});
    parent.Create(host);
    child.SetPosition({10, 20});
    child.SetSize({10, 10});
    child.Create(parent);
    NativeObject* foreignInside = AddView("NSView", parent.GetNativeHandle(), {50, 0, 10, 10});

    CEventCounter size(parent.GetSizeEvent()), moved(parent.GetMoveEventProvider());
    parent.SetSize({100, 150});
    EXPECT_EQ(parent.GetPosition(), C2DPoint(0, 0));
    EXPECT_EQ(child.GetPosition(), C2DPoint(10, 20));
    EXPECT_EQ(Send<Rect>(foreignInside, "frame"_sel), Rect(50, 0, 10, 10)) << "others look after themselves";
    EXPECT_EQ(size.Take(), 1);
    EXPECT_EQ(moved.Take(), 0);

    // The host's content view takes the window along.
    host.SetSize({300, 250});
    EXPECT_EQ(parent.GetPosition(), C2DPoint(0, 0));
    EXPECT_EQ(Send<Rect>(foreign, "frame"_sel), Rect(0, 0, 10, 10));
    EXPECT_EQ(Send<Rect>(window.Get(), "frame"_sel), Rect(100, 50, 300, 272));

    OSX::SetShouldNotMoveWhileResize(child.GetNativeHandle());
    parent.SetSize({100, 160});
    EXPECT_EQ(child.GetPosition(), C2DPoint(10, 30));
}

TEST_F(Widget, KeepsAtTheTopWhatItIsFilledWith) {
    struct CFilled : CIsolationWidget, CWidgetEventsTarget {
        CFilled() : CWidgetEventsTarget(m_nativeEventsHandler) {}
        IWidgetEventsTarget* GetEventsTarget() override { return this; }
        bool OnCreate(const IEvent&) override {
            child.SetPosition({10, 20});
            child.SetSize({10, 10});
            child.Create(*this);
            SetSize({100, 150});
            later.Create(*this);
            SetSize({120, 30});
            return true;
        }
        CIsolationWidget child, later;
    } filled;
    filled.SetSize({100, 100});
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(filled.Create(host));
        EXPECT_EQ(filled.GetPosition(), C2DPoint(0, 0));
        EXPECT_EQ(filled.child.GetPosition(), C2DPoint(10, 20));
        EXPECT_EQ(filled.later.GetPosition(), C2DPoint(0, 0));
    }
}

TEST_F(Widget, GetsItsInput) {
    CBoard board(log, {20, 30, 100, 50});
    board.Create(host);
    NativeObject* view = board.GetNativeHandle();
    driver.MoveTo(view, 0, 0);
    EXPECT_EQ(log.Take(), "board.Enter(0,0) board.Move(0,0)");
    driver.MoveTo(view, 99, 49);
    EXPECT_EQ(log.Take(), "board.Move(99,49)");
    EXPECT_TRUE(board.IsMouseInside());
    driver.DoubleClick(view, 5, 5);
    EXPECT_EQ(log.Take(),
              "board.Move(5,5) board.FocusIn board.Down(5,5) board.Up(5,5) board.Click(5,5) board.Up(5,5) board.DoubleClick(5,5)");
    EXPECT_TRUE(board.HasFocus());

    NativeObject* cover = AddView("NSView", view, {0, 0, 50, 50});
    CEventCounter inside(board.GetMouseInsideEventProvider());
    driver.MoveTo(cover, 5, 5);
    EXPECT_EQ(log.Take(), "board.Leave") << "another view lies above";
    EXPECT_EQ(inside.Take(), 1);

    driver.MoveTo(view, 60, 5);
    log.Take();
    board.SetHitTestEnabled(false);
    driver.Click(view, 60, 5);
    EXPECT_EQ(log.Take(), "board.Leave");
}

TEST_F(Widget, GetsKeysByCodeAndCharacter) {
    CBoard board(log, {20, 30, 100, 50});
    board.Create(host);
    board.SetFocus(true);
    log.Take();
    const struct {
        char32_t key;
        std::string told;
    } cases[] = {
        {'a', "(0,97)"},
        {0xE9, "(0,-23)"},
        {0x1F3B8, "(15,-1)"},
        {AppKit::kReturn, "(1,13)"},
        {AppKit::kEscape, "(4,27)"},
        {AppKit::kLeftArrow, "(9,2)"},
        {AppKit::kPageDown, "(12,45)"},
        {AppKit::kDeleteForward, "(13,40)"},
        {AppKit::kBackspace, "(14,127)"},
        {AppKit::kF1 + 4, "(0,8)"},
        {AppKit::kHelp, "(15,70)"},
    };
    for (const auto& each : cases) {
        driver.Type(each.key);
        EXPECT_EQ(log.Take(), "board.KeyDown" + each.told + " board.KeyUp" + each.told);
    }
    driver.Type("x");
    EXPECT_EQ(log.Take(), "") << "the target doesn't accept it";

    driver.Hold(AppKit::kShiftKey | AppKit::kOptionKey);
    EXPECT_EQ(log.Take(), "board.KeyDown(6,-1) board.KeyDown(5,-1)");
    driver.Hold(AppKit::kOptionKey | AppKit::kControlKey);
    EXPECT_EQ(log.Take(), "board.KeyUp(5,-1)");
    driver.Hold(0);
}

TEST_F(Widget, ShowsItsCursor) {
    CBoard board(log, {20, 30, 100, 50});
    board.Create(host);
    const std::unique_ptr<ICursor> hand(CCursor::CreateSystemCursor(ESystemCursor::Hand));
    board.SetCursor(hand.get());
    board.SetCursor(board.GetCursor());
    driver.MoveTo(board.GetNativeHandle(), 5, 5);
    EXPECT_EQ(OSX::GetCurrentCursor(), hand->GetNativeCursor());
    EXPECT_EQ(OSX::GetCursorPosition(), C2DPoint(125, 535));
    board.SetCursor(nullptr);
    driver.MoveTo(board.GetNativeHandle(), 6, 5);
    EXPECT_NE(OSX::GetCurrentCursor(), hand->GetNativeCursor());
}

TEST(Cursor, MayBeGivenWhatItHas) {
    const std::unique_ptr<CCursor> cursor(CCursor::CreateSystemCursor(ESystemCursor::Cross));
    const int references = cursor->GetNativeCursor()->GetReferenceCount();
    cursor->SetNativeCursor(cursor->GetNativeCursor());
    EXPECT_EQ(cursor->GetNativeCursor()->GetReferenceCount(), references);
}

TEST_F(Widget, DrawsDirectlyOrThroughAPicture) {
    for (const int mode : {1, 2}) {
        CBoard board(log, {20, 30, 100, 50});
        board.SetBufferingMode(mode);
        board.Create(host);
        driver.RunUntilIdle();
        EXPECT_EQ(driver.GetPixel(content, 20, 30), 0xff0000ffu);
        EXPECT_EQ(driver.GetPixel(content, 119, 79), 0xff0000ffu);
        EXPECT_NE(driver.GetPixel(content, 120, 80), 0xff0000ffu);
        board.SetAlpha(0);
        driver.RunUntilIdle();
        EXPECT_NE(driver.GetPixel(content, 20, 30), 0xff0000ffu);
    }
}

TEST_F(Widget, PaintsByItselfWhenTold) {
    CBoard board(log, {0, 0, 10, 10});
    board.Create(host);
    driver.RunUntilIdle();
    board.SetAutoDisplay(true);
    int painted = 0;
    CLambdaCommand count([&] { ++painted; });
    board.Invalidate();
    board.Invalidate();
    board.GetThreadInvoker()->InvokeAsync(&count, false);
    EXPECT_EQ(painted, 0);
    driver.RunUntilIdle();
    EXPECT_EQ(painted, 1);
}

TEST_F(Widget, FollowsWhatOthersDoToItsView) {
    CIsolationWidget widget;
    widget.Create(host);
    CEventCounter shown(widget.GetShowEventProvider());
    Send(widget.GetNativeHandle(), "setHidden:"_sel, true);
    EXPECT_FALSE(widget.IsShown());
    EXPECT_EQ(shown.Take(), 1);
    widget.Show(true);
    EXPECT_EQ(shown.Take(), 1);
    host.Show(false);
    EXPECT_TRUE(widget.IsShown());
    EXPECT_FALSE(widget.IsVisible());
    EXPECT_EQ(shown.Take(), 0);
}

TEST_F(Widget, CanBeCreatedAgain) {
    CBoard board(log, {20, 30, 100, 50});
    CEventCounter destroyed(board.GetDestroyEventProvider());
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(board.Create(host));
        board.SetPosition({40, 50});
        board.DestroySystemObject();
        EXPECT_FALSE(board.IsSystemObjectCreated());
        EXPECT_EQ(destroyed.Take(), 1);
        EXPECT_EQ(board.GetPosition(), C2DPoint(40, 50));
    }
    EXPECT_FALSE(board.GetThreadInvoker()->IsInvokerThread());
}

TEST_F(Widget, OutlivesAndSurvivesItsView) {
    auto board = std::make_unique<CBoard>(log, C2DRectangle(20, 30, 100, 50));
    const Foundation::Ref<> outer(AddView("NSView", content, {0, 0, 200, 200}));
    board->Create(*GetOrCreateWidgetOfView(outer));
    const Foundation::Ref<> view(board->GetNativeHandle());
    log.action = [&](const std::string& entry) {
        if (entry == "board.Down")
            board.reset();
    };
    driver.Click(view, 5, 5);
    EXPECT_EQ(board, nullptr);
    Send(view.Get(), "mouseDown:"_sel, nullptr);
    EXPECT_EQ(GetWidgetOfView(view), nullptr);
}

/// Best run with the address sanitizer.
TEST_F(Widget, MayBeDeletedWhileItsViewIsDestroyed) {
    for (const bool viewIsKept : {false, true}) {
        auto widget = std::make_unique<CIsolationWidget>();
        widget->Create(host);
        CLambdaCommand remove([&] { widget.reset(); });
        widget->GetDestroyEventProvider().AddListener(remove);
        Foundation::Ref<> kept(viewIsKept ? widget->GetNativeHandle() : nullptr);
        widget->DestroySystemObject();
        EXPECT_FALSE(widget);

        // An adapter deletes itself, with its view.
        NativeObject* view = AddView("NSView", content, {10, 10, 20, 20});
        kept = viewIsKept ? view : nullptr;
        IWidget* adapter = GetOrCreateWidgetOfView(view);
        bool deleted = false;
        CLambdaCommand onDeleted([&] { deleted = true; });
        adapter->GetDeleteEventProvider().AddListener(onDeleted);
        adapter->DestroySystemObject();
        kept = nullptr;
        EXPECT_TRUE(deleted);
        EXPECT_EQ(GetWidgetOfView(AddView("NSView", content, {})), nullptr);
    }
}

TEST_F(Widget, PresentsViewsOfOthers) {
    NativeObject* view = AddView("NSView", content, {10, 10, 20, 20});
    Foundation::Class* own = Foundation::GetClass(view);
    EXPECT_EQ(GetWidgetOfView(view), nullptr);
    IWidget* adapter = GetOrCreateWidgetOfView(view);
    EXPECT_EQ(GetOrCreateWidgetOfView(view), adapter);
    EXPECT_EQ(adapter->GetPosition(), C2DPoint(10, 170));
    {
        CEventCounter size(adapter->GetSizeEvent());
        Send(view, "setFrameSize:"_sel, Foundation::Size{30, 20});
        EXPECT_EQ(size.Take(), 1);
    }

    CIsolationWidget ours;
    ours.Create(host);
    const std::unique_ptr<Containers::IIterator<IWidget>> child(host.GetChildren());
    child->First();
    EXPECT_EQ(child->Get(), adapter);
    child->Next();
    EXPECT_EQ(child->Get(), &ours);
    child->Next();
    EXPECT_TRUE(child->IsEnd());

    EXPECT_NE(Foundation::GetClass(view), own);
    delete adapter;
    EXPECT_EQ(Foundation::GetClass(view), own);

    bool deleted = false;
    CLambdaCommand onDeleted([&] { deleted = true; });
    GetOrCreateWidgetOfView(view)->GetDeleteEventProvider().AddListener(onDeleted);
    Send(view, "removeFromSuperview"_sel);
    driver.RunUntilIdle();
    EXPECT_TRUE(deleted) << "it goes with its view";
}

TEST_F(Widget, MovesBetweenParentsAndLayers) {
    CIsolationWidget left, right, child;
    for (CIsolationWidget* parent : {&left, &right}) {
        parent->SetSize({100, 100});
        parent->Create(host);
    }
    child.SetPosition({7, 8});
    child.SetSize({10, 10});
    child.Create(left);
    child.SetParent(right);
    EXPECT_EQ(child.GetParent(), &right);
    EXPECT_EQ(child.GetPosition(), C2DPoint(7, 8));

    const auto getTop = [&] { return GetWidgetOfView(Send<NativeObject*>(content, "hitTest:"_sel, Foundation::Point{50, 150})); };
    EXPECT_EQ(getTop(), &right);
    left.BringToFront();
    EXPECT_EQ(getTop(), &left);
    right.PlaceAbove(left);
    EXPECT_EQ(getTop(), &right);
}

}
}
