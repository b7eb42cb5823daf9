// The elements that keep objects in step with each other.

#include "datamodel/CaptureParamConnection.h"
#include "datamodel/CaptureParamLink.h"
#include "datamodel/CaptureParamTimeLink.h"
#include "datamodel/CaptureParamToStringLink.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/MultipleCaptureCurveLink.h"
#include "datamodel/MultipleCaptureParamLink.h"
#include "datamodel/MultipleCaptureStringLink.h"
#include "math/Formula.h"
#include "math/FunctionsOperation.h"
#include "SkinEngine/ModelElements.h"
#include "SkinEngine/model/ModelAttributes.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Core::CCharString;
using CAttributes = Containers::IConstNamedAttributes;

template <class Link>
void ApplyTriggerCondition(Link& link, const CAttributes& attributes) {
    link.SetHold(AttributeEquals(attributes, "trigger_condition", "modify"));
}

/// A formula, or else one of the response curves.
template <class Link>
bool ApplyFunction(CSkinModelFactory& factory, const CAttributes& attributes, Link& link) {
    const char* formula = attributes.GetAttribute("formula");
    if (!formula) {
        link.SetResponseCurve(GetResponseCurveAttribute(attributes, "response_curve"));
        return true;
    }
    const char* variable = attributes.GetAttribute("variable");
    const Math::IFunction* function = Math::CreateFunctionFromFormula(formula, variable ? variable : "x");
    if (!function)
        return factory.ReportError({"Cannot create curve for link, invalid formula."});
    link.SetFunction(function, true);
    return true;
}

template <class Link>
bool ExposeDiffMode(CSkinModelFactory& factory, const CAttributes& attributes, Link& link) {
    return factory.ExposeSetting(attributes, "mode", CSkinModelFactory::DescribeSwitch("normal;diff", link.IsDiffMode()),
                                 std::make_unique<TCaptureValueWrapper<double>>(&link, &Link::IsDiffMode, &Link::SetDiffMode));
}

/// Gives the model a link and has both ends connected later. Null when one is missing.
template <class Link, class Source, class Target, class... Arguments>
Link* CreateLink(CSkinModelFactory& factory, const CAttributes& attributes, Arguments&... arguments) {
    CCharString from, to;
    if (!factory.ReadLinkEnds(attributes, from, to))
        return nullptr;
    auto* link = new Link(arguments...);
    factory.GetTargetModel().AddConnection(link, true);
    factory.ConnectLater<Source>(from.GetString(), [link](Source& source) { link->SetSource(&source); });
    factory.ConnectLater<Target>(to.GetString(), [link](Target& target) { link->SetTarget(&target); });
    ApplyTriggerCondition(*link, attributes);
    return link;
}

bool BuildParamLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = CreateLink<CCaptureParamLink, IConstCaptureParam, ICaptureParam>(factory, attributes);
    if (!link)
        return false;
    link->SetDiffMode(AttributeEquals(attributes, "mode", "diff"));
    bool ok = ApplyFunction(factory, attributes, *link);
    ok = factory.ExposeReverseState(*link, attributes) && ok;
    ok = factory.ExposeEnabledState(*link, attributes) && ok;
    link->SetNormalized(AttributeEquals(attributes, "normalized", "true"));
    return ok && ExposeDiffMode(factory, attributes, *link);
}

bool BuildParamToStringLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = CreateLink<CCaptureParamToStringLink, IConstCaptureParam, ICaptureString>(factory, attributes);
    if (!link)
        return false;
    const bool ok = factory.ExposeEnabledState(*link, attributes);
    factory.ReadValueFormat(link->GetConverter(), attributes);
    return ok;
}

bool BuildParamAnimatedLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = CreateLink<CCaptureParamTimeLink, IConstCaptureParam, ICaptureParam>(factory, attributes,
                                                                                      factory.GetTargetModel().GetTimerProvider());
    if (!link)
        return false;
    link->JoinGlides(factory.GetSkinModel().GetGlides());
    bool ok = factory.ExposeRefreshTime(*link, attributes);
    const int duration = Containers::GetIntAttribute(attributes, "duration_ms", -1);
    if (duration != -1)
        link->SetDuration(duration);
    ok = factory.ExposeEnabledState(*link, attributes) && ok;
    return ok;
}

template <class Link>
bool BuildPlainLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = CreateLink<Link, typename Link::Source, typename Link::Target>(factory, attributes);
    return link && factory.ExposeEnabledState(*link, attributes);
}

bool BuildParamConnection(CSkinModelFactory& factory, const CAttributes& attributes) {
    CCharString first, second;
    if (!factory.ReadConnectionEnds(attributes, first, second))
        return false;
    auto* connection = new CCaptureParamConnection;
    factory.GetTargetModel().AddConnection(connection, true);
    factory.ConnectLater<ICaptureParam>(first.GetString(), [connection](ICaptureParam& param) { connection->SetFirstParam(&param); });
    factory.ConnectLater<ICaptureParam>(second.GetString(),
                                        [connection](ICaptureParam& param) { connection->SetSecondParam(&param); });
    connection->SetResponseCurve(GetResponseCurveAttribute(attributes, "response_curve"));
    connection->SetDiffMode(AttributeEquals(attributes, "mode", "diff"));
    connection->SetConstraint(!AttributeEquals(attributes, "constraint", "false"));
    bool ok = factory.ExposeReverseState(*connection, attributes);
    ok = factory.ExposeEnabledState(*connection, attributes) && ok;
    connection->SetNormalized(AttributeEquals(attributes, "normalized", "true"));
    return ok && ExposeDiffMode(factory, attributes, *connection);
}

/// The model gets the link even when its ends are missing.
template <class Link>
bool ReadMultiLink(CSkinModelFactory& factory, const CAttributes& attributes, Link& link) {
    factory.GetTargetModel().AddConnection(&link, true);
    ApplyTriggerCondition(link, attributes);
    CCharString from, to;
    if (!factory.ReadLinkEnds(attributes, from, to))
        return false;
    using Source = typename Link::Source;
    using Target = typename Link::Target;
    ForEachName(from.GetString(),
                [&](const char* name) { factory.ConnectLater<Source>(name, [&link](Source& source) { link.AddSource(&source); }); });
    ForEachName(to.GetString(),
                [&](const char* name) { factory.ConnectLater<Target>(name, [&link](Target& target) { link.AddTarget(&target); }); });
    return factory.ExposeEnabledState(link, attributes);
}

MuxFunction GetParamMuxFunction(const CAttributes& attributes) {
    // clang-format off
    constexpr std::pair<const char*, MuxFunction> kFunctions[] = {
        {"max", &MuxMax},         {"min", &MuxMin},   {"mean", &MuxMean},
        {"-max", &MuxNegMax},     {"-min", &MuxNegMin}, {"-mean", &MuxNegMean},
        {"<", &MuxAllLess},       {"<=", &MuxAllLessOrEqual}, {">", &MuxAllGreater},
        {">=", &MuxAllGreaterOrEqual}, {"=", &MuxAllEqual},
    };
    // clang-format on
    for (const auto& [keyword, function] : kFunctions)
        if (AttributeEquals(attributes, "mux_function", keyword))
            return function;
    return &MuxMean;
}

bool BuildParamMultiLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = new CMultipleCaptureParamLink;
    bool ok = ReadMultiLink(factory, attributes, *link);
    ok = ApplyFunction(factory, attributes, *link) && ok;
    link->SetMuxFunction(GetParamMuxFunction(attributes));
    link->SetNormalized(AttributeEquals(attributes, "normalized", "true"));
    ok = factory.ExposeReverseState(*link, attributes) && ok;
    if (attributes.GetAttribute("trigger_min")) {
        link->EnableTriggerMin(true);
        link->SetTriggerMin(Containers::GetFloatAttribute(attributes, "trigger_min", 0.0f));
    }
    if (attributes.GetAttribute("trigger_max")) {
        link->EnableTriggerMax(true);
        link->SetTriggerMax(Containers::GetFloatAttribute(attributes, "trigger_max", 0.0f));
    }
    return ok;
}

bool BuildCurveMultiLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = new CMultipleCaptureCurveLink;
    const bool ok = ReadMultiLink(factory, attributes, *link);
    const char* keyword = attributes.GetAttribute("mux_function");
    const std::string_view function = keyword ? keyword : "";
    if (function == "+")
        link->SetCombiner(Math::CFunctionsSum());
    if (function == "-")
        link->SetCombiner(Math::CFunctionsDiff());
    if (function == "/")
        link->SetCombiner(Math::CFunctionsRatio());
    if (function == "*")
        link->SetCombiner(Math::CFunctionsProduct());
    return ok;
}

bool BuildStringMultiLink(CSkinModelFactory& factory, const CAttributes& attributes) {
    auto* link = new CMultipleCaptureStringLink;
    const bool ok = ReadMultiLink(factory, attributes, *link);
    link->SetSeparator(attributes.GetAttribute("separator"));
    return ok;
}

// The first pass.

bool RequireLinkEnds(CSkinModelFactory& factory, const CAttributes& attributes) {
    CCharString from, to;
    if (factory.ReadLinkEnds(attributes, from, to)) {
        factory.GetUsedNames().Expose(from.GetString());
        factory.GetUsedNames().Expose(to.GetString());
    }
    return true;
}

bool RequireMultiLinkEnds(CSkinModelFactory& factory, const CAttributes& attributes) {
    CCharString from, to;
    if (factory.ReadLinkEnds(attributes, from, to)) {
        factory.AddNameList(from.GetString(), factory.GetUsedNames());
        factory.AddNameList(to.GetString(), factory.GetUsedNames());
    }
    return true;
}

bool RequireConnectionEnds(CSkinModelFactory& factory, const CAttributes& attributes) {
    CCharString first, second;
    if (factory.ReadConnectionEnds(attributes, first, second)) {
        factory.GetUsedNames().Expose(first.GetString());
        factory.GetUsedNames().Expose(second.GetString());
    }
    return true;
}

constexpr SModelElement kElements[] = {
    {"PARAM_LINK", &RequireLinkEnds, &BuildParamLink},
    {"PARAM_TO_STRING_LINK", &RequireLinkEnds, &BuildParamToStringLink},
    {"PARAM_MULTI_LINK", &RequireMultiLinkEnds, &BuildParamMultiLink},
    {"PARAM_CONNECTION", &RequireConnectionEnds, &BuildParamConnection},
    {"CURVE_LINK", &RequireLinkEnds, &BuildPlainLink<CCaptureCurveLink>},
    {"SURFACE_LINK", &RequireLinkEnds, &BuildPlainLink<CCaptureSurfaceLink>},
    {"CURVE_MULTI_LINK", &RequireMultiLinkEnds, &BuildCurveMultiLink},
    {"STRING_LINK", &RequireLinkEnds, &BuildPlainLink<CCaptureStringLink>},
    {"STRING_MULTI_LINK", &RequireMultiLinkEnds, &BuildStringMultiLink},
    {"PARAM_ANIMATED_LINK", &RequireLinkEnds, &BuildParamAnimatedLink},
    {"PROPERTY_LINK", &RequireLinkEnds, &BuildPlainLink<CCaptureCustomPropertyLink>},
};

}

const std::span<const SModelElement> kLinkElements = kElements;

}
