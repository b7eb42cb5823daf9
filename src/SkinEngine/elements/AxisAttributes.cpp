// How parameters, curves and surfaces are laid out along the axes of an element.

#include "datamodel/FunctionViewer.h"
#include "datamodel/ParamViewer.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/model/ModelAttributes.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Controls::CParamViewerConfig;
using Core::CCharString;

bool ReadParamViewerAttributes(CSkinUIElementsHandler& handler, CParamViewerConfig& config, const CAttributes& attributes,
                               const char* prefix) {
    const auto name = [prefix](const char* attribute) { return Join({prefix, attribute}); };
    const int positionsCount = GetIntAttribute(attributes, name("positions_count").GetString(), -1);
    if (positionsCount != -1)
        config.SetPositionsCount(positionsCount);
    config.SetResponseCurve(GetResponseCurveAttribute(attributes, name("response_curve").GetString()));
    bool ok = handler.GetModelFactory().ExposeReverseState(config, attributes, prefix);
    config.SetZoom(GetRealAttribute(attributes, name("zoom").GetString(), 1.0, 1.0));
    config.SetOffset(GetRealAttribute(attributes, name("offset").GetString(), 0.0));
    config.EnablePositionsZoom(IsOn(attributes, name("enable_positions_zoom").GetString()));
    config.SetPositionsZoomBaseFactor(GetIntAttribute(attributes, name("positions_zoom_base_factor").GetString(), 1));
    config.SetMaxPositionsZoom(GetIntAttribute(attributes, name("max_positions_zoom").GetString(), -1));
    config.SetLogScale(AttributeEquals(attributes, name("scale").GetString(), "log"));
    config.SetUseParameterCurve(!IsOff(attributes, name("use_parameter_curve").GetString()));

    const double maxZoom = GetRealAttribute(attributes, name("max_zoom").GetString(), 10.0, 1.0);
    const auto expose = [&](SSetting setting, auto get, auto set, Core::IEventProvider& changeEvent) {
        const CCharString prefixed = name(setting.name);
        setting.name = prefixed.GetString();
        ok = ExposeSetting(handler, attributes, setting, config, get, set, &changeEvent) && ok;
    };
    expose({"positions_count", nullptr, kInteger, -1.0}, &CParamViewerConfig::GetPositionsCount,
           &CParamViewerConfig::SetPositionsCount, config.GetChangeEvent());
    expose({"zoom", nullptr, kReal, 1.0, maxZoom}, &CParamViewerConfig::GetZoom, &CParamViewerConfig::SetZoom,
           config.GetZoomChangeEvent());
    expose({"offset", nullptr, kReal, 0.0, 1.0}, &CParamViewerConfig::GetOffset, &CParamViewerConfig::SetOffset,
           config.GetOffsetChangeEvent());
    return ok;
}

bool ReadParamControlAttributes(CSkinUIElementsHandler& handler, Controls::CParamControl& control, const CAttributes& attributes,
                                const char* prefix) {
    const bool ok = ReadParamViewerAttributes(handler, control, attributes, prefix);
    control.SetFineRatio(GetIntAttribute(attributes, Join({prefix, "fine_ratio"}).GetString(), 10));
    handler.GetSkinUI().TrackCapture(control);

    const CCharString name = GetUsedSettingName(handler, attributes, Join({prefix, "value"}).GetString());
    if (name.IsEmpty())
        return ok;
    auto* value = new TCaptureValueWrapper<double>(&control, &Controls::CParamControl::GetPosition,
                                                   &Controls::CParamControl::SetPosition, &control.GetPositionChangeEvent(),
                                                   &Controls::CParamControl::BeginCapture, &Controls::CParamControl::EndCapture,
                                                   &control.GetBeginCaptureEvent(), &control.GetEndCaptureEvent());
    DescribeSetting(value->GetWritableInfo(), {"value", nullptr, kReal, 0.0, 1.0}, name.GetString(), value->GetValue());
    return handler.GetModel().AddParam(name.GetString(), value, &handler.GetModelFactory().GetUsedNames(), true) && ok;
}

bool ReadPadAxesAttributes(CSkinUIElementsHandler& handler, Controls::CCurveViewer& viewer, const CAttributes& attributes,
                           const char* prefix) {
    bool ok = ReadParamViewerAttributes(handler, viewer.GetXConfig(), attributes, Join({prefix, "x_"}).GetString());
    ok = ReadParamViewerAttributes(handler, viewer.GetYConfig(), attributes, Join({prefix, "y_"}).GetString()) && ok;
    const CCharString name = Join({prefix, "orientation"});
    viewer.SetVertical(AttributeEquals(attributes, "orientation", "vertical"));
    return ExposeSetting(handler, attributes, {name.GetString(), nullptr, kTwoState, 0.0, 1.0, "horizontal;vertical"}, viewer,
                         &Controls::CCurveViewer::IsVertical, &Controls::CCurveViewer::SetVertical) &&
           ok;
}

bool ReadXYZAxesAttributes(CSkinUIElementsHandler& handler, Controls::CSurfaceViewer& viewer, const CAttributes& attributes) {
    bool ok = ReadParamViewerAttributes(handler, viewer.GetXConfig(), attributes, "x_");
    ok = ReadParamViewerAttributes(handler, viewer.GetYConfig(), attributes, "y_") && ok;
    return ReadParamViewerAttributes(handler, viewer.GetZConfig(), attributes, "z_") && ok;
}

}
