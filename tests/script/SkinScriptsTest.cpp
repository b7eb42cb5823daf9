#include "core/FileContent.h"
#include "gui/osx/opengl/OpenGLWidget.h"
#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

/// Whole skins with their scripts, as their users have them.
class SkinScripts : public Skin {
protected:
    static std::string Action(const std::string& id, const std::string& script) {
        return "<ACTION id='" + id + "' type='Script' exposed='true' script='" + script + "'/>";
    }
    static std::string Param(const std::string& id) { return "<PARAM id='" + id + "' max='10000' exposed='true'/>"; }

    void Run(const char* action) { Find<DataModel::Objects::IConstAction>(action)->Execute(); }
    std::string GetText(const char* name) { return Find<DataModel::IConstCaptureString>(name)->GetValue(); }
};

TEST_F(SkinScripts, FollowTheModel) {
    files.Write("link.as",
                "void Link(double x) { output.value = 2 * x; for (uint i = 0; i < uint(rows.count); ++i) rows[i].level = x + i; }");
    ASSERT_EQ(Load("<MODEL><SCRIPT src='link.as' requires='output.value;rows;rows.count;rows[*].level'/>"
                   "<PARAM id='output.value' max='100'/>"
                   "<PARAM id='input' max='100' exposed='true' on_value_changed_script='Link(this);'/>"
                   "<STRING id='state' exposed='true' default='idle'/>" +
                   Action("go", "state = \"gone\";") +
                   "<COLLECTION id='rows' count='2'><PARAM id='$item_id$.level' max='100'/></COLLECTION></MODEL>"),
              "");
    SetNumber("input", 7);
    EXPECT_EQ(GetNumber("output.value"), 14);
    EXPECT_EQ(GetNumber("rows[1].level"), 8);
    Run("go");
    EXPECT_EQ(GetText("state"), "gone");

    SetNumber("rows.count", 4);
    SetNumber("input", 10);
    EXPECT_EQ(GetNumber("rows[3].level"), 13);
    SetNumber("rows.count", 1);
    SetNumber("input", 20);
    EXPECT_EQ(GetNumber("rows[0].level"), 20);
}

/// The item of a FOREACH goes, but not the one under whose name scripts know its object.
TEST_F(SkinScripts, ScriptsKeepTheObjectsOfItemsThatHaveGone) {
    EXPECT_EQ(Load("<MODEL><COLLECTION id='a' count='1'/><COLLECTION id='b' count='1' persistent='true'/>"
                   "<FOREACH collection_id='a;b'><PARAM id='$a_item_id$.x' max='9' default='4'/></FOREACH>"
                   "<PARAM id='got' max='9' exposed='true'/>"
                   "<ACTION id='go' type='Script' script='got = a[0].x;' requires='a;a[*].x' exposed='true'/></MODEL>"),
              "");
    SetNumber("b.count", 0);
    thread.RunPosted();
    Find<DataModel::Objects::IConstAction>("go")->Execute();
    EXPECT_EQ(GetNumber("got"), 4);
}

TEST_F(SkinScripts, ErrorsNameTheScript) {
    const std::string path = files.Write("bad.as", "void Fail() {\n    missing = 1;\n}\n");
    const std::string problems = Load("<MODEL><SCRIPT src='bad.as'/></MODEL>");
    EXPECT_NE(problems.find("Error: No matching symbol 'missing' in " + path + "(2:5)\n"), std::string::npos) << problems;
}

TEST_F(SkinScripts, WriteAndReadFiles) {
    Graphics::CImageFiles elsewhere;
    const std::string path = elsewhere.Write("notes.txt", "old"), open = "file f; f.open(\"" + path + "\", ";
    ASSERT_EQ(Load("<MODEL><STRING id='text' exposed='true'/>" + Action("write", open + "\"w\"); f.writeString(\"0123456789\");") +
                   Action("append", open + "\"a\"); f.writeString(\"abcdefghij\");") +
                   Action("read", open + "\"r\"); string s; while (!f.isEndOfFile()) s += f.readString(10); text = s;") + "</MODEL>"),
              "");
    for (const char* action : {"write", "append", "read"})
        Run(action);
    std::string content;
    EXPECT_TRUE(System::ReadFileContent(path.c_str(), content));
    EXPECT_EQ(content, "0123456789abcdefghij");
    EXPECT_EQ(GetText("text"), content);
}

TEST_F(SkinScripts, FunctionsOutliveTheTextThatMadeThem) {
    files.Write("kept.as",
                "int step = 1; Nx::CallbackFunc@ handle; array<Nx::CallbackFunc@> list; dictionary table; any box; ref other;"
                "class CHolder { CHolder@ self; Nx::CallbackFunc@ call; void Call() { call(); } ~CHolder() { call(); } }");
    const struct {
        std::string keep;
        const char* call;
    } cases[] = {
        {"input.value_changed += f;", "input++;"},
        {"rows[1].level.value_changed += f;", "rows[1].level++; rows.count = 0;"},
        {"@handle = f;", "handle();"},
        {"@handle = function() { @handle = function() { @handle = null; calls += step; }; };", "handle(); Churn(); handle();"},
        {"list.insertLast(f);", "list[0]();"},
        {"table.set(string(), @f);", "cast<Nx::CallbackFunc>(table[string()])();"},
        {"box.store(@f);", "box.retrieve(@handle); handle();"},
        {"@other = f;", "cast<Nx::CallbackFunc>(other)();"},
        {"CHolder h; @h.self = h; @h.call = f; input.value_changed += Nx::CallbackFunc(h.Call);", "input++;"},
    };
    const auto escape = [](std::string text) {
        for (std::size_t at; (at = text.find('<')) != text.npos;)
            text.replace(at, 1, "&lt;");
        return text;
    };
    files.Write("churn.as", "void Churn() { for (int i = 0; i < 20; ++i) exec(\"step;\"); }");
    for (const auto& each : cases) {
        const std::string text = "Nx::CallbackFunc@ f = function() { calls += step; }; " + each.keep;
        for (const std::string& keep : {text, "exec(\"" + text + "\");", "exec(compile(\"" + text + "\"));"}) {
            ASSERT_EQ(Load("<MODEL><SCRIPT src='churn.as'/>"
                           "<SCRIPT src='kept.as' requires='input.value_changed;rows;rows.count;rows[*].level.value_changed'/>"
                           "<COLLECTION id='rows' count='2'><PARAM id='$item_id$.level' max='9'/></COLLECTION>" +
                           Param("input") + Param("calls") + Action("keep", keep) + Action("call", "Churn();" + escape(each.call)) +
                           "</MODEL>"),
                      "")
                << keep;
            Run("keep");
            Run("call");
            EXPECT_EQ(GetNumber("calls"), 1) << keep;
        }
    }
}

/// The last reference to such an object goes with the item, while a script of another section runs or none.
TEST_F(SkinScripts, ItemsMayHoldTheObjectsOfScripts) {
    files.Write("holder.as", "class CHolder { dictionaryValue text; CHolder() { text = \"kept\"; } void Call() { calls++; } }");
    for (const bool byScript : {false, true}) {
        ASSERT_EQ(Load("<MODEL><SCRIPT src='holder.as' requires='rows;rows.count;rows[*].level.value_changed'/>"
                       "<COLLECTION id='rows' count='1'><PARAM id='$item_id$.level' max='9'/></COLLECTION>" +
                       Param("calls") +
                       Action("keep", "CHolder h; rows[0].level.value_changed += Nx::CallbackFunc(h.Call); rows[0].level++;") +
                       "</MODEL><MODEL>" + Action("remove", "rows.count = 0;") + "</MODEL>"),
                  "");
        Run("keep");
        EXPECT_EQ(GetNumber("calls"), 1);
        if (byScript)
            Run("remove");
        else
            SetNumber("rows.count", 0);
        thread.RunPosted();
    }
}

TEST_F(SkinScripts, EachSectionHasItsOwn) {
    files.Write("clicks.as", "int clicks; int Click() { return ++clicks; }");
    const auto section = [](const std::string& id) {
        return "<MODEL><SCRIPT src='clicks.as'/>" + Param(id) + Action(id + "_click", id + " = Click();") + "</MODEL>";
    };
    ASSERT_EQ(Load(section("a") + section("b") + "<TEMPLATE id='COUNTER' name=''>" + section("$name$") +
                   "</TEMPLATE><COUNTER name='c'/><COUNTER name='d'/>"),
              "");
    for (const char* action : {"a_click", "b_click", "b_click", "c_click", "d_click", "c_click", "c_click"})
        Run(action);
    EXPECT_EQ(GetNumber("a"), 1);
    EXPECT_EQ(GetNumber("b"), 2);
    EXPECT_EQ(GetNumber("c"), 3);
    EXPECT_EQ(GetNumber("d"), 1);
}

TEST_F(SkinScripts, SectionsMeetInTheModelInAnyOrder) {
    ASSERT_EQ(Load("<PARAM_TEXT param_id='late'/><MODEL><EXPOSED_OBJECTS object_ids='late.value_changed;row.h_margin'/>" +
                   Action("listen", "late.value_changed += function() { row.h_margin = late + 1; };") + "</MODEL><MODEL>" +
                   Param("late") + Action("change", "late = 4;") + "</MODEL><ROW id='row'/>"),
              "");
    Run("listen");
    Run("change");
    EXPECT_EQ(GetNumber("row.h_margin"), 5);
}

TEST_F(SkinScripts, Draw) {
    files.Write("fill.as",
                "void Fill(float red, float blue) { glDisable(GL_LIGHTING); glColor3f(red, 0, blue); glRectf(-9, -9, 9, 9); }");
    files.Write("other.as", "int clicks;");
    const std::string fill = "<MODEL><SCRIPT src='fill.as'/><EXPOSED_OBJECTS object_ids='view.version;object.Invalidate'/>" +
                             Param("blue") + Action("redraw", "object.Invalidate();") + "</MODEL>",
                      other = "<MODEL><SCRIPT src='other.as'/></MODEL>",
                      view = "<VIEW_3D id='view' width='50' height='50'>"
                             "<GL_OBJECT_3D id='object' render_script='Fill(1 - blue, blue);'/></VIEW_3D>";
    EXPECT_EQ(Load(other + view), "E Error: No matching symbol 'Fill' in _LocalScript_(1:1)\nE Fatal error: skin parsing failed");

    for (const std::string& skin : {fill + view, view + fill, fill + other + view, other + view + other + fill}) {
        ASSERT_EQ(Load(skin), "") << skin;
        if (GetText("view.version").empty())
            GTEST_SKIP() << "this machine has no OpenGL";
        const auto getColor = [&] {
            return driver.GetPixel(dynamic_cast<GUI::OpenGL::COpenGLWidget&>(*data.GetNativeWidgets()[1]).GetNativeHandle(), 25, 25) &
                   0xFFFFFF;
        };
        EXPECT_EQ(getColor(), 0xFF0000u) << skin;
        SetNumber("blue", 1);
        Run("redraw");
        driver.RunUntilIdle();
        EXPECT_EQ(getColor(), 0x0000FFu) << skin;
    }
}

TEST_F(SkinScripts, DrawWithTheSectionThatFollows) {
    files.Write("fill.as", "void Color() { glDisable(GL_LIGHTING); glColor3f($color$); } void Fill() { glRectf(-9, -9, 9, 9); }");
    files.Write("other.as", "void Other() {}");
    const std::string view = "<VIEW_3D width='50' height='50'><GL_OBJECT_3D render_script='Color(); Fill();'/></VIEW_3D>",
                      fill = "<MODEL><SCRIPT src='fill.as' preprocess='true'/></MODEL>",
                      other = "<MODEL><SCRIPT src='other.as'/></MODEL>",
                      disc = "<TEMPLATE id='FILL' color=''>" + fill + "</TEMPLATE><TEMPLATE id='DISC' color=''>" + view +
                             "<MODEL/><FILL color='$color$'/></TEMPLATE>"
                             "<TEMPLATE id='LATE_DISC' color=''><FILL color='$color$'/>" +
                             view + "</TEMPLATE>";
    const struct {
        std::string skin;
        std::vector<unsigned> colors;
    } cases[] = {
        {"<DISC color='1, 0, 0'/><DISC color='0, 1, 0'/><DISC color='0, 0, 1'/>", {0xFF0000, 0x00FF00, 0x0000FF}},
        {"<LATE_DISC color='1, 0, 0'/><LATE_DISC color='0, 1, 0'/><LATE_DISC color='0, 0, 1'/>", {0xFF0000, 0x00FF00, 0x0000FF}},
        {"<FILL color='1, 0, 0'/>" + view + other + view + "<FILL color='0, 0, 1'/>" + view, {0xFF0000, 0x0000FF, 0x0000FF}},
    };
    for (const auto& each : cases) {
        ASSERT_EQ(Load(disc + each.skin), "") << each.skin;
        for (std::size_t index = 0; index < each.colors.size(); ++index) {
            auto& widget = dynamic_cast<GUI::OpenGL::COpenGLWidget&>(*data.GetNativeWidgets()[int(index) + 1]);
            if (!*widget.GetGLVersion())
                GTEST_SKIP() << "this machine has no OpenGL";
            EXPECT_EQ(driver.GetPixel(widget.GetNativeHandle(), 25, 25) & 0xFFFFFF, each.colors[index]) << index << each.skin;
        }
    }
}

}
}
