#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "platform/appkit/Menu.h"
#include "platform/appkit/Pasteboard.h"
#include "platform/foundation/AutoreleasePool.h"
#include "platform/foundation/Values.h"
#include "tests/platform/appkit/Windows.h"

using namespace AppKit;
using Testing::AddView;
using Testing::OpenWindow;

namespace {

using Log = std::vector<std::string>;
Log notes;

Class* GetTargetClass() {
    if (Class* const found = Class::Find("ControlTarget"))
        return found;
    Class* const made = Class::Allocate("ControlTarget", nullptr);
    made->AddMethod(
        "onAction:"_sel, +[](Object*, Selector, Object* sender) { notes.push_back(GetText(Send<Object*>(sender, "title"_sel))); });
    made->AddMethod(
        "tabView:didSelectTabViewItem:"_sel, +[](Object*, Selector, Object* tabs, Object* item) {
            notes.push_back("tab " + std::to_string(Send<int>(tabs, "indexOfTabViewItem:"_sel, item)));
        });
    made->Register();
    return made;
}

/// A text field that writes down its own reports, the way that others derive from it.
Class* GetFieldClass() {
    if (Class* const found = Class::Find("NotingField"))
        return found;
    Class* const made = Class::Allocate("NotingField", Class::Find("NSTextField"));
    for (const char* report : {"textDidBeginEditing:", "textDidChange:", "textDidEndEditing:"})
        made->AddMethod(
            Selector(report), +[](Object* self, Selector selector, Object* notification) {
                notes.push_back(std::string(selector.GetText() + 7) + GetText(Send<Object*>(self, "stringValue"_sel)));
                SendFrom(Class::Find("NSTextField"), self, selector, notification);
            });
    made->Register();
    return made;
}

struct ControlTest : testing::Test {
    Driver driver{800, 600};
    AutoreleasePool pool;
    Ref<> window = OpenWindow(Rect(100, 50, 300, 200));
    Object* content = Send<Object*>(window.Get(), "contentView"_sel);
    Ref<> target = Ref<>::Adopt(GetTargetClass()->CreateInstance());

    ControlTest() {
        GetFieldClass();
        notes.clear();
    }

    Object* AddControl(const char* className, Rect frame, const char* title = nullptr) {
        Object* const control = AddView(className, content, frame);
        if (title) {
            Send(control, "setTitle:"_sel, MakeString(title));
            Send(control, "setTarget:"_sel, target);
            Send(control, "setAction:"_sel, "onAction:"_sel);
        }
        return control;
    }
    Log TakeNotes() { return std::exchange(notes, {}); }
    std::string GetString(Object* field) { return GetText(Send<Object*>(field, "stringValue"_sel)); }
};

}

TEST_F(ControlTest, ButtonActsWhenLetGoInside) {
    Object* const button = AddControl("NSButton", Rect(10, 10, 80, 25), "Go");
    driver.Click(button);
    EXPECT_EQ(TakeNotes(), Log{"Go"});
    driver.Drag(button, 5, 5, 5, 60);
    EXPECT_EQ(TakeNotes(), Log{});
    Send(button, "setEnabled:"_sel, false);
    driver.Click(button);
    Send(button, "performClick:"_sel, nullptr);
    EXPECT_EQ(TakeNotes(), Log{});

    Object* const box = AddControl("NSButton", Rect(10, 50, 80, 25), "Box");
    Send(box, "setButtonType:"_sel, kSwitchButton);
    driver.Click(box);
    EXPECT_EQ(Send<int>(box, "state"_sel), 1);
    EXPECT_EQ(TakeNotes(), Log{"Box"});
    Send(box, "setState:"_sel, 0);
    EXPECT_EQ(TakeNotes(), Log{});
}

TEST_F(ControlTest, TabReachesButtonsAndSpacePressesThem) {
    Object* const field = AddControl("NotingField", Rect(10, 50, 80, 23));
    Object* const button = AddControl("NSButton", Rect(10, 10, 80, 25), "Go");
    Send(window.Get(), "orderOut:"_sel, nullptr);
    Send(window.Get(), "setAutorecalculatesKeyViewLoop:"_sel, true);
    Send(window.Get(), "makeKeyAndOrderFront:"_sel, nullptr);
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), field);
    driver.Type("1");
    driver.Click(button);
    EXPECT_EQ(TakeNotes(), (Log{"BeginEditing:", "Change:1", "EndEditing:1", "Go"})) << "the button sees what was typed";
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), field);
    driver.Type(kTab);
    driver.Type(' ');
    EXPECT_EQ(TakeNotes(), Log{"Go"});
}

TEST_F(ControlTest, ReturnPressesTheDefaultButtonAfterWhatWasTypedCounts) {
    Object* const button = AddControl("NSButton", Rect(10, 10, 80, 25), "OK");
    Object* const field = AddControl("NotingField", Rect(10, 50, 80, 23));
    driver.Click(field);
    driver.Type("1");
    TakeNotes();
    Send(window.Get(), "setDefaultButtonCell:"_sel, Send<Object*>(button, "cell"_sel));
    driver.Type(kReturn);
    EXPECT_EQ(TakeNotes(), (Log{"EndEditing:1", "OK"}));
    Send(window.Get(), "setDefaultButtonCell:"_sel, nullptr);
    driver.Type(kReturn);
    EXPECT_EQ(TakeNotes(), Log{});
}

TEST_F(ControlTest, TextFieldReportsWhatIsTypedAndNothingElse) {
    Object* const field = AddControl("NotingField", Rect(10, 50, 120, 23));
    Object* const next = AddControl("NSTextField", Rect(10, 10, 120, 23));
    Send(field, "setStringValue:"_sel, MakeString("old"));
    driver.Click(field, 115, 10);
    EXPECT_EQ(TakeNotes(), Log{});
    driver.Type("er");
    EXPECT_EQ(TakeNotes(), (Log{"BeginEditing:old", "Change:olde", "Change:older"}));
    driver.Type(kReturn);
    EXPECT_EQ(TakeNotes(), Log{"EndEditing:older"});
    driver.Type("\xc3\xa9"); // replaces all, since Return has selected it
    driver.Type(kBackspace);
    driver.Type("x");
    EXPECT_EQ(TakeNotes(), (Log{"BeginEditing:older", "Change:\xc3\xa9", "Change:", "Change:x"}));
    driver.Type(kTab);
    EXPECT_EQ(TakeNotes(), Log{"EndEditing:x"});
    EXPECT_EQ(Send<Object*>(window.Get(), "firstResponder"_sel), next);
    driver.Click(field);
    driver.Type("y");
    TakeNotes();
    Send(field, "removeFromSuperview"_sel);
    EXPECT_EQ(TakeNotes().size(), 1u) << "the edit ends with the field";
}

TEST_F(ControlTest, TextFieldEditsWithKeysAndClipboard) {
    Object* const field = AddControl("NSTextField", Rect(10, 50, 120, 23));
    driver.Click(field);
    driver.Type("hello");
    for (const char32_t key : {kHome, kRightArrow, kDeleteForward})
        driver.Type(key);
    EXPECT_EQ(GetString(field), "hllo");
    driver.Hold(kShiftKey);
    driver.Type(kEnd);
    driver.Hold(kControlKey);
    driver.Type('x');
    EXPECT_EQ(GetString(field), "h");
    driver.Type('v');
    driver.Hold(0);
    EXPECT_TRUE(Send<bool>(&Application::Get(), "sendAction:to:from:"_sel, "paste:"_sel, nullptr, nullptr));
    EXPECT_EQ(GetString(field), "hllollo");
    EXPECT_TRUE(Send<bool>(&Application::Get(), "sendAction:to:from:"_sel, "selectAll:"_sel, nullptr, nullptr));
    Pasteboard::GetGeneral().SetPlainText("a\nb\xff");
    Send<bool>(&Application::Get(), "sendAction:to:from:"_sel, "paste:"_sel, nullptr, nullptr);
    EXPECT_EQ(GetString(field), "a b\xef\xbf\xbd");
    EXPECT_FALSE(Send<bool>(&Application::Get(), "sendAction:to:from:"_sel, "explode:"_sel, nullptr, nullptr));
}

TEST_F(ControlTest, MenuSendsTheActionOfTheChosenItem) {
    const Ref<> menu = Ref<>::Adopt(Create("NSMenu"));
    const Ref<> submenu = Ref<>::Adopt(Create("NSMenu"));
    const auto add = [&](Object* to, const char* title) {
        Object* const item = Send<Object*>(to, "addItemWithTitle:action:keyEquivalent:"_sel, MakeString(title), "onAction:"_sel,
                                           MakeString(""));
        Send(item, "setTarget:"_sel, target);
        return item;
    };
    add(menu, "Load");
    Send(menu.Get(), "addItem:"_sel, Send<Object*>(Class::Find("NSMenuItem"), "separatorItem"_sel));
    Object* const off = add(menu, "Off");
    Send(off, "setEnabled:"_sel, false);
    Object* const more = add(menu, "More");
    Send(menu.Get(), "setSubmenu:forItem:"_sel, submenu, more);
    add(submenu, "Deep");
    EXPECT_EQ(Send<int>(menu.Get(), "indexOfItem:"_sel, more), 3);
    EXPECT_EQ(Send<int>(submenu.Get(), "indexOfItem:"_sel, more), -1);
    EXPECT_EQ(Send<Object*>(menu.Get(), "itemAtIndex:"_sel, 4), nullptr);

    const auto open = [&] {
        const Ref<> cell = Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSPopUpButtonCell"), "alloc"_sel),
                                                      "initTextCell:pullsDown:"_sel, MakeString(""), false));
        Send(cell.Get(), "setMenu:"_sel, menu);
        Send(cell.Get(), "selectItemAtIndex:"_sel, 0);
        Send(cell.Get(), "performClickWithFrame:inView:"_sel, Rect(20, 100, 10, 10), content);
        return TakeNotes();
    };
    driver.ChooseFromMenu("Load");
    EXPECT_EQ(open(), Log{"Load"});
    EXPECT_EQ(driver.GetShown(), Log{"Load|-|Off|More"});
    driver.ChooseFromMenu("More/Deep");
    EXPECT_EQ(open(), Log{"Deep"});
    driver.ChooseFromMenu("");
    EXPECT_EQ(open(), Log{});
    driver.Then([&] { driver.Click(nullptr, 790, 10); });
    EXPECT_EQ(open(), Log{}) << "a press elsewhere closes it";
    driver.Then([&] {
        for (const char32_t key : {kUpArrow, kRightArrow, kReturn})
            driver.Type(key);
    });
    EXPECT_EQ(open(), Log{"Deep"}) << "by the keyboard, over what can't be chosen";
}

/// As the list of all MIDI controllers is.
TEST_F(ControlTest, MenuLongerThanTheScreenScrolls) {
    Object* const button = AddControl("NSPopUpButton", Rect(10, 100, 120, 25));
    for (int i = 0; i < 128; ++i)
        Send<Object*>(Send<Object*>(button, "menu"_sel), "addItemWithTitle:action:keyEquivalent:"_sel,
                      MakeString("CC " + std::to_string(i)), Selector(), MakeString(""));
    const auto choose = [&](int selected, const std::function<void(Window*)>& person) {
        Send(button, "selectItemAtIndex:"_sel, selected);
        driver.Then([&] {
            Window* const menu = Application::Get().GetOrder().front();
            EXPECT_EQ(Intersect(menu->GetFrame(), Rect(0, 0, 800, 600)), menu->GetFrame());
            person(menu);
        });
        driver.Click(button);
        return Send<int>(button, "indexOfSelectedItem"_sel);
    };
    const auto clickAtBottom = [&](Window* menu) { driver.Click(menu, 30, menu->GetScreenFrame().height - 10); };

    EXPECT_EQ(choose(64,
                     [&](Window* menu) {
                         driver.Capture(menu, testing::TempDir() + "LongMenu.png");
                         driver.Click(button, 30, 30);
                     }),
              65)
        << "the selected item lies over the button";
    EXPECT_EQ(choose(0,
                     [&](Window* menu) {
                         driver.Wheel(-200);
                         clickAtBottom(menu);
                     }),
              127);
    EXPECT_EQ(choose(0,
                     [&](Window* menu) {
                         driver.MoveTo(menu, 30, menu->GetScreenFrame().height - 10);
                         driver.Wait(10);
                         clickAtBottom(menu);
                     }),
              127)
        << "it runs while the pointer rests at its end";
    EXPECT_EQ(choose(0,
                     [&](Window* menu) {
                         driver.Type(kUpArrow);
                         clickAtBottom(menu);
                     }),
              127)
        << "it follows the keys";

    driver.ChooseFromMenu("CC 3");
    driver.Click(button);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 3);
}

TEST_F(ControlTest, SubmenuOpensToTheLeftAtTheEdgeOfTheScreen) {
    const Ref<Menu> menu = Make<Menu>(), submenu = Make<Menu>();
    menu->SetSubmenu(submenu, menu->AddNewItem(MakeString("Presets"), {}, nullptr));
    submenu->AddNewItem(MakeString("A name that is longer than that"), {}, nullptr);
    driver.Then([&] {
        driver.MoveTo(Application::Get().GetOrder().front(), 30, 10);
        const std::vector<Window*>& order = Application::Get().GetOrder();
        EXPECT_LT(Intersect(order[0]->GetFrame(), order[1]->GetFrame()).size.width, 5);
        driver.Type(kEscape);
    });
    RunMenu(*menu, {790, 300});
}

TEST_F(ControlTest, TextFieldTakesWhatAnInputMethodPutsTogether) {
    Object* const field = AddControl("NSTextField", Rect(10, 10, 100, 23));
    driver.Click(field);
    driver.Type("\U0001F3B8");
    RawInput word;
    word.type = EInput::KeyPressed;
    word.characters = word.charactersIgnoringModifiers = "\u97F3\u697D";
    driver.GetBackend().Post(word);
    driver.RunUntilIdle();
    EXPECT_EQ(GetString(field), "\U0001F3B8\u97F3\u697D");
}

TEST_F(ControlTest, PopUpButtonKeepsOneItemSelected) {
    Object* const button = AddControl("NSPopUpButton", Rect(10, 10, 120, 25));
    Object* const menu = Send<Object*>(button, "menu"_sel);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), -1);
    for (const char* title : {"Peak", "RMS", "Opto"})
        Send(Send<Object*>(menu, "addItemWithTitle:action:keyEquivalent:"_sel, MakeString(title), "onAction:"_sel, MakeString("")),
             "setTarget:"_sel, target);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 0);
    Send(button, "selectItemAtIndex:"_sel, 2);
    EXPECT_EQ(TakeNotes(), Log{});
    driver.ChooseFromMenu("RMS");
    driver.Click(button);
    EXPECT_EQ(TakeNotes(), Log{"RMS"});
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 1);
    Send(button, "setObjectValue:"_sel, Number::Create(2));
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 2);
    Send(button, "removeItemAtIndex:"_sel, 2);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 0);
    Send(button, "selectItemAtIndex:"_sel, 7);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), 0);
    Send(button, "removeAllItems"_sel);
    EXPECT_EQ(Send<int>(button, "indexOfSelectedItem"_sel), -1);
}

TEST_F(ControlTest, TabViewHasOnlyTheSelectedPageInTheTree) {
    Object* const tabs = AddControl("NSTabView", Rect(0, 0, 200, 150));
    std::vector<Ref<>> pages;
    Send(tabs, "setDelegate:"_sel, target);
    for (const char* label : {"MIDI", "Automation"}) {
        const Ref<> item =
            Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSTabViewItem"), "alloc"_sel), "initWithIdentifier:"_sel, nullptr));
        Send(item.Get(), "setLabel:"_sel, MakeString(label));
        pages.push_back(Ref<>::Adopt(Create("NSView")));
        Send(item.Get(), "setView:"_sel, pages.back());
        Send(tabs, "addTabViewItem:"_sel, item);
    }
    EXPECT_EQ(TakeNotes(), Log{"tab 0"});
    EXPECT_EQ(Send<Object*>(pages[0].Get(), "superview"_sel), tabs);
    EXPECT_EQ(Send<Object*>(pages[1].Get(), "superview"_sel), nullptr);
    EXPECT_EQ(Send<Rect>(pages[0].Get(), "frame"_sel).size.width, 198);
    driver.Click(tabs, 90, 10);
    EXPECT_EQ(TakeNotes(), Log{"tab 1"});
    EXPECT_EQ(Send<Object*>(pages[0].Get(), "superview"_sel), nullptr);
    EXPECT_EQ(Send<Object*>(pages[1].Get(), "superview"_sel), tabs);
    Send(tabs, "setDelegate:"_sel, nullptr);
    while (Object* const item = Send<Object*>(tabs, "tabViewItemAtIndex:"_sel, 0))
        Send(tabs, "removeTabViewItem:"_sel, item);
    EXPECT_EQ(Send<Object*>(tabs, "selectedTabViewItem"_sel), nullptr);
    EXPECT_EQ(pages[1]->GetReferenceCount(), 1);
    EXPECT_EQ(TakeNotes(), Log{});
}

TEST_F(ControlTest, ScrollViewShowsTheTopAndFollowsTheWheel) {
    Object* const scroll = AddControl("NSScrollView", Rect(0, 0, 100, 100));
    Class* const flippedClass = Class::Allocate("FlippedClip", Class::Find("NSClipView"));
    if (flippedClass) {
        flippedClass->AddMethod(
            "isFlipped"_sel, +[](Object*, Selector) { return true; });
        flippedClass->Register();
    }
    const Ref<> document =
        Ref<>::Adopt(Send<Object*>(Send<Object*>(Class::Find("NSView"), "alloc"_sel), "initWithFrame:"_sel, Rect(0, 0, 80, 300)));
    Object* const top = AddView("NSView", document, Rect(0, 290, 10, 10));
    const Ref<> clip = Ref<>::Adopt(
        Send<Object*>(Send<Object*>(Class::Find("FlippedClip"), "alloc"_sel), "initWithFrame:"_sel, Rect(0, 0, 100, 100)));

    Send(scroll, "setHasVerticalScroller:"_sel, true);
    Send(scroll, "setAutohidesScrollers:"_sel, true);
    for (const bool flipped : {false, true}) {
        if (flipped)
            Send(scroll, "setContentView:"_sel, clip);
        Send(scroll, "setDocumentView:"_sel, document);
        EXPECT_EQ(Send<Object*>(scroll, "documentView"_sel), document);
        const auto getTop = [&] { return Send<Point>(top, "convertPoint:toView:"_sel, Point{0, 10}, nullptr).y; };
        EXPECT_EQ(getTop(), 100);
        driver.MoveTo(scroll, 20, 20);
        driver.Wheel(-1);
        EXPECT_EQ(getTop(), 130);
        driver.Wheel(-100);
        EXPECT_EQ(getTop(), 300);
        driver.Drag(scroll, 93, 90, 93, -50);
        EXPECT_EQ(getTop(), 100) << "by the bar";
    }
}

TEST_F(ControlTest, PasteboardKeepsDeclaredTypesOnly) {
    Object* const board = Send<Object*>(Class::Find("NSPasteboard"), "generalPasteboard"_sel);
    const int before = Send<int>(board, "declareTypes:owner:"_sel, nullptr, nullptr);
    const Ref<Data> data = Data::Create("a\0b", 3);
    EXPECT_FALSE(Send<bool>(board, "setData:forType:"_sel, data, MakeString("preset")));
    Send<int>(board, "addTypes:owner:"_sel, Array::Create({String::Create("preset")}), nullptr);
    EXPECT_TRUE(Send<bool>(board, "setData:forType:"_sel, data, MakeString("preset")));
    EXPECT_EQ(Send<int>(Send<Object*>(board, "types"_sel), "indexOfObject:"_sel, MakeString("preset")), 0);
    Object* const read = Send<Object*>(board, "dataForType:"_sel, MakeString("preset"));
    ASSERT_EQ(Send<int>(read, "length"_sel), 3);
    EXPECT_EQ(std::string(static_cast<const char*>(Send<const void*>(read, "bytes"_sel)), 3), std::string("a\0b", 3));
    EXPECT_EQ(Send<Object*>(board, "dataForType:"_sel, MakeString("other")), nullptr);
    EXPECT_EQ(Send<int>(board, "changeCount"_sel), before);
    EXPECT_EQ(Send<int>(board, "declareTypes:owner:"_sel, nullptr, nullptr), before + 1);
    EXPECT_EQ(Send<int>(Send<Object*>(board, "types"_sel), "count"_sel), 0);
}

TEST_F(ControlTest, FilePanelsAnswerWithAPath) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("panel" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "sub");
    std::ofstream(folder / "a.preset") << "x";
    const auto run = [&](const char* className, const char* file) {
        const Ref<> panel = Ref<>::Adopt(Create(className));
        Send(panel.Get(), "setTitle:"_sel, MakeString("Choose"));
        const int answer = Send<int>(panel.Get(), "runModalForDirectory:file:"_sel, MakeString(folder.string()), MakeString(file));
        return std::to_string(answer) + GetText(Send<Object*>(panel.Get(), "filename"_sel));
    };
    driver.ChooseFile((folder / "new.preset").string());
    EXPECT_EQ(run("NSSavePanel", ""), "1" + (folder / "new.preset").string());
    driver.Then([&] { driver.Type(kReturn); });
    EXPECT_EQ(run("NSSavePanel", "proposed"), "1" + (folder / "proposed").string());
    driver.ChooseFile("");
    EXPECT_EQ(run("NSSavePanel", "proposed"), "0");

    driver.ChooseFile("a.preset");
    driver.AnswerAlert("Cancel");
    driver.ChooseFile("");
    EXPECT_EQ(run("NSSavePanel", ""), "0") << "an existing file isn't lost";
    driver.ChooseFile("a.preset");
    EXPECT_EQ(run("NSOpenPanel", ""), "1" + (folder / "a.preset").string());
    driver.ChooseFile("missing");
    driver.AnswerAlert("OK");
    driver.ChooseFile("");
    EXPECT_EQ(run("NSOpenPanel", ""), "0");

    // A folder's name leads into it, and a name with a dot still gets the type that makes it a preset.
    const Ref<> typed = Ref<>::Adopt(Create("NSSavePanel"));
    Send(typed.Get(), "setAllowedFileTypes:"_sel, Array::Create({String::Create("preset")}));
    for (const char* name : {"sub/", "..", "sub", "Vocals 1.5"})
        driver.ChooseFile(name);
    EXPECT_EQ(Send<int>(typed.Get(), "runModalForDirectory:file:"_sel, MakeString(folder.string()), nullptr), 1);
    EXPECT_EQ(GetText(Send<Object*>(typed.Get(), "filename"_sel)), (folder / "sub" / "Vocals 1.5.preset").string());

    const Ref<> chooser = Ref<>::Adopt(Create("NSOpenPanel"));
    Send(chooser.Get(), "setCanChooseDirectories:"_sel, true);
    Send(chooser.Get(), "setCanChooseFiles:"_sel, false);
    driver.Then([&] {
        driver.Capture(Application::Get().GetModalWindow(), testing::TempDir() + "FilePanel.png");
        driver.DoubleClick(Application::Get().GetModalWindow(), 40, 77);
    });
    driver.Then([&] { driver.Type(kReturn); });
    EXPECT_EQ(Send<int>(chooser.Get(), "runModalForDirectory:file:types:"_sel, MakeString(folder.string()), nullptr, nullptr), 1);
    EXPECT_EQ(GetText(Send<Object*>(chooser.Get(), "filename"_sel)), (folder / "sub").string());
    std::filesystem::remove_all(folder);
}

TEST(Alert, DoesNotWaitWhereNobodyCanSeeIt) {
    const AutoreleasePool pool;
    setenv("DISPLAY", "", 1);
    Application::Get().SetBackend(nullptr);
    const Ref<> alert = Ref<>::Adopt(Create("NSAlert"));
    Send(alert.Get(), "setMessageText:"_sel, String::Create("Skin Error"));
    Send(alert.Get(), "setInformativeText:"_sel, String::Create("line 3"));
    testing::internal::CaptureStderr();
    EXPECT_EQ(Send<int>(alert.Get(), "runModal"_sel), kModalAborted);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Skin Error: line 3\n");
}

TEST(Application, CancelsPanelsAndMenusWithoutADisplay) {
    const AutoreleasePool pool;
    setenv("DISPLAY", "", 1);
    Application::Get().SetBackend(nullptr);
    const Ref<> panel = Ref<>::Adopt(Create("NSOpenPanel"));
    EXPECT_EQ(Send<int>(panel.Get(), "runModalForDirectory:file:types:"_sel, nullptr, nullptr, nullptr), 0);
    const Ref<Menu> menu = Make<Menu>();
    menu->AddNewItem(MakeString("One"), {}, nullptr);
    EXPECT_FALSE(RunMenu(*menu, {}));
}
