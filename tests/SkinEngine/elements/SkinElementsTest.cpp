#include "graphics/ColorDrawer.h"
#include "graphics/FontManager.h"
#include "graphics/TextDrawer.h"
#include "gui/Cursor.h"
#include "gui/lightwidgets/LightWidget.h"
#include "SkinEngine/widgets/ICustomWidget.h"
#include "tests/SkinEngine/elements/SkinFixture.h"
#include "tests/core/CommaLocale.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

using DataModel::ICaptureParam;
using DataModel::ICaptureString;
using DataModel::IConstCaptureParam;

constexpr const char* kParam = "<MODEL><PARAM id='p' type='real' min='0' max='10' default='5'/></MODEL>";

TEST_F(Skin, ReportsNamesThatItCannotConnect) {
    struct SCase {
        const char* content;
        const char* messages;
    };
    const std::string fatal = "E Fatal error: skin parsing failed";
    const SCase cases[] = {
        {"<PARAM_TEXT param_id='q'/>", "E q: Unknown identifier (object does not exist).\n"},
        {"<PARAM_TEXT param_id='p.info'/>", "E p.info: Unknown read only parameter identifier (wrong object type).\n"},
        {"<INVISIBLE_PARAM_BUTTON param_id='s'/>", "E s: Unknown parameter identifier (wrong object type).\n"},
        {"<RULER param_info_id='p'/>", "E p: Unknown parameter info identifier (wrong object type).\n"},
        {"<CURVE_GRAPH curve_id='p'/>", "E p: Unknown read only curve identifier (wrong object type).\n"},
        {"<INVISIBLE_ACTION_BUTTON action='p' action_id='x'/>", "E p: Unknown action identifier (wrong object type).\n"},
        {"<IMAGE_PARAM_KNOB/>", "E IMAGE_PARAM_KNOB: missing param_id attribute.\nE : Unknown identifier (object does not exist).\n"},
    };
    for (const SCase& each : cases)
        EXPECT_EQ(Load(std::string(each.content) + kParam + "<MODEL><STRING id='s'/></MODEL>"), each.messages + fatal) << each.content;

    EXPECT_EQ(Load("<XY_PARAM_PAD/>"), "W XY_PARAM_PAD, not connected to any parameter (x or y)");
    EXPECT_EQ(Load("<XYZ_PARAM_SCRATCH_PAD/>"), "W XYZ_PARAM_SCRATCH_PAD, not connected to any parameter (x, y or z)");
    EXPECT_EQ(Load("<GRID/>"), "W GRID, not connected to any parameter information (x or y)");
    EXPECT_EQ(Load("<TABLE><WIDGET/></TABLE>"), "W WIDGET: lies in a TABLE, but not in a TABLE_ROW");
    const std::string damaged = files.Write("damaged.png", "no picture");
    EXPECT_EQ(Load("<IMAGE image='damaged.png'/><IMAGE image='missing.png'/>"),
              "W " + damaged + " is damaged, too large or no image.");
    EXPECT_EQ(Load("<LOAD_FONT/>"), "E Cannot load font. \"file\" attribute missing.\n" + fatal);
    EXPECT_EQ(Load("<MENU_ITEM/>"), "E Cannot instantiate a menu item outside of a menu\n" + fatal);
}

/// What an element shows of itself can be linked with in the model, whichever comes first.
TEST_F(Skin, ShowsSettingsOfItsElements) {
    EXPECT_EQ(Load(R"(
        <MODEL>
            <PARAM id="gap" type="real" min="0" max="50" default="7"/> <PARAM id="shown" type="boolean" default="1"/>
            <PARAM id="v"/> <PARAM id="w" min="0" max="1000"/> <PARAM id="mode" min="0" max="2"/>
            <PARAM_LINK from="gap" to="row.spacing"/> <PARAM_LINK from="shown" to="second.visible"/>
            <PARAM_LINK from="row.width" to="w"/> <PARAM_LINK from="mode" to="row.layout_type"/>
        </MODEL>
        <ROW id="row"><WIDGET width="20" height="10"/><WIDGET id="second" width="20" height="10"/></ROW>)"),
              "");
    EXPECT_EQ(Describe(), "47x10: 0,0 20x10 27,0 20x10");
    EXPECT_EQ(GetNumber("w"), 47.0);
    SetNumber("gap", 12.9);
    SetNumber("shown", 0);
    EXPECT_EQ(Describe(), "52x10: 0,0 20x10 -32,0 20x10");
    EXPECT_EQ(GetNumber("w"), 52.0);
    SetNumber("mode", 1);
    EXPECT_EQ(Describe(), "20x32: 0,0 20x10 -0,22 20x10");
    EXPECT_FALSE(Find<IConstCaptureParam>("row.h_margin")) << "nothing asks for it";

    auto& layoutType = *Find<ICaptureParam>("row.layout_type");
    EXPECT_STREQ(layoutType.GetInfo().GetName(), "Layout");
    char* text = nullptr;
    layoutType.GetInfo().GetValueToText().ValueToText(2.0, text);
    EXPECT_STREQ(text, "stack");
    delete[] text;
    SetNumber("row.spacing", 1e300);
    SetNumber("row.spacing", NAN);
}

TEST_F(Skin, ShowsTheValueOfControls) {
    EXPECT_EQ(Load(std::string(kParam) + R"(
        <MODEL><PERSISTENT_OBJECTS object_ids="knob.value;knob.zoom;knob.pushed;button.loop;pad.x_pixel_range"/></MODEL>
        <INVISIBLE_PARAM_MENU_BUTTON id="knob" param_id="p" width="20" height="10" max_zoom="4"/>
        <INVISIBLE_PARAM_BUTTON id="button" param_id="p" loop="no" width="20" height="10"/>
        <XYZ_PARAM_SCRATCH_PAD id="pad" x_param_id="p" x_pixel_range="200" width="20" height="10"/>)"),
              "");
    EXPECT_EQ(GetNumber("knob.value"), 0.5);
    SetNumber("knob.value", 0.25);
    EXPECT_EQ(GetNumber("p"), 2.5);
    EXPECT_EQ(Find<ICaptureParam>("knob.zoom")->GetInfo().GetMax(), 4.0);
    EXPECT_FALSE(Find<ICaptureParam>("knob.pushed")) << "only to be read";
    EXPECT_EQ(GetNumber("button.loop"), 1.0);
    EXPECT_EQ(GetNumber("pad.x_pixel_range"), 200.0);

    CEventCounter begin(data.GetBeginCaptureEvent());
    Find<ICaptureParam>("knob.value")->BeginCapture();
    EXPECT_TRUE(Find<ICaptureParam>("p")->IsCaptured());
    EXPECT_TRUE(data.IsCaptured());
    Find<ICaptureParam>("knob.value")->EndCapture();
    EXPECT_FALSE(data.IsCaptured());
    EXPECT_EQ(begin.Take(), 1);
}

TEST_F(Skin, InheritsStyles) {
    struct SCase {
        const char* size;
        int height;
    };
    // A font of 12 pixels around it.
    for (const SCase& each : {SCase{"150%", 18}, {"+2", 14}, {"-20", 0}, {"-5%", 7}, {"20", 20}, {"big", 12}, {"2000%", 240}}) {
        EXPECT_EQ(
            Load("<COLUMN font_size='12' text_color='#ff0000'><TEXT value='x' font_size='" + std::string(each.size) + "'/></COLUMN>"),
            "");
        auto& text = dynamic_cast<Graphics::CTextDrawer&>(GetWidget(0).GetGraphics());
        EXPECT_EQ(text.GetFont().GetHeight(), each.height) << each.size;
        EXPECT_EQ(text.GetTextColor(), Graphics::CRGBColor(255, 0, 0));
    }
    // One element's style is over with the element.
    EXPECT_EQ(Load("<ROW font_weight='bold' text_color='#00ff00'/><TABLE_ROW font_size='50'/><TEXT value='x'/>"),
              "E Cannot TABLE_ROW element outside a TABLE element.\nE Fatal error: skin parsing failed");
    auto& text = dynamic_cast<Graphics::CTextDrawer&>(GetWidget(0).GetGraphics());
    EXPECT_EQ(text.GetFont().GetWeight(), 400);
    EXPECT_EQ(text.GetFont().GetHeight(), Graphics::GetDefaultFontDescription().GetHeight());
    EXPECT_EQ(text.GetTextColor(), Graphics::CRGBColor());
}

TEST_F(Skin, ReadsNumbersWithAPointInEveryLocale) {
    const CCommaLocale locale;
    EXPECT_EQ(Load("<MODEL><PERSISTENT_OBJECTS object_ids='w.opacity;w.flex'/></MODEL>"
                   "<ROW width='100' height='10'><WIDGET id='w' opacity='0.25' flex='0.5'/></ROW>"),
              "");
    EXPECT_EQ(GetNumber("w.opacity"), 0.25);
    EXPECT_EQ(GetNumber("w.flex"), 0.5);
}

TEST_F(Skin, OpensSystemControlsInTheirOrder) {
    EXPECT_EQ(Load(std::string(kParam) + R"(
        <WIDGET width="200" height="100" h_align="left">
            <PARAM_TEXT_EDIT_BOX param_id="p" width="80" h_position="10" v_position="20"/>
            <IMAGE system_widget="true" width="30" height="30" h_position="40" v_position="25"/>
        </WIDGET>)",
                   "margin='5'"),
              "");
    ASSERT_EQ(data.GetNativeWidgets().size(), 3u);
    auto& box = dynamic_cast<GUI::IWidget&>(*data.GetNativeWidgets()[1]);
    auto& image = dynamic_cast<GUI::IWidget&>(*data.GetNativeWidgets()[2]);
    EXPECT_TRUE(box.IsSystemObjectCreated());
    EXPECT_EQ(box.GetPosition(), Core::C2DPoint(15, 25));
    EXPECT_EQ(box.GetSize(), Core::C2DSize(80, 20));
    EXPECT_EQ(image.GetParent(), box.GetParent());
    const std::unique_ptr<Containers::IIterator<GUI::IWidget>> child(image.GetParent()->GetChildren());
    child->First();
    EXPECT_EQ(child->Get(), &box);
    child->Next();
    EXPECT_EQ(child->Get(), &image);

    driver.DoubleClick(box.GetNativeHandle(), 10, 10);
    driver.Type("7.5\r");
    driver.RunUntilIdle();
    EXPECT_EQ(GetNumber("p"), 7.5);
    Show("boxes");

    EXPECT_EQ(Load("<WIDGET width='50' height='40'><WIDGET width='20' height='10'/></WIDGET>", "light_mode='false'"), "");
    EXPECT_EQ(data.GetNativeWidgets().size(), 2u);
    EXPECT_EQ(dynamic_cast<GUI::IWidget&>(*data.GetNativeWidgets()[1]).GetPosition(), Core::C2DPoint(15, 15));
}

/// What lies in a picture gets the mouse, which the picture itself lets through.
TEST_F(Skin, HandsTheMouseOn) {
    const std::string buttons =
        "<IMAGE width='60' height='40' layout_type='row'><INVISIBLE_PARAM_BUTTON param_id='p' width='20' height='20'/>"
        "<INVISIBLE_PARAM_BUTTON param_id='p' width='20' height='20' mouse_sensitive='false'/></IMAGE>";
    for (const char* attributes : {"", "light_mode='false'"}) {
        EXPECT_EQ(Load(kParam + buttons, attributes), "");
        driver.Click(window.GetNativeHandle(), 20, 20);
        driver.RunUntilIdle();
        EXPECT_EQ(GetNumber("p"), 0.0) << attributes;
        SetNumber("p", 3.0);
        driver.Click(window.GetNativeHandle(), 40, 20);
        driver.RunUntilIdle();
        EXPECT_EQ(GetNumber("p"), 3.0) << attributes;
    }
}

TEST_F(Skin, KnowsTheNamesOfCursors) {
    // By kind.
    constexpr const char* kNames[] = {"normal", "hand",         "cross",         "wait", "up",      "size",  "size_h",
                                      "size_v", "size_up_left", "size_up_right", "no",   "working", "Ibeam", "open_hand"};
    int kind = 0;
    for (const std::string name : kNames) {
        // Without the attribute, one has an arrow and the other an I-beam.
        ASSERT_EQ(Load("<MODEL><STRING id='s'/></MODEL><TEXT string_id='s' cursor='" + name + "'/><TEXT_FIELD string_id='s' cursor='" +
                       name + "'/>"),
                  "");
        const std::unique_ptr<GUI::ICursor> cursor(GUI::CCursor::CreateSystemCursor(static_cast<GUI::ESystemCursor>(kind++)));
        for (const int widget : {0, 1})
            EXPECT_EQ(GetWidget(widget).GetCursor()->GetNativeCursor(), cursor->GetNativeCursor()) << name;
    }
}

/// A text without a size takes the room that the model's text needs, not that of the placeholder.
TEST_F(Skin, GivesTextsTheirRoom) {
    EXPECT_EQ(Load("<TEXT string_id='s'/><MODEL><STRING id='s' default='a longer text'/></MODEL>"), "");
    const Core::C2DSize size = GetWidget(0).GetSize();
    EXPECT_EQ(size, Graphics::MeasureTextSize("a longer text", &Graphics::GetDefaultSharedFont()));
    EXPECT_EQ(window.GetSize(), size);
    EXPECT_EQ(Load("<TEXT value='a longer text' width='50'/><TEXT value='x' height='40'/>"), "");
    EXPECT_EQ(GetWidget(0).GetSize(), Core::C2DSize(50, size.height));
    EXPECT_EQ(GetWidget(1).GetSize().height, 40);
}

/// Nothing moves when a text changes. One without a width grows beyond its room, over whatever lies there, until the next layout.
TEST_F(Skin, KeepsItsLayoutWhenTextsChange) {
    EXPECT_EQ(Load("<MODEL><STRING id='s'/></MODEL><ROW><TEXT string_id='s' width='30'/><TEXT string_id='s'/><TEXT value='x'/></ROW>"),
              "");
    const Core::C2DSize size = window.GetSize();
    Find<DataModel::ICaptureString>("s")->SetValue("a longer text");
    driver.RunUntilIdle();
    EXPECT_EQ(GetWidget(0).GetSize().width, 30);
    EXPECT_EQ(GetWidget(1).GetSize(), Graphics::MeasureTextSize("a longer text", &Graphics::GetDefaultSharedFont()));
    EXPECT_EQ(GetWidget(2).GetPosition().x, 30);
    EXPECT_EQ(window.GetSize(), size);
}

class CStampFactory : public ICustomWidgetFactory {
public:
    class CStamp : public GUI::CLightWidget, public virtual ICustomWidget {
    public:
        explicit CStamp(std::string& log) : m_log(log) {
            m_graphics.SetSize({12, 34});
            ConnectGraphics();
        }
        ~CStamp() override { DisconnectGraphics(); }
        bool Connect(IAppModelConnect& model) override {
            m_log += model.GetObject("p") ? "connected " : "asked ";
            return true;
        }
        void Disconnect() override { m_log += "disconnected "; }
        Graphics::I2DGraphics& GetGraphics() override { return m_graphics; }

    private:
        std::string& m_log;
        Graphics::CColorDrawer m_graphics{{0, 0, 255}, true};
    };

    ICustomWidget* CreateWidget(const Containers::IConstNamedAttributes& attributes) const override {
        return attributes.GetAttribute("refused") ? nullptr : new CStamp(log);
    }
    mutable std::string log;
};

TEST_F(Skin, TakesElementsOfApplications) {
    CStampFactory stamps;
    factory.AddCustomWidgetFactory("STAMP", &stamps, false);
    EXPECT_EQ(Load(std::string(kParam) + "<ROW><STAMP/><WIDGET width='5' height='5'/></ROW>"), "");
    EXPECT_EQ(Describe(), "17x34: 0,0 12x34 12,14 5x5");
    Unload();
    EXPECT_EQ(stamps.log, "asked disconnected connected disconnected ");
    EXPECT_EQ(Load("<ROW><STAMP refused='1'><WIDGET width='6' height='6'/></STAMP><WIDGET width='5' height='5'/></ROW>"),
              "E STAMP: cannot create this widget\nE Fatal error: skin parsing failed");
    EXPECT_EQ(Describe(), "11x6: 0,0 6x6 6,0 5x5");
}

TEST_F(Skin, SetsItsWindowUp) {
    WriteBlock("tile.png", 10, 10, 0xFF336699);
    EXPECT_EQ(
        Load(
            "<MODEL><PERSISTENT_OBJECTS object_ids='window.opacity;window.loaded;alive'/>"
            "<FUNCTION_INVOKE_ACTION id='a' function='OpenUrl' arg_url=\"'https://localhost'\"/></MODEL>",
            "id='main' width='60' height='50' background_image='tile.png' repeat='true' refresh_priority='high' right_click_action='a'"),
        "");
    EXPECT_EQ(window.GetSize(), Core::C2DSize(60, 50));
    EXPECT_EQ(GetPixel(55, 45), 0x336699u);
    EXPECT_STREQ(data.GetModel().GetName(), "main");
    EXPECT_EQ(data.GetRefreshPriority(), 2);
    EXPECT_EQ(window.rightClickAction, Find<DataModel::Objects::IConstAction>("a"));
    SetNumber("window.opacity", 0.5);
    EXPECT_EQ(window.opacity, 0.5);
    Unload();
    EXPECT_FALSE(window.rightClickAction);

    // Others add their objects between the two passes.
    ASSERT_TRUE(factory.PreParseModelText("<SKIN><PARAM_TEXT param_id='dsp.gain'/></SKIN>"));
    EXPECT_TRUE(data.GetModel().GetUsedNames().IsExposed("dsp.gain"));
    DataModel::Objects::CCaptureParam gain;
    data.GetModel().AddEditableParam("dsp.gain", &gain, nullptr, false);
    EXPECT_TRUE(factory.ParseSkinText("<SKIN><PARAM_TEXT param_id='dsp.gain'/></SKIN>"));
    EXPECT_EQ(TakeMessages(), "");
    Unload();
}

}
}
