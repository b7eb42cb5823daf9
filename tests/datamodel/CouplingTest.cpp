#include <gtest/gtest.h>

#include "EventCounter.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureOverTime.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamAnimation.h"
#include "datamodel/CaptureParamConnection.h"
#include "datamodel/CaptureSurface.h"
#include "datamodel/FunctionValueParam.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/ResponseCurves.h"
#include "tests/core/ManualTime.h"

namespace Nexel::DataModel::Objects {
namespace {

struct CParam : CCaptureParam {
    CParam(double min, double max, double value = 0.0) {
        GetWritableInfo().SetMax(max);
        GetWritableInfo().SetMin(min);
        SetValue(value);
    }
};

constexpr int kSquareCurve = 8;

class Time {
protected:
    void Advance(int milliseconds) {
        for (; milliseconds > 0; milliseconds -= 10) {
            clock.Advance(10);
            timers.Advance(10);
        }
    }

    Tests::CManualClock clock;
    Tests::CManualTimerProvider timers;
};

class CaptureParamAnimation : public testing::Test, protected Time {};

TEST_F(CaptureParamAnimation, MovesItsTargetAndFollowsIt) {
    CParam target(0, 10, 2);
    CCaptureParamAnimation animation(timers, &target);
    CEventCounter changed(animation.GetValueChangedEvent());
    EXPECT_EQ(animation.GetValue(), 2);
    EXPECT_EQ(animation.GetInfo().GetMax(), 10);

    animation.BeginCapture();
    animation.SetValue(4);
    animation.EndCapture();
    Advance(100);
    EXPECT_DOUBLE_EQ(target.GetValue(), 2.8);
    EXPECT_TRUE(target.IsCaptured());
    EXPECT_EQ(animation.GetValue(), 4);
    Advance(150);
    EXPECT_EQ(target.GetValue(), 4);
    EXPECT_FALSE(target.IsCaptured());
    EXPECT_EQ(changed.Take(), 1);

    // Automation moves the target, also in the middle of a glide.
    animation.SetValue(8);
    Advance(50);
    target.SetValue(1);
    EXPECT_EQ(animation.GetValue(), 1);
    Advance(300);
    EXPECT_EQ(target.GetValue(), 1);

    animation.SetEnabled(false);
    animation.SetValue(6);
    EXPECT_EQ(target.GetValue(), 6);
    target.GetWritableInfo().SetMax(20);
    EXPECT_EQ(animation.GetInfo().GetMax(), 20);

    animation.Disconnect();
    animation.SetValue(3);
    target.SetValue(7);
    EXPECT_EQ(target.GetValue(), 7);
    EXPECT_EQ(animation.GetValue(), 3);
}

TEST(CaptureParamConnection, MapsBothWays) {
    const struct {
        const char* what;
        int curve;
        bool normalized, reverse, constraint;
        bool moveFirst;
        double moved, first, second;
    } cases[] = {
        {"plain", 6, false, false, false, true, 0.5, 0.5, 0.5},
        {"refused", 6, false, true, false, true, 3, 3, 0},
        {"refused, and taken back", 6, false, true, true, true, 3, 10, 0},
        {"normalized", 6, true, false, false, true, 5, 5, 0.5},
        {"curve", kSquareCurve, true, false, true, true, 5, 5, 0.25},
        {"inverse curve", kSquareCurve, true, false, true, false, 0.25, 5, 0.25},
        {"mirrored curve", kSquareCurve, true, true, true, true, 5, 5, 0.75},
        {"mirrored inverse curve", kSquareCurve, true, true, true, false, 0.75, 5, 0.75},
    };
    for (const auto& c : cases) {
        CParam first(0, 10), second(0, 1);
        CCaptureParamConnection connection(&second, &first);
        connection.SetResponseCurve(c.curve);
        connection.SetNormalized(c.normalized);
        connection.SetReverse(c.reverse);
        connection.SetEnabled(true);
        connection.SetConstraint(c.constraint);
        (c.moveFirst ? first : second).SetValue(c.moved);
        EXPECT_EQ(first.GetValue(), c.first) << c.what;
        EXPECT_EQ(second.GetValue(), c.second) << c.what;
    }
}

TEST(CaptureParamConnection, DiffModeMovesByTheChange) {
    CParam first(0, 10, 2), second(0, 10, 4);
    CCaptureParamConnection connection(&second, &first);
    connection.SetDiffMode(true);
    connection.SetEnabled(true);
    EXPECT_EQ(second.GetValue(), 4);
    first.SetValue(5);
    EXPECT_EQ(second.GetValue(), 7);
    second.SetValue(6);
    EXPECT_EQ(first.GetValue(), 4);
    connection.SetDiffMode(false);
    EXPECT_EQ(second.GetValue(), 4);
}

TEST(CaptureParamConnection, ForwardsGesturesAndEndsItsOwn) {
    CParam first(0, 10), second(0, 10);
    CCaptureParamConnection connection(&second, &first);
    for (const bool firstMoves : {true, false}) {
        CParam& moved = firstMoves ? first : second;
        CParam& other = firstMoves ? second : first;
        moved.BeginCapture();
        connection.SetEnabled(true);
        EXPECT_TRUE(other.IsCaptured());
        moved.EndCapture();
        EXPECT_FALSE(other.IsCaptured());

        moved.BeginCapture();
        connection.SetEnabled(false);
        EXPECT_FALSE(other.IsCaptured());
        EXPECT_TRUE(moved.IsCaptured()) << "that gesture is the user's";
        moved.EndCapture();
    }
}

TEST(CaptureParamConnection, CatchesUpAfterAPause) {
    CParam first(0, 10), second(0, 10), third(0, 10);
    CCaptureParamConnection connection;
    connection.SetEnabled(true);
    connection.SetFirstParam(&first);
    connection.SetSecondParam(&second);
    connection.Pause(true);
    first.SetValue(3);
    EXPECT_EQ(second.GetValue(), 0);
    connection.Pause(false);
    EXPECT_EQ(second.GetValue(), 3);
    connection.SetSecondParam(&third);
    EXPECT_EQ(third.GetValue(), 3);
    connection.Disconnect();
    first.SetValue(4);
    EXPECT_EQ(second.GetValue(), 3);
    EXPECT_EQ(third.GetValue(), 3);
}

class CaptureOverTime : public testing::Test, protected Time {};

TEST_F(CaptureOverTime, CurveShowsTheHistoryOfAParameter) {
    CParam source(0, 10);
    source.GetWritableInfo().SetDefaultValue(-1);
    source.GetWritableInfo().SetName("level");
    CCurveFromParamOverTime curve(&source, timers);
    curve.SetDuration(2000);
    EXPECT_EQ(curve.GetValue().GetSlotCount(), 64);
    EXPECT_EQ(curve.GetInfo().GetXInfo().GetMin(), -2);
    EXPECT_EQ(curve.GetInfo().GetXInfo().GetMax(), 0);
    EXPECT_STREQ(curve.GetInfo().GetXInfo().GetUnit(), "s");
    EXPECT_STREQ(curve.GetInfo().GetYInfo().GetName(), "level");

    CEventCounter changed(curve.GetValueChangedEvent());
    for (int value = 1; value <= 4; ++value) {
        source.SetValue(value);
        Advance(50);
    }
    EXPECT_EQ(changed.Take(), 4);
    const struct { double time, value; } points[] = {{0, 4}, {0.1, 4}, {-0.05, 3}, {-0.075, 2.5}, {-0.15, 1}, {-0.5, -1}};
    for (const auto& point : points)
        EXPECT_NEAR(curve.GetValue().GetValue(point.time), point.value, 1e-5);

    curve.SetPaused(true);
    Advance(200);
    EXPECT_EQ(changed.Take(), 0);
    curve.SetPaused(false);
    curve.Disconnect();
    Advance(200);
    EXPECT_EQ(curve.GetValue().GetValue(-10), 0);
    EXPECT_EQ(curve.GetValue().GetValue(0), 4);

    // Skins may ask for anything.
    curve.SetRefreshTime(-5);
    EXPECT_EQ(curve.GetRefreshTime(), 1);
    curve.SetDuration(2000000000);
    EXPECT_LE(curve.GetValue().GetSlotCount(), 1 << 21);
}

TEST_F(CaptureOverTime, SurfaceShowsTheHistoryOfACurve) {
    CCaptureCurve source;
    CParamInfo axis;
    axis.SetName("frequency");
    source.GetWritableInfo().SetXInfo(axis);
    axis.SetName("gain");
    axis.SetDefaultValue(7);
    source.GetWritableInfo().SetYInfo(axis);
    CCaptureSurfaceFromCurveOverTime surface(&source, timers);
    EXPECT_STREQ(surface.GetInfo().GetYInfo().GetName(), "frequency");
    EXPECT_STREQ(surface.GetInfo().GetZInfo().GetName(), "gain");

    Advance(100);
    source.SetValue(Math::CConstantFunction(3));
    Advance(100);
    EXPECT_EQ(surface.GetValue().GetValue(0, 0.5), 3);
    EXPECT_NEAR(surface.GetValue().GetValue(-0.1, 0.5), 0.5, 1e-6);
    EXPECT_EQ(surface.GetValue().GetValue(-1, 0.5), 7);
}

TEST(FunctionValueParam, EvaluatesACurveAtAParameter) {
    CCaptureCurve curve;
    CParamInfo axis;
    axis.SetDefaultValue(-3);
    curve.GetWritableInfo().SetYInfo(axis);
    CParam x(0, 10, 2);
    CCaptureCurveValueParam param(&curve, &x);
    CEventCounter changed(param.GetValueChangedEvent());
    CEventCounter begun(param.GetBeginCaptureEvent()), ended(param.GetEndCaptureEvent());
    curve.SetValue(Math::CAffineFunction(10, 1));
    EXPECT_EQ(param.GetValue(), 21);
    x.SetValue(3);
    EXPECT_EQ(param.GetValue(), 31);
    EXPECT_EQ(changed.Take(), 2);

    x.BeginCapture();
    curve.BeginCapture();
    x.EndCapture();
    EXPECT_TRUE(param.IsCaptured());
    EXPECT_EQ(ended.Take(), 0);
    curve.EndCapture();
    EXPECT_EQ(begun.Take(), 1);
    EXPECT_EQ(ended.Take(), 1);

    x.BeginCapture();
    param.Disconnect();
    EXPECT_FALSE(param.IsCaptured());
    EXPECT_EQ(param.GetValue(), -3);
    x.SetValue(4);
    EXPECT_EQ(changed.Take(), 0);
}

TEST(FunctionValueParam, EvaluatesASurfaceAtTwoParameters) {
    CCaptureSurface average;
    CParam x(0, 10, 2), y(0, 10, 6);
    CCaptureSurfaceValueParam param(&average, &x);
    EXPECT_EQ(param.GetValue(), 0);
    param.SetYParam(&y);
    EXPECT_EQ(param.GetValue(), 4);
}

}
}
