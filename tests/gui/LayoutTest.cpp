#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "gui/layout/GroupLayoutCell.h"
#include "gui/layout/TableLayoutCell.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::Layout {
namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

/// A cell without content that remembers where it was put.
class CBox : public CGroupLayoutCell {
public:
    CBox(int width, int height) : CGroupLayoutCell(width, height, 0, 0, 0, Horizontal) { SetAutoSize(false); }

    void Layout(const C2DPoint& position, const C2DPoint& localPosition) override {
        CGroupLayoutCell::Layout(position, localPosition);
        placed = position;
    }

    C2DPoint placed;
};

CLayoutOptions Options(float width = -1, float height = -1, float flex = 0) {
    CLayoutOptions options;
    options.SetWidth(width);
    options.SetHeight(height);
    options.SetFlex(flex);
    return options;
}

std::string Describe(const std::vector<CBox*>& boxes) {
    std::string text;
    for (const CBox* box : boxes) {
        const C2DSize size = box->GetSize();
        text += (text.empty() ? "" : " ") + std::to_string(box->placed.x) + "," + std::to_string(box->placed.y) + ":" +
                std::to_string(size.width) + "x" + std::to_string(size.height);
    }
    return text;
}

struct SChildCase {
    int width;
    int height;
    CLayoutOptions options;
};

struct SGroupCase {
    const char* name;
    int type;
    int hMargin, vMargin, spacing;
    C2DSize size; ///< -1: follows the content
    bool reflow;
    std::vector<SChildCase> children;
    C2DSize expectedSize;
    const char* expected;
};

CLayoutOptions At(int x) {
    CLayoutOptions options;
    options.SetHPosition(x);
    return options;
}

CLayoutOptions Aligned(EHAlign h, EVAlign v) {
    CLayoutOptions options;
    options.SetHAlign(h);
    options.SetVAlign(v);
    return options;
}

// clang-format off
const SGroupCase groupCases[] = {
    {"Row", 0, 5, 3, 4, {-1, -1}, false, {{10, 20, {}}, {30, 8, {}}}, {54, 26}, "5,3:10x20 19,9:30x8"},
    {"Column", 1, 3, 5, 4, {-1, -1}, false, {{20, 10, {}}, {8, 30, {}}}, {26, 54}, "3,5:20x10 9,19:8x30"},
    {"FlexInProportion", 0, 0, 0, 0, {100, 10}, false, {{30, 10, Options(-1, -1, 1)}, {30, 10, Options(-1, -1, 2)}}, {100, 10}, "0,0:43x10 43,0:57x10"},
    {"FlexLosesNoPixel", 0, 0, 0, 0, {40, 10}, false, {{10, 10, Options(-1, -1, 1)}, {10, 10, Options(-1, -1, 1)}, {10, 10, Options(-1, -1, 1)}}, {40, 10}, "0,0:13x10 13,0:14x10 27,0:13x10"},
    {"FlexShrinks", 1, 0, 0, 0, {10, 50}, false, {{10, 40, Options(-1, -1, 1)}, {10, 20, {}}}, {10, 50}, "0,0:10x30 0,30:10x20"},
    {"RelativeWidth", 0, 5, 0, 0, {110, 10}, false, {{1, 10, Options(0.5f)}, {20, 10, {}}}, {110, 10}, "5,0:50x10 55,0:20x10"},
    {"OwnPosition", 0, 5, 0, 2, {-1, -1}, false, {{10, 10, {}}, {10, 10, At(40)}, {10, 10, {}}}, {67, 10}, "5,0:10x10 40,0:10x10 52,0:10x10"},
    {"Reflow", 0, 0, 7, 0, {100, 60}, true, {{60, 10, {}}, {50, 10, {}}, {30, 10, {}}}, {100, 60}, "0,7:60x10 0,24:50x10 50,24:30x10"},
    {"Stack", 2, 2, 2, 0, {50, 40}, false, {{10, 10, Aligned(EHAlign::Right, EVAlign::Bottom)}, {10, 10, Aligned(EHAlign::Left, EVAlign::Top)}, {10, 10, Options(-1, -1, 1)}}, {50, 40}, "38,28:10x10 2,2:10x10 2,2:46x36"},
    {"EmptyRow", 0, 5, 3, 4, {-1, -1}, false, {}, {10, 0}, ""},
    {"EmptyReflowedRow", 0, 5, 3, 4, {-1, -1}, true, {}, {10, 6}, ""},
    {"EmptyStack", 2, 5, 3, 4, {-1, -1}, false, {}, {0, 0}, ""},
};
// clang-format on

class GroupLayout : public testing::TestWithParam<SGroupCase> {};

TEST_P(GroupLayout, PlacesItsCellsTheSameEachTime) {
    const SGroupCase& test = GetParam();
    CGroupLayoutCell group(test.size, test.hMargin, test.vMargin, test.spacing, test.type);
    group.SetAutoWidth(test.size.width < 0);
    group.SetAutoHeight(test.size.height < 0);
    group.SetReflow(test.reflow);
    std::vector<CBox*> boxes;
    for (const SChildCase& child : test.children) {
        boxes.push_back(new CBox(child.width, child.height));
        group.AddCell(boxes.back(), child.options, true);
    }
    group.SetLayoutActive(true);
    EXPECT_EQ(group.GetSize(), test.expectedSize);
    EXPECT_EQ(Describe(boxes), test.expected);

    // Cells have other sizes now than at first.
    group.UpdateLayout();
    EXPECT_EQ(group.GetSize(), test.expectedSize);
    EXPECT_EQ(Describe(boxes), test.expected);
    group.Relayout();
    EXPECT_EQ(Describe(boxes), test.expected);
}

INSTANTIATE_TEST_SUITE_P(Cases, GroupLayout, testing::ValuesIn(groupCases), [](const auto& info) { return info.param.name; });

TEST(GroupLayoutTest, AlignsWhatIsSmallerThanTheGroupAlsoWithRelativeCells) {
    CGroupLayoutCell group(110, 10, 5, 0, 0, CGroupLayoutCell::Horizontal);
    group.SetAutoSize(false);
    group.SetContentAlign(EHAlign::Right, EVAlign::Top);
    CBox half(1, 10), fixed(20, 10);
    group.AddCell(&half, Options(0.5f), false);
    group.AddCell(&fixed, {}, false);
    group.SetLayoutActive(true);
    EXPECT_EQ(Describe({&half, &fixed}), "35,0:50x10 85,0:20x10");
    group.UpdateLayout();
    EXPECT_EQ(Describe({&half, &fixed}), "35,0:50x10 85,0:20x10");
}

TEST(GroupLayoutTest, FollowsItsCellsAndTellsEachChangeOnce) {
    CGroupLayoutCell root(0, 0, 0, 0, 0, CGroupLayoutCell::Vertical);
    auto* inner = new CGroupLayoutCell(0, 0, 1, 1, 0, CGroupLayoutCell::Horizontal);
    CBox first(10, 10), second(10, 10);
    root.AddCell(inner, {}, true);
    ILayoutOptions* options = inner->AddCell(&first, {}, false);
    inner->AddCell(&second, {}, false);
    EXPECT_EQ(root.GetSize(), C2DSize()) << "nothing happens before layout is active";
    root.SetLayoutActive(true);
    EXPECT_EQ(root.GetSize(), C2DSize(22, 12));

    CEventCounter sizes(inner->GetSizeEvent()), positions(second.GetPositionChangeEvent());
    first.SetExplicitSize({30, 10});
    EXPECT_EQ(root.GetSize(), C2DSize(42, 12));
    EXPECT_EQ(second.placed, C2DPoint(31, 1));
    EXPECT_EQ(sizes.Take(), 1);
    EXPECT_EQ(positions.Take(), 1);

    first.SetVisible(false);
    EXPECT_EQ(root.GetSize(), C2DSize(12, 12));
    EXPECT_EQ(second.placed, C2DPoint(1, 1));
    first.SetVisible(true);
    options->SetHPosition(20);
    EXPECT_EQ(first.placed, C2DPoint(20, 1));
    EXPECT_EQ(root.GetSize(), C2DSize(61, 12));
}

TEST(GroupLayoutTest, KeepsTrackOfCellsThatComeAndGo) {
    auto group = std::make_unique<CGroupLayoutCell>(0, 0, 0, 0, 0, CGroupLayoutCell::Horizontal);
    group->SetLayoutActive(true);
    CBox stays(10, 10);
    auto gone = std::make_unique<CBox>(20, 10);
    group->AddCell(&stays, {}, false);
    group->AddCell(gone.get(), {}, false);
    EXPECT_EQ(group->GetInsertAfter(), gone.get());

    group->SetInsertAfter(nullptr);
    auto* front = new CBox(5, 10);
    group->AddCell(front, {}, true);
    EXPECT_EQ(group->GetInsertAfter(), front);
    EXPECT_EQ(stays.placed, C2DPoint(5, 0));

    gone.reset();
    EXPECT_EQ(group->GetSize(), C2DSize(15, 10)) << "a deleted cell leaves its group";
    group->RemoveCell(front, true);
    EXPECT_EQ(stays.placed, C2DPoint(0, 0));

    CGroupLayoutCell other(0, 0, 0, 0, 0, CGroupLayoutCell::Horizontal);
    other.AddCell(&stays, {}, false);
    EXPECT_EQ(group->GetSize(), C2DSize(0, 0)) << "a cell is in one group at a time";
    other.RemoveCell(&stays, false);
    EXPECT_FALSE(stays.HasParent());
    group->AddCell(&stays, {}, false);
    group.reset();
    EXPECT_FALSE(stays.HasParent());
    stays.SetExplicitSize({1, 1});
}

TEST(GroupLayoutTest, EmptiesAWholeTree) {
    CGroupLayoutCell root(0, 0, 0, 0, 0, CGroupLayoutCell::Horizontal);
    CGroupLayoutCell inner(0, 0, 0, 0, 0, CGroupLayoutCell::Horizontal);
    CBox leaf(10, 10);
    inner.AddCell(&leaf, {}, false);
    root.AddCell(new CBox(7, 7), {}, true);
    root.AddCell(&inner, {}, false);
    root.SetLayoutActive(true);
    root.RemoveAllCells();
    EXPECT_EQ(root.GetSize(), C2DSize(0, 0));
    EXPECT_FALSE(inner.HasParent());
    EXPECT_FALSE(leaf.HasParent());
}

TEST(LayoutCellTest, KeepsItsSizeWithinLimits) {
    CBox box(10, 10);
    box.SetMinimumSize({50, -1});
    box.SetMaximumSize({40, -1});
    CEventCounter sizes(box.GetSizeEvent());
    box.SetSize({100, 10});
    EXPECT_EQ(box.GetSize(), C2DSize(50, 10));
    box.SetSize({100, 10});
    EXPECT_EQ(sizes.Take(), 1);

    CBox fixed(10, 10);
    fixed.SetFixedWidth({30, 99});
    fixed.SetSize({100, 12});
    EXPECT_EQ(fixed.GetSize(), C2DSize(30, 12));
    fixed.SetMaximumSize({20, 20});
    fixed.SetFixedSize({70, 70});
    EXPECT_EQ(fixed.GetSize(), C2DSize(70, 70));
}

TEST(LayoutCellTest, SumsUpEventsWhileTheyAreDisabled) {
    CBox box(10, 10);
    CEventCounter sizes(box.GetSizeEvent());
    EXPECT_TRUE(box.EnableEvents(false));
    box.SetSize({1, 1});
    box.SetSize({2, 2});
    EXPECT_FALSE(box.EnableEvents(true));
    EXPECT_EQ(sizes.Take(), 1);
    box.EnableEvents(false);
    box.SetSize({1, 1});
    box.SetSize({2, 2});
    box.EnableEvents(true);
    EXPECT_EQ(sizes.Take(), 0);
}

struct SRowCase {
    CTableLayoutCell::SRowSettings settings;
    std::vector<SChildCase> cells;
};

struct STableCase {
    const char* name;
    int hMargin, vMargin, spacing;
    C2DSize size;
    std::vector<SRowCase> rows;
    C2DSize expectedSize;
    const char* expected;
};

// clang-format off
const STableCase tableCases[] = {
    {"Columns", 0, 0, 2, {-1, -1}, {{{}, {{10, 5, {}}, {20, 8, {}}}}, {{}, {{30, 4, {}}}}}, {52, 14}, "10,1:10x5 32,0:20x8 0,10:30x4"},
    {"FixedHeight", 0, 0, 0, {-1, -1}, {{{-1, 25, 0}, {{10, 5, {}}}}}, {10, 25}, "0,10:10x5"},
    {"RelativeHeight", 0, 2, 0, {-1, 104}, {{{0.5f, -1, 0}, {{10, 10, {}}}}, {{}, {{10, 20, {}}}}}, {10, 104}, "0,22:10x10 0,52:10x20"},
    {"ColumnFlex", 0, 0, 0, {100, -1}, {{{}, {{20, 10, Options(-1, -1, 1)}, {30, 10, {}}}}}, {100, 10}, "0,0:70x10 70,0:30x10"},
    {"RowFlex", 0, 0, 0, {-1, 100}, {{{-1, -1, 1}, {{10, 10, {}}}}, {{-1, -1, 1}, {{10, 20, {}}}}}, {10, 100}, "0,17:10x10 0,62:10x20"},
    {"HalfAPixelSkipsRowsWithoutFlex", 0, 0, 0, {-1, 126}, {{{-1, -1, 1}, {{10, 0, Options(-1, 1)}}}, {{-1, 25, 0}, {{10, 0, Options(-1, 1)}}}, {{-1, -1, 1}, {{10, 0, Options(-1, 1)}}}}, {10, 126}, "0,0:10x51 0,51:10x25 0,76:10x50"},
    {"HalfAPixelSkipsColumnsWithoutFlex", 0, 0, 0, {126, -1}, {{{}, {{0, 10, Options(-1, -1, 1)}, {25, 10, {}}, {0, 10, Options(-1, -1, 1)}}}}, {126, 10}, "0,0:51x10 51,0:25x10 76,0:50x10"},
    {"RowAndColumnFlex", 0, 0, 0, {50, 100}, {{{-1, -1, 1}, {{10, 10, Options(-1, 1, 1)}, {5, 10, {}}}}, {{-1, -1, 1}, {{10, 20, {}}}}}, {50, 100}, "0,0:45x45 45,17:5x10 17,62:10x20"},
    {"OwnPositionDoesNotCount", 0, 0, 0, {-1, -1}, {{{}, {{10, 5, At(40)}}}}, {10, 5}, "0,0:10x5"},
};
// clang-format on

class TableLayout : public testing::TestWithParam<STableCase> {};

TEST_P(TableLayout, PlacesItsCellsTheSameEachTime) {
    const STableCase& test = GetParam();
    CTableLayoutCell table(test.size, test.hMargin, test.vMargin, test.spacing, test.spacing);
    table.SetAutoWidth(test.size.width < 0);
    table.SetAutoHeight(test.size.height < 0);
    std::vector<CBox*> boxes;
    for (const SRowCase& row : test.rows) {
        table.AddRow(row.settings);
        for (const SChildCase& child : row.cells) {
            boxes.push_back(new CBox(child.width, child.height));
            table.AddCell(boxes.back(), child.options, true);
        }
    }
    table.SetLayoutActive(true);
    for (int pass = 0; pass < 3; ++pass) {
        EXPECT_EQ(table.GetSize(), test.expectedSize);
        EXPECT_EQ(Describe(boxes), test.expected) << "pass " << pass;
        pass == 0 ? table.UpdateLayout() : table.Relayout();
    }
}

INSTANTIATE_TEST_SUITE_P(Cases, TableLayout, testing::ValuesIn(tableCases), [](const auto& info) { return info.param.name; });

TEST(TableLayoutTest, AlignsRowsOfRelativeHeight) {
    CTableLayoutCell table(10, 100, 0, 0, 0, 0);
    table.SetAutoSize(false);
    table.SetContentAlign(EHAlign::Left, EVAlign::Center);
    CBox box(10, 10);
    table.AddRow({0.5f, -1, 0});
    table.AddCell(&box, {}, false);
    table.SetLayoutActive(true);
    EXPECT_EQ(Describe({&box}), "0,45:10x10") << "a row of 50 in the middle of 100";
}

TEST(TableLayoutTest, KeepsTrackOfRowsAndCells) {
    CTableLayoutCell table(0, 0, 0, 0, 3, 3);
    table.SetLayoutActive(true);
    CBox lost(10, 10), first(10, 10), second(20, 10), third(30, 10), wide(40, 10);
    EXPECT_EQ(table.AddCell(&lost, {}, false), nullptr) << "there is no row yet";
    table.AddRow({});
    table.AddCell(&first, {}, false);
    table.AddCell(&second, {}, false);
    ITableLayoutRow* firstRow = table.GetRowInsertAfter();
    table.AddRow({});
    table.AddCell(&wide, {}, false);
    EXPECT_EQ(table.GetSize(), C2DSize(63, 23));

    table.SetLayoutActive(true); // for the cells that have come since
    first.SetVisible(false);
    EXPECT_EQ(second.placed.x, 10) << "the next cell moves into the column, which is 40 wide";
    first.SetVisible(true);

    table.SetInsertAfter(&first);
    table.AddCell(&third, {}, false);
    EXPECT_EQ(table.GetInsertAfter(), &third);
    EXPECT_EQ(table.GetRowInsertAfter(), firstRow);
    EXPECT_LT(third.placed.x, second.placed.x);

    table.RemoveCell(&third, false);
    EXPECT_EQ(table.GetSize(), C2DSize(63, 23));
    firstRow->Remove();
    EXPECT_EQ(table.GetSize(), C2DSize(40, 10)) << "no spacing is left over";
    EXPECT_FALSE(first.HasParent());
    table.RemoveAllCells();
    table.UpdateLayout();
    EXPECT_EQ(table.GetSize(), C2DSize(0, 0));
}

}
}
