// Scenes, and what is in them.

#include "graphics/3DColorSurface.h"
#include "graphics/3DGrid.h"
#include "graphics/3DXYZCurves.h"
#include "gui/osx/opengl/GUI3DObjectViewer.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel::Objects;
using namespace GUI::OpenGL;
using Containers::GetColorAttribute;
using Core::CCharString;
using Graphics::CRGBColor;
using CHandler = CSkinUIElementsHandler;

/// Drawn by a script.
class C3DGLScriptObject : public C3DObjectBase, public virtual Core::IDisconnect {
public:
    void SetCommand(Core::ICommand* command) { m_command = command; }
    void Disconnect() override { m_command = nullptr; }
    void Redraw() { Invalidate(); }

protected:
    void Draw() override {
        if (m_command)
            m_command->Execute();
    }

private:
    Core::ICommand* m_command = nullptr;
};

/// The end of an element that is refused takes as much from the stacks as that of any other.
bool Refuse(CHandler& handler, const char* reason) {
    handler.Push3DObject(handler.Get3DObject());
    return handler.GetModelFactory().ReportError({reason});
}

float GetFloat(const CAttributes& attributes, const char* name, double usual) {
    return static_cast<float>(GetRealAttribute(attributes, name, usual));
}

/// What the user can change by dragging the view, with the names under which a skin finds it again.
struct STransform {
    const char* name;
    double min, max;
    float usual;
    void (COpenGLWidget::*set)(float);
    void (COpenGLWidget::*setDefault)(float);
    float (COpenGLWidget::*get)() const;
    Core::IEventProvider& (COpenGLWidget::*changeEvent)() const;
};

constexpr STransform kTransforms[] = {
    {"transform.rx", -180, 180, 0, &COpenGLWidget::SetRotationX, &COpenGLWidget::SetDefaultRotationX, &COpenGLWidget::GetRotationX,
     &COpenGLWidget::GetRotationXEvent},
    {"transform.ry", -180, 180, 0, &COpenGLWidget::SetRotationY, &COpenGLWidget::SetDefaultRotationY, &COpenGLWidget::GetRotationY,
     &COpenGLWidget::GetRotationYEvent},
    {"transform.rz", -180, 180, 0, &COpenGLWidget::SetRotationZ, &COpenGLWidget::SetDefaultRotationZ, &COpenGLWidget::GetRotationZ,
     &COpenGLWidget::GetRotationZEvent},
    {"transform.tx", -10, 10, 0, &COpenGLWidget::SetX, &COpenGLWidget::SetDefaultX, &COpenGLWidget::GetX, &COpenGLWidget::GetXEvent},
    {"transform.ty", -10, 10, 0, &COpenGLWidget::SetY, &COpenGLWidget::SetDefaultY, &COpenGLWidget::GetY, &COpenGLWidget::GetYEvent},
    {"transform.tz", -20, 0, -2, &COpenGLWidget::SetZ, &COpenGLWidget::SetDefaultZ, &COpenGLWidget::GetZ, &COpenGLWidget::GetZEvent},
};

bool IsViewpointPersistent(const CAttributes& attributes) {
    return HasText(attributes, "id") && IsOn(attributes, "persistent_viewpoint");
}

void RequireViewpoint(CHandler& handler, const CAttributes& attributes) {
    if (IsViewpointPersistent(attributes))
        for (const STransform& transform : kTransforms)
            handler.GetModelFactory().GetUsedNames().Expose(Join({attributes.GetAttribute("id"), ".", transform.name}).GetString());
}

bool ReadTransform(CHandler& handler, COpenGLWidget& view, const STransform& transform, const CAttributes& attributes) {
    const float value = GetFloat(attributes, transform.name, transform.usual);
    (view.*transform.set)(value);
    (view.*transform.setDefault)(value);

    const CCharString name = GetUsedSettingName(handler, attributes, transform.name);
    if (name.IsEmpty())
        return true;
    if (IsViewpointPersistent(attributes))
        handler.GetModelFactory().AddPersistentName(name.GetString());
    Core::ICapture& capture = view.GetCapture();
    auto* param = new DataModel::TCaptureValueWrapper<double>(&view, transform.get, transform.set, &(view.*transform.changeEvent)(),
                                                              nullptr, nullptr, &capture.GetBeginCaptureEvent(),
                                                              &capture.GetEndCaptureEvent());
    DescribeSetting(param->GetWritableInfo(), {transform.name, nullptr, kReal, transform.min, transform.max}, name.GetString(), value);
    return handler.GetModel().AddParam(name.GetString(), param, &handler.GetModelFactory().GetUsedNames(), true);
}

bool ExposeText(CHandler& handler, COpenGLWidgetBase& view, const char* setting, const char* (COpenGLWidgetBase::*get)() const,
                const CAttributes& attributes) {
    const CCharString name = GetUsedSettingName(handler, attributes, setting);
    if (name.IsEmpty())
        return true;
    auto* text = new DataModel::TConstCaptureValueWrapper<const char*>(&view, get);
    text->GetWritableInfo().SetName(name.GetString());
    return handler.GetModel().AddConstStringLink(name.GetString(), text, &handler.GetModelFactory().GetUsedNames(), true);
}

bool BeginView(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    if (handler.Get3DObject()) {
        handler.PushWidget(handler.GetWidget());
        handler.PushCell(handler.GetCell());
        return Refuse(handler, "Cannot instantiate a 3D viewer within another");
    }
    auto* scene = new C3DCompositeObject;
    handler.Push3DObject(scene);
    auto view = std::make_unique<CGUI3DObjectViewer>(scene);

    bool ok = true;
    const auto readRatio = [&](const char* name, auto get, auto set) {
        (*view.*set)(GetFloat(attributes, name, 1.0));
        ok = ExposeSetting(handler, attributes, {name, nullptr, kReal, 0.0, 1.0}, static_cast<COpenGLWidget&>(*view), get, set) && ok;
    };
    readRatio("x_ratio", &COpenGLWidget::GetXRatio, &COpenGLWidget::SetXRatio);
    readRatio("y_ratio", &COpenGLWidget::GetYRatio, &COpenGLWidget::SetYRatio);
    readRatio("z_ratio", &COpenGLWidget::GetZRatio, &COpenGLWidget::SetZRatio);
    handler.GetSkinUI().TrackCapture(view->GetCapture());
    for (const STransform& transform : kTransforms)
        ok = ReadTransform(handler, *view, transform, attributes) && ok;
    ok = ExposeText(handler, *view, "vendor", &COpenGLWidgetBase::GetGLVendor, attributes) && ok;
    ok = ExposeText(handler, *view, "renderer", &COpenGLWidgetBase::GetGLRenderer, attributes) && ok;
    ok = ExposeText(handler, *view, "version", &COpenGLWidgetBase::GetGLVersion, attributes) && ok;
    return handler.AttachNativeWidget(std::move(view), attributes, FollowContent(GetSizeAttributes(attributes))) && ok;
}

void EndObject(CHandler& handler) {
    handler.Pop3DObject();
}

void EndView(CHandler& handler) {
    handler.Pop3DObject();
    EndWidgetElement(handler);
}

/// Puts it into the current object, which owns it, and makes it the current one. Where it is, and how much of it can be seen.
bool AddObject(CHandler& handler, I3DObject& object, const CAttributes& attributes) {
    handler.Get3DObject()->AddChild(&object);
    handler.Push3DObject(&object);
    object.SetOpacity(GetFloat(attributes, "opacity", 1.0));
    object.SetVisible(!IsOff(attributes, "visible"));
    object.SetPosition(GetFloat(attributes, "x_position", 0.0), GetFloat(attributes, "y_position", 0.0),
                       GetFloat(attributes, "z_position", 0.0));
    const bool ok = ExposeSetting(handler, attributes, {"opacity", nullptr, kReal, 0.0, 1.0}, object, &I3DObject::GetOpacity,
                                  &I3DObject::SetOpacity);
    return ExposeSetting(handler, attributes, {"visible", nullptr, kTwoState, 0.0, 1.0, "false;true"}, object, &I3DObject::IsVisible,
                         &I3DObject::SetVisible) &&
           ok;
}

/// How every object begins.
template <bool (*Build)(CHandler&, const CAttributes&)>
bool BeginObject(CHandler& handler, const CAttributes& attributes) {
    return handler.Get3DObject() ? Build(handler, attributes) : Refuse(handler, "Cannot create 3D Object outside of a 3D Viewer");
}

bool BuildCurves(CHandler& handler, const CAttributes& attributes) {
    DataModel::ICaptureCurve& notFound = handler.GetModel().GetNotFoundCurve();
    auto& curves = *new C3DXYZCurves(notFound, notFound);
    bool ok = AddObject(handler, curves, attributes);
    ConnectCurve(handler, curves.GetXViewer(), attributes, "x_");
    ConnectCurve(handler, curves.GetYViewer(), attributes, "y_");
    ok = ReadPadAxesAttributes(handler, curves.GetXViewer(), attributes, "x_curve.") && ok;
    ok = ReadPadAxesAttributes(handler, curves.GetYViewer(), attributes, "y_curve.") && ok;
    curves.SetColor(GetColorAttribute(attributes, "color", handler.GetTextColor()));
    curves.SetPositionsCount(Containers::GetIntAttribute(attributes, "positions_count", 1024));
    return ExposeSetting(handler, attributes, {"positions_count", nullptr}, curves, &C3DXYZCurves::GetPositionsCount,
                         &C3DXYZCurves::SetPositionsCount) &&
           ok;
}

bool BuildSurface(CHandler& handler, const CAttributes& attributes) {
    auto& surface = *new C3DColorSurface(handler.GetModel().GetNotFoundSurface());
    bool ok = AddObject(handler, surface, attributes);
    ConnectSurface(handler, surface.GetViewer(), attributes);
    ok = ReadXYZAxesAttributes(handler, surface.GetViewer(), attributes) && ok;
    surface.SetLowColor(GetColorAttribute(attributes, "low_color", CRGBColor(0, 0, 0)));
    surface.SetHighColor(GetColorAttribute(attributes, "high_color", CRGBColor(255, 255, 255)));
    surface.SetDrawStyle(static_cast<E3DDrawStyle>(GetKeywordAttribute(attributes, "draw_style", "points;wireframe;solid", 2)));
    return ExposeSetting(handler, attributes, {"draw_style", nullptr, kInteger, 1.0, 2.0, "wireframe;solid"}, surface,
                         &C3DColorSurface::GetDrawStyle, MakeSetter<int>([](C3DColorSurface& target, int style) {
                             target.SetDrawStyle(static_cast<E3DDrawStyle>(std::clamp(style, 0, 2)));
                         })) &&
           ok;
}

bool BuildGrid(CHandler& handler, const CAttributes& attributes) {
    const IConstParamInfo& notFound = handler.GetModel().GetNotFoundParam().GetInfo();
    auto& grid = *new C3DGrid(notFound, notFound, notFound);
    bool ok = AddObject(handler, grid, attributes);
    const auto readAxis = [&](DataModel::Controls::CParamViewerConfig& axis, const char* prefix) {
        ok = ReadParamViewerAttributes(handler, axis, attributes, prefix) && ok;
        ConnectParamInfo(handler, axis, attributes, prefix);
    };
    readAxis(grid.GetXConfig(), "x_");
    readAxis(grid.GetYConfig(), "y_");
    readAxis(grid.GetZConfig(), "z_");
    return ok;
}

bool BuildScriptObject(CHandler& handler, const CAttributes& attributes) {
    CSkinModelFactory& factory = handler.GetModelFactory();
    if (factory.GetScriptSections().IsEmpty() && !factory.GetScriptEngine()) {
        Refuse(handler, "no script engine available, cannot use script.");
        return true;
    }
    if (!HasText(attributes, "render_script"))
        return Refuse(handler, "render_script attribute is empty");
    auto* object = new C3DGLScriptObject;
    factory.GetScriptSections().AddDrawing(attributes.GetAttribute("render_script"), attributes.GetAttribute("id"),
                                           factory.GetParser().GetTemplateUses(),
                                           [object](Core::ICommand* command) { object->SetCommand(command); });
    const bool ok = AddObject(handler, *object, attributes);
    handler.GetModel().AddLink(object, false);
    return ExposeAction(handler, attributes, "Invalidate", "Invalidate", new Core::TCommand(object, &C3DGLScriptObject::Redraw)) && ok;
}

constexpr SSkinElement kElements[] = {
    {"VIEW_3D", nullptr, BeginView, EndView, RequireViewpoint},
    {"XY_CURVES_3D", "x_curve_id;y_curve_id", BeginObject<BuildCurves>, EndObject},
    {"COLOR_SURFACE_3D", "surface_id", BeginObject<BuildSurface>, EndObject},
    {"GRID_3D", "x_param_info_id;y_param_info_id;z_param_info_id", BeginObject<BuildGrid>, EndObject},
    {"GL_OBJECT_3D", nullptr, BeginObject<BuildScriptObject>, EndObject},
};

}

constinit const std::span<const SSkinElement> kView3DElements(kElements);

}
