// What the user does through the editor's menus.

#include <gmock/gmock.h>

#include "editor/WebHost.h"
#include "gui/IClipboard.h"
#include "platform/appkit/TabView.h"
#include "tests/core/Opener.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/editor/EditorFixture.h"

namespace Nexel::Audio::Plugin {
namespace {

using AppKit::Button;
using AppKit::TextField;
using testing::HasSubstr;

class EditorCommands : public EditorTest {
protected:
    /// "Title{items of its menu}", "+Checked" and "(Disabled)", with a bar between them.
    static std::string Describe(AppKit::Menu& menu) {
        std::string text;
        for (const auto& item : menu.GetItems()) {
            const std::string title = (item->GetState() ? "+" : "") + item->GetTitleText();
            text += (text.empty() ? "" : "|") + (item->IsSeparator() ? "-" : item->IsEnabled() ? title : "(" + title + ")");
            if (AppKit::Menu* inner = item->GetSubmenuOrNull())
                text += "{" + Describe(*inner) + "}";
        }
        return text;
    }
    std::string GetMenu(const char* action) {
        std::string text;
        driver.Then([&] { text = Describe(*AppKit::GetOpenMenus().at(0)); });
        driver.ChooseFromMenu("");
        Run(action);
        return text;
    }

    /// Opens a settings window on a page, and closes it by a button after `edit`.
    void EditSettings(const char* item, int page, const char* button, const std::function<void()>& edit) {
        ChooseFromMainMenu(item, [&] {
            driver.Then([&] {
                Foundation::Send(Find<AppKit::TabView>(GetDialog()).at(0), "selectTabViewItemAtIndex:"_sel, page);
                driver.RunUntilIdle();
                edit();
                driver.Click(FindButton(GetDialog(), button));
            });
        });
    }
};

TEST_F(EditorCommands, MainMenuListsWhatThereIs) {
    std::filesystem::remove(home / "Skins/wide.xml");
    System::GetClipboard().Clear();
    ASSERT_TRUE(Open());
    std::string channels;
    for (int i = 1; i <= 16; ++i)
        channels += "|Channel " + std::to_string(i);
    EXPECT_EQ(GetMenu("OpenMenu"), "Presets{((None))|-|MIDI Program Change{+Disabled|All Channels" + channels +
                                       "}|-|Load...|(Save)|Save As...|-|Copy|(Paste)|-|Save As User Default|Clear User Default}|-|"
                                       "Preset Skin{Default|-|(+Use Global Skin)|Load...|-|(Save As Global Skin)}|-|(Undo)|(Redo)|-|"
                                       "Preset Settings...|Global Settings...|-|Check for Updates|Get More Skins|-|About");

    for (const char* file : {"manual.pdf", "Legal/a.txt", "Skins/inner/no.xml", "User/Skins/loud.XML", "User/Skins/one/a.xml",
                             "User/Skins/two/a.xml", "User/Skins/two/b.xml", "User/Skins/two/deeper/c.xml"})
        home.Write(file, "");
    const std::string menu = GetMenu("OpenMenu");
    EXPECT_THAT(menu, testing::ContainsRegex(R"(Preset Skin\{Default\|-\|Two\{(A\|B|B\|A)\}\|One\|-\|\(\+Use)"));
    EXPECT_THAT(menu, testing::EndsWith("|User Manual|Check for Updates|Get More Skins|-|Legal Information|About"));

    const Tests::COpener opener;
    const std::string site = std::string("https://") + GetWebHost();
    const std::pair<const char*, std::string> links[] = {{"User Manual", home / "manual.pdf"},
                                                         {"Check for Updates", site + "/?plugin"},
                                                         {"Get More Skins", site + "/Skins/?plugin"},
                                                         {"Legal Information", home / "Legal/"}};
    for (const auto& [item, target] : links) {
        ChooseFromMainMenu(item);
        EXPECT_EQ(opener.Take(), "<" + target + ">");
    }
}

TEST_F(EditorCommands, PresetsHaveTheNumbersThatMIDISelectsThemBy) {
    const std::string presets[] = {"Presets/Drums/Kit/a", "Presets/Drums/b",  "Presets/c",        "User/Presets/x/y/z/d",
                                   "User/Presets/x/y/e",  "User/Presets/x/f", "User/Presets/w/g", "User/Presets/h"};
    for (const std::string& name : presets)
        WritePreset(name + ".preset", 1);
    ASSERT_TRUE(Open());
    EXPECT_THAT(GetMenu("OpenPresetsMenu"), testing::StartsWith("Factory Presets{Drums{Kit{a}|b}|c}|"));

    ChooseFromMainMenu("Presets/MIDI Program Change/Channel 3");
    EXPECT_THAT(home.Read("global.pref"), HasSubstr("programChangeChannel=\"3\""));
    const std::string menu = GetMenu("OpenPresetsMenu");
    EXPECT_THAT(menu, HasSubstr("|+Channel 3|"));
    for (const std::string& path : presets) {
        const std::string name = path.substr(path.size() - 1);
        const std::size_t end = menu.find(" - " + name);
        ASSERT_NE(end, menu.npos) << name;
        dynamic_cast<CPresetsManager&>(instance->internals.GetPresetsManager())
            .SelectMIDIProgram(std::stoi(menu.substr(end - 7)), std::stoi(menu.substr(end - 3)));
        Settle();
        EXPECT_EQ(GetPresetName(), name) << menu;
    }
}

TEST_F(EditorCommands, LoadsPresetsOrSaysWhyNot) {
    const std::string error = "Load Preset Error: Could not load preset file. Invalid preset file.\n";
    WritePreset("Presets/soft.preset", 3);
    home.Write("User/Presets/broken.preset", "<Preset");
    ASSERT_TRUE(Open());
    TurnGain();
    const double turned = GetGain();
    ChooseFromMainMenu("Presets/Factory Presets/soft");
    EXPECT_EQ(GetGain(), 3);
    EXPECT_EQ(GetPresetName(), "soft");
    EXPECT_FALSE(IsModified());
    EXPECT_FALSE(IsEnabled("SaveCurrentPreset")) << "the factory's presets stay as they are";
    Run("Undo");
    EXPECT_EQ(GetGain(), turned);

    driver.AnswerAlert("OK");
    Run("NextPreset");
    ChooseFromMainMenu("Presets/broken", [&] { driver.AnswerAlert("OK"); });
    driver.ChooseFile(home / "User/Presets/broken.preset");
    driver.AnswerAlert("OK");
    Run("LoadPreset");
    EXPECT_EQ(TakeShown(), error + error + "Load Preset\n" + error);
    EXPECT_EQ(GetGain(), turned);
    EXPECT_TRUE(IsModified());

    Run("NextPreset");
    EXPECT_EQ(GetGain(), 3) << "past the broken one";
    WritePreset("other.preset", 5);
    driver.ChooseFile(home / "other.preset");
    Run("LoadPreset");
    EXPECT_EQ(GetGain(), 5);
    EXPECT_TRUE(IsEnabled("SaveCurrentPreset"));
}

TEST_F(EditorCommands, SavesPresetsOrSaysWhyNot) {
    ASSERT_TRUE(Open());
    TurnGain();
    driver.ChooseFile("Voice");
    Run("SavePreset");
    const std::string first = home.Read("User/Presets/Voice.preset");
    EXPECT_THAT(first, HasSubstr("changedSincePresetLoaded=\"0\""));
    EXPECT_EQ(GetPresetName(), "Voice");
    EXPECT_FALSE(IsModified());
    TurnGain();
    Run("SaveCurrentPreset");
    const std::string second = home.Read("User/Presets/Voice.preset");
    EXPECT_NE(second, first);

    // The host has brought another state, of which the editor has not heard yet.
    RestoreOnAnotherThread("<Preset version='4'/>");
    Run("SaveCurrentPreset");
    EXPECT_EQ(home.Read("User/Presets/Voice.preset"), second);

    Run("SaveAsDefaultPreset");
    EXPECT_TRUE(std::filesystem::exists(home / "User/Presets/Default.preset"));
    ChooseFromMainMenu("Presets/Clear User Default");
    EXPECT_FALSE(std::filesystem::exists(home / "User/Presets/Default.preset"));

    TurnGain();
    TakeShown();
    std::filesystem::create_directories(home / "User/Presets/Default.preset/taken");
    driver.AnswerAlert("OK");
    Run("SaveAsDefaultPreset");
    EXPECT_EQ(TakeShown(), "Save Preset Error: Could not save preset file.\n");
    EXPECT_TRUE(IsModified());

    CPluginSettingsRecord noSaving;
    noSaving.saveState = false;
    Create(noSaving);
    ASSERT_TRUE(Open());
    for (const char* action : {"SavePreset", "SaveCurrentPreset", "SaveAsDefaultPreset"})
        EXPECT_FALSE(IsEnabled(action)) << action;
}

TEST_F(EditorCommands, PresetsGoThroughTheClipboardToOtherInstances) {
    ASSERT_TRUE(Open());
    TurnGain();
    const double gain = GetGain();
    ChooseFromMainMenu("Presets/Copy");
    Create();
    ASSERT_TRUE(Open());
    ChooseFromMainMenu("Presets/Paste");
    EXPECT_EQ(GetGain(), gain);
    Run("Undo");
    EXPECT_EQ(GetGain(), 0);

    driver.Then([] { System::GetClipboard().Clear(); });
    ChooseFromMainMenu("Presets/Paste", [&] { driver.AnswerAlert("OK"); });
    EXPECT_EQ(TakeShown(), "Paste Preset Error: Could not paste preset from clipboard.\n");
}

TEST_F(EditorCommands, ChoosesSkins) {
    ASSERT_TRUE(Open());
    CEventCounter resized(editor->GetSizeChangeEvent());
    CEventCounter changed(editor->GetStateChangeEvent());
    ChooseFromMainMenu("Preset Skin/Wide");
    EXPECT_EQ(GUI::GetWidgetOfView(GetView())->GetSize().width, kWideWidth);
    EXPECT_EQ(resized.Take(), 1);
    EXPECT_GT(changed.Take(), 0) << "the session has to be saved";
    EXPECT_TRUE(IsModified());
    Run("Undo");
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    Run("Redo");
    EXPECT_EQ(GetWidth(), kWideWidth);
    ChooseFromMainMenu("Preset Skin/Use Global Skin");
    EXPECT_EQ(GetWidth(), kDefaultWidth);

    const std::string before = Save();
    home.Write("broken.xml", "<SKIN>");
    ChooseFromMainMenu("Preset Skin/Load...", [&] {
        driver.ChooseFile(home / "broken.xml");
        driver.AnswerAlert("OK");
        driver.AnswerAlert("OK");
        driver.ChooseFile("");
    });
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    EXPECT_EQ(Save(), before);
    home.Write("User/Skins/broken.xml", "<SKIN>");
    ChooseFromMainMenu("Preset Skin/Broken", [&] { GiveUpSkin(); });
    EXPECT_EQ(GetWidth(), kDefaultWidth);
    EXPECT_EQ(Save(), before);

    ChooseFromMainMenu("Preset Skin/Load...", [&] { driver.ChooseFile(home / "Skins/wide.xml"); });
    ChooseFromMainMenu("Preset Skin/Save As Global Skin");
    EXPECT_THAT(Save(), HasSubstr("useDefault=\"1\""));
    EXPECT_THAT(home.Read("global.pref"), HasSubstr("Skins/wide.xml"));
}

TEST_F(EditorCommands, UsingTheGlobalSkinModifiesNothingWhenItIsTheOneShown) {
    Create();
    Restore(WithSkin(home / "Skins/default.xml"));
    ASSERT_TRUE(Open());
    CEventCounter changed(editor->GetStateChangeEvent());
    ChooseFromMainMenu("Preset Skin/Use Global Skin");
    EXPECT_FALSE(IsModified());
    EXPECT_FALSE(IsEnabled("Undo"));
    EXPECT_THAT(Save(), HasSubstr("useDefault=\"1\""));
    EXPECT_GT(changed.Take(), 0) << "the session has to be saved";
}

TEST_F(EditorCommands, OnlyAnEditEndsThatBindingsFollowTheGlobalSettings) {
    const auto bindGlobally = [&](int number) {
        IAudioPluginDefaultSettings& defaults = *instance->internals.GetConnections().GetDefaultSettings();
        settings.Get(0).SetMIDIEnabled(true);
        settings.Get(0).SetNumber(number);
        defaults.SetInputCCSettings(settings);
        Settle();
        return GetBinding().GetNumber();
    };
    const auto follows = [&] { return Save().find("MIDIInputDefault=\"1\"") != std::string::npos; };
    const auto unlearn = [&] {
        driver.ChooseFromMenu("MIDI Unlearn");
        Run("Show_dsp.input0_ControlSetup");
    };
    WriteSkin(
        "Skins/default.xml", kDefaultWidth,
        "<PARAM id='shown' max='127'/><PARAM_LINK from='midi.input0.cc' to='shown'/><PARAM_LINK from='shown' to='midi.input0.cc' "
        "trigger_condition='modify'/>");
    ASSERT_TRUE(Open());
    unlearn();
    EXPECT_TRUE(follows()) << "there was nothing to forget";
    EXPECT_EQ(bindGlobally(5), 5);
    EXPECT_EQ(GetNumber("shown"), 5);
    EXPECT_EQ(bindGlobally(6), 6);
    EXPECT_TRUE(follows());

    FindObject<DataModel::ICaptureParam>("shown")->SetValue(7);
    EXPECT_EQ(GetBinding().GetNumber(), 7);
    EXPECT_FALSE(follows());
    Run("ResetPresetMIDISettings");
    EXPECT_EQ(GetBinding().GetNumber(), 6);
    EXPECT_TRUE(follows());

    unlearn();
    TurnGain();
    Run("Undo");
    EXPECT_FALSE(GetBinding().IsMIDIEnabled());
    const std::string session = Save();
    Create();
    EXPECT_EQ(bindGlobally(6), 6);
    Restore(session);
    EXPECT_FALSE(GetBinding().IsMIDIEnabled());

    // Learning goes on after an undo, too.
    ASSERT_TRUE(Open());
    Run("ResetPresetMIDISettings");
    driver.ChooseFromMenu("MIDI Learn");
    Run("Show_dsp.input0_ControlSetup");
    Run("Undo");
    EXPECT_TRUE(follows());
    CMIDICCMessage message;
    message.SetNumber(20);
    instance->internals.GetMIDIController().GetLastCCMessage().CopyFrom(message, true);
    Settle();
    EXPECT_EQ(GetBinding().GetNumber(), 20);
    EXPECT_FALSE(follows());
}

TEST_F(EditorCommands, PresetSettingsCountOnlyAfterOk) {
    ASSERT_TRUE(Open());
    const auto editBinding = [&] {
        driver.Click(Find<Button>(GetDialog())[0]);
        TypeInto(Find<TextField>(GetDialog())[2], "99");
    };
    const std::string before = Save();
    EditSettings("Preset Settings...", 1, "Cancel", editBinding);
    EXPECT_EQ(Save(), before);
    EditSettings("Preset Settings...", 1, "Ok", editBinding);
    EXPECT_EQ(GetBinding().GetNumber(), 99);
    EXPECT_THAT(Save(), HasSubstr("MIDIInputDefault=\"0\""));
    EXPECT_TRUE(IsModified());
    Run("ResetPresetMIDISettings");
    EXPECT_EQ(GetBinding().GetNumber(), 0);
    EXPECT_THAT(Save(), HasSubstr("MIDIInputDefault=\"1\""));
    Run("Undo");
    EXPECT_EQ(GetBinding().GetNumber(), 99);
    Run("Undo");
    EXPECT_EQ(Save(), before);
    EditSettings("Preset Settings...", 1, "Ok", [] {});
    EXPECT_EQ(Save(), before) << "nothing has changed";
    Run("Redo");
    EXPECT_EQ(GetBinding().GetNumber(), 99);

    ChooseFromMainMenu("Preset Settings...", [&] {
        driver.Then([&] {
            EXPECT_THAT(Foundation::GetText(Foundation::Cast<AppKit::Window>(GetDialog())->GetTitle()),
                        HasSubstr("Current Preset Settings"));
            EXPECT_TRUE(FindButton(GetDialog(), "Learn")) << "the page of last time";
            driver.Type(AppKit::kEscape);
        });
    });

    EditSettings("Preset Settings...", 0, "Ok", [&] {
        driver.Click(Find<Button>(GetDialog())[0]);
        driver.ChooseFile(home / "Skins/wide.xml");
        driver.Click(FindButton(GetDialog(), "Browse..."));
    });
    EXPECT_EQ(GetWidth(), kWideWidth);
    EXPECT_THAT(Save(), HasSubstr("%FACTORY_SKINS_PATH%/wide.xml"));
}

TEST_F(EditorCommands, GlobalSettingsAreKeptOrTheUserHearsOfIt) {
    ASSERT_TRUE(Open());
    EditSettings("Global Settings...", 1, "Ok", [&] { TypeInto(Find<TextField>(GetDialog())[2], "99"); });
    EXPECT_EQ(GetBinding().GetNumber(), 99) << "the preset follows them";
    EditSettings("Global Settings...", 0, "Ok", [&] {
        TypeInto(Find<TextField>(GetDialog())[1], "33");
        driver.ChooseFile(home / "Skins/wide.xml");
        driver.Click(FindButton(GetDialog(), "Browse..."));
    });
    EXPECT_EQ(GetWidth(), kWideWidth);
    Create();
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetWidth(), kWideWidth);
    EXPECT_EQ(GetBinding().GetNumber(), 99);
    EXPECT_EQ(instance->config.GetDefaultSettings().GetOutputRefreshRate(), 33);

    TakeShown();
    std::filesystem::remove(home / "global.pref");
    std::filesystem::create_directories(home / "global.pref/taken");
    EditSettings("Global Settings...", 0, "Ok", [&] { driver.AnswerAlert("OK"); });
    EXPECT_EQ(TakeShown(), "Error: Could not save global settings.\n");
}

TEST_F(EditorCommands, AboutIsASkinOrAMessage) {
    ASSERT_TRUE(Open());
    driver.AnswerAlert("OK");
    Run("DisplayAbout");
    EXPECT_THAT(TakeShown(), testing::StartsWith("About "));

    home.Write("about.xml", "<SKIN name='$SKIN_NAME$ by $SKIN_AUTHOR$' width='80' height='60'/>");
    driver.Then([&] {
        auto* skin = dynamic_cast<AppEngine::CGUISkinWindow*>(GUI::GetWidgetOfView(Find<AppKit::View>(GetDialog()).at(0)));
        EXPECT_STREQ(skin->GetName(), "No Name by Unknown");
        driver.Type(AppKit::kEscape);
    });
    Run("DisplayAbout");
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(EditorCommands, WhatIsLoadedInPlaceOfAMissingSkinCanBecomeTheGlobalOne) {
    Create();
    Restore(WithSkin(home / "gone.xml"));
    GiveUpSkin();
    ASSERT_TRUE(Open());
    ChooseFromMainMenu("Preset Skin/Load...", [&] { driver.ChooseFile(home / "Skins/wide.xml"); });
    ChooseFromMainMenu("Preset Skin/Save As Global Skin");
    EXPECT_EQ(GetWidth(), kWideWidth);
    Create();
    ASSERT_TRUE(Open());
    EXPECT_EQ(GetWidth(), kWideWidth);
}

TEST_F(EditorCommands, ASkinThatStandsInIsTheGlobalOneAndNotChosen) {
    for (const char* command : {"Use Global Skin", "Save As Global Skin", "Default"}) {
        Create();
        Restore(WithSkin(home / "gone.xml"));
        GiveUpSkin();
        ASSERT_TRUE(Open());
        EditSettings("Preset Settings...", 0, "Ok", [] {});
        EditSettings("Global Settings...", 0, "Ok", [&] {
            driver.ChooseFile(home / "Skins/wide.xml");
            driver.Click(FindButton(GetDialog(), "Browse..."));
        });
        EXPECT_THAT(Save(), HasSubstr("gone.xml"));

        ChooseFromMainMenu(std::string("Preset Skin/") + command);
        Settle();
        TurnZoom();
        const double zoom = GetNumber("zoom");
        const std::string session = Save();
        EXPECT_THAT(session, testing::Not(HasSubstr("gone.xml"))) << command;
        Create();
        Restore(session);
        ASSERT_TRUE(Open());
        EXPECT_EQ(GetNumber("zoom"), zoom) << command;
    }
}

}
}
