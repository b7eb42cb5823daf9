#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>

#include "EventCounter.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureString.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/EnumToText.h"
#include "datamodel/FunctionViewer.h"
#include "datamodel/ParamTextViewer.h"
#include "datamodel/ParamViewer.h"
#include "datamodel/RatioToText.h"
#include "datamodel/StringViewer.h"
#include "math/Constant.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Controls {
namespace {

using Objects::kInteger;
using Objects::kReal;
using Objects::kTwoState;

struct CParam : Objects::CCaptureParam {
    CParam(int type, double min, double max, double value = 0.0) {
        GetWritableInfo().SetValueType(type);
        GetWritableInfo().SetMax(max);
        GetWritableInfo().SetMin(min);
        SetValue(value);
    }
};

TEST(ParamViewerConfig, ConvertsBetweenValuesAndPositions) {
    const struct {
        const char* what;
        int type;
        double min, max;
        void (*setUp)(CParamViewerConfig&);
        double value, position, valueBack;
    } cases[] = {
        {"integer", kInteger, 0, 10, [](auto&) {}, 3, 0.3, 3},
        {"between two integers", kInteger, 0, 10, [](auto&) {}, 3.4, 0.3, 3},
        {"two-state", kTwoState, 1, 2, [](auto&) {}, 2, 1, 2},
        {"real", kReal, -1, 1, [](auto&) {}, 0.5, 0.75, 0.5},
        {"reversed", kReal, -1, 1, [](auto& c) { c.SetReverse(true); }, 0.5, 0.25, 0.5},
        {"zoomed", kInteger, 0, 10, [](auto& c) { c.SetZoom(2), c.SetOffset(0.5); }, 7, 0.9, 7},
        {"zoomed out of the window", kInteger, 0, 10, [](auto& c) { c.SetZoom(2), c.SetOffset(0.5); }, 9, 1.3, 9},
        {"logarithmic", kReal, 10, 1000, [](auto& c) { c.SetLogScale(true); }, 100, 0.5, 100},
        {"logarithm of 0", kReal, 0, 10, [](auto& c) { c.SetLogScale(true); }, 5, 0, 0},
        {"square", kReal, 0, 1, [](auto& c) { c.SetResponseCurve(8); }, 0.25, 0.5, 0.25},
        {"five positions", kReal, 0, 1, [](auto& c) { c.SetPositionsCount(5); }, 0.6, 0.5, 0.5},
        {"empty range", kReal, 3, 3, [](auto& c) { c.SetUseParameterCurve(false); }, 3, 0, 3},
    };
    for (const auto& c : cases) {
        CParam param(c.type, c.min, c.max);
        CParamViewerConfig config(param.GetInfo());
        c.setUp(config);
        EXPECT_NEAR(config.ValueToPosition(c.value, false), c.position, 1e-12) << c.what;
        EXPECT_NEAR(config.PositionToValue(c.position), c.valueBack, 1e-9) << c.what;
    }
}

TEST(ParamViewerConfig, ClampsWhatHasNoLogarithmToTheMinimum) {
    CParam param(kReal, 10, 1000);
    CParamViewerConfig config(param.GetInfo());
    config.SetLogScale(true);
    EXPECT_EQ(config.ValueToPosition(-5, true), 0);
    EXPECT_TRUE(std::isnan(config.ValueToPosition(-5, false))) << "lines have a gap there";
    config.SetReverse(true);
    EXPECT_EQ(config.ValueToPosition(-5, true), 1);
}

TEST(ParamViewerConfig, CountsPositions) {
    CParam integer(kInteger, 0, 10), real(kReal, 0, 10), huge(kInteger, -1e300, 1e300);
    CParamViewerConfig config(integer.GetInfo());
    const struct { int asked, integer, real; } cases[] = {{20, 11, 20}, {-1, 11, -1}, {5, 5, 5}, {0, 1, 1}, {-7, 11, -1}};
    for (const auto& c : cases) {
        config.SetParamInfo(integer.GetInfo());
        config.SetPositionsCount(c.asked);
        EXPECT_EQ(config.GetPositionsCount(), c.integer);
        config.SetParamInfo(real.GetInfo());
        config.SetPositionsCount(c.asked);
        EXPECT_EQ(config.GetPositionsCount(), c.real);
    }

    config.SetParamInfo(integer.GetInfo());
    config.EnablePositionsZoom(true);
    config.SetPositionsZoomBaseFactor(2);
    config.SetZoom(5);
    EXPECT_EQ(config.GetZoomedPositionsCount(), 41);
    EXPECT_EQ(config.GetVisiblePositionsCount(), 9);
    config.SetMaxPositionsZoom(3);
    EXPECT_EQ(config.GetZoomedPositionsCount(), 31);

    config.SetMaxPositionsZoom(-1);
    config.SetPositionsZoomBaseFactor(10);
    config.SetZoom(1000);
    EXPECT_EQ(config.GetZoomedPositionsCount(), 10001);

    config.SetParamInfo(huge.GetInfo());
    EXPECT_EQ(config.GetZoomedPositionsCount(), std::numeric_limits<int>::max());
    EXPECT_EQ(config.ValueToPosition(1e300, false), config.GetRangeEndPosition(false));
}

TEST(ParamViewerConfig, TellsWhatChanged) {
    CParam param(kReal, 0, 10);
    CParamViewerConfig config(param.GetInfo());
    std::string log;
    CEventCounter change(config.GetChangeEvent(), [&] { log += "c"; });
    CEventCounter zoom(config.GetZoomChangeEvent(), [&] { log += "z"; });
    CEventCounter offset(config.GetOffsetChangeEvent(), [&] { log += "o"; });
    CEventCounter reverse(config.GetReverseChangeEvent(), [&] { log += "r"; });
    CEventCounter info(config.GetParamInfoChangeEvent(), [&] { log += "i"; });
    const auto expect = [&](const char* events) {
        EXPECT_EQ(log, events);
        log.clear();
    };
    config.SetZoom(0.5);
    expect("zc");
    EXPECT_EQ(config.GetZoom(), 1);
    config.SetZoom(std::numeric_limits<double>::quiet_NaN());
    config.SetOffset(0);
    config.SetReverse(false);
    expect("");
    config.SetOffset(0.2);
    config.SetReverse(true);
    expect("ocrc");
    param.GetWritableInfo().SetMax(20);
    expect("c");
    EXPECT_EQ(config.PositionToValue(0), 20);
    config.SetParamInfo(param.GetInfo());
    expect("ci");
}

TEST(ParamControl, EditsThroughPositions) {
    CParam param(kReal, 0, 10, 2), other(kReal, 0, 4, 1);
    param.GetWritableInfo().SetDefaultValue(5);
    CParamControl control(param);
    EXPECT_EQ(control.GetPosition(), 0.2);
    CEventCounter moved(control.GetPositionChangeEvent());

    std::string log;
    CEventCounter own(control.GetBeginCaptureEvent(), [&] { log += param.IsCaptured() ? "?" : "own "; });
    CEventCounter params(param.GetBeginCaptureEvent(), [&] { log += "param "; });
    IParamControl& face = control;
    face.BeginCapture();
    face.BeginCapture();
    EXPECT_EQ(log, "own param ");
    for (const auto& [position, value] : {std::pair{0.5, 5.0}, {1.7, 10.0}, {-3.0, 0.0}}) {
        face.SetPosition(position);
        EXPECT_EQ(param.GetValue(), value);
    }
    EXPECT_EQ(moved.Take(), 3);
    face.EndCapture();
    EXPECT_FALSE(param.IsCaptured());

    face.SetToDefault();
    EXPECT_EQ(control.GetPosition(), 0.5);
    face.SetEnabled(false);
    face.SetPosition(1);
    EXPECT_EQ(param.GetValue(), 5);

    other.BeginCapture();
    control.Connect(&other);
    EXPECT_EQ(control.GetPosition(), 0.25);
    EXPECT_TRUE(control.GetParamCaptureState().IsCaptured());
    EXPECT_FALSE(control.IsCaptured());
    param.SetValue(1);
    EXPECT_EQ(control.GetPosition(), 0.25);
    control.SetZoom(2);
    EXPECT_EQ(control.GetPosition(), 0.5);
}

TEST(ParamControl, FineModeDividesTheSteps) {
    CParam real(kReal, 0, 1), integer(kInteger, 0, 10);
    CParamControl control(real);
    control.SetFineMode(true);
    EXPECT_TRUE(control.IsFineMode());
    EXPECT_EQ(control.GetPositionsCount(), -1);
    control.SetFineMode(false);

    control.SetPositionsCount(5);
    control.SetFineMode(true);
    EXPECT_EQ(control.GetPositionsCount(), 41);
    control.SetFineRatio(0);
    EXPECT_EQ(control.GetFineRatio(), 1);
    EXPECT_EQ(control.GetPositionsCount(), 5);
    control.SetFineRatio(10);
    CEventCounter changed(control.GetChangeEvent());
    control.SetFineMode(false);
    EXPECT_EQ(changed.Take(), 0);
    EXPECT_EQ(control.GetPositionsCount(), 5);

    control.Connect(&integer);
    control.SetFineMode(true);
    EXPECT_FALSE(control.IsFineMode());
    EXPECT_EQ(control.GetPositionsCount(), 11);
}

TEST(ParamTextControl, ReadsTypedTexts) {
    CParam param(kReal, 0, 100, 2), other(kReal, 0, 100);
    param.GetWritableInfo().SetUnit("dB");
    CParamTextControl control(param);
    EXPECT_STREQ(control.GetValue(), "2.00 dB");
    CEventCounter changed(control.GetValueChangedEvent());
    const struct {
        const char* typed;
        double value;
        const char* shown;
    } cases[] = {
        {"3.5", 3.5, "3.50 dB"}, {"many", 3.5, "3.50 dB"}, {"", 3.5, "3.50 dB"},   {"1e9", 100, "100.00 dB"},
        {"-1", 0, "0.00 dB"},    {"nan", 0, "0.00 dB"},    {"7 dB", 7, "7.00 dB"}, {"%n%s", 7, "7.00 dB"},
    };
    for (const auto& c : cases) {
        control.SetValue(c.typed);
        EXPECT_EQ(param.GetValue(), c.value) << c.typed;
        EXPECT_STREQ(control.GetValue(), c.shown);
        EXPECT_GE(changed.Take(), 1);
    }

    control.BeginCapture();
    EXPECT_TRUE(control.IsCaptured() && param.IsCaptured());
    param.GetWritableInfo().SetUnit("%");
    EXPECT_STREQ(control.GetValue(), "7.00 %");

    control.Connect(&other);
    EXPECT_FALSE(param.IsCaptured());
    other.BeginCapture();
    control.EndCapture();
    EXPECT_TRUE(other.IsCaptured()) << "somebody else's gesture";

    CParam whole(kInteger, 0, 10, 4);
    CParamTextViewer viewer(whole);
    viewer.GetConverter().SetContent("{value}/{max}");
    EXPECT_STREQ(viewer.GetValue(), "4/10");
    viewer.Connect(&param);
    EXPECT_STREQ(viewer.GetValue(), "7/100");
}

TEST(ParamTextControl, ReadsBackWhatItShows) {
    using namespace Objects;
    const struct {
        CParamInfo info;
        const char* content;
        bool prefixes;
        double value;
        const char* shown;
    } cases[] = {
        {{kInteger, 0, 2, 0, "", "", "", new CEnumToText("None;2x;4x", 0)}, "{text_value} {unit}", false, 1, "2x "},
        {{kInteger, 0, 2, 0, "", "dB", "", new CEnumToText("6;12;24", 0)}, "{text_value} {unit}", false, 1, "12 dB"},
        {{kInteger, 0, 2, 0, "", "dB", "", new CEnumToText("6 dB;12 dB;24 dB", 0)}, "{text_value}", false, 1, "12 dB"},
        {{kInteger, 0, 2, 0, "", "dB", "", new CEnumToText("6 dB;12 dB;24 dB", 0)}, "{text_value} {unit}", false, 1, "12 dB dB"},
        {{kInteger, 0, 2, 0, "", "dB", "", new CEnumToText("6 dB;6;24", 0)}, "{text_value} {unit}", false, 1, "6 dB"},
        {{kInteger, 0, 2, 0, "Slope", "dB", "", new CEnumToText("6;12;24", 0)}, "{name}: {text_value}{unit}", false, 1, "Slope: 12dB"},
        {{kInteger, 0, 2, 0, "", "", "", new CEnumToText("a;b ;c", 0)}, "{text_value}", false, 1, "b "},
        {{kInteger, 0, 2, 0, "", "", "", new CEnumToText("1k;2k;4k", 0)}, "{text_value}", true, 1, "2k"},
        {{kReal, 0, 30, 0, "", "", "", new CRatioToText("%.1f")}, "{text_value} {unit}", false, 0.25, "4.0:1 "},
        {{kReal, 0, 2e4, 0, "", "Hz", "", new CParamValueToText("%.2f", true, "{value}")},
         "{text_value} {unit}",
         false,
         1500,
         "1.50k Hz"},
        {{kReal, 0, 2e4, 0, "", "Hz", ""}, "{value}{unit}", true, 1500, "1.5kHz"},
    };
    for (const auto& c : cases) {
        CCaptureParam param;
        param.GetWritableInfo() = c.info;
        CParamTextControl control(param);
        control.GetConverter().SetContent(c.content);
        control.GetConverter().SetValueSuffix(c.prefixes);
        control.SetValue(c.shown);
        EXPECT_EQ(param.GetValue(), c.value) << c.shown;
        EXPECT_STREQ(control.GetValue(), c.shown);
    }
}

TEST(FunctionViewer, ShowsACurveAlongItsAxes) {
    const auto describe = [](Objects::CCaptureCurve& curve, double xMin, double xMax) {
        curve.GetWritableInfo().SetXInfo(CParam(kReal, xMin, xMax).GetInfo());
        curve.GetWritableInfo().SetYInfo(CParam(kReal, 0, 10).GetInfo());
    };
    Objects::CCaptureCurve first, second;
    describe(first, 0, 20);
    describe(second, 4, 8);
    CCurveViewer viewer(first);
    EXPECT_EQ(viewer.GetValuePosition(0.25, false), 0.5);
    EXPECT_EQ(viewer.GetValuePosition(1, false), 2);
    EXPECT_EQ(viewer.GetValuePosition(1, true), 1);

    std::string log;
    CEventCounter update(viewer.GetUpdateEvent(), [&] { log += "u"; });
    CEventCounter config(viewer.GetConfigChangeEvent(), [&] { log += "c"; });
    CEventCounter zoom(viewer.GetZoomChangeEvent(), [&] { log += "z"; });
    first.SetValue(Math::CConstantFunction(1));
    EXPECT_EQ(log, "u");
    log.clear();
    viewer.GetXConfig().SetZoom(2);
    EXPECT_EQ(log, "zcu");
    log.clear();
    viewer.SetVertical(true);
    viewer.SetVertical(true);
    EXPECT_EQ(log, "cu");

    viewer.Connect(&second);
    EXPECT_EQ(viewer.GetXConfig().PositionToValue(0), 4);
    EXPECT_EQ(viewer.GetXConfig().GetZoom(), 2);
    EXPECT_EQ(viewer.GetValuePosition(0, false), 0.4);
    second.BeginCapture();
    EXPECT_TRUE(viewer.IsCaptured());
    log.clear();
    first.SetValue(Math::CConstantFunction(2));
    EXPECT_EQ(log, "");
}

TEST(FunctionViewer, ShowsASurfaceAlongItsAxes) {
    Objects::CCaptureSurface surface;
    surface.GetWritableInfo().SetXInfo(CParam(kReal, 0, 10).GetInfo());
    surface.GetWritableInfo().SetYInfo(CParam(kReal, 0, 20).GetInfo());
    surface.GetWritableInfo().SetZInfo(CParam(kReal, 0, 30).GetInfo());
    CSurfaceViewer viewer(surface);
    EXPECT_EQ(viewer.GetValuePosition(0.4, 0.1, false), 0.1);
    viewer.GetZConfig().SetPositionsCount(2);
    viewer.ResetPositionsCounts();
    EXPECT_EQ(viewer.GetZConfig().GetPositionsCount(), -1);
}

TEST(StringControl, StandsForAnyText) {
    Objects::CCaptureString first, same, other;
    first.SetValue("a");
    same.SetValue("a");
    other.SetValue("b");
    CStringControl control(first);
    CEventCounter changed(control.GetValueChangedEvent());
    control.Connect(&same);
    EXPECT_EQ(changed.Take(), 0);
    control.Connect(&other);
    EXPECT_EQ(changed.Take(), 1);
    control.SetValue("c");
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_STREQ(other.GetValue(), "c");
    EXPECT_STREQ(same.GetValue(), "a");
    first.SetValue("d");
    EXPECT_EQ(changed.Take(), 0);

    control.BeginCapture();
    EXPECT_TRUE(other.IsCaptured());
    control.EndCapture();
    EXPECT_FALSE(other.IsCaptured());
    other.BeginCapture();
    EXPECT_FALSE(control.IsCaptured()) << "the widget's own gesture only";
}

}
}
