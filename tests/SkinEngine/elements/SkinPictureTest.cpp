#include "tests/SkinEngine/elements/SkinFixture.h"
#include "tests/datamodel/EventCounter.h"

namespace Nexel::AppEngine {
namespace {

/// 0xaarrggbb, not premultiplied.
unsigned ToColor(double red, double green, double blue, double alpha = 1.0) {
    const auto channel = [](double value) { return static_cast<unsigned>(std::clamp(value, 0.0, 1.0) * 255 + 0.5); };
    return channel(alpha) << 24 | channel(red) << 16 | channel(green) << 8 | channel(blue);
}

/// A frame of a knob: a disc with a pointer that turns from the lower left to the lower right.
unsigned DrawKnob(int size, int frames, int x, int y) {
    const double right = x - size / 2.0 + 0.5;
    const double up = size / 2.0 - 0.5 - y % size;
    const double turn = (double(y / size) / (frames - 1) - 0.5) * 4.7;
    const double along = right * std::sin(turn) + up * std::cos(turn);
    const double aside = std::fabs(right * std::cos(turn) - up * std::sin(turn));
    const bool pointer = along > size * 0.15 && along < size * 0.42 && aside < 1.5;
    const double light = pointer ? 1.0 : 0.45 + 0.25 * up / size;
    return ToColor(light, light, light, std::clamp(size / 2.0 - std::hypot(right, up), 0.0, 1.0));
}

constexpr const char* kSkin = R"xml(
<MODEL>
    <PARAM id="threshold" name="Threshold" type="real" min="-60" max="0" default="-18" unit="dB" value_format=".1"/>
    <PARAM id="ratio" name="Ratio" type="real" min="1" max="20" default="4" value_format=".1"/>
    <PARAM id="bypass" name="Bypass" type="boolean"/>
    <PARAM id="level" name="Level" type="real" min="0" max="1" default="0.7"/>
    <PARAM id="mode" name="Mode" type="enumeration" enum_values="Clean;Warm;Hard" default="1"/>
    <FORMULA_CURVE id="response" x_min="-60" x_max="0" x_default="-60" y_min="-60" y_max="0" y_default="-60"
                   formula="min(x, threshold + (x - threshold) / ratio)"/>
</MODEL>
<DEFINE><LABEL base_type="PARAM_TEXT" width="70" font_size="15" text_color="#9aa4b8" value_suffix="true" content="{value} {unit}"/></DEFINE>
<TEMPLATE id="knob"><COLUMN spacing="4">
    <TEXT value="$label$" font_weight="bold"/>
    <IMAGE_PARAM_KNOB id="knob_$param$" param_id="$param$" image="knob.png" images_count="33"><PARAM_TOOLTIP param_id="$param$"/></IMAGE_PARAM_KNOB>
    <LABEL param_id="$param$"/>
</COLUMN></TEMPLATE>
<ROW margin="14" spacing="18">
    <IMAGE_GROUP_BOX image="box.png" width="300" height="300" layout_type="layer_stack">
        <CURVE_GRID curve_id="response" width="280" height="280" color="#3a4252" origin_color="#3a4252" x_positions_count="7" y_positions_count="7"/>
        <CURVE_GRAPH id="graph" curve_id="response" width="280" height="280" color="#ffb347"/>
    </IMAGE_GROUP_BOX>
    <COLUMN spacing="16">
        <TEXT value="DYNAMICS" font_size="26" font_weight="bold" text_color="#ffb347"/>
        <ROW spacing="10"><knob label="THRESHOLD" param="threshold"/><knob label="RATIO" param="ratio"/></ROW>
        <ROW spacing="12">
            <IMAGE_PARAM_TOGGLE_SWITCH param_id="bypass" image="button.png"><TEXT value="BYPASS" text_color="#101318"/></IMAGE_PARAM_TOGGLE_SWITCH>
            <PARAM_TEXT_CONTROL param_id="mode" width="60" content="{text_value}"/>
            <IMAGE_PARAM_SLIDER id="slider" param_id="ratio" image="track.png" thumb_image="thumb.png" orientation="horizontal"/>
        </ROW>
    </COLUMN>
    <IMAGE_PARAM_LINEAR_METER param_id="level" image="meter.png" image_selected="meter_on.png"/>
</ROW>)xml";

TEST_F(Skin, ShowsAndChangesParameters) {
    WriteImage("knob.png", 56, 56 * 33, [](int x, int y) { return DrawKnob(56, 33, x, y); });
    for (const char* place : {"top_left", "top", "top_right", "left", "center", "right", "bottom_left", "bottom", "bottom_right"})
        WriteBlock(std::string("box_") + place + ".png", 4, 4, std::string(place) == "center" ? 0xFF1B1F27 : 0xFF4A5366);
    WriteBlock("button.png", 70, 24, 0xFF8892A4);
    WriteBlock("button_pushed.png", 70, 24, 0xFFFFB347);
    WriteBlock("track.png", 60, 6, 0xFF11141A);
    WriteBlock("thumb.png", 10, 18, 0xFFD0D6E0);
    WriteBlock("meter.png", 14, 300, 0xFF11141A);
    WriteBlock("meter_on.png", 14, 300, 0xFF5FD38D);
    EXPECT_EQ(Load(kSkin, "name='Dynamics' author='A' background_color='#262b36' text_color='#dde3ee' font_size='14'"), "");
    Show("skin");
    EXPECT_EQ(window.texts, "name=Dynamics author=A comment= version= engine=2.0 ");
    EXPECT_EQ(window.GetSize(), Core::C2DSize(602, 328));
    EXPECT_EQ(GetPixel(1, 1), 0x262B36u);
    EXPECT_EQ(GetPixel(580, 200), 0x5FD38Du) << "the meter is filled up to 0.7";
    EXPECT_EQ(GetPixel(580, 100), 0x11141Au);
    EXPECT_EQ(GetPixel(340, 230), 0x8892A4u);

    GUI::NativeObject* const view = window.GetNativeHandle();
    int gestures = 0;
    const CEventCounter begin(data.GetBeginCaptureEvent(), [&] { ++gestures; });
    driver.Drag(view, 404, 163, 404, 63);
    driver.RunUntilIdle();
    EXPECT_DOUBLE_EQ(GetNumber("threshold"), 0.0) << "half of the range up from -18";
    driver.Click(view, 340, 230);
    driver.RunUntilIdle();
    EXPECT_EQ(GetNumber("bypass"), 1.0);
    EXPECT_EQ(GetPixel(340, 230), 0xFFB347u);
    EXPECT_EQ(gestures, 2);
    EXPECT_FALSE(data.IsCaptured());

    SetNumber("level", 1.0);
    EXPECT_EQ(GetPixel(580, 100), 0x5FD38Du);
    Show("skin_changed");

    Unload();
    EXPECT_TRUE(data.GetNativeWidgets().empty());
    driver.RunUntilIdle();
}

}
}
