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
    // The widgets of items lie above the others.
    EXPECT_EQ(Describe(), "73x1: 0,0 1x1 71,0 2x1 1,0 10x1 11,0 10x1 21,0 20x1 41,0 30x1");
    SetNumber("a.count", 3);
    EXPECT_EQ(Describe(), "83x1: 0,0 1x1 81,0 2x1 1,0 10x1 11,0 10x1 31,0 20x1 51,0 30x1 21,0 10x1");
    SetNumber("b.count", 0);
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "13x1: 0,0 1x1 11,0 2x1 1,0 10x1");
    SetNumber("a.count", 0);
    SetNumber("b.count", 1);
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "63x1: 0,0 1x1 61,0 2x1 11,0 20x1 31,0 30x1 1,0 10x1");
}

TEST_F(Skin, GivesItemsRowsAndStyles) {
    EXPECT_EQ(Load(std::string(kCounts) + R"(
        <TABLE text_color="#ff0000">
            <COLLECTION id="a" count="2"><TABLE_ROW height="5"><TEXT value="" width="7" height="5"/></TABLE_ROW></COLLECTION>
            <TABLE_ROW height="3"><WIDGET width="3" height="3"/></TABLE_ROW>
        </TABLE>)"),
              "");
    EXPECT_EQ(Describe(), "7x13: 2,10 3x3 0,0 7x5 0,5 7x5");
    SetNumber("a.count", 1);
    EXPECT_EQ(Describe(), "7x8: 2,5 3x3 0,0 7x5");
    SetNumber("a.count", 3);
    EXPECT_EQ(Describe(), "7x18: 2,15 3x3 0,0 7x5 0,5 7x5 0,10 7x5");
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

TEST_F(Skin, StopsReportingAfterAFewCollections) {
    for (int box = 0; box < 3; ++box)
        driver.AnswerAlert("OK");
    EXPECT_EQ(Load("<REPEAT count='50'><COLLECTION id='c$index$'><PARAM_TEXT param_id='missing'/></COLLECTION></REPEAT>"), "");
    EXPECT_EQ(driver.GetShown().size(), 3u);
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
        EXPECT_FALSE(data.IsCaptured());
        EXPECT_EQ(GetNumber("p.capturing"), 0.0);
        thread.RunPosted();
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
