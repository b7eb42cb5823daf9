// The elements that show or change one parameter.

#include "datamodel/ParamDataToText.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/ParamButton.h"
#include "SkinEngine/widgets/ParamDropDownList.h"
#include "SkinEngine/widgets/ParamKnob.h"
#include "SkinEngine/widgets/ParamMeter.h"
#include "SkinEngine/widgets/SystemControls.h"
#include "SkinEngine/widgets/TextWidgets.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using namespace PushableWidget;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Core::C2DSize;
using CHandler = CSkinUIElementsHandler;

constexpr std::initializer_list<EStateValue> kAllStates = {Normal, Disabled, Hover, Focus, Pushed};
constexpr std::initializer_list<EStateValue> kReleasedStates = {Normal, Disabled, Hover, Focus};
constexpr std::initializer_list<EStateValue> kMeterStates = {Normal, Disabled};

/// How each of them begins: with its style, and a widget that will show the parameter named by "param_id".
template <class TWidget>
std::unique_ptr<TWidget> CreateControl(CHandler& handler, const CAttributes& attributes, bool& ok) {
    handler.PushStyles(attributes);
    auto widget = std::make_unique<TWidget>(handler.GetModel().GetNotFoundParam());
    ConnectParam(handler, widget->GetViewer(), attributes);
    ok = ReadParamControlAttributes(handler, widget->GetViewer(), attributes);
    return widget;
}

template <class TWidget>
std::unique_ptr<TWidget> CreateMeter(CHandler& handler, const CAttributes& attributes, bool& ok) {
    handler.PushStyles(attributes);
    auto widget = std::make_unique<TWidget>(handler.GetModel().GetNotFoundParam());
    auto& viewer = widget->GetViewer();
    ConnectConstParam(handler, viewer, attributes);
    ok = ReadParamViewerAttributes(handler, viewer, attributes);
    ok = ExposeConstSetting(handler, attributes, {"value", nullptr, DataModel::Objects::kReal, 0.0, 1.0}, viewer,
                            &DataModel::Controls::IParamViewer::GetPosition, &viewer.GetPositionChangeEvent()) &&
         ok;
    return widget;
}

/// With a picture, which has its own size, or without, where the attributes tell it.
template <class TWidget>
bool Attach(CHandler& handler, std::unique_ptr<TWidget> widget, const CAttributes& attributes, bool mouseSensitive = true) {
    const Graphics::I2DGraphics& graphics = widget->GetGraphics();
    const bool invisible = std::is_same_v<std::remove_reference_t<decltype(widget->GetGraphics())>, Graphics::C2DEmptyGraphics>;
    const CHandler::SWidgetSize size = invisible ? FollowContent(GetSizeAttributes(attributes))
                                                 : CHandler::SWidgetSize{graphics.GetSize()};
    return handler.AttachWidget(std::move(widget), attributes, mouseSensitive, size);
}

void ReadFilmStrip(CHandler& handler, CParamKnobGraphics& graphics, const CAttributes& attributes,
                   std::initializer_list<EStateValue> states) {
    graphics.SetImagesCount(GetIntAttribute(attributes, "images_count", 2));
    graphics.SetImageOrientation(!AttributeEquals(attributes, "image_orientation", "horizontal"));
    ReadStateImages(handler, attributes, {"image"}, states, [&](EStateValue state, const SSkinImage& image) {
        image.Use([&](auto&&... arguments) { graphics.SetStateImage(state, arguments...); },
                  [&](auto&&... arguments) { graphics.SetStateAlphaImage(state, arguments...); });
    });
    graphics.UpdateSize();
}

void ReadSliderImages(CHandler& handler, CParamSliderGraphics& graphics, const CAttributes& attributes,
                      std::initializer_list<EStateValue> states) {
    graphics.SetMargins(GetPixelsAttribute(attributes, "margin_before", 0), GetPixelsAttribute(attributes, "margin_after", 0));
    const auto readInto = [&](const std::vector<const char*>& nameParts, Graphics::CDynamicImageCatalog& catalog) {
        catalog.SetCount(Pushed + 1);
        ReadStateImagesInto(handler, attributes, nameParts, states, catalog);
    };
    readInto({"image"}, graphics.GetTrack().GetBackgroundCatalog());
    readInto({"image", "_selected"}, graphics.GetTrack().GetFillCatalog());
    readInto({"thumb_image"}, graphics.GetThumb().GetCatalog());
    graphics.UpdateSize();

    const C2DSize given = GetSizeAttributes(attributes);
    C2DSize size = graphics.GetSize();
    if (given.width != -1)
        size.width = given.width;
    if (given.height != -1)
        size.height = given.height;
    graphics.SetSize(size);
}

template <class TWidget>
bool BeginButton(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto button = CreateControl<TWidget>(handler, attributes, ok);
    button->SetLoop(!IsOff(attributes, "loop"));
    if constexpr (std::is_same_v<TWidget, CGUIImageParamButton>) {
        button->SetResetModifierKey(GetResetModifierAttribute(attributes));
        ReadFilmStrip(handler, button->GetGraphics(), attributes, kAllStates);
    }
    ok = ExposePushedState(handler, button->GetPushedState(), attributes) && ok;
    ok = ExposeSetting(handler, attributes, {"loop", "Loop", DataModel::Objects::kTwoState, 0.0, 1.0, "false;true"},
                       static_cast<CParamButton&>(*button), &CParamButton::IsLoop, &CParamButton::SetLoop) &&
         ok;
    return Attach(handler, std::move(button), attributes) && ok;
}

template <class TWidget>
bool BeginToggleSwitch(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto button = CreateControl<TWidget>(handler, attributes, ok);
    if constexpr (std::is_same_v<TWidget, CGUIImageParamToggleSwitch>)
        ReadPushableImages(handler, button->GetGraphics(), attributes);
    ok = ExposePushedState(handler, button->GetPushedState(), attributes) && ok;
    return Attach(handler, std::move(button), attributes) && ok;
}

template <class TWidget>
bool BeginMenuButton(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto button = CreateControl<TWidget>(handler, attributes, ok);
    handler.GetModelFactory().ReadValueFormat(button->GetConverter(), attributes);
    if constexpr (std::is_same_v<TWidget, CGUIImageParamDropDownList>)
        ReadPushableImages(handler, button->GetGraphics(), attributes);
    ok = ExposePushedState(handler, button->GetPushedState(), attributes) && ok;
    return Attach(handler, std::move(button), attributes) && ok;
}

void ReadDragging(CParamKnob& knob, const CAttributes& attributes) {
    const int pixelRange = GetDistanceAttribute(attributes, "pixel_range", -1);
    if (pixelRange != -1)
        knob.SetPixelRange(pixelRange);
    knob.SetResetModifierKey(GetResetModifierAttribute(attributes));
}

bool BeginKnob(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto knob = CreateControl<CGUIImageParamKnob>(handler, attributes, ok);
    ReadDragging(*knob, attributes);
    knob->SetHorizontal(AttributeEquals(attributes, "orientation", "horizontal"));
    ReadFilmStrip(handler, knob->GetGraphics(), attributes, kAllStates);
    ok = ExposePushedState(handler, knob->GetPushedState(), attributes) && ok;
    return Attach(handler, std::move(knob), attributes) && ok;
}

bool BeginSlider(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto slider = CreateControl<CSkinLinearParamSlider>(handler, attributes, ok);
    slider->GetViewer().SetPositionsCount(GetIntAttribute(attributes, "positions_count", -1));
    ReadDragging(*slider, attributes);
    slider->SetHorizontal(AttributeEquals(attributes, "orientation", "horizontal"));
    auto& graphics = slider->GetGraphics();
    graphics.SetTrackCenter({GetPixelsAttribute(attributes, "h_center", -1), GetPixelsAttribute(attributes, "v_center", -1)});
    graphics.SetThumbCenter(
        {GetPixelsAttribute(attributes, "thumb_h_center", -1), GetPixelsAttribute(attributes, "thumb_v_center", -1)});
    ReadSliderImages(handler, graphics, attributes, kReleasedStates);
    ok = ExposePushedState(handler, slider->GetPushedState(), attributes) && ok;
    return Attach(handler, std::move(slider), attributes) && ok;
}

bool BeginMeter(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto meter = CreateMeter<CGUIImageParamMeter>(handler, attributes, ok);
    ReadFilmStrip(handler, meter->GetGraphics(), attributes, kMeterStates);
    return Attach(handler, std::move(meter), attributes, false) && ok;
}

bool BeginLinearMeter(CHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    auto meter = CreateMeter<CGUIImageParamLinearMeter>(handler, attributes, ok);
    meter->GetGraphics().SetHorizontal(AttributeEquals(attributes, "orientation", "horizontal"));
    ReadSliderImages(handler, meter->GetGraphics(), attributes, kMeterStates);
    return Attach(handler, std::move(meter), attributes, false) && ok;
}

bool BeginParamText(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto text = std::make_unique<CGUIParamTextWidget>(handler.GetModel().GetNotFoundParam());
    ConnectConstParam(handler, text->GetViewer(), attributes);
    ReadTextFormat(handler, text->GetGraphics(), attributes);
    handler.GetModelFactory().ReadValueFormat(text->GetViewer().GetConverter(), attributes);
    const auto size = ReadTextSize(text->GetGraphics(), attributes);
    return handler.AttachWidget(std::move(text), attributes, false, size);
}

bool BeginParamTextControl(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto control = std::make_unique<CGUIParamTextControl>(handler.GetModel().GetNotFoundParam(), true);
    ConnectParam(handler, control->GetViewer(), attributes);
    ConnectConstParam(handler, control->GetTextViewer(), attributes);
    CTextControlGraphics& graphics = control->GetGraphics();
    ReadTextFormat(handler, graphics, attributes);
    handler.GetModelFactory().ReadValueFormat(control->GetTextViewer().GetConverter(), attributes);
    const auto size = ReadTextSize(graphics, attributes);

    const Graphics::CRGBColor color = handler.GetTextColor();
    const Graphics::CRGBColor hover = Containers::GetColorAttribute(attributes, "text_color_hover", color);
    const Graphics::CRGBColor focus = Containers::GetColorAttribute(attributes, "text_color_focus", hover);
    graphics.SetTextColor(Normal, color);
    graphics.SetTextColor(Disabled, Containers::GetColorAttribute(attributes, "text_color_disabled", color));
    graphics.SetTextColor(Hover, hover);
    graphics.SetTextColor(Focus, focus);
    graphics.SetTextColor(Pushed, Containers::GetColorAttribute(attributes, "text_color_pushed", focus));

    ReadDragging(*control, attributes);
    control->SetHorizontal(AttributeEquals(attributes, "orientation", "horizontal"));
    const bool ok = ReadParamControlAttributes(handler, control->GetViewer(), attributes);
    return handler.AttachWidget(std::move(control), attributes, true, size) && ok;
}

bool BeginParamTextEditBox(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto box = std::make_unique<CGUISysParamTextEditBox>(handler.GetModel().GetNotFoundParam());
    ConnectParam(handler, box->GetViewer(), attributes);
    handler.GetModelFactory().ReadValueFormat(box->GetViewer().GetConverter(), attributes);
    handler.GetSkinUI().TrackCapture(box->GetViewer());
    return AttachTextEditBox(handler, std::move(box), attributes);
}

constexpr SSkinElement kElements[] = {
    {"IMAGE_PARAM_BUTTON", "param_id", BeginButton<CGUIImageParamButton>, EndWidgetElement},
    {"IMAGE_PARAM_TOGGLE_SWITCH", "param_id", BeginToggleSwitch<CGUIImageParamToggleSwitch>, EndWidgetElement},
    {"INVISIBLE_PARAM_TOGGLE_SWITCH", "param_id", BeginToggleSwitch<CGUIInvisibleParamToggleSwitch>, EndWidgetElement},
    {"IMAGE_PARAM_SLIDER", "param_id", BeginSlider, EndWidgetElement},
    {"IMAGE_PARAM_METER", "param_id", BeginMeter, EndWidgetElement},
    {"IMAGE_PARAM_LINEAR_METER", "param_id", BeginLinearMeter, EndWidgetElement},
    {"IMAGE_PARAM_KNOB", "param_id", BeginKnob, EndWidgetElement},
    {"IMAGE_PARAM_MENU_BUTTON", "param_id", BeginMenuButton<CGUIImageParamDropDownList>, EndWidgetElement},
    {"INVISIBLE_PARAM_MENU_BUTTON", "param_id", BeginMenuButton<CGUIInvisibleParamDropDownList>, EndWidgetElement},
    {"PARAM_TEXT", "param_id", BeginParamText, EndWidgetElement},
    {"PARAM_TEXT_EDIT_BOX", "param_id", BeginParamTextEditBox, EndWidgetElement},
    {"INVISIBLE_PARAM_BUTTON", "param_id", BeginButton<CGUIInvisibleParamButton>, EndWidgetElement},
    {"PARAM_TEXT_CONTROL", "param_id", BeginParamTextControl, EndWidgetElement},
};

}

constinit const std::span<const SSkinElement> kParamElements(kElements);

}
