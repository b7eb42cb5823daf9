#include <random>

#include "tests/datamodel/EventCounter.h"
#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

constexpr const char* kCounts = "<MODEL><PERSISTENT_OBJECTS object_ids='a.count;b.count'/></MODEL>";

TEST_F(Skin, PutsItemsInTheirPlace) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <ROW>
            <WIDGET width="1" height="1"/>
            <COLLECTION id="a" count="2"><WIDGET width="10" height="1"/></COLLECTION>
            <COLLECTION id="b" count="1"><WIDGET width="20" height="1"/><WIDGET width="30" height="1"/></COLLECTION>
            <WIDGET width="2" height="1"/>
        </ROW>)"),
              "");
    EXPECT_EQ(Describe(), "73x1: 0,0 1x1 1,0 10x1 11,0 10x1 21,0 20x1 41,0 30x1 71,0 2x1");
    SetNumber("a.count", 3);
    EXPECT_EQ(Describe(), "83x1: 0,0 1x1 1,0 10x1 11,0 10x1 21,0 10x1 31,0 20x1 51,0 30x1 81,0 2x1");
    SetNumber("b.count", 0);
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "13x1: 0,0 1x1 1,0 10x1 11,0 2x1");
    SetNumber("a.count", 0);
    SetNumber("b.count", 1);
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "63x1: 0,0 1x1 1,0 10x1 11,0 20x1 31,0 30x1 61,0 2x1");
}

TEST_F(Skin, GivesItemsRowsAndStyles) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <TABLE text_color="#ff0000">
            <COLLECTION id="a" count="2"><TABLE_ROW height="5"><TEXT value="" width="7" height="5"/></TABLE_ROW></COLLECTION>
            <TABLE_ROW height="3"><WIDGET width="3" height="3"/></TABLE_ROW>
        </TABLE>)"),
              "");
    EXPECT_EQ(Describe(), "7x13: 0,0 7x5 0,5 7x5 2,10 3x3");
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "7x8: 0,0 7x5 2,5 3x3");
    SetNumber("a.count", 3);
    EXPECT_EQ(Describe(), "7x18: 0,0 7x5 0,5 7x5 0,10 7x5 2,15 3x3");
}

/// Whatever the order in which the counts have changed, the skin is that which has the items written out.
TEST_F(Skin, BuildsItemsAsIfWrittenInPlace) {
    const std::pair<std::string, std::string> containers[] = {{"ROW", "CELL"}, {"LAYER_STACK", "CELL"}, {"TABLE", "TABLE_ROW"}};
    for (const auto& [container, line] : containers) {
        const auto widget = [&line](int size) {
            return "<" + line + "><WIDGET width='" + std::to_string(size) + "' height='1'/></" + line + ">";
        };
        const auto inner = [&](const std::string& name, int size) {
            return "<COLLECTION id='$item_id$." + name + "' item_name='inner'>" + widget(size) + "</COLLECTION>";
        };
        const auto load = [&](const std::string& items) {
            EXPECT_EQ(Load("<MODEL><EXPOSED_OBJECTS object_ids='*'/></MODEL><" + container + ">" + widget(1) + items + widget(6) +
                           "</" + container + ">"),
                      "");
        };
        std::mt19937 random(1);
        for (int round = 0; round < 10; ++round) {
            load("<COLLECTION id='a'>" + inner("x", 2) + widget(3) + inner("y", 4) + "</COLLECTION><COLLECTION id='b'>" +
                 inner("x", 5) + "</COLLECTION>");
            const std::string names[] = {"a", "b", "a[0].x", "a[0].y", "a[1].x", "a[1].y", "b[0].x", "b[1].x"};
            for (int step = 0; step < 40; ++step)
                if (auto* collection = Find<DataModel::ICollection>(names[random() % 8]))
                    collection->SetCount(std::min<int>(random() % 5, 2));
            const std::string built = Describe();

            const auto repeat = [&](const std::string& name, auto write) {
                std::string text;
                for (int index = 0; index < Find<DataModel::ICollection>(name)->GetCount(); ++index)
                    text += write(name + "[" + std::to_string(index) + "]");
                return text;
            };
            const auto widgets = [&](const std::string& name, int size) { return repeat(name, [&](auto) { return widget(size); }); };
            load(repeat("a", [&](auto item) { return widgets(item + ".x", 2) + widget(3) + widgets(item + ".y", 4); }) +
                 repeat("b", [&](auto item) { return widgets(item + ".x", 5); }));
            EXPECT_EQ(built, Describe()) << container << " " << round;
        }
    }
}

TEST_F(Skin, LeavesClicksToWhatLiesAboveItems) {
    for (const std::string view : {"false", "true"}) {
        const std::string button = "<INVISIBLE_PARAM_BUTTON width='10' height='10' system_widget='" + view + "' param_id=";
        EXPECT_EQ(Load(std::string(kCounts) + "<MODEL><PARAM id='below' max='1'/><PARAM id='above' max='1'/></MODEL><LAYER_STACK>" +
                       "<COLLECTION id='a' count='1'>" + button + "'below'/></COLLECTION>" + button + "'above'/></LAYER_STACK>"),
                  "");
        for (const int count : {1, 3}) {
            SetNumber("a.count", count);
            SetNumber("above", 0);
            driver.Click(window.GetNativeHandle(), 5, 5);
            EXPECT_EQ(GetNumber("above"), 1.0) << view << count;
            EXPECT_EQ(GetNumber("below"), 0.0) << view << count;
        }
    }
}

TEST_F(Skin, DeletesItemsThatHaveGone) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <MODEL><PARAM id="p" max="9"/><CURVE id="c"/><PARAM_LINK from="p" to="a[1].text.opacity"/></MODEL>
        <COLLECTION id="a" count="3"><WIDGET>
            <MODEL><PARAM id="$item_id$.x" exposed="true"/><CURVE_FROM_PARAM_OVER_TIME id="$item_id$.h" param_id="p" exposed="true"/></MODEL>
            <PARAM_TEXT id="$item_id$.text" param_id="$item_id$.x"/>
            <COLLECTION id="$item_id$.b" count="2" item_name="inner"><PARAM_TEXT_EDIT_BOX param_id="$item_id$.x"/></COLLECTION>
        </WIDGET></COLLECTION>)"),
              "");
    for (int sweep = 0; sweep < 3; ++sweep) {
        const std::weak_ptr<const void> item = DataModel::HoldObject(data.GetModel().GetObjects().GetObject("a[2].x"));
        SetNumber("a.count", 1);
        EXPECT_EQ(timers.GetPeriods().size(), 1u);
        thread.RunPosted();
        EXPECT_TRUE(item.expired());
        SetNumber("p", sweep);
        SetNumber("a.count", 3);
    }
}

/// Each item has its objects, which the rest of the skin can use.
TEST_F(Skin, ConnectsItemsWithTheSkin) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <MODEL><PARAM id="main" type="real" min="0" max="10" default="3"/><PARAM_LINK from="main" to="a[1].level"/></MODEL>
        <COLLECTION id="a" count="2">
            <MODEL><PARAM id="$item_id$.level" type="real" min="0" max="10" default="1"/></MODEL>
            <INVISIBLE_PARAM_BUTTON id="$item_id$.button" param_id="$item_id$.level" width="10" height="10"/>
            <TEXT_EDIT_BOX string_id="$item_id$.level.unit"/>
        </COLLECTION>
        <FOREACH collection_id="a"><PARAM_TEXT param_id="$a_item_id$.level" width="10" height="10"/></FOREACH>)"),
              "");
    EXPECT_EQ(GetNumber("a[0].level"), 1.0);
    EXPECT_EQ(GetNumber("a[1].level"), 3.0);
    driver.Click(window.GetNativeHandle(), 50, 5);
    driver.RunUntilIdle();
    EXPECT_EQ(GetNumber("a[0].level"), 10.0);
    EXPECT_FALSE(data.IsCaptured());

    SetNumber("a.count", 1);
    EXPECT_FALSE(Find<DataModel::ICaptureParam>("a[1].level"));
    SetNumber("main", 5.0);
    SetNumber("a.count", 3);
    EXPECT_EQ(GetNumber("a[2].level"), 1.0);
}

/// Links in items must not send anything before the skin has its saved values.
TEST_F(Skin, KeepsItemsAsleepWithItsModel) {
    factory.GetModelFactory().SetEnablesModel(false);
    EXPECT_EQ(Load(R"(
        <MODEL><PARAM id="main" type="real" min="0" max="10" default="3"/></MODEL>
        <COLLECTION id="a" count="1"><MODEL>
            <PARAM id="$item_id$.level" type="real" min="0" max="10" default="1"/><PARAM_LINK from="$item_id$.level" to="main"/>
        </MODEL></COLLECTION>)"),
              "");
    EXPECT_EQ(GetNumber("main"), 3.0);
    SetNumber("a[0].level", 2.0);
    EXPECT_EQ(GetNumber("main"), 3.0);
    data.GetModel().SetEnabled(true);
    EXPECT_EQ(GetNumber("main"), 2.0);
    data.GetModel().SetEnabled(false);
    SetNumber("a[0].level", 5.0);
    EXPECT_EQ(GetNumber("main"), 2.0);
}

/// One box tells what is wrong in all items.
TEST_F(Skin, ReportsFaultyItemsOnce) {
    driver.AnswerAlert("OK");
    EXPECT_EQ(Load(std::string(kCounts) + "<COLLECTION id='a' count='3'><PARAM_TEXT param_id='missing'/></COLLECTION>"), "");
    SetNumber("a.count", 5);
    ASSERT_EQ(driver.GetShown().size(), 1u);
    EXPECT_NE(driver.GetShown()[0].find("There were errors while parsing the skin:"), std::string::npos);
    EXPECT_NE(driver.GetShown()[0].find("missing: Unknown identifier (object does not exist)."), std::string::npos);
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(Skin, ReportsEachFaultOfItems) {
    for (int box = 0; box < 6; ++box)
        driver.AnswerAlert("OK");
    EXPECT_EQ(Load("<REPEAT count='20'><VARIABLE id='fault' formula='min($index$,5)' override='true'/>"
                   "<COLLECTION id='c$index$' count='2'><PARAM_TEXT param_id='missing$fault$'/></COLLECTION></REPEAT>"),
              "");
    ASSERT_EQ(driver.GetShown().size(), 6u);
    EXPECT_NE(driver.GetShown()[5].find("missing5: Unknown identifier"), std::string::npos);
}

TEST_F(Skin, RefusesItemsThatDoNotFit) {
    parser.SetLargestSkin(1 << 20);
    EXPECT_EQ(Load("<COLLECTION id='a' count='200'><WIDGET width='1' height='1'/></COLLECTION>"),
              "E a: 200 items are more content than a skin can have.\nE Fatal error: skin parsing failed");
}

TEST_F(Skin, LetsAnItemRemoveItselfByAClick) {
    for (const std::string widget : {"PARAM_TEXT_CONTROL param_id", "XY_PARAM_PAD system_widget='true' x_param_id"}) {
        EXPECT_EQ(Load(R"(
            <MODEL><PARAM id="p" max="1"/><PARAM_LINK from="p.capturing" to="a.count" formula="0" trigger_condition="modify"/></MODEL>
            <WIDGET width="20" height="10"/>
            <COLLECTION id="a" count="1"><)" +
                       widget + "='p' width='20' height='10'/></COLLECTION>"),
                  "");
        driver.Click(window.GetNativeHandle(), 5, 15);
        EXPECT_EQ(Describe(), "20x10: 0,0 20x10") << widget;
        EXPECT_EQ(GetNumber("p.capturing"), 0.0);
        thread.RunPosted();
        EXPECT_FALSE(data.IsCaptured());
    }
}

TEST_F(Skin, EndsWhatIsDoneToAnItemThatGoes) {
    const struct {
        const char* what;
        std::string widget;
        bool typed = false;
        double value;
    } cases[] = {
        {"knob", "<XYZ_PARAM_SCRATCH_PAD x_param_id='$item_id$.level' x_pixel_range='58' ", false, 0.5},
        {"place of the mouse", "<XY_PARAM_PAD x_param_id='$item_id$.level' ", false, 1},
        {"view of its own", "<XY_PARAM_PAD system_widget='true' x_param_id='$item_id$.level' ", false, 1},
        {"text", "<PARAM_TEXT_EDIT_BOX param_id='$item_id$.level' ", true, 0.25},
        {"text of the skin", "<PARAM_TEXT_EDIT_BOX param_id='p' ", true, 0.25},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        EXPECT_EQ(Load("<MODEL><PARAM id='p' type='real' max='1'/><PERSISTENT_OBJECTS object_ids='a.count'/></MODEL>"
                       "<COLLECTION id='a' count='2'><MODEL><PARAM id='$item_id$.level' type='real' max='1'/>"
                       "<PARAM_LINK from='$item_id$.level' to='p' trigger_condition='modify'/></MODEL>" +
                       c.widget + "width='40' height='20'/></COLLECTION>"),
                  "");
        CEventCounter begun(data.GetBeginCaptureEvent()), ended(data.GetEndCaptureEvent());
        const auto& param = *Find<DataModel::IConstCaptureParam>("p");
        driver.Wait(0.6);
        if (c.typed) {
            driver.DoubleClick(window.GetNativeHandle(), 10, 30);
            driver.Type("0.25");
        } else {
            driver.MoveTo(window.GetNativeHandle(), 10, 30);
            driver.Press();
            driver.MoveTo(window.GetNativeHandle(), 20, 30);
            driver.MoveTo(window.GetNativeHandle(), 39, 30);
        }
        EXPECT_TRUE(param.IsCaptured() && data.IsCaptured());
        SetNumber("a.count", 1);
        EXPECT_FALSE(param.IsCaptured());
        EXPECT_EQ(ended.Take(), 0) << "the removal is a part of it";
        thread.RunPosted();
        EXPECT_FALSE(data.IsCaptured());
        EXPECT_EQ(std::pair(begun.Take(), ended.Take()), std::pair(1, 1));
        EXPECT_NEAR(param.GetValue(), c.value, 0.03);
        driver.Release();
    }
}

/// As many items as there is room for.
TEST_F(Skin, ChangesCountsAfterTheLayoutThatAsksForThem) {
    EXPECT_EQ(Load(R"(
        <MODEL><PARAM_LINK from="room.width" to="a.count" formula="x/10"/></MODEL>
        <WIDGET id="room" width="30" height="1"/>
        <ROW><COLLECTION id="a"><WIDGET width="10" height="1"/></COLLECTION></ROW>)"),
              "");
    timers.Advance(50);
    EXPECT_EQ(Describe(), "30x2: 0,0 30x1 0,1 10x1 10,1 10x1 20,1 10x1");
    SetNumber("room.width", 10);
    EXPECT_EQ(GetNumber("a.count"), 3.0);
    timers.Advance(50);
    EXPECT_EQ(Describe(), "10x2: 0,0 10x1 0,1 10x1");
    EXPECT_TRUE(timers.GetPeriods().empty());
}

TEST_F(Skin, SurvivesItemsThatGoTooEarly) {
    // Before their views have opened.
    EXPECT_EQ(Load(R"(
        <MODEL><PARAM id="none"/><STRING id="s"/><PARAM_LINK from="none" to="a.count"/></MODEL>
        <COLLECTION id="a" count="1"><COLLECTION id="$item_id$.b" count="1">
            <TEXT_EDIT_BOX string_id="s"/><TOOLTIP text="tip"/>
        </COLLECTION></COLLECTION>)"),
              "");
    EXPECT_EQ(Describe(), "0x0: ");

    // With the row that another item lies in.
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <MODEL><EXPOSED_OBJECTS object_ids="b[0].flex"/></MODEL>
        <TABLE>
            <COLLECTION id="a" count="1"><TABLE_ROW/></COLLECTION><COLLECTION id="b" count="1"><WIDGET id="$item_id$"/></COLLECTION>
        </TABLE>)"),
              "");
    SetNumber("a.count", 0);
    SetNumber("b[0].flex", 1);
    EXPECT_EQ(GetNumber("b[0].flex"), 0.0);

    // As soon as they are built, and come again as soon as they have gone.
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <MODEL><PARAM id="none"/></MODEL>
        <COLLECTION id="a"><PARAM_LINK from="none" to="a.count"/><PARAM_LINK from="none" to="none"/></COLLECTION>
        <MODEL><FORMULA_PARAM id="more" formula="a.count+1"/><PARAM_LINK from="more" to="a.count" trigger_condition="modify"/></MODEL>)"),
              "");
    SetNumber("a.count", 1);
    EXPECT_LE(GetNumber("a.count"), 1.0);
}

TEST_F(Skin, BuildsItemsInItems) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <COLLECTION id="a" count="2"><ROW>
            <WIDGET width="1" height="1"/><COLLECTION id="$item_id$.b" count="2"><WIDGET width="5" height="1"/></COLLECTION>
        </ROW></COLLECTION>)"),
              "");
    EXPECT_EQ(Describe(), "11x2: 0,0 1x1 1,0 5x1 6,0 5x1 0,1 1x1 1,1 5x1 6,1 5x1");
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "11x1: 0,0 1x1 1,0 5x1 6,0 5x1");
}

}
}
