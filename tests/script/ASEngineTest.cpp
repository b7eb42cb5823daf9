#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <thread>

#include "script/ASCommand.h"
#include "script/AngelScript.h"
#include "tests/script/ScriptFixture.h"

namespace Nexel::AngelScriptEngine {
namespace {

using CASEngineTest = CScriptTest;

TEST_F(CASEngineTest, AnEngineWithoutLibraryFailsQuietly) {
    CASEngine empty(&log);
    EXPECT_FALSE(empty.AddScriptSection("a", "int x;"));
    EXPECT_FALSE(empty.Build());
    EXPECT_FALSE(empty.Execute("print(\"x\");"));
    EXPECT_EQ(empty.Compile("print(\"x\");"), nullptr);
    EXPECT_FALSE(empty.LoadExtension("OpenGL"));
    EXPECT_EQ(empty.GetEngine(), nullptr);
    empty.CollectGarbage();
    EXPECT_EQ(TakeMessages(log), "");
}

TEST_F(CASEngineTest, MessagesNameTheirPlace) {
    EXPECT_EQ(Run("print(\"one\"); print(\"\");"), "one\n\n");
    EXPECT_EQ(log.GetCount(), 0);

    EXPECT_EQ(Run("int x = 1;\nunknown();"), "Error: No matching symbol 'unknown' in _LocalScript_(2:1)\n");
    EXPECT_EQ(Run("int x = 0;\nint y = 1 / x;"), "Exception: Divide by zero in _LocalScript_(2:1)\n");
    EXPECT_EQ(Run("int x = 1.5;"), "Warning: Implicit conversion of value is not exact in _LocalScript_(1:9)\n");
    EXPECT_EQ(Run("try { int x = 0; x = 1 / x; } catch { print(\"caught\"); }"), "caught\n");

    EXPECT_TRUE(Run("string s = \"\"\"never ends;").starts_with("Error: "));

    engine.Execute("unknown(); print(\"a\");");
    EXPECT_EQ(log.GetEntry(0).type, Core::IMessageLog::Error);
    engine.Execute("print(\"a\");");
    EXPECT_EQ(log.GetEntry(1).type, Core::IMessageLog::Info);
    EXPECT_EQ(log.GetEntry(1).level, 0u);
}

TEST_F(CASEngineTest, ALogOfTheCallTakesThePlaceOfTheEngines) {
    CoreUtilities::CMemMessageLog other;
    EXPECT_TRUE(engine.Execute("print(\"there\"); exec(\"print(\\\"too\\\");\");", &other));
    EXPECT_TRUE(engine.Execute("print(\"here\");"));
    EXPECT_EQ(TakeMessages(other), "there\ntoo\n");
    EXPECT_EQ(TakeMessages(log), "here\n");
}

TEST_F(CASEngineTest, WithoutALogOnlyPrintingIsSeen) {
    engine.SetMessageLog(nullptr);
    testing::internal::CaptureStdout();
    EXPECT_TRUE(engine.Execute("print(\"%s\"); print(\"\");"));
    EXPECT_FALSE(engine.Execute("unknown();"));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "%s");
}

TEST_F(CASEngineTest, ScriptsSeeTheModule) {
    EXPECT_TRUE(engine.AddScriptSection("first", "int counter = 40; int Twice(int x) { return 2 * x; }"));
    EXPECT_TRUE(engine.AddScriptSection("second", "void Count() { ++counter; }"));
    ASSERT_TRUE(engine.Build());
    EXPECT_EQ(Run("Count(); Count(); print(\"\" + Twice(counter));"), "84\n");

    ASSERT_TRUE(engine.StartNewModule(""));
    EXPECT_EQ(Run("Count();"), "Error: No matching symbol 'Count' in _LocalScript_(1:1)\n");
    EXPECT_TRUE(engine.AddScriptSection("third", "int x = ;"));
    EXPECT_FALSE(engine.Build());
    EXPECT_EQ(TakeMessages(log), "Compiling int x in third(1:5)\n"
                                 "Error: Expected expression value in third(1:9)\nError: Instead found ';' in third(1:9)\n");
}

TEST_F(CASEngineTest, ResultsAreCopied) {
    asIScriptEngine& library = *engine.GetEngine();
    double number = 0;
    EXPECT_TRUE(engine.Evaluate("return 0.25;", &number, asTYPEID_DOUBLE));
    EXPECT_EQ(number, 0.25);

    void* handle = nullptr;
    EXPECT_TRUE(engine.Evaluate("array<int> a = {1, 2}; return a;", &handle, library.GetTypeIdByDecl("array<int>@")));
    ASSERT_TRUE(handle);
    library.ReleaseScriptObject(handle, library.GetTypeInfoByDecl("array<int>"));

    const std::unique_ptr<IASScript> script(engine.Compile("return 7;", asTYPEID_INT32));
    int integer = 0;
    EXPECT_FALSE(script->Evaluate(&number, asTYPEID_DOUBLE));
    EXPECT_EQ(number, 0.25);
    EXPECT_TRUE(script->Evaluate(&integer, asTYPEID_INT32));
    EXPECT_EQ(integer, 7);
    EXPECT_FALSE(engine.Evaluate("int x = 0; return 1 / x;", &integer, asTYPEID_INT32));
    EXPECT_EQ(integer, 7);
}

TEST_F(CASEngineTest, ScriptsRunAndEvaluateText) {
    double level = 2;
    ASSERT_TRUE(engine.RegisterGlobalProperty("double level", &level));
    const struct {
        const char* text;
        const char* messages;
    } cases[] = {
        {"print(\"\" + exec(\"level = 5\") + level);", "true5\n"},
        {"print(\"\" + exec(\"level = \") + level);",
         "Error: Expected expression value in _LocalScript_(2:1)\nError: Instead found ';' in _LocalScript_(2:1)\nfalse5\n"},
        {"double x; eval(\"level + 1\").retrieve(x); print(\"\" + x);", "6\n"},
        {"double x; eval(\"level + 1;\").retrieve(x); print(\"\" + x);", "6\n"},
        {"double x; eval(\"double y = level; return any(y * 2);\").retrieve(x); print(\"\" + x);", "10\n"},
        {"print(\"\" + (eval(\"level; \") is null));",
         "Error: Expected ')' or ',' in _LocalScript_(1:17)\nError: Instead found ';' in _LocalScript_(1:17)\n"
         "Error: Expected expression value in _LocalScript_(1:19)\nError: Instead found ')' in _LocalScript_(1:19)\ntrue\n"},
        {"bytecode@ b = compile(\"level = level + 1;\"); exec(b); exec(b); print(\"\" + level + (eval(b) is null));", "7true\n"},
        {"bytecode@ b = compileEval(\"level * 2\"); level = 4; double x; eval(b).retrieve(x); print(\"\" + x);", "8\n"},
        {"print(\"\" + (compile(\"(\") is null));",
         "Error: Expected expression value in _LocalScript_(2:1)\nError: Instead found ';' in _LocalScript_(2:1)\ntrue\n"},
        {"int before = 3; exec(\"int x = 0; x = 1 / x;\"); print(\"\" + before);",
         "Exception: Divide by zero in _LocalScript_(1:12)\n3\n"},
        {"double x = rand(2, 3); print(\"\" + (x >= 2 && x <= 3 && rand() <= 1));", "true\n"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Run(each.text), each.messages) << each.text;
}

TEST_F(CASEngineTest, CommandsRunTheirScript) {
    CASCommand command;
    EXPECT_FALSE(command.Run());
    command.SetScript(engine.Compile("print(\"run\");"), true);
    command.Execute();
    EXPECT_TRUE(command.Run());
    EXPECT_EQ(TakeMessages(log), "run\nrun\n");
    command.SetScript(engine.Compile("int x = 0; x = 1 / x;"), true);
    EXPECT_FALSE(command.Run());
}

TEST_F(CASEngineTest, IncludesAreFoundBesideTheScript) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(testing::TempDir()) / ("scripts" + std::to_string(getpid()));
    fs::create_directories(folder / "skin/data");
    const auto write = [&](const char* name, const char* text) { std::ofstream(folder / name) << text; };
    write("skin/data/table.as", "#include \"../common.as\"\n[shown] int first = 1, second;");
    write("skin/common.as", "int common = 1;");
    write("skin/main.as", "#include \"data\\table.as\"\nint total = common + first;");

    ASSERT_TRUE(engine.AddScriptFile((folder / "skin/main.as").c_str()));
    EXPECT_TRUE(engine.AddScriptFile((folder / "skin/../skin/common.as").c_str()));
    const std::string missing = folder / "skin/missing.as";
    EXPECT_FALSE(engine.AddScriptFile(missing.c_str()));
    EXPECT_EQ(TakeMessages(log), "Error: Failed to open script file '" + missing + "' in " + missing + "(0:0)\n");
    ASSERT_TRUE(engine.Build());
    EXPECT_EQ(Run("print(\"\" + total);"), "2\n");
    fs::remove_all(folder);
}

TEST_F(CASEngineTest, OnlyEndlessRecursionIsStopped) {
    ASSERT_TRUE(engine.AddScriptSection("a", "int Depth(int n) { return n == 0 ? 0 : 1 + Depth(n - 1); }\n"
                                             "int left; void Nest() { if (--left != 0) exec(\"Nest();\"); }"));
    ASSERT_TRUE(engine.Build());
    EXPECT_EQ(Run("left = 500; Nest(); print(\"\" + left + Depth(50000));"), "050000\n");
    EXPECT_EQ(Run("Depth(-1);"), "Exception: Stack overflow in a(1:20)\n");
    EXPECT_TRUE(Run("Nest();").starts_with("Exception: Too many nested calls"));

    engine.SetMessageLog(nullptr);
    testing::internal::CaptureStderr();
    EXPECT_FALSE(engine.Execute("Depth(-1);"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Exception: Stack overflow in a(1:20)\n");
}

/// In a process of its own, since such an engine's memory is lost.
TEST_F(CASEngineTest, MistakesThatUpsetTheCompilerAreReported) {
    const auto compile = [&] {
        engine.AddScriptSection("a", "int n = 1;");
        engine.Build();
        std::string messages = Run("switch (1) { case n: break; }");
        messages += Run("print(\"\" + n);");
        engine.Initialize();
        engine.AddScriptSection("a", "bool b; int n = b ? 1 : null;");
        if (!engine.Build())
            messages += TakeMessages(log);
        engine.Clear();
        std::fputs(messages.c_str(), stderr);
        std::_Exit(0);
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(compile(), testing::ExitedWithCode(0), "Case expressions must be constants.*\n1\nError: ");
}

TEST_F(CASEngineTest, DeepNestingIsRefused) {
    const auto repeat = [](int count, const char* text) {
        std::string all;
        while (count-- > 0)
            all += text;
        return all;
    };
    const std::string refused = "Error: The script is nested too deeply in _LocalScript_(0:0)\n";
    const int many = 100000;
    EXPECT_EQ(Run("int a = " + repeat(many, "(") + "1" + repeat(many, ")") + ";"), refused);
    EXPECT_EQ(Run("int a; " + repeat(many, "a = ") + "1;"), refused);
    EXPECT_EQ(Run("int a = " + repeat(many, "true ? 1 : ") + "1;"), refused);
    EXPECT_EQ(Run("int a; " + repeat(many, "if (a == 1) a = 2; else ") + "a = 3;"), refused);
    EXPECT_EQ(Run(repeat(many, "if (true) ") + ";"), refused);
    EXPECT_EQ(Run(repeat(many, "{") + repeat(many, "}")), refused);

    // What people write.
    EXPECT_EQ(Run("array<int> a = {" + repeat(20000, "1, ") + "2}; print(\"\" + a.length());"), "20001\n");
    EXPECT_EQ(Run("int a = 0; " + repeat(20000, "a = a + (1 - 0);") + " print(\"\" + a);"), "20000\n");
    EXPECT_EQ(Run("int a = 0; " + repeat(2000, "if (a == 1) { a = 2; } else ") + "{ a = 3; } print(\"\" + a);"), "3\n");

    EXPECT_EQ(Run("int a = 0; a = " + repeat(128, "a == 1 ? 2 : ") + "3; print(\"\" + a);"), "3\n");

    // The deepest that is allowed must fit into the stack of a thread.
    std::thread([&] {
        EXPECT_EQ(Run("int a = " + repeat(790, "(") + "1" + repeat(790, ")") + "; print(\"\" + a);"), "1\n");
        engine.Clear();
    }).join();
}

TEST_F(CASEngineTest, GarbageIsCollected) {
    ASSERT_TRUE(engine.AddScriptSection(
        "a", "int alive = 0; class CSelf { CSelf@ self; CSelf() { @self = this; ++alive; } ~CSelf() { --alive; } }"));
    ASSERT_TRUE(engine.Build());
    EXPECT_EQ(Run("CSelf a; CSelf b; print(\"\" + alive);"), "2\n");
    engine.CollectGarbage();
    EXPECT_EQ(Run("print(\"\" + alive);"), "0\n");
    for (int run = 0; run < 200; ++run) {
        engine.Execute("for (int i = 0; i < 100; ++i) CSelf();");
        int alive = 10000;
        engine.Evaluate("return alive;", &alive, asTYPEID_INT32);
        ASSERT_LT(alive, 2000) << "after run " << run;
    }
}

TEST_F(CASEngineTest, ALongListIsCollectedAtOnce) {
    ASSERT_TRUE(engine.AddScriptSection("a", "int gone; class CLink { CLink@ next; ~CLink() { ++gone; } } CLink@ kept;"));
    ASSERT_TRUE(engine.Build());
    EXPECT_EQ(
        Run("CLink@ first; for (int i = 0; i < 100000; ++i) { CLink link; @link.next = first; @first = link; if (i == 9) @kept = link; }"),
        "");
    EXPECT_EQ(Run("print(\"\" + gone);"), "99990\n");
}

/// Where they may be while no script runs: the library's add-on can only free them while one does.
TEST_F(CASEngineTest, ValuesOfDictionariesCanBeKeptAnywhere) {
    const std::string holder =
        "class CHolder { dictionaryValue value; CHolder@ self; CHolder() { value = \"text\"; } void Call() {} } ";
    const struct {
        std::string globals;
        const char* script;
    } cases[] = {
        {"dictionary d = {{\"k\", \"abc\"}}; auto v = d[\"k\"];", ""},
        {"array<dictionaryValue> a(2);", "a[1] = \"text\";"},
        {holder + "dictionary d; any x; ref r;", "@d[\"k\"] = CHolder(); x.store(CHolder()); @r = CHolder();"},
        {holder + "funcdef void F(); F@ f;", "CHolder h; @f = F(h.Call);"},
        {holder, "for (int i = 0; i < 5000; ++i) { CHolder h; @h.self = h; }"},
        {holder + "int n; class CMaker { ~CMaker() { if (++n < 50) { dictionary d; d.set(\"k\", CMaker()); CHolder h; } } } CMaker m;",
         ""},
    };
    for (const auto& each : cases) {
        engine.AddScriptSection("a", each.globals.c_str());
        EXPECT_TRUE(engine.Build()) << each.globals;
        EXPECT_EQ(Run(each.script), "") << each.globals;
        engine.CollectGarbage();
        engine.StartNewModule("");
        engine.AddScriptSection("a", each.globals.c_str());
        EXPECT_TRUE(engine.Build()) << each.globals;
        engine.Initialize();
    }
    engine.AddScriptSection("a", cases[0].globals.c_str());
    EXPECT_TRUE(engine.Build() && engine.Build());
}

struct CClearEngine : Core::ICommand {
    void Execute() override { engine.reset(); }
    std::unique_ptr<CASEngine> engine;
};

TEST_F(CASEngineTest, AScriptMayDeleteItsEngine) {
    CClearEngine clear;
    clear.engine = std::make_unique<CASEngine>(&log);
    ASSERT_TRUE(clear.engine->Initialize());
    ASSERT_GE(clear.engine->GetEngine()->RegisterGlobalFunction("void deleteEngine()", asMETHOD(CClearEngine, Execute),
                                                                asCALL_THISCALL_ASGLOBAL, &clear),
              0);
    clear.engine->AddScriptSection("a", "dictionaryValue kept = \"text\";");
    ASSERT_TRUE(clear.engine->Build());
    CASCommand command(clear.engine->Compile("string s = string(kept); print(\"a\"); deleteEngine(); print(s);"), true);
    testing::internal::CaptureStdout();
    EXPECT_TRUE(command.Run());
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "text");
    EXPECT_EQ(TakeMessages(log), "a\n");
    EXPECT_FALSE(command.Run());
}

TEST_F(CASEngineTest, ScriptsOutliveTheirEngineButDoNothing) {
    ASSERT_TRUE(engine.AddScriptSection("a", "bytecode@ kept = compile(\"print(\\\"x\\\");\");"));
    ASSERT_TRUE(engine.Build());
    const std::unique_ptr<IASScript> script(engine.Compile("exec(kept);"));
    EXPECT_TRUE(script->Execute());
    ASSERT_TRUE(engine.Initialize());
    EXPECT_FALSE(script->Execute());
    EXPECT_EQ(TakeMessages(log), "x\n");
}

TEST_F(CASEngineTest, EnginesCallEachOther) {
    CASEngine other(&log);
    ASSERT_TRUE(other.Initialize());
    CASCommand inner(engine.Compile("print(\"innermost\");"), true);
    ASSERT_GE(other.GetEngine()->RegisterGlobalFunction("bool back()", asMETHOD(CASCommand, Run), asCALL_THISCALL_ASGLOBAL, &inner),
              0);
    CASCommand middle(other.Compile("print(\"\" + back());"), true);
    ASSERT_GE(engine.GetEngine()->RegisterGlobalFunction("bool there()", asMETHOD(CASCommand, Run), asCALL_THISCALL_ASGLOBAL, &middle),
              0);
    EXPECT_EQ(Run("int x = 5; bool ok = there(); print(\"\" + ok + x);"), "innermost\ntrue\ntrue5\n");
}

}
}
