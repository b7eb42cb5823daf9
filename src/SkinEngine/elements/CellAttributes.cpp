// Cells, and their place in the one around them.

#include <algorithm>

#include "gui/layout/GroupLayoutCell.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;
using Core::C2DSize;
using Layout::EHAlign;
using Layout::EVAlign;

bool ApplyLayoutCellAttributes(CSkinUIElementsHandler& handler, Layout::IGroupLayoutCell& cell, const CAttributes& attributes) {
    using Layout::IGroupLayoutCell;
    using Layout::ILayoutCell;
    cell.SetContentAlign(static_cast<EHAlign>(GetKeywordAttribute(attributes, "internal_h_align", "left;center;right", 1)),
                         static_cast<EVAlign>(GetKeywordAttribute(attributes, "internal_v_align", "top;center;bottom", 1)));
    cell.SetVisible(!IsOff(attributes, "display"));
    cell.SetOffset({GetDistanceAttribute(attributes, "h_offset", 0), GetDistanceAttribute(attributes, "v_offset", 0)});
    cell.SetMinimumSize({GetPixelsAttribute(attributes, "min_width", -1), GetPixelsAttribute(attributes, "min_height", -1)});
    cell.SetMaximumSize({GetDistanceAttribute(attributes, "max_width", -1), GetDistanceAttribute(attributes, "max_height", -1)});

    const auto expose = [&](const SSetting& setting, auto get, auto set, Core::IEventProvider* changeEvent = nullptr) {
        return ExposeSetting(handler, attributes, setting, cell, get, set, changeEvent);
    };
    const auto exposeConst = [&](const SSetting& setting, auto get) {
        return ExposeConstSetting(handler, attributes, setting, cell, get,
                                  GetLayoutEvent(handler, attributes, setting.name, cell.GetPositionChangeEvent()));
    };
    const auto sizeEvent = [&](const char* name) { return GetLayoutEvent(handler, attributes, name, cell.GetSizeEvent()); };
    // One field of a structure, within what can be laid out.
    const auto setField = [](auto getter, auto setter, auto field, int limit = kMaxPixels) {
        return MakeSetter<int>([=](IGroupLayoutCell& target, int value) {
            auto structure = (target.*getter)();
            structure.*field = std::clamp(value, -limit, limit);
            (target.*setter)(structure);
        });
    };
    const auto setPixels = [](auto setter) {
        return MakeSetter<int>(
            [=](IGroupLayoutCell& target, int value) { (target.*setter)(std::clamp(value, -kMaxPixels, kMaxPixels)); });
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
                  setField(&ILayoutCell::GetMaximumSize, &ILayoutCell::SetMaximumSize, &C2DSize::width, kMaxDistance)) &&
           expose(pixels("max_height", "Max Height", -1.0), FieldOf(&ILayoutCell::GetMaximumSize, &C2DSize::height),
                  setField(&ILayoutCell::GetMaximumSize, &ILayoutCell::SetMaximumSize, &C2DSize::height, kMaxDistance)) &&
           exposeConst(pixels("h_position", "H Position"), FieldOf(&ILayoutCell::GetPosition, &Core::C2DPoint::x)) &&
           exposeConst(pixels("v_position", "V Position"), FieldOf(&ILayoutCell::GetPosition, &Core::C2DPoint::y)) &&
           expose(pixels("h_offset", "Horizontal Offset"), FieldOf(&ILayoutCell::GetOffset, &Core::C2DVector::dx),
                  setField(&ILayoutCell::GetOffset, &ILayoutCell::SetOffset, &Core::C2DVector::dx, kMaxDistance)) &&
           expose(pixels("v_offset", "Vertical Offset"), FieldOf(&ILayoutCell::GetOffset, &Core::C2DVector::dy),
                  setField(&ILayoutCell::GetOffset, &ILayoutCell::SetOffset, &Core::C2DVector::dy, kMaxDistance));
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
                         cell, &CGroupLayoutCell::GetSpacing, MakeSetter<int>([](CGroupLayoutCell& target, int value) {
                             target.SetSpacing(std::clamp(value, -kMaxPixels, kMaxPixels));
                         })) &&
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
        options->SetHPosition(GetDistanceAttribute(attributes, "h_position", 0));
    if (attributes.GetAttribute("v_position"))
        options->SetVPosition(GetDistanceAttribute(attributes, "v_position", 0));
    options->SetWidth(GetShareAttribute(attributes, "width"));
    options->SetHeight(GetShareAttribute(attributes, "height"));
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

}
