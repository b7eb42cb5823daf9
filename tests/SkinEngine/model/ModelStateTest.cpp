#include "ModelFixture.h"

#include <random>
#include <vector>

#include "SkinEngine/model/ModelObjectContent.h"
#include "SkinEngine/model/ModelState.h"
#include "SkinEngine/model/ObjectsGroup.h"
#include "SkinEngine/model/SkinCollection.h"
#include "TestItemFactory.h"
#include "datamodel/IncrementalHistoryManager.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "tests/core/Streams.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;

/// gain, label, curve, the group "panel" with x, and the collection "items"; all of them saved.
class ModelState : public CModelTest {
protected:
    ModelState() {
        gain = AddGain("gain");
        label = new CCaptureString;
        label->GetWritableInfo().SetDefaultValue("none");
        EXPECT_TRUE(model.AddString("label", label, nullptr, true));
        x = AddGain("x");
        panel = new CObjectsGroup;
        EXPECT_TRUE(model.AddObjectsGroup("panel", panel, nullptr, true));
        EXPECT_TRUE(panel->AddObject("x", *model.GetObjects().GetObject("x")));
        for (const char* name : {"gain", "label", "panel"})
            EXPECT_TRUE(model.AddStateObject(name, nullptr, false));
    }

    CCaptureParam* gain;
    CCaptureString* label;
    CCaptureParam* x;
    CObjectsGroup* panel;
};

constexpr const char* kDocument =
    "<r><state version=\"4\">"
    "<params pCount=\"1\"><p0 name=\"gain\" value=\"0.5\"/></params>"
    "<curves cCount=\"0\"/><surfaces sCount=\"0\"/>"
    "<strings sCount=\"1\"><s0 name=\"label\" value=\"abc\"/></strings>"
    "<collectionCounts cCount=\"0\"/><properties pCount=\"0\"/>"
    "<groups gCount=\"1\"><g0 name=\"panel\"><value version=\"4\">"
    "<params pCount=\"1\"><p0 name=\"x\" value=\"1\"/></params>"
    "<curves cCount=\"0\"/><surfaces sCount=\"0\"/><strings sCount=\"0\"/><collectionCounts cCount=\"0\"/>"
    "<properties pCount=\"0\"/><groups gCount=\"0\"/></value></g0></groups>"
    "</state></r>";

TEST_F(ModelState, IsADocument) {
    gain->SetValue(0.5);
    label->SetValue("abc");
    x->SetValue(1);
    EXPECT_EQ(Serialization::ToXml(model), kDocument);

    gain->SetValue(2);
    label->SetValue("");
    x->SetValue(2);
    model.SetEnabled(true);
    CEventCounter switches(model.GetEnableChangeEvent());
    EXPECT_TRUE(Serialization::FromXml(kDocument, model));
    EXPECT_EQ(gain->GetValue(), 0.5);
    EXPECT_STREQ(label->GetValue(), "abc");
    EXPECT_EQ(x->GetValue(), 1);
    EXPECT_EQ(switches.Take(), 2);
    EXPECT_TRUE(model.IsEnabled());
    EXPECT_EQ(TakeMessages(log), "");
}

TEST_F(ModelState, GoesBackToItsDefaultsWithoutADocument) {
    gain->SetValue(2);
    label->SetValue("abc");
    x->SetValue(2);
    EXPECT_TRUE(!Serialization::FromXml("<r/>", model));
    EXPECT_EQ(gain->GetValue(), 0);
    EXPECT_STREQ(label->GetValue(), "none");
    EXPECT_EQ(x->GetValue(), 2);
    EXPECT_FALSE(model.IsEnabled());
}

// In every document that undo hands out, whole or not, with items that come and go.
TEST_F(ModelState, ComesBackByUndo) {
    std::string events;
    auto* items = new CSkinCollection("items");
    items->SetItemFactory(std::make_unique<CTestItemFactory>(model, events));
    EXPECT_TRUE(model.AddCollection("items", items, nullptr, true));
    EXPECT_TRUE(model.AddStateObject("items", nullptr, false));
    auto* curve = new CCaptureCurve;
    EXPECT_TRUE(model.AddCurve("curve", curve, nullptr, true));
    EXPECT_TRUE(model.AddStateObject("curve", nullptr, false));
    model.SetEnabled(true);

    for (const bool differences : {false, true}) {
        Serialization::CIncrementalHistoryManager history(&model);
        history.SetRestoreFlattenedStates(differences);
        std::vector<std::string> states;
        std::mt19937 random(1);
        const auto edit = [&](int count) {
            switch (count % 5) {
            case 0: return gain->SetValue(random() % 20);
            case 1: return label->SetValue(std::to_string(random()).c_str());
            case 2: return items->SetCount(random() % 4);
            case 3: return curve->SetValue(Math::CAffineFunction(random() % 9, 1));
            default: return x->SetValue(random() % 20);
            }
        };
        for (int count = 0; count < 60; ++count) {
            edit(count);
            if (items->GetCount() > 1)
                Get<ICaptureParam>("items[1]").SetValue(count);
            history.AddState();
            if (states.empty() || states.back() != Serialization::ToXml(model))
                states.push_back(Serialization::ToXml(model));
        }
        int current = static_cast<int>(states.size()) - 1;
        for (int count = 0; count < 200; ++count) {
            const bool undo = random() % 5 < 3;
            if (!(undo ? history.CanUndo() : history.CanRedo()))
                continue;
            undo ? history.Undo() : history.Redo();
            current += undo ? -1 : 1;
            ASSERT_EQ(Serialization::ToXml(model), states[current]) << differences << count;
        }
    }
    EXPECT_EQ(TakeMessages(log), "");
    model.Clear();
}

TEST_F(ModelState, ReadsOlderDocumentsAndReportsWhatDoesNotFit) {
    CModelState state;
    const auto read = [&](const char* version) {
        const std::string text = std::string("<r ") + version +
                                 "><params pCount=\"2\"><p0 name=\"x\" value=\"3\"/><p1 name=\"gain.default\" value=\"3\"/></params>"
                                 "<curves cCount=\"0\"/><surfaces sCount=\"0\"/>"
                                 "<strings sCount=\"2\"><s0 name=\"gain\" value=\"a\"/><s1 name=\"gone\" value=\"b\"/></strings>"
                                 "<collectionCounts cCount=\"1\"><c0 name=\"x\" value=\"2\"/></collectionCounts></r>";
        return Serialization::FromXml(text.c_str(), state);
    };
    EXPECT_TRUE(read("version=\"1\""));
    state.Restore(model.GetObjects(), true);
    EXPECT_EQ(x->GetValue(), 3);
    EXPECT_EQ(TakeMessages(log),
              "gain: Unknown string identifier (wrong object type).\ngone: Unknown identifier (object does not exist).\n");

    // Lacks what this version has, and names a collection that is none.
    EXPECT_FALSE(read("version=\"4\""));
    state.Restore(model.GetObjects(), true);
    EXPECT_EQ(TakeMessages(log).find(": Unknown identifier (object does not exist).\n"), 0u);
}

TEST_F(ModelState, WritesOneObjectWhateverItsKind) {
    auto* curve = new CCaptureCurve;
    curve->SetValue(Math::CAffineFunction(2, 1));
    EXPECT_TRUE(model.AddCurve("curve", curve, nullptr, true));
    EXPECT_TRUE(model.AddActionLink("action", new CAction, nullptr, true));
    EXPECT_TRUE(panel->AddObject("bend", *model.GetObjects().GetObject("curve")));
    x->SetValue(1);

    Serialization::CMemDataObject document;
    for (const char* name : {"gain", "label", "panel", "gain.unit"})
        EXPECT_TRUE(WriteObjectContent(document, name, *model.GetObjects().GetObject(name))) << name;
    EXPECT_FALSE(WriteObjectContent(document, "action", *model.GetObjects().GetObject("action")));

    x->SetValue(5);
    gain->SetValue(5);
    curve->SetValue(Math::CConstantFunction(0));
    EXPECT_TRUE(ReadObjectContent(document, "panel", *model.GetObjects().GetObject("panel")));
    EXPECT_EQ(x->GetValue(), 1);
    EXPECT_EQ(curve->GetValue().GetValue(3), 7);
    // What the document lacks goes back to the default.
    EXPECT_TRUE(ReadObjectContent(document, "missing", *model.GetObjects().GetObject("gain")));
    EXPECT_EQ(gain->GetValue(), 0);
    EXPECT_FALSE(ReadObjectContent(document, "gain.unit", *model.GetObjects().GetObject("gain.info")));

    const auto kind = [&](const char* name) { return GetObjectTypeInfo(*model.GetObjects().GetObject(name)); };
    EXPECT_STREQ(kind("gain.unit"), "{30196F3F-B5D5-4571-930A-83D3F0E32D16}");
    EXPECT_STREQ(kind("panel"), "{0779F8E6-34E0-4DA5-9307-ECC37BE0FA8A}");
    EXPECT_EQ(kind("action"), nullptr);
}

TEST_F(ModelState, GroupsTellOfTheirMembersAndNeverHoldThemselves) {
    CEventCounter changes(Get<Core::IEventProvider>("panel.value_changed"));
    EXPECT_TRUE(panel->AddObject("again", *model.GetObjects().GetObject("x")));
    EXPECT_FALSE(panel->AddObject("x", *model.GetObjects().GetObject("gain")));
    auto* outer = new CObjectsGroup;
    EXPECT_TRUE(model.AddObjectsGroup("outer", outer, nullptr, true));
    EXPECT_TRUE(outer->AddObject("inner", *model.GetObjects().GetObject("panel")));
    EXPECT_FALSE(outer->AddObject("self", *model.GetObjects().GetObject("outer")));
    EXPECT_FALSE(panel->AddObject("circle", *model.GetObjects().GetObject("outer")));

    CEventCounter outerChanges(outer->GetValueChangedEvent());
    panel->GetObjects().RemoveObject("again");
    x->SetValue(1);
    gain->SetValue(1);
    EXPECT_EQ(changes.Take(), 1);
    EXPECT_EQ(outerChanges.Take(), 1);
    panel->Disconnect();
    x->SetValue(2);
    EXPECT_EQ(changes.Take(), 0);
}

}
}
