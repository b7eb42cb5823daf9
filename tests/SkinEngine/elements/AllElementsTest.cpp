#include <iostream>
#include <random>

#include "core/OpenWithApplication.h"
#include "platform/appkit/Alert.h"
#include "platform/appkit/Event.h"
#include "SkinEngine/model/ModelState.h"
#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

constexpr const char* kModel = R"xml(
<MODEL>
    <PARAM id="p" type="real" min="0" max="10" default="5" unit="dB"/> <PARAM id="n" type="integer" min="0" max="4"/>
    <STRING id="s" default="text"/> <PARAM id="zoom" type="real" min="1" max="10"/> <PARAM id="offset" type="real" min="0" max="1"/>
    <FORMULA_CURVE id="c" x_min="0" x_max="1" y_min="0" y_max="1" formula="x*x"/>
    <FORMULA_SURFACE id="f" x_min="0" x_max="1" y_min="0" y_max="1" z_min="0" z_max="2" formula="x+y"/>
    <PARAM_LINK id="l" from="p" to="n"/>
    <FUNCTION_INVOKE_ACTION id="a" function="OpenUrl" arg_url="s"/>
</MODEL>)xml";

struct SElement {
    const char* name;
    const char* attributes;
    /// Of what shows it: its size, or what it is when it has none.
    const char* expected;
    const char* content = "";
};

constexpr SElement kElements[] = {
    {"COLUMN", "width='20' height='10'", ""},
    {"ROW", "width='20' height='10'", ""},
    {"CELL", "width='20' height='10' layout_type='row'", ""},
    {"LAYER_STACK", "width='20' height='10'", ""},
    {"TABLE", "spacing='1'", "", "<TABLE_ROW height='20'/>"},
    {"IMAGE_GROUP_BOX", "image='i.png' width='50' height='40' stretch='true'", "50x40"},
    {"WIDGET", "width='20' height='10' mouse_sensitive='true' cursor='hand' opacity='0.5'", "20x10"},
    {"TEXT", "string_id='s' width='50' height='20'", "50x20"},
    {"TEXT", "value='text' width='50' height='20' fit_text='ellipsis' text_h_align='left'", "50x20"},
    {"TEXT_FIELD", "string_id='s' width='50' height='20' multiline='true'", "50x20"},
    {"TEXT_EDIT_BOX", "string_id='s' background_color='#ffffff' change_on_type='true'", "native"},
    {"IMAGE", "image='i.png' repeat='true' width='60'", "60x0"},
    {"IMAGE_PARAM_BUTTON", "param_id='n' image='i.png' images_count='5'", "8x8"},
    {"IMAGE_PARAM_TOGGLE_SWITCH", "param_id='n' image='i.png'", "8x40"},
    {"INVISIBLE_PARAM_TOGGLE_SWITCH", "param_id='n' width='9' height='8'", "9x8"},
    {"IMAGE_PARAM_SLIDER", "param_id='p' image='i.png' thumb_image='i.png' pixel_range='90' margin_before='2' h_center='4'", "8x78"},
    {"IMAGE_PARAM_METER", "param_id='p' image='i.png' images_count='5' image_orientation='vertical'", "8x8"},
    {"IMAGE_PARAM_LINEAR_METER", "param_id='p' image='i.png' image_selected='i.png' orientation='horizontal' width='70'", "70x40"},
    {"IMAGE_PARAM_KNOB", "param_id='p' image='i.png' images_count='5' orientation='horizontal' reset_modifier_key='ctrl'", "8x8"},
    {"IMAGE_PARAM_MENU_BUTTON", "param_id='n' image='i.png' value_format='.1'", "8x40"},
    {"INVISIBLE_PARAM_MENU_BUTTON", "param_id='n' width='9' height='8'", "9x8"},
    {"XYZ_PARAM_SCRATCH_PAD", "x_param_id='p' y_param_id='n' z_param_id='p' x_pixel_range='50' width='30' height='30'", "30x30"},
    {"XYZ_IMAGE_PARAM_JOYSTICK", "x_param_id='p' y_param_id='n' thumb_image='i.png' h_margin='3' width='30' height='90'", "30x90"},
    {"XY_PARAM_PAD", "x_param_id='p' y_param_id='n' width='30' height='30'", "30x30"},
    {"XY_ZOOM_SELECT_PAD", "x_zoom_param_id='zoom' x_offset_param_id='offset' color='#ff0000' width='30' height='30'", "30x30"},
    {"PARAM_TEXT", "param_id='p' width='50' height='20' value_format='.2'", "50x20"},
    {"PARAM_TEXT_EDIT_BOX", "param_id='p' show_edges='false'", "native"},
    {"INVISIBLE_PARAM_BUTTON", "param_id='n' loop='false' width='9' height='8'", "9x8"},
    {"PARAM_TEXT_CONTROL", "param_id='p' width='50' height='20' text_color_hover='#ff0000' pixel_range='20'", "50x20"},
    {"PARAM_TOOLTIP", "param_id='p' tip_style='balloon' delay_ms='100'", "native"},
    {"TOOLTIP", "text='tip' font_size='+2'", "native"},
    {"TOOLTIP", "string_id='s'", "native"},
    {"RULER", "param_info_id='p.info' width='90' height='20' positions_count='5' text_h_align='center' margin='5'", "90x20"},
    {"COLOR_SCALE", "param_info_id='p.info' low_color='#000080' width='90' height='20'", "90x20"},
    {"GRID", "x_param_info_id='p.info' y_param_info_id='n.info' x_subdiv_count='2' pen_style='dash' width='90' height='20'", "90x20"},
    {"CURVE_GRAPH", "curve_id='c' graph_style='bargraph' sample_rate='0.5' width='90' height='20'", "90x20"},
    {"XY_CURVES_GRAPH", "x_curve_id='c' y_curve_id='c' graph_style='curve' positions_count='9' width='90' height='20'", "90x20"},
    {"CURVE_GRID", "curve_id='c' orientation='vertical' width='90' height='20'", "90x20"},
    {"CURVE_XSCALE", "curve_id='c' width='90' height='20' value_format='.1'", "90x20"},
    {"CURVE_YSCALE", "curve_id='c' width='20' height='90'", "20x90"},
    {"CURVE_OVER_TIME_COLOR_MAP", "curve_id='c' duration_ms='1000' paused='true' width='90' height='20'", "90x20"},
    {"SURFACE_COLORMAP_2DPLOT", "surface_id='f' anti_alias='false' width='90' height='20'", "90x20"},
    {"IMAGE_ACTION_BUTTON", "action='a' image='i.png' execute_on_mouse_down='true'", "8x40"},
    {"INVISIBLE_ACTION_BUTTON", "action_id='a' width='9' height='8'", "9x8"},
    {"VIEW_3D", "width='90' height='60' transform.rx='30' x_ratio='0.5' persistent_viewpoint='true'", "native",
     "<XY_CURVES_3D x_curve_id='c' y_curve_id='c' color='#ff0000'/><COLOR_SURFACE_3D surface_id='f' draw_style='wireframe' opacity='0.5'/>"
     "<GRID_3D x_param_info_id='p.info' y_param_info_id='n.info' z_param_info_id='p.info'><GRID_3D x_param_info_id='p.info' "
     "y_param_info_id='n.info' z_param_info_id='p.info' visible='false'/></GRID_3D>"},
    {"POPUP_MENU", "name='menu'", "",
     "<MENU_ITEM name='x' action_id='a'/><MENU_SEPARATOR/><MENU_ITEM name='y' checked_param_id='n'><MENU_ITEM name='z'/></MENU_ITEM>"
     "<FILE_SELECT_MENU name='files' directories='$_SKIN_FOLDER_$;nowhere' file_types='*.png;.xml' file_path_string_id='s'/>"},
    {"FILE_SELECT_MENU", "directories='nowhere' root_path='/'", ""},
    {"COLLECTION", "id='items' count='2'", "9x8 9x8", "<WIDGET width='9' height='8'/>"},
    {"FOREACH", "collection_id='others'", "9x8", "<WIDGET width='9' height='8'/>"},
};

/// With one attribute added or replaced.
std::string Write(const SElement& element, const std::string& attribute = "", const std::string& value = "") {
    std::string attributes = std::string(" ") + element.attributes;
    const std::size_t at = attributes.find(" " + attribute + "='");
    if (!attribute.empty() && at != std::string::npos)
        attributes.erase(at, attributes.find('\'', at + attribute.size() + 3) + 1 - at);
    if (!attribute.empty())
        attributes += " " + attribute + "='" + value + "'";
    return "<" + std::string(element.name) + attributes + ">" + element.content + "</" + element.name + ">\n";
}

class AllSkinElements : public Skin {
protected:
    AllSkinElements() {
        WriteImage("i.png", 8, 40, [](int x, int y) { return y / 8 % 2 ? 0xFF204060u : 0x80FF0000u + x; });
    }

    static std::string AddModel(const std::string& skin) { return kModel + std::string("<COLLECTION id='others' count='1'/>") + skin; }
};

TEST_F(AllSkinElements, BuildTheirWidgets) {
    for (const SElement& element : kElements) {
        EXPECT_EQ(Load(AddModel(Write(element))), "") << element.name;
        std::string sizes;
        const std::unique_ptr<Containers::I2WaysIterator<GUI::ILightWidget>> child(GetSurface().GetRootLightWidget()->GetChildren());
        for (child->First(); !child->IsEnd(); child->Next())
            sizes += (sizes.empty() ? "" : " ") + std::to_string(child->Get()->GetSize().width) + "x" +
                     std::to_string(child->Get()->GetSize().height);
        if (data.GetNativeWidgets().size() > 1)
            sizes += "native";
        EXPECT_EQ(sizes, element.expected) << element.name;
    }
}

// clang-format off
constexpr const char* kAttributes[] = {
    "id", "width", "height", "min_width", "max_height", "margin", "spacing", "h_offset", "h_position", "v_position", "flex", "h_align",
    "internal_v_align", "display", "visible", "opacity", "enabled", "cursor", "layout_type", "reflow", "system_widget", "mouse_sensitive",
    "font_face", "font_size", "font_width", "font_escapement", "text_color", "color", "low_color", "image", "image_pushed", "thumb_image",
    "images_count", "positions_count", "x_positions_count", "zoom", "max_zoom", "offset", "y_zoom", "z_offset", "scale", "response_curve",
    "positions_zoom_base_factor", "max_positions_zoom", "enable_positions_zoom", "fine_ratio", "pixel_range", "margin_before", "v_center",
    "value_format", "content", "fit_text", "string_id", "param_id", "x_param_id", "param_info_id", "curve_id", "surface_id", "action_id",
    "x_subdiv_count", "sample_rate", "duration_ms", "directories", "file_types", "root_path", "max_count", "collection_id", "item_name"};

constexpr const char* kValues[] = {"",    "-1",  "0",    "x",         "true",     "99999999999", "-99999999999", "1e999",
                                   "nan", "-5%", "500%", "#",         "#12345678", ";;;",         "%s%n",         "\xC3\xA4\xE2\x82\xAC",
                                   "0.5", "log", "c",    "$missing$", "../../i.png"};
// clang-format on

/// Each element with each attribute wrong in some way. Whatever is wrong is reported or passed over, and the others are there.
TEST_F(AllSkinElements, SurviveWrongAttributes) {
    const bool all = std::getenv("ALL_VALUES");
    std::size_t turn = 0;
    for (const char* attribute : kAttributes)
        for (std::size_t round = 0; round < (all ? std::size(kValues) : 2); ++round) {
            std::string skin;
            for (const SElement& element : kElements)
                // Each view takes its time to set OpenGL up.
                if (all || turn % 40 == 0 || element.name != std::string_view("VIEW_3D"))
                    skin += Write(element, attribute, kValues[++turn % std::size(kValues)]);
            driver.AnswerAlert("OK");
            Load(AddModel(skin), "width='600' height='400'");
            window.Invalidate();
            driver.RunUntilIdle();
            SetNumber("p", 7.0);
        }
}

/// Skins that nobody would write: elements within each other at random, whose settings are linked to each other and to the counts of
/// the collections that they lie in.
class CRandomSkin {
public:
    explicit CRandomSkin(unsigned seed) : m_random(seed) {
        text = WriteElements(0, "");
        text += "<MODEL>";
        for (int count = Pick(10); count > 0; --count) {
            const std::string from = PickName(), to = PickName(Pick(2) ? m_counts : names);
            if (Pick(4) == 0)
                text += "<PERSISTENT_OBJECTS object_ids='" + to + "'/>";
            text += "<PARAM_LINK from='" + from + "' to='" + to + "' formula='" + PickOf(kFormulas) + "'/>";
        }
        text += "<EXPOSED_OBJECTS object_ids='*'/></MODEL>";
    }

    int Pick(int count) { return static_cast<int>(m_random() % count); }
    std::string PickName() { return PickName(Pick(4) ? names : m_counts); }

    std::string text;
    std::vector<std::string> names{"p", "n", "p.capturing", "n.capturing", "p.max", "l.enabled", "alive"};

private:
    static constexpr const char* kFormulas[] = {"x", "1-x", "2-2*x", "x+1", "x/30", "3-x/20"};
    // clang-format off
    static constexpr const char* kSettings[] = {"width",  "height", "h_position", "v_position",  "display", "visible", "enabled",
                                                "pushed", "pushed", "value",      "layout_type", "reflow",  "flex",    "x_extra_pixels",
                                                "x_zoom", "spacing", "h_offset",  "x_value",     "opacity"};
    // clang-format on

    template <class T, std::size_t Count>
    const T& PickOf(const T (&choices)[Count]) {
        return choices[Pick(Count)];
    }
    std::string PickName(const std::vector<std::string>& list) { return list[Pick(static_cast<int>(list.size()))]; }

    /// `item`: how a name in the first item of the collections around begins; within the skin it begins with `variable`.
    std::string WriteElements(int depth, const std::string& item, const std::string& variable = "") {
        std::string elements;
        for (int count = depth < 4 ? 1 + Pick(3) : 0; count > 0; --count) {
            const std::string own = "e" + std::to_string(m_ids++), id = variable + own;
            const int kind = Pick(10);
            if (kind < 3) {
                const bool follows = Pick(4) == 0;
                const std::string source = PickName(m_counts);
                const char* tag = follows ? "FOREACH" : "COLLECTION";
                m_counts.push_back(item + own + ".count");
                elements += std::string("<") + tag + " id='" + id + "' item_name='" + own + "' count='" + std::to_string(Pick(3)) +
                            "'" + (follows ? " collection_id='" + source.substr(0, source.size() - 6) + "'>" : ">") +
                            WriteElements(depth + 1, item + own + "[0].", "$" + own + "$.") + WriteItemLink() + "</" + tag + ">\n";
            } else if (kind < 5) {
                const char* tag = PickOf({"ROW", "COLUMN", "LAYER_STACK", "TABLE", "TABLE_ROW", "TABLE_ROW", "WIDGET"});
                names.push_back(item + own + "." + kSettings[Pick(5)]);
                elements += std::string("<") + tag + " id='" + id + "'>" + WriteElements(depth + 1, item, variable) + "</" + tag +
                            ">\n";
            } else {
                SElement element = PickOf(kElements);
                // Each view takes its time to set OpenGL up.
                if (element.name == std::string_view("VIEW_3D") && Pick(10))
                    continue;
                const std::string content = element.content + (Pick(5) ? "" : WriteElements(depth + 1, item, variable));
                const std::string attributes = element.attributes + std::string(Pick(8) ? "" : " system_widget='true'");
                element.content = content.c_str();
                element.attributes = attributes.c_str();
                names.insert(names.end(), {item + own + "." + PickOf(kSettings), item + own + "." + PickOf(kSettings)});
                elements += Write(element, "id", id);
            }
        }
        return elements;
    }

    /// Of an item: it may hold objects of any other, and remove any, its own too.
    std::string WriteItemLink() {
        if (Pick(2))
            return "";
        const std::string from = PickName(), to = PickName(Pick(2) ? m_counts : names);
        return "<PARAM_LINK from='" + from + "' to='" + to + "' formula='min(3," + PickOf(kFormulas) + ")'/>";
    }

    std::mt19937 m_random;
    std::vector<std::string> m_counts{"others.count"};
    int m_ids = 0;
};

/// For the sanitizers above all. SKINS and FIRST_SKIN make a longer run of it, or repeat one.
TEST_F(AllSkinElements, SurviveRandomSkinsAndUsers) {
    const auto getSetting = [](const char* name, int usual) { return std::getenv(name) ? std::atoi(std::getenv(name)) : usual; };
    System::SetOpenProgram("true");
    const std::function<void()> dismiss = [&] {
        driver.Then(dismiss);
        if (!AppKit::Alert::GetOpen())
            driver.Type(AppKit::kDownArrow);
        driver.Type(AppKit::kReturn);
    };
    driver.Then(dismiss);

    const int first = getSetting("FIRST_SKIN", 0);
    for (int seed = first; seed < first + getSetting("SKINS", 40); ++seed) {
        CRandomSkin skin(seed);
        if (std::getenv("SKINS"))
            std::cout << "skin " << seed << "\n" << (getSetting("SKINS", 0) == 1 ? skin.text : "") << std::flush;
        factory.GetModelFactory().SetEnablesModel(seed % 2);
        Load(AddModel(skin.text), "max_width='600' max_height='400'");
        CModelState state;
        data.GetModel().SaveState(state);
        data.GetModel().SetEnabled(true);
        for (int step = 0; step < 30; ++step) {
            const int x = skin.Pick(std::max(window.GetSize().width, 1)), y = skin.Pick(std::max(window.GetSize().height, 1));
            GUI::NativeObject* view = window.GetNativeHandle();
            switch (skin.Pick(9)) {
            case 0: driver.Click(view, x, y); break;
            case 1: driver.DoubleClick(view, x, y); break;
            case 2: driver.Drag(view, x, y, x + 15, y - 40); break;
            case 3: driver.Wheel(1.0f); break;
            case 4: driver.Type(skin.Pick(2) ? "2\r" : "3"); break;
            case 5: data.GetModel().LoadState(state, false); break;
            default:
                if (auto* param = Find<DataModel::ICaptureParam>(skin.PickName()))
                    param->SetValue(skin.Pick(4));
            }
            timers.Advance(50);
            thread.RunPosted();
            driver.RunUntilIdle();
        }
    }
    System::SetOpenProgram(nullptr);
}

}
}
