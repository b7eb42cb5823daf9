#include "script/ASAppScriptEngine.h"

#include "core/EventProvider.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureSurface.h"
#include "math/AffineFunction.h"
#include "SkinEngine/model/SkinCollection.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/SkinEngine/model/TestItemFactory.h"
#include "tests/core/LambdaCommand.h"

namespace Nexel::AppEngineAngelScript {
namespace {

using namespace DataModel::Objects;
using AppEngine::TakeMessages;

class CASAppScriptEngineTest : public AppEngine::CModelTest {
protected:
    CASAppScriptEngineTest() {
        AddGain("dsp.gain");
        AddGain("dsp.ratio");
        auto* level = new CCaptureParam;
        level->GetWritableInfo() = CParamInfo(2, 0, 100, 0, "Level", "dB", "");
        level->SetValue(12.5);
        model.AddConstParam("dsp.level", level, nullptr, true);
        model.AddString("title", new CCaptureString, nullptr, true);
        model.AddConstString("version", new CConstCaptureString("2.0"), nullptr, true);
        model.AddCurve("curve", new CCaptureCurve, nullptr, true);
        model.AddConstCurve("response", new CConstCaptureCurve(new Math::CAffineFunction(3, 1)), nullptr, true);
        model.AddSurface("surface", new CCaptureSurface, nullptr, true);
        model.AddActionLink("actions.reset", new CAction(&reset), nullptr, true);
        model.AddEvent("fired", &fired, nullptr, false);
        knobs = new AppEngine::CSkinCollection("knobs");
        model.AddCollection("knobs", knobs, nullptr, true);
        knobs->SetItemFactory(std::make_unique<AppEngine::CTestItemFactory>(model, itemEvents));
        knobs->SetCount(2);
        EXPECT_TRUE(engine->Initialize());
    }

    ~CASAppScriptEngineTest() override {
        engine.reset();
        model.Clear();
    }

    bool Publish() {
        engine->DeclareObjects(model.GetObjects());
        engine->PublishObjects(model.GetObjects());
        return engine->Build(&log);
    }

    /// Compiles the text as a command of its own, runs it, and gives what was printed and reported.
    std::string Run(const char* text, const char* owner = "") {
        auto* command = static_cast<AngelScriptEngine::CASCommand*>(engine->CreateCommand(text, owner));
        engine->Build(&log);
        testing::internal::CaptureStdout();
        const bool ok = command->Run();
        return testing::internal::GetCapturedStdout() + TakeMessages(log) + (ok ? "" : "failed");
    }

    int resets = 0;
    Tests::CLambdaCommand reset{[this] { ++resets; }};
    Core::CEventProvider fired;
    AppEngine::CSkinCollection* knobs;
    std::string itemEvents;
    std::unique_ptr<CASAppScriptEngine> engine = std::make_unique<CASAppScriptEngine>();
};

TEST_F(CASAppScriptEngineTest, ScriptsReadAndChangeTheModel) {
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    const struct {
        const char* script;
        const char* output;
    } cases[] = {
        {"dsp.gain = 2; print('' + dsp.gain);", "2"},
        {"dsp.gain = 100; print('' + dsp.gain);", "24"},
        {"dsp.gain = true; dsp.ratio = false; print('' + dsp.gain + dsp.ratio);", "10"},
        {"dsp.gain = 2; dsp.ratio = dsp.gain++; print('' + dsp.gain + dsp.ratio); dsp.gain--; print('' + dsp.gain);", "332"},
        {"dsp.gain = 2; dsp.gain += 4; dsp.gain -= 1; dsp.gain *= 3; dsp.gain /= 2; print('' + dsp.gain);", "7.5"},
        {"dsp.gain = 2; print('' + (dsp.gain + 1) + (dsp.gain - 1) + (dsp.gain * 4) + (dsp.gain / 4));", "3180.5"},
        {"dsp.gain = 2; dsp.ratio = 3; print('' + (dsp.gain + dsp.ratio) + (1 + dsp.ratio) + (dsp.gain < 2.5));", "54true"},
        {"dsp.ratio = 0; dsp.gain /= dsp.ratio; print('' + dsp.gain);", "24"},
        {"double x = dsp.level; print('' + x + dsp.gain.max + dsp.gain.unit);", "12.524dB"},
        {"dsp.gain = 3; dsp.gain.defaultValue = 5; print('' + dsp.gain.defaultValue);", "5"},
        {"title = 'Com'; title += 'pressor'; title += version; print(title + '!' + title.length);", "Compressor2.0!13"},
        {"title = version; print(title + version); string s = title; print(s + (title + 'x'));", "2.02.02.02.0x"},
        {"print('' + curve(2) + response(2)); curve = response; print('' + curve(2));", "277"},
        {"print('' + surface(2, 4));", "3"},
        {"actions.reset(); actions.reset();", ""},
        {"knobs[0] = 7; knobs[1] = knobs[0] + 1; print('' + knobs[0] + knobs[1]);", "78"},
        {"Nx::Param@ p = knobs[1]; p = 4; Nx::ConstParam@ c = knobs[1]; Nx::Object@ o = dsp; print('' + c);", "4"},
    };
    for (const auto& each : cases) {
        std::string script = each.script;
        std::replace(script.begin(), script.end(), '\'', '"');
        EXPECT_EQ(Run(script.c_str()), each.output) << each.script;
    }
    EXPECT_EQ(resets, 2);
    EXPECT_EQ(GetText("title"), "2.0");
    EXPECT_EQ(GetNumber("knobs[1]"), 4);

    EXPECT_EQ(Run("dsp.level = 1;"),
              "Error: Can't implicitly convert from 'const int' to 'Nx::_ConstParam_Class18&'. in _LocalScript_(1:13)\nfailed");
}

TEST_F(CASAppScriptEngineTest, FunctionsTakeObjects) {
    ASSERT_TRUE(engine->AddScriptSection("lib",
                                         "void Double(Nx::Param& p) { p *= 2; } double Read(const Nx::ConstParam& p) { return p; }"
                                         "string Name(Nx::ConstString& s) { return s; }",
                                         &log));
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    EXPECT_EQ(Run("dsp.gain = 3; Double(dsp.gain); print(\"\" + Read(dsp.gain) + Read(dsp.level) + Name(version));"), "612.52.0");
}

TEST_F(CASAppScriptEngineTest, ThisIsTheOwner) {
    ASSERT_TRUE(Publish());
    EXPECT_EQ(Run("this = 5; double this_ = this; double mythis = 1; print(\"\" + this_ + this);", "dsp.gain"), "55");
    EXPECT_EQ(Run("this = 6; print(\"\" + this);", "dsp.gain.default"), "6");
    EXPECT_EQ(Run("this = 5;"), "Error: No matching symbol 'this' in _LocalScript_(1:1)\nfailed");
}

TEST_F(CASAppScriptEngineTest, CommandsWaitForTheBuild) {
    auto& good = static_cast<AngelScriptEngine::CASCommand&>(*engine->CreateCommand("dsp.gain = 3;", nullptr));
    auto& bad = static_cast<AngelScriptEngine::CASCommand&>(*engine->CreateCommand("dsp.gain = ;", nullptr));
    EXPECT_FALSE(good.Run());
    EXPECT_FALSE(Publish());
    EXPECT_EQ(TakeMessages(log),
              "Error: Expected expression value in _LocalScript_(1:12)\nError: Instead found ';' in _LocalScript_(1:12)\n");
    EXPECT_TRUE(good.Run());
    EXPECT_FALSE(bad.Run());
    EXPECT_EQ(GetNumber("dsp.gain"), 3);

    engine->Disconnect();
    EXPECT_FALSE(good.Run());
    EXPECT_EQ(Run("print(\"x\");"), "failed");
}

TEST_F(CASAppScriptEngineTest, ItemsComeAndGo) {
    ASSERT_TRUE(engine->AddScriptSection("kept", "Nx::Param@ kept;", &log));
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    knobs->SetCount(3);
    EXPECT_EQ(Run("@kept = knobs[2]; kept = 9; print(\"\" + knobs[2]);"), "9");
    knobs->SetCount(1);
    EXPECT_EQ(Run("kept = 1;"), "failed");
    EXPECT_EQ(Run("print(\"\" + knobs[1]);"), "failed");
    EXPECT_EQ(Run("knobs[0] = 4; print(\"\" + knobs[0]);"), "4");
    knobs->SetCount(2);
    EXPECT_EQ(Run("print(\"\" + knobs[0] + knobs[1]); try { kept = 1; } catch { print(\"dead\"); }"), "40dead");
}

TEST_F(CASAppScriptEngineTest, AScriptMayRemoveTheItemThatItUses) {
    Tests::CLambdaCommand shrink([this] { knobs->SetCount(1); });
    ASSERT_TRUE(engine->AddScriptSection("lib", "double Shrink() { dsp.ratio += 1; return 5; }", &log));
    ASSERT_TRUE(Publish());
    Get<DataModel::ICaptureParam>("dsp.ratio").GetValueChangedEvent().AddListener(shrink);
    EXPECT_EQ(Run("knobs[1].opAssign(Shrink());"), "failed");
    EXPECT_EQ(Run("print(\"\" + knobs[0]);"), "0");
}

TEST_F(CASAppScriptEngineTest, EventsRunFunctionsWithinScripts) {
    Tests::CLambdaCommand fire([this] { fired.Notify(); });
    Get<DataModel::ICaptureParam>("dsp.ratio").GetValueChangedEvent().AddListener(fire);
    ASSERT_TRUE(engine->AddScriptSection("events",
                                         "int a = 0, b = 0; void A() { ++a; } void B() { ++b; fired -= B; fired += A; }"
                                         "class C { int count = 0; void M() { ++count; } } C c;"
                                         "void Fire() { dsp.ratio += 1; }",
                                         &log));
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    const char* reset = "a = 0; b = 0; ";
    EXPECT_EQ(Run("fired += A; Fire(); print(\"\" + a);"), "1");
    fired.Notify();
    EXPECT_EQ(Run("print(\"\" + a);"), "1") << "no script was running";
    EXPECT_EQ(
        Run("fired += A; Fire(); print(\"\" + a); fired -= A; Fire(); print(\"\" + a); fired -= B; fired -= A; Fire(); print(\"\" + a);"),
        "344");
    EXPECT_EQ(Run((std::string(reset) + "fired += B; Fire(); Fire(); print(\"\" + a + b); fired -= A;").c_str()), "11");
    EXPECT_EQ(
        Run("Nx::CallbackFunc@ f = Nx::CallbackFunc(c.M); fired += f; Fire(); fired -= Nx::CallbackFunc(c.M); Fire(); print(\"\" + c.count);"),
        "1");
    EXPECT_EQ(Run("fired += null; fired -= null; print(\"ok\");"), "ok");
    EXPECT_EQ(Run("Nx::Event@ e = fired; e += A; a = 0; Fire(); print(\"\" + a);"), "1");
}

TEST_F(CASAppScriptEngineTest, AScriptMayEndItsEngine) {
    auto end = std::make_unique<Tests::CLambdaCommand>([this] { engine.reset(); });
    Get<DataModel::ICaptureParam>("dsp.ratio").GetValueChangedEvent().AddListener(*end);
    ASSERT_TRUE(Publish());
    Core::ICommand* command = engine->CreateCommand("dsp.ratio += 1; dsp.gain = 7;", "");
    ASSERT_TRUE(engine->Build(&log));
    command->Execute();
    EXPECT_FALSE(engine);
    EXPECT_EQ(GetNumber("dsp.gain"), 0);
}

TEST_F(CASAppScriptEngineTest, WhatScriptsLeaveBehindFindsTheObjectsDead) {
    ASSERT_TRUE(engine->AddScriptSection("last",
                                         "class CLast { CLast@ self; CLast() { @self = this; }"
                                         "~CLast() { try { dsp.gain = 7; } catch { print(\"dead\"); } } } CLast last;",
                                         &log));
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    testing::internal::CaptureStdout();
    engine->Disconnect();
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "dead");
    EXPECT_EQ(GetNumber("dsp.gain"), 0);
}

TEST_F(CASAppScriptEngineTest, NamesThatScriptsCannotUseDoNoHarm) {
    for (const char* name : {"print", "string", "array", "floor", "Nx", "2nd", "for", "a b", "x.for", "x.y-z", "dsp.gain.opAdd",
                             "x.ok", "w[0", "w[0]x", "w.[0]", "e..f", "GL_LINE"})
        model.GetObjects().AddObject(name, model.GetObjects().GetObject("dsp.ratio"), false);
    model.AddCollection("empty", new AppEngine::CSkinCollection("empty"), nullptr, true);
    engine->LoadExtension("OpenGL");
    ASSERT_TRUE(Publish()) << TakeMessages(log);
    EXPECT_EQ(Run("x.ok = 3; e.f += 1; print(\"\" + x.ok + floor(2.5) + GL_LINE);"), "426913");
}

TEST_F(CASAppScriptEngineTest, OnlyWhatWasDeclaredIsSeen) {
    AppEngine::CDynamicObjectsDictionary declared, published;
    const auto add = [&](auto& dictionary, const char* name, const char* object) {
        dictionary.AddObject(name, model.GetObjects().GetObject(object), false);
    };
    add(declared, "a.number", "dsp.gain");
    add(declared, "a.text", "dsp.gain");
    add(declared, "a.gone", "dsp.gain");
    add(declared, "rows[0].x", "dsp.gain");
    add(declared, "rows", "knobs");
    add(published, "a.number", "dsp.gain");
    add(published, "a.text", "title");
    add(published, "a.added", "dsp.ratio");
    add(published, "rows[0].y", "dsp.gain");
    add(published, "rows[1].x", "dsp.ratio");
    add(published, "rows[3].x", "dsp.ratio");
    add(published, "rows", "knobs");
    engine->DeclareObjects(declared);
    engine->PublishObjects(published);
    ASSERT_TRUE(engine->Build(&log)) << TakeMessages(log);
    EXPECT_EQ(Run("a.number = 3; rows[1].x = 4; print(\"\" + a.number + rows[1].x);"), "34");
    for (const char* script : {"a.text = 1;", "a.gone = 1;", "rows[0].x = 1;", "rows[2].x = 1;", "rows[4].x = 1;"})
        EXPECT_EQ(Run(script), "failed") << script;
    engine->Disconnect();
}

}
}
