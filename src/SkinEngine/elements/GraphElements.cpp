// The elements that draw curves, surfaces and the axes for them.

#include <algorithm>

#include "graphics/FontManager.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/ColorMapGraphics.h"
#include "SkinEngine/widgets/CurveGraphics.h"
#include "SkinEngine/widgets/GridGraphics.h"
#include "SkinEngine/widgets/RulerGraphics.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using Containers::AttributeEquals;
using Containers::GetColorAttribute;
using Graphics::CRGBColor;
using CHandler = CSkinUIElementsHandler;

/// How each of them ends. Without a size they follow the cell around them.
template <class TWidget>
bool Attach(CHandler& handler, std::unique_ptr<TWidget> widget, const CAttributes& attributes) {
    const auto size = FollowContent(GetSizeAttributes(attributes));
    widget->SetSize(size.size);
    return handler.AttachWidget(std::move(widget), attributes, false, size);
}

bool IsVertical(const CAttributes& attributes) {
    return AttributeEquals(attributes, "orientation", "vertical");
}

double GetSampleRate(const CAttributes& attributes) {
    return GetRealAttribute(attributes, "sample_rate", 1.0);
}

/// How far the zoomed picture reaches beyond its area: for scroll bars.
bool ExposeExtraPixels(CHandler& handler, const CAttributes& attributes, CAxesGraphics& graphics) {
    const auto expose = [&](const char* name, auto get) {
        return ExposeConstSetting(handler, attributes, {name, nullptr}, graphics, get,
                                  GetLayoutEvent(handler, attributes, name, graphics.GetGeometryChangeEvent()));
    };
    const bool ok = expose("x_extra_pixels", &CAxesGraphics::GetXExtraPixels);
    return expose("y_extra_pixels", &CAxesGraphics::GetYExtraPixels) && ok;
}

void ReadColors(CColorGraphics& graphics, const CAttributes& attributes) {
    graphics.SetLowColor(GetColorAttribute(attributes, "low_color", CRGBColor(0, 0, 0)));
    graphics.SetHighColor(GetColorAttribute(attributes, "high_color", CRGBColor(255, 255, 255)));
    graphics.SetVertical(IsVertical(attributes));
}

void ReadColorMap(CColorMapGraphics& graphics, const CAttributes& attributes) {
    ReadColors(graphics, attributes);
    graphics.SetAntiAlias(!IsOff(attributes, "anti_alias"));
    graphics.SetSampleRate(GetSampleRate(attributes));
}

void ReadLine(CHandler& handler, CLineGraphics& graphics, const CAttributes& attributes) {
    graphics.SetColor(GetColorAttribute(attributes, "color", handler.GetTextColor()));
    graphics.SetPenStyle(GetPenStyleAttribute(attributes, "pen_style"));
    graphics.SetAntiAlias(!IsOff(attributes, "anti_alias"));
}

bool ExposeAntiAlias(CHandler& handler, const CAttributes& attributes, CLineGraphics& graphics) {
    return ExposeSetting(handler, attributes, {"anti_alias", nullptr, DataModel::Objects::kTwoState, 0.0, 1.0, "Off;On"}, graphics,
                         &CLineGraphics::IsAntiAlias, &CLineGraphics::SetAntiAlias);
}

void ReadGrid(CHandler& handler, CGridGraphics& graphics, const CAttributes& attributes) {
    const CRGBColor color = GetColorAttribute(attributes, "color", handler.GetTextColor());
    graphics.SetLines({color, GetPenStyleAttribute(attributes, "pen_style")});
    graphics.SetOriginLines(
        {GetColorAttribute(attributes, "origin_color", handler.GetTextColor()), GetPenStyleAttribute(attributes, "origin_pen_style")});
    graphics.SetSubdivisionLines(
        {GetColorAttribute(attributes, "subdiv_color", color), GetPenStyleAttribute(attributes, "subdiv_pen_style")});
    graphics.SetSubdivisionCounts(std::max(GetPixelsAttribute(attributes, "x_subdiv_count", 0), 0),
                                  std::max(GetPixelsAttribute(attributes, "y_subdiv_count", 0), 0));
}

void ReadRuler(CHandler& handler, CGUIRulerGraphics& graphics, const CAttributes& attributes, bool vertical, int margin) {
    handler.GetModelFactory().ReadValueFormat(graphics.GetConverter(), attributes);
    graphics.SetColor(GetColorAttribute(attributes, "color", handler.GetTextColor()));
    graphics.SetMargin(GetPixelsAttribute(attributes, vertical ? "v_margin" : "h_margin", margin));
    graphics.SetCentered(AttributeEquals(attributes, vertical ? "text_v_align" : "text_h_align", "center"));
    graphics.SetFont(handler.GetFont());
}

bool BeginRuler(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto ruler = std::make_unique<CGUIRuler>(handler.GetModel().GetNotFoundParam().GetInfo());
    ConnectParamInfo(handler, ruler->GetViewer(), attributes);
    const bool ok = ReadParamViewerAttributes(handler, ruler->GetViewer(), attributes);
    auto& graphics = ruler->GetGraphics();
    const bool vertical = IsVertical(attributes);
    graphics.SetVertical(vertical);
    ReadRuler(handler, graphics, attributes, vertical, GetPixelsAttribute(attributes, "margin", 0));
    graphics.FitHeightToText();

    const Core::C2DSize given = GetSizeAttributes(attributes);
    const Core::C2DSize size(given.width == -1 ? graphics.GetSize().width : given.width,
                             given.height == -1 ? graphics.GetSize().height : given.height);
    graphics.SetSize(size);
    return handler.AttachWidget(std::move(ruler), attributes, false, {size, given.width == -1}) && ok;
}

bool BeginColorScale(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto scale = std::make_unique<CGUIColorScaleViewer>(handler.GetModel().GetNotFoundParam().GetInfo());
    ConnectParamInfo(handler, scale->GetViewer(), attributes);
    const bool ok = ReadParamViewerAttributes(handler, scale->GetViewer(), attributes);
    ReadColors(scale->GetGraphics(), attributes);
    return Attach(handler, std::move(scale), attributes) && ok;
}

bool BeginGrid(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    const auto& notFound = handler.GetModel().GetNotFoundParam().GetInfo();
    auto grid = std::make_unique<CGUIGrid>(notFound, notFound);
    auto& graphics = grid->GetGraphics();
    bool ok = true;
    const auto readAxis = [&](DataModel::Controls::CParamViewerConfig& axis, const char* prefix) {
        if (!attributes.GetAttribute(Join({prefix, "param_info_id"}).GetString()))
            return false;
        ConnectParamInfo(handler, axis, attributes, prefix);
        ok = ReadParamViewerAttributes(handler, axis, attributes, prefix) && ok;
        return true;
    };
    const bool hasX = readAxis(grid->GetViewer().x, "x_");
    const bool hasY = readAxis(grid->GetViewer().y, "y_");
    graphics.ShowXLines(hasX);
    graphics.ShowYLines(hasY);
    if (!hasX && !hasY)
        handler.GetModelFactory().ReportWarning(
            {handler.GetParser().GetCurrentElementName(), ", not connected to any parameter information (x or y)"});
    ReadGrid(handler, graphics, attributes);
    ok = ExposeExtraPixels(handler, attributes, graphics) && ok;
    return Attach(handler, std::move(grid), attributes) && ok;
}

/// How all elements begin that draw something along the axes of one curve.
template <class TWidget>
std::unique_ptr<TWidget> CreateOnCurve(CHandler& handler, const CAttributes& attributes, bool& ok) {
    handler.PushStyles(attributes);
    auto widget = std::make_unique<TWidget>(handler.GetModel().GetNotFoundCurve());
    ConnectCurve(handler, widget->GetViewer(), attributes);
    ok = ReadPadAxesAttributes(handler, widget->GetViewer(), attributes);
    return widget;
}

bool BeginCurveGraph(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto graph = CreateOnCurve<CGUICurveViewer>(handler, attributes, ok);
    auto& graphics = graph->GetGraphics();
    ReadLine(handler, graphics, attributes);
    graphics.SetBarGraph(AttributeEquals(attributes, "graph_style", "bargraph"));
    graphics.SetSampleRate(GetSampleRate(attributes));
    ok = ExposeExtraPixels(handler, attributes, graphics) && ok;
    ok = ExposeAntiAlias(handler, attributes, graphics) && ok;
    return Attach(handler, std::move(graph), attributes) && ok;
}

bool BeginCurveGrid(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto grid = CreateOnCurve<CGUICurveGridViewer>(handler, attributes, ok);
    ReadGrid(handler, grid->GetGraphics(), attributes);
    ok = ExposeExtraPixels(handler, attributes, grid->GetGraphics()) && ok;
    return Attach(handler, std::move(grid), attributes) && ok;
}

template <class TWidget, bool Vertical>
bool BeginCurveScale(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto scale = CreateOnCurve<TWidget>(handler, attributes, ok);
    ReadRuler(handler, scale->GetGraphics(), attributes, Vertical, 0);
    return Attach(handler, std::move(scale), attributes) && ok;
}

bool BeginXYCurvesGraph(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    DataModel::ICaptureCurve& notFound = handler.GetModel().GetNotFoundCurve();
    auto graph = std::make_unique<CXYCurvesViewer>(notFound, notFound);
    CXYCurves& curves = graph->GetViewer();
    ConnectCurve(handler, curves.x, attributes, "x_");
    ConnectCurve(handler, curves.y, attributes, "y_");
    bool ok = ReadPadAxesAttributes(handler, curves.x, attributes, "x_curve.");
    ok = ReadPadAxesAttributes(handler, curves.y, attributes, "y_curve.") && ok;

    auto& graphics = graph->GetGraphics();
    ReadLine(handler, graphics, attributes);
    graphics.SetCurveStyle(AttributeEquals(attributes, "graph_style", "curve"));
    graphics.SetPositionsCount(Containers::GetIntAttribute(attributes, "positions_count", 1024));
    ok = ExposeExtraPixels(handler, attributes, graphics) && ok;
    ok = ExposeAntiAlias(handler, attributes, graphics) && ok;
    ok = ExposeSetting(handler, attributes, {"graph_style", nullptr, DataModel::Objects::kInteger, 0.0, 1.0, "Dots;Curve"}, graphics,
                       &CXYCurvesGraphics::IsCurveStyle, &CXYCurvesGraphics::SetCurveStyle) &&
         ok;
    ok = ExposeSetting(handler, attributes, {"positions_count", nullptr}, graphics, &CXYCurvesGraphics::GetPositionsCount,
                       &CXYCurvesGraphics::SetPositionsCount) &&
         ok;
    return Attach(handler, std::move(graph), attributes) && ok;
}

bool BeginCurveOverTime(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    ISkinModel& model = handler.GetModel();
    auto map = std::make_unique<CGUICurveOverTimeColorMap>(model.GetTimerProvider(), model.GetNotFoundCurve());
    ConnectCurve(handler, map->GetViewer(), attributes);
    bool ok = ReadParamViewerAttributes(handler, map->GetViewer().GetXConfig(), attributes, "y_");
    ok = ReadParamViewerAttributes(handler, map->GetViewer().GetYConfig(), attributes, "z_") && ok;

    using CDrawer = CGUICurveOverTimeColorMapDrawer;
    CDrawer& graphics = map->GetGraphics();
    ReadColorMap(graphics, attributes);
    graphics.SetDuration(Containers::GetIntAttribute(attributes, "duration_ms", 5000));
    graphics.SetPaused(IsOn(attributes, "paused"));
    ok = ExposeExtraPixels(handler, attributes, graphics) && ok;
    ok = ExposeSetting(handler, attributes, {"paused", nullptr, DataModel::Objects::kTwoState, 0.0, 1.0, "running;paused"}, graphics,
                       &CDrawer::IsPaused, &CDrawer::SetPaused, &graphics.GetPausedChangeEvent()) &&
         ok;
    return Attach(handler, std::move(map), attributes) && ok;
}

bool BeginSurfaceMap(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto map = std::make_unique<CGUISurfaceColorMap>(handler.GetModel().GetNotFoundSurface());
    ConnectSurface(handler, map->GetViewer(), attributes);
    bool ok = ReadXYZAxesAttributes(handler, map->GetViewer(), attributes);
    ReadColorMap(map->GetGraphics(), attributes);
    ok = ExposeExtraPixels(handler, attributes, map->GetGraphics()) && ok;
    return Attach(handler, std::move(map), attributes) && ok;
}

constexpr SSkinElement kElements[] = {
    {"RULER", "param_info_id", BeginRuler, EndWidgetElement},
    {"COLOR_SCALE", "param_info_id", BeginColorScale, EndWidgetElement},
    {"GRID", "x_param_info_id;y_param_info_id", BeginGrid, EndWidgetElement},
    {"CURVE_GRAPH", "curve_id", BeginCurveGraph, EndWidgetElement},
    {"XY_CURVES_GRAPH", "x_curve_id;y_curve_id", BeginXYCurvesGraph, EndWidgetElement},
    {"CURVE_GRID", "curve_id", BeginCurveGrid, EndWidgetElement},
    {"CURVE_XSCALE", "curve_id", BeginCurveScale<CGUIXCurveRuler, false>, EndWidgetElement},
    {"CURVE_YSCALE", "curve_id", BeginCurveScale<CGUIYCurveRuler, true>, EndWidgetElement},
    {"CURVE_OVER_TIME_COLOR_MAP", "curve_id", BeginCurveOverTime, EndWidgetElement},
    {"SURFACE_COLORMAP_2DPLOT", "surface_id", BeginSurfaceMap, EndWidgetElement},
};

}

constinit const std::span<const SSkinElement> kGraphElements(kElements);

}
