#include <gtest/gtest.h>

#include <map>

#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/NotificationCenter.h"
#include "platform/foundation/Values.h"

using namespace AppKit;

namespace {

using Log = std::vector<std::string>;

/// What a view of the class "Probe" does and writes down, set from outside.
struct Behaviour {
    Log log;
    Log drawn;
    Quartz::Color color{1, 1, 1, 1};
    bool acceptsFirstResponder = false;
    bool flipped = false;
    std::function<void(const std::string& message)> onMessage;
};

Behaviour& GetBehaviour(Object* view) {
    return *static_cast<Behaviour*>(GetVariable(view, "m_behaviour"));
}

void Note(Object* self, const std::string& text) {
    auto* const behaviour = static_cast<Behaviour*>(GetVariable(self, "m_behaviour"));
    if (!behaviour)
        return;
    behaviour->log.push_back(text);
    if (behaviour->onMessage)
        behaviour->onMessage(text);
}

void OnEvent(Object* self, Selector selector, Object* event) {
    const Point place = Send<Point>(self, "convertPoint:fromView:"_sel, Send<Point>(event, "locationInWindow"_sel), nullptr);
    std::string text = std::string(selector.GetText()) + " " + std::to_string(static_cast<int>(place.x)) + "," +
                       std::to_string(static_cast<int>(place.y));
    if (const int clicks = Send<int>(event, "clickCount"_sel))
        text += " x" + std::to_string(clicks);
    Note(self, text);
}

void OnKey(Object* self, Selector selector, Object* event) {
    Note(self, selector.GetText() + (" " + GetText(Send<Object*>(event, "characters"_sel))));
    SendFrom(Class::Find("NSView"), self, selector, event);
}

void OnNothing(Object* self, Selector selector) {
    Note(self, selector.GetText());
}

void Draw(Object* self, Selector selector, Rect rect) {
    const Rect* rects;
    int count;
    Send(self, "getRectsBeingDrawn:count:"_sel, &rects, &count);
    GetBehaviour(self).drawn.push_back("draw " + std::to_string(count));
    const Quartz::Color& color = GetBehaviour(self).color;
    GetDrawingContext()->SetFillColor(color);
    GetDrawingContext()->FillRectangle({rect.origin.x, rect.origin.y, rect.size.width, rect.size.height});
    SendFrom(Class::Find("NSView"), self, selector, rect);
}

/// A subclass made at run time, the way others derive from the layer's classes.
Class* GetProbeClass() {
    if (Class* const found = Class::Find("Probe"))
        return found;
    Class* const made = Class::Allocate("Probe", Class::Find("NSView"));
    for (const char* event : {"mouseDown:", "mouseDragged:", "mouseUp:", "rightMouseDown:", "rightMouseUp:", "scrollWheel:",
                              "mouseEntered:", "mouseExited:", "mouseMoved:"})
        made->AddMethod(Selector(event), reinterpret_cast<Function>(&OnEvent), "v@:@");
    for (const char* event : {"keyDown:", "keyUp:"})
        made->AddMethod(Selector(event), reinterpret_cast<Function>(&OnKey), "v@:@");
    for (const char* event : {"viewDidHide", "viewDidUnhide", "viewDidMoveToWindow"})
        made->AddMethod(Selector(event), reinterpret_cast<Function>(&OnNothing), "v@:");
    made->AddMethod("drawRect:"_sel, &Draw);
    made->AddMethod(
        "acceptsFirstResponder"_sel, +[](Object* self, Selector) { return GetBehaviour(self).acceptsFirstResponder; });
    made->AddMethod(
        "isFlipped"_sel, +[](Object* self, Selector) {
            const auto* const behaviour = static_cast<Behaviour*>(GetVariable(self, "m_behaviour"));
            return behaviour && behaviour->flipped;
        });
    made->AddMethod(
        "resignFirstResponder"_sel, +[](Object* self, Selector selector) {
            Note(self, selector.GetText());
            return true;
        });
    made->AddMethod(
        "onFrame:"_sel, +[](Object* self, Selector, Object*) { Note(self, "frame"); });
    made->AddVariable("m_behaviour", sizeof(void*), 3, "^v");
    made->Register();
    return made;
}

struct ViewTest : testing::Test {
    Driver driver{400, 300};
    AutoreleasePool pool;
    std::map<Object*, std::unique_ptr<Behaviour>> behaviours;
    Ref<> window = MakeWindow(Rect(100, 50, 200, 100));
    Ref<> content{Send<Object*>(window.Get(), "contentView"_sel)};

    ~ViewTest() {
        for (const auto& [view, behaviour] : behaviours)
            behaviour->log.clear();
        window = nullptr;
        content = nullptr;
    }

    /// Titled, so 22 pixels higher than its content.
    Ref<> MakeWindow(Rect contentRect, int style = kTitled | kClosable) {
        Object* const made = Send<Object*>(Class::Find("NSWindow"), "alloc"_sel);
        Send<Object*>(made, "initWithContentRect:styleMask:backing:defer:"_sel, contentRect, style, 2, true);
        Send(made, "setReleasedWhenClosed:"_sel, false);
        Send(made, "makeKeyAndOrderFront:"_sel, nullptr);
        return Ref<>::Adopt(made);
    }

    Object* AddProbe(Object* parent, Rect frame, Quartz::Color color = {1, 1, 1, 1}) {
        Object* const view = GetProbeClass()->CreateInstance();
        behaviours[view] = std::make_unique<Behaviour>();
        behaviours[view]->color = color;
        SetVariable(view, "m_behaviour", behaviours[view].get());
        Send<Object*>(view, "initWithFrame:"_sel, frame);
        Send(parent, "addSubview:"_sel, view);
        driver.RunUntilIdle();
        behaviours[view]->log.clear();
        Release(view);
        return view;
    }
    Log& GetLog(Object* view) { return GetBehaviour(view).log; }
    Log TakeLog(Object* view) { return std::exchange(GetBehaviour(view).log, {}); }
};

constexpr unsigned kRed = 0xffff0000, kGreen = 0xff00ff00, kBlue = 0xff0000ff;

}

TEST_F(ViewTest, OverriddenDrawingShowsAndOnlyWhatIsNeededIsDrawn) {
    Object* const back = AddProbe(content, Rect(10, 10, 100, 50), {1, 0, 0, 1});
    Object* const front = AddProbe(content, Rect(60, 30, 100, 50), {0, 1, 0, 1});
    EXPECT_EQ(driver.GetPixel(back, 0, 49), kRed);
    EXPECT_EQ(driver.GetPixel(back, 49, 0), kRed);
    EXPECT_EQ(driver.GetPixel(back, 50, 0), kGreen) << "the front one covers it";
    EXPECT_NE(driver.GetPixel(back, -1, 49), kRed);

    GetBehaviour(back).color = {0, 0, 1, 1};
    Send(back, "setNeedsDisplayInRect:"_sel, Rect(0, 0, 5, 5));
    Send(back, "setNeedsDisplayInRect:"_sel, Rect(20, 20, 5, 5));
    GetBehaviour(back).drawn = GetBehaviour(front).drawn = {};
    driver.RunUntilIdle();
    EXPECT_EQ(GetBehaviour(back).drawn, Log{"draw 2"}) << "the two pieces stay apart";
    EXPECT_EQ(GetBehaviour(front).drawn, Log{}) << "nothing of it was touched";
    EXPECT_EQ(driver.GetPixel(back, 4, 45), kBlue);
    EXPECT_EQ(driver.GetPixel(back, 5, 44), kRed);
    EXPECT_EQ(driver.GetPixel(back, 20, 29), kBlue);
    EXPECT_EQ(driver.GetPixel(back, 12, 37), kRed) << "between the pieces";

    Send(content.Get(), "addSubview:positioned:relativeTo:"_sel, back, kAbove, nullptr);
    EXPECT_EQ(driver.GetPixel(back, 50, 0), kBlue);
    EXPECT_EQ(driver.GetPixel(front, 50, 0), kGreen);

    Send(back, "setHidden:"_sel, true);
    EXPECT_EQ(driver.GetPixel(front, 0, 49), kGreen);
}

TEST_F(ViewTest, TransparencyComposesAViewWithItsChildren) {
    Object* const parent = AddProbe(content, Rect(0, 0, 40, 40), {1, 0, 0, 1});
    AddProbe(parent, Rect(0, 0, 20, 40), {0, 0, 1, 1});
    AddProbe(content, Rect(0, 0, 0, 0));
    const unsigned below = driver.GetPixel(content, 100, 90);
    Send(parent, "setAlphaValue:"_sel, 0.5f);
    const auto blue = [](unsigned pixel) { return static_cast<int>(pixel & 0xff); };
    const auto red = [](unsigned pixel) { return static_cast<int>(pixel >> 16 & 0xff); };
    EXPECT_NEAR(red(driver.GetPixel(parent, 10, 20)), red(below) / 2, 2) << "nothing of the parent shines through the child";
    EXPECT_NEAR(blue(driver.GetPixel(parent, 10, 20)), (255 + blue(below)) / 2, 2);
    EXPECT_NEAR(blue(driver.GetPixel(parent, 30, 20)), blue(below) / 2, 2);
}

TEST_F(ViewTest, FlippedViewsTurnCoordinatesAndPictures) {
    Object* const flipped = AddProbe(content, Rect(20, 10, 100, 80), {1, 1, 1, 1});
    GetBehaviour(flipped).flipped = true;
    Object* const child = AddProbe(flipped, Rect(5, 0, 10, 20), {1, 0, 0, 1});
    Send(flipped, "setNeedsDisplay:"_sel, true);
    EXPECT_EQ(driver.GetPixel(flipped, 5, 0), kRed) << "it lies at the top";
    EXPECT_EQ(driver.GetPixel(flipped, 5, 20), 0xffffffffu);
    EXPECT_EQ(Send<Point>(child, "convertPoint:toView:"_sel, Point{0, 0}, nullptr), (Point{25, 70}));
    EXPECT_EQ(Send<Point>(child, "convertPoint:fromView:"_sel, Point{25, 70}, nullptr), (Point{0, 0}));
    EXPECT_EQ(Send<Point>(flipped, "convertPoint:toView:"_sel, Point{0, 80}, content), (Point{20, 10}));
    driver.Click(child, 3, 19);
    EXPECT_EQ(GetLog(child), (Log{"mouseDown: 3,0 x1", "mouseUp: 3,0 x1"})) << "its lowest row";
    TakeLog(child);
    driver.Click(flipped, 8, 20);
    EXPECT_EQ(GetLog(child), Log{}) << "the row below";
}

TEST_F(ViewTest, PressedViewGetsTheDragsAndTheRelease) {
    Object* const view = AddProbe(content, Rect(10, 10, 50, 50));
    Object* const other = AddProbe(content, Rect(100, 10, 50, 50));
    driver.Drag(view, 0, 0, 110, 20);
    EXPECT_EQ(GetLog(view), (Log{"mouseDown: 0,49 x1", "mouseDragged: 55,39 x1", "mouseDragged: 110,29 x1", "mouseUp: 110,29 x1"}));
    EXPECT_EQ(GetLog(other), Log{});

    TakeLog(view);
    driver.DoubleClick(view, 5, 5);
    EXPECT_EQ(GetLog(view), (Log{"mouseDown: 5,44 x1", "mouseUp: 5,44 x1", "mouseDown: 5,44 x2", "mouseUp: 5,44 x2"}));
    TakeLog(view);
    driver.Press(1);
    driver.Release(1);
    driver.Wheel(-2);
    EXPECT_EQ(GetLog(view), (Log{"rightMouseDown: 5,44 x1", "rightMouseUp: 5,44 x1", "scrollWheel: 5,44"}));
}

TEST_F(ViewTest, EventsThatNobodyTakesGoOutwards) {
    Object* const parent = AddProbe(content, Rect(10, 10, 80, 80));
    const Ref<> plain =
        Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSView"), "alloc"_sel), "initWithFrame:"_sel, Rect(10, 10, 20, 20)));
    Send(parent, "addSubview:"_sel, plain);
    driver.Click(plain, 0, 0);
    EXPECT_EQ(GetLog(parent).size(), 2u);
    TakeLog(parent);
    driver.Click(parent, 75, 5);
    EXPECT_EQ(GetLog(parent).size(), 2u) << "beside the child";
}

TEST_F(ViewTest, LastReleaseInsideAnEventMethod) {
    Object* const view = AddProbe(content, Rect(10, 10, 50, 50));
    Behaviour& behaviour = GetBehaviour(view);
    behaviour.onMessage = [view](const std::string& message) {
        if (message.starts_with("mouseDown:"))
            Send(view, "removeFromSuperview"_sel);
    };
    driver.Click(view, 5, 5);
    EXPECT_EQ(behaviour.log.front(), "mouseDown: 5,44 x1");
    EXPECT_EQ(behaviour.log.back(), "viewDidMoveToWindow") << "no release event";
    EXPECT_EQ(Send<int>(Send<Object*>(content.Get(), "subviews"_sel), "count"_sel), 0);
}

TEST_F(ViewTest, TrackingTellsEveryAreaUnderThePointer) {
    Object* const below = AddProbe(content, Rect(10, 10, 50, 50));
    Object* const above = AddProbe(content, Rect(40, 10, 50, 50));
    for (Object* const view : {below, above}) {
        const Ref<> area = Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSTrackingArea"), "alloc"_sel),
                                                      "initWithRect:options:owner:userInfo:"_sel, Rect(), 1603, view, nullptr));
        Send(view, "addTrackingArea:"_sel, area);
    }
    driver.MoveTo(below, 5, 5);
    EXPECT_EQ(TakeLog(below), (Log{"mouseEntered: 5,44", "mouseMoved: 5,44"}));
    driver.MoveTo(below, 35, 5);
    EXPECT_EQ(TakeLog(below), Log{"mouseMoved: 35,44"}) << "although the other covers it";
    EXPECT_EQ(TakeLog(above), (Log{"mouseEntered: 5,44", "mouseMoved: 5,44"}));
    driver.Press();
    driver.MoveTo(below, 70, 5);
    EXPECT_EQ(TakeLog(below), Log{"mouseExited: 70,44"});
    EXPECT_EQ(TakeLog(above), (Log{"mouseDown: 5,44 x1", "mouseDragged: 40,44 x1"}));
    driver.Release();
    TakeLog(above);
    Send(above, "setHidden:"_sel, true);
    driver.RunUntilIdle();
    EXPECT_EQ(TakeLog(above), (Log{"viewDidHide", "mouseExited: 40,44"})) << "without a move of the pointer";
}

TEST_F(ViewTest, KeyboardFollowsTheFirstResponder) {
    Object* const first = AddProbe(content, Rect(10, 60, 50, 20));
    Object* const second = AddProbe(content, Rect(100, 55, 50, 20));
    Object* const third = AddProbe(content, Rect(10, 10, 50, 20));
    Object* const deaf = AddProbe(content, Rect(100, 10, 50, 20));
    for (Object* const view : {first, second, third})
        GetBehaviour(view).acceptsFirstResponder = true;

    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), window);
    driver.Click(first);
    TakeLog(first);
    driver.Type('a');
    EXPECT_EQ(TakeLog(first), (Log{"keyDown: a", "keyUp: a"}));
    driver.Click(deaf);
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), first);
    EXPECT_FALSE(Send<bool>(window.Get(), "makeFirstResponder:"_sel, deaf));

    for (Object* const expected : {second, third, first}) {
        driver.Type(kTab);
        EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), expected);
    }
    driver.Hold(kShiftKey);
    driver.Type(kTab);
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), third);
    TakeLog(third);
    Send(third, "setHidden:"_sel, true);
    EXPECT_EQ(TakeLog(third), (Log{"resignFirstResponder", "viewDidHide"}));
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), window);
}

TEST_F(ViewTest, HidingAndWindowsReachAllThatIsInside) {
    Object* const outer = AddProbe(content, Rect(0, 0, 50, 50));
    Object* const inner = AddProbe(outer, Rect(0, 0, 20, 20));
    Send(inner, "setHidden:"_sel, true);
    EXPECT_EQ(TakeLog(inner), Log{"viewDidHide"});
    Send(outer, "setHidden:"_sel, true);
    EXPECT_EQ(TakeLog(outer), Log{"viewDidHide"});
    EXPECT_EQ(TakeLog(inner), Log{}) << "it was hidden before";
    Send(inner, "setHidden:"_sel, false);
    EXPECT_EQ(TakeLog(inner), Log{});
    EXPECT_TRUE(Send<bool>(inner, "isHiddenOrHasHiddenAncestor"_sel));
    Send(outer, "setHidden:"_sel, false);
    EXPECT_EQ(TakeLog(inner), Log{"viewDidUnhide"});

    const Ref<> keep(outer);
    Send(outer, "removeFromSuperview"_sel);
    EXPECT_EQ(TakeLog(inner), Log{"viewDidMoveToWindow"});
    EXPECT_EQ(Send<Object*>(inner, "window"_sel), nullptr);
    Send(window.Get(), "setContentView:"_sel, outer);
    EXPECT_EQ(TakeLog(inner), Log{"viewDidMoveToWindow"});
    EXPECT_EQ(Send<Rect>(outer, "frame"_sel), Rect(0, 0, 200, 100));
    EXPECT_EQ(Send<Object*>(content.Get(), "window"_sel), nullptr);
    Send(window.Get(), "setContentView:"_sel, content);
}

TEST_F(ViewTest, FrameChangesArePostedOnceAndOnlyWhenReal) {
    Object* const view = AddProbe(content, Rect(0, 0, 50, 50));
    AddObserver(view, "onFrame:"_sel, kViewFrameDidChange, view);
    Send(view, "setFrameSize:"_sel, Size{60, 50});
    EXPECT_EQ(TakeLog(view), Log{});
    Send(view, "setPostsFrameChangedNotifications:"_sel, true);
    Send(view, "setFrameSize:"_sel, Size{60, 50});
    EXPECT_EQ(TakeLog(view), Log{});
    Send(view, "setFrame:"_sel, Rect(1, 1, 70, 70));
    EXPECT_EQ(TakeLog(view), Log{"frame"});
    RemoveObserver(view);
}

/// As a plug-in takes over a view that its host has made.
TEST_F(ViewTest, LivingViewIsReclassedAndGivenBack) {
    Class* const made = Class::Allocate("ReclassedView", Class::Find("NSView"));
    static int drawn;
    drawn = 0;
    made->AddMethod(
        "drawRect:"_sel, +[](Object* self, Selector selector, Rect rect) {
            ++drawn;
            SendFrom(Class::Find("NSView"), self, selector, rect);
        });
    made->Register();
    Object* const child = AddProbe(content, Rect(0, 0, 10, 10), {1, 0, 0, 1});
    EXPECT_TRUE(SetClass(content, made));
    Send(content.Get(), "setNeedsDisplay:"_sel, true);
    EXPECT_EQ(driver.GetPixel(child, 0, 0), kRed);
    EXPECT_EQ(drawn, 1);
    EXPECT_TRUE(SetClass(content, Class::Find("NSView")));
    Send(content.Get(), "setNeedsDisplay:"_sel, true);
    driver.RunUntilIdle();
    EXPECT_EQ(drawn, 1);
    EXPECT_TRUE(Class::Dispose(made));
}

TEST_F(ViewTest, ToolTipShowsWhereThePointerRests) {
    static const char* answer;
    Class* const made = Class::Allocate("TipOwner", nullptr);
    made->AddMethod(
        "view:stringForToolTip:point:userData:"_sel, +[](Object*, Selector, Object*, int, Point, void* data) -> Object* {
            return data == &answer && answer ? MakeString(answer) : nullptr;
        });
    made->Register();
    const Ref<> owner = Ref<>::Adopt(Create("TipOwner"));
    Object* const view = AddProbe(content, Rect(0, 0, 50, 50));
    const int tag = Send<int>(view, "addToolTipRect:owner:userData:"_sel, Rect(0, 0, 20, 20), owner, static_cast<void*>(&answer));
    answer = "Threshold";
    driver.MoveTo(view, 5, 5);
    driver.Wait(2);
    EXPECT_EQ(Application::Get().GetToolTipText(), "") << "above the rectangle";
    driver.MoveTo(view, 5, 45);
    EXPECT_EQ(Application::Get().GetToolTipText(), "");
    driver.Wait(2);
    EXPECT_EQ(Application::Get().GetToolTipText(), "Threshold");
    driver.MoveTo(view, 6, 45);
    EXPECT_EQ(Application::Get().GetToolTipText(), "");
    answer = nullptr;
    driver.Wait(2);
    EXPECT_EQ(Application::Get().GetToolTipText(), "");
    Send(view, "removeToolTip:"_sel, tag);
}
