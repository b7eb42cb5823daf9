#include "tests/SkinEngine/elements/SkinFixture.h"

namespace Nexel::AppEngine {
namespace {

/// Every test runs with lying and with standing tracks.
class SkinSliders : public Skin, public testing::WithParamInterface<bool> {
protected:
    SkinSliders() {
        for (const auto& [letter, color] : kColors) {
            const int length = letter == 'o' ? 10 : 100;
            WriteBlock(std::string(1, letter) + ".png", horizontal ? length : 4, horizontal ? 4 : length, 0xFF000000 | color);
        }
    }

    /// "length" in the attributes stands for the width or the height.
    void LoadSlider(const std::string& element, std::string attributes) {
        if (const std::size_t at = attributes.find("length"); at != std::string::npos)
            attributes.replace(at, 6, horizontal ? "width" : "height");
        ASSERT_EQ(
            Load("<MODEL><PARAM id='p' type='real' min='0' max='1'/><PERSISTENT_OBJECTS object_ids='w.reverse;w.enabled'/></MODEL><" +
                     element + " id='w' param_id='p' " + attributes + (horizontal ? " orientation='horizontal'/>" : "/>"),
                 attributes.find('%') == std::string::npos
                     ? "background_color='#000000'"
                     : "background_color='#000000' " + std::string(horizontal ? "width" : "height") + "='60'"),
            "");
    }
    int GetLength() { return horizontal ? window.GetSize().width : window.GetSize().height; }
    Core::C2DPoint At(int along) { return horizontal ? Core::C2DPoint(along, 2) : Core::C2DPoint(2, GetLength() - 1 - along); }
    /// The pictures from the left or the bottom, each with the number of its pixels; "." for none.
    std::string Scan() {
        std::string runs;
        for (int begin = 0, end = 0; begin < GetLength(); begin = end) {
            const unsigned color = GetPixel(At(begin).x, At(begin).y);
            while (end < GetLength() && GetPixel(At(end).x, At(end).y) == color)
                ++end;
            const auto known = std::ranges::find(kColors, color, &std::pair<char, unsigned>::second);
            runs += (runs.empty() ? "" : " ") + std::string(1, known == std::end(kColors) ? '.' : known->first) +
                    std::to_string(end - begin);
        }
        return runs;
    }
    std::string Scan(double value) {
        SetNumber("p", value);
        return Scan();
    }

    /// Track, selected track, one for another state, and the thumb.
    static constexpr std::pair<char, unsigned> kColors[] = {{'t', 0x404040}, {'s', 0x00FF00}, {'x', 0xFF0000}, {'o', 0xFFFFFF}};
    const bool horizontal = GetParam();
};

TEST_P(SkinSliders, ShowTheValueWithinTheirSize) {
    // clang-format off
    const struct {
        std::string attributes;
        const char* atMinimum;
        const char* atFifth;
        const char* atMaximum;
    } cases[] = {
        {"image='t.png' image_selected='s.png'",                                   "t100",         "s20 t80",             "s100"},
        {"image='t.png' image_selected='s.png' reverse='true'",                    "t100",         "t80 s20",             "s100"},
        {"image='t.png' image_selected='s.png' reverse='true' margin_after='50'",  "t100",         "t40 s60",             "s100"},
        {"image='t.png' image_selected='s.png' length='60'",                       "t60",          "s12 t48",             "s60"},
        {"thumb_image='o.png' length='110'",                                       "o10 .100",     ".20 o10 .80",         ".100 o10"},
        {"thumb_image='o.png' length='110' reverse='true'",                        ".100 o10",     ".80 o10 .20",         "o10 .100"},
        {"thumb_image='o.png' length='100%'",                                      "o10 .50",      ".10 o10 .40",         ".50 o10"},
        {"thumb_image='o.png' length='80' margin_before='20' margin_after='10'",   ".15 o10 .55",  ".25 o10 .45",         ".65 o10 .5"},
        {"thumb_image='o.png' image='t.png' image_selected='s.png'",               "o10 t95 .5",   ".5 s15 o10 t75 .5",   ".5 s95 o10"},
        {"thumb_image='o.png' image='t.png' image_selected='s.png' length='100'",  "o10 t90",      "s18 o10 t72",         "s90 o10"},
        {"thumb_image='o.png' image='t.png' image_selected='s.png' length='60'",   "o10 t50",      "s10 o10 t40",         "s50 o10"},
        {"thumb_image='o.png' image='t.png' length='130'",                         ".10 o10 t95 .15", ".30 o10 t75 .15",  ".110 o10 .10"},
    };
    // clang-format on
    for (const char* element : {"IMAGE_PARAM_SLIDER", "IMAGE_PARAM_LINEAR_METER"})
        for (const auto& each : cases) {
            SCOPED_TRACE(element + (" " + each.attributes));
            LoadSlider(element, each.attributes);
            EXPECT_EQ(Scan(0.0), each.atMinimum);
            EXPECT_EQ(Scan(0.2), each.atFifth);
            EXPECT_EQ(Scan(1.0), each.atMaximum);
        }
}

TEST_P(SkinSliders, TurnAroundWhenTheModelSaysSo) {
    LoadSlider("IMAGE_PARAM_SLIDER", "image='t.png' image_selected='s.png'");
    EXPECT_EQ(Scan(0.5), "s50 t50");
    SetNumber("w.reverse", 1);
    EXPECT_EQ(Scan(), "t50 s50");
}

TEST_P(SkinSliders, KeepTheThumbUnderTheMouse) {
    for (const char* track : {"", " image='t.png'"}) {
        LoadSlider("IMAGE_PARAM_SLIDER", std::string("thumb_image='o.png' length='60'") + track);
        driver.Drag(window.GetNativeHandle(), At(5).x, At(5).y, At(25).x, At(25).y);
        driver.RunUntilIdle();
        EXPECT_NEAR(GetNumber("p"), 0.4, 1e-9) << track;
    }
}

TEST_P(SkinSliders, GiveEachTrackItsOwnStates) {
    const std::string tracks = "image='t.png' image_selected='s.png' ";
    for (const auto& [image, expected] : {std::pair("image_selected_", "x50 t50"), {"image_", "s50 x50"}}) {
        LoadSlider("IMAGE_PARAM_SLIDER", tracks + image + "hover='x.png'");
        SetNumber("p", 0.5);
        driver.MoveTo(window.GetNativeHandle(), At(20).x, At(20).y);
        driver.RunUntilIdle();
        EXPECT_EQ(Scan(), expected);
        driver.MoveTo(window.GetNativeHandle(), 300, 300);
        driver.RunUntilIdle();
        EXPECT_EQ(Scan(), "s50 t50");

        for (const char* element : {"IMAGE_PARAM_SLIDER", "IMAGE_PARAM_LINEAR_METER"}) {
            LoadSlider(element, tracks + image + "disabled='x.png'");
            SetNumber("w.enabled", 0);
            EXPECT_EQ(Scan(0.5), expected) << element;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Horizontal, SkinSliders, testing::Bool());

}
}
