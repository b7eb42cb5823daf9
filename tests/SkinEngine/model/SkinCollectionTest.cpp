#include "ModelFixture.h"

#include "SkinEngine/model/SkinCollection.h"
#include "TestItemFactory.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;

class SkinCollection : public CModelTest {
protected:
    template <class T>
    void Fill(T& collection) {
        collection.SetItemFactory(std::unique_ptr<CTestItemFactory>(factory = new CTestItemFactory(model, events)));
    }
    std::string Take() { return std::exchange(events, ""); }

    std::string events;
    /// The last one.
    CTestItemFactory* factory = nullptr;
};

TEST_F(SkinCollection, BuildsAndRemovesAtItsEnd) {
    CSkinCollection knobs("knobs");
    struct CChanging : Core::TIArgCommand<int> {
        explicit CChanging(std::string& events) : events(events) {}
        void Execute(int count) override { events += "to" + std::to_string(count) + " "; }
        std::string& events;
    } changing(events);
    knobs.GetCountChangingEvent().AddListener(changing);
    CEventCounter changed(knobs.GetCountChangedEvent(), [&] { events += "done "; });

    knobs.SetCount(3);
    EXPECT_EQ(Take(), "");
    Fill(knobs);
    EXPECT_EQ(Take(), "to3 (3 +knobs[0] +knobs[1] +knobs[2] 3) done ");
    knobs.SetCount(3);
    EXPECT_EQ(Take(), "");
    knobs.SetCount(5);
    EXPECT_EQ(Take(), "to5 (2 +knobs[3] +knobs[4] 2) done ");
    EXPECT_TRUE(model.GetObjects().GetObject("knobs[4]"));
    knobs.SetCount(3);
    EXPECT_EQ(Take(), "to3 (-2 -3 -4 -2) done ");
    EXPECT_FALSE(model.GetObjects().GetObject("knobs[4]"));
    knobs.SetCount(-5);
    EXPECT_EQ(knobs.GetCount(), 0);
    EXPECT_TRUE(GetNames(model.GetObjects()).empty());
    knobs.GetCountChangingEvent().RemoveListener(&changing);
}

TEST_F(SkinCollection, TakesCountsThatAreSetMeanwhile) {
    CSkinCollection knobs("knobs");
    Fill(knobs);
    struct CShrink : Core::TIArgCommand<int> {
        explicit CShrink(CSkinCollection& knobs) : knobs(knobs) {}
        void Execute(int) override { knobs.SetCount(1); }
        CSkinCollection& knobs;
    } shrink(knobs);
    knobs.GetCountChangingEvent().AddListener(shrink);
    CEventCounter changed(knobs.GetCountChangedEvent(), [&] { knobs.SetCount(2); });
    knobs.SetCount(3);
    EXPECT_EQ(knobs.GetCount(),
              static_cast<int>(GetNames(model.GetObjects()).count("knobs[0]") + GetNames(model.GetObjects()).count("knobs[1]") +
                               GetNames(model.GetObjects()).count("knobs[2]")));
    knobs.GetCountChangingEvent().RemoveListener(&shrink);
}

TEST_F(SkinCollection, ForEachFollowsItsSmallestSource) {
    CSkinCollection a("a"), b("b");
    Fill(a);
    Fill(b);
    a.SetCount(4);
    b.SetCount(2);
    Take();
    CForEachSkinCollection rows("rows");
    Fill(rows);
    rows.AddSource("a", a);
    EXPECT_EQ(rows.GetCount(), 4);
    rows.AddSource("b", b);
    EXPECT_EQ(rows.GetCount(), 2);
    a.SetCount(6);
    Take();
    b.SetCount(3);
    EXPECT_EQ(Take(), "(1 +b[2] 1) (1 +rows[2] <a[2]> 1) ");

    // Its items let go of those of the source while these still exist, and are deleted after them.
    CEventCounter changing(b.GetCountChangedEvent());
    a.SetCount(1);
    EXPECT_EQ(Take(), "(-5 -1 -2 -3 -4 -5 -5) (-2 -1 -2 -2) ");
    rows.Disconnect();
    a.SetCount(3);
    EXPECT_EQ(rows.GetCount(), 1);
}

TEST_F(SkinCollection, ForEachBuildsAgainWhatItLetGoOfInVain) {
    CSkinCollection a("a");
    Fill(a);
    a.SetCount(2);
    CEventCounter undo(a.GetCountChangedEvent(), [&] { a.SetCount(2); });
    CForEachSkinCollection rows("rows");
    Fill(rows);
    rows.AddSource("a", a);
    a.SetCount(1);
    EXPECT_EQ(GetNames(model.GetObjects()), (std::set<std::string>{"a[0]", "a[1]", "rows[0]", "rows[1]"}));
}

/// A source can't tell a collection of a change that this one has caused by its own.
TEST_F(SkinCollection, ForEachFollowsWhatItLeadsTo) {
    CSkinCollection a("a");
    CForEachSkinCollection rows("rows"), others("others"), inner("inner");
    Fill(a);
    Fill(rows);
    Fill(others);
    Fill(inner);
    rows.AddSource("a", a);
    others.AddSource("a", a);
    inner.AddSource("rows", rows);
    const auto expectCount = [&](int count) {
        std::set<std::string> names;
        for (int index = 0; index < count; ++index)
            for (const char* name : {"a", "rows", "others", "inner"})
                names.insert(std::string(name) + "[" + std::to_string(index) + "]");
        EXPECT_EQ(GetNames(model.GetObjects()), names);
        EXPECT_EQ(inner.GetCount(), count);
    };
    for (const CForEachSkinCollection* answering : {&rows, &others, &inner}) {
        CEventCounter limit(answering->GetCountChangedEvent(), [&] { a.SetCount(std::clamp(a.GetCount(), 1, 3)); });
        for (const auto& [set, reached] : {std::pair(2, 2), {0, 1}, {5, 3}, {0, 1}, {9, 3}}) {
            a.SetCount(set);
            expectCount(reached);
        }
    }

    // To and fro, which has to end.
    for (const CForEachSkinCollection* answering : {&rows, &others, &inner}) {
        CEventCounter turn(answering->GetCountChangedEvent(), [&] { a.SetCount(answering->GetCount() == 1 ? 2 : 1); });
        a.SetCount(0);
        expectCount(a.GetCount());
    }
}

TEST_F(SkinCollection, BuildsOneItemOnTrial) {
    CSkinCollection a("a");
    CForEachSkinCollection rows("rows");
    Fill(a);
    Fill(rows);
    rows.AddSource("a", a);
    EXPECT_TRUE(rows.PreCompile());
    EXPECT_TRUE(a.PreCompile());
    EXPECT_EQ(Take(), "(1 ?a[] 1) (1 ?rows[] <a[]> 1) ");
    EXPECT_EQ(a.GetCount(), 0);
    a.SetCount(2);
    EXPECT_EQ(Take(), "");

    rows.DisconnectPrototype();
    a.DisconnectPrototype();
    EXPECT_TRUE(GetNames(model.GetObjects()).empty());
    rows.RemovePrototype();
    EXPECT_EQ(Take(), "(-1 -0 -1) ");
    a.RemovePrototype();
    EXPECT_EQ(Take(), "(-1 -0 -1) (2 +a[0] +a[1] 2) (2 +rows[0] <a[0]> +rows[1] <a[1]> 2) ");
}

TEST_F(SkinCollection, AnItemTakesOnlyItsOwnObjectsAway) {
    AddGain("knobs[0]");
    CSkinCollection knobs("knobs");
    Fill(knobs);
    knobs.SetCount(1);
    EXPECT_EQ(TakeMessages(log), "'knobs[0]' : this object identifier already exists, use another identifier.\n");
    knobs.SetCount(0);
    EXPECT_EQ(GetNumber("knobs[0]"), 0);
}

TEST_F(SkinCollection, DeletesRemovedItemsWhenNobodyNeedsThem) {
    CSkinCollection knobs("knobs");
    Fill(knobs);
    knobs.SetCount(2);
    struct CLiving : Core::IDestroy {
        Core::CLife life;
    };
    const auto watch = [&](int index) {
        auto* living = new CLiving;
        factory->GetItem(index)->GetModel().AddDestroyable(living);
        return Core::CLifeWatch(living->life);
    };
    const Core::CLifeWatch first = watch(0), second = watch(1);
    CObjectHold hold = HoldObject(model.GetObjects().GetObject("knobs[0]"));

    knobs.SetCount(0);
    {
        const CRemovedItems::CWait dialog;
        thread.RunPosted();
        timers.Advance(1000);
    }
    EXPECT_FALSE(second.IsOver());
    timers.Advance(1000);
    EXPECT_TRUE(second.IsOver());
    EXPECT_FALSE(first.IsOver());
    EXPECT_TRUE(timers.GetPeriods().empty());

    hold.reset();
    knobs.SetCount(1);
    knobs.SetCount(0);
    thread.RunPosted();
    EXPECT_TRUE(first.IsOver());
}

}
}
