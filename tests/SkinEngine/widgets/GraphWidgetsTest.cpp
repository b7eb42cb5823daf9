#include <algorithm>
#include <cmath>
#include <limits>

#include "core/ITimerProvider.h"
#include "datamodel/CaptureCurve.h"
#include "datamodel/CaptureSurface.h"
#include "math/IFunction.h"
#include "math/PositionMappers.h"
#include "SkinEngine/widgets/ColorMapGraphics.h"
#include "SkinEngine/widgets/CurveGraphics.h"
#include "SkinEngine/widgets/GridGraphics.h"
#include "SkinEngine/widgets/ImageGroupBox.h"
#include "SkinEngine/widgets/RulerGraphics.h"
#include "tests/SkinEngine/widgets/Desk.h"

namespace Nexel::DataModel::GUIWidgets {
namespace {

using Objects::CParamInfo;

template <class TInterface, class... Arguments>
class TTestFunction : public TInterface {
public:
    using Formula = std::function<double(Arguments...)>;

    explicit TTestFunction(Formula formula) : m_formula(std::move(formula)) {}

    double GetValue(Arguments... arguments) const override { return m_formula(arguments...); }
    TTestFunction* Clone() const override { return new TTestFunction(m_formula); }
    const char* GetTypeId() const override { return ""; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }

private:
    Formula m_formula;
};
using CTestCurve = TTestFunction<Math::IFunction, double>;
using CTestSurface = TTestFunction<Math::IBinaryFunction, double, double>;

CParamInfo MakeAxis(double min, double max, double defaultValue = 0.0) {
    return {kReal, min, max, defaultValue, "Level", "dB", ""};
}

CParamInfo MakeFrequencies() {
    return {kReal, 20, 20000, 1000, "Frequency", "Hz", "", nullptr, new Objects::CLogPositionMapper(kReal, 20, 20000)};
}

class GraphWidgets : public Desk {
protected:
    GraphWidgets() {
        curve.GetWritableInfo().SetXInfo(MakeAxis(0, 100));
        curve.GetWritableInfo().SetYInfo(MakeAxis(0, 100));
        SetCurve([](double x) { return x; });
    }

    void SetCurve(CTestCurve::Formula formula) { curve.SetValue(CTestCurve(std::move(formula))); }
    std::string GetPixels(int left, int top, int width, const std::function<char(unsigned)>& letter) {
        std::string line;
        for (int x = 0; x < width; ++x)
            line += letter(GetPixel(left + x, top));
        return line;
    }

    Objects::CCaptureCurve curve;
};

TEST_F(GraphWidgets, DrawCurves) {
    CGUICurveViewer graph(curve);
    CCurveGraphics& graphics = graph.GetGraphics();
    graph.SetSize({101, 101});
    graphics.SetColor({255, 255, 255});
    graphics.SetAntiAlias(false);
    Put(graph, 20, 20);
    const auto isAt = [&](int right, int up) { return GetPixel(20 + right, 120 - up) == 0xFFFFFFu; };
    EXPECT_TRUE(isAt(0, 0) && isAt(50, 50) && isAt(100, 100) && !isAt(50, 52));
    SetCurve([](double x) { return x / 2; });
    EXPECT_TRUE(isAt(40, 20) && !isAt(50, 50));
    graph.GetViewer().SetVertical(true);
    EXPECT_TRUE(isAt(20, 40) && !isAt(40, 20));
    graph.GetViewer().SetVertical(false);

    SetCurve([](double x) { return x < 30 ? 50 : x > 70 ? 60 : std::numeric_limits<double>::quiet_NaN(); });
    EXPECT_TRUE(isAt(29, 50) && !isAt(40, 50) && !isAt(50, 55) && isAt(71, 60)) << "no line over the gap";

    CEventCounter geometry(graphics.GetGeometryChangeEvent());
    graph.GetViewer().GetXConfig().SetZoom(3);
    graph.GetViewer().GetXConfig().SetOffset(1);
    EXPECT_EQ(graphics.GetXExtraPixels(), 202);
    EXPECT_EQ(graphics.GetYExtraPixels(), 0);
    EXPECT_EQ(geometry.Take(), 1);
    EXPECT_TRUE(isAt(50, 60)) << "the last third";

    graph.GetViewer().GetXConfig().SetZoom(1);
    SetCurve([](double x) { return 100 - x; });
    graphics.SetBarGraph(true);
    graph.GetViewer().GetXConfig().SetPositionsCount(5);
    EXPECT_TRUE(isAt(5, 95) && isAt(5, 0) && !isAt(25, 95) && isAt(25, 70) && isAt(45, 0) && !isAt(90, 10));
    graph.GetViewer().GetYConfig().SetReverse(true);
    EXPECT_TRUE(isAt(5, 5) && isAt(5, 100) && !isAt(25, 5) && isAt(25, 30) && isAt(45, 100) && !isAt(90, 90))
        << "hanging from the minimum";
}

TEST_F(GraphWidgets, DrawOneCurveOverAnother) {
    Objects::CCaptureCurve x;
    x.GetWritableInfo().SetXInfo(MakeAxis(0, 1));
    x.GetWritableInfo().SetYInfo(MakeAxis(-1, 1));
    Objects::CCaptureCurve y;
    y.GetWritableInfo().SetXInfo(MakeAxis(0, 1));
    y.GetWritableInfo().SetYInfo(MakeAxis(-1, 1));
    x.SetValue(CTestCurve([](double t) { return std::cos(t * 6.2831853); }));
    y.SetValue(CTestCurve([](double t) { return std::sin(t * 6.2831853); }));
    CXYCurvesViewer circle(x, y);
    circle.SetSize({101, 101});
    circle.GetGraphics().SetColor({255, 255, 255});
    circle.GetGraphics().SetAntiAlias(false);
    circle.GetGraphics().SetPositionsCount(5);
    Put(circle, 20, 20);
    EXPECT_EQ(GetPixel(70, 20), 0xFFFFFFu);
    EXPECT_EQ(GetPixel(120, 70), 0xFFFFFFu);
    EXPECT_NE(GetPixel(95, 45), 0xFFFFFFu) << "dots";
    circle.GetGraphics().SetCurveStyle(true);
    EXPECT_EQ(GetPixel(95, 45), 0xFFFFFFu);
    EXPECT_NE(GetPixel(70, 70), 0xFFFFFFu);
}

TEST_F(GraphWidgets, DrawGrids) {
    const CParamInfo frequencies = MakeFrequencies();
    const CParamInfo levels = MakeAxis(-60, 0, -12);
    CGUIGrid grid(frequencies, levels);
    grid.SetSize({301, 61});
    CGridGraphics& graphics = grid.GetGraphics();
    graphics.SetLines({{255, 0, 0}});
    graphics.SetSubdivisionLines({{0, 255, 0}});
    graphics.SetOriginLines({{0, 0, 255}});
    grid.GetViewer().x.SetPositionsCount(4);
    grid.GetViewer().y.SetPositionsCount(3);
    graphics.SetSubdivisionCounts(8, 0);
    Put(grid, 20, 20);
    const auto letter = [](unsigned pixel) {
        return pixel == 0xFF0000u ? '|' : pixel == 0x00FF00u ? '.' : pixel == 0x0000FFu ? '0' : ' ';
    };
    std::string expected(301, ' ');
    for (int decade = 0; decade < 3; ++decade)
        for (int i = 1; i < 9; ++i)
            expected[static_cast<std::size_t>(std::lround(100 * (decade + std::log10(1 + i))))] = '.';
    for (const std::size_t line : {0, 100, 200, 300})
        expected[line] = '|';
    expected[170] = '0';
    EXPECT_EQ(GetPixels(20, 25, 301, letter), expected) << "as on logarithmic paper, with the default value";
    EXPECT_EQ(letter(GetPixel(35, 50)), '|');
    EXPECT_EQ(letter(GetPixel(35, 32)), '0');

    graphics.ShowXLines(false);
    EXPECT_EQ(GetPixels(20, 25, 301, letter), std::string(301, ' '));
    graphics.ShowXLines(true);
    grid.GetViewer().x.SetZoom(3);
    EXPECT_EQ(GetPixels(20, 25, 1, letter) + GetPixels(320, 25, 1, letter) + GetPixels(120, 25, 1, letter), "|| ") << "one decade";
    EXPECT_EQ(graphics.GetXExtraPixels(), 602);

    const CParamInfo samples(kInteger, 0, 30000, 0, "Delay", "", "");
    grid.GetViewer().x.SetParamInfo(samples);
    grid.GetViewer().x.ResetPositionsCount();
    grid.GetViewer().x.SetZoom(10000);
    EXPECT_EQ(std::ranges::count(GetPixels(20, 25, 301, letter), '|'), 3) << "the steps in sight, however many there are in all";
    grid.GetViewer().x.SetParamInfo(frequencies);
}

TEST_F(GraphWidgets, LabelAxes) {
    const CParamInfo frequencies = MakeFrequencies();
    CGUIRuler ruler(frequencies);
    CGUIRulerGraphics& graphics = ruler.GetGraphics();
    graphics.SetColor({255, 255, 255});
    ruler.GetViewer().SetPositionsCount(4);
    ruler.SetSize({300, ruler.GetSize().height});
    Put(ruler, 20, 20);
    EXPECT_GT(ruler.GetSize().height, 8);
    const auto countLabels = [&] {
        // Columns with ink, parted by more than a letter's gap.
        int count = 0;
        int blank = 100;
        for (int x = 0; x < 300; ++x) {
            bool ink = false;
            for (int y = 0; y < ruler.GetSize().height; ++y)
                ink |= GetPixel(20 + x, 20 + y) != 0x282C34u;
            if (ink && blank > 5)
                ++count;
            blank = ink ? 0 : blank + 1;
        }
        return count;
    };
    EXPECT_EQ(countLabels(), 4) << "20 200 2k 20k";
    ruler.GetViewer().SetPositionsCount(61);
    const int labels = countLabels();
    EXPECT_GT(labels, 4);
    EXPECT_LT(labels, 20) << "as many as there is room for";
}

TEST_F(GraphWidgets, ColourPositions) {
    const CParamInfo levels = MakeAxis(-60, 0);
    CGUIColorScaleViewer scale(levels);
    scale.GetGraphics().SetLowColor({0, 0, 0});
    scale.GetGraphics().SetHighColor({255, 255, 255});
    scale.SetSize({101, 10});
    Put(scale, 20, 20);
    EXPECT_EQ(GetPixel(20, 25), 0u);
    EXPECT_EQ(GetPixel(70, 25), 0x808080u);
    EXPECT_EQ(GetPixel(120, 25), 0xFFFFFFu);
    scale.GetViewer().SetPositionsCount(2);
    EXPECT_EQ(GetPixel(60, 25), 0u) << "as a parameter with two positions is shown";
    EXPECT_EQ(GetPixel(80, 25), 0xFFFFFFu);

    Objects::CCaptureSurface surface;
    surface.GetWritableInfo().SetXInfo(MakeAxis(0, 1));
    surface.GetWritableInfo().SetYInfo(MakeAxis(0, 1));
    surface.GetWritableInfo().SetZInfo(MakeAxis(0, 1));
    surface.SetValue(CTestSurface([](double x, double y) { return x > 0.5 && y > 0.5 ? 2.0 : 0.0; }));
    CGUISurfaceColorMap map(surface);
    map.SetSize({60, 60});
    map.GetGraphics().SetSampleRate(0.5);
    Put(map, 20, 40);
    const auto corners = [&] {
        std::string text;
        for (const auto& [x, y] : {std::pair(25, 45), std::pair(75, 45), std::pair(25, 95), std::pair(75, 95)})
            text += GetPixel(x, y) ? '#' : '.';
        return text;
    };
    EXPECT_EQ(corners(), ".#..");
    surface.SetValue(CTestSurface([](double x, double) { return x; }));
    EXPECT_EQ(GetPixel(79, 45), 0xFFFFFFu);
    map.GetGraphics().SetVertical(true);
    EXPECT_EQ(GetPixel(25, 40), 0xFFFFFFu) << "x upwards";
    EXPECT_EQ(GetPixel(25, 99), 0u);
    map.GetGraphics().SetVertical(false);
    map.SetSize({12000, 60});
    map.SetPosition({-9000, 40});
    EXPECT_EQ(GetPixel(0, 45), 0xBFBFBFu) << "three quarters along a picture that is far wider than the window";
}

TEST_F(GraphWidgets, RememberCurves) {
    CGUICurveOverTimeColorMap map(*adapter->GetTimerProvider(), curve);
    CGUICurveOverTimeColorMapDrawer& graphics = map.GetGraphics();
    map.SetSize({100, 20});
    graphics.SetDuration(1000);
    graphics.SetAntiAlias(false);
    Put(map, 20, 20);
    SetCurve([](double) { return 0.0; });
    driver.Wait(1.0);
    SetCurve([](double x) { return x > 50 ? 100.0 : 0.0; });
    driver.Wait(0.5);
    const auto letter = [](unsigned pixel) { return pixel == 0xFFFFFFu ? '#' : pixel == 0 ? '.' : '?'; };
    const auto show = [&] {
        return GetPixels(21, 22, 1, letter) + GetPixels(60, 22, 1, letter) + GetPixels(118, 22, 1, letter) +
               GetPixels(118, 38, 1, letter);
    };
    EXPECT_EQ(show(), "..#.") << "now at the right, high x at the top";
    driver.Wait(0.3);
    EXPECT_EQ(show(), ".##.");
    graphics.SetPaused(true);
    SetCurve([](double) { return 0.0; });
    driver.Wait(2.0);
    EXPECT_EQ(show(), ".##.");

    graphics.SetPaused(false);
    graphics.SetDuration(3600 * 1000);
    SetCurve([](double) { return 100.0; });
    for (int time = 0; time < 1800 * 1000; time += graphics.kPeriod)
        graphics.Tick();
    EXPECT_EQ(show(), "..##") << "half of an hour";
}

TEST_F(GraphWidgets, FrameWithNinePictures) {
    CGUIImageGroupBox box;
    for (int i = 0; i < 9; ++i)
        box.GetGraphics().SetImage(i, *MakeBlock(4, 4, i / 8.0, 0, 1 - i / 8.0), nullptr);
    box.SetSize({60, 40});
    Put(box, 20, 20);
    const auto index = [&](int x, int y) { return std::lround((GetPixel(x, y) >> 16) / 255.0 * 8); };
    EXPECT_EQ(index(21, 21), 0);
    EXPECT_EQ(index(50, 21), 1);
    EXPECT_EQ(index(79, 21), 2);
    EXPECT_EQ(index(50, 40), 4);
    EXPECT_EQ(index(79, 59), 8);
    box.GetGraphics().SetDrawMode(Graphics::EDrawMode::Stretch);
    EXPECT_EQ(index(50, 59), 7);
}

TEST_F(GraphWidgets, MakeOnePicture) {
    // Nothing to check by numbers; see Desk::Show.
    Objects::CCaptureCurve response;
    response.GetWritableInfo().SetXInfo(MakeFrequencies());
    response.GetWritableInfo().SetYInfo(MakeAxis(-24, 24));
    response.SetValue(
        CTestCurve([](double f) { return 18 * std::exp(-std::pow(std::log2(f / 800), 2)) - 12 / (1 + std::pow(f / 80, 2)); }));

    CGUICurveGridViewer grid(response);
    CGUICurveViewer graph(response);
    CGUIXCurveRuler below(response);
    CGUIYCurveRuler beside(response);
    grid.GetViewer().GetXConfig().SetPositionsCount(4);
    grid.GetViewer().GetYConfig().SetPositionsCount(9);
    below.GetViewer().GetXConfig().SetPositionsCount(4);
    beside.GetViewer().GetYConfig().SetPositionsCount(9);
    grid.SetSize({450, 250});
    graph.SetSize({450, 250});
    grid.GetGraphics().SetLines({{90, 96, 110}});
    grid.GetGraphics().SetSubdivisionLines({{58, 63, 74}});
    grid.GetGraphics().SetOriginLines({{150, 160, 180}});
    grid.GetGraphics().SetSubdivisionCounts(8, 1);
    graph.GetGraphics().SetColor({255, 190, 80});
    below.GetGraphics().SetColor({200, 205, 215});
    below.GetGraphics().GetConverter().SetContent("{value}{unit}");
    beside.GetGraphics().SetColor({200, 205, 215});
    below.SetSize({450, below.GetSize().height});
    beside.SetSize({30, 250});
    Put(grid, 50, 20);
    Put(graph, 50, 20);
    Put(below, 50, 275);
    Put(beside, 15, 20);

    CGUICurveOverTimeColorMap map(*adapter->GetTimerProvider(), response);
    map.GetGraphics().SetLowColor({0, 0, 120});
    map.GetGraphics().SetHighColor({255, 60, 0});
    map.SetSize({450, 70});
    Put(map, 50, 300);
    for (int i = 0; i < 60; ++i) {
        response.SetValue(
            CTestCurve([i](double f) { return 36 * std::exp(-std::pow(std::log2(f / (100 * std::exp2(i / 12.0))), 2)) - 12; }));
        driver.Wait(0.1);
    }
    response.SetValue(
        CTestCurve([](double f) { return 18 * std::exp(-std::pow(std::log2(f / 800), 2)) - 12 / (1 + std::pow(f / 80, 2)); }));
    Show("graph");
}

}
}
