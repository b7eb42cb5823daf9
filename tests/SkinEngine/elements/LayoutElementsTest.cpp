#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

using Foundation::operator""_sel;

struct SLayout {
    const char* content;
    const char* expected;
    const char* messages = "";
};

TEST_F(Skin, LaysOutItsElements) {
    const std::string w = "<WIDGET width='20' height='10'/>";
    const SLayout layouts[] = {
        {"", "0x0: "},
        {"W W", "20x20: 0,0 20x10 0,10 20x10"},
        {"<ROW spacing='5' margin='3'>W W</ROW>", "51x16: 3,3 20x10 28,3 20x10"},
        {"<COLUMN h_margin='1' v_margin='2'>W W</COLUMN>", "22x24: 1,2 20x10 1,12 20x10"},
        {"<CELL>W W</CELL>", "20x20: 0,0 20x10 0,10 20x10"},
        {"<CELL layout_type='row'>W W</CELL>", "40x10: 0,0 20x10 20,0 20x10"},
        {"<CELL layout_type='Row'>W W</CELL>", "20x20: 0,0 20x10 0,10 20x10"},
        {"<CELL layout_type='layer_stack'>W W</CELL>", "20x10: 0,0 20x10 0,0 20x10"},
        {"<LAYER_STACK width='60' height='30'>W <WIDGET width='4' height='4' h_align='right' v_align='bottom'/></LAYER_STACK>",
         "60x30: 20,10 20x10 56,26 4x4"},
        {"<ROW width='100'>W <WIDGET flex='1' height='10'/> W</ROW>", "100x10: 0,0 20x10 20,0 60x10 80,0 20x10"},
        {"<ROW width='100' height='20'><WIDGET width='25%' height='50%'/></ROW>", "100x20: 37,5 25x10"},
        {"<COLUMN width='45'><ROW width='100%' reflow='true'>W W W W</ROW> W</COLUMN>",
         "45x30: 2,0 20x10 22,0 20x10 2,10 20x10 22,10 20x10 12,20 20x10"},
        // A long list, scrolled to its end.
        {"<WIDGET width='20' height='10' internal_v_align='top'><COLUMN v_offset='-40000'><WIDGET height='20000'/><WIDGET height='20000'/> W</COLUMN></WIDGET>",
         "20x10: 0,0 20x10(10,-40000 0x20000 10,-20000 0x20000 0,0 20x10)"},
        {"<ROW width='100' height='20' internal_h_align='right'>W</ROW>", "100x20: 80,5 20x10"},
        {"<COLUMN>W <ROW display='false'>W</ROW> W</COLUMN>", "20x20: 0,0 20x10 -0,0 20x10 0,10 20x10"},
        {"<ROW width='50' height='50'><WIDGET width='5' height='5' h_position='7' v_position='9'/></ROW>", "50x50: 7,9 5x5"},
        {"<COLUMN min_width='40' max_height='5'>W</COLUMN>", "40x5: 10,-2 20x10"},
        {"<TABLE spacing='4' v_spacing='1'><TABLE_ROW>W W</TABLE_ROW><TABLE_ROW height='15'><WIDGET width='30' height='2'/></TABLE_ROW></TABLE>",
         "54x26: 5,0 20x10 34,0 20x10 0,17 30x2"},
        {"<TABLE_ROW>W</TABLE_ROW>", "20x10: 0,0 20x10",
         "E Cannot TABLE_ROW element outside a TABLE element.\nE Fatal error: skin parsing failed"},
        // Widgets lie in the widget around them.
        {"<WIDGET width='50' height='40'>W<TEXT value=''/></WIDGET>", "50x40: 0,0 50x40(15,7 20x10 25,17 0x15)"},
        {"<WIDGET margin='2'>W</WIDGET>", "24x14: 0,0 24x14(2,2 20x10)"},
    };
    for (const SLayout& layout : layouts) {
        std::string content = layout.content;
        for (std::size_t at = 0; (at = content.find('W', at)) != std::string::npos;) {
            const bool alone = (at == 0 || content[at - 1] == ' ' || content[at - 1] == '>') &&
                               (at + 1 == content.size() || content[at + 1] == ' ' || content[at + 1] == '<');
            if (alone)
                content.replace(at, 1, w);
            at += alone ? w.size() : 1;
        }
        EXPECT_EQ(Load(content), layout.messages) << layout.content;
        EXPECT_EQ(Describe(), layout.expected) << layout.content;
    }
}

TEST_F(Skin, ReportsNumbersThatAreTooLarge) {
    const std::string fatal = " is too large.\nE Fatal error: skin parsing failed";
    for (const std::string attribute :
         {"width=\"40000\"", "h_margin=\"-99999999999\"", "v_offset=\"2000000\"", "font_size=\"50000%\""}) {
        EXPECT_EQ(Load("<TEXT value='x' " + attribute + "/>"), "E TEXT: " + attribute + fatal);
        EXPECT_EQ(Load("", attribute), "E SKIN: " + attribute + fatal);
    }
}

TEST_F(Skin, SurvivesHugeLayouts) {
    const auto nest = [](const std::string& begin, const std::string& end) {
        std::string text = "<WIDGET width='8192' height='8192'/>";
        for (int level = 0; level < 400; ++level)
            text = begin + text + end;
        return text;
    };
    const std::string skins[] = {
        "<REPEAT count='5000'><WIDGET width='8192' height='8192'/></REPEAT>",
        "<ROW><REPEAT count='5000'><WIDGET width='8192' height='8192' opacity='0.5'/></REPEAT></ROW>",
        nest("<WIDGET margin='8192'>", "</WIDGET>"),
        "<ROW width='500' height='500'>" + nest("<WIDGET width='1000%' height='1000%'>", "</WIDGET>") + "</ROW>",
        "<MODEL><SURFACE id='s'/></MODEL><SURFACE_COLORMAP_2DPLOT surface_id='s' sample_rate='0.01' height='50'>"
        "<ROW><REPEAT count='5000'><WIDGET width='8192'/></REPEAT></ROW></SURFACE_COLORMAP_2DPLOT>",
    };
    for (const std::string& skin : skins) {
        EXPECT_EQ(Load(skin), "") << skin.substr(0, 100);
        EXPECT_LE(std::max(window.GetSize().width, window.GetSize().height), 8192);
    }
    EXPECT_NE(Load("<REPEAT count='100000'><ROW/></REPEAT>").find("there is more content than a skin can have."), std::string::npos);
}

}
}
