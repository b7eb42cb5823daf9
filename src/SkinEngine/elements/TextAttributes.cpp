// Fonts, and the format and size of texts.

#include <algorithm>
#include <cstring>

#include "graphics/FontManager.h"
#include "graphics/TextDrawer.h"
#include "gui/osx/TextEditBoxBase.h"
#include "SkinEngine/elements/SkinElements.h"

namespace Nexel::AppEngine {

using Containers::GetIntAttribute;
using Core::C2DSize;

namespace {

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
    value = std::clamp(value, -100 * kMaxFontSize, 100 * kMaxFontSize);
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
    value = std::clamp(value, -100 * kMaxFontSize, 100 * kMaxFontSize);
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
    const bool autoWidth = given.width == -1 && !IsShare(attributes, "width");
    const bool autoHeight = given.height == -1 && !IsShare(attributes, "height");
    if (autoWidth) {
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
    drawer.SetAutoSize(autoWidth, autoHeight);
    // The text of the model isn't there yet. With the cell left to the drawing, the first layout takes what that one needs.
    return {size, false, false, !autoWidth && !autoHeight, &drawer};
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

}
