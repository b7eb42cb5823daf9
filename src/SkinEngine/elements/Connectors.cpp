// Binds widgets to the model objects that attributes name.

#include "datamodel/ParamViewerConfig.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;
using Controls::CParamViewerConfig;
using Core::CCharString;

bool HasObjectName(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* attributeName) {
    if (HasText(attributes, attributeName))
        return true;
    CSkinModelFactory& factory = handler.GetModelFactory();
    factory.ConnectLater<Runtime::IDynamicObject>("", [](Runtime::IDynamicObject&) {});
    return factory.ReportError({handler.GetParser().GetCurrentElementName(), ": missing ", attributeName, " attribute."});
}

void ConnectString(CSkinUIElementsHandler& handler, Core::TIConnect<IConstCaptureString>& viewer, const CAttributes& attributes) {
    ConnectAttribute<IConstCaptureString>(handler, viewer, attributes, "string_id", handler.GetModel().GetNotFoundString());
}

void ConnectWritableString(CSkinUIElementsHandler& handler, Core::TIConnect<ICaptureString>& control, const CAttributes& attributes) {
    ConnectAttribute<ICaptureString>(handler, control, attributes, "string_id", handler.GetModel().GetNotFoundString());
}

void ConnectConstParam(CSkinUIElementsHandler& handler, Core::TIConnect<IConstCaptureParam>& viewer, const CAttributes& attributes) {
    ConnectAttribute<IConstCaptureParam>(handler, viewer, attributes, "param_id", handler.GetModel().GetNotFoundParam());
}

void ConnectParam(CSkinUIElementsHandler& handler, Core::TIConnect<ICaptureParam>& control, const CAttributes& attributes,
                  const char* prefix) {
    ConnectAttribute<ICaptureParam>(handler, control, attributes, Join({prefix, "param_id"}).GetString(),
                                    handler.GetModel().GetNotFoundParam());
}

void ConnectParamInfo(CSkinUIElementsHandler& handler, CParamViewerConfig& config, const CAttributes& attributes, const char* prefix) {
    const CCharString name = Join({prefix, "param_info_id"});
    if (HasObjectName(handler, attributes, name.GetString()))
        handler.ConnectLater<IConstParamInfo>(attributes.GetAttribute(name.GetString()),
                                              handler.GetModel().GetNotFoundParam().GetInfo(),
                                              [&config](const IConstParamInfo& info) { config.SetParamInfo(info); });
}

void ConnectCurve(CSkinUIElementsHandler& handler, Core::TIConnect<IConstCaptureCurve>& viewer, const CAttributes& attributes,
                  const char* prefix) {
    ConnectAttribute<IConstCaptureCurve>(handler, viewer, attributes, Join({prefix, "curve_id"}).GetString(),
                                         handler.GetModel().GetNotFoundCurve());
}

void ConnectSurface(CSkinUIElementsHandler& handler, Core::TIConnect<IConstCaptureSurface>& viewer, const CAttributes& attributes) {
    ConnectAttribute<IConstCaptureSurface>(handler, viewer, attributes, "surface_id", handler.GetModel().GetNotFoundSurface());
}

void ConnectAction(CSkinUIElementsHandler& handler, Core::TIConnect<IConstAction>& control, const CAttributes& attributes) {
    ConnectAttribute<IConstAction>(handler, control, attributes, attributes.GetAttribute("action") ? "action" : "action_id",
                                   handler.GetModel().GetNotFoundAction());
}

}
