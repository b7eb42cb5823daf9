// The numbers, sizes and keywords that attributes hold.

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

#include "graphics/FontManager.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using Core::C2DSize;
using Core::CCharString;

bool CheckLimits(CSkinUIElementsHandler& handler, const CAttributes& attributes) {
    bool ok = true;
    const auto refuse = [&](const char* name) {
        ok = handler.GetModelFactory().ReportError(
            {handler.GetParser().GetCurrentElementName(), ": ", name, "=\"", attributes.GetAttribute(name), "\" is too large."});
    };
    const auto check = [&](const char* names, int limit) {
        ForEachName(names, [&](const char* name) {
            if (std::fabs(Containers::GetDoubleAttribute(attributes, name, 0.0)) > limit)
                refuse(name);
        });
    };
    check("width;height;min_width;min_height;margin;h_margin;v_margin;margin_before;margin_after;spacing;h_spacing;v_spacing;"
          "h_center;v_center;thumb_h_center;thumb_v_center;x_subdiv_count;y_subdiv_count",
          kMaxPixels);
    check("h_position;v_position;h_offset;v_offset;pixel_range;x_pixel_range;y_pixel_range;z_pixel_range;flex", kMaxDistance);
    const Graphics::IFont& font = handler.GetFont();
    ForEachName("font_size;font_height;font_width", [&](const char* name) {
        if (attributes.GetAttribute(name) && std::max(font.GetHeight(), font.GetWidth()) >= kMaxFontSize)
            refuse(name);
    });
    return ok;
}

int GetPixelsAttribute(const CAttributes& attributes, const char* name, int usual) {
    return std::clamp(GetIntAttribute(attributes, name, usual), -kMaxPixels, kMaxPixels);
}

int GetDistanceAttribute(const CAttributes& attributes, const char* name, int usual) {
    return std::clamp(GetIntAttribute(attributes, name, usual), -kMaxDistance, kMaxDistance);
}

bool IsShare(const CAttributes& attributes, const char* name) {
    const char* text = attributes.GetAttribute(name);
    return text && std::string_view(text).ends_with('%');
}

float GetShareAttribute(const CAttributes& attributes, const char* name) {
    return IsShare(attributes, name) ? static_cast<float>(GetRealAttribute(attributes, name, -100.0) / 100.0) : -1.0f;
}

C2DSize GetSizeAttributes(const CAttributes& attributes, int usual) {
    const auto get = [&](const char* name) {
        return IsShare(attributes, name) ? usual : std::max(GetPixelsAttribute(attributes, name, usual), -1);
    };
    return {get("width"), get("height")};
}

double GetRealAttribute(const CAttributes& attributes, const char* name, double usual, double min) {
    const double value = Containers::GetDoubleAttribute(attributes, name, usual);
    return std::isfinite(value) ? std::clamp<double>(value, min, kMaxDistance) : usual;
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

CSkinUIElementsHandler::SWidgetSize FollowContent(const C2DSize& size) {
    return {{std::max(size.width, 0), std::max(size.height, 0)}, size.width == -1, size.height == -1, true};
}

}
