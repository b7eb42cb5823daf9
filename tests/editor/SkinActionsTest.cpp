#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "gui/osx/Clipboard.h"
#include "platform/appkit/Driver.h"
#include "platform/appkit/Event.h"
#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/BuiltInActions.h"
#include "tests/core/Opener.h"
#include "tests/datamodel/EventCounter.h"
#include "tests/SkinEngine/model/ModelFixture.h"

namespace Nexel::AppEngine {
namespace {

namespace fs = std::filesystem;
using namespace DataModel;

/// A skin's model with the actions under test, and a folder of its own.
class SkinActions : public CModelTest {
protected:
    SkinActions() {
        fs::create_directories(folder);
        CBuiltInAction::RegisterAll(factory);
    }
    ~SkinActions() override {
        model.Clear();
        fs::remove_all(folder);
    }

    /// Elements with "$DIR" for the test's folder. Answers the errors.
    std::string Load(std::string elements) {
        model.Clear();
        for (std::size_t at; (at = elements.find("$DIR")) != elements.npos;)
            elements.replace(at, 4, folder);
        factory.ParseText(("<MODEL>" + elements + "</MODEL>").c_str(), false);
        std::string errors;
        for (int index = 0; index < log.GetEntryCount(); ++index)
            if (log.GetEntry(index).type == Core::IMessageLog::Error)
                errors += log.GetEntry(index).text.GetString() + std::string("\n");
        log.Clear();
        return errors;
    }
    void Run(const char* id) { Get<Objects::IConstAction>(id).Execute(); }
    void Set(const char* id, double value) { Get<ICaptureParam>(id).SetValue(value); }
    void SetText(const char* id, const std::string& text) { Get<ICaptureString>(id).SetValue(text.c_str()); }

    std::string Write(const std::string& name, const std::string& text) {
        fs::create_directories(fs::path(folder + "/" + name).parent_path());
        std::ofstream(folder + "/" + name) << text;
        return folder + "/" + name;
    }
    static std::string Read(const std::string& path) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
    /// What the last action has shown, one line each.
    std::string TakeShown() {
        std::string shown;
        for (const std::string& line : driver.GetShown())
            shown += line + "\n";
        driver.GetShown().clear();
        return shown;
    }

    AppKit::Driver driver;
    std::string folder = (fs::temp_directory_path() / ("skin-actions-" + std::to_string(getpid()))).string();
    CSkinParser parser{log};
    CSkinModelFactory factory{log, parser, model};
};

TEST_F(SkinActions, FileDialogsTellPathNameAndAnswer) {
    ASSERT_EQ(Load("<STRING id='path'/><STRING id='name'/><PARAM id='ok' min='0' max='1'/>"
                   "<ACTION type='DisplayFileOpenDialog' id='open' title='Open it' root_path='$DIR' file_path_string_id='path'"
                   " file_name_string_id='name' result_param_id='ok'/>"
                   "<ACTION type='DisplayFileSaveDialog' id='save' title='Save it' root_path='$DIR' default_path='$DIR/sub'"
                   " file_path_string_id='path' file_types='*.take;*.txt'/>"
                   "<ACTION type='DisplayFileSaveDialog' id='saveAny' file_path_string_id='path'/>"),
              "");
    const std::string inside = Write("sub/one.two.take", "");
    driver.ChooseFile(inside);
    Run("open");
    EXPECT_EQ(GetText("path"), "sub/one.two.take");
    EXPECT_EQ(GetText("name"), "one.two");
    EXPECT_EQ(GetNumber("ok"), 1);

    driver.ChooseFile("");
    Run("open");
    EXPECT_EQ(GetText("path"), "sub/one.two.take");
    EXPECT_EQ(GetNumber("ok"), 0);
    EXPECT_EQ(TakeShown(), "Open it\nOpen it\n");

    // The old path is proposed again.
    driver.Then([&] { driver.Type(AppKit::kReturn); });
    Run("open");
    EXPECT_EQ(GetNumber("ok"), 1);
    EXPECT_EQ(GetText("path"), "sub/one.two.take");

    SetText("path", "");
    driver.ChooseFile("three");
    Run("save");
    EXPECT_EQ(GetText("path"), "sub/three.take");
    SetText("path", "");
    driver.ChooseFile(folder + "/four");
    Run("saveAny");
    EXPECT_EQ(GetText("path"), folder + "/four");
}

TEST_F(SkinActions, FolderDialogTellsThePath) {
    ASSERT_EQ(
        Load("<STRING id='path'/><ACTION type='DisplayFolderSelectDialog' id='choose' root_path='$DIR' file_path_string_id='path'/>"),
        "");
    fs::create_directories(folder + "/sub");
    driver.ChooseFile(folder + "/sub");
    Run("choose");
    EXPECT_EQ(GetText("path"), "sub");
    driver.ChooseFile("");
    Run("choose");
    EXPECT_EQ(GetText("path"), "sub");
}

TEST_F(SkinActions, MessageBoxRunsTheActionOfItsButton) {
    ASSERT_EQ(
        Load("<PARAM id='answer' min='-1' max='3'/>"
             "<ACTION type='DisplayMessageBox' id='inner' title='Second'/>"
             "<ACTION type='DisplayMessageBox' id='ask' title='Delete?' message='For good.' style='warning' button0='Yes' button1='No'"
             " button3='Never' button1_action_id='inner' button3_action_id='missing' result_param_id='answer'/>"
             "<ACTION type='DisplayMessageBox' id='wait' button0='Yes' button1='No' timeout='2' close_button='button1'"
             " button1_action_id='inner' result_param_id='answer'/>"),
        "");
    driver.AnswerAlert("Yes");
    Run("ask");
    EXPECT_EQ(GetNumber("answer"), 0);
    EXPECT_EQ(TakeShown(), "Delete?: For good.\n");

    driver.AnswerAlert("No");
    driver.AnswerAlert("OK");
    Run("ask");
    EXPECT_EQ(GetNumber("answer"), 1);
    EXPECT_EQ(TakeShown(), "Delete?: For good.\nSecond\n");

    Set("answer", 0);
    driver.Then([&] { driver.Wait(2.1); });
    driver.AnswerAlert("OK");
    Run("wait");
    EXPECT_EQ(GetNumber("answer"), 1) << "the time was up";
}

TEST_F(SkinActions, SkinMayGoWhileADialogIsOpen) {
    ASSERT_EQ(Load("<PARAM id='answer' min='-1' max='3'/><STRING id='path'/>"
                   "<ACTION type='DisplayMessageBox' id='ask' button0='Yes' button0_action_id='ask' result_param_id='answer'/>"
                   "<ACTION type='DisplayFileSaveDialog' id='save' file_path_string_id='path' result_param_id='answer'/>"),
              "");
    driver.Then([&] { model.DisconnectAll(); });
    driver.AnswerAlert("Yes");
    Run("ask");
    driver.ChooseFile(folder + "/a");
    Run("save");
    EXPECT_EQ(GetText("path"), "");
}

TEST_F(SkinActions, MissingObjectsAreReported) {
    EXPECT_EQ(
        Load("<STRING id='text'/>"
             "<ACTION type='DisplayFileOpenDialog' id='a' file_path_string_id='none' file_name_string_id='a' result_param_id='text'/>"
             "<ACTION type='OpenUrl' id='b' url_string_id='a'/>"
             "<ACTION type='DisplayMessageBox' id='c' button0='' button0_action_id='text'/>"
             "<ACTION type='CopyObject' id='d' object_id='none'/>"
             "<ACTION type='DisplayObjectLoadDialog' id='e' object_id='none'/>"),
        "none: Unknown identifier (object does not exist).\n"
        "a: Unknown writable string identifier (wrong object type).\n"
        "text: Unknown writable parameter identifier (wrong object type).\n"
        "a: Unknown string identifier (wrong object type).\n"
        "text: Unknown action identifier (wrong object type).\n"
        "none: Unknown identifier (object does not exist).\n"
        "Fatal error: model parsing failed\n");
}

TEST_F(SkinActions, LinksAndFoldersAreOpenedByOthers) {
    const Tests::COpener opener;
    Write("sub/a.txt", "");
    Write("Run.App/a.txt", "");
    Write("Run.saver/Contents/a.txt", "");
    ASSERT_EQ(Load("<STRING id='url'/><STRING id='app'/>"
                   "<ACTION type='OpenUrl' id='any' url='x' url_string_id='url' application_string_id='app'/>"
                   "<ACTION type='OpenUrl' id='below' root_path='$DIR' url_string_id='url'/>"
                   "<ACTION type='OpenDirectory' id='folder' root_path='$DIR' url_string_id='url'/>"),
              "");
    const struct {
        const char* action;
        std::string url;
        const char* application;
        std::string opened;
    } cases[] = {
        {"any", "http://a.b//c?d=`e`", "", "<http://a.b//c?d=`e`>"},
        {"any", "", "Text Edit", "<Text Edit>"},
        {"any", "", "", ""},
        {"any", "x-program://run", "", "<x-program://run>"},
        {"below", "sub//a.txt", "", "<" + folder + "/sub/a.txt>"},
        {"below", "\"sub/a b\"", "", "<" + folder + "/sub/a b>"},
        {"below", "http://a.b//c", "", "<http://a.b//c>"},
        {"folder", "sub/a.txt", "", "<" + folder + "/sub>"},
        {"folder", "sub", "", "<" + folder + "/sub>"},
        {"folder", "Run.App/", "", "<" + folder + ">"},
        {"folder", "Run.saver/none", "", "<" + folder + ">"},
        {"folder", "none/none/a", "", ""},
        {"folder", "", "", ""},
    };
    for (const auto& entry : cases) {
        SetText("url", entry.url);
        SetText("app", entry.application);
        Run(entry.action);
        EXPECT_EQ(opener.Take(), entry.opened) << entry.action << " " << entry.url;
    }
}

constexpr const char* kObjects =
    "<PARAM id='gain' min='-24' max='24' default='3'/><PARAM id='other' min='-24' max='24'/><STRING id='text'/>"
    "<CURVE id='curve'/><GROUP id='both' object_ids='gain;text'/><STRING id='file'/>"
    "<ACTION type='SaveObject' id='save' object_id='gain' applicative_type='Level' file_path='$DIR/gain.xml'/>"
    "<ACTION type='SaveObject' id='saveBoth' object_id='both' file_path='both.xml' root_path='$DIR'/>"
    "<ACTION type='LoadObject' id='loadBoth' object_id='both' file_path='both.xml' root_path='$DIR'/>"
    "<ACTION type='LoadObject' id='load' object_id='other' applicative_type='Level' root_path='$DIR' file_path_string_id='file'/>"
    "<ACTION type='LoadObject' id='loadCurve' object_id='curve' file_path='$DIR/gain.xml'/>";

TEST_F(SkinActions, ObjectsGoThroughFiles) {
    ASSERT_EQ(Load(kObjects), "");
    Set("gain", 7.5);
    Run("save");
    const std::string saved = Read(folder + "/gain.xml");
    EXPECT_NE(saved.find("<Export applicative_type=\"Level\" data_type=\"{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}\" content=\"7.5\"/>"),
              saved.npos)
        << saved;

    // The skin can tell this from an edit of the user.
    std::string alive;
    const CEventCounter changes(Get<ICaptureParam>("other").GetValueChangedEvent(),
                                [&] { alive += GetNumber("alive") == 0 ? "asleep" : "awake"; });
    SetText("file", "gain.xml");
    Run("load");
    EXPECT_EQ(GetNumber("other"), 7.5);
    EXPECT_EQ(alive, "asleep");
    EXPECT_EQ(GetNumber("alive"), 1);

    SetText("text", "a<b");
    Run("saveBoth");
    Set("gain", 0);
    SetText("text", "");
    Run("loadBoth");
    EXPECT_EQ(GetNumber("gain"), 7.5);
    EXPECT_EQ(GetText("text"), "a<b");
    EXPECT_EQ(TakeShown(), "");
}

TEST_F(SkinActions, FilesThatDontFitChangeNothing) {
    ASSERT_EQ(Load(kObjects), "");
    Set("other", 5);
    const std::string type = "data_type='{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}' ";
    for (const std::string& text :
         {std::string("nothing"), "<Export " + type + "content='1'", "<Export " + type + "/>", "<Export " + type + "content='loud'/>",
          "<Export " + type + "applicative_type='Other' content='1'/>", std::string("<Export data_type='{0}' content='1'/>")}) {
        SetText("file", Write("damaged.xml", text));
        driver.AnswerAlert("OK");
        Run("load");
        EXPECT_EQ(GetNumber("other"), 5) << text;
        EXPECT_EQ(TakeShown(), "Load File Error: Loading failed: incompatible file.\n") << text;
    }
    SetText("file", "missing.xml");
    driver.AnswerAlert("OK");
    Run("load");
    Write("gain.xml", "<Export " + type + "content='1'/>");
    driver.AnswerAlert("OK");
    Run("loadCurve");
    EXPECT_EQ(TakeShown().size(), 2 * std::string("Load File Error: Loading failed: incompatible file.\n").size());

    SetText("file", Write("short.xml", "<Any content='1'/>"));
    Run("load");
    EXPECT_EQ(GetNumber("other"), 1) << "a file that doesn't say what it is may be anything";
}

TEST_F(SkinActions, ObjectDialogsAskForTheFile) {
    ASSERT_EQ(
        Load(
            "<PARAM id='gain' min='-24' max='24'/>"
            "<ACTION type='DisplayObjectSaveDialog' id='save' object_id='gain' title='Save gain' default_path='$DIR/new/gains' file_types='*.gain'/>"
            "<ACTION type='DisplayObjectLoadDialog' id='load' object_id='gain' title='Load gain' default_path='$DIR/new/gains' file_types='*.gain'/>"),
        "");
    Set("gain", 4);
    driver.ChooseFile("loud");
    Run("save");
    EXPECT_TRUE(fs::exists(folder + "/new/gains/loud.gain"));
    Set("gain", 0);
    driver.ChooseFile("loud.gain");
    Run("load");
    EXPECT_EQ(GetNumber("gain"), 4);
    driver.ChooseFile("");
    Run("load");
    EXPECT_EQ(TakeShown(), "Save gain\nLoad gain\nLoad gain\n");

    Set("gain", 9);
    driver.ChooseFile("loud");
    driver.AnswerAlert("Cancel");
    driver.Then([&] { driver.Type(AppKit::kEscape); });
    Run("save");
    driver.ChooseFile("loud.gain");
    Run("load");
    EXPECT_EQ(GetNumber("gain"), 4) << "the user didn't want to replace the file";
    TakeShown();

    driver.ChooseFile("/proc/loud");
    driver.AnswerAlert("OK");
    Run("save");
    EXPECT_EQ(TakeShown(), "Save gain\nSave File Error: Could not save file.\n") << "the user chose that place and must know";
}

TEST_F(SkinActions, ObjectsGoThroughTheClipboard) {
    ASSERT_EQ(Load("<PARAM id='gain' min='-24' max='24'/><PARAM id='other' min='-24' max='24'/><CURVE id='curve'/>"
                   "<ACTION type='CopyObject' id='copy' object_id='gain' applicative_type='Level'/>"
                   "<ACTION type='CopyObject' id='copyCurve' object_id='curve' applicative_type='Level'/>"
                   "<ACTION type='PasteObject' id='paste' object_id='other' applicative_type='Level'/>"),
              "");
    System::GetClipboard().Clear();
    timers.Advance(500);
    EXPECT_EQ(GetNumber("paste.enabled"), 0);
    Set("gain", -6);
    Run("copy");
    timers.Advance(500);
    EXPECT_EQ(GetNumber("paste.enabled"), 1);
    Run("paste");
    EXPECT_EQ(GetNumber("other"), -6);
    EXPECT_EQ(GetNumber("alive"), 1);

    Run("copyCurve");
    timers.Advance(500);
    EXPECT_EQ(GetNumber("paste.enabled"), 0);
    Set("paste.enabled", 1);
    driver.AnswerAlert("OK");
    Run("paste");
    EXPECT_EQ(GetNumber("other"), -6);
    EXPECT_EQ(TakeShown(), "Paste Error: Could not paste data from clipboard.\n");

    // Nothing is left behind that would look at the clipboard for a skin that has gone.
    EXPECT_FALSE(timers.GetPeriods().empty());
    model.Clear();
    EXPECT_TRUE(timers.GetPeriods().empty());
}

}
}
