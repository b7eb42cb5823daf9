// Texts, pictures and tips.

#include "graphics/FontManager.h"
#include "gui/Tooltip.h"
#include "gui/lightwidgets/BitmapLightWidget.h"
#include "gui/lightwidgets/TextLightWidget.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/widgets/SystemControls.h"
#include "SkinEngine/widgets/TextWidgets.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel::GUIWidgets;
using CHandler = CSkinUIElementsHandler;

/// The end of every element that shows a text.
template <class TWidget>
bool AttachText(CHandler& handler, std::unique_ptr<TWidget> widget, const CAttributes& attributes, bool mouseSensitive) {
    auto& drawer = widget->GetGraphics();
    ReadTextFormat(handler, drawer, attributes);
    const auto size = ReadTextSize(drawer, attributes);
    return handler.AttachWidget(std::move(widget), attributes, mouseSensitive, size);
}

bool BeginText(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    if (HasText(attributes, "string_id")) {
        auto text = std::make_unique<CGUIStringViewer>(handler.GetModel().GetNotFoundString());
        ConnectString(handler, text->GetViewer(), attributes);
        return AttachText(handler, std::move(text), attributes, false);
    }
    auto text = std::make_unique<GUI::LightWidgets::CTextLightWidget>(true);
    text->GetText().SetValue(attributes.GetAttribute("value"));
    return AttachText(handler, std::move(text), attributes, false);
}

bool BeginTextField(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto field = std::make_unique<CGUIStringEditableViewer>(handler.GetModel().GetNotFoundString());
    ConnectWritableString(handler, field->GetViewer(), attributes);
    handler.GetSkinUI().TrackCapture(field->GetViewer());
    return AttachText(handler, std::move(field), attributes, true);
}

bool BeginTextEditBox(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto box = std::make_unique<CGUISysStringEditBox>(handler.GetModel().GetNotFoundString());
    ConnectWritableString(handler, box->GetViewer(), attributes);
    handler.GetSkinUI().TrackCapture(box->GetViewer());
    return AttachTextEditBox(handler, std::move(box), attributes);
}

bool BeginImage(CHandler& handler, const CAttributes& attributes) {
    handler.PushStyles(attributes);
    auto widget = std::make_unique<GUI::LightWidgets::CBitmapLightWidget>();
    auto& graphics = widget->GetGraphics();
    ReadImageAttribute(handler, attributes, {"image"})
        .Use([&](auto&&... image) { graphics.SetImage(image...); }, [&](auto&&... image) { graphics.SetAlphaImage(image...); });
    const bool repeat = IsOn(attributes, "repeat");
    graphics.SetDrawMode(GetDrawModeAttribute(attributes));
    graphics.FitSizeToImage();

    const Core::C2DSize given = GetSizeAttributes(attributes);
    Core::C2DSize size = graphics.GetSize();
    if (given.width != -1)
        size.width = given.width;
    if (given.height != -1)
        size.height = given.height;
    return handler.AttachWidget(std::move(widget), attributes, false,
                                {size, repeat && given.width == -1, repeat && given.height == -1});
}

/// Tips have no font of the elements around them: theirs starts from the default one.
template <class TTooltip>
void AddTooltip(CHandler& handler, std::unique_ptr<TTooltip> tooltip, const CAttributes& attributes) {
    if (HasText(attributes, "background_color"))
        tooltip->SetBackgroundColor(Containers::GetColorAttribute(attributes, "background_color", Graphics::CRGBColor()));
    if (HasText(attributes, "text_color"))
        tooltip->SetTextColor(Containers::GetColorAttribute(attributes, "text_color", Graphics::CRGBColor()));
    tooltip->SetDelay(Containers::GetIntAttribute(attributes, "delay_ms", -1));
    tooltip->SetShowTime(Containers::GetIntAttribute(attributes, "show_time_ms", -1));
    tooltip->SetShowOnClick(IsOn(attributes, "show_on_click"));
    Graphics::CSharedFont font(Graphics::GetFontManager(), Graphics::GetDefaultFontDescription());
    ApplyFontAttributes(font, attributes);
    tooltip->SetFont(font);

    handler.QueueOpenWindow(*tooltip);
    handler.GetSkinUI().AddNativeWidget(std::move(tooltip));
}

bool IsBalloon(const CAttributes& attributes) {
    return Containers::AttributeEquals(attributes, "tip_style", "balloon");
}

bool BeginTooltip(CHandler& handler, const CAttributes& attributes) {
    if (attributes.GetAttribute("string_id")) {
        auto tooltip = std::make_unique<CGUISysStringTooltip>(handler.GetModel().GetNotFoundString());
        ConnectString(handler, tooltip->GetViewer(), attributes);
        AddTooltip(handler, std::move(tooltip), attributes);
    } else {
        auto tooltip = std::make_unique<GUI::Widgets::CTooltip>(IsBalloon(attributes));
        tooltip->SetText(attributes.GetAttribute("text"));
        AddTooltip(handler, std::move(tooltip), attributes);
    }
    return true;
}

bool BeginParamTooltip(CHandler& handler, const CAttributes& attributes) {
    auto tooltip = std::make_unique<CGUISysParamTooltip>(handler.GetModel().GetNotFoundParam(), IsBalloon(attributes));
    ConnectConstParam(handler, tooltip->GetViewer(), attributes);
    handler.GetModelFactory().ReadValueFormat(tooltip->GetViewer().GetConverter(), attributes);
    AddTooltip(handler, std::move(tooltip), attributes);
    return true;
}

constexpr SSkinElement kElements[] = {
    {"TEXT", "string_id", BeginText, EndWidgetElement},
    {"TEXT_FIELD", "string_id", BeginTextField, EndWidgetElement},
    {"TEXT_EDIT_BOX", "string_id", BeginTextEditBox, EndWidgetElement},
    {"IMAGE", nullptr, BeginImage, EndWidgetElement},
    {"TOOLTIP", "string_id", BeginTooltip, nullptr},
    {"PARAM_TOOLTIP", "param_id", BeginParamTooltip, nullptr},
};

}

constinit const std::span<const SSkinElement> kTextElements(kElements);

}
