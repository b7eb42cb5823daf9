#include "SkinEngine/SkinModelFactory.h"

#include <filesystem>
#include <fstream>

#include "SkinEngine/IAppScriptEngine.h"
#include "SkinEngine/SkinParser.h"
#include "core/Capture.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamAnimation.h"
#include "math/FunctionsLibrary.h"
#include "tests/SkinEngine/model/ModelFixture.h"
#include "tests/core/CommaLocale.h"
#include "tests/core/LambdaCommand.h"
#include "tests/core/Opener.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;

class SkinModelFactory : public CModelTest {
protected:
    /// Only errors and warnings.
    std::string TakeProblems() {
        std::string problems;
        for (int index = 0; index < log.GetEntryCount(); ++index)
            if (log.GetEntry(index).type <= Core::IMessageLog::Warning)
                problems += log.GetEntry(index).text.GetString() + std::string("\n");
        log.Clear();
        return problems;
    }

    /// Every object is made. Answers what was reported.
    std::string Parse(const std::string& elements, bool onlyUsed = false) {
        const bool ok = factory.ParseText(("<MODEL>" + elements + "</MODEL>").c_str(), onlyUsed);
        const std::string problems = TakeProblems();
        EXPECT_EQ(ok, problems.find("Fatal error: model parsing failed") == std::string::npos);
        return problems;
    }
    void Set(const std::string& name, double value) { Get<ICaptureParam>(name).SetValue(value); }
    void SetText(const std::string& name, const char* value) { Get<ICaptureString>(name).SetValue(value); }
    double GetCurve(const std::string& name, double x) { return Get<IConstCaptureCurve>(name).GetValue().GetValue(x); }
    double GetSurface(const std::string& name, double x, double y) {
        return Get<IConstCaptureSurface>(name).GetValue().GetValue(x, y);
    }
    std::string ShowValue(const std::string& name) {
        const IConstCaptureParam& param = Get<IConstCaptureParam>(name);
        char* text = nullptr;
        param.GetInfo().GetValueToText().ValueToText(param.GetValue(), text);
        return Core::CCharString(text, true).GetString();
    }
    bool Exists(const std::string& name) { return model.GetObjects().GetObject(name.c_str()); }

    CSkinParser parser{log};
    CSkinModelFactory factory{log, parser, model};
};

TEST_F(SkinModelFactory, DescribesParameters) {
    const CCommaLocale locale;
    EXPECT_EQ(Parse("<PARAM id='gain' min='-24.5' max='24' default='1.5' unit='dB' name='Gain' comment='Level'"
                    " value_format='+.2' content='{value} dB'/>"
                    "<PARAM id='on' type='boolean' default='1'/>"
                    "<PARAM id='mode' type='enumeration' enum_values='Peak;RMS;Both' default='1'/>"
                    "<PARAM id='from1' type='enumeration' min='1' max='5' enum_values='a;b' default='2'/>"
                    "<PARAM id='odd' min='0' max='9' default='3' value_format='%n'/>"
                    "<PARAM id='evil' max='9' default='3' value_format='.1f%s%n%' content='%s%n{value}'/>"),
              "the number of values in the enumeration list is different from specified min/max range\n"
              "PARAM, '%n' : Invalid value format. Using default.\n");
    const IConstParamInfo& gain = Get<IConstCaptureParam>("gain").GetInfo();
    EXPECT_EQ(gain.GetMin(), -24.5);
    EXPECT_EQ(gain.GetMax(), 24);
    EXPECT_STREQ(gain.GetUnit(), "dB");
    EXPECT_STREQ(gain.GetName(), "Gain");
    EXPECT_STREQ(gain.GetComment(), "Level");
    EXPECT_EQ(GetNumber("gain"), 1.5);
    EXPECT_EQ(GetNumber("on"), 1);
    EXPECT_EQ(Get<IConstCaptureParam>("mode").GetInfo().GetMax(), 2);
    EXPECT_EQ(Get<IConstCaptureParam>("from1").GetInfo().GetMax(), 2);
    EXPECT_EQ(ShowValue("mode"), "RMS");
    EXPECT_EQ(ShowValue("from1"), "b");
    EXPECT_EQ(ShowValue("evil"), "%s%n" + std::string("3") + std::localeconv()->decimal_point + "00");

    // The labels are an object themselves.
    SetText("mode.enum_values", "A;B;C");
    EXPECT_EQ(ShowValue("mode"), "B");
}

TEST_F(SkinModelFactory, ComputesFormulas) {
    EXPECT_EQ(Parse("<FORMULA_PARAM id='sum' formula='a+2*b+c(3)+s(1,2)'/>"
                    "<FORMULA_CURVE id='fc' formula='a*t+c(t)' variable='t'/>"
                    "<FORMULA_SURFACE id='fs' formula='a*x-y'/>"
                    "<PARAM id='a' max='10' default='1'/><PARAM id='b' max='10' default='2'/>"
                    "<CURVE id='c' y_max='9' y_default='0.5'/><SURFACE id='s' z_max='9' z_default='4'/>"
                    "<CURVE_VALUE_PARAM id='cv' curve_id='fc' x_param_id='b'/>"
                    "<SURFACE_VALUE_PARAM id='sv' surface_id='fs' x_param_id='a' y_param_id='b'/>"),
              "");
    EXPECT_EQ(GetNumber("sum"), 1 + 4 + 0.5 + 4);
    EXPECT_EQ(GetCurve("fc", 3), 3.5);
    EXPECT_EQ(GetSurface("fs", 5, 1), 4);
    EXPECT_EQ(GetNumber("cv"), 2.5);
    EXPECT_EQ(GetNumber("sv"), -1);

    CEventCounter changes(Get<IConstCaptureParam>("sum").GetValueChangedEvent());
    Set("a", 3);
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(GetNumber("sum"), 3 + 4 + 0.5 + 4);
    EXPECT_EQ(GetNumber("cv"), 6.5);

    // A gesture lasts as long as one on any of its sources.
    IConstCaptureParam& sum = Get<IConstCaptureParam>("sum");
    CEventCounter begins(sum.GetBeginCaptureEvent()), ends(sum.GetEndCaptureEvent());
    Get<ICaptureParam>("a").BeginCapture();
    Get<ICaptureParam>("b").BeginCapture();
    Get<ICaptureParam>("a").EndCapture();
    EXPECT_TRUE(sum.IsCaptured());
    Get<ICaptureParam>("b").EndCapture();
    EXPECT_FALSE(sum.IsCaptured());
    EXPECT_EQ(begins.Take(), 1);
    EXPECT_EQ(ends.Take(), 1);
}

TEST_F(SkinModelFactory, LinksObjects) {
    EXPECT_EQ(
        Parse("<PARAM_LINK from='a' to='b' formula='2*x'/>"
              "<PARAM_LINK id='held' from='a' to='c' trigger_condition='modify'/>"
              "<PARAM_LINK id='off' from='a' to='d' enabled='false' mode='diff'/>"
              "<PARAM_MULTI_LINK from='a;b' to='max;max2' mux_function='max'/>"
              "<PARAM_MULTI_LINK from='a;b' to='mean' mux_function='average'/>"
              "<PARAM_CONNECTION id1='x' id2='y'/>"
              "<PARAM_TO_STRING_LINK from='a' to='text' value_format='.3' content='{value}{unit}'/>"
              "<STRING_LINK from='s1' to='copy'/>"
              "<STRING_MULTI_LINK from='s1;s2' to='joined' separator=', '/>"
              "<CURVE_LINK from='c1' to='c2'/>"
              "<CURVE_MULTI_LINK from='c1;c3' to='c4' mux_function='-'/>"
              "<SURFACE_LINK from='f1' to='f2'/>"
              "<PARAM id='a' max='10' default='2'/><PARAM id='b' max='10'/><PARAM id='c' max='10'/><PARAM id='d' max='10'/>"
              "<PARAM id='max' max='10'/><PARAM id='max2' max='10'/><PARAM id='mean' max='10'/>"
              "<PARAM id='x' max='10' default='7'/><PARAM id='y' max='10'/>"
              "<STRING id='text'/><STRING id='s1' default='one'/><STRING id='s2' default='two'/><STRING id='copy'/>"
              "<STRING id='joined'/><CURVE id='c1' y_max='9' y_default='5'/><CURVE id='c2'/><CURVE id='c3' y_max='9' y_default='3'/>"
              "<CURVE id='c4'/><SURFACE id='f1' z_max='9' z_default='6'/><SURFACE id='f2'/>"),
        "");
    EXPECT_EQ(GetNumber("b"), 4);
    EXPECT_EQ(GetNumber("c"), 0);
    EXPECT_EQ(GetNumber("max"), 4);
    EXPECT_EQ(GetNumber("max2"), 4);
    EXPECT_EQ(GetNumber("mean"), 3);
    EXPECT_EQ(GetNumber("y"), 7);
    EXPECT_EQ(GetText("copy"), "one");
    EXPECT_EQ(GetText("joined"), "one, two");
    EXPECT_EQ(GetText("text"), "2.000");
    EXPECT_EQ(GetCurve("c2", 0), 5);
    EXPECT_EQ(GetCurve("c4", 0), 2);
    EXPECT_EQ(GetSurface("f2", 0, 0), 6);

    Set("a", 3);
    EXPECT_EQ(GetNumber("b"), 6);
    EXPECT_EQ(GetNumber("c"), 3);
    EXPECT_EQ(GetNumber("d"), 0);
    Set("y", 1);
    EXPECT_EQ(GetNumber("x"), 1);

    // Settings of links that have a name are parameters.
    EXPECT_EQ(GetNumber("off.mode"), 1);
    Set("off.mode", 0);
    Set("off.enabled", 1);
    EXPECT_EQ(GetNumber("d"), 3);
    Set("off.reverse", 0.25);
    EXPECT_EQ(GetNumber("off.reverse"), 1);
    EXPECT_EQ(GetNumber("d"), 7);
    EXPECT_EQ(ShowValue("off.reverse"), "reverse");
}

TEST_F(SkinModelFactory, MovesAndRecordsOverTime) {
    const Tests::CManualClock clock;
    EXPECT_EQ(Parse("<PARAM id='a' max='10'/><PARAM id='b' max='10'/><PARAM_ANIMATED_LINK id='l' from='a' to='b' duration_ms='0'/>"
                    "<PARAM_ANIMATOR id='slow' param_id='a' duration_ms='0' refresh_time_ms='20'/>"
                    "<CURVE_FROM_PARAM_OVER_TIME id='history' param_id='a' name='History' paused='true'/>"
                    "<SURFACE_FROM_CURVE_OVER_TIME id='film' curve_id='history' refresh_time_ms='70' duration_ms='1000'/>"),
              "");
    Set("slow", 4);
    EXPECT_EQ(GetNumber("a"), 4);
    EXPECT_EQ(GetNumber("b"), 4);
    EXPECT_EQ(GetNumber("slow.refresh_time_ms"), 20);
    EXPECT_EQ(GetNumber("l.refresh_time_ms"), 50);
    EXPECT_EQ(GetNumber("history.paused"), 1);
    EXPECT_EQ(Get<IConstCaptureCurve>("history").GetInfo().GetXInfo().GetMin(), -5);
    EXPECT_EQ(GetNumber("film.refresh_time_ms"), 70);
    Set("film.refresh_time_ms", 12.9);
    EXPECT_EQ(GetNumber("film.refresh_time_ms"), 12);
}

TEST_F(SkinModelFactory, MakesOnlyWhatIsUsed) {
    EXPECT_EQ(Parse("<PARAM id='unused'/><PARAM id='saved' max='1' default='1' persistent='true'/><PARAM id='yes' persistent='yes'/>"
                    "<PARAM id='shown' exposed='true'/><PARAM id='source'/><PARAM_LINK id='link' from='source' to='target'/>"
                    "<PARAM id='target'/><FORMULA_PARAM id='f' formula='link.enabled+deep' exposed='true'/><PARAM id='deep'/>"
                    "<PERSISTENT_OBJECTS object_ids='shown'/><GROUP id='g' object_ids='member' persistent='true'/><PARAM id='member'/>"
                    "<FORMULA_PARAM id='f2' formula='never'/>",
                    true),
              "");
    EXPECT_EQ(GetNames(model.GetObjects()),
              (std::set<std::string>{"saved", "shown", "source", "target", "link.enabled", "f", "deep", "g", "member"}));
}

TEST_F(SkinModelFactory, LetsOthersAddObjectsBetweenThePasses) {
    const char* text = "<MODEL><PARAM_LINK from='dsp.gain' to='own'/><PARAM id='own' max='10'/><PARAM id='more'/></MODEL>";
    ASSERT_TRUE(factory.PreParseText(text));
    EXPECT_TRUE(factory.IsUsed("dsp.gain"));
    EXPECT_FALSE(factory.IsUsed("dsp.mix"));
    AddGain("dsp.gain", &model.GetUsedNames())->SetValue(3);
    ASSERT_TRUE(factory.ParseText(text, true));
    EXPECT_EQ(GetNumber("own"), 3);
    EXPECT_TRUE(Exists("more"));
}

TEST_F(SkinModelFactory, KeepsStateAndShowsObjects) {
    EXPECT_EQ(Parse("<PERSISTENT_PARAMS param_ids='a' object_ids='c'/><EXPOSED_OBJECTS object_ids='b;'/>"
                    "<PARAM id='a'/><PARAM id='b'/><PARAM id='c'/><PROPERTY id='p' persistent='true' exposed='true'/>"),
              "");
    EXPECT_EQ(GetNames(model.GetStateObjects()), (std::set<std::string>{"a", "p"}));
    EXPECT_EQ(GetNames(model.GetPublicObjects()), (std::set<std::string>{"b", "p"}));
}

TEST_F(SkinModelFactory, ReportsWhatIsWrong) {
    const std::pair<const char*, const char*> cases[] = {
        {"<PARAM/>", "Cannot create parameter, id field is empty."},
        {"<PARAM id='a'/><CURVE_FROM_PARAM_OVER_TIME id='a' param_id='a'/>",
         "'a' : this object identifier already exists, use another identifier."},
        {"<FORMULA_PARAM id='a' formula='2*'/>", "Cannot create param, invalid formula."},
        {"<FORMULA_CURVE/>", "Cannot create curve, id field is empty."},
        {"<FORMULA_SURFACE id='a'/>", "Cannot create surface, invalid formula."},
        {"<SURFACE_FROM_CURVE_OVER_TIME/>", "Cannot create surface, id field is empty."},
        {"<CURVE_FROM_PARAM_OVER_TIME id='a'/>", ": Unknown identifier (object does not exist)."},
        {"<CURVE_VALUE_PARAM id='a' curve_id='b'/><CURVE id='b'/>", "Cannot create curve, an id field is missing."},
        {"<PARAM_ANIMATOR id='a'/>", "Cannot create parameter animator, id or param_id field is empty."},
        {"<PARAM_LINK from='a'/>", "PARAM_LINK: invalid link, missing to attribute."},
        {"<PARAM_CONNECTION id2='a'/>", "PARAM_CONNECTION: invalid connection, missing id1 attribute."},
        {"<STRING id='s'/><PARAM id='a'/><PARAM_LINK from='s' to='a'/>",
         "s: Unknown read only parameter identifier (wrong object type)."},
        {"<PARAM id='a'/><PARAM_MULTI_LINK from='a;;a' to='a'/>", ": Unknown identifier (object does not exist)."},
        {"<PARAM id='a'/><PARAM_LINK from='a' to='a' formula='('/>", "Cannot create curve for link, invalid formula."},
        {"<ACTION id='a'/>", ": unkown action type"},
        {"<ACTION id='a' type='Script' script='x'/>", "no script engine available, cannot use script actions."},
        {"<ACTION_TRIGGER event_id='e'/>", "Cannot create action trigger: empty 'action_id' and 'script' attributes."},
        {"<ACTION_TRIGGER action_id='e'/>", "Cannot create action trigger: 'event_id' field is empty."},
        {"<FUNCTION_INVOKE_ACTION id='a' function='Run' arg_url='x'/>", "Run: unkown function"},
        {"<FUNCTION_INVOKE_ACTION id='a' function='OpenUrl'/>", "Cannot create action, 'arg_url' field is empty."},
        {"<TIMER/>", "Cannot create timer, id field is empty."},
        {"<GROUP id='g' object_ids='a;a' object_aliases='x;'/><PARAM id='a'/>", "Cannot create group with empty alias."},
        {"<COLLECTION><PARAM id='$item_id$'/></COLLECTION>", "Cannot create collection, id field is empty."},
        {"<FOREACH/>", "Cannot create \"foreach\" collection, collection_id field is empty."},
        {"<FOREACH collection_id='a'/><PARAM id='a'/>", "a: Unknown read only collection identifier (wrong object type)."},
        {"<SCRIPT/>", "SCRIPT: missing mandatory src attribute."},
    };
    for (const auto& [elements, problem] : cases) {
        EXPECT_EQ(Parse(elements), std::string(problem) + "\nFatal error: model parsing failed\n") << elements;
        model.Clear();
    }
    EXPECT_EQ(Parse("<FORMULA_PARAM id='a' formula='2*'/>", true),
              "a: cannot create object (invalid formula)\nFatal error: model parsing failed\n");
    EXPECT_FALSE(factory.ParseText("<SKIN/>", false));
    EXPECT_EQ(TakeProblems(), "Invalid file: root element must be 'MODEL'\nFatal error: model parsing failed\n");
}

TEST_F(SkinModelFactory, AppliesTheRootsAttributes) {
    auto* meter = new CCaptureParamAnimation(timers);
    auto* other = new CCaptureParamAnimation(timers);
    model.AddParam("meter", meter, nullptr, true);
    model.AddParam("other", other, nullptr, true);
    ASSERT_TRUE(factory.ParseText(
        "<MODEL id='m' refresh_time_ms='20' meter_refresh_time='100'><PARAM id='max' max='$_PARAM_MAX_$'/></MODEL>", false));
    EXPECT_STREQ(model.GetName(), "m");
    EXPECT_EQ(Get<IConstCaptureParam>("max").GetInfo().GetMax(), std::numeric_limits<double>::max());
    EXPECT_TRUE(model.IsEnabled());
    Set("alive", 0);
    EXPECT_FALSE(model.IsEnabled());
    EXPECT_EQ(ShowValue("alive"), "asleep");
}

/// Notes down what it is told.
class CScriptEngine : public IAppScriptEngine {
public:
    explicit CScriptEngine(std::string& notes) : m_notes(notes) {}
    ~CScriptEngine() override { m_notes += "deleted "; }

    Core::ICommand* CreateCommand(const char* text, const char* owner) override {
        struct CScript : Core::ICommand {
            CScript(std::string& notes, std::string text) : notes(notes), text(std::move(text)) {}
            void Execute() override { notes += text + " "; }
            std::string& notes;
            std::string text;
        };
        m_commands.push_back(std::make_unique<CScript>(m_notes, std::string(owner) + ":" + text));
        return m_commands.back().get();
    }
    bool DeclareObjects(ISkinDynamicObjectsDictionary& objects) override { return Note("declare", objects); }
    bool PublishObjects(ISkinDynamicObjectsDictionary& objects) override { return Note("publish", objects); }
    bool AddScriptFile(const char* path, Core::IMessageLog*) override {
        m_notes += std::string("file(") + path + ") ";
        return true;
    }
    bool AddScriptSection(const char* name, const char* text, Core::IMessageLog*) override {
        m_notes += std::string("section(") + name + "," + text + ") ";
        return true;
    }
    bool LoadExtension(const char*) override { return true; }
    bool Build(Core::IMessageLog*) override {
        m_notes += "build ";
        return true;
    }
    void Disconnect() override { m_notes += "disconnect "; }

private:
    bool Note(const char* what, ISkinDynamicObjectsDictionary& objects) {
        m_notes += what;
        for (const std::string& name : GetNames(objects))
            m_notes += "," + name;
        m_notes += " ";
        return true;
    }

    std::string& m_notes;
    std::vector<std::unique_ptr<Core::ICommand>> m_commands;
};

TEST_F(SkinModelFactory, GivesScriptsWhatTheyNeed) {
    std::string notes;
    struct CEngines : IAppScriptEngineFactory {
        explicit CEngines(std::string& notes) : notes(notes) {}
        IAppScriptEngine* Create() override { return new CScriptEngine(notes); }
        std::string& notes;
    } engines(notes);
    factory.SetScriptEngineFactory(&engines);

    const std::string folder = (std::filesystem::temp_directory_path() / ("scripts-" + std::to_string(getpid()))).string() + "/";
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "a.as") << "$v$ %n";
    std::ofstream(folder + "m.model")
        << "<MODEL><VARIABLE id='v' value='V'/><SCRIPT src='a.as' requires='p'/><SCRIPT src='a.as' preprocess='true'/>"
           "<SCRIPT src='a.as' preprocess='true'/><SCRIPT src='none.as' preprocess='true'/>"
           "<PARAM id='p' max='1' on_value_changed_script='changed'/><PARAM id='q' exposed='true'/><PARAM id='r'/>"
           "<ACTION id='act' type='Script' script='run' name='Act'/>"
           "<ACTION_TRIGGER script='triggered' event_id='q.value_changed'/></MODEL>";
    EXPECT_TRUE(factory.ParseFile((folder + "m.model").c_str(), false));
    EXPECT_EQ(TakeProblems(), "Failed to open file '" + folder + "none.as'\n");
    EXPECT_EQ(std::exchange(notes, ""), "file(" + folder + "a.as) section(" + folder + "a.as#1,V %n) section(" + folder +
                                            "a.as#2,V %n) declare,p,q publish,p,q build ");
    Set("p", 1);
    Get<IConstAction>("act").Execute();
    EXPECT_EQ(std::exchange(notes, ""), "p:changed act:run ");
    model.Clear();
    EXPECT_EQ(std::exchange(notes, ""), "disconnect deleted ");

    // Nothing of a text that ended too early is left for the next.
    for (const char* text : {"<MODEL><COLLECTION id='c' count='2'><PARAM id='$item_id$'/></COLLECTION><COLLECTION id='d'>"
                             "</COLLECTION><PARAM_LINK from='a' to='a'/><ACTION id='act' type='Script' script='old'/><PARAM",
                             "<MODEL><ACTION id='act' type='Script' script='new'/></MODEL>"}) {
        EXPECT_EQ(factory.ParseText(text, false), std::string(text).ends_with("</MODEL>"));
        if (!std::string(text).ends_with("</MODEL>"))
            model.Clear();
    }
    EXPECT_EQ(notes, "disconnect deleted declare publish build ");
    model.Clear();
    std::filesystem::remove_all(folder);
}

TEST_F(SkinModelFactory, TriggersActions) {
    EXPECT_EQ(Parse("<PARAM id='a' max='9'/><PARAM id='b' max='9'/><PARAM id='on' max='9'/>"
                    "<ACTION_TRIGGER action_id='act' event_ids='a.value_changed;b.value_changed' condition_formula='on/on'/>"
                    "<ACTION_TRIGGER action_id='later' event_id='a.value_changed' async='true'/>"),
              "act: Unknown identifier (object does not exist).\nact: Unknown identifier (object does not exist).\n"
              "later: Unknown identifier (object does not exist).\nFatal error: model parsing failed\n");
    model.Clear();

    struct CCounter : Core::ICommand {
        void Execute() override {
            ++count;
            if (action)
                action();
        }
        int Take() { return std::exchange(count, 0); }
        int count = 0;
        std::function<void()> action;
    } now, later;
    Core::CEventProvider event;
    Core::CCapture gestures;
    factory.SetSkinUI(&gestures);
    model.AddEvent("event", &event, nullptr, false);
    model.AddActionLink("act", new CAction(&now), nullptr, true);
    model.AddActionLink("later", new CAction(&later), nullptr, true);
    EXPECT_EQ(Parse("<PARAM id='a' max='9'/><PARAM id='b' max='9'/><PARAM id='on' max='9'/>"
                    "<ACTION_TRIGGER action_id='act' event_ids='a.value_changed;b.value_changed' condition_formula='on/on'/>"
                    "<ACTION_TRIGGER action_id='later' event_id='a.value_changed' async='true'/>"
                    "<ACTION_TRIGGER action_id='later' event_id='event' async='true'/>"
                    "<ACTION_TRIGGER action_id='act' event_id='event'/>"),
              "");

    // 0/0 is no number.
    Set("a", 1);
    EXPECT_EQ(now.Take(), 0);
    Set("on", 1);
    Set("a", 2);
    Set("b", 2);
    EXPECT_EQ(now.Take(), 2);
    EXPECT_EQ(later.Take(), 0);
    thread.RunPosted();
    EXPECT_EQ(later.Take(), 2);

    // What happens while the model is switched off makes for one run.
    model.SetEnabled(false);
    for (double value : {3, 4, 5})
        Set("b", value);
    EXPECT_EQ(now.Take(), 0);
    model.SetEnabled(true);
    EXPECT_EQ(now.Take(), 1);

    // An action may unload the skin, also while another is still to be run.
    gestures.BeginCapture();
    now.action = [this] { model.Clear(); };
    event.Notify();
    EXPECT_EQ(now.Take(), 1);
    thread.RunPosted();
    EXPECT_EQ(later.Take(), 0);
}

TEST_F(SkinModelFactory, LetsTheThreadGoOnWhileAnActionTriggersItself) {
    int runs = 0;
    model.AddActionLink("act", new CAction(new Tests::CLambdaCommand([&] { Set("p", ++runs % 2); }), true), nullptr, true);
    EXPECT_EQ(Parse("<PARAM id='p' max='2'/><ACTION_TRIGGER event_id='p.value_changed' action_id='act' async='true'/>"), "");
    Set("p", 2);
    thread.RunPosted();
    const int first = runs;
    EXPECT_GT(first, 1);
    timers.Advance(50);
    thread.RunPosted();
    EXPECT_GT(runs, first);
    model.Clear();
    EXPECT_TRUE(timers.GetPeriods().empty());
}

TEST_F(SkinModelFactory, Ticks) {
    EXPECT_EQ(Parse("<TIMER id='t' refresh_time_ms='500' enabled='false'/><TIMER id='none'/><PARAM id='a'/>"), "");
    CEventCounter ticks(Get<Core::IEventProvider>("t.elapsed"));
    timers.Advance(2000);
    EXPECT_EQ(ticks.Take(), 0);
    Set("t.enabled", 1);
    timers.Advance(2000);
    EXPECT_EQ(ticks.Take(), 4);
    Set("t.refresh_time_ms", 100);
    timers.Advance(2000);
    EXPECT_EQ(ticks.Take(), 20);
    EXPECT_EQ(timers.GetPeriods(), (std::vector<int>{0, 100}));
}

TEST_F(SkinModelFactory, OpensAddresses) {
    const Tests::COpener opener;
    EXPECT_EQ(Parse("<FUNCTION_INVOKE_ACTION id='fixed' function='OpenUrl' arg_url=\"'http://a/$(x)'\"/>"
                    "<FUNCTION_INVOKE_ACTION id='named' function='OpenUrl' arg_url='url'/><STRING id='url' default='http://b'/>"),
              "");
    Get<IConstAction>("fixed").Execute();
    EXPECT_EQ(opener.Take(), "<http://a/$(x)>");
    Get<IConstAction>("named").Execute();
    EXPECT_EQ(opener.Take(), "<http://b>");
}

TEST_F(SkinModelFactory, MakesActionsOfRegisteredTypes) {
    struct CFactory : ICustomActionFactory {
        explicit CFactory(int& deleted) : deleted(deleted) {}
        ~CFactory() override { ++deleted; }
        Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
        ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
            struct CMove : ICustomAction {
                Core::IMessageLog* SetMessageLog(Core::IMessageLog*) override { return nullptr; }
                bool Connect(IAppModelConnect& model) override {
                    Runtime::IDynamicObject* object = model.GetObject(name.c_str());
                    param = object ? Runtime::QueryObject<ICaptureParam>(*object) : nullptr;
                    return param;
                }
                void Disconnect() override { param = nullptr; }
                void Execute() override { param->SetValue(5); }
                std::string name;
                ICaptureParam* param = nullptr;
            };
            auto* action = new CMove;
            action->name = attributes.GetAttribute("param");
            return action;
        }
        int& deleted;
    };
    int deleted = 0;
    EXPECT_TRUE(factory.AddActionFactory("Move", new CFactory(deleted), true));
    EXPECT_FALSE(factory.AddActionFactory("Move", new CFactory(deleted), true));
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(Parse("<ACTION id='go' type='Move' param='a' exposed='true'/><PARAM id='a' max='9'/>", true), "");
    Get<IConstAction>("go").Execute();
    EXPECT_EQ(GetNumber("a"), 5);
    EXPECT_TRUE(factory.RemoveActionFactory("Move"));
    EXPECT_FALSE(factory.RemoveActionFactory("Move"));
    EXPECT_EQ(deleted, 2);
}

TEST_F(SkinModelFactory, BuildsTheItemsOfCollections) {
    EXPECT_EQ(
        Parse("<COLLECTION id='k' count='20' min_count='1' max_count='3'>"
              "<PARAM id='$item_id$.gain' max='9' default='2'/><PARAM id='$item_id$.own'/>"
              "<PARAM_LINK from='$item_id$.gain' to='total'/></COLLECTION>"
              "<COLLECTION id='j' count='2' item_name='me'><PARAM id='$me$.x' max='9' default='7' persistent='true'/></COLLECTION>"
              "<FOREACH id='f' collection_id='k;j'>"
              "<FORMULA_PARAM id='$item_id$.sum' formula='total+1' exposed='true'/>"
              "<PARAM_LINK from='$k_item_id$.gain' to='$j_item_id$.x'/></FOREACH>"
              "<PARAM id='total' max='9'/><PARAM_LINK from='total' to='k[1].gain' trigger_condition='modify'/>"
              "<PARAM_LINK from='k.count' to='shown'/><PARAM id='shown' max='9'/>",
              true),
        "");
    EXPECT_EQ(GetNumber("k.count"), 3);
    EXPECT_EQ(GetNumber("shown"), 3);
    EXPECT_EQ(Get<IConstCaptureParam>("k.count").GetInfo().GetMin(), 1);
    EXPECT_TRUE(Exists("k[2].gain"));
    EXPECT_FALSE(Exists("k[3].gain"));
    EXPECT_FALSE(Exists("k[0].own"));
    EXPECT_FALSE(Exists("k[].gain"));
    EXPECT_EQ(GetNumber("total"), 2);
    EXPECT_EQ(GetNumber("j[1].x"), 2);
    EXPECT_EQ(GetNumber("f[1].sum"), 3);
    EXPECT_TRUE(model.GetStateObjects().GetObject("j[0].x"));
    Set("total", 8);
    EXPECT_EQ(GetNumber("k[1].gain"), 8);
    EXPECT_EQ(GetNumber("j[1].x"), 8);

    // A link of the skin still refers to an object of an item that is gone.
    Set("k.count", 0);
    EXPECT_EQ(Get<IConstCollection>("f").GetCount(), 0);
    EXPECT_FALSE(Exists("k[1].gain"));
    Set("total", 1);
    Set("k.count", 2);
    Set("k[0].gain", 6);
    EXPECT_EQ(GetNumber("total"), 6);
    EXPECT_EQ(GetNumber("j[0].x"), 6);
    model.Clear();
}

TEST_F(SkinModelFactory, LimitsNestedCollections) {
    const auto nest = [](int levels, const char* count) {
        std::string elements = "<PARAM id='$i" + std::to_string(levels - 1) + "$.x'/>";
        for (int level = levels - 1; level >= 0; --level)
            elements = "<COLLECTION id='" + (level ? "$i" + std::to_string(level - 1) + "$." : "") + "c' item_name='i" +
                       std::to_string(level) + "' count='" + count + "'>" + elements + "</COLLECTION>";
        return elements;
    };
    // The last ones find no room.
    EXPECT_EQ(Parse(nest(3, "100"), true).substr(0, 1000), "");
    EXPECT_EQ(Get<IConstCollection>("c").GetCount(), 100);
    EXPECT_EQ(Get<IConstCollection>("c[0].c[0].c").GetCount(), 100);
    EXPECT_EQ(Get<IConstCollection>("c[99].c").GetCount(), 0);
    model.Clear();

    EXPECT_EQ(Parse(nest(200, "1")).substr(0, 1000), "");
    EXPECT_EQ(Get<IConstCollection>("c[0].c[0].c[0].c").GetCount(), 1);
    model.Clear();

    EXPECT_EQ(Parse("<COLLECTION id='c' count='20000'/>"), "");
    EXPECT_EQ(Get<IConstCollection>("c").GetCount(), 10000);
}

TEST_F(SkinModelFactory, CountsItemsWithTheirSkin) {
    EXPECT_EQ(Parse("<VARIABLE id='v' value='" + std::string(1 << 20, 'x') +
                    "'/>"
                    "<COLLECTION id='c' count='1000'><STRING id='$item_id$.s' other='$v$'/></COLLECTION>"),
              "");
    EXPECT_TRUE(Exists("c[40].s"));
    EXPECT_FALSE(Exists("c[100].s"));
    // Those that go make room.
    Set("c.count", 0);
    Set("c.count", 41);
    EXPECT_TRUE(Exists("c[40].s"));
}

TEST_F(SkinModelFactory, ComesToAnEndWithHostileModels) {
    const auto chain = [](const std::string& count) {
        return "<PARAM id='p0' max='1'/><REPEAT count='" + count +
               "'><VARIABLE id='next' formula='$index$+1' override='true'/>"
               "<FORMULA_PARAM id='p$next$' formula='p$index$'/></REPEAT>";
    };
    EXPECT_NE(Parse(chain("50000"), true).find("there is more content than a skin can have."), std::string::npos);
    model.Clear();
    // Nearly the longest one that there can be fits the stack.
    EXPECT_EQ(Parse(chain("10000") + "<PARAM_LINK from='p10000' to='end'/><PARAM id='end' max='1'/>", true), "");
    Set("p0", 1);
    EXPECT_EQ(GetNumber("end"), 1);
    model.Clear();

    std::string dotted;
    for (int index = 0; index < 1000000; ++index)
        dotted += "a.";
    CSkinModelExposure names;
    names.Expose(dotted.c_str());
    EXPECT_TRUE(names.IsExposed("a.a"));

    EXPECT_EQ(Parse("<PARAM id='p' max='100'/><FORMULA_CURVE id='own' formula='own(x)+own(x)+p'/>"
                    "<FORMULA_CURVE id='round' formula='copy(x)+copy(x)+p'/><CURVE id='copy'/><CURVE_LINK from='round' to='copy'/>"),
              "");
    for (int value = 1; value <= 100; ++value)
        Set("p", value);
    EXPECT_EQ(GetCurve("own", 0), 100);
    EXPECT_EQ(GetCurve("copy", 0), 100);
    model.Clear();

    EXPECT_EQ(Parse("<GROUP id='g0'/><REPEAT count='100'><VARIABLE id='next' formula='$index$+1' override='true'/>"
                    "<GROUP id='g$next$' object_ids='g$index$;g$index$' object_aliases='a;b'/></REPEAT>"),
              "");
}

TEST_F(SkinModelFactory, GathersGroups) {
    EXPECT_EQ(Parse("<GROUP id='g' object_ids='a;b;c' object_aliases='x' name='Group'/>"
                    "<PARAM id='a'/><STRING id='b'/><CURVE id='c'/>"),
              "");
    const IConstObjectsGroup& group = Get<IConstObjectsGroup>("g");
    EXPECT_STREQ(group.GetInfo().GetName(), "Group");
    EXPECT_EQ(GetNames(group.GetObjects()), (std::set<std::string>{"b", "c", "x"}));
}

}
}
