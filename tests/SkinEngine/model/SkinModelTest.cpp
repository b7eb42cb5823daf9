#include "ModelFixture.h"

#include "SkinEngine/model/ObjectsGroup.h"
#include "datamodel/CaptureParamLink.h"
#include "datamodel/CaptureParamTimerProxy.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/MTCaptureParam.h"
#include "tests/core/LambdaCommand.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;
using Names = std::set<std::string>;

class SkinModel : public CModelTest {};

TEST_F(SkinModel, DictionaryOwnsWhatItIsGivenAndTellsOfIt) {
    CDynamicObjectsDictionary objects(&log);
    std::string events;
    struct CListener : Core::TIArgCommand<ISkinDynamicObjectsDictionary::Entry&> {
        CListener(std::string& events, char kind) : events(events), kind(kind) {}
        void Execute(ISkinDynamicObjectsDictionary::Entry& entry) override { (events += kind) += entry.name; }
        std::string& events;
        char kind;
    } added(events, '+'), removed(events, '-');
    objects.GetEntryAddedEvent().AddListener(added);
    objects.GetEntryRemovedEvent().AddListener(removed);

    bool deleted[3] = {};
    struct CProbe : Runtime::CDynamicObject {
        explicit CProbe(bool& deleted) : deleted(deleted) {}
        ~CProbe() override { deleted = true; }
        bool& deleted;
    };
    Runtime::CDynamicObject borrowed;
    auto* detached = new CProbe(deleted[0]);
    EXPECT_TRUE(objects.AddObject("a", detached, true));
    EXPECT_TRUE(objects.AddObject("A", &borrowed, false));
    EXPECT_TRUE(objects.AddObject("b", new CProbe(deleted[1]), true));
    EXPECT_FALSE(objects.AddObject("a", new CProbe(deleted[2]), true));
    EXPECT_TRUE(deleted[2]);
    EXPECT_EQ(TakeMessages(log), "'a' : this object identifier already exists, use another identifier.\n");

    bool owned = false;
    EXPECT_EQ(objects.DetachObject("a", owned), detached);
    EXPECT_TRUE(owned && !deleted[0]);
    delete detached;
    EXPECT_EQ(objects.GetObject("a"), nullptr);
    objects.RemoveObject("A");
    objects.Clear();
    EXPECT_TRUE(deleted[1]);
    EXPECT_EQ(events, "+a+A+b-a-A-b");
}

TEST_F(SkinModel, ExposesNamesWithTheirBeginningsAndPatterns) {
    CSkinModelExposure names;
    names.Expose("a.b.c");
    names.Expose("dsp.*.x*");
    names.Expose("");
    // clang-format off
    const std::pair<const char*, bool> cases[] = {
        {"a", true},         {"a.b", true},        {"a.b.c", true},        {"a.c", false},       {"A", false},
        {"dsp", true},       {"dsp.in0.x", true},  {"dsp.in0.a.xy", true}, {"dsp.in0.y", true},  {"dsp..x", true},
        {"dsp.x", true},     {"other.x", false},   {"", false},
    };
    // clang-format on
    for (const auto& [name, exposed] : cases)
        EXPECT_EQ(names.IsExposed(name), exposed) << name;
    names.Clear();
    EXPECT_FALSE(names.IsExposed("dsp.in0.x"));

    // Would take for ever if every "*" tried everything again.
    names.Expose("*a*a*a*a*a*a*a*a*a*a*b");
    EXPECT_FALSE(names.IsExposed(std::string(200, 'a').c_str()));
}

TEST_F(SkinModel, RegistersTheNamesThatAreUsed) {
    CSkinModelExposure used;
    used.Expose("gain.default");
    AddGain("gain", &used);
    AddGain("other", &used);
    EXPECT_EQ(GetNames(model.GetObjects()), (Names{"gain", "gain.default"}));
    EXPECT_EQ(TakeMessages(log), "");
}

TEST_F(SkinModel, RegistersEveryPartOfEveryKind) {
    const auto add = [](Names& names, const std::string& object, std::initializer_list<const char*> parts) {
        names.insert(object);
        for (const char* part : parts)
            names.insert(object + part);
    };
    AddGain("p");
    EXPECT_TRUE(model.AddCurve("c", new CCaptureCurve, nullptr, true));
    EXPECT_TRUE(model.AddConstSurface("s", new CCaptureSurface, nullptr, true));
    EXPECT_TRUE(model.AddString("t", new CCaptureString, nullptr, true));
    EXPECT_TRUE(model.AddActionLink("a", new CAction, nullptr, true));
    EXPECT_TRUE(model.AddObjectsGroup("g", new CObjectsGroup, nullptr, true));
    Names expected;
    add(expected, "p", {".info", ".value_changed"});
    for (const char* part : {"p.default", "p.min", "p.max", "p.unit", "p.name", "p.capturing", "t.capturing", "t.length", "a.running"})
        add(expected, part, {".value_changed"});
    add(expected, "c", {".x_info", ".y_info", ".value_changed"});
    add(expected, "s", {".x_info", ".y_info", ".z_info", ".value_changed"});
    add(expected, "t", {".value_changed"});
    add(expected, "a", {});
    add(expected, "g", {".value_changed"});
    EXPECT_EQ(GetNames(model.GetObjects()), expected);

    // The read-only form is not to be written to.
    EXPECT_FALSE(GetDynamicObject<ICaptureSurface>(model.GetObjects(), "s"));
    EXPECT_EQ(TakeMessages(log), "s: Unknown surface identifier (wrong object type).\n");
    EXPECT_FALSE(GetDynamicObject<ICaptureSurface>(model.GetObjects(), "x"));
    EXPECT_EQ(TakeMessages(log), "x: Unknown identifier (object does not exist).\n");
}

TEST_F(SkinModel, ShowsTheDescriptionOfAParameter) {
    CCaptureParam gain;
    gain.GetWritableInfo() = CParamInfo(2, -24, 24, 3, "Gain", "dB", "");
    EXPECT_TRUE(model.AddConstParam("gain", &gain, nullptr, false));

    EXPECT_EQ(GetNumber("gain.default"), 3);
    EXPECT_EQ(GetNumber("gain.min"), -24);
    EXPECT_EQ(GetNumber("gain.max"), 24);
    EXPECT_EQ(GetText("gain.unit"), "dB");
    EXPECT_EQ(GetText("gain.name"), "Gain");
    EXPECT_EQ(&Get<IConstParamInfo>("gain.info"), &gain.GetInfo());
    const IConstParamInfo& info = Get<IConstCaptureParam>("gain.min").GetInfo();
    EXPECT_STREQ(info.GetName(), "Gain Min");
    EXPECT_EQ(info.GetMin(), -24);
    EXPECT_EQ(info.GetMax(), -24);
    EXPECT_EQ(info.GetDefaultValue(), -24);
    EXPECT_FALSE(GetDynamicObject<ICaptureParam>(model.GetObjects(), "gain.min"));

    gain.BeginCapture();
    EXPECT_EQ(GetNumber("gain.capturing"), 1);
    EXPECT_STREQ(Get<IConstCaptureParam>("gain.capturing").GetInfo().GetName(), "gain Capturing");
    gain.EndCapture();
    EXPECT_EQ(GetNumber("gain.capturing"), 0);
    model.Clear();
}

TEST_F(SkinModel, EditsTheDescriptionOfAParameterOfItsOwn) {
    const CCaptureParam& gain = *AddGain("gain");
    CEventCounter changes(Get<Core::IEventProvider>("gain.unit.value_changed"));
    Get<ICaptureParam>("gain.max").SetValue(12);
    EXPECT_EQ(gain.GetInfo().GetMax(), 12);
    EXPECT_EQ(changes.Take(), 1);
    Get<ICaptureParam>("gain.default").SetValue(0);
    EXPECT_EQ(changes.Take(), 0);
    Get<ICaptureString>("gain.name").SetValue("Level");
    Get<ICaptureString>("gain.unit").SetValue("%");
    EXPECT_STREQ(gain.GetInfo().GetName(), "Level");
    EXPECT_EQ(GetText("gain.unit"), "%");

    const IConstParamInfo& info = Get<IConstCaptureParam>("gain.max").GetInfo();
    EXPECT_EQ(info.GetMin(), -1.7976931348623157e308);
    EXPECT_EQ(info.GetMax(), 1.7976931348623157e308);
    EXPECT_EQ(info.GetDefaultValue(), 24);
}

TEST_F(SkinModel, ShowsTheStateOfTextsAndActions) {
    auto* text = new CCaptureString;
    EXPECT_TRUE(model.AddString("text", text, nullptr, true));
    CEventCounter changes(Get<IConstCaptureParam>("text.length").GetValueChangedEvent());
    text->SetValue("caf\xc3\xa9s");
    EXPECT_EQ(GetNumber("text.length"), 6);
    EXPECT_EQ(changes.Take(), 1);

    double running = 0;
    auto* action = new CAction(new Tests::CLambdaCommand([&] { running = GetNumber("run.running"); }), true);
    EXPECT_TRUE(model.AddActionLink("run", action, nullptr, true));
    action->Execute();
    EXPECT_EQ(running, 1);
    EXPECT_EQ(GetNumber("run.running"), 0);
}

TEST_F(SkinModel, ATakenNameCostsOnlyThatName) {
    AddGain("gain.min");
    TakeMessages(log);
    CCaptureParam gain;
    EXPECT_FALSE(model.AddConstParam("gain", &gain, nullptr, false));
    EXPECT_EQ(TakeMessages(log), "'gain.min' : this object identifier already exists, use another identifier.\n");
    EXPECT_EQ(GetNumber("gain.max"), 0);
    EXPECT_TRUE(GetDynamicObject<ICaptureParam>(model.GetObjects(), "gain.min"));

    const Names names = GetNames(model.GetObjects());
    CCaptureParam other;
    EXPECT_FALSE(model.AddConstParam("gain", &other, nullptr, false));
    EXPECT_EQ(GetNames(model.GetObjects()), names);
    model.Clear();
}

TEST_F(SkinModel, RemovesOneName) {
    AddGain("gain");
    EXPECT_TRUE(model.AddStateObject("gain", nullptr, true));
    EXPECT_TRUE(model.AddPublicObject("gain", nullptr));
    EXPECT_FALSE(model.AddStateObject("gain", nullptr, true));
    EXPECT_FALSE(model.AddPublicObject("other", nullptr));
    ICaptureParam& gain = Get<ICaptureParam>("gain");
    CEventCounter changes(model.GetStateChangeEvent()), tracked(model.GetTrackedStateChangeEvent());
    gain.SetValue(1);
    EXPECT_EQ(changes.Take() + tracked.Take(), 2);

    // As whoever walks through the names does it.
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(model.GetStateObjects().CreateNamesIterator());
    name->First();
    model.RemoveObject(name->GetValue());
    gain.SetValue(2);
    EXPECT_EQ(changes.Take() + tracked.Take(), 0);
    EXPECT_TRUE(GetNames(model.GetStateObjects()).empty() && GetNames(model.GetPublicObjects()).empty());
    EXPECT_EQ(model.GetObjects().GetObject("gain"), nullptr);
    EXPECT_EQ(GetNumber("gain.default"), 0);

    bool deleted = false;
    struct CProbe : Core::CEventProvider {
        explicit CProbe(bool& deleted) : deleted(deleted) {}
        ~CProbe() override { deleted = true; }
        bool& deleted;
    };
    EXPECT_TRUE(model.AddEvent("event", new CProbe(deleted), nullptr, true));
    model.RemoveObject("event");
    EXPECT_TRUE(deleted);
}

/// Writes down what happens to it.
template <class Base>
struct TProbe : Base {
    template <class... Arguments>
    TProbe(std::string& events, char name, Arguments... arguments) : Base(arguments...), events(events), name(name) {}
    ~TProbe() override { (events += name) += "~ "; }
    void Disconnect() override {
        (events += name) += "- ";
        if constexpr (!std::is_abstract_v<Base>)
            Base::Disconnect();
    }
    std::string& events;
    char name;
};

struct CConnectionProbe : TProbe<IDisconnectAndPause> {
    using TProbe::TProbe;
    void Pause(bool paused) override { (events += name) += paused ? "p " : "r "; }
};

// A link that the model owns looks at objects that were registered after it and so go before it.
TEST_F(SkinModel, DisconnectsEveryLinkBeforeAnythingIsDeleted) {
    using CLink = TProbe<TConstCaptureValueWrapper<double>>;
    std::string events;
    auto* source = new CCaptureParam;
    const auto add = [&](const char* name, const ISkinModelExposure* filter) {
        return model.AddConstParamLink(
            name, new CLink(events, *name, source, &CCaptureParam::GetValue, &source->GetValueChangedEvent()), filter, true);
    };
    EXPECT_TRUE(add("a", nullptr));
    const CSkinModelExposure none;
    EXPECT_TRUE(add("refused", &none));
    EXPECT_FALSE(add("a", nullptr));
    EXPECT_TRUE(model.AddEditableParam("source", source, nullptr, true));
    EXPECT_EQ(events, "");
    model.Clear();
    EXPECT_EQ(events, "a- r- a- a~ r~ a~ ");
    EXPECT_TRUE(GetNames(model.GetObjects()).empty());
}

TEST_F(SkinModel, ConnectionsRestWhileItIsOff) {
    std::string events;
    CEventCounter changes(model.GetEnableChangeEvent(), [&] { events += model.IsEnabled() ? "on " : "off "; });
    const auto take = [&] { return std::exchange(events, ""); };

    model.AddConnection(new CConnectionProbe(events, 'a'), true);
    EXPECT_EQ(take(), "ap ");
    model.SetEnabled(true);
    model.SetEnabled(true);
    EXPECT_EQ(take(), "ar on ");
    model.AddConnection(new CConnectionProbe(events, 'b'), true);
    TProbe<Core::IDisconnect> removed(events, 'x');
    model.AddLink(&removed, false);
    model.AddLink(new TProbe<Core::IDisconnect>(events, 'c'), true);
    model.RemoveLink(&removed);
    EXPECT_EQ(take(), "");
    model.DisconnectAll();
    EXPECT_EQ(take(), "off ap bp c- a- b- ");
    model.SetEnabled(true);
    EXPECT_EQ(take(), "on ");
    model.Clear();
    EXPECT_EQ(take(), "off c~ b~ a~ ");
}

TEST_F(SkinModel, CatchesUpWithOtherThreadsWhenSwitchedOn) {
    CMTCaptureParam source;
    source.GetWritableInfo().SetMax(1);
    auto* proxy = new CCaptureParamTimerProxy(source, timers);
    EXPECT_TRUE(model.AddParamTimerProxy("gain", proxy, nullptr, true));
    Get<Core::IRefreshTime>("gain").SetRefreshTime(1000);
    source.SetValue(0.5);
    model.EnableProxyUpdates(false);
    model.SetEnabled(true);
    EXPECT_EQ(GetNumber("gain"), 0);
    model.SetEnabled(false);
    model.EnableProxyUpdates(true);
    model.SetEnabled(true);
    EXPECT_EQ(GetNumber("gain"), 0.5);
    model.Clear();
    EXPECT_TRUE(timers.GetPeriods().empty());
}

TEST_F(SkinModel, HasObjectsForWhatDoesNotExist) {
    const IConstParamInfo& param = model.GetNotFoundParam().GetInfo();
    EXPECT_STREQ(param.GetComment(), "Parameter not found");
    EXPECT_STREQ(param.GetName(), "?");
    EXPECT_STREQ(model.GetNotFoundCurve().GetInfo().GetYInfo().GetUnit(), "?");
    EXPECT_STREQ(model.GetNotFoundSurface().GetInfo().GetComment(), "Surface not found");
    EXPECT_STREQ(model.GetNotFoundString().GetValue(), "?");
    model.GetNotFoundAction().Execute();
    EXPECT_TRUE(GetNames(model.GetObjects()).empty());
}

}
}
