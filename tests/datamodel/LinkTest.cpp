#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <vector>

#include "EventCounter.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureParamLink.h"
#include "datamodel/CaptureParamTimeLink.h"
#include "datamodel/CaptureParamToStringLink.h"
#include "datamodel/CaptureString.h"
#include "datamodel/MultipleCaptureCurveLink.h"
#include "datamodel/MultipleCaptureParamLink.h"
#include "datamodel/MultipleCaptureStringLink.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/FunctionsOperation.h"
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

TEST(CaptureParamLink, MapsTheSourceIntoTheTarget) {
    const struct {
        double sourceMin, sourceMax, targetMin, targetMax;
        bool normalized, reverse;
        double slope, source, target;
    } cases[] = {
        {0, 10, 0, 10, false, false, 1, 5, 5},   {0, 100, 20, 200, false, true, 1, 50, 170}, {0, 10, -1, 1, true, false, 1, 5, 0},
        {0, 10, -1, 1, true, true, 1, 2.5, 0.5}, {0, 10, 0, 100, true, false, 0.5, 10, 50},  {3, 3, 0, 100, true, false, 1, 3, 0},
        {0, 10, 0, 10, false, false, 2, 4, 8},
    };
    for (const auto& c : cases) {
        CParam source(c.sourceMin, c.sourceMax);
        CParam target(c.targetMin, c.targetMax);
        CCaptureParamLink link(&source, &target);
        link.SetFunction(new Math::CAffineFunction(c.slope, 0.0), true);
        link.SetNormalized(c.normalized);
        link.SetReverse(c.reverse);
        link.SetEnabled(true);
        source.SetValue(c.source);
        EXPECT_DOUBLE_EQ(target.GetValue(), c.target);
    }
}

TEST(CaptureParamLink, FollowsWhileItIsEnabledAndNotPaused) {
    CParam source(0, 10, 3), target(0, 10);
    CCaptureParamLink link;
    CEventCounter enabled(link.GetEnableChangeEvent());
    link.SetEnabled(true);
    link.SetEnabled(true);
    EXPECT_EQ(enabled.Take(), 1);

    link.SetTarget(&target);
    link.SetSource(&source);
    EXPECT_EQ(target.GetValue(), 3);
    link.Pause(true);
    source.SetValue(4);
    source.BeginCapture();
    EXPECT_EQ(target.GetValue(), 3);
    EXPECT_FALSE(target.IsCaptured());
    link.Pause(false);
    EXPECT_EQ(target.GetValue(), 4);
    EXPECT_TRUE(target.IsCaptured());

    link.SetEnabled(false);
    EXPECT_FALSE(target.IsCaptured());
    source.SetValue(5);
    EXPECT_EQ(target.GetValue(), 4);
    link.SetReverse(true);
    EXPECT_EQ(target.GetValue(), 5) << "settings write all the same";

    // A range that moves maps anew.
    link.SetEnabled(true);
    target.GetWritableInfo().SetMax(20);
    EXPECT_EQ(target.GetValue(), 15);
    link.Disconnect();
    source.SetValue(1);
    target.GetWritableInfo().SetMax(30);
    EXPECT_EQ(target.GetValue(), 15);
    EXPECT_TRUE(link.IsEnabled());
}

TEST(CaptureParamLink, HeldLinkWaitsForAChangeOfTheSource) {
    CParam source(0, 10, 3), target(0, 10);
    CCaptureParamLink link;
    link.SetHold(true);
    link.SetEnabled(true);
    link.SetTarget(&target);
    link.SetSource(&source);
    link.SetReverse(true);
    link.SetReverse(false);
    EXPECT_EQ(target.GetValue(), 0);
    source.SetValue(4);
    EXPECT_EQ(target.GetValue(), 4);
}

TEST(CaptureParamLink, DiffModeMovesByTheChange) {
    CParam source(0, 1, 0.2), target(0, 1, 0.3);
    CCaptureParamLink link(&source, &target);
    link.SetDiffMode(true);
    link.SetEnabled(true);
    EXPECT_DOUBLE_EQ(target.GetValue(), 0.3);
    source.SetValue(0.5);
    EXPECT_DOUBLE_EQ(target.GetValue(), 0.6);
    link.SetDiffMode(false);
    EXPECT_DOUBLE_EQ(target.GetValue(), 0.5);
}

TEST(CaptureLinks, InOppositeDirectionsComeToRest) {
    CParam a(0, 10), b(0, 100);
    CCaptureParamLink forth(&a, &b), back(&b, &a);
    for (CCaptureParamLink* link : {&forth, &back}) {
        link->SetNormalized(true);
        link->SetEnabled(true);
    }
    b.SetValue(50);
    EXPECT_EQ(a.GetValue(), 5);
    a.SetValue(2);
    EXPECT_EQ(b.GetValue(), 20);

    CCaptureCurve first, second;
    CCaptureCurveLink curveForth(&first, &second), curveBack(&second, &first);
    curveForth.SetEnabled(true);
    curveBack.SetEnabled(true);
    CEventCounter firstChanged(first.GetValueChangedEvent()), secondChanged(second.GetValueChangedEvent());
    first.SetValue(Math::CConstantFunction(7));
    EXPECT_EQ(second.GetValue().GetValue(0), 7);
    EXPECT_EQ(secondChanged.Take(), 1);
    EXPECT_EQ(first.GetValue().GetValue(0), 7);
}

class CaptureParamTimeLink : public testing::Test {
protected:
    CaptureParamTimeLink() { link.SetEnabled(true); }

    /// Both the stopwatch and the timers.
    void Advance(int milliseconds) {
        for (; milliseconds > 0; milliseconds -= 10) {
            clock.Advance(10);
            timers.Advance(10);
        }
    }

    Tests::CManualClock clock;
    Tests::CManualTimerProvider timers;
    CParam source{0, 10}, target{0, 5};
    CCaptureParamTimeLink link{timers, &source, &target};
};

TEST_F(CaptureParamTimeLink, GlidesToTheNewestValue) {
    source.SetValue(1);
    EXPECT_EQ(target.GetValue(), 0);
    Advance(50);
    EXPECT_DOUBLE_EQ(target.GetValue(), 0.2);
    Advance(50);
    source.SetValue(0.8);
    Advance(200);
    EXPECT_DOUBLE_EQ(target.GetValue(), 0.72);
    Advance(50);
    EXPECT_EQ(target.GetValue(), 0.8);

    source.SetValue(3);
    Advance(50);
    link.SetDuration(0);
    EXPECT_EQ(target.GetValue(), 3);
    source.SetValue(2);
    EXPECT_EQ(target.GetValue(), 2);

    link.SetRefreshTime(20);
    EXPECT_EQ(timers.GetPeriods(), std::vector<int>{20});
}

TEST_F(CaptureParamTimeLink, GestureLastsAsLongAsTheGlide) {
    CEventCounter ended(target.GetEndCaptureEvent());
    // The second value is beyond the target's range, so that it never gets there.
    for (const double value : {4.0, 9.0}) {
        source.BeginCapture();
        source.SetValue(value);
        source.EndCapture();
        Advance(240);
        EXPECT_TRUE(target.IsCaptured());
        Advance(20);
        EXPECT_FALSE(target.IsCaptured()) << value;
        Advance(290);
        EXPECT_EQ(ended.Take(), 1);
    }
    source.BeginCapture();
    EXPECT_TRUE(target.IsCaptured());
    source.EndCapture();
    EXPECT_FALSE(target.IsCaptured());
}

TEST_F(CaptureParamTimeLink, EndOfAGlideEndsNoLaterGesture) {
    const auto drag = [&](double value) {
        source.BeginCapture();
        source.SetValue(value);
        source.EndCapture();
        Advance(100);
    };
    // The control is grabbed again while the target is still on its way.
    drag(4);
    source.BeginCapture();
    Advance(300);
    EXPECT_TRUE(target.IsCaptured());
    source.EndCapture();
    EXPECT_FALSE(target.IsCaptured());

    drag(1);
    link.SetEnabled(false);
    target.BeginCapture();
    Advance(300);
    EXPECT_TRUE(target.IsCaptured());
}

TEST(CaptureParamToStringLink, ShowsWhatTheParameterShows) {
    CParam source(0, 1000, 440), other(0, 1, 0.5);
    CCaptureString target;
    source.GetWritableInfo().SetUnit("Hz");
    CCaptureParamToStringLink link(&source, &target);
    link.SetEnabled(true);
    EXPECT_STREQ(target.GetValue(), "440.00 Hz");
    source.SetValue(441);
    EXPECT_STREQ(target.GetValue(), "441.00 Hz");

    link.SetEnabled(false);
    source.GetWritableInfo().SetUnit("kHz");
    EXPECT_STREQ(target.GetValue(), "441.00 kHz");
    link.GetConverter().SetContent("{value}");
    EXPECT_STREQ(target.GetValue(), "441.0");
    link.SetSource(&other);
    EXPECT_STREQ(target.GetValue(), "0.5");
    link.Disconnect();
    EXPECT_STREQ(target.GetValue(), "0.5");
}

/// Parameters that a multiple link joins.
class MultipleCaptureParamLink : public testing::Test {
protected:
    void Join(std::initializer_list<double> values, double max = 1.0) {
        for (const double value : values) {
            params.push_back(std::make_unique<CParam>(0, max, value));
            link.AddSource(params.back().get());
            link.AddTarget(params.back().get());
        }
    }
    std::vector<double> GetValues() const {
        std::vector<double> values;
        for (const auto& param : params)
            values.push_back(param->GetValue());
        return values;
    }
    using Values = std::vector<double>;

    std::vector<std::unique_ptr<CParam>> params;
    CMultipleCaptureParamLink link;
};

TEST_F(MultipleCaptureParamLink, MovingOneMovesTheOthers) {
    Join({0.0, 0.2, 0.5});
    link.SetHold(true);
    link.SetEnabled(true);
    params[0]->SetValue(0.7);
    EXPECT_EQ(GetValues(), (Values{0.7, 0.7, 0.7}));
    params[0]->SetValue(0.1);
    EXPECT_EQ(GetValues(), (Values{0.1, 0.7, 0.7}));

    params[1]->BeginCapture();
    EXPECT_TRUE(params[0]->IsCaptured() && params[2]->IsCaptured());
    params[1]->EndCapture();
    EXPECT_FALSE(params[0]->IsCaptured() || params[1]->IsCaptured() || params[2]->IsCaptured());
}

TEST_F(MultipleCaptureParamLink, TriggerWindowMakesRadioButtons) {
    Join({0, 0, 0});
    link.SetReverse(true);
    link.EnableTriggerMin(true);
    link.SetTriggerMin(1.0);
    params[1]->SetValue(1);
    params[2]->SetValue(1);
    params[2]->SetValue(0);
    link.SetEnabled(true);
    EXPECT_EQ(GetValues(), (Values{0, 1, 0}));
    params[0]->SetValue(1);
    EXPECT_EQ(GetValues(), (Values{1, 0, 0}));
    params[0]->SetValue(0);
    EXPECT_EQ(GetValues(), (Values{0, 0, 0}));
}

TEST_F(MultipleCaptureParamLink, AggregatesAllSources) {
    // clang-format off
    const struct {
        MuxFunction function;
        std::vector<double> sources;
        double result;
    } cases[] = {
        {&MuxMax, {0.2, 0.9, 0.4}, 0.9},      {&MuxMin, {0.9, 0.2, 0.4}, 0.2},      {&MuxMean, {0.2, 0.4, 0.9}, 0.5},
        {&MuxNegMax, {0.2, 0.9}, -0.9},       {&MuxNegMin, {0.2, 0.9}, -0.2},       {&MuxNegMean, {0.2, 0.8}, -0.5},
        {&MuxAllLess, {0.1, 0.5, 0.9}, 1},    {&MuxAllLess, {0.1, 0.95, 0.9}, 0},   {&MuxAllLess, {0.5}, 1},
        {&MuxAllLess, {0.5, 0.5}, 0},         {&MuxAllLessOrEqual, {0.5, 0.5}, 1},  {&MuxAllGreater, {0.9, 0.5}, 1},
        {&MuxAllGreaterOrEqual, {0.5, 0.5}, 1}, {&MuxAllEqual, {0.5, 0.5, 0.4}, 0}, {&MuxAllEqual, {0.5, 0.5}, 1},
    };
    // clang-format on
    for (const auto& c : cases) {
        std::vector<std::unique_ptr<CParam>> sources;
        CParam target(-1, 1);
        CMultipleCaptureParamLink link;
        link.SetMuxFunction(c.function);
        for (const double value : c.sources) {
            sources.push_back(std::make_unique<CParam>(0, 1, value));
            link.AddSource(sources.back().get());
        }
        link.SetEnabled(true);
        link.AddTarget(&target);
        EXPECT_DOUBLE_EQ(target.GetValue(), c.result) << &c - cases;
    }
}

TEST_F(MultipleCaptureParamLink, NormalizedJoinsPositions) {
    CParam first(0, 10, 5), second(0, 100, 25), target(-12, 12);
    link.SetNormalized(true);
    link.AddSource(&first);
    link.AddSource(&second);
    link.AddTarget(&target);
    link.SetEnabled(true);
    EXPECT_EQ(target.GetValue(), 0);
    link.SetReverse(true);
    EXPECT_EQ(target.GetValue(), 0);
    first.SetValue(10);
    EXPECT_EQ(target.GetValue(), -12);

    link.Disconnect();
    first.SetValue(0);
    EXPECT_EQ(target.GetValue(), -12);
}

/// Hosts and undo would wait for ever for the end of a gesture that nobody knows of any more.
TEST(CaptureLinks, EndTheGesturesThatTheyHaveBegun) {
    using Link = std::unique_ptr<IDisconnectAndPause>;
    CParam source(0, 1), target(0, 1), other(0, 1);
    const std::function<Link()> kinds[] = {
        [&] {
            auto link = std::make_unique<CCaptureParamLink>(&source, &target);
            link->SetEnabled(true);
            return link;
        },
        [&] {
            auto link = std::make_unique<CMultipleCaptureParamLink>();
            for (CParam* param : {&source, &target, &other}) {
                link->AddSource(param);
                link->AddTarget(param);
            }
            link->SetEnabled(true);
            return link;
        },
    };
    const struct {
        const char* what;
        std::function<void(Link&)> happen;
    } ends[] = {
        {"disconnected", [](Link& link) { link->Disconnect(); }},
        {"deleted", [](Link& link) { link.reset(); }},
        {"switched off", [](Link& link) { dynamic_cast<Core::IEnable&>(*link).SetEnabled(false); }},
        {"disconnected in a pause", [](Link& link) { link->Pause(true), link->Disconnect(); }},
        {"let go in a pause", [&](Link& link) { link->Pause(true), source.EndCapture(), link->Pause(false); }},
    };
    for (const auto& make : kinds)
        for (const auto& end : ends) {
            Link link = make();
            source.BeginCapture();
            EXPECT_TRUE(target.IsCaptured());
            end.happen(link);
            EXPECT_FALSE(target.IsCaptured()) << end.what << ", " << &make - kinds;
            link.reset();
            source.EndCapture();
            target.EndCapture();
        }

    CCaptureParamLink link(&source, &target);
    link.SetEnabled(true);
    source.BeginCapture();
    link.SetTarget(&other);
    EXPECT_TRUE(!target.IsCaptured() && other.IsCaptured());
    source.EndCapture();
    EXPECT_FALSE(other.IsCaptured());
}

TEST(MultipleCaptureLinks, JoinCurvesAndTexts) {
    CCaptureCurve first, second, curve;
    second.SetValue(Math::CConstantFunction(2));
    CMultipleCaptureCurveLink curveLink;
    curveLink.AddSource(&first);
    curveLink.AddSource(&second);
    curveLink.AddTarget(&curve);
    curveLink.SetEnabled(true);
    EXPECT_EQ(curve.GetValue().GetValue(3), 5);
    curveLink.SetCombiner(Math::CFunctionsProduct());
    EXPECT_EQ(curve.GetValue().GetValue(3), 6);
    second.SetValue(Math::CConstantFunction(4));
    EXPECT_EQ(curve.GetValue().GetValue(3), 12);
    curveLink.Clear();
    curveLink.AddTarget(&second);
    EXPECT_EQ(second.GetValue().GetValue(3), 0);

    CCaptureString a, b, c, text;
    a.SetValue("a");
    CMultipleCaptureStringLink textLink;
    for (CCaptureString* source : {&a, &b, &c})
        textLink.AddSource(source);
    textLink.AddTarget(&text);
    textLink.SetSeparator(", ");
    textLink.SetEnabled(true);
    c.SetValue("c");
    EXPECT_STREQ(text.GetValue(), "a, , c");
}

}
}
