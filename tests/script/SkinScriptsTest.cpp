#include <filesystem>
#include <fstream>

#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "tests/SkinEngine/model/ModelFixture.h"

namespace Nexel::AppEngine {
namespace {

/// The model section of a skin with its scripts, as the skin's user has it.
class CSkinScriptsTest : public CModelTest {
protected:
    CSkinScriptsTest() { std::filesystem::create_directories(folder); }
    ~CSkinScriptsTest() override { std::filesystem::remove_all(folder); }

    /// Answers errors and warnings.
    std::string Load(const std::string& elements) {
        std::ofstream(folder / "skin.xml") << "<MODEL>" << elements << "</MODEL>";
        factory.ParseFile((folder / "skin.xml").c_str(), false);
        std::string problems;
        for (int index = 0; index < log.GetEntryCount(); ++index)
            if (log.GetEntry(index).type <= Core::IMessageLog::Warning)
                problems += log.GetEntry(index).text.GetString() + std::string("\n");
        log.Clear();
        return problems;
    }
    void Set(const char* name, double value) { Get<DataModel::ICaptureParam>(name).SetValue(value); }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("skin-scripts-" + std::to_string(getpid()));
    CSkinParser parser{log};
    CSkinModelFactory factory{log, parser, model};
};

TEST_F(CSkinScriptsTest, ScriptsFollowTheModel) {
    std::ofstream(folder / "link.as")
        << "void Link(double x) { output.value = 2 * x; for (uint i = 0; i < uint(rows.count); ++i) rows[i].level = x + i; }";
    EXPECT_EQ(Load("<SCRIPT src='link.as' requires='output.value;rows;rows.count;rows[*].level'/>"
                   "<PARAM id='output.value' max='100'/>"
                   "<PARAM id='input' max='100' exposed='true' on_value_changed_script='Link(this);'/>"
                   "<STRING id='state' exposed='true' default='idle'/>"
                   "<ACTION id='go' type='Script' script='state = \"gone\";'/>"
                   "<COLLECTION id='rows' count='2'><PARAM id='$item_id$.level' max='100'/></COLLECTION>"),
              "");
    Set("input", 7);
    EXPECT_EQ(GetNumber("output.value"), 14);
    EXPECT_EQ(GetNumber("rows[1].level"), 8);
    Get<DataModel::Objects::IConstAction>("go").Execute();
    EXPECT_EQ(GetText("state"), "gone");

    Get<DataModel::ICollection>("rows").SetCount(4);
    Set("input", 10);
    EXPECT_EQ(GetNumber("rows[3].level"), 13);
    Get<DataModel::ICollection>("rows").SetCount(1);
    Set("input", 20);
    EXPECT_EQ(GetNumber("rows[0].level"), 20);

    model.Clear();
}

/// The item of a FOREACH goes, but not the one under whose name scripts know its object.
TEST_F(CSkinScriptsTest, ScriptsKeepTheObjectsOfItemsThatHaveGone) {
    EXPECT_EQ(Load("<COLLECTION id='a' count='1'/><COLLECTION id='b' count='1'/><PARAM id='got' max='9' exposed='true'/>"
                   "<FOREACH collection_id='a;b'><PARAM id='$a_item_id$.x' max='9' default='4'/></FOREACH>"
                   "<ACTION id='go' type='Script' script='got = a[0].x;' requires='a;a[*].x'/>"),
              "");
    Get<DataModel::ICollection>("b").SetCount(0);
    thread.RunPosted();
    Get<DataModel::Objects::IConstAction>("go").Execute();
    EXPECT_EQ(GetNumber("got"), 4);
    model.Clear();
}

TEST_F(CSkinScriptsTest, ErrorsNameTheScript) {
    std::ofstream(folder / "bad.as") << "void Fail() {\n    missing = 1;\n}\n";
    const std::string problems = Load("<SCRIPT src='bad.as'/>");
    EXPECT_NE(problems.find("Error: No matching symbol 'missing' in " + (folder / "bad.as").string() + "(2:5)\n"), std::string::npos)
        << problems;
}

}
}
