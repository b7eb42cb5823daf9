#include <filesystem>
#include <fstream>

#include "tests/SkinEngine/elements/SkinFixture.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using DataModel::Objects::IConstAction;

class SkinMenus : public Skin {
protected:
    /// Opens the menu, chooses from it and answers what was to be seen.
    std::string Choose(const char* menuAction, const char* path) {
        driver.GetShown().clear();
        driver.ChooseFromMenu(path);
        IConstAction* popup = Find<IConstAction>(menuAction);
        EXPECT_TRUE(popup);
        if (popup)
            popup->Execute();
        driver.RunUntilIdle();
        return driver.GetShown().empty() ? "nothing" : driver.GetShown().front();
    }
};

constexpr const char* kModel = R"(
    <MODEL>
        <PARAM id="on" type="boolean" default="1"/> <STRING id="path"/> <STRING id="name"/> <PARAM id="chosen" min="0" max="100"/>
        <PARAM id="count" type="integer" min="0" max="100"/>
        <PERSISTENT_OBJECTS object_ids="menu.Popup;menu.item_selected;files.Popup;files.Refresh;files.selected_file_index"/>
    </MODEL>)";

TEST_F(SkinMenus, OpenWithTheirItems) {
    EXPECT_EQ(Load(std::string(kModel) + R"(
        <WIDGET width="100" height="50">
            <POPUP_MENU id="menu">
                <MENU_ITEM name="Plain" checked_param_id="on"/>
                <MENU_SEPARATOR/>
                <MENU_ITEM name="More" action_id="menu.Popup"><MENU_ITEM name="Inner" action_id=""/><MENU_SEPARATOR/></MENU_ITEM>
            </POPUP_MENU>
        </WIDGET>)"),
              "");
    {
        CEventCounter selected(*Find<Core::IEventProvider>("menu.item_selected"));
        EXPECT_EQ(Choose("menu.Popup", "Plain"), "Plain|-|More");
        EXPECT_EQ(selected.Take(), 1);
        SetNumber("on", 0);
        EXPECT_EQ(Choose("menu.Popup", "More/Inner"), "Plain|-|More");
        EXPECT_EQ(selected.Take(), 1);
    }

    EXPECT_EQ(Load(std::string(kModel) +
                   "<WIDGET width='9' height='9'><POPUP_MENU id='menu'><POPUP_MENU/><MENU_ITEM name='a' action_id='b'/>"
                   "</POPUP_MENU></WIDGET><MENU_SEPARATOR/>"),
              "E Cannot instantiate a popup menu within another\nE Cannot instantiate a menu item outside of a menu\n"
              "E b: Unknown identifier (object does not exist).\nE Fatal error: skin parsing failed");
    EXPECT_EQ(Choose("menu.Popup", ""), "Action Not Found");
}

TEST_F(SkinMenus, ListFiles) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("skin-files-" + std::to_string(getpid()));
    fs::create_directories(folder / "bank/deep");
    for (const char* name : {"one.wav", "two.txt", ".hidden", "bank/three.WAV", "bank/deep/four.wav"})
        std::ofstream(folder / name) << "x";
    fs::create_directory_symlink(folder, folder / "bank/loop");

    EXPECT_EQ(Load(std::string(kModel) + "<WIDGET width='100' height='50'><FILE_SELECT_MENU id='files' directories='" +
                   (folder / "bank/deep").string() + ";;" + folder.string() + "/none' root_path='" + folder.string() +
                   "' file_types='*.wav' file_path_string_id='path' file_name_string_id='name'/></WIDGET>"),
              "");
    EXPECT_EQ(Choose("files.Popup", "four"), "four");
    EXPECT_STREQ(Find<DataModel::ICaptureString>("path")->GetValue(), "bank/deep/four.wav");
    EXPECT_STREQ(Find<DataModel::ICaptureString>("name")->GetValue(), "four");
    EXPECT_EQ(GetNumber("files.selected_file_index"), 0.0);

    std::ofstream(folder / "bank/deep/five.wav") << "x";
    Find<IConstAction>("files.Refresh")->Execute();
    EXPECT_EQ(Find<DataModel::ICaptureParam>("files.selected_file_index")->GetInfo().GetMax(), 1.0);
    SetNumber("files.selected_file_index", 1);
    const std::string first = Find<DataModel::ICaptureString>("name")->GetValue();
    SetNumber("files.selected_file_index", 0);
    EXPECT_NE(Find<DataModel::ICaptureString>("name")->GetValue(), first);
    for (const double none : {2.0, 99.0, -2.0, double(NAN)}) {
        SetNumber("files.selected_file_index", none);
        EXPECT_EQ(GetNumber("files.selected_file_index"), 0.0) << none;
        EXPECT_STREQ(Find<DataModel::ICaptureString>("name")->GetValue(), "five") << none;
    }

    // Links lead to no folder twice, and the next one is still listed.
    fs::create_directory_symlink(folder, folder / "again");
    fs::create_directory_symlink(folder / "bank", folder / "alias");
    EXPECT_EQ(Load(std::string(kModel) + "<WIDGET width='100' height='50'><FILE_SELECT_MENU id='files' directories='" +
                   folder.string() + ";" + (folder / "bank/deep").string() + "' file_types='*.wav;.*;x'/></WIDGET>"),
              "");
    EXPECT_EQ(Choose("files.Popup", ""), "bank|one|two|five|four");
    EXPECT_EQ(Find<DataModel::ICaptureParam>("files.selected_file_index")->GetInfo().GetMax(), 6.0);
    fs::remove_all(folder);
}

}
}
