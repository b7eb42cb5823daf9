// The elements that change several parameters from one area.

#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/MouseCoordinates.h"
#include "SkinEngine/widgets/ParamPad.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using CHandler = CSkinUIElementsHandler;

constexpr const char* kAxes[] = {"x_", "y_", "z_"};
constexpr const char* kZoomAxes[] = {"x_", "y_", "x_zoom_", "y_zoom_", "x_offset_", "y_offset_"};

bool HasAxis(const CAttributes& attributes, const char* prefix) {
    return attributes.GetAttribute(Join({prefix, "param_id"}).GetString());
}

/// Connects the axes that the attributes name, and reads the settings of all. Calls `missing(index)` for the others. Answers whether
/// it went well; `count`: how many there are.
template <class TControls, class Missing>
bool ReadAxes(CHandler& handler, TControls& controls, std::span<const char* const> prefixes, const CAttributes& attributes, int& count,
              Missing missing) {
    bool ok = true;
    count = 0;
    for (std::size_t i = 0; i < prefixes.size(); ++i) {
        if (HasAxis(attributes, prefixes[i])) {
            ConnectParam(handler, controls[i], attributes, prefixes[i]);
            ++count;
        } else {
            missing(i);
        }
        ok = ReadParamControlAttributes(handler, controls[i], attributes, prefixes[i]) && ok;
    }
    return ok;
}

void WarnWithoutAxes(CHandler& handler, int count, const char* axes) {
    if (count == 0)
        handler.GetModelFactory().ReportWarning(
            {handler.GetParser().GetCurrentElementName(), ", not connected to any parameter (", axes, ")"});
}

template <class TPad>
bool Attach(CHandler& handler, std::unique_ptr<TPad> pad, const CAttributes& attributes) {
    const auto size = FollowContent(GetSizeAttributes(attributes));
    pad->SetSize(size.size);
    return handler.AttachWidget(std::move(pad), attributes, true, size);
}

bool BeginScratchPad(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    DataModel::ICaptureParam& notFound = handler.GetModel().GetNotFoundParam();
    auto pad = std::make_unique<CParamScratchPad>(notFound, notFound, notFound);
    int count = 0;
    bool ok = ReadAxes(handler, pad->GetViewer(), kAxes, attributes, count, [&](std::size_t axis) {
        if (axis == 2)
            pad->SetZInput(false);
    });
    WarnWithoutAxes(handler, count, "x, y or z");
    pad->SetResetModifierKey(GetResetModifierAttribute(attributes));

    for (int axis = 0; axis < 3; ++axis) {
        const Core::CCharString name = Join({kAxes[axis], "pixel_range"});
        const int pixelRange = GetDistanceAttribute(attributes, name.GetString(), -1);
        if (pixelRange != -1)
            pad->SetPixelRange(axis, pixelRange);
        ok = ExposeSetting(
                 handler, attributes, {name.GetString(), nullptr}, static_cast<CParamPad&>(*pad),
                 [axis](const CParamPad* source) { return source->GetPixelRange(axis); },
                 MakeSetter<int>([axis](CParamPad& target, int pixels) { target.SetPixelRange(axis, pixels); })) &&
             ok;
    }
    return Attach(handler, std::move(pad), attributes) && ok;
}

bool BeginJoystick(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    DataModel::ICaptureParam& notFound = handler.GetModel().GetNotFoundParam();
    auto joystick = std::make_unique<CGUIImageParamJoystick>(notFound, notFound, notFound);
    auto& controls = joystick->GetViewer();
    int count = 0;
    bool ok = ReadAxes(handler, controls, kAxes, attributes, count, [&](std::size_t axis) {
        if (axis == 2)
            joystick->SetZInput(false);
        controls[axis].SetEnabled(false);
    });
    for (std::size_t i = 0; i < std::size(kAxes); ++i)
        if (HasAxis(attributes, kAxes[i]))
            ok = handler.GetModelFactory().ExposeEnabledState(controls[i], attributes, kAxes[i]) && ok;
    WarnWithoutAxes(handler, count, "x, y or z");
    joystick->SetResetModifierKey(GetResetModifierAttribute(attributes));

    auto& graphics = joystick->GetGraphics();
    using namespace PushableWidget;
    ReadStateImages(handler, attributes, {"thumb_image"}, {Normal, Disabled, Hover, Focus, Pushed},
                    [&](EStateValue state, const SSkinImage& image) {
                        image.Use([&](auto&&... arguments) { graphics.SetThumbImage(state, arguments...); },
                                  [&](auto&&... arguments) { graphics.SetThumbAlphaImage(state, arguments...); });
                    });
    const Core::C2DSize margins = graphics.GetThumbMargins();
    graphics.SetThumbMargins(
        {GetPixelsAttribute(attributes, "h_margin", margins.width), GetPixelsAttribute(attributes, "v_margin", margins.height)});
    ok = ExposePushedState(handler, joystick->GetPushedState(), attributes) && ok;
    return Attach(handler, std::move(joystick), attributes) && ok;
}

bool BeginPad(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    DataModel::ICaptureParam& notFound = handler.GetModel().GetNotFoundParam();
    auto pad = std::make_unique<CGUIParamMouseCoordinates>(notFound, notFound);
    int count = 0;
    const bool ok = ReadAxes(handler, pad->GetViewer(), std::span(kAxes).first(2), attributes, count, [](std::size_t) {});
    WarnWithoutAxes(handler, count, "x or y");
    return Attach(handler, std::move(pad), attributes) && ok;
}

bool BeginZoomPad(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    DataModel::ICaptureParam& notFound = handler.GetModel().GetNotFoundParam();
    auto pad = std::make_unique<CGUIXYZoomSelector>(notFound, notFound, notFound, notFound, notFound, notFound);
    int count = 0;
    const bool ok = ReadAxes(handler, pad->GetViewer(), kZoomAxes, attributes, count, [](std::size_t) {});
    pad->SetColor(Containers::GetColorAttribute(attributes, "color", Graphics::CRGBColor(255, 255, 255)));
    pad->SetResetModifierKey(GetResetModifierAttribute(attributes));
    return Attach(handler, std::move(pad), attributes) && ok;
}

constexpr SSkinElement kElements[] = {
    {"XYZ_PARAM_SCRATCH_PAD", "x_param_id;y_param_id;z_param_id", BeginScratchPad, EndWidgetElement},
    {"XYZ_IMAGE_PARAM_JOYSTICK", "x_param_id;y_param_id;z_param_id", BeginJoystick, EndWidgetElement},
    {"XY_PARAM_PAD", "x_param_id;y_param_id", BeginPad, EndWidgetElement},
    {"XY_ZOOM_SELECT_PAD", "x_param_id;y_param_id;x_zoom_param_id;y_zoom_param_id;x_offset_param_id;y_offset_param_id", BeginZoomPad,
     EndWidgetElement},
};

}

constinit const std::span<const SSkinElement> kPadElements(kElements);

}
