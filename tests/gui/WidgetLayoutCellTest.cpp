#include "gui/layout/WidgetLayoutCell.h"

#include <gtest/gtest.h>

#include "gui/CustomWidget.h"
#include "gui/lightwidgets/LightWidgetAdapter.h"
#include "platform/appkit/Driver.h"
#include "tests/gui/Pads.h"
#include "tests/platform/appkit/Windows.h"

namespace Nexel::GUI {
namespace {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Layout::CGroupLayoutCell;

/// A row in an adapter: a light widget, and a light panel with a native widget in it.
class WidgetLayoutCell : public testing::Test {
protected:
    WidgetLayoutCell() {
        root.AddChild(&lamp, false);
        root.AddChild(&panel, false);
        adapter.Create(*GetOrCreateWidgetOfView(Foundation::Send<NativeObject*>(window.Get(), "contentView"_sel)));
        native.SetSize({80, 25});
        native.Create(static_cast<IWidget&>(adapter));
        rootCell.SetAutoSize(true);
        panelCell.SetAutoSize(true);
        nativeCell.SetParentWidget(&panel);
        rootCell.AddCell(&lampCell, {}, false);
        rootCell.AddCell(&panelCell, {}, false);
        panelCell.AddCell(&nativeCell, {}, false);
        rootCell.SetLayoutActive(true);
    }
    ~WidgetLayoutCell() override { rootCell.SetLayoutActive(false); }

    AppKit::Driver driver;
    Foundation::Ref<> window = AppKit::Testing::OpenWindow({100, 100, 300, 200});
    SInputLog log;
    CPad root{log, "", {}};
    CPad lamp{log, "", {0, 0, 10, 11}};
    CPad panel{log, "", {}};
    CLightWidgetAdapter adapter{&root, false};
    CCustomWidget native;
    CWidgetLayoutCell rootCell{adapter, 5, 5, 4, CGroupLayoutCell::Horizontal};
    CLightWidgetLayoutCell lampCell{lamp, 0, 0, 0, CGroupLayoutCell::Vertical};
    CLightWidgetLayoutCell panelCell{panel, 2, 3, 0, CGroupLayoutCell::Vertical};
    CWidgetLayoutCell nativeCell{native, 0, 0, 0, CGroupLayoutCell::Vertical};
};

TEST_F(WidgetLayoutCell, PlacesEachWidgetInTheOneAroundIt) {
    EXPECT_EQ(root.GetSize(), C2DSize(108, 41));
    EXPECT_EQ(lamp.GetPosition(), C2DPoint(5, 15));
    EXPECT_EQ(C2DRectangle(panel.GetPosition(), panel.GetSize()), C2DRectangle(19, 5, 84, 31));
    EXPECT_EQ(C2DRectangle(native.GetPosition(), native.GetSize()), C2DRectangle(21, 8, 80, 25));

    panelCell.SetOffset({100, 1});
    EXPECT_EQ(panel.GetPosition(), C2DPoint(119, 6));
    EXPECT_EQ(native.GetPosition(), C2DPoint(121, 9)) << "the offset counts once";
    EXPECT_TRUE(GetVisibleRectInHost(panel).IsEmpty());
    panelCell.SetOffset({10, 0});
    EXPECT_EQ(GetVisibleRectInHost(panel), C2DRectangle(29, 5, 79, 31));

    lampCell.SetExplicitSize({-3, 11});
    EXPECT_EQ(lamp.GetSize(), C2DSize(0, 11));
}

TEST_F(WidgetLayoutCell, ShowsAWidgetWhenItAndAllCellsAroundItAreToBeSeen) {
    panelCell.SetVisible(false);
    EXPECT_FALSE(panel.IsShown());
    EXPECT_FALSE(native.IsShown());
    EXPECT_EQ(adapter.GetSize(), C2DSize(20, 21));
    nativeCell.SetObjectShown(true);
    EXPECT_FALSE(native.IsShown());
    panelCell.SetVisible(true);
    EXPECT_TRUE(native.IsShown());

    nativeCell.SetObjectShown(false);
    rootCell.Relayout();
    EXPECT_FALSE(native.IsShown());
    EXPECT_EQ(panel.GetSize(), C2DSize(84, 31)) << "it keeps its room";
}

}
}
