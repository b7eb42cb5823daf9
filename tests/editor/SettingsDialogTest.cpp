#include "editor/PluginSettingsDialog.h"

#include <filesystem>
#include <fstream>

#include "audio/MIDICCMessageTimerProxy.h"
#include "core/MemDataObject.h"
#include "core/Value.h"
#include "datamodel/CaptureText.h"
#include "gui/CustomWidget.h"
#include "platform/appkit/PopUpButton.h"
#include "tests/editor/DialogFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using AppKit::Button;
using AppKit::PopUpButton;
using AppKit::TextField;

class SettingsDialog : public DialogTest {
protected:
    void Open() {
        dialog = std::make_unique<CPluginSettingsDialog>(SPluginSettings{
            {skinFile, useGlobalSkin, refreshRate}, {params, settings, lastMessage, useDefaults}, {params, outputs, lastMessage}});
        ASSERT_TRUE(dialog->CreateIn(nullptr));
        driver.RunUntilIdle();
    }
    void ShowPage(int index) {
        Serialization::CMemDataObject record;
        record.WriteInt("v", 0);
        record.WriteInt("tab", index);
        dialog->DeSerialize(record);
        driver.RunUntilIdle();
    }
    int GetPage() {
        Serialization::CMemDataObject record;
        dialog->Serialize(record);
        std::int32_t page = -9;
        record.ReadInt("tab", page);
        return page;
    }
    template <class Control>
    std::vector<Control*> FindAll() {
        return Find<Control>(dialog->GetNativeHandle());
    }
    Button* GetButton(const char* title) { return FindButton(dialog->GetNativeHandle(), title); }

    DataModel::CCaptureText skinFile{"/skins/a.xml"};
    Core::TValue<bool> flag{false};
    Core::TValue<double> rate{50};
    CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> outputs{2};
    Core::TIValue<bool>* useGlobalSkin = nullptr;
    Core::TIValue<double>* refreshRate = nullptr;
    Core::TIValue<bool>* useDefaults = nullptr;
    std::unique_ptr<CPluginSettingsDialog> dialog;
};

TEST_F(SettingsDialog, OnlyOkAccepts) {
    Open();
    driver.Then([&] { driver.Click(GetButton("Cancel")); });
    EXPECT_FALSE(dialog->RunModal());

    // The same dialog again, with a text whose editing only the button ends.
    refreshRate = &rate;
    Open();
    driver.Then([&] {
        driver.DoubleClick(FindAll<TextField>()[1], 5, 5);
        driver.Type("30");
        driver.Click(GetButton("Ok"));
    });
    EXPECT_TRUE(dialog->RunModal());
    EXPECT_EQ(rate.GetValue(), 30);

    ASSERT_TRUE(dialog->CreateIn(nullptr));
    driver.Then([&] { driver.Type(AppKit::kEscape); });
    EXPECT_FALSE(dialog->RunModal());
}

TEST_F(SettingsDialog, RemembersItsPage) {
    Open();
    EXPECT_EQ(GetPage(), 0);
    ShowPage(2);
    dialog->DestroySystemObject();
    EXPECT_EQ(GetPage(), 2);

    outputs.SetSize(0);
    Open();
    ShowPage(2);
    EXPECT_EQ(GetPage(), 0) << "there is no such page now";
    Serialization::CMemDataObject empty;
    dialog->DeSerialize(empty);
    EXPECT_EQ(GetPage(), 0);
}

TEST_F(SettingsDialog, GlobalSkinLeavesNoChoice) {
    flag.SetValue(true);
    useGlobalSkin = &flag;
    Open();
    TextField& path = *FindAll<TextField>()[0];
    Button& browse = *GetButton("Browse...");
    EXPECT_FALSE(path.IsEnabled());
    EXPECT_FALSE(browse.IsEnabled());
    driver.Click(FindAll<Button>()[0]);
    EXPECT_FALSE(flag.GetValue());
    EXPECT_TRUE(path.IsEnabled());
    EXPECT_TRUE(browse.IsEnabled());

    TypeInto(&path, "/b.xml");
    EXPECT_STREQ(skinFile.GetValue(), "/b.xml");
    const std::string file = testing::TempDir() + "settings-dialog.xml";
    std::ofstream(file) << "<SKIN/>";
    driver.ChooseFile(file);
    driver.Click(&browse);
    EXPECT_EQ(skinFile.GetValue(), file);
    EXPECT_EQ(Foundation::GetText(path.GetString()), file);
    driver.ChooseFile("");
    driver.Click(&browse);
    EXPECT_EQ(skinFile.GetValue(), file);
    std::filesystem::remove(file);
}

TEST_F(SettingsDialog, RefreshRateKeepsItsRange) {
    refreshRate = &rate;
    Open();
    TextField* box = FindAll<TextField>()[1];
    EXPECT_EQ(Foundation::GetText(box->GetString()), "50");
    for (const auto& [typed, expected] : {std::pair("0", 1), {"1000", 500}, {"fast", 500}, {"33", 33}}) {
        TypeInto(box, typed);
        EXPECT_EQ(rate.GetValue(), expected) << typed;
        EXPECT_EQ(Foundation::GetText(box->GetString()), std::to_string(expected));
    }
}

TEST_F(SettingsDialog, EditsTheBindingsOfAllParameters) {
    Open();
    ShowPage(1);
    // The channel of all, then channel and controller of each.
    const auto boxes = FindAll<TextField>();
    ASSERT_EQ(boxes.size(), 7u);
    TypeInto(boxes[4], "99");
    EXPECT_EQ(settings.Get(1).GetNumber(), 99);
    TypeInto(boxes[4], "200");
    EXPECT_EQ(settings.Get(1).GetNumber(), 127);
    TypeInto(boxes[0], "7");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(settings.Get(i).GetChannel(), 7);
    TypeInto(boxes[5], "3");
    EXPECT_EQ(settings.Get(2).GetChannel(), 3);
    EXPECT_EQ(settings.Get(0).GetChannel(), 7);
    EXPECT_EQ(Foundation::GetText(boxes[0]->GetString()), "7");

    driver.Click(FindAll<Button>()[0]);
    EXPECT_TRUE(settings.Get(0).IsMIDIEnabled() && settings.Get(2).IsMIDIEnabled());

    // The ends of the range are dragged, over 100 pixels.
    const auto lists = FindAll<PopUpButton>();
    driver.Drag(lists[1], 110, 10, 110, -40);
    EXPECT_NEAR(settings.Get(0).GetMin(), -60 + 84 / 2, 2);
}

TEST_F(SettingsDialog, CurvesHaveTheirNamesFromTheOtherEndForOutputs) {
    Open();
    for (const bool output : {false, true}) {
        ShowPage(output ? 2 : 1);
        IMIDICCSetting& setting = output ? outputs.Get(0) : settings.Get(0);
        const auto lists = FindAll<PopUpButton>();
        ASSERT_EQ(lists.size(), output ? 3u : 4u) << "a row for each parameter that has a setting, and one for all";
        const char* const names[] = {"Fast 5", "Fast 4", "Fast 3", "Fast 2", "Fast 1", "Fast",  "Linear",
                                     "Slow",   "Slow 1", "Slow 2", "Slow 3", "Slow 4", "Slow 5"};
        for (int i = 12; i >= 0; --i) {
            driver.ChooseFromMenu(names[i]);
            driver.Click(lists[1]);
            EXPECT_EQ(setting.GetCurve(), output ? 12 - i : i);
        }
        driver.ChooseFromMenu("Slow 2");
        driver.Click(lists[0]);
        EXPECT_EQ(setting.GetCurve(), output ? 3 : 9);
    }
}

TEST_F(SettingsDialog, OneRowLearnsAtATime) {
    Open();
    ShowPage(1);
    Receive(2, 20);
    std::vector<Button*> learn;
    for (Button* button : FindAll<Button>())
        if (button->GetTitleText() == "Learn")
            learn.push_back(button);
    ASSERT_EQ(learn.size(), 3u);
    const auto getBinding = [&](int i) { return std::pair(settings.Get(i).GetChannel(), settings.Get(i).GetNumber()); };

    driver.Click(learn[0]);
    EXPECT_EQ(getBinding(0), std::pair(2, 20)) << "the controller was moved already";
    Receive(3, 21);
    EXPECT_EQ(getBinding(0), std::pair(3, 21));
    EXPECT_EQ(Foundation::GetText(FindAll<TextField>()[2]->GetString()), "21");
    driver.Click(learn[2]);
    EXPECT_EQ(learn[0]->GetState(), 0);
    EXPECT_EQ(learn[2]->GetState(), 1);
    Receive(4, 22);
    EXPECT_EQ(getBinding(0), std::pair(3, 21));
    EXPECT_EQ(getBinding(2), std::pair(4, 22));
    driver.Click(learn[2]);
    Receive(5, 23);
    EXPECT_EQ(getBinding(2), std::pair(4, 22));
}

TEST_F(SettingsDialog, LearnsFromTheAudioThreadWhileItIsModal) {
    const Foundation::Ref<> window = AppKit::Testing::OpenWindow({0, 0, 50, 50});
    GUI::CCustomWidget editor;
    editor.Create(*GUI::GetOrCreateWidgetOfView(Foundation::Cast<AppKit::Window>(window)->GetContentView()));
    const CConstMIDICCMessageTimerProxy proxy(lastMessage, *editor.GetTimerProvider());
    CPluginSettingsDialog modal({{skinFile}, {params, settings, proxy}, {params, outputs, proxy}});
    ASSERT_TRUE(modal.Create(static_cast<GUI::IWidget&>(editor)));
    Serialization::CMemDataObject record;
    record.WriteInt("v", 0);
    record.WriteInt("tab", 1);
    modal.DeSerialize(record);
    driver.Then([&] {
        driver.Click(FindButton(modal.GetNativeHandle(), "Learn"));
        Receive(6, 60);
        driver.Wait(0.1);
        EXPECT_EQ(settings.Get(0).GetNumber(), 60);
        driver.Type(AppKit::kEscape);
    });
    modal.RunModal();
}

TEST_F(SettingsDialog, DefaultsTakeThePlaceOfTheTable) {
    flag.SetValue(true);
    useDefaults = &flag;
    Open();
    ShowPage(1);
    const auto buttons = FindAll<Button>();
    const auto isTableEnabled = [&] {
        int enabled = 0;
        for (TextField* box : FindAll<TextField>())
            enabled += box->IsEnabled();
        for (PopUpButton* list : FindAll<PopUpButton>())
            enabled += list->IsEnabled();
        return enabled;
    };
    EXPECT_EQ(isTableEnabled(), 0);
    EXPECT_FALSE(buttons[1]->IsEnabled());
    driver.Drag(FindAll<PopUpButton>()[1], 110, 10, 110, -40);
    EXPECT_EQ(settings.Get(0).GetMin(), -60);
    driver.Click(buttons[0]);
    EXPECT_FALSE(flag.GetValue());
    EXPECT_EQ(isTableEnabled(), 11);
}

}
}
