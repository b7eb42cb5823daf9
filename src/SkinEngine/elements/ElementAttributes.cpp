// The attributes that many elements have.

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/CallbackHelper.h"
#include "datamodel/Action.h"
#include "datamodel/EnumToText.h"
#include "datamodel/FunctionViewer.h"
#include "datamodel/ParamValueToText.h"
#include "datamodel/ParamViewer.h"
#include "graphics/FontManager.h"
#include "graphics/GraphicResourcesManager.h"
#include "graphics/IBitmap.h"
#include "graphics/TextDrawer.h"
#include "gui/layout/GroupLayoutCell.h"
#include "gui/osx/TextEditBoxBase.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"
#include "SkinEngine/model/ModelAttributes.h"
#include "SkinEngine/model/SkinCollection.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Controls::CParamViewerConfig;
using Core::C2DSize;
using Core::CCharString;
using GUIWidgets::CPushableWidgetState;
using Layout::EHAlign;
using Layout::EVAlign;

namespace {

constexpr int kMaxFontSize = 1000;

int ClampPixels(int value) {
    return std::clamp(value, -kMaxPixels, kMaxPixels);
}

bool HasCharacter(const char* text, char character) {
    return std::strchr(text, character);
}

/// What "font_height" and "font_width" make of the current value: "20", "150%", "+2" or "-2".
int ChangeFontValue(const CAttributes& attributes, const char* name, int current) {
    constexpr int kNone = std::numeric_limits<int>::min();
    const char* text = attributes.GetAttribute(name);
    int value = GetIntAttribute(attributes, name, kNone);
    if (!text || value == kNone)
        return current;
    value = std::clamp(value, -kMaxFontSize, kMaxFontSize);
    if (HasCharacter(text, '%'))
        value = current * value / 100;
    if (HasCharacter(text, '+') || HasCharacter(text, '-'))
        value += current;
    return std::clamp(value, 0, kMaxFontSize);
}

/// Both at once: the width is automatic again, unless both are scaled.
void ChangeFontSize(Graphics::IFont& font, const CAttributes& attributes) {
    constexpr int kNone = std::numeric_limits<int>::min();
    const char* text = attributes.GetAttribute("font_size");
    int value = GetIntAttribute(attributes, "font_size", kNone);
    if (!text || value == kNone)
        return;
    value = std::clamp(value, -kMaxFontSize, kMaxFontSize);
    int height = value;
    int width = 0;
    if (HasCharacter(text, '+') || HasCharacter(text, '-')) {
        height = font.GetHeight() + value;
    } else if (HasCharacter(text, '%')) {
        height = font.GetHeight() * value / 100;
        width = font.GetWidth() * value / 100;
    }
    font.SetHeight(std::clamp(height, 0, kMaxFontSize));
    font.SetWidth(std::clamp(width, 0, kMaxFontSize));
}

class CLayoutEvent : public Core::CEventProvider, public virtual Core::IDisconnect {
public:
    explicit CLayoutEvent(Core::IEventProvider& source) : m_listener(std::in_place, source, &m_pass) {}
    void Disconnect() override { m_listener.reset(); }

private:
    void Pass() {
        const CSkinCollection::CHold hold;
        Notify();
    }

    Core::TCommand<CLayoutEvent> m_pass{this, &CLayoutEvent::Pass};
    std::optional<CoreUtilities::CCallbackHelper> m_listener;
};

}

int GetPixelsAttribute(const CAttributes& attributes, const char* name, int usual) {
    return ClampPixels(GetIntAttribute(attributes, name, usual));
}

C2DSize GetSizeAttributes(const CAttributes& attributes, int usual) {
    // A share of the cell around it is no size.
    const auto get = [&](const char* name) {
        const char* text = attributes.GetAttribute(name);
        return text && HasCharacter(text, '%') ? usual : std::max(GetPixelsAttribute(attributes, name, usual), -1);
    };
    return {get("width"), get("height")};
}

double GetRealAttribute(const CAttributes& attributes, const char* name, double usual, double min, double max) {
    const double value = Containers::GetDoubleAttribute(attributes, name, usual);
    return std::isfinite(value) ? std::clamp(value, min, max) : usual;
}

int GetKeywordAttribute(const CAttributes& attributes, const char* name, const char* words, int usual) {
    const char* value = attributes.GetAttribute(name);
    if (!value)
        return usual;
    int found = usual, index = 0;
    ForEachName(words, [&](const char* word) {
        if (std::strcmp(word, value) == 0)
            found = index;
        ++index;
    });
    return found;
}

int GetResetModifierAttribute(const CAttributes& attributes) {
    return AttributeEquals(attributes, "reset_modifier_key", "ctrl") ? 2 : 0;
}

int GetPenStyleAttribute(const CAttributes& attributes, const char* name) {
    return GetKeywordAttribute(attributes, name, "solid;dash;dot;dash_dot;dash_dot_dot", 0);
}

CCharString Concat(std::initializer_list<const char*> parts) {
    CCharString text;
    for (const char* part : parts)
        text.Append(part);
    return text;
}

void ApplyFontAttributes(Graphics::IFont& font, const CAttributes& attributes) {
    if (const char* face = attributes.GetAttribute("font_face"))
        font.SetName(face);
    ChangeFontSize(font, attributes);
    font.SetHeight(ChangeFontValue(attributes, "font_height", font.GetHeight()));
    font.SetWidth(ChangeFontValue(attributes, "font_width", font.GetWidth()));
    const int weight = GetKeywordAttribute(attributes, "font_weight", "normal;bold", -1);
    if (weight >= 0)
        font.SetWeight(weight ? 700 : 400);
    font.SetUnderline(GetKeywordAttribute(attributes, "text_decoration", "none;underline", font.IsUnderline()));
    font.SetItalic(GetKeywordAttribute(attributes, "font_style", "normal;italic", font.IsItalic()));
    font.SetQuality(GetKeywordAttribute(attributes, "font_quality", "default;anti_alias;cleartype;no_anti_alias", font.GetQuality()));
    if (attributes.GetAttribute("font_escapement"))
        font.SetEscapement(static_cast<float>(GetRealAttribute(attributes, "font_escapement", 0.0)));
}

void ReadTextFormat(CSkinUIElementsHandler& handler, Graphics::CTextDrawer& drawer, const CAttributes& attributes) {
    drawer.SetFont(handler.GetFont());
    drawer.SetTextColor(handler.GetTextColor());
    drawer.SetTransparent(true);
    const int fitMode = GetKeywordAttribute(attributes, "fit_text", ";truncate;ellipsis;abbreviate", 0);
    if (fitMode > 0)
        drawer.SetTextFitMode(fitMode);
    Graphics::CTextFormat format;
    format.flags = IsOn(attributes, "multiline") ? 0 : format.kSingleLine;
    if (IsOn(attributes, "word_break"))
        format.flags |= format.kWordBreak;
    format.horizontalAlignment = GetKeywordAttribute(attributes, "text_h_align", "left;center;right", 1);
    format.verticalAlignment = GetKeywordAttribute(attributes, "text_v_align", "top;center;bottom", 1);
    drawer.SetTextFormat(format);
}

CSkinUIElementsHandler::SWidgetSize ReadTextSize(Graphics::CTextDrawer& drawer, const CAttributes& attributes) {
    const C2DSize given = GetSizeAttributes(attributes);
    if (given.width == -1) {
        Graphics::CTextFormat format = drawer.GetTextFormat();
        format.flags &= ~format.kWordBreak;
        drawer.SetTextFormat(format);
    }
    C2DSize size = drawer.MeasureText(std::max(given.width, 0));
    if (given.width != -1)
        size.width = given.width;
    if (given.height != -1)
        size.height = given.height;
    drawer.SetSize(size);
    drawer.SetAutoSize(given.width == -1, given.height == -1);
    // The text of the model isn't there yet. With the cell left to the drawing, the first layout takes what that one needs.
    return {size, false, false, given.width != -1 && given.height != -1};
}

bool AttachTextEditBox(CSkinUIElementsHandler& handler, std::unique_ptr<GUI::Widgets::CTextEditBoxBase> box,
                       const CAttributes& attributes) {
    using Graphics::CRGBColor;
    box->SetTextColor(handler.GetTextColor());
    if (HasText(attributes, "background_color")) {
        const CRGBColor background = Containers::GetColorAttribute(attributes, "background_color", CRGBColor(255, 255, 255));
        box->SetBackgroundColor(background);
        box->SetEditBackgroundColor(Containers::GetColorAttribute(attributes, "background_edit_color", background));
    } else if (HasText(attributes, "background_edit_color")) {
        box->SetEditBackgroundColor(Containers::GetColorAttribute(attributes, "background_edit_color", CRGBColor(255, 255, 255)));
    }
    box->SetBordered(!IsOff(attributes, "show_edges"));
    box->SetFont(handler.GetFont());
    box->SetChangeOnType(IsOn(attributes, "change_on_type"));
    const C2DSize given = GetSizeAttributes(attributes);
    return handler.AttachNativeWidget(std::move(box), attributes,
                                      {{given.width == -1 ? 100 : given.width, given.height == -1 ? 20 : given.height}});
}

CSkinUIElementsHandler::SWidgetSize FollowContent(const C2DSize& size) {
    return {{std::max(size.width, 0), std::max(size.height, 0)}, size.width == -1, size.height == -1, true};
}

SSkinImage ReadImageAttribute(CSkinUIElementsHandler& handler, const CAttributes& attributes,
                              const std::vector<const char*>& nameParts) {
    SSkinImage result;
    CSkinParser& parser = handler.GetParser();
    const std::optional<CCharString> path = parser.FindFileAttributeVariant(attributes, nameParts);
    if (!path)
        return result;

    Graphics::CGraphicResourcesManager& resources = handler.GetResources();
    const bool useMasks = !IsOn(attributes, "ignore_mask_files");
    std::optional<CCharString> maskPath;
    if (useMasks && !IsOn(attributes, "ignore_mask_file"))
        maskPath = parser.FindDerivedFileAttribute(attributes, nameParts, {"_mask"});
    result.image.reset(maskPath ? resources.GetImage(path->GetString(), maskPath->GetString(), &result.hasAlpha)
                                : resources.GetImage(path->GetString(), &result.hasAlpha));
    if (!result.image || !useMasks || IsOn(attributes, "ignore_mouse_mask_file"))
        return result;

    if (const auto mousePath = parser.FindDerivedFileAttribute(attributes, nameParts, {"_mouse", "_mask"}))
        result.mask.reset(resources.GetMaskBitmap(mousePath->GetString()));
    else if (result.hasAlpha)
        result.mask.reset(resources.GetAlphaMaskBitmap(path->GetString()));
    return result;
}

bool ReadParamViewerAttributes(CSkinUIElementsHandler& handler, CParamViewerConfig& config, const CAttributes& attributes,
                               const char* prefix) {
    const auto name = [prefix](const char* attribute) { return Concat({prefix, attribute}); };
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
    control.SetFineRatio(GetIntAttribute(attributes, Concat({prefix, "fine_ratio"}).GetString(), 10));
    handler.GetSkinUI().TrackCapture(control);

    const CCharString name = GetUsedSettingName(handler, attributes, Concat({prefix, "value"}).GetString());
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
    bool ok = ReadParamViewerAttributes(handler, viewer.GetXConfig(), attributes, Concat({prefix, "x_"}).GetString());
    ok = ReadParamViewerAttributes(handler, viewer.GetYConfig(), attributes, Concat({prefix, "y_"}).GetString()) && ok;
    const CCharString name = Concat({prefix, "orientation"});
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

// Cells.

bool ApplyLayoutCellAttributes(CSkinUIElementsHandler& handler, Layout::IGroupLayoutCell& cell, const CAttributes& attributes) {
    using Layout::IGroupLayoutCell;
    using Layout::ILayoutCell;
    cell.SetContentAlign(static_cast<EHAlign>(GetKeywordAttribute(attributes, "internal_h_align", "left;center;right", 1)),
                         static_cast<EVAlign>(GetKeywordAttribute(attributes, "internal_v_align", "top;center;bottom", 1)));
    cell.SetVisible(!IsOff(attributes, "display"));
    cell.SetOffset({GetPixelsAttribute(attributes, "h_offset", 0), GetPixelsAttribute(attributes, "v_offset", 0)});
    cell.SetMinimumSize({GetPixelsAttribute(attributes, "min_width", -1), GetPixelsAttribute(attributes, "min_height", -1)});
    cell.SetMaximumSize({GetPixelsAttribute(attributes, "max_width", -1), GetPixelsAttribute(attributes, "max_height", -1)});

    const auto expose = [&](const SSetting& setting, auto get, auto set, Core::IEventProvider* changeEvent = nullptr) {
        return ExposeSetting(handler, attributes, setting, cell, get, set, changeEvent);
    };
    const auto exposeConst = [&](const SSetting& setting, auto get) {
        return ExposeConstSetting(handler, attributes, setting, cell, get,
                                  GetLayoutEvent(handler, attributes, setting.name, cell.GetPositionChangeEvent()));
    };
    const auto sizeEvent = [&](const char* name) { return GetLayoutEvent(handler, attributes, name, cell.GetSizeEvent()); };
    // One field of a structure, within what can be laid out.
    const auto setField = [](auto getter, auto setter, auto field) {
        return MakeSetter<int>([=](IGroupLayoutCell& target, int value) {
            auto structure = (target.*getter)();
            structure.*field = ClampPixels(value);
            (target.*setter)(structure);
        });
    };
    const auto setPixels = [](auto setter) {
        return MakeSetter<int>([=](IGroupLayoutCell& target, int value) { (target.*setter)(ClampPixels(value)); });
    };
    const auto range = [&](const char* name, const char* label, const char* minName, const char* maxName) {
        return SSetting{name,
                        label,
                        kInteger,
                        double(GetPixelsAttribute(attributes, minName, -100)),
                        double(GetPixelsAttribute(attributes, maxName, 100)),
                        "%.0f"};
    };
    const auto pixels = [](const char* name, const char* label, double min = 0.0) {
        return SSetting{name, label, kInteger, min, std::numeric_limits<int>::max(), "%.0f"};
    };
    const auto align = [](auto setter, auto sample) {
        return MakeSetter<int>(
            [=](IGroupLayoutCell& target, int value) { (target.*setter)(static_cast<decltype(sample)>(std::clamp(value, 0, 2))); });
    };

    return expose(range("h_margin", "H Margin", "min_h_margin", "max_h_margin"), &IGroupLayoutCell::GetHMargin,
                  setPixels(&IGroupLayoutCell::SetHMargin)) &&
           expose(range("v_margin", "V Margin", "min_v_margin", "max_v_margin"), &IGroupLayoutCell::GetVMargin,
                  setPixels(&IGroupLayoutCell::SetVMargin)) &&
           expose({"internal_h_align", "Internal H-Align", kInteger, 0.0, 2.0, "left;center;right"},
                  &IGroupLayoutCell::GetHContentAlign, align(&IGroupLayoutCell::SetHContentAlign, EHAlign())) &&
           expose({"internal_v_align", "Internal V-Align", kInteger, 0.0, 2.0, "top;center;bottom"},
                  &IGroupLayoutCell::GetVContentAlign, align(&IGroupLayoutCell::SetVContentAlign, EVAlign())) &&
           expose({"display", "Display", kTwoState, 0.0, 1.0, "false;true"}, &ILayoutCell::GetVisible, &ILayoutCell::SetVisible) &&
           expose(pixels("width", "Width"), FieldOf(&ILayoutCell::GetSize, &C2DSize::width),
                  setField(&ILayoutCell::GetSize, &ILayoutCell::SetFixedWidth, &C2DSize::width), sizeEvent("width")) &&
           expose(pixels("height", "Height"), FieldOf(&ILayoutCell::GetSize, &C2DSize::height),
                  setField(&ILayoutCell::GetSize, &ILayoutCell::SetFixedHeight, &C2DSize::height), sizeEvent("height")) &&
           expose(pixels("min_width", "Min Width", -1.0), FieldOf(&ILayoutCell::GetMinimumSize, &C2DSize::width),
                  setField(&ILayoutCell::GetMinimumSize, &ILayoutCell::SetMinimumSize, &C2DSize::width)) &&
           expose(pixels("min_height", "Min Height", -1.0), FieldOf(&ILayoutCell::GetMinimumSize, &C2DSize::height),
                  setField(&ILayoutCell::GetMinimumSize, &ILayoutCell::SetMinimumSize, &C2DSize::height)) &&
           expose(pixels("max_width", "Max Width", -1.0), FieldOf(&ILayoutCell::GetMaximumSize, &C2DSize::width),
                  setField(&ILayoutCell::GetMaximumSize, &ILayoutCell::SetMaximumSize, &C2DSize::width)) &&
           expose(pixels("max_height", "Max Height", -1.0), FieldOf(&ILayoutCell::GetMaximumSize, &C2DSize::height),
                  setField(&ILayoutCell::GetMaximumSize, &ILayoutCell::SetMaximumSize, &C2DSize::height)) &&
           exposeConst(pixels("h_position", "H Position"), FieldOf(&ILayoutCell::GetPosition, &Core::C2DPoint::x)) &&
           exposeConst(pixels("v_position", "V Position"), FieldOf(&ILayoutCell::GetPosition, &Core::C2DPoint::y)) &&
           expose(pixels("h_offset", "Horizontal Offset"), FieldOf(&ILayoutCell::GetOffset, &Core::C2DVector::dx),
                  setField(&ILayoutCell::GetOffset, &ILayoutCell::SetOffset, &Core::C2DVector::dx)) &&
           expose(pixels("v_offset", "Vertical Offset"), FieldOf(&ILayoutCell::GetOffset, &Core::C2DVector::dy),
                  setField(&ILayoutCell::GetOffset, &ILayoutCell::SetOffset, &Core::C2DVector::dy));
}

bool ApplyGroupCellAttributes(CSkinUIElementsHandler& handler, Layout::CGroupLayoutCell& cell, const CAttributes& attributes) {
    using Layout::CGroupLayoutCell;
    const bool ok = ApplyLayoutCellAttributes(handler, cell, attributes);
    cell.SetReflow(IsOn(attributes, "reflow"));
    return ok &&
           ExposeSetting(handler, attributes, {"layout_type", "Layout", kInteger, 0.0, 2.0, "horizontal;vertical;stack"}, cell,
                         &CGroupLayoutCell::GetLayoutType, &CGroupLayoutCell::SetLayoutType) &&
           ExposeSetting(handler, attributes,
                         {"spacing", "Spacing", kInteger, double(GetPixelsAttribute(attributes, "min_spacing", -100)),
                          double(GetPixelsAttribute(attributes, "max_spacing", 100)), "%.0f"},
                         cell, &CGroupLayoutCell::GetSpacing,
                         MakeSetter<int>([](CGroupLayoutCell& target, int value) { target.SetSpacing(ClampPixels(value)); })) &&
           ExposeSetting(handler, attributes, {"reflow", "Reflow", kTwoState, 0.0, 1.0, "Off;On"}, cell, &CGroupLayoutCell::GetReflow,
                         &CGroupLayoutCell::SetReflow);
}

void ApplyCellSize(Layout::IGroupLayoutCell& cell, const CAttributes& attributes) {
    const C2DSize size = GetSizeAttributes(attributes);
    cell.SetAutoWidth(size.width == -1);
    cell.SetAutoHeight(size.height == -1);
    cell.SetExplicitSize(size);
}

bool ApplyLayoutOptions(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell, Layout::ILayoutOptions* options,
                        const CAttributes& attributes) {
    using Layout::ILayoutOptions;
    if (!options)
        return true;
    options->SetHAlign(
        static_cast<EHAlign>(GetKeywordAttribute(attributes, "h_align", "left;center;right", static_cast<int>(options->GetHAlign()))));
    options->SetVAlign(
        static_cast<EVAlign>(GetKeywordAttribute(attributes, "v_align", "top;center;bottom", static_cast<int>(options->GetVAlign()))));
    if (attributes.GetAttribute("h_position"))
        options->SetHPosition(GetPixelsAttribute(attributes, "h_position", 0));
    if (attributes.GetAttribute("v_position"))
        options->SetVPosition(GetPixelsAttribute(attributes, "v_position", 0));
    const auto getShare = [&](const char* name, float usual) {
        const char* text = attributes.GetAttribute(name);
        if (!text || !*text || text[std::strlen(text) - 1] != '%')
            return usual;
        return static_cast<float>(GetRealAttribute(attributes, name, usual * 100.0, -100.0, 1000.0) / 100.0);
    };
    options->SetWidth(getShare("width", options->GetWidth()));
    options->SetHeight(getShare("height", options->GetHeight()));
    if (options->GetWidth() > 1.0f || options->GetHeight() > 1.0f) {
        // Such cells within each other would multiply their sizes without end.
        const auto limit = [](const C2DSize& given, int usual) {
            return C2DSize(given.width < 0 ? usual : given.width, given.height < 0 ? usual : given.height);
        };
        cell.SetMinimumSize(limit(cell.GetMinimumSize(), 0));
        cell.SetMaximumSize(limit(cell.GetMaximumSize(), kMaxPixels));
    }
    options->SetFlex(static_cast<float>(GetRealAttribute(attributes, "flex", 0.0, 0.0)));

    // The options go when the cell loses its place, as it does with the row of another collection's item.
    const auto expose = [&](const SSetting& setting, auto get, auto set) {
        return ExposeSetting(
            handler, attributes, setting, cell,
            [=](const Layout::ILayoutCell* source) { return source->HasParent() ? static_cast<double>((options->*get)()) : 0.0; },
            MakeSetter<double>([=](Layout::ILayoutCell& target, double value) {
                if (target.HasParent())
                    set(value > 0.0 ? std::min(value, 1e6) : 0.0);
            }));
    };
    const auto toAlign = [](double value) { return std::min(static_cast<int>(value), 2); };
    return expose({"h_align", "H Align", kInteger, 0.0, 2.0, "left;center;right"}, &ILayoutOptions::GetHAlign,
                  [=](double value) { options->SetHAlign(static_cast<EHAlign>(toAlign(value))); }) &&
           expose({"v_align", "V Align", kInteger, 0.0, 2.0, "top;center;bottom"}, &ILayoutOptions::GetVAlign,
                  [=](double value) { options->SetVAlign(static_cast<EVAlign>(toAlign(value))); }) &&
           expose({"flex", "Flex", kReal, 0.0, 100.0, "%.0f"}, &ILayoutOptions::GetFlex,
                  [=](double value) { options->SetFlex(static_cast<float>(value)); });
}

SMargins GetMarginAttributes(const CAttributes& attributes) {
    const int margin = GetPixelsAttribute(attributes, "margin", 0);
    return {GetPixelsAttribute(attributes, "h_margin", margin), GetPixelsAttribute(attributes, "v_margin", margin)};
}

// What is shown to the model.

CCharString GetUsedSettingName(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name) {
    if (!HasText(attributes, "id"))
        return CCharString();
    const CCharString fullName = Concat({attributes.GetAttribute("id"), ".", name});
    if (!handler.GetModelFactory().IsUsed(fullName.GetString()))
        return CCharString();
    handler.GetParser().Spend(CSkinBudget::kObject);
    return fullName;
}

Core::IEventProvider* GetLayoutEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* name,
                                     Core::IEventProvider& source) {
    if (GetUsedSettingName(handler, attributes, name).IsEmpty())
        return nullptr;
    auto* event = new CLayoutEvent(source);
    handler.GetModel().AddLink(event, true);
    return event;
}

void DescribeSetting(CParamInfo& info, const SSetting& setting, const char* fullName, double usual) {
    IParamValueToText* converter = nullptr;
    if (setting.texts)
        converter = *setting.texts == '%'
                        ? new CParamValueToText(setting.texts, false, "{value}")
                        : static_cast<IParamValueToText*>(new CEnumToText(setting.texts, static_cast<int>(setting.min)));
    info = CParamInfo(setting.valueType, setting.min, setting.max, usual, setting.label ? setting.label : fullName, "", "", converter);
}

bool ExposePushedState(CSkinUIElementsHandler& handler, CPushableWidgetState& state, const CAttributes& attributes) {
    return ExposeConstSetting(handler, attributes, {"pushed", "Pushed", kTwoState, 0.0, 1.0, "up;down"}, state,
                              &CPushableWidgetState::IsPushed, &state.GetValueChangedEvent());
}

bool ExposeAction(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, const char* name,
                  Core::ICommand* command) {
    auto action = std::make_unique<CAction>(command, true);
    const CCharString fullName = GetUsedSettingName(handler, attributes, suffix);
    if (fullName.IsEmpty())
        return true;
    action->GetWritableInfo().SetName(name);
    return handler.GetModel().AddActionLink(fullName.GetString(), action.release(), &handler.GetModelFactory().GetUsedNames(), true);
}

bool ExposeEvent(CSkinUIElementsHandler& handler, const CAttributes& attributes, const char* suffix, Core::IEventProvider& event) {
    const CCharString name = GetUsedSettingName(handler, attributes, suffix);
    return name.IsEmpty() || handler.GetModel().AddEvent(name.GetString(), &event, &handler.GetModelFactory().GetUsedNames(), false);
}

// Connections.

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
    ConnectAttribute<ICaptureParam>(handler, control, attributes, Concat({prefix, "param_id"}).GetString(),
                                    handler.GetModel().GetNotFoundParam());
}

void ConnectParamInfo(CSkinUIElementsHandler& handler, CParamViewerConfig& config, const CAttributes& attributes, const char* prefix) {
    const CCharString name = Concat({prefix, "param_info_id"});
    if (HasObjectName(handler, attributes, name.GetString()))
        handler.ConnectLater<IConstParamInfo>(attributes.GetAttribute(name.GetString()),
                                              handler.GetModel().GetNotFoundParam().GetInfo(),
                                              [&config](const IConstParamInfo& info) { config.SetParamInfo(info); });
}

void ConnectCurve(CSkinUIElementsHandler& handler, Core::TIConnect<IConstCaptureCurve>& viewer, const CAttributes& attributes,
                  const char* prefix) {
    ConnectAttribute<IConstCaptureCurve>(handler, viewer, attributes, Concat({prefix, "curve_id"}).GetString(),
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
