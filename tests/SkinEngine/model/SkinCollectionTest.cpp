#include "ModelFixture.h"

#include "SkinEngine/model/SkinCollection.h"
#include "TestItemFactory.h"
#include "datamodel/CaptureParamLink.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;

class SkinCollection : public CModelTest {
protected:
    template <class T>
    void Fill(T& collection) {
        collection.SetItemFactory(std::make_unique<CTestItemFactory>(model, events));
    }
    std::string Take() { return std::exchange(events, ""); }

    std::string events;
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

    // Nothing that a skin shows: a damaged state or a script asks for it.
    CSkinCollection many("many");
    many.SetCount(2147483647);
    EXPECT_EQ(many.GetCount(), 10000);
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

/// Those in items that have gone are kept, disconnected.
TEST_F(SkinCollection, MakesRoomForOthersWhenDisconnected) {
    CSkinCollection first("a"), second("b"), third("c");
    for (CSkinCollection* each : {&first, &second, &third})
        each->SetCount(10000);
    EXPECT_EQ(third.GetCount(), 0);
    first.Disconnect();
    third.SetCount(10000);
    EXPECT_EQ(third.GetCount(), 10000);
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

// The model's links keep the objects that they were given by name, whatever happens to the item.
TEST_F(SkinCollection, LinksOutliveTheItemsThatTheyName) {
    CSkinModelCollectionItem* item = new CSkinModelCollectionItem(model);
    auto* source = new Objects::CCaptureParam;
    source->GetWritableInfo().SetMax(10);
    item->GetModel().AddEditableParam("source", source, nullptr, true);
    item->KeepObjects();
    Objects::CCaptureParam* target = AddGain("target");
    auto* link = new Objects::CCaptureParamLink;
    link->SetSource(source);
    link->SetTarget(target);
    link->SetEnabled(true);
    model.AddConnection(link, true);
    model.SetEnabled(true);
    source->SetValue(3);
    EXPECT_EQ(target->GetValue(), 3);
    delete item;
    source->SetValue(4);
    EXPECT_EQ(target->GetValue(), 4);
    model.Clear();
}

}
}
