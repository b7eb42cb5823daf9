#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "datamodel/Action.h"
#include "datamodel/CaptureText.h"
#include "gui/CustomWidget.h"
#include "gui/DropDownDialog.h"
#include "gui/OS.h"
#include "gui/osx/CheckBoxBase.h"
#include "gui/osx/Clipboard.h"
#include "gui/osx/FileDialog.h"
#include "gui/osx/Menu.h"
#include "gui/osx/ScrollablePane.h"
#include "gui/osx/ShowHideNotifier.h"
#include "gui/osx/TabWidget.h"
#include "gui/osx/TextEditBoxBase.h"
#include "gui/Tooltip.h"
#include "platform/appkit/Driver.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using Core::C2DPoint;
using Core::C2DSize;
using DataModel::Objects::CAction;
using Foundation::Send;
using Tests::CLambdaCommand;

class Controls : public testing::Test {
protected:
    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    IWidget& host = *GetOrCreateWidgetOfView(Send<NativeObject*>(window.Get(), "contentView"_sel));
};

TEST_F(Controls, ButtonCountsEveryClick) {
    Widgets::CButton button;
    CEventCounter clicks(button.GetClickEventProvider());
    button.Create(host);
    button.SetText("Press");
    EXPECT_STREQ(button.GetText(), "Press");
    driver.DoubleClick(button.GetNativeHandle(), 10, 10);
    EXPECT_EQ(clicks.Take(), 2);
    button.Click();
    EXPECT_EQ(clicks.Take(), 1);
    button.SetEnabled(false);
    driver.Click(button.GetNativeHandle());
    EXPECT_EQ(clicks.Take(), 0);
}

TEST_F(Controls, ReturnPressesTheDefaultButton) {
    Widgets::CButton first, second;
    second.SetPosition({100, 0});
    first.Create(host);
    second.Create(host);
    CEventCounter firstClicks(first.GetClickEventProvider()), secondClicks(second.GetClickEventProvider());
    CDefaultButtonManager manager;
    manager.AddButton(&first);
    manager.SetDefaultButton(&second);
    driver.Type(AppKit::kReturn);
    EXPECT_EQ(secondClicks.Take(), 1);
    first.SetFocus(true);
    EXPECT_EQ(manager.GetDefaultButton(), &first) << "it moves with the keyboard focus";
    second.SetDefault(false);
    driver.Type(AppKit::kReturn);
    EXPECT_EQ(firstClicks.Take(), 1);
    manager.RemoveButton(&first);
    EXPECT_EQ(manager.GetDefaultButton(), nullptr);
}

TEST_F(Controls, CheckBoxShowsItsNewStateToItsHandler) {
    struct CBox : Widgets::CCheckBoxBase, IButtonEventsHandler {
        IButtonEventsHandler& GetEventsHandler() override { return *this; }
        void OnClick() override { states += IsChecked() ? "1" : "0"; }
        std::string states;
    } box;
    box.Create(host);
    driver.Click(box.GetNativeHandle());
    driver.Click(box.GetNativeHandle());
    box.SetChecked(true);
    EXPECT_EQ(box.states, "10");
    box.SetPushButtonLook(true);
    box.Click();
    EXPECT_EQ(box.states, "100");
}

TEST_F(Controls, DropDownListTellsWhatTheUserChooses) {
    Widgets::CDropDownList list;
    EXPECT_EQ(list.AddItem("lost"), -1);
    list.Create(host);
    EXPECT_EQ(list.AddItem("one"), 0);
    EXPECT_EQ(list.AddItem("three"), 1);
    EXPECT_EQ(list.InsertItem(1, "two"), 1);
    EXPECT_EQ(list.GetSelectedItem(), 0);
    CEventCounter choices(list.GetSelectionEvent(), [&] { EXPECT_EQ(list.GetSelectedItem(), 2); });
    list.SelectItem(1);
    list.SelectItem(9);
    EXPECT_EQ(list.GetSelectedItem(), 1);
    EXPECT_EQ(choices.Take(), 0);
    driver.ChooseFromMenu("three");
    driver.Click(list.GetNativeHandle());
    EXPECT_EQ(choices.Take(), 1);
    list.RemoveAllItems();
    EXPECT_EQ(list.GetSelectedItem(), -1);
}

TEST_F(Controls, DropDownListMayGoWhileItsMenuIsOpen) {
    for (const bool viewFirst : {false, true}) {
        auto list = std::make_unique<Widgets::CDropDownList>();
        list->Create(host);
        list->AddItem("one");
        driver.Then([&] {
            if (viewFirst)
                list->DestroySystemObject();
            list.reset();
            driver.Type(AppKit::kDownArrow);
            driver.Type(AppKit::kReturn);
        });
        driver.Click(list->GetNativeHandle());
    }
}

TEST_F(Controls, ViewsThatOthersRetainForgetTheirControls) {
    for (const bool viewFirst : {false, true}) {
        auto button = std::make_unique<Widgets::CButton>();
        auto tabs = std::make_unique<Widgets::CTabWidget>();
        Widgets::CButton pages[2];
        button->Create(host);
        button->SetDefault(true);
        tabs->Create(host);
        for (Widgets::CButton& page : pages)
            tabs->AddTab(page, "Page");
        const Foundation::Ref<> buttonView(button->GetNativeHandle()), tabsView(tabs->GetNativeHandle());
        if (viewFirst) {
            button->DestroySystemObject();
            tabs->DestroySystemObject();
        }
        button.reset();
        tabs.reset();
        Send(buttonView.Get(), "performClick:"_sel, nullptr);
        Send(tabsView.Get(), "selectTabViewItemAtIndex:"_sel, 1);

        DataModel::CCaptureText value;
        Widgets::CTextEditBoxBase box(value);
        box.Create(host);
        box.SetFocus(true);
        driver.Type("a");
        driver.Type(AppKit::kReturn);
        EXPECT_FALSE(value.IsCaptured());
    }
}

TEST_F(Controls, MenuMayGoBetweenTheChoiceAndItsAction) {
    auto menu = std::make_unique<CPopupMenu>();
    menu->AddItem("one");
    driver.Then([&] {
        driver.Type(AppKit::kDownArrow);
        driver.Type(AppKit::kReturn);
        menu.reset();
    });
    EXPECT_EQ(menu->Show(host, {150, 150}), -1);
}

TEST_F(Controls, MenuRunsActionsAndFollowsThem) {
    std::string log;
    CAction action(new CLambdaCommand([&] { log += "run "; }), true);
    CLambdaCommand innerCommand([&] { log += "inner "; });
    CAction innerAction(&innerCommand);
    CMenu inner("More");
    innerAction.GetWritableInfo().SetName("Inner");
    action.GetWritableInfo().SetName("Action");
    action.SetEnabled(false);

    CPopupMenu menu;
    EXPECT_STREQ(menu.GetTitle(), "");
    EXPECT_EQ(menu.AddItem("Text"), 0);
    EXPECT_EQ(menu.AddSeparator(), 1);
    EXPECT_EQ(menu.AddItem(&action, false), 2);
    EXPECT_EQ(menu.AddSubMenu(&inner, false), 3);
    inner.AddItem(&innerAction, false);
    CEventCounter chosen(menu.GetSelectEventProvider(), [&] { log += "selected "; });
    const auto show = [&](const char* item) {
        driver.ChooseFromMenu(item);
        const int index = menu.Show(host, {150, 550});
        log += std::to_string(index) + " ";
        return std::exchange(log, "");
    };
    EXPECT_EQ(show("Text"), "selected 0 ");
    EXPECT_EQ(show(""), "-1 ");
    action.SetEnabled(true);
    EXPECT_EQ(show("Action"), "run selected 2 ");
    EXPECT_EQ(show("More/Inner"), "inner selected -1 ");
    menu.Clear(false);
    EXPECT_EQ(Send<int>(menu.GetNativeMenu(), "numberOfItems"_sel), 0);
    EXPECT_EQ(Send<int>(inner.GetNativeMenu(), "numberOfItems"_sel), 1);
}

TEST_F(Controls, MenuMayBeDeletedByItsAction) {
    auto* menu = new CPopupMenu;
    CLambdaCommand destroy([&] { delete menu; });
    CAction action(&destroy);
    action.GetWritableInfo().SetName("Delete");
    menu->AddItem(&action, false);
    driver.ChooseFromMenu("Delete");
    EXPECT_EQ(menu->Show(host, {150, 550}), 0);
}

TEST_F(Controls, TextBoxWritesWhatIsTyped) {
    DataModel::CCaptureText value("old");
    std::string log;
    CEventCounter begin(value.GetBeginCaptureEvent(), [&] { log += "("; }), end(value.GetEndCaptureEvent(), [&] { log += ")"; }),
        changed(value.GetValueChangedEvent(), [&] { log += value.GetValue(); });
    auto box = std::make_unique<Widgets::CTextEditBoxBase>(value);
    auto returned = std::make_unique<CEventCounter>(box->GetReturnEventProvider());
    box->Create(host);
    EXPECT_STREQ(box->GetText(), "old");
    const auto type = [&](const char* text) {
        box->SetFocus(true);
        box->SelectText();
        driver.Type(text);
        driver.Type(AppKit::kReturn);
        return std::exchange(log, "");
    };
    EXPECT_EQ(type("ab"), "(aabab)");
    EXPECT_EQ(returned->Take(), 1);
    box->SetChangeOnType(false);
    EXPECT_EQ(type("cd"), "(cd)");

    value.SetValue("new");
    EXPECT_STREQ(box->GetText(), "new");
    box->SetText("shown");
    EXPECT_STREQ(value.GetValue(), "new");
    box->Invalidate();
    EXPECT_STREQ(box->GetText(), "new");

    // Command and a letter, while it has the keyboard.
    log = "";
    box->SetFocus(true);
    driver.Hold(AppKit::kCommandKey);
    driver.Type("ac");
    driver.Hold(0);
    driver.Type("x");
    driver.Hold(AppKit::kCommandKey);
    driver.Type("v");
    driver.Hold(0);
    EXPECT_STREQ(box->GetText(), "xnew");
    returned.reset();
    box.reset();
    EXPECT_EQ(log, "(xnew)") << "the gesture ends with the box";
    EXPECT_FALSE(value.IsCaptured());
}

TEST_F(Controls, WindowThatClosesEndsTheEditInIt) {
    for (const bool byUser : {true, false}) {
        DataModel::CCaptureText value("old");
        CFrameWindow dialog;
        dialog.SetSize({200, 100});
        dialog.CreateIn(window);
        dialog.BringToFront();
        Widgets::CTextEditBoxBase box(value);
        box.SetChangeOnType(false);
        box.Create(*dialog.GetContentWidget());
        box.SetFocus(true);
        driver.Type("new");
        std::string atTheEnd;
        CEventCounter destroyed(dialog.GetDestroyEventProvider(), [&] { atTheEnd = value.GetValue(); });
        byUser ? Send(dialog.GetNativeHandle(), "performClose:"_sel, nullptr) : dialog.DestroySystemObject();
        EXPECT_EQ(atTheEnd, "new") << "dialogs let go of their values when they hear of their end";
        EXPECT_FALSE(value.IsCaptured());
    }
}

TEST_F(Controls, TextBoxMayBeDeletedByWhatItWrites) {
    DataModel::CCaptureText value;
    auto box = std::make_unique<Widgets::CTextEditBoxBase>(value);
    box->SetChangeOnType(false);
    box->Create(host);
    box->SetFocus(true);
    CEventCounter changed(value.GetValueChangedEvent(), [&] { box.reset(); }), ended(value.GetEndCaptureEvent());
    driver.Type("a");
    driver.Type(AppKit::kReturn);
    EXPECT_EQ(ended.Take(), 1);
}

TEST_F(Controls, TabsShowOneWidgetAtATime) {
    Widgets::CTabWidget tabs;
    CIsolationWidget first, second;
    tabs.SelectTab(5);
    tabs.Create(host);
    tabs.AddTab(first, "First");
    tabs.AddTab(second, "Second");
    EXPECT_EQ(tabs.GetSelectedTab(), 0);
    const Core::C2DRectangle page(first.GetPosition(), first.GetSize());
    EXPECT_GT(page.position.y, 20) << "below the labels";
    tabs.SetSize({250, 150});
    EXPECT_EQ(first.GetPosition(), page.position);
    EXPECT_EQ(first.GetSize(), C2DSize(page.size.width + 50, page.size.height - 50));
    tabs.SelectTab(1);
    EXPECT_EQ(first.GetOwningWindow(), nullptr);
    EXPECT_EQ(second.GetOwningWindow(), window.Get());
    tabs.RemoveAllTabs();
    EXPECT_EQ(tabs.GetSelectedTab(), 1);
}

TEST_F(Controls, PaneShowsItsContentFromTheTop) {
    Widgets::CScrollablePane pane;
    SInputLog log;
    CPad root(log, "root", {0, 0, 100, 300}, {255, 0, 0});
    CPad top(log, "top", {0, 0, 100, 20}, {0, 0, 255});
    root.AddChild(&top, false);
    CLightWidgetAdapter content(&root, false);
    pane.SetSize({120, 100});
    pane.Create(host);
    pane.SetHasVerticalScroller(true);
    content.Create(pane);
    pane.SetContent(&content, false);
    driver.RunUntilIdle();
    EXPECT_EQ(driver.GetPixel(pane.GetNativeHandle(), 5, 5), 0xff0000ffu);
    driver.MoveTo(pane.GetNativeHandle(), 5, 15);
    EXPECT_EQ(log.Take().substr(0, 16), "top.Enter(5,15) ");
    root.SetSize({100, 50});
    driver.RunUntilIdle();
    EXPECT_EQ(driver.GetPixel(pane.GetNativeHandle(), 5, 5), 0xff0000ffu) << "also when it is smaller than the pane";
    const int before = content.GetPosition().y;
    content.Move({0, 5});
    EXPECT_EQ(content.GetPosition().y, before + 5);
}

TEST_F(Controls, TooltipAppearsOverItsWidget) {
    SInputLog log;
    CPad root(log, "root", {0, 0, 200, 100}), pad(log, "pad", {50, 50, 20, 20});
    root.AddChild(&pad, false);
    CLightWidgetAdapter adapter(&root, false);
    Widgets::CTooltip tip(false);
    EXPECT_FALSE(tip.Create(static_cast<ILightWidget&>(pad)));
    adapter.Create(host);
    ASSERT_TRUE(tip.Create(static_cast<ILightWidget&>(pad)));
    tip.SetText("Tip");
    const auto getTipAt = [&](int x, int y) {
        driver.MoveTo(adapter.GetNativeHandle(), x, y);
        driver.Wait(2);
        return AppKit::Application::Get().GetToolTipText();
    };
    EXPECT_EQ(getTipAt(55, 55), "Tip");
    EXPECT_EQ(getTipAt(45, 55), "");
    pad.SetPosition({100, 50});
    EXPECT_EQ(getTipAt(56, 55), "");
    EXPECT_EQ(getTipAt(105, 55), "Tip");
    pad.Show(false);
    EXPECT_EQ(getTipAt(106, 55), "");
    tip.Create(static_cast<IWidget&>(adapter));
    EXPECT_EQ(getTipAt(10, 10), "Tip");
}

TEST_F(Controls, DropDownDialogAnswersTheChoice) {
    Dialogs::CDropDownDialog dialog;
    dialog.SetTitle("Choose");
    dialog.SetMessage("Please select what to insert:");
    for (const char* item : {"First", "Second", "A much longer text that would not fit in a narrow list"})
        dialog.AddItem(item);
    ASSERT_TRUE(dialog.CreateIn(window));
    driver.Then([&] { driver.Type(U' '); });
    driver.ChooseFromMenu("Second");
    driver.Then([&] { driver.Type(AppKit::kReturn); });
    int index = -1;
    EXPECT_TRUE(dialog.DoModal(index));
    EXPECT_EQ(index, 1);
    EXPECT_GT(dialog.GetSize().width, 300);

    ASSERT_TRUE(dialog.CreateIn(window)) << "again";
    driver.Then([&] { driver.Type(AppKit::kEscape); });
    EXPECT_FALSE(dialog.DoModal(index));
    EXPECT_EQ(index, -1);
}

TEST_F(Controls, MessageBoxAnswersTheButton) {
    OS::CMessageBoxInfo info;
    info.title = "Headline";
    info.text = "Text";
    for (const char* name : {"A", "B", "C", "D"})
        info.buttons[info.buttonCount++] = name;
    driver.AnswerAlert("C");
    EXPECT_EQ(OS::ShowMessageBox(info), 2);
    info.timeout = 1;
    driver.Then([&] { driver.Wait(1.5); });
    EXPECT_EQ(OS::ShowMessageBox(info), -1);
}

struct SFileCase {
    const char* patterns;
    const char* extension;
    const char* chosen;
    const char* expected;
};

TEST_F(Controls, FileDialogsAnswerPaths) {
    const std::string folder = testing::TempDir();
    for (const SFileCase& test : {SFileCase{"*.preset", "preset", "name", "name.preset"},
                                  {"*", "preset", "name.txt", "name.txt"},
                                  {"*.a;*.b", "", "x.b", "x.b"}}) {
        Dialogs::CFileSaveDialog dialog;
        dialog.SetFilter("Files", test.patterns);
        dialog.SetDefaultExtension(test.extension);
        dialog.SetInitialFolder(folder.c_str());
        driver.ChooseFile(folder + test.chosen);
        char* path = nullptr;
        EXPECT_TRUE(dialog.Show(nullptr, path));
        EXPECT_EQ(path ? path : "", folder + test.expected);
        delete[] path;
        driver.ChooseFile("");
        EXPECT_FALSE(dialog.Show(nullptr, path));
        EXPECT_EQ(path, nullptr);
    }
    Dialogs::CFolderSelectDialog dialog;
    driver.ChooseFile("/");
    char* path = nullptr;
    EXPECT_TRUE(dialog.Show(nullptr, path));
    EXPECT_STREQ(path, "/");
    delete[] path;
}

TEST_F(Controls, SaveDialogAsksAboutTheFileThatItsExtensionLeadsTo) {
    const std::string name = testing::TempDir() + "kept" + std::to_string(getpid());
    std::ofstream(name + ".take") << "precious";
    Dialogs::CFileSaveDialog dialog;
    dialog.SetDefaultExtension("take");
    for (const bool replace : {false, true}) {
        driver.ChooseFile(name);
        driver.AnswerAlert(replace ? "Replace" : "Cancel");
        char* path = nullptr;
        EXPECT_EQ(dialog.Show(nullptr, path), replace);
        EXPECT_EQ(path ? path : "", replace ? name + ".take" : "");
        delete[] path;
    }
    std::remove((name + ".take").c_str());
}

TEST_F(Controls, ClipboardKeepsSeveralFormats) {
    System::IClipboard& clipboard = System::GetClipboard();
    clipboard.Clear();
    const int count = clipboard.GetChangeCount();
    EXPECT_TRUE(clipboard.SetData("abc", 3, "first"));
    EXPECT_TRUE(clipboard.SetData("\0", 1, "second"));
    EXPECT_FALSE(clipboard.SetData("x", 1, nullptr));
    const std::unique_ptr<Core::IConstBuffer> data(clipboard.GetData("first"));
    ASSERT_TRUE(data);
    EXPECT_EQ(std::string(static_cast<const char*>(data->GetData()), data->GetSize()), "abc");
    EXPECT_EQ(clipboard.GetData("third"), nullptr);
    std::string formats;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> format(clipboard.GetFormats());
    for (format->First(); !format->IsEnd(); format->Next())
        formats += std::string(format->GetValue()) + " ";
    EXPECT_EQ(formats, "first second ");
    clipboard.Clear();
    EXPECT_FALSE(clipboard.HasFormat("first"));
    EXPECT_GT(clipboard.GetChangeCount(), count);
}

TEST_F(Controls, NotifierTellsWhenAWindowIsShown) {
    Send(window.Get(), "orderOut:"_sel, nullptr);
    CShowHideNotifier notifier;
    CEventCounter changes(notifier.GetEventProvider());
    notifier.SetWindow(window);
    for (const bool show : {true, false}) {
        OS::ShowWindow(window, show);
        driver.RunUntilIdle();
        EXPECT_EQ(changes.Take(), 1);
    }
    OS::ShowWindow(window, true);
    driver.RunUntilIdle();
    changes.Take();
    Send(window.Get(), "close"_sel);
    driver.RunUntilIdle();
    EXPECT_EQ(changes.Take(), 0);
}

}
}
