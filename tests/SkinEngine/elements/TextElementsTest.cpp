#include "graphics/FontManager.h"
#include "graphics/TextDrawer.h"
#include "gui/lightwidgets/LightWidget.h"
#include "gui/osx/TextEditBoxBase.h"
#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

using Core::C2DSize;
using DataModel::ICaptureString;

constexpr const char* kModel = "<MODEL><PARAM id='p' type='real' min='-60' max='600' default='5'/><STRING id='s' default='5.0'/>"
                               "<PERSISTENT_OBJECTS object_ids='p;s'/></MODEL>";
constexpr const char* kWhite = "background_color='#ffffff'";

class SkinTexts : public Skin {
protected:
    static C2DSize Measure(const char* text) { return Graphics::MeasureTextSize(text, &Graphics::GetDefaultSharedFont()); }

    void SetText(const char* text) {
        Find<ICaptureString>("s")->SetValue(text);
        driver.RunUntilIdle();
    }
    /// Where a line of the window has ink: "<" left, ">" right, "^" in the middle only, "=" from side to side, " " nowhere.
    char FindInk(int line) {
        const int width = window.GetSize().width;
        bool inked[3] = {};
        for (int y = line * lineHeight + 2; y < (line + 1) * lineHeight - 2; ++y)
            for (int x = 0; x < width; ++x)
                inked[x < width / 4 ? 0 : x < width * 3 / 4 ? 1 : 2] |= GetPixel(x, y) != 0xFFFFFF;
        return inked[0] && inked[2] ? '=' : inked[0] ? '<' : inked[2] ? '>' : inked[1] ? '^' : ' ';
    }
    GUI::Widgets::CTextEditBoxBase& GetBox() { return dynamic_cast<GUI::Widgets::CTextEditBoxBase&>(*data.GetNativeWidgets()[1]); }

    const int lineHeight = Measure("x").height;
};

TEST_F(SkinTexts, KeepTheRoomThatTheLayoutGivesThem) {
    const struct {
        const char* attributes;
        C2DSize size;
    } cases[] = {
        {"width='100%'", {160, lineHeight}}, {"width='50%' height='50%'", {80, 20}},       {"width='30' height='100%'", {30, 40}},
        {"flex='1'", {160, lineHeight}},     {"min_width='90' min_height='30'", {90, 30}}, {"max_width='12'", {12, lineHeight}},
    };
    for (const char* element :
         {"TEXT string_id='s'", "TEXT_FIELD string_id='s'", "PARAM_TEXT param_id='p'", "PARAM_TEXT_CONTROL param_id='p'"})
        for (const auto& each : cases) {
            const std::string text = std::string("<") + element + " " + each.attributes + "/>";
            SCOPED_TRACE(text);
            ASSERT_EQ(Load(kModel + ("<ROW width='160' height='40'>" + text + "</ROW>")), "");
            EXPECT_EQ(GetWidget(0).GetSize(), each.size);
            SetNumber("p", 512.5);
            SetText("512.5");
            EXPECT_EQ(GetWidget(0).GetSize(), each.size);
        }

    ASSERT_EQ(Load(kModel + std::string("<ROW height='40'><TEXT string_id='s' height='100%' min_width='30'/></ROW>")), "");
    SetText("a longer text");
    EXPECT_EQ(GetWidget(0).GetSize(), C2DSize(Measure("a longer text").width, 40)) << "what is absent still follows the text";
}

TEST_F(SkinTexts, GetTheirRoomWithTheNextLayout) {
    for (const std::string element :
         {"TEXT string_id='s'", "TEXT_FIELD string_id='s'", "PARAM_TEXT param_id='p'", "PARAM_TEXT_CONTROL param_id='p'",
          "TEXT string_id='s' min_width='20'", "TEXT string_id='s' multiline='true' word_break='true'"})
        for (const std::string place : {"ROW", "COLUMN", "WIDGET", "TABLE"}) {
            SCOPED_TRACE(element + " in a " + place);
            const std::string row = place == "TABLE" ? "<TABLE_ROW>" : "", rowEnd = place == "TABLE" ? "</TABLE_ROW>" : "";
            ASSERT_EQ(Load(kModel + ("<MODEL><EXPOSED_OBJECTS object_ids='other.display;list.v_offset'/></MODEL><COLUMN id='list'><" +
                                     place + ">" + row + "<" + element + "/>" + rowEnd + "</" + place +
                                     "></COLUMN><WIDGET id='other' width='5' height='5'/>")),
                      "");
            GUI::ILightWidget* text = &GetWidget(0);
            if (place == "WIDGET") {
                const std::unique_ptr<Containers::I2WaysIterator<GUI::ILightWidget>> child(text->GetChildren());
                child->First();
                text = child->Get();
            }
            int width = text->GetSize().width;
            for (const bool longer : {true, false}) {
                SetNumber("p", longer ? 512.5 : 7);
                SetText(longer ? "512.5" : "7");
                const C2DSize size = text->GetSize();
                EXPECT_EQ(size.width > std::exchange(width, size.width), longer);
                SetNumber("list.v_offset", longer ? -3 : 0);
                EXPECT_EQ(text->GetSize(), size) << "after it was scrolled";
                SetNumber("other.display", !longer);
                EXPECT_EQ(text->GetSize(), size);
                EXPECT_EQ(window.GetSize().width, size.width);
            }
        }
}

/// Nothing moves for it, but widgets that are as large as their content don't hide a part of it.
TEST_F(SkinTexts, AreWholeInWidgetsThatFollowThem) {
    const struct {
        const char* attributes;
        bool whole;
    } cases[] = {
        {"", true}, {"h_margin='3'", true}, {"width='9'", false}, {"max_width='9'", false}, {"width='20%'", false},
    };
    const auto getChild = [](const GUI::ILightWidget& widget) -> GUI::ILightWidget& {
        const std::unique_ptr<Containers::I2WaysIterator<GUI::ILightWidget>> child(widget.GetChildren());
        child->First();
        return *child->Get();
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.attributes);
        ASSERT_EQ(Load(kModel + ("<ROW width='200'><WIDGET " + std::string(each.attributes) +
                                 "><INVISIBLE_PARAM_BUTTON param_id='p'><TEXT string_id='s'/></INVISIBLE_PARAM_BUTTON></WIDGET>"
                                 "<WIDGET width='5' height='5'/></ROW>")),
                  "");
        const GUI::ILightWidget& text = getChild(getChild(GetWidget(0)));
        const Core::C2DPoint other = GetWidget(1).GetPosition(), position = text.GetHostPosition();
        SetText("a longer text");
        EXPECT_EQ(GetWidget(1).GetPosition(), other);
        EXPECT_EQ(text.GetHostPosition(), position);
        EXPECT_EQ(GUI::GetVisibleRectInHost(text).size == text.GetSize(), each.whole);
    }
}

/// A layout doesn't depend on what the texts were before.
TEST_F(SkinTexts, AreLaidOutAsIfTheyHadAlwaysBeenTheSame) {
    const std::string text = "<TEXT string_id='s' ", wraps = "multiline='true' word_break='true'/>";
    const std::string contents[] = {
        text + "/>" + text + "width='50%' " + wraps,
        "<ROW>" + text + "max_width='40'/><WIDGET width='10' height='7'/>" + text + "flex='1'/></ROW>",
        "<LAYER_STACK height='50'>" + text + "flex='1'/><WIDGET width='30' height='7'/></LAYER_STACK>",
        "<TABLE width='200'><TABLE_ROW>" + text + "flex='1'/>" + text + "flex='2'/></TABLE_ROW></TABLE>",
        "<ROW width='100' reflow='true'>" + text + "/>" + text + "multiline='true'/></ROW>",
    };
    for (const std::string& content : contents)
        for (const auto& [before, now] : {std::pair("5", "a longer text"), {"a longer text", "5"}}) {
            const auto load = [&](const char* value, const char* display) {
                ASSERT_EQ(Load("<MODEL><STRING id='s' default='" + std::string(value) +
                               "'/><EXPOSED_OBJECTS object_ids='s;other.display'/></MODEL>" + content +
                               "<WIDGET id='other' width='5' height='5' display='" + display + "'/>"),
                          "");
            };
            load(now, "false");
            const std::string expected = Describe();
            load(before, "true");
            SetText(now);
            SetNumber("other.display", 0);
            EXPECT_EQ(Describe(), expected) << content;
        }
}

TEST_F(SkinTexts, RunOverSeveralLines) {
    const struct {
        const char* attributes;
        const char* lines;
    } cases[] = {
        {"value='Threshold level of it' width='120' multiline='true' word_break='true' text_h_align='left'", "=<"},
        {"value='Threshold level of it' width='100%' multiline='true' word_break='true' text_h_align='right'", "=>"},
        {"value='Threshold level of it' width='120' multiline='true' word_break='true' fit_text='ellipsis'", "=^"},
        {"value='WWWWWWWWWWW' width='120' multiline='true' word_break='true' text_h_align='left'", "=<"},
        {"value='Threshold level of it' width='120' multiline='true'", "="},
        {"value='Threshold level of it' width='120' word_break='true'", "="},
        {"value='Threshold level of it' multiline='true' word_break='true'", "="},
        {"value='a&#10;&#10;b&#13;&#10;c' multiline='true'", "^ ^^"},
        {"value='a&#10;b'", "^"},
        {"value='a&#10;b' multiline='true' height='45' text_v_align='top'", "^^ "},
        {"value='a&#10;b' multiline='true' height='45' text_v_align='bottom'", " ^^"},
        {"value='a&#10;b' multiline='true' height='60'", " ^^ "},
    };
    for (const auto& each : cases)
        for (const char* mode : {"", " light_mode='false'"}) {
            ASSERT_EQ(Load(std::string("<COLUMN width='120'><TEXT ") + each.attributes + "/></COLUMN>", kWhite + std::string(mode)),
                      "");
            std::string lines;
            for (int line = 0; line * lineHeight < window.GetSize().height; ++line)
                lines += FindInk(line);
            EXPECT_EQ(lines, each.lines) << each.attributes << mode;
        }
}

TEST_F(SkinTexts, WrapAnewWhenTheirShareChanges) {
    ASSERT_EQ(Load(R"(
        <MODEL><STRING id="s" default="one two three four"/><PERSISTENT_OBJECTS object_ids="column.width"/></MODEL>
        <COLUMN id="column" width="200">
            <COLUMN width="100%"><TEXT string_id="s" width="100%" multiline="true" word_break="true"/></COLUMN>
            <WIDGET width="5" height="5"/>
        </COLUMN>)"),
              "");
    for (const auto& [width, lines] : {std::pair(200, 1), {80, 2}, {40, 4}, {200, 1}}) {
        SetNumber("column.width", width);
        EXPECT_EQ(GetWidget(0).GetSize(), C2DSize(width, lines * lineHeight));
        EXPECT_EQ(GetWidget(1).GetPosition().y, lines * lineHeight);
        EXPECT_EQ(window.GetSize().height, lines * lineHeight + 5);
    }
}

TEST_F(SkinTexts, StayAsTheyAreTyped) {
    ASSERT_EQ(Load(kModel + std::string("<PARAM_TEXT_EDIT_BOX param_id='p' change_on_type='true' content='{value} dB'/>")), "");
    const auto type = [&](const char* keys) {
        driver.Type(keys);
        driver.RunUntilIdle();
        return std::string(GetBox().GetText());
    };
    GetBox().SetFocus(true);
    GetBox().SelectText();
    EXPECT_EQ(type("-12"), "-12");
    EXPECT_EQ(GetNumber("p"), -12.0);
    GetBox().Invalidate();
    EXPECT_EQ(type(".5"), "-12.5");
    EXPECT_EQ(type("\r"), "-12.5 dB");
    EXPECT_EQ(GetNumber("p"), -12.5);

    GetBox().SelectText();
    EXPECT_EQ(type("-99"), "-99");
    EXPECT_EQ(GetNumber("p"), -60.0);
    SetNumber("p", 3.0);
    EXPECT_STREQ(GetBox().GetText(), "3.0 dB") << "what others change is shown";
}

}
}
